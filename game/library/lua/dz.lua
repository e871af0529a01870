--- What the client calls by path. Its tools also run small scripts of their own, which use the rest.
dz = {
    cmd = {},                                    -- what happens
    global = {},                                 -- interface, settings, accounts
    game = {},
    entities = require("game.actors").everyone,  -- who is in the scene
    me = nil,                                    -- the player
    cjson = require "utils.json",
}

require "dz.global"
require "dz.cmd"

dz.game.gpuParticle = {
    checkSupportGPUParticleSystem = always(false),  -- the sample's particles are few
}

--- What the player for live streams asks before it starts.
dz.LiveToGameInterface = {
    getAcount = always(""),
    useSoftDecode = always(false),  -- for device models whose chip draws wrong pictures
    checkTarnPlayerVulkanDecode = always(true),
    checkTarnPlayerOpenGLDecode = always(true),
    getDecodeWindow = always(false),
    checkEnableTarnTag = always(false),
}
