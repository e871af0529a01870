/*
 * Lets callers use a sound event before its real instance exists. Until inst_ has a handle,
 * setters note their wishes in a Recording and getters answer from it, returning Later; afterwards
 * the calls go straight to the instance. InitInstance makes the change and replays the wishes in a
 * fixed order, while Abandon gives up waiting and drops them. One lock covers the handle, the
 * recording and the abandoned flag, so a call lands either in the recording before the replay or
 * on the instance after it.
 */
#include "audio/event_instance_proxy.h"

#include <algorithm>
#include <optional>

namespace Draxen::Audio
{

/// What was asked for before the instance came.
struct LocalEventInstProxy::Recording {
    // None leaves the instance unstarted in the replay, whereas Stopped is replayed as a start
    // followed by a stop.
    enum class Playback : uint8_t { None, Started, Paused, Stopped };

    // Unset optionals are skipped in the replay, so the instance keeps its own values for whatever
    // nobody asked to change.
    std::optional<float> volume, pitch;
    std::optional<Attributes3D> place;
    std::optional<int> timeline;  // ms
    // Put keeps one entry per key in these lists, so the replay sends only the last value of each.
    std::vector<std::pair<EventProperty, float>> properties;
    std::vector<std::pair<ParameterId, float>> parametersById;
    std::vector<std::pair<std::string, float>> parametersByName;
    EventCallback callback = nullptr;
    uint32_t callbackMask = 0;

    Playback playback = Playback::None;
    // Read only when playback is Stopped.
    StopMode stopMode = StopMode::ALLOWFADEOUT;
    bool released = false;
};

namespace
{

// The key may differ in type from the stored one, so a string_view is compared with the stored
// strings without building a new string.
template <class List, class K>
auto Find(List& list, const K& key)
{
    return std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry.first == key; });
}

template <class List, class K>
void Put(List& list, const K& key, float value)
{
    // Setting a name to 1 and then to 2 leaves a single entry of 2. A new name is copied into the
    // list, since the caller's view needn't outlive the call.
    if (const auto found = Find(list, key); found != list.end())
        found->second = value;
    else
        list.emplace_back(key, value);
}

template <class List, class K>
float Get(const List& list, const K& key, float missing)
{
    const auto found = Find(list, key);
    return found == list.end() ? missing : found->second;
}

}

// No instance exists yet that could modulate the value, so the set and the final value are the
// same. The final one is optional and may be null.
SoundResult EventInstanceProxy::Answer(float value, float& result, float* finalResult)
{
    result = value;
    if (finalResult) *finalResult = value;
    return Later;
}

LocalEventInstProxy::LocalEventInstProxy(std::string_view path) : EventInstanceProxy(std::string(path)) {}
// Made around an existing instance, the proxy has nothing to wait for and passes calls on from the
// start.
LocalEventInstProxy::LocalEventInstProxy(EventInstance instance) : EventInstanceProxy({}), inst_(instance) {}
// Defined here because the unique_ptr needs the complete Recording to delete it.
LocalEventInstProxy::~LocalEventInstProxy() = default;

// Callers hold the lock. After Abandon the wish is dropped, as no replay is expected, and the
// answer is still Later.
template <class F>
SoundResult LocalEventInstProxy::Record(F set)
{
    if (isAbandoned) return Later;
    if (!recording) recording = std::make_unique<Recording>();
    set(*recording);
    return Later;
}

// Before the first wish the getters read one shared default, so asking allocates nothing. The
// reference holds only while the caller keeps the lock, because Abandon and InitInstance destroy
// the recording.
const LocalEventInstProxy::Recording& LocalEventInstProxy::recorded() const
{
    static const Recording nothing;
    return recording ? *recording : nothing;
}

SoundResult LocalEventInstProxy::getDescription(EventDescription& description) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetDescription(description);
    // Emptied so that the caller doesn't go on with an old description.
    description = {};
    return Later;
}

SoundResult LocalEventInstProxy::getVolume(float& volume, float* finalVolume) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetVolume(volume, finalVolume);
    // A volume that nobody has set reads as 1, and so does the pitch.
    return Answer(recorded().volume.value_or(1), volume, finalVolume);
}

SoundResult LocalEventInstProxy::setVolume(float volume)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetVolume(volume);
    return Record([&](Recording& r) { r.volume = volume; });
}

SoundResult LocalEventInstProxy::getPitch(float& pitch, float* finalPitch) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetPitch(pitch, finalPitch);
    return Answer(recorded().pitch.value_or(1), pitch, finalPitch);
}

SoundResult LocalEventInstProxy::setPitch(float pitch)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetPitch(pitch);
    return Record([&](Recording& r) { r.pitch = pitch; });
}

SoundResult LocalEventInstProxy::get3DAttributes(Attributes3D& attributes) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetAttributes3D(attributes);
    attributes = recorded().place.value_or(Attributes3D{{}, {}, {}, {}});
    return Later;
}

SoundResult LocalEventInstProxy::set3DAttributes(const Attributes3D& attributes)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetAttributes3D(attributes);
    return Record([&](Recording& r) { r.place = attributes; });
}

SoundResult LocalEventInstProxy::getProperty(EventProperty property, float& value) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetProperty(property, value);
    // The -1 stands for a property that hasn't been set through this proxy.
    value = Get(recorded().properties, property, -1);
    return Later;
}

SoundResult LocalEventInstProxy::setProperty(EventProperty property, float value)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetProperty(property, value);
    return Record([&](Recording& r) { Put(r.properties, property, value); });
}

SoundResult LocalEventInstProxy::getPaused(bool& paused) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetPaused(paused);
    paused = recorded().playback == Recording::Playback::Paused;
    return Later;
}

SoundResult LocalEventInstProxy::setPaused(bool paused)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetPaused(paused);
    using enum Recording::Playback;
    // There is no pause to lift, so no Recording is made for it.
    if (!paused && recorded().playback == None) return Later;
    return Record([&](Recording& r) {
        // A recorded stop outlasts a later pause. Lifting a pause returns to Started, so start,
        // pause and unpause are replayed as a plain start.
        if (paused && r.playback != Stopped) r.playback = Paused;
        if (!paused && r.playback == Paused) r.playback = Started;
    });
}

SoundResult LocalEventInstProxy::getTimelinePosition(int& milliseconds) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetTimelinePosition(milliseconds);
    milliseconds = recorded().timeline.value_or(0);
    return Later;
}

SoundResult LocalEventInstProxy::setTimelinePosition(int milliseconds)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetTimelinePosition(milliseconds);
    return Record([&](Recording& r) { r.timeline = milliseconds; });
}

SoundResult LocalEventInstProxy::setParameterByID(ParameterId id, float value)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetParameterById(id, value);
    // IDs and names are recorded apart, so a value set by ID doesn't show in getParameterByName
    // while the instance is awaited.
    return Record([&](Recording& r) { Put(r.parametersById, id, value); });
}

SoundResult LocalEventInstProxy::getParameterByName(std::string_view name, float& value, float* finalValue) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetParameterByName(name, value, finalValue);
    return Answer(Get(recorded().parametersByName, name, 0), value, finalValue);
}

SoundResult LocalEventInstProxy::setParameterByName(std::string_view name, float value)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetParameterByName(name, value);
    return Record([&](Recording& r) { Put(r.parametersByName, name, value); });
}

SoundResult LocalEventInstProxy::setCallback(EventCallback callback, uint32_t mask)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.SetCallback(callback, mask);
    // The two are replaced together, and a null callback takes back an earlier one, since the
    // replay skips it.
    return Record([&](Recording& r) { r.callback = callback, r.callbackMask = mask; });
}

SoundResult LocalEventInstProxy::getPlaybackState(PlaybackState& state) const
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.GetPlaybackState(state);
    // Started and Paused map to states that AudioUtils::IsPlaying accepts. Otherwise BgmManager
    // would take a piece that still waits for its instance for one that has ended, and drop it.
    switch (recorded().playback) {
        case Recording::Playback::Started: state = PlaybackState::STARTING; break;
        case Recording::Playback::Paused: state = PlaybackState::SUSTAINING; break;
        default: state = PlaybackState::STOPPED; break;
    }
    return Later;
}

SoundResult LocalEventInstProxy::start()
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.Start();
    // Replaces a recorded pause or stop, as the last request counts.
    return Record([](Recording& r) { r.playback = Recording::Playback::Started; });
}

SoundResult LocalEventInstProxy::stop(StopMode mode)
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.Stop(mode);
    return Record([&](Recording& r) { r.playback = Recording::Playback::Stopped, r.stopMode = mode; });
}

SoundResult LocalEventInstProxy::release()
{
    const std::lock_guard guard(lock);
    if (inst_.HasHandle()) return inst_.Release();
    return Record([](Recording& r) { r.released = true; });
}

bool LocalEventInstProxy::HasEnded() const
{
    const std::lock_guard guard(lock);
    // A proxy that still waits has no handle and hasn't ended; one whose handle has become invalid
    // has.
    return isAbandoned || (inst_.HasHandle() && !inst_.IsValid());
}

EventInstance LocalEventInstProxy::inst() const
{
    const std::lock_guard guard(lock);
    return inst_;
}

void LocalEventInstProxy::Abandon()
{
    const std::lock_guard guard(lock);
    isAbandoned = true;
    // With the recording gone getPlaybackState answers STOPPED, so code that polls the state sees
    // the sound as over.
    recording = nullptr;
}

void LocalEventInstProxy::InitInstance(EventInstance instance)
{
    const std::lock_guard guard(lock);
    // Only the first usable instance is taken. An empty one leaves the recording as it is, and the
    // proxy goes on waiting.
    if (inst_.HasHandle() || !instance.HasHandle()) return;
    inst_ = instance;
    path.clear();
    // Taken out of the member and freed on return. The lock is held throughout the replay, so a
    // call from another thread can't slip in between the steps.
    const std::unique_ptr<Recording> asked = std::move(recording);
    if (!asked) return;

    // All settings come before the start, so the first sound already has its volume, place,
    // parameters and timeline position, and the callback is there for the start itself.
    if (asked->volume) inst_.SetVolume(*asked->volume);
    if (asked->pitch) inst_.SetPitch(*asked->pitch);
    if (asked->place) inst_.SetAttributes3D(*asked->place);
    for (const auto& [property, value] : asked->properties) inst_.SetProperty(property, value);
    if (asked->timeline) inst_.SetTimelinePosition(*asked->timeline);
    for (const auto& [id, value] : asked->parametersById) inst_.SetParameterById(id, value);
    for (const auto& [name, value] : asked->parametersByName) inst_.SetParameterByName(name, value);
    if (asked->callback) inst_.SetCallback(asked->callback, asked->callbackMask);

    using enum Recording::Playback;
    // Paused and Stopped need a start as well, since the two calls below act on an event that has
    // been started.
    if (asked->playback != None) inst_.Start();
    if (asked->playback == Paused) inst_.SetPaused(true);
    if (asked->playback == Stopped) inst_.Stop(asked->stopMode);  // a short note is heard by its release
    // Comes last because the calls above still need the instance.
    if (asked->released) inst_.Release();
}

}
