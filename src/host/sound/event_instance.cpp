/*
 * Carries out the calls on event instances and on the descriptions they are made from.
 * CreateInstance copies the initial parameter values; Start, Stop and the mixer then move the
 * playback state, and Release only marks the instance, which SettleStates destroys once it no
 * longer runs. Setters keep raw values, and Driven works out gain, pitch and release from them
 * each time they are needed. Positions are kept in frames of the mixer and go in and out as
 * milliseconds.
 */
#include "host/sound/sound_core.h"

#include <algorithm>
#include <cmath>

namespace host
{

using Core = SoundCore;

namespace
{

SoundResult SetParameter(InstanceState& instance, size_t index, float value)
{
    const std::vector<ParameterContent>& parameters = instance.content->parameters;
    if (index >= parameters.size()) return SoundResult::ERR_EVENT_NOTFOUND;
    // std::clamp would let NaN through, while an infinite value just lands on an end of the range.
    // Driven counts on values between min and max.
    if (std::isnan(value)) return SoundResult::ERR_INVALID_PARAM;
    instance.parameters[index] = std::clamp(value, parameters[index].min, parameters[index].max);
    return SoundResult::OK;
}

// Gives the number of parameters where none has the id; callers test for that.
size_t IndexOf(const EventContent& event, ParameterId id)
{
    const auto& all = event.parameters;
    return std::find_if(all.begin(), all.end(), [&](const ParameterContent& p) { return p.id == id; }) - all.begin();
}

}

SoundResult EventInstance::Start() const
{
    return Core::Change(*this, [](Core& core, InstanceState& i) {
        // Cut comes first, while the state still tells what was playing, so a running event can be
        // started again.
        core.Cut(i);
        i.playback = PlaybackState::STARTING;
        // A position set beforehand counts for one start; the next begins at 0 again.
        i.played = std::exchange(i.startAt, 0);
    });
}

SoundResult EventInstance::Stop(StopMode mode) const
{
    return Core::Change(*this, [mode](Core& core, InstanceState& i) {
        // A second fading stop would begin the tail anew, so it is ignored, but an immediate one
        // may still cut a fade short.
        if (!i.IsRunning() || (i.playback == PlaybackState::STOPPING && mode == StopMode::ALLOWFADEOUT)) return;
        // Half a second of release at 48000 is 24000 frames. The tail shrinks as blocks are mixed
        // and wholeTail stays, so their quotient is the level that is left.
        i.tail = i.wholeTail = Driven(i).release * core.rate;
        const bool fades = mode == StopMode::ALLOWFADEOUT && i.tail > 0 && !i.paused;  // a held one would never end
        i.playback = fades ? PlaybackState::STOPPING : PlaybackState::STOPPED;
    });
}

SoundResult EventInstance::Release() const
{
    return Core::Change(*this, [](Core&, InstanceState& i) { i.released = true; });
}

SoundResult EventInstance::GetPlaybackState(PlaybackState& state) const
{
    state = PlaybackState::STOPPED;
    return Core::Read(*this, [&](Core&, InstanceState& i) { state = i.playback; });
}

SoundResult EventInstance::GetPaused(bool& paused) const
{
    paused = false;
    return Core::Read(*this, [&](Core&, InstanceState& i) { paused = i.paused; });
}

/// Notes are started, held at once and let go when their time has come: nothing may sound in between.
SoundResult EventInstance::SetPaused(bool paused) const
{
    return Core::Read(*this, [paused](Core& core, InstanceState& i) {
        // Mixing here would sound the first frames of an event that is started and paused at once.
        // Left out, that time is made up by the next MixToNow, which goes by the clock and finds
        // this one paused.
        if (!paused || i.playback != PlaybackState::STARTING) core.MixToNow();
        ++core.commands;
        i.paused = paused;
    });
}

SoundResult EventInstance::GetTimelinePosition(int& milliseconds) const
{
    milliseconds = 0;
    return Core::Read(*this, [&](Core& core, InstanceState& i) {
        constexpr double Short = 0.001;  // the sum of many steps may miss the full millisecond by a hair
        const double at = (i.IsRunning() ? i.played : i.startAt) * 1000 / core.rate + Short;
        const int length = i.content->length;
        // 72000 frames at 48000 are 1500 ms, which in an event of 1000 ms is 500.
        milliseconds = Mathx::ToInt(length > 0 ? std::fmod(at, length) : at);
    });
}

SoundResult EventInstance::SetTimelinePosition(int milliseconds) const
{
    if (milliseconds < 0) return SoundResult::ERR_INVALID_PARAM;
    return Core::Change(*this, [&](Core& core, InstanceState& i) {
        // A running event jumps; any other remembers the place for its next Start.
        core.Cut(i);
        (i.IsRunning() ? i.played : i.startAt) = milliseconds / 1000.0 * core.rate;
    });
}

SoundResult EventInstance::GetVolume(float& volume, float* effective) const
{
    volume = 0;
    return Core::Read(*this, [&](Core&, InstanceState& i) {
        volume = i.volume;
        // Covers the event's own gain, the set volume and the parameters, but not attack, release,
        // distance or buses.
        if (effective) *effective = Driven(i).gain;
    });
}

SoundResult EventInstance::SetVolume(float volume) const
{
    if (!std::isfinite(volume)) return SoundResult::ERR_INVALID_PARAM;
    return Core::Change(*this, [volume](Core&, InstanceState& i) { i.volume = volume; });
}

SoundResult EventInstance::GetPitch(float& pitch, float* effective) const
{
    pitch = 0;
    return Core::Read(*this, [&](Core&, InstanceState& i) {
        pitch = i.pitch;
        if (effective) *effective = Driven(i).pitch;
    });
}

SoundResult EventInstance::SetPitch(float pitch) const
{
    constexpr float Highest = 100;
    // Written so that NaN fails too. Pitch 0 is allowed and makes the event stand still.
    if (!(pitch >= 0 && pitch <= Highest)) return SoundResult::ERR_INVALID_PARAM;
    return Core::Change(*this, [pitch](Core&, InstanceState& i) { i.pitch = pitch; });
}

SoundResult EventInstance::GetParameterByName(std::string_view name, float& value, float* effective) const
{
    value = 0;
    return Core::Read(*this, [&](Core&, InstanceState& i) {
        const size_t index = IndexOf(*i.content, BankContent::NameId(name));
        if (index == i.content->parameters.size()) return SoundResult::ERR_EVENT_NOTFOUND;
        value = i.parameters[index];
        if (effective) *effective = value;
        return SoundResult::OK;
    });
}

SoundResult EventInstance::SetParameterByName(std::string_view name, float value) const
{
    return Core::Change(
        *this, [&](Core&, InstanceState& i) { return SetParameter(i, IndexOf(*i.content, BankContent::NameId(name)), value); });
}

SoundResult EventInstance::SetParameterById(ParameterId id, float value) const
{
    return Core::Change(*this, [&](Core&, InstanceState& i) { return SetParameter(i, IndexOf(*i.content, id), value); });
}

SoundResult EventInstance::GetAttributes3D(Attributes3D& attributes) const
{
    return Core::Read(*this, [&](Core&, InstanceState& i) { attributes = i.place; });
}

SoundResult EventInstance::SetAttributes3D(const Attributes3D& attributes) const
{
    return Core::Change(*this, [&](Core&, InstanceState& i) { i.place = attributes; });
}

SoundResult EventInstance::GetProperty(EventProperty property, float& value) const
{
    value = -1;
    const auto index = static_cast<uint32_t>(property);
    // The cast has made negative values large, so one test covers both ends.
    if (index >= EventPropertyCount) return SoundResult::ERR_INVALID_PARAM;
    return Core::Read(*this, [&](Core&, InstanceState& i) { value = i.properties[index]; });
}

SoundResult EventInstance::SetProperty(EventProperty property, float value) const
{
    const auto index = static_cast<uint32_t>(property);
    if (index >= EventPropertyCount) return SoundResult::ERR_INVALID_PARAM;
    // A negative distance makes PlayLayers use the event's own.
    return Core::Change(*this, [&](Core&, InstanceState& i) { i.properties[index] = value; });
}

// The destroy callback asks for these two while its instance is on the way out.

SoundResult EventInstance::GetDescription(EventDescription& description) const
{
    const std::lock_guard lock(Core::mutex);
    // Looks in the table itself, for Core::Find hides an instance that is dying.
    const InstanceState* const i = Core::current ? Core::current->instances.Find(raw) : nullptr;
    description = {{i ? i->description : 0}};
    return i ? SoundResult::OK : SoundResult::ERR_INVALID_HANDLE;
}

SoundResult EventInstance::GetUserData(void*& data) const
{
    const std::lock_guard lock(Core::mutex);
    const InstanceState* const i = Core::current ? Core::current->instances.Find(raw) : nullptr;
    data = i ? i->userData : nullptr;
    return i ? SoundResult::OK : SoundResult::ERR_INVALID_HANDLE;
}

SoundResult EventInstance::SetUserData(void* data) const
{
    return Core::Read(*this, [&](Core&, InstanceState& i) { i.userData = data; });
}

SoundResult EventInstance::SetCallback(EventCallback callback, uint32_t mask) const
{
    // A mask without EventDestroyed drops the callback, and Destroy then removes the instance at
    // once instead of listing it for the callback.
    return Core::Read(*this, [&](Core&, InstanceState& i) { i.callback = mask & EventDestroyed ? callback : nullptr; });
}

bool EventInstance::IsValid() const
{
    return Core::Exists(*this);
}

SoundResult EventDescription::CreateInstance(EventInstance& instance) const
{
    instance = {};
    return Core::Read(*this, [&](Core& core, EventState& event) {
        InstanceState state;
        // Withdraw finds the instances of a bank by this.
        state.bank = event.bank;
        state.content = event.content;
        state.description = raw;
        state.node = event.node;
        for (size_t i = 0; i < event.content->parameters.size(); ++i) state.parameters[i] = event.content->parameters[i].initial;
        instance.raw = core.instances.Add(std::move(state));
    });
}

SoundResult EventDescription::GetPath(std::string_view& path) const
{
    // The view points into the bank's content and is good only as long as that is.
    return Core::Read(*this, [&](Core&, EventState& event) { path = event.content->path; });
}

SoundResult EventDescription::Is3D(bool& is3D) const
{
    return Core::Read(*this, [&](Core&, EventState& event) { is3D = event.content->flags & EventContent::Is3D; });
}

SoundResult EventDescription::IsOneShot(bool& isOneShot) const
{
    return Core::Read(*this, [&](Core&, EventState& event) { isOneShot = event.content->flags & EventContent::IsOneShot; });
}

SoundResult EventDescription::IsSnapshot(bool& isSnapshot) const
{
    return Core::Read(*this, [&](Core&, EventState& event) { isSnapshot = event.content->IsSnapshot(); });
}

SoundResult EventDescription::GetParameterId(std::string_view name, ParameterId& id) const
{
    return Core::Read(*this, [&](Core&, EventState& event) {
        // The id is a mere hash and is filled in even when the event has no such parameter; only
        // the result tells.
        id = BankContent::NameId(name);
        return IndexOf(*event.content, id) < event.content->parameters.size() ? SoundResult::OK : SoundResult::ERR_EVENT_NOTFOUND;
    });
}

SoundResult EventDescription::GetInstanceCount(int& count) const
{
    count = 0;
    return Core::Read(*this, [&](Core& core, EventState&) {
        // Instances that wait for their destroy callback no longer count.
        core.instances.ForEach([&](uint64_t, InstanceState& i) { count += i.description == raw && !i.isDying; });
    });
}

SoundResult EventDescription::GetInstanceList(std::vector<EventInstance>& instances) const
{
    instances.clear();
    return Core::Read(*this, [&](Core& core, EventState&) {
        core.instances.ForEach([&](uint64_t handle, InstanceState& i) {
            if (i.description == raw && !i.isDying) instances.push_back({{handle}});
        });
    });
}

bool EventDescription::IsValid() const
{
    return Core::Exists(*this);
}

}
