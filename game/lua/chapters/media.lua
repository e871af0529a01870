-- Voices, live streams, videos and captures of the screen.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onCaptureScreenDone(isDone)
    onNoMicPermission()
    onSceneVideoPlayerRendererStart()
    onSceneVideoPlayerRendererDestroy()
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
]])

return chapter
