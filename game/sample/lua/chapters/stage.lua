-- A character by himself, as the interface shows him from near.

local looks = require "game.looks"

local chapter = {title = "Close up", place = Vector4(0, 0, 10, 0)}  -- behind it

local BUST, FIGURE = 1, 2  -- framings

--- Until the chapter's end only the stage is there to be seen.
local function clearTheView()
    local ui = Draxen.AppFacade.uiManager
    dz.global.ui:hideAllUIByUid("stage")
    ui:HideTopLogo()
    tour.afterwards(function()
        dz.global.ui:restoreAllUIByUid("stage")
        ui:RestoreTopLogo()
    end)
end

function chapter.play()
    clearTheView()
    local UIUtil = Draxen.Utility.UIUtil
    local stage = UIUtil.InstantiatePlayerSceneDisplayPlayer()
    local isOpen = true
    local function close()
        if not isOpen then return end
        isOpen = false
        stage.gameObject:SetActive(false)  -- or it would light people once more, until the frame's end
        UIUtil.DestroyPlayerSceneDisplayPlayer(stage)
        Draxen.AppFacade.cameraManager:SetPlayerMode(false)
        Draxen.AppFacade.qualityManager:SetNeedUpdateShadowDistanceByCamera(true)
        clientQualityUtils.setLevel(clientQualityUtils.levelName)  -- the stage has a bloom of its own
    end
    tour.afterwards(close)
    Draxen.AppFacade.qualityManager:SetNeedUpdateShadowDistanceByCamera(false)  -- the stage chooses that distance

    local framing
    stage.OnCamIndexChange = function(index) framing = index end
    tour.awaitCall("dz.cmd.hideLoadingPanel", function() stage.modelView:ChangeModel(looks.record(dz.me.look)) end)
    stage:ResetPlayerModel(FIGURE, true, false)
    tour.say("The camera comes close to you")
    wait(1)

    local camera = stage.transform:Find("MainCamera")
    Draxen.AppFacade.inputManager:InGameCameraZoom(-1)
    tour.checkEqual(framing, BUST, "the framing after a zoom")
    tour.await("the camera at the bust", function() return Vector3.Distance(camera.position, Vector3(0, 1.4, 2)) < 0.01 end)
    tour.picture("bust")
    wait(1)

    tour.awaitCall("clientQualityUtils.onApplyFpsLimit", close)
    tour.frames(2)
    tour.check(Host.GameObject.Find("MainLightRoot(Clone)") == nil, "the stage's lights are gone")
    wait(0.5)  -- the world's light and shadows return
    return "the camera came close and looked you in the face"
end

return chapter
