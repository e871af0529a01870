/*
 * Starts, updates, restarts and ends the one FMOD system of the game, and offers it to the
 * scripts. Instance() makes the manager on first use, and DoInitInstance then runs Initialise,
 * which builds the system step by step and prepares the banks last. CommonUpdate moves everything
 * on once a frame, while OnDestroy undoes it all and clears the static state, so that a new
 * manager can follow. Other threads reach the instance and its tables under tablesLock, so code
 * that replaces either has to hold it.
 */
#include "audio/runtime_manager.h"

#include "app/app_facade.h"
#include "audio/remote/remote_banks.h"
#include "audio/remote/remote_sounds.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "platform/kit/rer_e3d.h"
#include "update/dz_manager.h"

namespace Draxen::Audio
{

// The location is printed first although it is the last argument: "... failed : Creating System
// Object : name of the result : its text".
SystemNotInitializedException::SystemNotInitializedException(SoundResult result, std::string_view location)
    : std::runtime_error(
          Format("FMOD Studio initialization failed : {2} : {0} : {1}", ResultName(result), ResultText(result), location))
{}

// Constructor and destructor stand here because the header only declares RemoteSounds and
// RemoteBanks, and creating them needs their full types.
RuntimeManager::RuntimeManager() : remoteSounds_(Make<RemoteSounds>()), remoteBanks_(Make<RemoteBanks>()) {}
RuntimeManager::~RuntimeManager() = default;

Ref<RuntimeManager> RuntimeManager::Instance()
{
    // A start that failed is not tried again here: the instance stays set, but without a system.
    // Callers therefore have to test StudioSystem() or IsValid().
    if (!instance) DoInitInstance();
    return instance;
}

bool RuntimeManager::IsValid()
{
    return instance && isInitFuncComplete && isInitAssetComplete && StudioSystem();
}

SoundSystem* RuntimeManager::StudioSystem()
{
    // Null stands for no manager, a failed or ended start, and a handle that FMOD no longer
    // accepts, so one test by the caller covers them.
    SoundSystem* const system = instance ? instance->studioSystem : nullptr;
    return system && system->IsValid() ? system : nullptr;
}

void RuntimeManager::Awake()
{
    if (instance && instance.Get() != this) DestroyLater(&gameObject());  // there is one already
}

void RuntimeManager::DoInitInstance()
{
    const Ref<GameObject> object = GameObject::Create("RuntimeManager");
    Scenes::KeepAcrossLoads(object.Get());
    {
        // The lock covers just the assignment, as threads that hold it rely on the instance
        // staying the same. The instance must be set before Initialise, because StudioSystem()
        // finds the system through it.
        const std::lock_guard lock(tablesLock);
        instance = object->AddComponent<RuntimeManager>();
    }
    AppFacade::fmodManager = instance;  // also after a restart of the sound system alone
    try {
        RuntimeUtils::EnforceLibraryOrder();
        try {
            JavaClass("org.fmod.FMOD").CallStatic("init", KrHubSdk::CurrentActivity());
        } catch (const JavaException&) {
            // Only logged; the start goes on, and a real failure shows up in the checked steps of
            // Initialise.
            GameLog::DevError("FMOD Studio: Cannot initialiaze Java wrapper");
        }
        instance->Initialise(false);
    } catch (const std::exception& error) {
        GameLog::DevError("RuntimeManager DoInitInstance {0}", error.what());
    }
}

void RuntimeManager::CheckInitResult(SoundResult result, std::string_view cause)
{
    if (result == SoundResult::OK) return;
    // The half-built system is released before the throw, so StudioSystem() gives null afterwards.
    // The exception ends Initialise and is logged in DoInitInstance.
    ReleaseSystem();
    throw SystemNotInitializedException(result, cause);
}

void RuntimeManager::ReleaseSystem()
{
    if (studioSystem) studioSystem->Release();
    studioSystem = nullptr;
}

void RuntimeManager::Initialise(bool forceNoNetwork)
{
    constexpr int MostRealChannels = 256, UpdatePeriod = 10;  // ms
    const SoundSettings& settings = SoundSettings::Of(RuntimeUtils::GetCurrentPlatform());
    // Settings can lower the number of real channels but not raise it above the cap: 512 becomes
    // 256, and 64 stays 64.
    const int realChannels = std::min(settings.realChannels, MostRealChannels);

    CheckInitResult(SoundSystem::Create(studioSystem), "Creating System Object");
    CheckInitResult(studioSystem->SetSoftwareChannels(realChannels), "Set software channels");
    CheckInitResult(studioSystem->SetSoftwareFormat(settings.sampleRate, settings.speakerMode, 0), "Set software format");
    const CoreSettings core{realChannels, static_cast<uint32_t>(Clock::Now())};
    CheckInitResult(studioSystem->SetAdvancedSettings(core), "Set coreSystem advanced settings");
    CheckInitResult(studioSystem->SetAdvancedSettings(StudioSettings{UpdatePeriod}), "Set studioSystem advanced settings");
    // The only setup step before Initialize that may fail without ending the start; FMOD then
    // picks an output itself.
    if (studioSystem->SetOutput(SoundOutput::AUDIOTRACK) != SoundResult::OK) studioSystem->SetOutput(SoundOutput::AUTODETECT);

    uint32_t flags = SoundSystem::DEFERRED_CALLBACKS;
    if (settings.liveUpdate && !forceNoNetwork) flags |= SoundSystem::LIVEUPDATE;
    // Without asynchronous updates FMOD processes its commands inside Update(), on the thread that
    // calls it. The flag is fixed at Initialize, so changing the mode of a running system takes a
    // new one.
    if (!ENABLE_ASYNC_UPDATE) flags |= SoundSystem::SYNCHRONOUS_UPDATE;
    CheckInitResult(studioSystem->Initialize(settings.virtualChannels, flags, 0), "Calling initialize");

    // Flushing and updating once brings out a blocked Live Update port now, while the system can
    // still be replaced before plugins and banks are loaded.
    studioSystem->FlushCommands();
    if (studioSystem->Update() == SoundResult::ERR_NET_SOCKET_ERROR) {
        ReleaseSystem();
        GameLog::Warn(
            "FMOD Studio: Cannot open network port for Live Update, restarting with Live Update disabled. Check for "
            "other applications that are running FMOD Studio");
        // The second pass leaves LIVEUPDATE out, so the port is not asked for again. The return
        // keeps this outer call from repeating the remaining steps on the new system.
        Initialise(true);
        return;
    }

    for (const std::string_view name : settings.plugins) {
        const std::string path = RuntimeUtils::GetPluginPath(name);
        uint32_t plugin;
        CheckInitResult(studioSystem->LoadPlugin(path, plugin), Format("Loading plugin '{0}' from '{1}'", name, path));
    }
    ChannelGroup master;
    studioSystem->GetMasterChannelGroup(master);
    Dsp head;
    master.GetDsp(0, head);
    // Switches metering off for the input of the master group's head DSP and on for its output, so
    // that the final level can be read.
    head.SetMeteringEnabled(false, true);
    isInitFuncComplete = true;
    InitBankEnv();  // last: volumes and mutes from before are applied only to a system that is complete
}

void RuntimeManager::InitFmodEnv()
{
    // Without the packages nothing is started, and the caller gets only a log entry. It has to
    // call again once they are ready.
    if (!Update::DzManager::Instance().IsDzReady) {
        GameLog::Error("Fmod must init after DZ init!");
        return;
    }
    try {
        if (instance)
            instance->ReinitEnv();
        else
            DoInitInstance();
    } catch (const std::exception& error) {
        GameLog::Error("RuntimeManager.InitFmodEnv {0}", error.what());
    }
}

void RuntimeManager::ReinitEnv()
{
    // In synchronous mode the whole manager is replaced. The new one has a fresh RemoteSounds with
    // empty lists, which is why its config is read again. After the destruction only static
    // methods are called, since this object has been taken down.
    if (!ENABLE_ASYNC_UPDATE) {
        DestroyRuntimeMgr();
        InitFmodEnv();
        InitRemoteSoundCfg();
        return;
    }
    // In asynchronous mode the system keeps running and just its contents are renewed: banks other
    // than "initScene" go, the event map is emptied, and the banks are prepared again.
    UnloadBanksBut("initScene");
    {
        const std::lock_guard lock(tablesLock);
        eventMapInfo.Clear();
    }
    InitBankEnv();
}

void RuntimeManager::SetEnableAsyncUpdate(bool enable)
{
    // The exchange gives the old value, so setting the mode that is already active restarts
    // nothing.
    if (std::exchange(ENABLE_ASYNC_UPDATE, enable) != enable) InitFmodEnv();
}

void RuntimeManager::ForgetScriptsChoices()
{
    isAllPaused = isAllMuted = false;
    // Destroys the manager only if asynchronous updates had been off. The instance is null after
    // that, and OnRemoteConfigChange returns at once.
    if (!std::exchange(ENABLE_ASYNC_UPDATE, true)) DestroyRuntimeMgr();  // the next start makes one that is as the first was
    OnRemoteConfigChange();
}

void RuntimeManager::DestroyRuntimeMgr()
{
    // Destroyed at once and not at the end of the frame, because ReinitEnv makes the next manager
    // right afterwards and needs OnDestroy to have cleared the instance.
    if (instance) DestroyNow(&instance->gameObject());
}

void RuntimeManager::OnDestroy()
{
    // A surplus manager that Awake sorted out skips this block, so its end leaves the shared
    // system and flags alone.
    if (instance.Get() == this) {
        // Events that still wait for a bank are released from their wait first, then the banks are
        // unloaded, and the system goes last because the banks belong to it.
        for (const auto& [name, info] : loadingBankInfos) info.GiveUp();
        const std::lock_guard lock(tablesLock);
        for (const auto& [bankName, events] : subThreadLoadBankRequests) {
            for (const auto& event : events) event->Abandon();
        }
        UnloadBanksBut({});
        if (StudioSystem()) GameLog::Debug("FMOD Studio: Destroying runtime system instance");
        ReleaseSystem();
        isInitFuncComplete = isInitAssetComplete = false;
        instance = nullptr;
    }
    BaseMonoManager::OnDestroy();
}

/// The manager registry updates the instance that it got at boot. One that was made later updates itself.
void RuntimeManager::Update()
{
    if (!mgrInfo && instance.Get() == this) CommonUpdate();
}

void RuntimeManager::CommonUpdate()
{
    if (StudioSystem()) {
        const int64_t start = enableUpdateProfileSample ? Clock::Now() : 0;
        studioSystem->Update();
        // FMOD needs the highest used slot plus one, not the number of listeners: with slots 0 and
        // 2 in use the loop stops at 3. With none in use the last number stays.
        for (int listener = SoundSystem::MostListeners; listener > 0; --listener) {
            if (!HasListener[listener - 1]) continue;
            studioSystem->SetNumListeners(listener);
            break;
        }
        UpdateAttachedInstances();
        curFrameTime = static_cast<float>(Time::realtimeSinceStartup());
        // During shutdown banks are neither unloaded for disuse nor followed while they load.
        if (!Utility::PUtil::isGameShutdown) {
            CleanUnusedBank();
            CheckLoadingBank();
        }
        constexpr double TicksPerMillisecond = Clock::TicksPerSecond / 1000.0;
        if (enableUpdateProfileSample) updateUsageTime = static_cast<double>(Clock::Now() - start) / TicksPerMillisecond;
    }
    // Runs even without a system, so requests from other threads are looked at in any case. It
    // lies outside the measured time.
    CheckSubThreadBankLoadRequest();
}

void RuntimeManager::UpdateFromAnyThread()
{
    // The lock is taken before IsValid(), so OnDestroy cannot release the system between the test
    // and the update. The mutex is recursive, so a caller may already hold it.
    const std::lock_guard lock(tablesLock);
    if (IsValid()) StudioSystem()->Update();
}

void RuntimeManager::GetProfileData(FmodProfileData& data)
{
    // Makes the manager if there is none, so asking for figures can start the sound system.
    // Without a running system buffUsage keeps what the caller passed in.
    const Ref<RuntimeManager> manager = Instance();
    if (SoundSystem* const system = StudioSystem()) system->GetBufferUsage(data.buffUsage);
    SoundSystem::GetMemoryStats(data.curMemAlloc, data.maxMemAlloc, true);
    data.attachedInstCnt = AttachedInstCount();
    data.totalInstCnt = GetCurEventInstCnt();
    data.updateTime = static_cast<float>(manager->updateUsageTime);
}

int RuntimeManager::GetCurEventInstCnt()
{
    int all = 0;
    if (!IsValid()) return all;
    const std::lock_guard lock(tablesLock);
    for (const auto& [path, description] : instance->cachedDescriptions) {
        // Set to 0 for each event, so a description whose query fails adds nothing to the sum.
        int count = 0;
        description.GetInstanceCount(count);
        all += count;
    }
    return all;
}

std::map<uint64_t, EventInstance> RuntimeManager::GetCurEventInstance()
{
    std::map<uint64_t, EventInstance> all;
    if (!IsValid()) return all;
    const std::lock_guard lock(tablesLock);
    std::vector<EventInstance> ofEvent;
    for (const auto& [path, description] : instance->cachedDescriptions) {
        if (description.GetInstanceList(ofEvent) != SoundResult::OK) continue;  // its bank has gone
        for (const EventInstance event : ofEvent) all.emplace(event.raw, event);
    }
    return all;
}

RemoteSounds& RuntimeManager::remoteSounds()
{
    return *Instance()->remoteSounds_;
}

RemoteBanks& RuntimeManager::remoteBanks()
{
    return *Instance()->remoteBanks_;
}

void RuntimeManager::InitRemoteSoundCfg()
{
    remoteSounds().InitRemoteSoundCfg();
}

void RuntimeManager::OnCheckNeedPatch()
{
    RemoteBanks::OnCheckNeedPatch();
}

void RuntimeManager::OnRemoteConfigChange()
{
    // remoteSounds() and remoteBanks() go through Instance(), which would start the sound system
    // just to clear a few cached answers.
    if (!instance) return;
    remoteSounds().SetEnabled(std::nullopt);
    remoteSounds().RefreshRemoteSoundUrlPrefix();
    remoteBanks().SetEnabled(std::nullopt);
    remoteBanks().RefreshUrlPrefix();
}

Routine RuntimeManager::ClearOldRemoteSoundRes(bool ignoreTime)
{
    return remoteSounds().ClearOldRemoteSoundRes(ignoreTime);
}

Routine RuntimeManager::checkUpdateLocalResMd5(bool fromAfterInit)
{
    return remoteBanks().checkUpdateLocalResMd5(fromAfterInit);
}

void RuntimeManager::Describe(TypeBuilder<RuntimeManager>& t)
{
    t.Name("Host.Sound.RuntimeManager").Base<DZ::Core::BaseMonoManager>();
    t.Property("Instance", &RuntimeManager::Instance, nullptr);
    t.Property("IsValid", &RuntimeManager::IsValid, nullptr);
    t.Property("EnableAsyncUpdate", &RuntimeManager::EnableAsyncUpdate, &RuntimeManager::SetEnableAsyncUpdate);
    t.Field("enableUpdateProfileSample", &RuntimeManager::enableUpdateProfileSample);
    t.Property("AttachedInstCount", &RuntimeManager::AttachedInstCount, nullptr);
    t.Method("GetCurEventInstCnt", &RuntimeManager::GetCurEventInstCnt);
    t.Method("SetEnableInitAsset", &RuntimeManager::SetEnableInitAsset);
    t.Method("InitFmodEnv", &RuntimeManager::InitFmodEnv);
    t.Method("DestroyRuntimeMgr", &RuntimeManager::DestroyRuntimeMgr);
    t.Method("SpecialAudioPause", &RuntimeManager::SpecialAudioPause);
    t.Method("PauseAllEvents", &RuntimeManager::PauseAllEvents);
    t.Method("MuteAllEvents", &RuntimeManager::MuteAllEvents);
    t.Method("SetBusVolume", &RuntimeManager::SetBusVolume);
    t.Method("SetBusMute", &RuntimeManager::SetBusMute);
    t.Method("SetListenerLocation", [](const Transform& object) { SetListenerLocation(object); });
    t.Method("SetListenerLocation",
             [](int listener, const Transform& object) { SetListenerLocation(object, nullptr, listener); });

    t.Method("SyncLoadBank", +[](std::string_view bankName) { SyncLoadBank(bankName); });
    t.Method("AsyncLoadBank", &RuntimeManager::AsyncLoadBank);
    t.Method("IsBankLoading", &RuntimeManager::IsBankLoading);
    t.Method("AnyBankLoading", &RuntimeManager::AnyBankLoading);
    t.Method("WaitForAllLoads", &RuntimeManager::WaitForAllLoads);
    t.Method("UnloadBank", &RuntimeManager::UnloadBank);
    // Scripts may use either name; both run the same method.
    t.Method("ForceUnloadBank", &RuntimeManager::UnloadBank);
    t.Method("UnloadAllBank", &RuntimeManager::UnloadAllBank);
    t.Method("UnloadInitSceneBank", &RuntimeManager::UnloadInitSceneBank);
    t.Method("WarmUpEvent", &RuntimeManager::WarmUpEvent);
    t.Method("GetBankNameOfEvent", &RuntimeManager::GetBankNameOfEvent);
    t.Method("GetEventLength", &RuntimeManager::GetEventLength);
    t.Method("GetEventIs3D", &RuntimeManager::GetEventIs3D);
    t.Method("GetEventIsOneShot", &RuntimeManager::GetEventIsOneShot);
    t.Method("PlayOneShot", &RuntimeManager::PlayOneShot);
    t.Method("PlayOneShotAttached", &RuntimeManager::PlayOneShotAttached);

    // Setting this overrides the answer of the scripts until OnRemoteConfigChange clears it and
    // has them asked again.
    t.Property(
        "ENABLE_PLAY_REMOTE_AUDIO", +[] { return remoteSounds().IsEnabled(); },
        +[](bool enable) { remoteSounds().SetEnabled(enable); });
    t.Property(
        "ENABLE_REMOTE_BANK", +[] { return remoteBanks().IsEnabled(); }, +[](bool enable) { remoteBanks().SetEnabled(enable); });
    t.Property("FuncResTypeInt", &RemoteSounds::FuncResType, +[](int value) { remoteSounds().SetFuncResType(value); });
    t.Field("EnableLocalRemoteEvent", &RemoteSounds::EnableLocalRemoteEvent);
    t.Method("GetLocalResDir", &RemoteSounds::GetLocalResDir);
    t.Method("IsRemoteEvent", +[](std::string_view path) { return remoteSounds().IsRemoteEvent(path); });
    t.Method("IsRemoteBank", +[](std::string_view bankName) { return remoteBanks().IsRemoteBank(bankName); });
    t.Method("IsFuncResInstalled", +[] { return remoteSounds().IsFuncResInstalled(); });
    t.Method("OnResPackInstalled", +[] { remoteSounds().OnResPackInstalled(); });
    t.Method("RefreshRemoteSoundUrlPrefix", +[] { remoteSounds().RefreshRemoteSoundUrlPrefix(); });
    t.Method("InitRemoteSoundCfg", &RuntimeManager::InitRemoteSoundCfg);
    t.Method("OnRemoteConfigChange", &RuntimeManager::OnRemoteConfigChange);
    t.Method("OnCheckNeedPatch", &RuntimeManager::OnCheckNeedPatch);
}

static const Registered<RuntimeManager> registered;

}
