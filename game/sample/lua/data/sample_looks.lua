-- More ways to look, beside those of data/looks.lua.

local looks = require "data.looks"

looks.gardener = {body = 2, hair = 2}
looks.fisher = {body = 3, hair = 1, hat = 6001}
looks.grandfather = {body = 3, hair = 1, hairColor = Color(1.7, 2.5, 3.6, 1)}  -- turns brown hair grey
looks.shepherd = {body = 3, hair = 1, hairColor = Color(0.16, 0.12, 0.1, 1)}
looks.citizen = {body = 2, hair = 2, hat = 6001}
looks.neighbour = {face = 10000, body = 2, hair = 2}  -- a face that can move
looks.smith = {model = 20001}               -- a combined model, which gets its look from its record
looks.cart = {model = 60003}
looks.dog = {model = 60004, isAnimated = true}
