-- How the sample's entities look, in the terms of game/looks.lua.

return {
    nothing = {model = 0},
    villager = {model = 30101},
    farmer = {hair = 2},  -- put together from parts, with legs to walk on
    citizen = {body = 2, hair = 2, hat = 6001},
    neighbour = {face = 10000, hair = 2},  -- a face that can move
    smith = {model = 20001},  -- a combined model, which gets its look from its record
}
