-- How the sample's entities look, in the terms of game/looks.lua.

return {
    nothing = {model = 0},
    villager = {model = 30101},
    smith = {model = 20001},  -- a combined model, which gets its look from its record
}
