-- The camera that follows the player.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onEnterNearModeAnim()
    onOutNearModeAnim()
    enterNearMode()
    outNearMode()
    onCameraDistanceChanged(fraction)
    onCameraPitchWaring(isOn)
]])

return chapter
