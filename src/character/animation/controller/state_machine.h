#pragma once

#include "character/animation/controller/animation_state_machine_mixer_playable.h"
#include "character/animation/controller/blend_tree_workspace.h"

#include <array>

namespace DZ::Animations
{

class PlayableMachineBehaviour;

/// A request to play a state, which the layer takes in its next evaluation.
struct GotoStateInfo {
    int stateId = 0;  // 0 only sets the time of the current state
    float normalizedTimeOffset = 0;
    float denormalizedTimeOffset = 0;  // seconds
    float transitionDuration = 0;
    float transitionTime = 0;  // the progress to begin with
    bool fixedTransition = false;
};

enum class StateInfoIndex : int { kCurrentState, kNextState, kExitState, kInterruptedState };

/// Runs one layer of a controller: advances its state's time, starts and ends transitions, sets the weights of the layer's
/// mixers and tells behaviours. The clips themselves are advanced by the graph.
class StateMachine : public Shared
{
public:
    StateMachine(PlayableController& controller, int layerIndex);
    ~StateMachine() override;

    void SetStateMachineInInitialState();
    void SendInitMessage();
    void EvaluateStateMachine(float deltaTime);

    void GotoState(const GotoStateInfo& request) { gotoStateInfo = request; }  // replaces one that still waits
    bool IsInTransition() const { return transition.has_value(); }
    bool IsBoundElsewhere() const;       // by them, also when a request only sets the current state's time
    std::string_view GoalState() const;  // where its transition or a request leads, else the current state

    bool Shows(uint32_t clipID) const;

    AnimatorStateInfo CurrentStateInfo() const;
    float GetStatePreviousTime(StateInfoIndex which) const;
    float GetStateDuration(StateInfoIndex which) const;

    const StateMachineConstant& constant;
    AnimationStateMachineMixerPlayable mixer;
    float speed = 1;
    float motionSetAutoWeight = 0;     // how far the layer has anything to show
    std::string curAnimationClipName;  // connected last

private:
    /// A state and where it stands.
    struct StateClock {
        uint32_t index = 0;
        float time = 0;      // in lengths of the state, never wrapped
        float duration = 0;  // seconds at the current speed
    };
    struct StartTime {
        float normalized, seconds;  // they add up
    };
    struct Transition {
        const StateTransitionConst* constant = nullptr;  // null for one that was requested
        int index = -1;                                  // in its list
        int sourceStateIndex = -1;                       // whose list that is; -1 for the any-state list
        float duration = 0;
        bool isFixed = false;  // the duration is in seconds
        float progress = 0;
    };
    /// What one evaluation has found out about the transition.
    struct Step {
        float scaledDelta = 0;
        std::optional<StartTime> start;  // of the next state, when the transition begins now
        bool isFixed = false;
        bool doTransition = false;    // of the last transition tested
        float relativeTimeError = 0;  // how far that one's exit time has been passed
    };
    enum class TransitionSource { kAnyState, kSourceState, kDestinationState };
    struct TimeSpan {
        float previous, current;
    };
    /// A clip on its way to an input of a state mixer.
    struct ClipRequest {
        const StateConstant* state;
        uint32_t clipID;
        Playable stateMixer;
        int input;
        int use;  // of that mixer
    };

    // States
    void Evaluate(float deltaTime);
    void EvaluateState(bool currentState, float scaledDelta, std::optional<StartTime> start = {});
    float AtSpeed(float duration) const;
    bool HasMotion(bool currentState) const;
    AnimatorStateInfo InfoOf(const StateClock& clock) const;
    const StateClock* ClockOf(StateInfoIndex which) const;
    PlayableMachineBehaviour* BehaviourOf(const StateClock& clock) const;
    void SendEnter(const StateClock& clock);
    void SendExit();

    // The running transition
    void TakeRequest(Step& step);
    void Interrupt();
    void DoInTransition(const Step& step);
    void BlendStates();
    void FinishTransition();
    void EndTransition();

    // Which transition begins
    static std::span<const TransitionSource> SourcesThatInterrupt(const StateTransitionConst* running);
    void TestTransitions(Step& step, float previousTime);
    void EvaluateTransitions(Step& step, std::span<const StateTransitionConst> list, int sourceStateIndex, TimeSpan time);
    void EvaluateTransition(Step& step, const StateTransitionConst& candidate, TimeSpan time) const;
    bool AllHold(std::span<const ConditionConst> conditions) const;
    uint32_t EvaluateSelectors(uint32_t destination) const;

    // Clips
    void StartState(bool currentState);
    int& UseOf(Playable stateMixer);
    void RequestClip(const ClipRequest& request);
    void OnClipLoaded(const ClipRequest& request, const ClipSource& source, Ref<Object> loaded);
    void ProcessAnimationClip(const Ref<AnimationClip>& clip, const ClipRequest& request);

    PlayableController& controller;  // owns this
    const int layerIndex;
    BlendTreeWorkspace workspace;
    std::vector<std::unique_ptr<PlayableMachineBehaviour>> behaviours;  // null for an unknown class

    StateClock current, next, exited, interrupted;
    float nextStateBaseDuration = 0;  // at speed 1
    std::optional<GotoStateInfo> gotoStateInfo;
    std::optional<Transition> transition;
    std::optional<Step> heldStep;       // the beginning of a transition that waits for its clip
    std::optional<int> enteredStateId;  // in this evaluation

    bool inClipAsyncLoading = false;       // the layer stands still
    bool inInterruptedTransition = false;  // the current state's time is frozen
    bool interruptedEmptyState = false;    // and that state shows nothing
    bool cleanAfterTransition = false;     // the mixers are swapped one evaluation after a transition's end

    const Playable firstStateMixer;
    std::array<int, 2> mixerUses{};  // how many states each state mixer has served, so that late clips are recognised
};

}
