-- What the client tells the game.

local scene = require "game.scene"

local cmd = dz.cmd

function cmd.changeScene(id)
    scene.change(id)
end

--- Whether the pack with the files of a feature is there. This game has all it needs.
function cmd.isFuncResInstalled(kind)
    return true
end

function cmd.keyEscapeDown()
    if not dz.global.ui:closeLast() then clientUtils.confirmAppQuit() end
end

noteCalls(cmd, "dz.cmd.", [[
    sameSceneComplete()
    hideLoadingPanel()
    onEnterSuperRender(isOn)
    onBatteryChargingChange(isCharging)
    onStartCompressTexture()
    getNewWelfareImage(info)

    -- characters and camera
    onEntityShellCreate(task, entity)
    onSceneAvatarBubbleEnable(bubble, instance)
    onSceneAvatarBubbleDisable(instance)
    onOnOffMeshLink(start, stop, destination, owner)
    onEnterNearModeAnim()
    onOutNearModeAnim()
    enterNearMode()
    outNearMode()
    onCameraDistanceChanged(fraction)
    onCameraPitchWaring(isOn)
    showTraineeNameplate(capture)
    onGuildNameplateBuild(transform)
    onGuildNameplateDestroy()
    onTerritoryBoardEnable(board, id)
    onTerritoryBoardDisable(id)

    -- keys, mouse and books
    keyboardDown(key)
    onClickMouseLeft()
    onClickMouseRight()
    onBookMoveTopToBackMost(page)
    onBookNotifyMoveAnimEnd(page)

    -- updates and packs
    onFuncResMissing(kind)
    versionForceUpdate(result, goesOn)
    versionRecheck(result, goesOn)
    nextVersionCheck(result)
    getPackageDownloadUrl(url, shopUrl)
    onFileIndexLoad()

    -- the phone: pictures, permissions, place, temperature
    onDenyPhotoPermission()
    onSelectEmptyNativeImage()
    onCaptureScreenDone(isDone)
    onDenyPermission(key)
    onNoMicPermission()
    onGetLocation(location)
    onGetReGEO(address)
    onLbsAuthorizationStatus(isAllowed)
    onGetAddress(address)
    onTempChange(temperature)
    onSceneVideoPlayerRendererStart()
    onSceneVideoPlayerRendererDestroy()

    -- accounts and servers
    OnLoginDone(code)
    onSdkLoginDoneCallback(auth, oldAccount, account)
    onSdkLogoutDone()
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
    onCopyServerListFromStreamingAssetsDone()
    onServerListLoaded(isRemote, goesOn)
    onSdkConfigLoadDone(isDone)
    onRequestRandomNames()
    onRequestUsedNames()
    updateAccountId(isDone)
    onQueueServerStatusUpdate(isDone)

    -- cloud games
    onCloudGameEnvInit(environment, game, player, channel, session)
    onPlayerInfoChange()
    onRetEventTracking()
    onRetImageShare(isDone)
    onCloudGameWSMessage(kind, text)

    -- voices and live streams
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

    -- the developers' consoles
    onSocketConnected()
    onSocketData(text)
    onRecvProtocol(name, parameters)
]])
