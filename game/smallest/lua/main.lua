-- The smallest game: a place, a player who walks, a villager who answers, and a panel.

require "library"  -- what every game needs, from game/library/lua
require "tour"     -- so that `--check` can play the function `play` of each module

require("subjects").add("village", require "village")
