/*
 * Fills the inputs of a state's mixer with clips, at once when the controller has them and
 * otherwise through an asynchronous load that halts the layer. StartState numbers each use of a
 * mixer, every ClipRequest carries that number, and OnClipLoaded compares the two to tell an
 * awaited clip from a late one.
 */
#include "character/animation/controller/playable_controller.h"
#include "character/animation/controller/state_machine.h"
#include "character/animation/manager/playable_manager.h"
#include "host/animation/animation_clip.h"

#include <algorithm>

namespace DZ::Animations
{

bool StateMachine::Shows(uint32_t clipID) const
{
    const auto shows = [&](const StateClock& clock) {
        return std::ranges::any_of(constant.states[clock.index].nodes(),
                                   [&](const BlendTreeNodeConstant& node) { return node.IsLeaf() && node.clipID == clipID; });
    };
    return !constant.states.empty() && (shows(current) || (transition && shows(next)));
}

/// The state's clips begin again, each leaf at its own input of the state's mixer.
void StateMachine::StartState(bool currentState)
{
    const StateConstant& state = constant.states[(currentState ? current : next).index];
    const Playable stateMixer = mixer.GetPlayable(currentState);
    // A next state without nodes does go on, because raising the use count makes clips still
    // loading for the mixer's former state count as late.
    if (currentState && state.nodes().empty()) return;  // comes in every evaluation of such a state
    const int use = ++UseOf(stateMixer);
    int input = 0;
    for (const BlendTreeNodeConstant& node : state.nodes()) {
        if (node.IsLeaf()) RequestClip({&state, node.clipID, stateMixer, input++, use});
    }
}

int& StateMachine::UseOf(Playable stateMixer)
{
    // Counts belong to the mixer itself and not to its role, since the two mixers swap roles after
    // a transition.
    return mixerUses[stateMixer == firstStateMixer ? 0 : 1];
}

void StateMachine::RequestClip(const ClipRequest& request)
{
    if (Ref<AnimationClip> clip; controller.HasClip(request.clipID, request.state->name, layerIndex, clip))
        return ProcessAnimationClip(clip, request);

    const ClipSource source = controller.GetAnimationLoadInfo(request.clipID, request.state->name).source;
    // Set before the load is asked for, so that a callback arriving during the call would still
    // clear it last.
    inClipAsyncLoading = true;
    Draxen::Manager::PlayableManager::LoadAnimationClipAsync(source.bundle, source.name,
                                                             Call(this, &StateMachine::OnClipLoaded, request, source));
}

/// The first clip of a state to arrive lets the layer go on, so a second one may find its mixer serving another state.
void StateMachine::OnClipLoaded(const ClipRequest& request, const ClipSource& source, Ref<Object> loaded)
{
    const bool isAwaited = request.use == UseOf(request.stateMixer);
    if (isAwaited) inClipAsyncLoading = false;
    if (controller.GetAnimationLoadInfo(request.clipID, request.state->name).source != source) {
        // The clip's source changed during the load, so the result is dropped and the new source
        // requested, which may halt the layer again. This relies on the flag having been cleared
        // above.
        if (isAwaited) RequestClip(request);
        return;
    }
    const Ref<AnimationClip> clip = loaded.As<AnimationClip>();
    // A late clip is still handed to the controller; it just isn't connected to the mixer.
    controller.SetClipLoad(request.clipID, clip, source.name);
    if (isAwaited) ProcessAnimationClip(clip, request);
}

void StateMachine::ProcessAnimationClip(const Ref<AnimationClip>& clip, const ClipRequest& request)
{
    Playable stateMixer = request.stateMixer;
    if (!stateMixer.IsValid()) return;
    stateMixer.Input(request.input).Destroy();
    stateMixer.Connect(request.input, CreateClip(controller.playableGraph, clip.Get()));
    if (clip) curAnimationClipName = clip->name;
    // Raised last, so that listeners find the new clip connected and its name set.
    controller.OnChangeClipCallBack.Raise();
}

}
