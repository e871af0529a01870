/*
 * Mixes what events and channels play into one stream, block by block. MixBlock lets each voice
 * add to the samples of its node, runs the nodes' chains and adds each node to its parent until
 * everything is in node 0, the master. Blocks are asked for by Play, for the device, or by
 * MixToNow, which follows the clock where there is no speaker. A parent's index is always lower
 * than its children's, and the loops over nodes rely on that. Play takes the mutex for each block,
 * since the game's calls change the same state.
 */
#include "host/sound/sound_core.h"

#include "host/object/no_case.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "host/sound/sound_data.h"
#include "host/sound/sound_stream.h"

#include <algorithm>
#include <cmath>

namespace host
{

namespace
{

constexpr char MasterPath[] = "bus:/";

std::vector<std::pair<std::string, SoundResult>> failures;  // asked for by tests

/// In the background the device is silent, and what plays goes on afterwards.
bool isSuspended = false;
// Play reads the flag under the same mutex, so the switch falls between two blocks.
const int listening = Application::pauseChanged.Add([](bool paused) {
    const std::lock_guard lock(SoundCore::mutex);
    isSuspended = paused;
});

uint64_t NewNodeHandle(size_t index)
{
    static uint32_t generation = 0;
    // The index, counted from 1, is in the lower half and a running number in the upper, so the
    // first handle, for node 0, is 0x100000001. A node that gets a new handle no longer answers to
    // its old one.
    return static_cast<uint64_t>(++generation) << 32 | (index + 1);
}

}

SoundCore::SoundCore(int rate) : rate(rate), startTime(Time::realtimeSinceStartup()), scratch(LongestBlock * Channels)
{
    constexpr size_t ManyCallbacks = 256;  // updates don't allocate
    dying.reserve(ManyCallbacks);
    ended.reserve(ManyCallbacks);
    // The master must be node 0, as it is the parent that NodeOf falls back on.
    NodeOf(MasterPath);
}

SoundResult SoundCore::Failure(const char* name)
{
    const std::lock_guard lock(mutex);
    return TakeFailure(name);
}

// Expects the mutex to be held; Failure is for callers without it. Each failure is used up by one
// call, in the order they were set.
SoundResult SoundCore::TakeFailure(std::string_view name)
{
    if (failures.empty()) return SoundResult::OK;
    const auto found = std::find_if(failures.begin(), failures.end(), [&](const auto& failure) { return failure.first == name; });
    if (found == failures.end()) return SoundResult::OK;
    const SoundResult result = found->second;
    failures.erase(found);
    return result;
}

void SoundSystem::FailNext(std::string_view call, SoundResult result)
{
    const std::lock_guard lock(SoundCore::mutex);
    failures.emplace_back(call, result);
}

InstanceState* SoundCore::Find(EventInstance handle)
{
    InstanceState* instance = instances.Find(handle.raw);
    // A dying instance is hidden from the game's calls but stays in the table for its callback.
    return instance && !instance->isDying ? instance : nullptr;
}

MixNode* SoundCore::Find(Bus handle)
{
    // Handle 0 wraps to an index far out of range. The whole handle is compared, so one from
    // before a Withdraw finds nothing.
    const size_t index = static_cast<uint32_t>(handle.raw) - 1;
    return handle.HasHandle() && index < nodes.size() && nodes[index].bus == handle.raw ? &nodes[index] : nullptr;
}

MixNode* SoundCore::Find(ChannelGroup handle)
{
    const size_t index = static_cast<uint32_t>(handle.raw) - 1;
    return handle.HasHandle() && index < nodes.size() && nodes[index].group == handle.raw ? &nodes[index] : nullptr;
}

int SoundCore::NodeOf(std::string_view busPath)
{
    const auto found =
        std::find_if(nodes.begin(), nodes.end(), [&](const MixNode& node) { return NoCase::Equal(node.path, busPath); });
    if (found != nodes.end()) return static_cast<int>(found - nodes.begin());

    // "bus:/Music/Battle" lies in "bus:/Music", and that in the master.
    int parent = -1;
    if (!nodes.empty()) {
        const size_t slash = busPath.rfind('/');
        // In "bus:/Music" the last slash is at 4, below 5, so the master is the parent; in
        // "bus:/Music/Battle" it is at 10, and "bus:/Music" is found or made first. Doing that
        // before emplace_back keeps parents ahead of their children.
        parent = slash == std::string_view::npos || slash < sizeof MasterPath - 1 ? 0 : NodeOf(busPath.substr(0, slash));
    }
    MixNode& node = nodes.emplace_back();
    node.path = busPath;
    node.parent = parent;
    node.group = NewNodeHandle(nodes.size() - 1);
    node.samples.resize(LongestBlock * Channels);
    DspState volume;
    volume.node = static_cast<int>(nodes.size()) - 1;
    node.chain.push_back(dsps.Add(std::move(volume)));
    return static_cast<int>(nodes.size()) - 1;
}

void SoundCore::Publish(BankState& bank)
{
    bank.loading = LoadingState::LOADED;
    for (const std::string& path : bank.content->buses) {
        const int index = NodeOf(path);
        // A bus that another bank has published keeps its handle.
        if (!nodes[index].bus) nodes[index].bus = NewNodeHandle(index);
    }
    for (const EventContent& content : bank.content->events) {
        EventState event{bank.content, &content, NodeOf(content.bus), {}};
        for (const auto& [path, factor] : content.busFactors) event.nodeFactors.emplace_back(NodeOf(path), factor);
        const uint64_t handle = events.Add(std::move(event));
        bank.events.push_back(handle);
        eventsById.emplace(content.id, handle);
    }
}

void SoundCore::Withdraw(BankState& bank)
{
    // Instances go before the events, since a playing snapshot looks up its event.
    instances.ForEach([&](uint64_t handle, InstanceState& instance) {
        if (instance.bank == bank.content) Destroy({{handle}}, instance);
    });
    for (const uint64_t handle : bank.events) {
        // Another bank may have an event with the same id, so only the entry with this handle
        // goes.
        auto [entry, end] = eventsById.equal_range(events.Find(handle)->content->id);
        while (entry != end) entry = entry->second == handle ? eventsById.erase(entry) : std::next(entry);
        events.Remove(handle);
    }
    if (!bank.content) return;
    for (const std::string& path : bank.content->buses) {
        MixNode& node = nodes[NodeOf(path)];
        // The node itself stays, because others refer to it by index; without a handle it just
        // can't be reached as a bus.
        node.bus = 0;
        node.volume = 1;
        node.mute = node.paused = false;
        node.locks = 0;
    }
}

bool SoundCore::HasLiveEvent(int node) const
{
    return instances.Any([&](const InstanceState& instance) {
        // Climbing stops at or below the asked index, which is enough as parents have lower ones.
        // A paused event counts as well.
        int at = instance.node;
        while (at > node) at = nodes[at].parent;
        return at == node && instance.IsRunning();
    });
}

void SoundCore::Destroy(EventInstance handle, InstanceState& instance)
{
    if (instance.isDying) return;
    Cut(instance);
    instance.playback = PlaybackState::STOPPED;
    instance.isDying = true;
    // With a callback the instance must outlive this call; without one the reference is dead after
    // Remove.
    if (instance.callback)
        dying.push_back(handle);
    else
        instances.Remove(handle.raw);
}

void SoundCore::SettleStates()
{
    instances.ForEach([&](uint64_t handle, InstanceState& instance) {
        if (instance.playback == PlaybackState::STARTING) instance.playback = PlaybackState::PLAYING;
        if (instance.released && !instance.IsRunning()) Destroy({{handle}}, instance);
    });
    mostHandles = std::max(mostHandles, instances.count());
    lastCommands = std::exchange(commands, 0);
    mostCommands = std::max(mostCommands, lastCommands);
}

void SoundCore::Detach(Dsp handle, DspState& dsp)
{
    if (dsp.node >= 0) std::erase(nodes[dsp.node].chain, handle.raw);
    dsp.node = -1;
}

void SoundCore::MixToNow()
{
    if (speaker) return;
    const double now = Time::realtimeSinceStartup();
    const auto target = std::llround((now - startTime) * rate);
    constexpr int64_t LongestAbsence = 60;  // seconds that are made up for; after a longer one the sound goes on from there
    const bool wasAway = target - mixed > LongestAbsence * rate;
    // Moves the start so that the frames mixed so far fit the present: 96000 at 48000, now at 100
    // s, puts it at 98 s.
    if (target < mixed || wasAway) startTime = now - static_cast<double>(mixed) / rate;  // or the clock was set back
    while (mixed < target && !wasAway) {
        const int frames = static_cast<int>(std::min<int64_t>(LongestBlock, target - mixed));
        MixBlock(frames);
        mixed += frames;
    }
}

void SoundCore::Play(float* samples, int frames)
{
    for (; frames > 0; samples += LongestBlock * Channels, frames -= LongestBlock) {
        const int count = std::min(frames, LongestBlock);
        const std::lock_guard lock(mutex);  // for a short block each time: the game's frames wait for it
        if (current && !isSuspended) {
            current->MixBlock(count);
            std::copy_n(current->Target(0), count * Channels, samples);
        } else {
            std::fill_n(samples, count * Channels, 0.0f);
        }
    }
}

void SoundCore::MixBlock(int frames)
{
    // Going upwards, a node finds its parent's isHeld already settled.
    for (MixNode& node : nodes) {
        node.snapshotFactor = 1;
        node.hasSound = false;
        node.isHeld = node.paused || (node.parent >= 0 && nodes[node.parent].isHeld);
    }
    instances.ForEach([&](uint64_t, InstanceState& instance) {
        if (!instance.IsRunning() || instance.paused || nodes[instance.node].isHeld) return Cut(instance);
        PlayInstance(instance, frames);
    });
    channels.ForEach([&](uint64_t handle, ChannelState& channel) {
        if (channel.hasEnded || channel.paused || nodes[channel.node].isHeld) return Cut(channel);
        PlayChannel(channel, frames);
        if (channel.hasEnded) ended.push_back({{handle}});
    });
    for (InstanceState& instance : std::get<0>(fading)) PlayLayers(instance, Driven(instance), 0, frames);
    for (ChannelState& channel : std::get<1>(fading)) PlayChannel(channel, frames);
    std::apply([](auto&... voices) { (voices.clear(), ...); }, fading);

    // Downwards, so that children have been added before their parent's chain runs.
    for (size_t i = nodes.size(); i-- > 0;) {
        MixNode& node = nodes[i];
        RunChain(node, frames);
        if (i == 0 || !node.hasSound) continue;
        float* const sum = Target(node.parent);
        for (int s = 0; s < frames * Channels; ++s) sum[s] += node.samples[s];
    }
    // Streams join after the master's chain, so its volume and mute don't touch them.
    SoundStream::AddAll(Target(0), frames, rate);
    if (sink) sink->Write(Target(0), frames);
}

float* SoundCore::Target(int index)
{
    MixNode& node = nodes[index];
    // The first to ask in a block clears the samples; later ones add to them. Merely asking counts
    // as sound.
    if (!node.hasSound) std::fill(node.samples.begin(), node.samples.end(), 0.0f);
    node.hasSound = true;
    return node.samples.data();
}

void SoundCore::RunChain(MixNode& node, int frames)
{
    // The chain runs from its end to its front, so the DSP at 0 is the last to touch the sound.
    for (size_t i = node.chain.size(); i-- > 0;) {
        DspState& dsp = *dsps.Find(node.chain[i]);
        if (!dsp.active) continue;
        switch (dsp.kind) {
            case DspState::Kind::Volume: {
                const float gain = node.mute ? 0 : node.volume * node.snapshotFactor, from = node.heard.value_or(gain);
                // After silence there is nothing to glide from: heard is forgotten, and the next
                // sound has its gain at once.
                node.heard = node.hasSound ? std::optional(gain) : std::nullopt;
                if (!node.hasSound || (from == 1 && gain == 1)) break;
                // Spread over the block to avoid a click: from 1 to 0 over four samples gives 1,
                // 0.75, 0.5 and 0.25, and the next block goes on at 0.
                const float change = (gain - from) / static_cast<float>(frames * Channels);
                for (int s = 0; s < frames * Channels; ++s) node.samples[s] *= from + change * static_cast<float>(s);
                break;
            }
            case DspState::Kind::Client:
                // The client writes to a buffer of its own, which then changes places with the
                // node's; both have the size of the longest block.
                std::fill(scratch.begin(), scratch.end(), 0.0f);
                dsp.client.read(Target(NodeIndex(node)), scratch.data(), frames, Channels, Channels);
                node.samples.swap(scratch);
                break;
            case DspState::Kind::Spectrum: dsp.spectrum->Add(Target(NodeIndex(node)), frames); break;
        }
    }
}

Driven::Driven(const InstanceState& instance) : attack(instance.content->attack), release(instance.content->release)
{
    const EventContent& event = *instance.content;
    gain = event.gain * instance.volume;
    pitch = instance.pitch;
    for (size_t i = 0; i < event.parameters.size(); ++i) {
        const ParameterContent& parameter = event.parameters[i];
        // With 10 to 20, a value of 15 is 0.5. ReadParameter makes sure that the divisor isn't
        // zero.
        const float value = instance.parameters[i], part = (value - parameter.min) / (parameter.max - parameter.min);
        switch (parameter.drives) {
            case Drives::Nothing: break;
            case Drives::Gain: gain *= part; break;
            // Goes by the value, not its part: 12 doubles the pitch and -12 halves it.
            case Drives::Pitch: pitch *= std::exp2(value / 12); break;
            case Drives::Attack: attack *= part; break;
            case Drives::Release: release *= 1 - part; break;
            case Drives::Layer:
                onlyLayer = static_cast<int>(std::lrint(part * static_cast<float>(event.layers.size() - 1)));
                break;
        }
    }
}

/// What attack and release leave of it, so many frames from now.
static float LevelOf(const InstanceState& instance, const Driven& driven, int frame, int rate)
{
    const EventContent& event = *instance.content;
    const double at = instance.played + frame * static_cast<double>(driven.pitch);
    double factor = 1;
    // Attack runs along the timeline, so a higher pitch shortens it, while the tail below counts
    // mixed frames. 1200 of 4800 frames give 0.25.
    if (driven.attack > 0) factor = std::min(1.0, at / (driven.attack * rate));
    if (instance.playback == PlaybackState::STOPPING) factor *= std::max(0.0, (instance.tail - frame) / instance.wholeTail);
    // A one-shot fades over its last LongestBlock frames, or its end could click where the sound
    // is still loud.
    if (event.flags & EventContent::IsOneShot)
        factor *= std::clamp((event.length / 1000.0 * rate - at) / SoundCore::LongestBlock, 0.0, 1.0);
    return static_cast<float>(factor);
}

/// The block is cut where the event ends or begins again.
void SoundCore::PlayInstance(InstanceState& instance, int frames)
{
    const EventContent& event = *instance.content;
    const Driven driven(instance);
    if (event.IsSnapshot()) {
        const float part = driven.gain * LevelOf(instance, driven, frames, rate);
        // A factor of 0.2 at half strength gives 0.6. Factors multiply, so snapshots that run
        // together all count.
        for (const auto& [node, factor] : events.Find(instance.description)->nodeFactors)
            nodes[node].snapshotFactor *= Mathx::Lerp(1, factor, part);
    }

    const double length = event.length / 1000.0 * rate;
    for (int done = 0; done < frames;) {
        double left = frames - done;
        const double timeline = length > 0 ? std::fmod(instance.played, length) : instance.played;
        // With 100 frames left at pitch 2, the run is 50. At pitch 0 the end is never reached, and
        // the division must not happen.
        if (length > 0 && driven.pitch > 0) left = std::min(left, std::ceil((length - timeline) / driven.pitch));
        if (instance.playback == PlaybackState::STOPPING) left = std::min(left, std::ceil(instance.tail));
        // At least one frame, or a rest that rounds to nothing would keep the loop from ending.
        const int run = std::max(1, static_cast<int>(left));
        // Without rendering the timeline still moves, so events end on time.
        if (SoundOptions::render) PlayLayers(instance, driven, done, run);
        done += run;
        instance.played += run * static_cast<double>(driven.pitch);

        const bool isOver = (event.flags & EventContent::IsOneShot) && instance.played >= length;
        if (instance.playback == PlaybackState::STOPPING) instance.tail -= run;
        if (isOver || (instance.playback == PlaybackState::STOPPING && instance.tail <= 0)) {
            instance.playback = PlaybackState::STOPPED;
            return;
        }
    }
}

void SoundCore::PlayLayers(InstanceState& instance, const Driven& driven, int offset, int frames)
{
    const EventContent& event = *instance.content;
    if (event.layers.empty()) return;
    const double length = event.length / 1000.0 * rate;
    StereoGain gain;
    if (event.flags & EventContent::Is3D) {
        const float nearest = instance.properties[static_cast<int>(EventProperty::MINIMUM_DISTANCE)];
        const float furthest = instance.properties[static_cast<int>(EventProperty::MAXIMUM_DISTANCE)];
        gain = Place(instance.place, nearest < 0 ? event.minDistance : nearest, furthest < 0 ? event.maxDistance : furthest);
    }
    gain = gain * driven.gain;
    if (instance.played == 0) instance.heard = gain * LevelOf(instance, driven, 0, rate);  // a begin stays as crisp as it is
    // The gain glides from what was last heard to the level at the end of this run, which becomes
    // the next start.
    const StereoGain to = gain * LevelOf(instance, driven, frames, rate), from = std::exchange(instance.heard, to);

    float* const out = Target(instance.node) + offset * Channels;
    for (size_t i = 0; i < event.layers.size(); ++i) {
        const LayerContent& layer = event.layers[i];
        if (driven.onlyLayer >= 0 && static_cast<int>(i) != driven.onlyLayer) continue;

        // A looping layer goes on while the event begins again; others begin with it.
        double since = (layer.loop || length <= 0 ? instance.played : std::fmod(instance.played, length)) - layer.at * rate;
        int wait = 0;
        if (since < 0) {
            if (driven.pitch <= 0) continue;
            // 100 frames too early at pitch 1.5 is a wait of 67 mixed frames, after which the
            // layer is 0.5 past its begin.
            const double until = std::ceil(-since / driven.pitch);
            if (until >= frames) continue;
            wait = static_cast<int>(until);
            since += wait * static_cast<double>(driven.pitch);
        }
        // Frames of the sound for each mixed one: 44100 at a rate of 48000 is 0.91875.
        const double speed = layer.rate / rate;
        const VoiceBlock block{since * speed, driven.pitch * speed, layer.loop, from * layer.gain, to * layer.gain};
        block.AddTo(out + wait * Channels, frames - wait, *layer.sound);
    }
}

void SoundCore::PlayChannel(ChannelState& channel, int frames)
{
    const double step = channel.data->rate / rate;
    if (SoundOptions::render) {
        constexpr float Nearest = 1, Furthest = 10000;
        const StereoGain place = channel.is3D ? Place(channel.place, Nearest, Furthest) : StereoGain();
        const StereoGain to = place * (channel.mute ? 0 : channel.volume);
        const StereoGain from = channel.position == 0 && channel.heard == Silence ? to : channel.heard;  // a begin is crisp
        channel.heard = to;
        VoiceBlock{channel.position, step, channel.loops, from, to}.AddTo(Target(channel.node), frames, *channel.data);
    }
    channel.position += frames * step;
    const auto length = static_cast<double>(channel.data->frames);
    if (channel.position < length) return;
    // A loop keeps what it overshot: 1010 in a sound of 1000 frames goes on at 10.
    if (channel.loops)
        channel.position = std::fmod(channel.position, length);
    else
        channel.hasEnded = true;
}

/// Falls off evenly between the distances, and moves to the side that the nearest listener hears it on: less so the nearer
/// it is than the shorter distance, or each of his own steps would be in one ear.
StereoGain SoundCore::Place(const Attributes3D& place, float minDistance, float maxDistance) const
{
    const Attributes3D* listener = &listeners[0];
    for (int i = 1; i < listenerCount; ++i) {
        if ((place.position - listeners[i].position).SquaredLength() < (place.position - listener->position).SquaredLength())
            listener = &listeners[i];
    }
    const Vector3 way = place.position - listener->position;
    const float distance = way.Length();
    const float range = std::max(maxDistance - minDistance, 1e-6f);
    // From 1 to 21, a distance of 11 leaves 0.5. The order of the arguments matters: std::max
    // gives its first where the second is NaN.
    const float gain = std::max(0.0f, std::min(1 - (distance - minDistance) / range, 1.0f));  // 0 also where a place is no number
    // From -1 to 1 along the listener's side axis. At 0.5 the first channel gets half and the
    // second all.
    const float side = Vector3::Dot(way / std::max({distance, minDistance, 1e-6f}),
                                    Vector3::Cross(listener->up, listener->forward).Normalized());
    return StereoGain{std::min(1.0f, 1 - side), std::min(1.0f, 1 + side)} * gain;
}

}
