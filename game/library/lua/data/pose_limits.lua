-- How far the bones of the library's figure bend in a pose: the greatest and the least degrees about x, y and z. Unlike those
-- that the client's own limits are for, its bones rest unturned. A game with another figure loads limits of its own.

local arrays = require "arrays"

local BACK, COLLARBONE = {45, -20, 30, -30, 25, -25}, {25, -25, 30, -30, 30, -30}
local CALF, FOOT = {150, -5, 10, -10, 10, -10}, {45, -40, 20, -20, 30, -30}

local limits = {
    {180, -180, 180, -180, 180, -180}, BACK, BACK, BACK,                                                  -- pelvis and spine
    {30, -20, 40, -40, 20, -20}, {35, -25, 55, -55, 20, -20},                                             -- neck and head
    COLLARBONE, {90, -90, 135, -45, 85, -90}, {90, -90, 150, -5, 155, -5}, {10, -160, 35, -35, 35, -35},  -- left arm
    COLLARBONE, {90, -90, 45, -135, 90, -85}, {90, -90, 5, -150, 5, -155}, {160, -10, 35, -35, 35, -35},  -- right arm
    {45, -125, 45, -45, 45, -60}, CALF, FOOT,                                                             -- left leg
    {45, -125, 45, -45, 60, -45}, CALF, FOOT,                                                             -- right leg
}

return function()
    for physique = 1, 3 do arrays.common[physique] = "10004_idle" end  -- the pose that one begins with
    Draxen.CommonInterface.LoadCustomPoseCfg()
    for bone, angles in ipairs(limits) do
        for i, angle in ipairs(angles) do arrays.common[6 * (bone - 1) + i] = angle end
    end
    Draxen.CommonInterface.LoadCustomPoseConstraints()
end
