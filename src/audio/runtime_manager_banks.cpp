/*
 * Loads FMOD banks, either on the spot or in the background, and unloads them once they have gone
 * unused. A background load sits in loadingBankInfos together with the events that wait for it,
 * until CheckLoadingBank moves the bank to loadedBanks and creates those events, or abandons them
 * when the load failed. InitBankEnv has to come first, since it brings in the buses and the map
 * from events to banks. Other threads only leave requests, which CheckSubThreadBankLoadRequest
 * takes over under tablesLock.
 */
#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/coroutine_manager.h"
#include "app/lua_manager.h"
#include "audio/remote/remote_banks.h"
#include "audio/remote/remote_sounds.h"
#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "host/device/call_stack.h"
#include "host/device/whole_file.h"
#include "host/net/http_fetch.h"
#include "host/scene/time.h"
#include "resources/collect/collector_util.h"
#include "resources/collect/dz_base_collect.h"
#include "resources/requests/build_in_file_loader.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"

namespace Draxen::Audio
{

using Manager::ResourcesManager;

namespace
{

constexpr float DYNAMIC_UNLOAD_TIME = 120;  // seconds

std::string GetBankRelPath(std::string_view bankName)
{
    return Format(bankName.ends_with(".bank") ? "FMODAssets/{0}" : "FMODAssets/{0}.bank", bankName);
}

// Looks for a part of the name, so MasterBank.strings is spared by CleanUnusedBank just as
// MasterBank is.
bool IsDynamicUnloadBank(std::string_view bankName)
{
    return bankName.find("MasterBank") == std::string_view::npos && bankName.find("Music_bgm") == std::string_view::npos;
}

// The enumerator's number is the index, so the names must stand in the order of LoadingState.
std::string_view NameOf(LoadingState state)
{
    constexpr std::string_view names[] = {"UNLOADING", "UNLOADED", "LOADING", "LOADED", "ERROR"};
    return names[static_cast<int>(state)];
}

void CollectBankUse(std::string_view bankName)
{
    const Ref<ResourcesManager> resources = AppFacade::resManager;
    if (resources && resources->IsGamePlayResCollectEnable) resources->CollectGamePlayRes(GetBankRelPath(bankName));
}

}

void RuntimeManager::InitBankEnv()
{
    if (!enableInitAsset || !StudioSystem()) return;

    // The strings bank holds the paths by which FMOD finds buses and events, so it goes first.
    // Banks named by the Lua patch table follow these two.
    std::vector<std::string> banks{"MasterBank.strings", "MasterBank"};
    if (AppFacade::luaManager) {
        const auto patch = AppFacade::luaManager->InvokeFunction<Held<LuaTable>>("clientUtils.getFmodPatchInfo");
        const Held<LuaTable> names = patch ? patch->GetTable("strBanks") : nullptr;
        if (names) {
            for (const Value& name : names->ToArray()) banks.push_back(name.OrDefault<std::string>());
        }
    }
    for (const std::string& name : banks) {
        SyncLoadBank(name);
        CollectBankUse(name);
    }
    isInitAssetComplete = true;
    // Buses can be found only once their bank is in, so locking and restoring them has to wait for
    // the loop above.
    LockImportantBus();
    RestoreBuses();
    if (!AppFacade::coroutineManager) return;
    AppFacade::coroutineManager->StartRoutine(InitEventMap());
    AppFacade::coroutineManager->StartRoutine(remoteBanks_->InitRemoteBankVersionInfo());
}

Routine RuntimeManager::InitEventMap()
{
    std::string path;
    const auto method = ResourcesManager::GetAssetsExtraFilePath("FMODAssets/eventMap.json", path);
    try {
        std::string file;
        if (method == ResourcesManager::LoadMethod::File) {
            file = ReadWholeFile(path).value();
        } else {
            const auto request = Make<Load::BuildInFileLoader>(path);
            co_await AppFacade::asyncManager->StartRequest(request);
            if (request->state() != Load::BuildInFileLoader::RequestState::Success) {
                GameLog::Error("{0}\n{1}", path, request->error);
                co_return;
            }
            file = request->data();
        }
        // Parsed into a local first: a parse that throws leaves the former map in use, and the
        // lock is held for the move alone, never across the co_await.
        EventMapInfo loaded;
        loaded.Load(file);
        const std::lock_guard lock(tablesLock);
        eventMapInfo = std::move(loaded);
    } catch (const std::exception& error) {
        GameLog::DevError("initEventMap load event map exception\n {0}", error.what());
    }
}

/// `path` is where the bank was found, or looked for last. What came with the application is read into memory.
SoundResult RuntimeManager::DoLoadBank(std::string_view bankName, bool nonBlocking, host::Bank& bank, std::string& path)
{
    // Cleared first, so that a failed load can't leave an older handle with the caller.
    bank = {};
    const auto method = ResourcesManager::GetAssetsExtraFilePath(GetBankRelPath(bankName), path);
    SoundSystem* const system = StudioSystem();
    if (!system) return SoundResult::ERR_UNINITIALIZED;
    if (method != ResourcesManager::LoadMethod::WWW) return system->LoadBankFile(path, nonBlocking, bank);

    const auto fetch = Make<HttpFetch>(path);
    fetch->Send();
    fetch->FinishNow();  // a local file
    if (fetch->error.empty()) return system->LoadBankMemory(std::as_bytes(std::span(fetch->data)), nonBlocking, bank);
    GameLog::DevError("RuntimeManager Bank Load Exception:\n{0} {1}", path, fetch->error);
    return SoundResult::ERR_BANK_NOT_LOADED;
}

// After a failure the result is an empty LoadedBank that isn't registered, so a pointer that isn't
// null doesn't prove that the bank is loaded.
std::shared_ptr<LoadedBank> RuntimeManager::SyncLoadBank(std::string_view bankName)
{
    if (DZBaseCollect::valid) DZBaseCollect::AddFmodBank(bankName);
    if (const auto loaded = GetLoadedBank(bankName)) {
        loaded->TouchTime = curFrameTime.load();
        return loaded;
    }
    const Ref<RuntimeManager> manager = Instance();
    // The load under way has its own handle and perhaps waiting events, so it is brought to its
    // end here instead of starting a second one.
    if (IsBankLoading(bankName)) return manager->FinishLoading(bankName);

    const auto bank = std::make_shared<LoadedBank>();
    std::string path;
    const SoundResult result = DoLoadBank(bankName, false, bank->Bank, path);
    if (result == SoundResult::OK || result == SoundResult::ERR_EVENT_ALREADY_LOADED)
        manager->RegisterLoadedBank(bankName, bank);
    else
        GameLog::DevError("RuntimeManager Bank Load Exception:\n{0} {1}", path, ResultName(result));
    return bank;
}

/// Waits for a bank that is loading already, a second at most.
std::shared_ptr<LoadedBank> RuntimeManager::FinishLoading(std::string_view bankName)
{
    // The entry found below is used unchecked, so the caller must have seen IsBankLoading return
    // true.
    constexpr int UpdatePolls = 100;
    const auto loading = loadingBankInfos.find(bankName);
    // There is no bank handle to poll before OnBankDownloadEnded. The entry stays, and the bank
    // still loads in the background later.
    if (loading->second.inDownLoading) {
        GameLog::DevError("SyncLoadBank can't wait for the download of bank:{0}", bankName);
        return std::make_shared<LoadedBank>();
    }
    // Taken out of the table before the wait, so that CheckLoadingBank can't settle the same load
    // again. From here on this method must complete it or give it up, or its events would wait
    // forever.
    LoadingBankInfo info = std::move(loading->second);
    loadingBankInfos.erase(loading);

    LoadingState state;
    SoundResult result = info.bank.GetLoadingState(state);
    if (StudioSystem()) studioSystem->Update();
    const int64_t start = Clock::Now();
    // The state is read on every turn, but the sound system is updated and the clock checked only
    // on turns 100, 200 and so on. A time-out with the state still LOADING takes the error path
    // below.
    for (int polls = 1; result == SoundResult::OK && state == LoadingState::LOADING; ++polls) {
        result = info.bank.GetLoadingState(state);
        if (polls % UpdatePolls) continue;
        studioSystem->Update();
        if (Clock::Now() - start <= Clock::TicksPerSecond) continue;
        GameLog::DevError("SyncLoadBank wait loading bank:{0} time out!", bankName);
        break;
    }
    if (result == SoundResult::OK && state == LoadingState::LOADED) {
        OnAsyncLoadBankComplete(bankName, info);
        return GetLoadedBank(bankName);
    }
    GameLog::DevError("CheckLoadingBank bank:{0}.getLoadingState error, result: {1}, loading state: {2}", bankName,
                      ResultName(result), NameOf(state));
    info.GiveUp();
    return std::make_shared<LoadedBank>();
}

// Doesn't wait for the bank to become ready. On return it is either in loadedBanks or has an entry
// in loadingBankInfos, on which callers then hang their waiting events.
void RuntimeManager::AsyncLoadBank(std::string_view bankName)
{
    if (DZBaseCollect::valid) DZBaseCollect::AddFmodBank(bankName);
    if (IsBankLoading(bankName)) return;
    if (const auto loaded = GetLoadedBank(bankName)) {
        loaded->TouchTime = curFrameTime.load();
        return;
    }
    RuntimeManager& manager = *Instance();
    RemoteBanks& remote = *manager.remoteBanks_;
    const std::string name(bankName);
    std::string path;
    const auto isOnDevice = [&] {
        return ResourcesManager::GetAssetsExtraFilePath(GetBankRelPath(name), path) != ResourcesManager::LoadMethod::None;
    };
    if (remote.IsRemoteBank(name) && remote.CheckRemoteBankNeedDownload(name, isOnDevice())) {
        // Set before Download starts, because OnBankDownloadEnded ignores an entry without the
        // flag, and CheckLoadingBank would give up one that has no bank handle yet.
        manager.loadingBankInfos[name].inDownLoading = true;
        remote.Download(name, Call(&manager, &RuntimeManager::OnBankDownloadEnded, name));
    } else {
        DoLoadBank(name, true, manager.loadingBankInfos[name].bank, path);  // a failure is found by the next update
    }
}

/// After a failure, an older copy is loaded when there is one.
void RuntimeManager::OnBankDownloadEnded(const std::string& bankName)
{
    // The exchange lets one call through for each download; a repeated call, or one whose entry
    // has gone, ends here. With the flag down, CheckLoadingBank begins to watch the bank.
    const auto loading = loadingBankInfos.find(bankName);
    if (loading == loadingBankInfos.end() || !std::exchange(loading->second.inDownLoading, false)) return;
    std::string path;
    DoLoadBank(bankName, true, loading->second.bank, path);
}

// Each waiting event is abandoned, as no instance will come for it. Callers take the entry out of
// loadingBankInfos themselves.
void RuntimeManager::LoadingBankInfo::GiveUp() const
{
    bank.Unload();
    for (const auto& event : eventInstProxyList) event->Abandon();
}

void RuntimeManager::GiveInstances(const WaitingEvents& events)
{
    for (const auto& event : events) {
        if (const EventInstance made = DoCreateInstance(event->eventPath()); made.HasHandle())
            event->InitInstance(made);
        else
            event->Abandon();
    }
}

// Registers first, because DoCreateInstance looks the bank up to raise InstCount. An instance made
// earlier would go uncounted, and CleanUnusedBank could unload the bank under it.
void RuntimeManager::OnAsyncLoadBankComplete(std::string_view bankName, LoadingBankInfo& info)
{
    const auto bank = std::make_shared<LoadedBank>();
    bank->Bank = info.bank;
    RegisterLoadedBank(bankName, bank);
    GiveInstances(info.eventInstProxyList);
}

void RuntimeManager::CheckLoadingBank()
{
    for (auto loading = loadingBankInfos.begin(); loading != loadingBankInfos.end();) {
        const std::string& name = loading->first;
        const host::Bank bank = loading->second.bank;
        // A query that fails without setting the state thus leads to GiveUp below.
        LoadingState state = LoadingState::UNLOADED;
        const SoundResult result = bank.GetLoadingState(state);
        if (loading->second.inDownLoading || (result == SoundResult::OK && state == LoadingState::LOADING)) {
            ++loading;
            continue;
        }
        if (!bank.IsValid())
            GameLog::DevError("CheckLoadingBank invalid bank handle {0}", name);
        else if (result != SoundResult::OK || state == LoadingState::ERROR)
            GameLog::DevError("CheckLoadingBank bank:{0}.getLoadingState error, result: {1}, loading state: {2}", name,
                              ResultName(result), NameOf(state));
        else if (state != LoadingState::LOADED)
            GameLog::DevError("bank:{0} unexpected loading state {1}", name, NameOf(state));
        else
            OnAsyncLoadBankComplete(name, loading->second);

        if (state != LoadingState::LOADED) loading->second.GiveUp();
        loading = loadingBankInfos.erase(loading);
    }
}

// TouchTime starts at the present, so a new bank has its full 120 seconds before CleanUnusedBank
// may take it. An entry of the same name is replaced.
void RuntimeManager::RegisterLoadedBank(std::string_view bankName, std::shared_ptr<LoadedBank> bank)
{
    bank->DynamicUnloadFlag = IsDynamicUnloadBank(bankName);
    bank->TouchTime = curFrameTime.load();
    const std::lock_guard lock(tablesLock);
    loadedBanks.insert_or_assign(std::string(bankName), std::move(bank));
}

// DoCreateInstance calls this while it holds tablesLock, so the lock must be one that the same
// thread can take again. The shared pointer keeps the record alive after its entry is erased, but
// not the FMOD bank behind it.
std::shared_ptr<LoadedBank> RuntimeManager::GetLoadedBank(std::string_view bankName)
{
    const Ref<RuntimeManager> manager = Instance();
    const std::lock_guard lock(tablesLock);
    const auto found = manager->loadedBanks.find(bankName);
    return found == manager->loadedBanks.end() ? nullptr : found->second;
}

// Unlike CleanUnusedBank, this doesn't ask whether events of the bank are still in use.
void RuntimeManager::UnloadBank(std::string_view bankName)
{
    const auto loaded = GetLoadedBank(bankName);
    if (!loaded) return;
    loaded->Bank.Unload();
    const std::lock_guard lock(tablesLock);
    instance->loadedBanks.erase(instance->loadedBanks.find(bankName));
}

void RuntimeManager::UnloadAllBank()
{
    if (!instance) return;
    instance->UnloadBanksBut({});
    instance->InitBankEnv();  // the buses lie in the first banks, and the player's volumes would go with them
}

// Works on loadedBanks alone: loads under way go on and are registered later.
void RuntimeManager::UnloadBanksBut(std::string_view kept)
{
    const std::lock_guard lock(tablesLock);
    std::erase_if(loadedBanks, [kept](const auto& entry) {
        if (entry.first == kept) return false;
        entry.second->Bank.Unload();
        return true;
    });
}

// A bank last touched at second 300 stays at 420 and goes at 421, provided it has no living
// instance. The lock keeps other threads from creating an event between the test and the
// unloading.
void RuntimeManager::CleanUnusedBank()
{
    const std::lock_guard lock(tablesLock);
    std::erase_if(loadedBanks, [](const auto& entry) {
        const LoadedBank& bank = *entry.second;
        if (!bank.DynamicUnloadFlag || bank.InstCount != 0 || curFrameTime - bank.TouchTime <= DYNAMIC_UNLOAD_TIME) return false;
        bank.Bank.Unload();
        return true;
    });
}

// Asks for the sample data of registered banks; one that is still in loadingBankInfos doesn't
// count.
bool RuntimeManager::AnyBankLoading()
{
    const Ref<RuntimeManager> manager = Instance();
    return std::any_of(manager->loadedBanks.begin(), manager->loadedBanks.end(), [](const auto& entry) {
        LoadingState state;
        entry.second->Bank.GetSampleLoadingState(state);
        return state == LoadingState::LOADING;
    });
}

void RuntimeManager::WaitForAllLoads()
{
    if (SoundSystem* const system = StudioSystem()) system->FlushSampleLoading();
}

// May block while the bank loads. Null means an empty path or one that no bank is known for; a
// failed load gives the empty record of SyncLoadBank instead.
std::shared_ptr<LoadedBank> RuntimeManager::LoadBankOfEvent(std::string_view eventPath)
{
    if (eventPath.empty()) {
        GameLog::DevError("Fmod LoadBankOfEvent with empty path!");
        return nullptr;
    }
    const std::string bankName = GetBankNameOfEvent(eventPath);
    if (bankName.empty()) {
        if (!eventPath.starts_with("snapshot")) GameLog::DevError("Fmod LoadBankOfEvent: can not find event: {0}!", eventPath);
        return nullptr;
    }
    CollectBankUse(bankName);
    if (const auto loaded = GetLoadedBank(bankName)) {
        loaded->TouchTime = curFrameTime.load();
        return loaded;
    }
    return SyncLoadBank(bankName);
}

/// Adds an event and its bank to the lists of assets that play uses. Main thread only: an event created on another thread is
/// listed only if it has to wait for its bank.
void RuntimeManager::CollectEventUse(std::string_view bankName, std::string_view eventPath)
{
    DZ::AssetCollect::CollectorUtil::CollectUse(bankName, eventPath);
    CollectBankUse(bankName);
}

// Starts the load early, so that a later CreateInstanceProxy can find the bank ready. No instance
// of a local event is made here.
void RuntimeManager::WarmUpEvent(std::string_view eventPath)
{
    if (!IsValid()) return;
    if (eventPath.empty()) {
        GameLog::DevError("Fmod CreateInstanceProxy with empty path!");
        return;
    }
    if (remoteSounds().IsRemoteEvent(eventPath))
        remoteSounds().CreateRemoteEventInstProxy(eventPath);
    else if (const std::string bankName = GetBankNameOfEvent(eventPath); !bankName.empty())
        AsyncLoadBank(bankName);
}

/// Only the main thread loads banks. Events that other threads have made without theirs wait for this.
void RuntimeManager::CheckSubThreadBankLoadRequest()
{
    // The swap keeps the lock short: other threads can add to the emptied list while these
    // requests are handled.
    BankRequests requests;
    {
        const std::lock_guard lock(tablesLock);
        requests.swap(subThreadLoadBankRequests);
    }
    try {
        for (const auto& [bankName, events] : requests) {
            for (const auto& event : events) CollectEventUse(bankName, event->eventPath());
            // The bank may have been loaded since the request was made, and then no load is left
            // that would serve these events.
            if (GetLoadedBank(bankName)) {
                GiveInstances(events);
                continue;
            }
            AsyncLoadBank(bankName);
            WaitingEvents& waiting = loadingBankInfos[bankName].eventInstProxyList;
            waiting.insert(waiting.end(), events.begin(), events.end());
        }
    } catch (const std::exception& error) {
        GameLog::DevError("CheckSubThreadBankLoadRequest failed, exception: {0}, {1}", error.what(), Join(CallStack(), "\n"));
    }
}

}
