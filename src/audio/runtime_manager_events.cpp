/*
 * Creates FMOD events by path and counts, for each bank, the instances that live, so that a bank
 * in use isn't unloaded. An event whose bank is loaded gets its instance at once; otherwise the
 * caller receives a proxy that is filled when the bank arrives. DoCreateInstance raises the count
 * and EventInstDestroyCallback lowers it, and the two must stay in balance. Descriptions are
 * cached by path, and the cached keys also serve the callback.
 */
#include "audio/remote/remote_sounds.h"
#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"
#include "host/device/call_stack.h"
#include "host/physics/body.h"
#include "host/scene/game_object.h"

namespace Draxen::Audio
{

namespace
{

/// Empty for an unknown event, which is logged unless it is a snapshot.
std::string FindBankOf(std::string_view eventPath)
{
    std::string bankName = RuntimeManager::GetBankNameOfEvent(eventPath);
    if (bankName.empty() && !eventPath.starts_with("snapshot"))
        GameLog::DevError("CreateInstanceProxy can't find bank of event:{0}", eventPath);
    return bankName;
}

// Turns a failed creation into null, so callers have only the pointer to test.
EventInst Handle(EventInstance event)
{
    return event.HasHandle() ? std::make_shared<LocalEventInstProxy>(event) : nullptr;
}

}

// Takes the lock because InitEventMap may replace the map meanwhile, and returns a copy that
// outlives it.
std::string RuntimeManager::GetBankNameOfEvent(std::string_view eventPath)
{
    const Ref<RuntimeManager> manager = Instance();
    const std::lock_guard lock(tablesLock);
    return manager->eventMapInfo.GetBankNameOfEvent(eventPath);
}

// Null means that there is no sound system, no path, no known bank or, with the bank loaded, no
// such event. A proxy that still waits is not null, and may be abandoned later if its bank fails
// to load.
EventInst RuntimeManager::CreateInstanceProxy(std::string_view eventPath)
{
    if (!IsValid()) return nullptr;
    if (eventPath.empty()) {
        GameLog::DevError("Fmod CreateInstanceProxy with empty path!");
        return nullptr;
    }
    if (remoteSounds().IsRemoteEvent(eventPath)) return remoteSounds().CreateRemoteEventInstProxy(eventPath);
    const std::string bankName = FindBankOf(eventPath);
    if (bankName.empty()) return nullptr;
    CollectEventUse(bankName, eventPath);
    if (GetLoadedBank(bankName)) return Handle(DoCreateInstance(eventPath));

    const auto event = std::make_shared<LocalEventInstProxy>(eventPath);
    // Makes the entry in loadingBankInfos, or finds one there, to which the event is then added.
    AsyncLoadBank(bankName);
    instance->loadingBankInfos[bankName].eventInstProxyList.push_back(event);
    return event;
}

EventInst RuntimeManager::DoCreateLocalInstProxyFromSubThread(std::string_view eventPath)
{
    const std::lock_guard lock(tablesLock);  // the manager and the bank stay while the event is made
    RuntimeManager* const manager = instance.Get();
    if (!manager) return nullptr;
    try {
        const std::string bankName = FindBankOf(eventPath);
        if (bankName.empty()) return nullptr;
        if (GetLoadedBank(bankName)) return Handle(DoCreateInstance(eventPath));
        const auto event = std::make_shared<LocalEventInstProxy>(eventPath);
        // CheckSubThreadBankLoadRequest picks this up on the main thread; no bank is loaded from
        // here.
        manager->subThreadLoadBankRequests[bankName].push_back(event);
        return event;
    } catch (const std::exception& error) {
        GameLog::DevError("DoCreateLocalInstProxyFromSubThread failed, event {0}, exception: {1}, {2}", eventPath, error.what(),
                          Join(CallStack(), "\n"));
        return nullptr;
    }
}

// Loads the bank on the spot, so the instance is ready on return, at the price of a possible wait.
// If the load fails, the handle comes back empty.
EventInstance RuntimeManager::CreateInstance(std::string_view path)
{
    if (!IsValid()) return {};
    LoadBankOfEvent(path);
    CollectEventUse(GetBankNameOfEvent(path), path);
    return DoCreateInstance(path);
}

/// From any thread, once the event's bank is loaded.
EventInstance RuntimeManager::DoCreateInstance(std::string_view path)
{
    EventInstance event;
    if (!IsValid()) return event;
    RuntimeManager& manager = *instance;
    // Held until the instance is counted, so that CleanUnusedBank can't unload the bank in
    // between.
    const std::lock_guard lock(tablesLock);
    GetEventDescription(path, false).CreateInstance(event);
    if (!event.HasHandle()) {
        GameLog::DevError("RuntimeManager DoCreateInstance, Event Not Found Exception:\n{0}", path);
        return event;
    }
    if (const auto bank = GetLoadedBank(GetBankNameOfEvent(path))) {
        bank->TouchTime = curFrameTime.load();
        ++bank->InstCount;
        // FMOD keeps the address of this key for the callback, so entries of cachedDescriptions
        // must not be erased while their events live. The search can't miss, because
        // GetEventDescription has just found or stored the path.
        const std::string& keptPath = manager.cachedDescriptions.find(path)->first;
        event.SetUserData(const_cast<std::string*>(&keptPath));
        event.SetCallback(EventInstDestroyCallback, EventDestroyed);
    }
    return event;
}

/// The event has gone, so its bank has one user less.
SoundResult RuntimeManager::EventInstDestroyCallback(uint32_t, EventInstance event)
{
    if (!event.HasHandle() || !instance) return SoundResult::ERR_CALLBACK_WRONG_RET;
    EventDescription description;
    event.GetDescription(description);
    if (!description.IsValid()) return SoundResult::ERR_BANK_NOT_LOADED;  // a bank loaded anew doesn't count this event
    void* keptPath;
    SoundResult result = event.GetUserData(keptPath);
    std::string_view path;
    if (keptPath)
        path = *static_cast<const std::string*>(keptPath);
    else if (result == SoundResult::OK)
        result = description.GetPath(path);
    if (result != SoundResult::OK) return result;
    const std::string bankName = GetBankNameOfEvent(path);
    if (bankName.empty()) return SoundResult::ERR_EVENT_NOTFOUND;
    const auto bank = GetLoadedBank(bankName);
    if (!bank) return SoundResult::ERR_BANK_NOT_LOADED;
    // The time without use starts when an event ends, so a bank stays for 120 seconds after its
    // last one, however long that played.
    bank->TouchTime = curFrameTime.load();
    --bank->InstCount;
    return SoundResult::OK;
}

EventDescription RuntimeManager::GetEventDescription(std::string_view path, bool needLoadBank)
{
    EventDescription description;
    if (path.empty()) GameLog::DevError("Fmod GetEventDescription with empty path!");
    if (path.empty() || !IsValid()) return description;
    // Done before the lock is taken, as loading may block. DoCreateInstance passes false, because
    // it may run on a thread that must not load banks.
    if (needLoadBank) LoadBankOfEvent(path);

    RuntimeManager& manager = *instance;
    const std::lock_guard lock(tablesLock);
    const auto cached = manager.cachedDescriptions.find(path);
    // A description turns invalid when its bank is unloaded. It is then looked up anew and
    // replaced under the same key.
    if (cached != manager.cachedDescriptions.end() && cached->second.IsValid()) return cached->second;

    Guid id;
    // A path in braces is the text of an id and is parsed; others are looked up by name, for which
    // FMOD needs the strings bank.
    if (path.starts_with('{')) {
        if (SoundSystem::ParseId(path, id) != SoundResult::OK)
            GameLog::DevError("RuntimeManager GetEventDescription ParseID, Event Not Found Exception:\n{0}", path);
    } else if (manager.studioSystem->LookupId(path, id) == SoundResult::ERR_EVENT_NOTFOUND) {
        GameLog::DevError("RuntimeManager GetEventDescription lookupID, Event Not Found Exception:\n{0}", path);
    }
    if (manager.studioSystem->GetEventById(id, description) == SoundResult::OK)
        manager.cachedDescriptions.insert_or_assign(std::string(path), description);
    else
        GameLog::DevError("RuntimeManager GetEventDescription getEventByID, Event Not Found Exception:\n{0}", path);
    return description;
}

void RuntimeManager::PlayOneShot(std::string_view path, Vector3 position)
{
    const EventInst event = CreateInstanceProxy(path);
    if (!event) return;
    // The place is set before the start, so that the sound isn't first heard from somewhere else.
    // After release, FMOD destroys the instance once it has stopped, and that lowers the bank's
    // count.
    event->set3DAttributes(RuntimeUtils::To3DAttributes(position));
    event->start();
    event->release();
}

void RuntimeManager::PlayOneShotAttached(std::string_view path, GameObject& object)
{
    const EventInst event = CreateInstanceProxy(path);
    if (!event) return;
    Body* const body = object.GetComponent<Body>().Get();
    event->set3DAttributes(RuntimeUtils::To3DAttributes(object.transform(), body));  // from its first sample on
    AttachInstanceToGameObject(event, &object.transform(), body);
    event->start();
    event->release();
}

}
