-- The visual effects, by name. The keys are slots of an effect's shared array; `path` leads to a template in Effect/Prefabs.
-- A game adds its own: `require("data.effects").spark = {path = "mine/spark", mountType = 1, bone = "HP_hand_right"}`.

local WORLD = 4
local AT_OWNER = Vector3(-1000, -1000, -1000)

local function print(foot)
    return {path = "common/footprint", mountType = WORLD, bone = foot, position = AT_OWNER, rotation = AT_OWNER}
end

return {
    leftPrint = print("Bip001 L Foot"),
    rightPrint = print("Bip001 R Foot"),
}
