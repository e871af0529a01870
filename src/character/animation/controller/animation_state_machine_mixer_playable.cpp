/*
 * Builds and rewires a three-input mixer that blends one state into the next. SetBlend moves the
 * weights, and EndTransition swaps the state mixers so that the same nodes serve the following
 * transition. After StartInterruptedTransition, EndTransition must be told of the interruption,
 * because a state mixer then waits at the spare input.
 */
#include "character/animation/controller/animation_state_machine_mixer_playable.h"

namespace DZ::Animations
{

static Playable CreateStateMixer(PlayableGraph graph, int clips)
{
    Playable mixer = CreateMixer(graph, clips);
    for (int i = 0; i < clips; ++i) mixer.Connect(i, CreateClip(graph, nullptr), 0);
    return mixer;
}

AnimationStateMachineMixerPlayable AnimationStateMachineMixerPlayable::Create(PlayableGraph graph, int clipsPerState)
{
    AnimationStateMachineMixerPlayable layer;
    layer.mixerPlayable = CreateMixer(graph, 3);
    layer.mixerPlayable.Connect(Current, CreateStateMixer(graph, clipsPerState), 1);
    layer.mixerPlayable.Connect(Next, CreateStateMixer(graph, clipsPerState), 0);
    layer.mixerPlayable.Connect(Spare, CreateClip(graph, nullptr), 0);
    return layer;
}

void AnimationStateMachineMixerPlayable::SetBlend(float nextWeight)
{
    mixerPlayable.SetInputWeight(Current, 1 - nextWeight);
    mixerPlayable.SetInputWeight(Next, nextWeight);
}

void AnimationStateMachineMixerPlayable::StartInterruptedTransition()
{
    Playable state = Take(Current), pose = Take(Spare);
    // The first clip and the empty spare clip trade places, so the parked mixer keeps all its
    // inputs filled for its next use. Without a valid first clip, the spare clip itself becomes
    // the current state.
    if (const Playable firstClip = state.Input(0); firstClip.IsValid()) {
        state.Disconnect(0);
        state.Connect(0, pose);
        pose = firstClip;
    }
    mixerPlayable.Connect(Current, pose);
    mixerPlayable.Connect(Spare, state, 0);
}

void AnimationStateMachineMixerPlayable::EndTransition(bool isInInterruptedTransition)
{
    Playable left = Take(Current);
    mixerPlayable.Connect(Current, Take(Next));
    if (isInInterruptedTransition) {
        mixerPlayable.Connect(Next, Take(Spare), 0);
        mixerPlayable.Connect(Spare, left, 0);
        left.SetFootIK(false);
        return;
    }
    // The old mixer keeps its clips but loses their weights, so nothing of the old state shows
    // before new weights are set.
    mixerPlayable.Connect(Next, left, 0);
    for (int i = 0; i < left.inputCount(); ++i) left.SetInputWeight(i, 0);
}

Playable AnimationStateMachineMixerPlayable::Take(int input)
{
    const Playable playable = mixerPlayable.Input(input);
    mixerPlayable.Disconnect(input);
    return playable;
}

}
