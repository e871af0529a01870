-- The sample game. The client runs this file, then `main` (library.lua), and asks for the first scene by `dz.cmd.changeScene`.

require "library"
require "tour"
require "data.sample_effects"
require "data.sample_looks"

local subjects = require "subjects"
for _, name in ipairs(require "chapters") do subjects.add(name, require("chapters." .. name)) end
