-- The tuning of the camera that follows the player.

local arrays = require "arrays"

local camera = {}

local LANDSCAPE_3D = 1003
local NEAR = 3.3  -- whoever zooms in further begins a close-up

--- Degrees from top to bottom: on an upright screen more, as there is less room across.
local UPRIGHT, FLAT = 65, 45
local function usualFov() return Host.Screen.height > Host.Screen.width and UPRIGHT or FLAT end

--- Hands the view its parameters. `view` may have `pitch`, `yaw`, `distance`, `fov`, and `smooth` to glide there.
function camera.setView(view)
    view = view or {}
    Draxen.AppFacade.cameraManager:OutNearMode()
    local pitch = view.pitch or 11
    local access = arrays.lend {
        view.yaw == nil,                 -- go behind the player
        LANDSCAPE_3D, 720,
        -0.18, 0.5, -30, 60, 0.1,        -- degrees a pixel in pitch and yaw; the limits of the pitch
        view.distance or 8, 1.6, 15,     -- the usual, least and greatest distance
        0.8,                             -- any nearer, the player is hidden
        false, pitch, 0, 0,              -- the default angles
        2, pitch, view.yaw or dz.me and dz.me.position.w or 0,  -- the angles to take now
        0, 5, view.fov or usualFov(),    -- not orthographic; the field of view
        6, 0, 0, 0,                      -- the height curves apply up to this distance
        30, 30, 1,                       -- turning with a navigation: end angle, start angle, wait
        0.1,                             -- seconds before a drag counts
        1.7, 1.5, 1.7, 1.7, 38, 42,
        NEAR, 1.46, 1.46, 8,
        1.5, 1.5,                        -- the height that is looked at
        not view.smooth, false,          -- at once; the present distance isn't kept
        1, 1, 1,                         -- the speeds of a glide
    }
    Draxen.AppFacade.cameraManager:OnChangeViewMode(access)
end

-- Of the view, of one that waits behind a shot or a photograph, and of moves that are on their way.
local LENSES = {"luaInitFOV", "luaSceneFov", "targetFOV", "defaultFOV", "fovAfterShot", "fixStartFov", "fixEndFov",
    "questStartFov", "questFov", "qteStartFov", "qteTargetFov", "minigameOrigFOV", "minigameTargetFOV"}

--- The component that drives the camera, nil before there is a player.
local function playersView()
    local holder = Draxen.AppFacade.cameraManager:GetCameraParentTrans()
    return not IsNull(holder) and holder.gameObject:GetComponent("Draxen.Game.CameraView") or nil
end

--- For a window that was turned: the usual lens gives way to the other one, also where it waits behind a shot or a photograph.
--- Whoever sees through one of his own keeps it.
function camera.fitScreen()
    local view, former = playersView(), UPRIGHT + FLAT - usualFov()
    if not view then return end
    local function fit(fov) return math.abs(fov - former) < 0.1 and usualFov() or fov end
    for _, lens in ipairs(LENSES) do view[lens] = fit(view[lens]) end
    view:ResetCameraViewResult()  -- a shot is put aside until the next frame shows it again
    view.targetCamera.fieldOfView = fit(view.targetCamera.fieldOfView)
end

--- The present view, for `setView`. From near by one comes back to the usual one, or that would stay as near.
function camera.view()
    local cameras = Draxen.AppFacade.cameraManager
    local angles, distance = cameras:GetCameraRotationAngle(), cameras:GetCameraDistance()
    return distance > NEAR and {pitch = (angles.x + 180) % 360 - 180, yaw = angles.y, distance = distance} or nil
end

-- ---- the close-up: whoever zooms in all the way sees himself from the front, and then his face, until he zooms out or moves

local FRAMINGS, FIGURE = 10004, 1  -- those of his body, and the one that comes first
local LINEAR, NO_EASING = 0, 0

--- Whether neither walls nor steep slopes are where it can be dragged.
function camera.hasRoomRound(feet)
    for turn = 45, 360, 45 do
        local lens = feet + Quaternion.Euler(0, turn, 0) * Vector3(0, 0.6, 1.9)
        if Draxen.Utility.PUtil.RaycastCheck(feet + Vector3(0, 1, 0), lens) then return false end
    end
    return true
end

function camera.beginCloseUp()
    local cameras, closeUp = Draxen.AppFacade.cameraManager, Draxen.Game.PlayerDisplayerCamera.New()
    closeUp:Configure(FRAMINGS, dz.me.body.transform, Vector3(0, 1, 0), cameras:GetNearModeDisplayCameraSettingTrans())
    cameras:PushVirtualCamera(closeUp, 0, LINEAR, NO_EASING)
    closeUp:SetCameraIndex(FIGURE)
    camera.closeUp = closeUp  -- until it ends
end

function camera.endCloseUp()
    local cameras = Draxen.AppFacade.cameraManager
    cameras:PopVirtualCamera(camera.closeUp, 0, LINEAR, NO_EASING)  -- gliding back, it would go through him
    local isShot = playersView().fovAfterShot > 0  -- one that has begun meanwhile stays
    cameras:ResetCamera(not isShot, false)  -- drags have turned the usual view, too
    camera.closeUp = nil
end

local THIRD_PERSON, ENDS_CLOSE_UP = 2, 2

function camera.beginPhotograph()
    local access = arrays.lend {
        THIRD_PERSON, ENDS_CLOSE_UP,
        70, 10, usualFov(),  -- the widest, narrowest and first field of view
        0.2,                 -- the distance of the first-person view
        20, 1, 12, 1,        -- how far and near a subject may be: for any picture, for a quest
        4, 0.8, 60,          -- the distance after a reset, the share of the screen that counts, the highest pitch
    }
    Draxen.AppFacade.cameraManager:EnterPhotographMode(access)
end

return camera
