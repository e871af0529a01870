#pragma once

#include "core/names.h"
#include "host/animation/playable.h"

namespace DZ::Animations
{

/// The node of one layer. It keeps the current state at input 0 and the next one at input 1; input 2 parks whatever is not
/// in use. Copies mean the same node.
class AnimationStateMachineMixerPlayable
{
public:
    static constexpr int Current = 0, Next = 1, Spare = 2;

    /// With both state mixers, each with `clipsPerState` empty clips.
    static AnimationStateMachineMixerPlayable Create(PlayableGraph graph, int clipsPerState);

    Playable GetHandle() const { return mixerPlayable; }
    /// The mixer of a state's clips. During an interrupted transition the current state is a single clip instead.
    Playable GetPlayable(bool currentState) const { return mixerPlayable.Input(currentState ? Current : Next); }

    void SetBlend(float nextWeight);
    void StartInterruptedTransition();  // the current state goes on with its first clip alone
    void EndTransition(bool isInInterruptedTransition);

private:
    Playable Take(int input);

    Playable mixerPlayable;
};

}
