-- The visual effects, by name. The keys are slots of an effect's shared array; `path` leads to a template in Effect/Prefabs.

local FOLLOW_BONE, FOLLOW_POSITION, WORLD, CAMERA, LINK = 1, 2, 4, 5, 7
local AT_OWNER = Vector3(-1000, -1000, -1000)
local CAST, NO_PRIORITY = 1, -1

return {
    spark = {path = "meadow/spark", mountType = FOLLOW_BONE, bone = "HP_hand_right"},
    greeting = {path = "meadow/ribbon", mountType = LINK, duration = 1, linkLength = 1, linkChangeLength = 3,
                position = Vector3(0, 1.2, 0), linkEndOffset = Vector3(0, 1.2, 0)},
    embers = {path = "meadow/embers", mountType = WORLD, duration = 1.5, lifetimeExceedEntity = true,
              position = AT_OWNER, rotation = AT_OWNER},
    frost = {path = "meadow/frost", mountType = CAMERA, screenAutoAdjust = true, priority = NO_PRIORITY,
             fadeinTime = 0.3, lastTime = 0.3, fadeoutTime = 0.3},
    leftPrint = {path = "meadow/footprint", mountType = WORLD, bone = "Bip001 L Foot", position = AT_OWNER, rotation = AT_OWNER},
    rightPrint = {path = "meadow/footprint", mountType = WORLD, bone = "Bip001 R Foot", position = AT_OWNER, rotation = AT_OWNER},
    eclipse = {path = "meadow/eclipse", mountType = FOLLOW_POSITION, duration = 1, skillType = CAST, hasModelScript = true},
}
