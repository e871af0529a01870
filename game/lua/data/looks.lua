-- How the sample's entities look, in the terms of game/looks.lua.

return {
    nothing = {model = 0},
    villager = {model = 30101},
}
