-- What the client's managers are told once, before the first scene.

local AppFacade = Draxen.AppFacade

local settings = {}

local function setVolumes(audio)
    audio:SetVolumeMain(1)
    audio:SetMusicVolume(0.8)
    audio:SetSoundVolume(1)
    audio:SetMusicianVolume(1)
    audio:SetChatVoiceVolume(1)
end

function settings.open()
    Draxen.Utility.DebugController.InitGdbAttach()
    if AppFacade.socketManager then AppFacade.socketManager:Enable(true) end  -- for this device only, unless the build says more
    if AppFacade.audioManager then setVolumes(AppFacade.audioManager) end
    if AppFacade.cameraManager then AppFacade.cameraManager:SetShakeRatio(1, false) end
    local steps = AppFacade.footstepsManager
    if steps and not steps.bInitFootsteps then steps:InitFootstepsInfo(require "data.footsteps") end
end

return settings
