-- How people look, by name and in the terms of game/looks.lua. A game adds its own: `require("data.looks").baker = {hair = 2}`.

return {
    nothing = {model = 0},
    villager = {model = 30101},
    farmer = {hair = 1},  -- put together from parts, with legs to walk on
}
