/*
 * Decides whether a transition begins in this evaluation. TestTransitions walks the lists allowed
 * by the running transition's interruption source, and EvaluateTransitions takes the first
 * candidate in a list whose exit time and conditions are met. Taking one sets next, transition and
 * the step's start, which Evaluate in turn reads to start the new state's clips. The order of
 * lists and of their entries is therefore the priority.
 */
#include "character/animation/controller/playable_controller.h"
#include "character/animation/controller/state_machine.h"
#include "host/maths/mathx.h"

#include <algorithm>

namespace DZ::Animations
{

/// How far a state's time has run past an exit time in this evaluation; none when it hasn't passed it.
static std::optional<float> TimePast(float exitTime, float previous, float current)
{
    const auto pastIn = [&](float cycle) {
        const bool passes = previous - cycle < exitTime && exitTime <= current - cycle;
        return passes ? std::optional(current - cycle - exitTime) : std::nullopt;
    };
    // State time is never wrapped, so an exit time above 1 is compared directly and is passed once
    // as time runs forward.
    if (exitTime > 1) return pastIn(0);
    // Up to 1 the exit time recurs in every cycle, and the step may cross into a new one. With
    // exit time 0.1 and a step from 2.95 to 3.15, cycle 2 fails as 0.95 is already beyond it, and
    // cycle 3 gives 0.15 - 0.1 = 0.05. Time that stands still or runs backwards never passes.
    const std::optional<float> past = pastIn(std::trunc(previous));
    return past ? past : pastIn(std::trunc(current));
}

/// A mode that doesn't suit the parameter's type never holds.
static bool EvaluateCondition(const ConditionConst& condition, const Parameter& parameter)
{
    using enum ConditionMode;
    const ConditionMode mode = condition.conditionMode;
    const auto exceeds = [mode](auto value, auto threshold) {
        return (mode == kConditionModeGreater && value > threshold) || (mode == kConditionModeLess && value < threshold);
    };
    switch (parameter.type) {
        case ParameterType::Float: return exceeds(parameter.floatVal, condition.value);
        case ParameterType::Int: {
            const int threshold = Mathx::ToInt(condition.value);
            // Equality is tested on the converted threshold: with value 3 and threshold 5, both
            // Less and NotEqual hold.
            return exceeds(parameter.intVal, threshold) ||
                   mode == (parameter.intVal == threshold ? kConditionModeEquals : kConditionModeNotEqual);
        }
        case ParameterType::Bool: return mode == (parameter.boolVal ? kConditionModeIf : kConditionModeIfNot);
        case ParameterType::Trigger: return mode == kConditionModeIf && parameter.boolVal;
    }
    return false;
}

/// The lists that are tested, by priority, while a transition runs or while none does.
std::span<const StateMachine::TransitionSource> StateMachine::SourcesThatInterrupt(const StateTransitionConst* running)
{
    using enum TransitionSource;
    using enum TransitionInterruptionSource;
    static constexpr std::array currentFirst = {kAnyState, kSourceState, kDestinationState};
    static constexpr std::array nextFirst = {kAnyState, kDestinationState, kSourceState};
    // With no transition running, the any-state list and the current state's own list are tested,
    // just as for interruption by the current state. An unlisted source yields no lists, so such a
    // transition can't be interrupted.
    switch (running ? running->interruptionSource : kTransitionInterruptionCurrent) {
        case kTransitionInterruptionCurrent: return std::span(currentFirst).first(2);
        case kTransitionInterruptionNext: return std::span(nextFirst).first(2);
        case kTransitionInterruptionCurrentThenNext: return currentFirst;
        case kTransitionInterruptionNextThenCurrent: return nextFirst;
        default: return {};
    }
}

void StateMachine::TestTransitions(Step& step, float previousTime)
{
    using enum TransitionSource;
    // A copy, because EvaluateTransitions may overwrite transition while its old values are still
    // needed here.
    const Transition running = transition.value_or(Transition());
    const bool isOrdered = running.constant && running.constant->orderedInterruption;
    const TransitionSource ownSource = running.sourceStateIndex < 0                                  ? kAnyState
                                       : running.sourceStateIndex == static_cast<int>(current.index) ? kSourceState
                                                                                                     : kDestinationState;

    for (const TransitionSource source : SourcesThatInterrupt(running.constant)) {
        const StateClock& clock = source == kDestinationState ? next : current;
        // The next state advances only later, in DoInTransition, so its span ends at the time it
        // reached in the last evaluation.
        const TimeSpan time = {source == kDestinationState ? next.time - step.scaledDelta / next.duration : previousTime,
                               clock.time};
        std::span<const StateTransitionConst> list =
            source == kAnyState ? constant.anyStateTransitions : constant.states[clock.index].transitions;

        // An ordered transition yields only to the lists before its own, and to those ahead of it in its own.
        const bool isLast = isOrdered && source == ownSource;
        // A running transition at index 2 leaves entries 0 and 1 to be tested, and one at index 0
        // leaves none.
        if (isLast && source != kDestinationState) list = list.first(static_cast<size_t>(running.index));
        EvaluateTransitions(step, list, source == kAnyState ? -1 : static_cast<int>(clock.index), time);
        if (step.start || isLast) return;
    }
}

void StateMachine::EvaluateTransitions(Step& step, std::span<const StateTransitionConst> list, int sourceStateIndex,
                                       TimeSpan time)
{
    for (size_t i = 0; i < list.size(); ++i) {
        const StateTransitionConst& candidate = list[i];
        EvaluateTransition(step, candidate, time);
        // Entering the current state again is refused only while no transition runs; a running one
        // may be interrupted by a transition back to it.
        if (!candidate.canTransitionToSelf && !transition && candidate.destinationState == current.index)
            step.doTransition = false;
        if (!step.doTransition) continue;

        controller.ResetTriggerConditions(candidate);
        next.index = EvaluateSelectors(candidate.destinationState);
        transition = {&candidate, static_cast<int>(i), sourceStateIndex, candidate.transitionDuration,
                      candidate.hasFixedDuration};
        // The time past the exit point is passed on in seconds, so that none is lost: 0.05 of a 2
        // s state starts the next one 0.1 s beyond its offset. At speed 0 the duration is
        // infinite, and multiplying 0 by it would give not a number.
        step.start = {candidate.transitionOffset, std::isinf(current.duration) ? 0 : step.relativeTimeError * current.duration};
        // A request still waiting is dropped, or it would replace this transition in the next
        // evaluation.
        gotoStateInfo.reset();
        return;
    }
}

/// One with neither conditions nor an exit time never fires.
void StateMachine::EvaluateTransition(Step& step, const StateTransitionConst& candidate, TimeSpan time) const
{
    bool isDue = !candidate.conditions.empty();
    step.relativeTimeError = 0;
    if (candidate.hasExitTime) {
        const std::optional<float> past = TimePast(candidate.exitTime, time.previous, time.current);
        // The exit time replaces the default set above, so it is enough without conditions, for
        // which AllHold is true. With both, the conditions must hold in the very evaluation that
        // passes the exit time.
        isDue = past.has_value();
        step.relativeTimeError = past.value_or(0);
    }
    step.doTransition = isDue && AllHold(candidate.conditions);
}

bool StateMachine::AllHold(std::span<const ConditionConst> conditions) const
{
    return std::ranges::all_of(conditions, [this](const ConditionConst& condition) {
        return EvaluateCondition(condition, controller.parameters[condition.parameterIndex]);
    });
}

uint32_t StateMachine::EvaluateSelectors(uint32_t destination) const
{
    if (destination == StateTransitionConst::FirstState) return 0;
    // Values below the key are plain state indices. From the key upwards the entry transitions
    // choose, the first whose conditions hold, and its destination is returned without being
    // resolved again.
    if (destination < StateTransitionConst::s_SelectorStateEncodeKey) return destination;
    for (const TransitionConst& entry : constant.entryTransitions) {
        if (AllHold(entry.conditions)) return entry.destinationState;
    }
    return constant.defaultStateIndex;
}

}
