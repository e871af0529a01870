-- Voices, live streams, videos and captures of the screen.

local chapter = {title = "Videos"}

local TARN, ACCEPTED = 1, 0

local function broadcast()
    local broadcasts, live = Live.Engine.Broadcast.BroadcastManager, Draxen.AppFacade.tarnliveManager
    local function awaitMessage(part)
        local last = notedCalls["dz.cmd.onGetMsgFromHubsdkTarn"]
        tour.await(part, function() return last.json and last.json:find(part) end)
    end
    live:InitServernameAndRoleId("Meadow", 1)
    tour.await("leave to broadcast", function() return broadcasts.ShowBroadcastLive(TARN) == ACCEPTED end, 31)
    awaitMessage("openLiveEvent")
    live:CloseTarnLiveAll()
    awaitMessage("closeSDKEvent")
end

local function playOnScreen()
    local screen = Host.GameObject.Create("Screen")
    tour.afterwards(function() screen:Destroy() end)
    local video, hasStarted = screen:AddComponent("Draxen.SceneVideoPlayerController"), false
    video.onVideoStartPlayAction = function() hasStarted = true end
    local surface, material = screen:AddComponent("Host.MeshRenderer"), Host.Material.New(Host.Shader.Find("Standard"))
    surface.sharedMaterial = material
    tour.afterwards(function() material:Destroy() end)
    tour.awaitCall("dz.cmd.onSceneVideoPlayerRendererStart", function()
        screen:AddComponent("Draxen.SceneVideoPlayerRenderer"):Init()
    end)
    Host.VideoClip.Add("trailer.mp4", 1)
    video:Play("trailer.mp4", true)
    tour.await("the video's picture on the screen", function() return hasStarted and surface.material.mainTexture end)
    tour.await("the video's end", function() return not video:IsPlaying() end)
end

local function playInWindow()
    local window = tour.place("GUI/prefabs/VideoWindow.prefab")
    local video, hasEnded = window:GetComponent("Draxen.VideoPlayerController"), false
    video.OnFinishedPlaying = function() hasEnded = true end
    Host.VideoClip.Add("teaser.mp4", 0.4)
    video:PreloadLocalVideoFile("teaser.mp4", false, true)
    video:SetVolume(0.5)
    video:Play()
    tour.await("the window's picture", function() return window:GetComponent("Host.UI.RawImage").texture end)
    video:Pause()
    local place = video:GetCurrentTimeMs()
    wait(0.5)
    tour.checkEqual(video:GetCurrentTimeMs(), place, "the paused video's place")
    video:Resume()
    tour.await("the end of the window's video", function() return hasEnded end)
end

local function watchLiveRoom()
    local room, hasBegun = tour.place("GUI/prefabs/LiveRoom.prefab"):GetComponent("Live.UGUI.PlayerCtrl"), false
    room.OnBeginPlay = function() hasBegun = true end
    Host.VideoClip.Add("room.flv", 60)
    room:Init(TARN)
    room:Play("https://live.example/room.flv")
    tour.await("the live room", function() return hasBegun end)
    room:SetVbrValue("standard", "")
    tour.checkEqual(room:GetCurrentVbr(), "standard", "the chosen definition")
    room:Stop()
end

local function talkInChannel()
    local voice = Draxen.AppFacade.kallixSdkManager
    voice:InitSDK()
    tour.awaitCall("dz.cmd.onKallixSdkJoinChannel", function() voice:JoinChannel("token", "meadow", 1) end)
    tour.awaitCall("dz.cmd.onKallixSdkLeaveChannel", function() voice:LeaveChannel() end)
end

local function recordScreen()
    local recorder, kit = Draxen.AppFacade.screenShotManager, Draxen.AppFacade.screenRecordingManager
    local code
    recorder:StartRecord("clips", "meadow", function(result) code = result end, true, false)
    tour.await("the recording", function() return code == 0 end)
    recorder:PauseRecord()
    recorder:ResumeRecord()
    tour.expectError("vulkan record not release")  -- stopping doesn't wait for the graphics device
    recorder:StopRecord()
    kit:InitPath("clips", "")
    tour.check(kit:StartRecord("kit.mp4", '{"methodId":"startRecord"}'):find("/clips/kit.mp4$"), "the kit's recording")
    wait(0.5)
    kit:StartRecord("kit.mp4", '{"methodId":"stopRecord"}')
end

function chapter.play()
    playInWindow()
    playOnScreen()
    watchLiveRoom()
    talkInChannel()
    broadcast()
    recordScreen()
    return "played videos in a window and in the scene, watched a live room, joined a voice channel, broadcast and recorded the game"
end

return chapter
