/*
 * Runs one animation layer, one evaluation per call of EvaluateStateMachine. The current state's
 * clock advances first unless an interruption has frozen it; then a request or a due transition
 * may choose a next state, and DoInTransition moves progress, the next clock and the blend. A Step
 * carries the findings of one evaluation, and its start value marks a transition that begins now.
 * While a clip loads nothing advances, and a beginning caught by that waits in heldStep.
 */
#include "character/animation/controller/state_machine.h"

#include "character/animation/behaviours/playable_machine_behaviour.h"
#include "character/animation/controller/playable_controller.h"
#include "host/animation/animator.h"
#include "host/maths/mathx.h"

namespace DZ::Animations
{

StateMachine::StateMachine(PlayableController& controller, int layerIndex)
    : constant(controller.ctrlConstant->stateMachines[static_cast<size_t>(layerIndex)]),
      mixer(AnimationStateMachineMixerPlayable::Create(controller.playableGraph, static_cast<int>(constant.maxBlendedClipCount))),
      controller(controller), layerIndex(layerIndex), workspace(constant), current{constant.defaultStateIndex},
      firstStateMixer(mixer.GetPlayable(true))
{
    for (const BehaviourConstant& behaviour : constant.behaviours) {
        BehaviourArguments arguments;
        for (size_t i = 0; i < behaviour.argNames.size(); ++i) arguments[behaviour.argNames[i]] = behaviour.argValues[i];
        // A null instance is stored too, since a state's behaviourIndex counts positions in this
        // list and a skipped entry would shift the later ones.
        behaviours.push_back(PlayableMachineBehaviourWrap::CreateInstance(behaviour.name, arguments));
    }
}

// Defined here because the header only forward-declares PlayableMachineBehaviour, and the
// unique_ptrs need the complete class to destroy it.
StateMachine::~StateMachine() = default;

void StateMachine::SetStateMachineInInitialState()
{
    if (constant.states.empty()) return;
    StartState(true);
    // A delta of 0 sets the duration without moving the time. SendInitMessage belongs after this,
    // or it would report a duration of 0.
    EvaluateState(true, 0);
    motionSetAutoWeight = HasMotion(true);
}

void StateMachine::SendInitMessage()
{
    if (!constant.states.empty()) SendEnter(current);
}

// ---- One evaluation

void StateMachine::EvaluateStateMachine(float deltaTime)
{
    if (inClipAsyncLoading || constant.states.empty()) return;
    enteredStateId.reset();
    const std::optional<Step> begun = std::exchange(heldStep, std::nullopt);
    const bool isReplaced = gotoStateInfo && gotoStateInfo->stateId != 0;
    if (begun && !isReplaced) return DoInTransition(*begun);
    Evaluate(deltaTime);
}

void StateMachine::Evaluate(float deltaTime)
{
    // Must precede HasMotion: since FinishTransition, current names the new state while
    // GetPlayable(true) still gives the old state's mixer.
    if (cleanAfterTransition) EndTransition();
    if (!HasMotion(true)) StartState(true);
    mixer.SetBlend(0);

    Step step{.scaledDelta = deltaTime * speed};
    const float previousTime = current.time;
    if (inInterruptedTransition)
        current.duration = AtSpeed(nextStateBaseDuration);
    else
        EvaluateState(true, step.scaledDelta);
    motionSetAutoWeight = HasMotion(true);

    const bool wasInTransition = IsInTransition();
    // Saved in each evaluation of a running transition, because the steps below may overwrite next
    // before it is clear that they interrupt it.
    if (wasInTransition) interrupted = next;
    TakeRequest(step);
    const bool wasFixed = transition && transition->constant && transition->constant->hasFixedDuration;
    if (!transition || transition->constant) TestTransitions(step, previousTime);  // nothing interrupts a requested one
    if (!transition) return;

    step.isFixed = transition->isFixed || wasFixed;
    if (step.start) {
        if (wasInTransition) Interrupt();
        StartState(false);
    }
    if (!inClipAsyncLoading)
        DoInTransition(step);
    else if (step.start)
        heldStep = step;
}

void StateMachine::EvaluateState(bool currentState, float scaledDelta, std::optional<StartTime> start)
{
    StateClock& clock = currentState ? current : next;
    float duration = workspace.DoBlendTreeEvaluation(constant.states[clock.index], controller, mixer.GetPlayable(currentState));
    if (duration == 0) duration = 1;
    if (!currentState) nextStateBaseDuration = duration;
    clock.duration = AtSpeed(duration);

    if (!start && gotoStateInfo && gotoStateInfo->stateId == 0) {
        start = {gotoStateInfo->normalizedTimeOffset, gotoStateInfo->denormalizedTimeOffset};
        gotoStateInfo.reset();
    }
    // scaledDelta already contains the speed, so it is divided by the base duration and not by
    // clock.duration. For a 2 s state at speed 2, a delta of 0.1 s gives 0.2 / 2 = 0.1 of a
    // length.
    clock.time = start ? start->normalized + start->seconds / clock.duration : clock.time + scaledDelta / duration;
}

float StateMachine::AtSpeed(float duration) const
{
    // The sign is dropped, so a 4 s state at speed -2 lasts 2 s while its time runs backwards.
    // Code that multiplies by a duration must check for infinity, as 0 times infinity is not a
    // number.
    return speed == 0 ? Mathx::Infinity : duration / std::abs(speed);
}

bool StateMachine::HasMotion(bool currentState) const
{
    // A frozen state counts as having motion, which keeps Evaluate from starting its clips again;
    // whether it showed anything is kept in interruptedEmptyState.
    if (currentState && inInterruptedTransition) return true;
    const Playable stateMixer = mixer.GetPlayable(currentState);
    for (int i = 0, count = stateMixer.inputCount(); i < count; ++i) {
        if (stateMixer.InputWeight(i) > 0) return true;
    }
    return false;
}

// ---- The running transition

void StateMachine::TakeRequest(Step& step)
{
    const int index = gotoStateInfo ? constant.GetStateIndex(gotoStateInfo->stateId) : -1;
    if (index < 0) return;
    const GotoStateInfo request = *std::exchange(gotoStateInfo, std::nullopt);
    next.index = static_cast<uint32_t>(index);
    next.time = request.normalizedTimeOffset + request.transitionTime;
    transition = {.duration = request.transitionDuration, .isFixed = request.fixedTransition, .progress = request.transitionTime};
    step.start = {next.time, request.denormalizedTimeOffset};
}

void StateMachine::Interrupt()
{
    if (inInterruptedTransition) return;
    // Read before the flag is set below, since HasMotion(true) answers true from then on. A
    // further interruption returns above and keeps the first answer.
    interruptedEmptyState = !HasMotion(true);
    mixer.StartInterruptedTransition();
    inInterruptedTransition = true;
}

void StateMachine::DoInTransition(const Step& step)
{
    const float unit = step.isFixed || current.duration == 0 ? 1 : current.duration;
    const float advance = step.doTransition ? 0 : step.scaledDelta / unit;
    const float overshoot = step.relativeTimeError * (step.isFixed && !std::isinf(current.duration) ? current.duration : 1);
    // For a fixed duration the overshoot is turned into seconds. When a 2 s state has passed its
    // exit time by 0.05 of its length, a fixed 0.25 s transition starts at 0.1 / 0.25 = 0.4, and
    // one of 0.25 lengths at 0.05 / 0.25 = 0.2. A duration of 0 completes at once.
    transition->progress += transition->duration > 0 ? (advance + overshoot) / transition->duration : 1;

    EvaluateState(false, step.scaledDelta, step.start);
    if (step.start) SendEnter(next);
    BlendStates();
    if (transition->progress >= 1) FinishTransition();
}

/// From or to a state without motion it is the whole layer that fades.
void StateMachine::BlendStates()
{
    const float weight = Mathx::Clamp01(transition->progress);
    const bool showsCurrent = !interruptedEmptyState && HasMotion(true), showsNext = HasMotion(false);
    if (showsCurrent == showsNext) {
        if (!showsNext) motionSetAutoWeight = 0;
        mixer.SetBlend(weight);
    } else {
        // At progress 0.25 a layer that gains motion has weight 0.25 with the blend fixed on next;
        // one that loses it has 0.75 with the blend on current.
        motionSetAutoWeight = showsNext ? weight : 1 - weight;
        mixer.SetBlend(showsNext ? 1 : 0);
    }
}

void StateMachine::FinishTransition()
{
    exited = current;
    // SendExit compares current with next, so it must run before next is copied over current.
    SendExit();
    cleanAfterTransition = true;
    transition.reset();
    current = next;
}

void StateMachine::EndTransition()
{
    mixer.EndTransition(inInterruptedTransition);
    cleanAfterTransition = inInterruptedTransition = interruptedEmptyState = false;
}

// ---- Behaviours

PlayableMachineBehaviour* StateMachine::BehaviourOf(const StateClock& clock) const
{
    const auto index = static_cast<size_t>(constant.states[clock.index].behaviourIndex);
    return index < behaviours.size() ? behaviours[index].get() : nullptr;
}

void StateMachine::SendEnter(const StateClock& clock)
{
    PlayableMachineBehaviour* const behaviour = BehaviourOf(clock);
    if (!behaviour) return;
    const AnimatorStateInfo info = InfoOf(clock);
    behaviour->OnStateEnter(controller.animator.Get(), info, layerIndex);
    // Lets SendExit recognise a self-transition that begins and ends in one evaluation; it is set
    // only when there was a behaviour to tell.
    enteredStateId = info.nameHash;
}

/// Not when the first state passes into itself, and not to a state that was entered in this same evaluation.
void StateMachine::SendExit()
{
    PlayableMachineBehaviour* const behaviour = BehaviourOf(current);
    const AnimatorStateInfo info = InfoOf(current);
    if (!behaviour || (current.index == 0 && next.index == 0) || enteredStateId == info.nameHash) return;
    behaviour->OnStateExit(controller.animator.Get(), info, layerIndex);
}

// ---- Queries

bool StateMachine::IsBoundElsewhere() const
{
    const int id = CurrentStateInfo().nameHash;
    return (transition && InfoOf(next).nameHash != id) || (gotoStateInfo && gotoStateInfo->stateId != id);
}

std::string_view StateMachine::GoalState() const
{
    if (constant.states.empty()) return {};
    const int requested = gotoStateInfo ? constant.GetStateIndex(gotoStateInfo->stateId) : -1;
    return constant.states[requested >= 0 ? static_cast<size_t>(requested) : (transition ? next : current).index].name;
}

AnimatorStateInfo StateMachine::CurrentStateInfo() const
{
    return constant.states.empty() ? AnimatorStateInfo() : InfoOf(current);
}

AnimatorStateInfo StateMachine::InfoOf(const StateClock& clock) const
{
    const StateConstant& state = constant.states[clock.index];
    return {state.stateId, state.loop, clock.time, clock.duration};
}

float StateMachine::GetStatePreviousTime(StateInfoIndex which) const
{
    // The interrupted state is recognised by the address of its clock and reports 0 as its time,
    // though GetStateDuration still gives its length.
    const StateClock* const clock = ClockOf(which);
    return clock && clock != &interrupted ? clock->time : 0;
}

float StateMachine::GetStateDuration(StateInfoIndex which) const
{
    const StateClock* const clock = ClockOf(which);
    return clock ? clock->duration : 0;
}

const StateMachine::StateClock* StateMachine::ClockOf(StateInfoIndex which) const
{
    switch (which) {
        case StateInfoIndex::kCurrentState: return &current;
        case StateInfoIndex::kNextState: return &next;
        case StateInfoIndex::kExitState: return &exited;
        case StateInfoIndex::kInterruptedState: return &interrupted;
    }
    return nullptr;
}

}
