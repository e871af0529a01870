#pragma once

#include "app/base_manager.h"
#include "audio/event_instance_proxy.h"
#include "audio/event_map_info.h"
#include "host/scene/routine.h"
#include "host/sound/sound_system.h"

#include <atomic>
#include <map>
#include <mutex>

namespace Draxen::Audio
{

class RemoteBanks;
class RemoteSounds;

/// A start of the sound system that failed, and where.
class SystemNotInitializedException : public std::runtime_error
{
public:
    SystemNotInitializedException(SoundResult result, std::string_view location);
};

/// A bank in use. Events count themselves in and out, also on other threads.
struct LoadedBank {
    host::Bank Bank;                 // without a handle when it could not be loaded
    bool DynamicUnloadFlag = false;  // goes when nobody has used it for a while
    std::atomic<int> InstCount = 0;
    std::atomic<float> TouchTime = 0;  // of `RuntimeManager::curFrameTime`
};

struct FmodProfileData {
    int curMemAlloc = -1, maxMemAlloc = -1;  // bytes
    int attachedInstCnt = -1, totalInstCnt = -1;
    float updateTime = -1;  // ms
    BufferUsage buffUsage;
};

/// Runs the sound system: starts and ends it, moves it on every frame, and keeps its banks, its buses, the listeners and the
/// events that follow an object.
class RuntimeManager : public DZ::Core::BaseMonoManager
{
public:
    RuntimeManager();
    ~RuntimeManager() override;

    // ---- start and end
    static Ref<RuntimeManager> Instance();  // made on a kept object of its own at the first use
    static void SetEnableInitAsset(bool enable) { enableInitAsset = enable; }  // banks may be loaded from now on
    static void InitFmodEnv();                                                 // once the packages are mounted
    static void DestroyRuntimeMgr();
    static bool IsValid();  // it runs, and its first banks are loaded
    static SoundSystem* StudioSystem();
    static SoundSystem* CoreSystem() { return StudioSystem(); }
    static bool EnableAsyncUpdate() { return ENABLE_ASYNC_UPDATE; }
    static void SetEnableAsyncUpdate(bool enable);  // the system moves on a thread of its own; restarts it
    static void UpdateFromAnyThread();              // what was started sounds without waiting for the next frame

    // ---- places
    static void SetListenerLocation(const Transform& object, const Body* rigidBody = nullptr, int listener = 0);
    static SoundResult GetListenerLocation(int listener, Attributes3D& attributes);
    static void AttachInstanceToGameObject(const EventInst& instance, Transform* transform, Body* rigidBody = nullptr);
    static void DetachInstanceFromGameObject(const EventInst& instance);
    static int AttachedInstCount() { return static_cast<int>(Instance()->attachedInstances.size()); }
    static inline bool HasListener[SoundSystem::MostListeners] = {};

    // ---- buses. What is set is applied whenever the first banks have been loaded, also after a restart.
    static Bus GetBus(std::string_view path);
    static Vca GetVCA(std::string_view path);
    static void SetBusVolume(std::string_view path, float volume);  // as a slider shows it: the gain is its square
    static void SetBusMute(std::string_view path, bool mute);
    static void PauseAllEvents(bool paused);
    static void MuteAllEvents(bool muted);
    static void ForgetScriptsChoices();  // nobody is left to take them back
    static void SpecialAudioPause(bool pauseStatus) {}

    // ---- banks, by name
    static std::shared_ptr<LoadedBank> SyncLoadBank(std::string_view bankName);  // never none
    static void AsyncLoadBank(std::string_view bankName);
    static std::shared_ptr<LoadedBank> LoadBankOfEvent(std::string_view eventPath);
    static std::shared_ptr<LoadedBank> GetLoadedBank(std::string_view bankName);
    static bool IsBankLoading(std::string_view bankName) { return Instance()->loadingBankInfos.contains(bankName); }
    static void UnloadBank(std::string_view bankName);
    static void UnloadAllBank();
    static void UnloadInitSceneBank() {}  // it goes like any other bank
    static bool AnyBankLoading();
    static void WaitForAllLoads();
    static void WarmUpEvent(std::string_view eventPath);  // has its bank loaded

    // ---- events, by path
    static std::string GetBankNameOfEvent(std::string_view eventPath);
    static int GetEventLength(std::string_view eventPath) { return Instance()->eventMapInfo.GetEventLength(eventPath); }  // ms
    static bool GetEventIs3D(std::string_view eventPath) { return Instance()->eventMapInfo.GetEventIs3D(eventPath); }
    static bool GetEventIsOneShot(std::string_view eventPath) { return Instance()->eventMapInfo.GetEventIsOneShot(eventPath); }
    static EventInst CreateInstanceProxy(std::string_view eventPath);                  // none for an unknown event
    static EventInst DoCreateLocalInstProxyFromSubThread(std::string_view eventPath);  // from any thread
    static EventInstance CreateInstance(std::string_view path);                        // loads the bank first
    static EventDescription GetEventDescription(std::string_view path, bool needLoadBank);
    static void PlayOneShot(std::string_view path, Vector3 position);
    static void PlayOneShotAttached(std::string_view path, GameObject& object);

    // ---- sounds and banks that come from a server
    static RemoteSounds& remoteSounds();
    static RemoteBanks& remoteBanks();
    static void InitRemoteSoundCfg();
    static Routine ClearOldRemoteSoundRes(bool ignoreTime);
    static Routine checkUpdateLocalResMd5(bool fromAfterInit);
    static void OnCheckNeedPatch();      // the banks are summed up again at the next start
    static void OnRemoteConfigChange();  // the scripts are asked again whether sounds and banks are downloaded, and from where

    // ---- figures
    bool enableUpdateProfileSample = false;  // measures updates
    static void GetProfileData(FmodProfileData& data);
    static int GetCurEventInstCnt();
    static std::map<uint64_t, EventInstance> GetCurEventInstance();  // by their handles

    void CommonUpdate() override;

    static void Describe(TypeBuilder<RuntimeManager>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    struct AttachedInstance {
        EventInst instance;
        Ref<Transform> transform;
        Ref<Body> rigidBody;
    };
    using WaitingEvents = std::vector<std::shared_ptr<LocalEventInstProxy>>;
    struct LoadingBankInfo {
        host::Bank bank;  // without a handle while its file is downloaded
        bool inDownLoading = false;
        WaitingEvents eventInstProxyList;

        void GiveUp() const;
    };
    using BankRequests = std::map<std::string, WaitingEvents, std::less<>>;

    static void DoInitInstance();
    void Initialise(bool forceNoNetwork);
    void CheckInitResult(SoundResult result, std::string_view cause);
    void ReinitEnv();
    void ReleaseSystem();

    void UpdateAttachedInstances();
    static void LockImportantBus();
    static void RestoreBuses();

    void InitBankEnv();
    void UnloadBanksBut(std::string_view kept);
    Routine InitEventMap();
    static SoundResult DoLoadBank(std::string_view bankName, bool nonBlocking, host::Bank& bank, std::string& path);
    std::shared_ptr<LoadedBank> FinishLoading(std::string_view bankName);
    void RegisterLoadedBank(std::string_view bankName, std::shared_ptr<LoadedBank> bank);
    void OnAsyncLoadBankComplete(std::string_view bankName, LoadingBankInfo& info);
    static void GiveInstances(const WaitingEvents& events);
    void OnBankDownloadEnded(const std::string& bankName);
    void CheckLoadingBank();
    void CleanUnusedBank();
    void CheckSubThreadBankLoadRequest();
    static void CollectEventUse(std::string_view bankName, std::string_view eventPath);

    static EventInstance DoCreateInstance(std::string_view path);
    static SoundResult EventInstDestroyCallback(uint32_t type, EventInstance instance);

    static inline Ref<RuntimeManager> instance;
    static inline std::atomic<bool> isInitFuncComplete = false, isInitAssetComplete = false;
    static inline bool enableInitAsset = false;
    static inline bool ENABLE_ASYNC_UPDATE = true;
    static inline std::atomic<float> curFrameTime = 0;  // real time at the last update, in seconds
    static inline std::map<std::string, float, std::less<>> busVolCache;
    static inline std::map<std::string, bool, std::less<>> busMuteCache;
    static inline bool isAllPaused = false, isAllMuted = false;

    SoundSystem* studioSystem = nullptr;
    std::vector<AttachedInstance> attachedInstances;
    std::map<std::string, LoadingBankInfo, std::less<>> loadingBankInfos;
    const Held<RemoteSounds> remoteSounds_;
    const Held<RemoteBanks> remoteBanks_;
    double updateUsageTime = -1;  // ms

    // What threads that play music use too, below the lock. It also keeps `instance` from changing under them.
    static inline std::recursive_mutex tablesLock;
    EventMapInfo eventMapInfo;
    std::map<std::string, std::shared_ptr<LoadedBank>, std::less<>> loadedBanks;
    std::map<std::string, EventDescription, std::less<>> cachedDescriptions;  // its keys are the events' user data
    BankRequests subThreadLoadBankRequests;
};

}
