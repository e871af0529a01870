/*
 * Turns tracks and clips into graph nodes and, for a given time, sets the clocks, weights and root
 * offsets of those nodes. Building makes a track's mixer first and then connects one clip to each
 * input, so a clip's index in its track is also its mixer input. Clocks and weights go straight
 * into the nodes, and the pose is written from whatever the nodes then hold, so clips must be
 * placed before it. Track and clip code runs under `Log::Guard`, and the graph is checked again
 * between clips.
 */
#include "host/animation/timeline/timeline_plan.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/device/log.h"

namespace host
{

/// None without a mixer. A clip may end the graph meanwhile.
std::optional<TimelinePlan::Track> TimelinePlan::MakeTrack(const Ref<TimelineTrack>& track, size_t binding,
                                                           GameObject& owner) const
{
    // A copy, because the track's own list may change while its clips make their nodes, and the
    // mixer's input count must match the list walked below.
    const auto clips = track->clips;
    Playable mixer;
    Log::Guard([&] { mixer = track->CreateMixer(nodes->handle(), owner, static_cast<int>(clips.size())); });
    const uint32_t node = nodes->Place(mixer);
    if (node == GraphNodes::None) return {};

    Track entry{node, binding, track.As<AnimationTrack>(), {nodes->At(node).id, mixer, nullptr, true}, {}};
    for (size_t i = 0; i < clips.size() && nodes->handle().IsValid(); ++i) AddClip(entry, clips[i], owner);
    nodes->At(node).duration = track->end();
    return entry;
}

void TimelinePlan::AddClip(Track& track, const Ref<TimelineClip>& clip, GameObject& owner) const
{
    const int input = static_cast<int>(track.clips.size());
    // The entry is added even if the clip makes no node, so later clips keep their numbers: if the
    // second of three is empty, the third still goes to input 2.
    Clip& entry = track.clips.emplace_back();
    entry.clip = clip;
    if (!clip || !clip->asset) return;
    Playable node;
    Log::Guard([&] { node = clip->asset->CreatePlayable(nodes->handle(), owner); });
    if (!nodes->Connect(track.mixer, input, node)) return;
    entry.node = nodes->Place(node);
    node.SetDuration(clip->duration);
    const auto* behaviour = node.Behaviour<PlayableBehaviour>();
    for (const ClipParameter& parameter : clip->parameters)
        entry.parameters.push_back(behaviour ? TypeOf(behaviour)->Path(parameter.member) : MemberPath());
}

void TimelinePlan::Place(Clip& clip, double from, double to) const
{
    // A clip that starts at 2, in a step from 1.9 to 2.1, gets the local time of 2 as its previous
    // time, not one before its start.
    const double before = clip.clip->LocalTime(std::max(from, clip.clip->start)), now = clip.clip->LocalTime(to);
    const bool ends = from < clip.clip->end() && to >= clip.clip->end();
    nodes->Each(clip.node, [&](uint32_t node) {
        GraphNodes::Node& n = nodes->At(node);
        n.previousTime = before;
        n.time = now;
        // Looping clips are left out of the nudge past the end.
        if (ends && n.clip && !n.clip->Loops()) n.time = std::nextafter(now, now + 1);  // past an event at the very end
    });
    PlayableBehaviour* const behaviour = nodes->At(clip.node).behaviour.Get();
    // Both lengths are checked, since the clip's parameter list can differ from the one its node
    // was made with.
    for (size_t i = 0; behaviour && i < clip.parameters.size() && i < clip.clip->parameters.size(); ++i) {
        const float value = clip.clip->parameters[i].curve.Evaluate(static_cast<float>(now));
        if (clip.parameters[i].floatCount() == 1) clip.parameters[i].SetFloats(behaviour, &value);
    }
}

void TimelinePlan::PlaceTrack(Track& track, double time, double length) const
{
    for (Clip& clip : track.clips) {
        if (Covers(clip, time, length)) Place(clip, time, time);
    }
    PlaceMixer(track, time, length);
}

void TimelinePlan::ShowTrack(Track& track, double time, double length) const
{
    nodes->SetShown(track.mixer, true);
    for (Clip& clip : track.clips) {
        clip.isActive = Covers(clip, time, length);
        if (clip.isActive) nodes->Each(clip.node, [&](uint32_t node) { nodes->SetShown(node, true); });
    }
}

void TimelinePlan::PlaceMixer(Track& track, double time, double length) const
{
    nodes->At(track.mixer).time = time;
    auto& inputs = nodes->At(track.mixer).inputs;
    for (size_t i = 0; i < track.clips.size() && i < inputs.size(); ++i) {
        const Clip& clip = track.clips[i];
        if (!Covers(clip, time, length)) {
            inputs[i].weight = 0;
            continue;
        }
        const auto caps = clip.clip->asset ? clip.clip->asset->Caps() : std::nullopt;
        // An asset that gives no caps counts as blending. One whose caps lack the bit has the full
        // weight 1 for as long as it is covered.
        const bool blends = !caps || (caps->bits & ClipCaps::Blending);
        inputs[i].weight = blends ? clip.clip->WeightAt(time) : 1;
    }
}

void TimelinePlan::WritePose(Track& track, Ref<Object> bound) const
{
    const Ref<Animator> animator = AnimationTrack::AnimatorOf(bound);
    if (animator != track.output.animator) track.output.End();  // whoever has left the part takes his own pose
    track.output.animator = animator;
    const RootPlace offset{track.animation->offsetPosition, track.animation->offsetRotation};
    for (const Clip& clip : track.clips) {
        const auto played = clip.isActive && clip.clip ? clip.clip->asset.As<AnimationClipAsset>() : nullptr;
        if (played) nodes->At(clip.node).rootOffset = offset * RootPlace{played->position, played->rotation};
    }
    nodes->RaiseEvents(track.output);
    nodes->WritePose(track.output);
}

void TimelinePlan::FinishAnimation(Track& track, const Clip& ending, double from, Ref<Object> bound) const
{
    for (Clip& clip : track.clips) {
        // With a step from 4.9 and a clip ending at 5, only that clip moves to 5. The other active
        // ones are placed from 4.9 to 4.9, so their own step is not used up here.
        if (clip.isActive && clip.clip) Place(clip, from, &clip == &ending ? clip.clip->end() : from);
    }
    WritePose(track, bound);
}

}
