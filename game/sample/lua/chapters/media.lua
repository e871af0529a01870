-- Voices, live streams, videos and captures of the screen.

local AppFacade = Draxen.AppFacade
local guide = require "chapters.guide"

local chapter = {title = "Videos", place = Vector4(0, 0, -12, 0)}

local TARN, ACCEPTED = 1, 0

local function broadcast()
    local broadcasts, live = Live.Engine.Broadcast.BroadcastManager, AppFacade.tarnliveManager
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

local FILM = "clips/meadow.mp4"  -- among the game's own files

--- Films the player's walk with its music, by the platform kit's recorder. That answers once the film is complete.
local function filmTheMeadow()
    local kit, music = AppFacade.screenRecordingManager, AppFacade.bgmManager
    local function command(name) return kit:StartRecord("meadow.mp4", ('{"methodId":"%s"}'):format(name)) end
    tour.afterwards(function()  -- also when they end the chapter while it films
        kit:StopPushGameVoice()
        command("stopRecord")
        music:StopBgm()
    end)
    music:PlayBgm("event:/Music/bgm_meadow", {}, Vector3(0, 0, 0))
    kit:InitPath("clips", Draxen.Utility.PUtil.persistentDataPath)  -- without it, in the folder of the last film
    kit:InitGameVoice()
    kit:StartPushGameVoice()
    tour.check(command("startRecord"):find(FILM .. "$"), "the film's place")
    startRoutine(function() dz.me:walkTo(Vector3(0, 0, -8)) end)
    wait(1)
    tour.frames(10)  -- one long frame would make no film
    kit:StopPushGameVoice()
    local answer = tour.awaitCall("dz.cmd.onAndroidExtendFuncCallback", function() command("stopRecord") end, 60)
    tour.check(answer.json:find('"result":0'), "the film is complete")
    music:StopBgm()
end

local function playInWindow()
    local window = tour.place("GUI/prefabs/VideoWindow.prefab")
    window.transform:SetParent(AppFacade.uiManager.uiRootCanvasRt, false)
    window.transform.anchoredPosition = Vector2(0, 5000)  -- out of sight while it is blank
    local video, hasEnded = window:GetComponent("Draxen.VideoPlayerController"), false
    video.OnFinishedPlaying = function() hasEnded = true end
    tour.check(video:PreloadLocalVideoFile(FILM, false, false), "there is a film")
    video:SetVolume(0.5)
    video:SetLoop(true)  -- so that a slow start doesn't miss it
    video:Play()
    tour.await("the window's picture", function() return window:GetComponent("Host.UI.RawImage").texture end)
    video:SetLoop(false)
    window.transform.anchoredPosition = Vector2(0, 0)
    wait(0.4)
    local place = video:GetCurrentTimeMs()
    video:Pause()
    tour.picture("window")
    wait(0.2)
    video:Resume()
    tour.checkNear(video:GetCurrentTimeMs(), place, 1, "the paused film's place")
    tour.await("the film's end", function() return hasEnded end)
    window:SetActive(false)
end

local function playOnScreen()
    local cinema = tour.place("Gallery/Cinema.prefab")
    local screen = cinema.transform:Find("Screen").gameObject
    local video, hasStarted = screen:GetComponent("Draxen.SceneVideoPlayerController"), false
    video.onVideoStartPlayAction = function() hasStarted = true end
    tour.awaitCall("dz.cmd.onSceneVideoPlayerRendererStart", function()
        screen:AddComponent("Draxen.SceneVideoPlayerRenderer"):Init()
    end)
    video:SetLoop(true)  -- it goes on until the chapter's end
    video:Play(Draxen.Utility.PUtil.persistentDataPath .. "/" .. FILM, true)
    local film = tour.await("the film on the screen", function() return hasStarted and video:CurTexture() end)
    screen.transform.localScale = Vector3(film.width, film.height, 1) * math.min(3.2 / film.width, 1.8 / film.height)  -- within its frame
    cinema.transform.position = Vector3(0, 3.1, -6)  -- above his head, from where the camera is
    wait(2)
    tour.picture("screen")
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
    local voice = AppFacade.kallixSdkManager
    voice:InitSDK()
    tour.awaitCall("dz.cmd.onKallixSdkJoinChannel", function() voice:JoinChannel("token", "meadow", 1) end)
    tour.awaitCall("dz.cmd.onKallixSdkLeaveChannel", function() voice:LeaveChannel() end)
end

local function recordScreen()
    local recorder, code = AppFacade.screenShotManager, nil
    recorder:StartRecord("clips", "again", function(result) code = result end, true, false)
    tour.await("the recording", function() return code == 0 end)
    recorder:PauseRecord()
    recorder:ResumeRecord()
    tour.expectError("vulkan record not release")  -- stopping doesn't wait for the graphics device
    recorder:StopRecord()
end

function chapter.play()
    tour.afterwards(guide.playMusic)
    tour.say("You are filmed on your walk")
    filmTheMeadow()
    tour.say("Here is the film")
    playInWindow()
    tour.say("It also runs on a screen on the lawn")
    playOnScreen()
    watchLiveRoom()
    talkInChannel()
    broadcast()
    recordScreen()
    return "you filmed the meadow, and watched the film on a screen on the lawn"
end

return chapter
