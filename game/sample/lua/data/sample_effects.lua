-- More visual effects, beside those of data/effects.lua.

local effects = require "data.effects"

local FOLLOW_BONE, FOLLOW_POSITION, WORLD, CAMERA, LINK = 1, 2, 4, 5, 7
local AT_OWNER = Vector3(-1000, -1000, -1000)
local CAST, NO_PRIORITY = 1, -1

effects.spark = {path = "meadow/spark", mountType = FOLLOW_BONE, bone = "HP_hand_right"}
effects.greeting = {
    path = "meadow/ribbon", mountType = LINK, duration = 1, linkLength = 1, linkChangeLength = 3,
    position = Vector3(0, 1.5, 0), linkEndOffset = Vector3(0, 1.5, 0),
}
effects.embers = {
    path = "meadow/embers", mountType = WORLD, duration = 1.5, lifetimeExceedEntity = true,
    position = AT_OWNER, rotation = AT_OWNER,
}
effects.frost = {
    path = "meadow/frost", mountType = CAMERA, screenAutoAdjust = true, priority = NO_PRIORITY,
    fadeinTime = 0.3, lastTime = 3, fadeoutTime = 0.3,
}
effects.eclipse = {path = "meadow/eclipse", mountType = FOLLOW_POSITION, duration = 1, skillType = CAST, hasModelScript = true}
