-- What the client tells and asks the game. The lists at the end have what this library only notes. A game that wants one of
-- these calls writes the function, in any of its modules: `function dz.cmd.onTempChange(temperature) ... end`.

local camera = require "game.camera"
local console = require "game.console"
local entities = require "game.entities"
local scene = require "game.scene"

local cmd = dz.cmd

cmd.onEntityShellCreate = entities.onShellCreate
cmd.onSocketData = console.answer
cmd.enterNearMode, cmd.outNearMode = camera.beginCloseUp, camera.endCloseUp

local FREE_WALK_LOGIN, LOGIN = 5, 6

--- After a free walk the panel where one chooses another opens over the first scene.
function cmd.changeScene(id)
    local wasFreeWalk = id == FREE_WALK_LOGIN
    scene.change(wasFreeWalk and LOGIN or id)
    if not wasFreeWalk then return end
    dz.global.ui.hud:hideHudComponentInEditor(true)
    Draxen.AppFacade.cameraEffectManager:SetUnderWater(false)  -- in a free walk the camera doesn't see to it
    Draxen.AppFacade.freewalkManager:OpenLoginPanel()
end

--- Whether the pack with the files of a feature is there. This game has all it needs.
function cmd.isFuncResInstalled(kind)
    return true
end

--- Closes the panel on top. Where none is open, a panel asks whether to leave the game, and the next Escape closes that one.
--- In a cutscene the key shows the next line, in the camera tool it closes a dialog, and it leaves a text field: the client sees
--- to these.
function cmd.keyEscapeDown()
    local ui = dz.global.ui
    if Draxen.AppFacade.cutsceneManager.controlCameraCount > 0 or ui:isShown(ui.CAMERA_TOOL) or ui:isTyping() then return end
    if ui:closeLast() then return end
    local window = ui:open(ui.LEAVE, "Leave").transform:Find("Window")
    ui.enlarge(window)
    local function onClick(name, act) window:Find(name).gameObject:GetComponent("Host.UI.UIButton").actionClick = act end
    onClick("Stay", function() ui:close(ui.LEAVE) end)
    onClick("Leave", Draxen.Utility.PUtil.QuitGame)
end

local function note(signatures) noteCalls(cmd, "dz.cmd.", signatures) end

-- ---- scenes, people and the camera

note [[
    sameSceneComplete()
    hideLoadingPanel()
    onOnOffMeshLink(start, stop, destination, owner)
    onTerritoryBoardEnable(board, id)
    onTerritoryBoardDisable(id)
    onEnterNearModeAnim()
    onOutNearModeAnim()
    onCameraDistanceChanged(fraction)
    onCameraPitchWaring(isOn)
    onEnterSuperRender(isOn)
]]

-- ---- panels, keys and pointers

note [[
    onSceneAvatarBubbleEnable(bubble, instance)
    onSceneAvatarBubbleDisable(instance)
    showTraineeNameplate(capture)
    onGuildNameplateBuild(transform)
    onGuildNameplateDestroy()
    keyboardDown(key)
    onClickMouseLeft()
    onClickMouseRight()
    onBookMoveTopToBackMost(page)
    onBookNotifyMoveAnimEnd(page)
]]

-- ---- accounts and servers

note [[
    OnLoginDone(code)
    onSdkLoginDoneCallback(auth, oldAccount, account)
    onSdkLogoutDone()
    onSdkConfigLoadDone(isDone)
    onCopyServerListFromStreamingAssetsDone()
    onServerListLoaded(isRemote, goesOn)
    onQueueServerStatusUpdate(isDone)
    onRequestRandomNames()
    onRequestUsedNames()
    updateAccountId(isDone)
    onPlayerInfoChange()
]]

-- ---- the phone and the platform's kits

note [[
    onBatteryChargingChange(isCharging)
    onTempChange(temperature)
    onDenyPermission(key)
    onGetLocation(location)
    onGetReGEO(address)
    onGetAddress(address)
    onLbsAuthorizationStatus(isAllowed)
    onGetAliPipeData(text)
    onLeaveSdk()
    onShareSuccess()
    onSdkProtocolFinish()
    onSdkQuestionnaireFinish()
    onRequestToken()
    onCreateQRCodeDone(code, path)
    onScannerFinish(code, text)
    onGuestBindFail(code, message)
    onExtendFuncCall(code, json)
    onGetAuthenticationStatus(isVerified)
    onSdkMsgCallback(json)
    onAndroidExtendFuncCallback(json)
    onPcExtendFuncCallback(json)
    onGMBridgeExtendFuncCall(json)
    onRetEventTracking()
    onRetImageShare(isDone)
    onCloudGameEnvInit(session, player, channel, kitState, room)
    onCloudGameWSMessage(kind, text)
]]

-- ---- pictures, videos and voices

note [[
    onStartCompressTexture()
    getNewWelfareImage(info)
    onDenyPhotoPermission()
    onSelectEmptyNativeImage()
    onCaptureScreenDone(isDone)
    onSceneVideoPlayerRendererStart()
    onSceneVideoPlayerRendererDestroy()
    onNoMicPermission()
    onTarnVoiceGetSpeakList(text)
    onGetMsgFromHubsdkTarn(code, json)
    onGetMsgFromTarnSDK(json)
    onKallixSdkCallback(json)
    onKallixSdkJoinChannel(result, json)
    onKallixSdkLeaveChannel(result, json)
    onKallixSdkRejoinChannel(result, json)
    onKallixSdkReconnectingStart(result)
    onKallixSdkClientRoleChange(result, json)
    onKallixSdkDisconnect(result, json)
    onKallixSdkUserAudioStart(result, json)
    onKallixSdkUserAudioStop(result, json)
    onKallixSdkUserAudioMute(result, json)
    onKallixSdkUserJoined(result, json)
    onKallixSdkUserLeave(result, json)
    onKallixSdkAudioDeviceChanged(result, json)
    onKallixSdkAudioDeviceStateChange(result, json)
    onKallixSdkAudioMixingTimestampUpdate(result, json)
    onKallixSdkAudioHasHowling(result)
    onKallixSdkConnectionStateChanged(result, json)
    onKallixSdkConnectionTypeChanged(result, json)
    onKallixSdkError(result, json)
    onKallixSdkWarning(result, json)
    onKallixSdkLocalAudioVolumeIndication(result, json)
    onKallixSdkRemoteAudioVolumeIndication(result, json)
]]

-- ---- updates, and the developers' tools

note [[
    onFuncResMissing(kind)
    versionForceUpdate(result, goesOn)
    versionRecheck(result, goesOn)
    nextVersionCheck(result)
    getPackageDownloadUrl(url, shopUrl)
    onFileIndexLoad()
    onSocketConnected()
    onRecvProtocol(name, parameters)
]]
