/*
 * Turns requests for states, pauses and outer clips into calls on the layers' state machines and
 * on the outer clip player. All state requests meet in `GotoStateInternal`, which checks the
 * target and hands it to the layer's machine; the variants that return no result log a failure
 * instead. Outer clips are started only while animations aren't hidden. Queries about a layer that
 * doesn't exist give empty answers rather than fail.
 */
#include "character/animation/controller/outer_clip_player.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/controller/state_machine.h"
#include "core/game_log.h"
#include "host/animation/animator.h"

namespace DZ::Animations
{

using OperationResult = PlayableController::OperationResult;

// ---- States

void PlayableController::Play(NameOrHash state, int layer, float normalizedTime)
{
    // An immediate change is a cross-fade of zero length, so both share one path for checks and
    // logging.
    CrossFade(state, 0, layer, normalizedTime);
}

void PlayableController::PlayInFixedTime(NameOrHash state, int layer, float fixedTime)
{
    CrossFadeInFixedTime(state, 0, layer, fixedTime);
}

void PlayableController::CrossFade(NameOrHash state, float normalizedTransitionDuration, int layer, float normalizedTimeOffset,
                                   float normalizedTransitionTime)
{
    // `layer` is passed by value, so the log shows the layer the caller asked for, not the one
    // `AnyLayer` was resolved to.
    const OperationResult result =
        GotoState(layer, state.hash, normalizedTimeOffset, normalizedTransitionDuration, normalizedTransitionTime);
    ReportOperationResult(result, state, layer);
}

void PlayableController::CrossFadeInFixedTime(NameOrHash state, float fixedTransitionDuration, int layer, float fixedTimeOffset,
                                              float normalizedTransitionTime)
{
    const OperationResult result =
        GotoStateInFixedTime(layer, state.hash, fixedTimeOffset, fixedTransitionDuration, normalizedTransitionTime);
    ReportOperationResult(result, state, layer);
}

OperationResult PlayableController::GotoState(int layer, int stateId, float normalizedTimeOffset,
                                              float normalizedTransitionDuration, float normalizedTransitionTime)
{
    return GotoStateInternal(layer, stateId, normalizedTimeOffset, normalizedTransitionDuration, normalizedTransitionTime, false);
}

OperationResult PlayableController::GotoStateInFixedTime(int layer, int stateId, float fixedTimeOffset,
                                                         float fixedTransitionDuration, float normalizedTransitionTime)
{
    return GotoStateInternal(layer, stateId, fixedTimeOffset, fixedTransitionDuration, normalizedTransitionTime, true);
}

OperationResult PlayableController::GotoStateInternal(int layer, int stateId, float timeOffset, float duration,
                                                      float transitionTime, bool isFixedTime)
{
    // This may replace `AnyLayer` in `layer` by a real index. Once it returns `Valid` the layer
    // exists, which is why the result of `Layer` is dereferenced unchecked.
    if (const OperationResult result = ValidateGoToState(layer, stateId); result != OperationResult::Valid) return result;
    StateMachine& machine = *Layer(layer);
    // An exact comparison works, since negative infinity equals itself. During a transition the
    // current state is being left, so the request goes through even for that state. The offset
    // then becomes 0, because an infinite one must not reach the machine.
    if (timeOffset == KeepPlaying) {
        if (stateId == machine.CurrentStateInfo().nameHash && !machine.IsInTransition()) return OperationResult::Valid;
        timeOffset = 0;
    }
    // Just one of the offsets is used: 1.5 in fixed time gives 0 and 1.5 seconds, while 0.5
    // normalized gives 0.5 and 0. `transitionTime` is normalized in both cases.
    machine.GotoState({.stateId = stateId,
                       .normalizedTimeOffset = isFixedTime ? 0 : timeOffset,
                       .denormalizedTimeOffset = isFixedTime ? timeOffset : 0,
                       .transitionDuration = duration,
                       .transitionTime = transitionTime,
                       .fixedTransition = isFixedTime});
    return OperationResult::Valid;
}

OperationResult PlayableController::ValidateGoToState(int& layer, int stateId) const
{
    if (!IsInitialized()) return OperationResult::NotInitialized;
    // ID 0 passes on any layer, and together with `AnyLayer` it leads to the first.
    const auto hasState = [stateId](const StateMachineConstant& machine) {
        return stateId == 0 || machine.GetStateIndex(stateId) >= 0;
    };
    if (layer == AnyLayer) {
        const auto& machines = ctrlConstant->stateMachines;
        // A state found in the second and third machines gives layer 1. If the record has no
        // machines at all, ID 0 gets past the test below with index 0 and fails as out of range.
        const auto found = std::ranges::find_if(machines, hasState);
        if (found == machines.end() && stateId != 0) return OperationResult::StateNotFound;
        layer = static_cast<int>(found - machines.begin());
    }
    const StateMachine* const machine = Layer(layer);
    if (!machine) return OperationResult::LayerIndexOutOfRange;
    return hasState(machine->constant) ? OperationResult::Valid : OperationResult::StateNotFound;
}

void PlayableController::ReportOperationResult(OperationResult result, NameOrHash state, int layer) const
{
    // The animator's and the controller's names always fill {0} and {1}, so a message's own detail
    // is {2}. `Valid` matches no branch and logs nothing.
    const auto warn = [this](std::string_view pattern, const auto&... detail) {
        GameLog::Warn(pattern, animator ? std::string_view(animator->name()) : "", ctrlConstant->name, detail...);
    };
    if (result == OperationResult::NotInitialized)
        warn("Animator.GotoState: Animator on {0} using controller {1}, controller not initialized yet.");
    else if (result == OperationResult::LayerIndexOutOfRange)
        warn("Animator.GotoState: Animator on {0} using controller {1}, controller layer {2} is out of range.", layer);
    else if (result == OperationResult::StateNotFound && state.name.empty())
        warn("Animator.GotoState: Animator on {0} using controller {1}, state(Hash) {2} could not be found.", state.hash);
    else if (result == OperationResult::StateNotFound)
        warn("Animator.GotoState: Animator on {0} using controller {1}, state {2} could not be found.", state.name);
}

void PlayableController::Reset()
{
    // Without a graph there is no first layer and nothing happens, so `ResetReplaceInfo` can be
    // called before `GenerateGraph`. The restart itself waits for the next evaluation, as with any
    // `Play`.
    const StateMachine* const base = Layer(0);
    if (base && !base->IsBoundElsewhere()) Play(base->CurrentStateInfo().nameHash, 0, 0);
}

std::string_view PlayableController::GetGoalState(int layerIndex) const
{
    const StateMachine* const machine = Layer(layerIndex);
    return machine ? machine->GoalState() : std::string_view();
}

bool PlayableController::IsInTransition(int layerIndex) const
{
    const StateMachine* const machine = Layer(layerIndex);
    return machine && machine->IsInTransition();
}

AnimatorStateInfo PlayableController::GetCurrentAnimatorStateInfo(int layerIndex) const
{
    const StateMachine* const machine = Layer(layerIndex);
    return machine ? machine->CurrentStateInfo() : AnimatorStateInfo();
}

std::string PlayableController::GetCurStateAnimationName(int layer) const
{
    const StateMachine* const machine = Layer(layer);
    return machine ? machine->curAnimationClipName : "";
}

std::optional<std::string> PlayableController::GetClipNameByState(std::string_view stateName) const
{
    // A replacement without a clip name falls through to the record's clip. There only the state's
    // first node counts; if that has no clip in the record, the result is empty.
    const auto replaced = replaceClipDict.find(stateName);
    if (replaced != replaceClipDict.end() && !replaced->second.name.empty()) return replaced->second.name;
    const auto& clips = ctrlConstant->animationClips;
    for (const StateConstant& state : BaseStates()) {
        if (state.name == stateName && !state.nodes().empty() && state.nodes()[0].clipID < clips.size())
            return clips[state.nodes()[0].clipID].name;
    }
    return std::nullopt;
}

std::span<const StateConstant> PlayableController::BaseStates() const
{
    // The span points into `ctrlConstant` and lives as long as the controller. A record without
    // machines gives an empty one, so callers can loop without a check.
    if (ctrlConstant->stateMachines.empty()) return {};
    return ctrlConstant->stateMachines[0].states;
}

// ---- Pauses and jumps

void PlayableController::Pause()
{
    // The pause is kept in the outer clip player but holds for the whole controller: `UpdateGraph`
    // evaluates nothing while it lasts.
    outer->Pause();
}

void PlayableController::Resume()
{
    outer->Resume();
}

void PlayableController::ResumeAndJump()
{
    // Has to be asked before `Resume`, which ends the pause and returns its length.
    if (!outer->isPaused()) return;
    const float pausedTime = outer->Resume();
    const StateMachine* const base = Layer(0);
    if (!base) return;

    const AnimatorStateInfo state = base->CurrentStateInfo();
    Playable clip = base->mixer.GetPlayable(!base->IsInTransition()).Input(0);
    const double time = clip.time() + pausedTime;
    // Paused for 3 seconds at 1.5 in a clip of length 2, the time would be 4.5: a loop goes on at
    // 0.5, another clip stands at its end, 2. The test for a positive length keeps `fmod` from
    // dividing by zero, which would give NaN.
    if (time >= state.length && state.length > 0)
        clip.SetTime(state.loop ? std::fmod(time, state.length) : state.length);
    else
        clip.SetTime(time);
}

void PlayableController::JumpOuterCipFrame(int frameCount)
{
    constexpr double secondsPerFrame = 0.033;
    // Ten frames are 0.33 seconds, and a negative count goes back. The outer clip and the first
    // layer's state move by the same amount.
    const double seconds = frameCount * secondsPerFrame;
    outer->JumpBy(seconds);
    if (const StateMachine* const base = Layer(0)) {
        Playable state = base->mixer.GetPlayable(true);
        // Only the start is a limit: ten frames back from 0.2 would be -0.13 and becomes 0.
        state.SetTime(std::max(0.0, state.time() + seconds));
    }
}

void PlayableController::JumpOuterClipTime(float normalizedTime)
{
    // Unlike `JumpOuterCipFrame`, this leaves the layers where they are.
    outer->JumpTo(normalizedTime);
}

// ---- Outer clips

void PlayableController::PlayOuterClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop,
                                       float fadeInTime)
{
    // While animations are hidden the request is dropped, not kept for later, so the caller has to
    // repeat it.
    if (!IsAnimationHidden()) outer->Play(path, std::string(clipName), {quitLoop, forceLoop, fadeInTime});
}

void PlayableController::PlayOuterAnimationClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop,
                                                float fadeInTime)
{
    if (!IsAnimationHidden()) outer->PlayNow(path, std::string(clipName), {quitLoop, forceLoop, fadeInTime});
}

void PlayableController::PlayOuterClips(const std::vector<std::string>& paths, const std::vector<std::string>& clips,
                                        bool isKeepLastLoop, float fadeInTime)
{
    // Tested before the hidden state, so empty lists are logged in either case.
    if (paths.empty() || clips.empty()) return GameLog::DevError("[PlayableController] PlayOuterClips: paths or clips is null.");
    if (!IsAnimationHidden()) outer->PlaySequence(paths, clips, isKeepLastLoop, fadeInTime);
}

void PlayableController::StopOuterClip(bool restoreInternal)
{
    // Not subject to the hidden state, so a clip that began earlier can still be ended.
    outer->Stop(restoreInternal);
}

void PlayableController::SetOuterClipFade(float fadeTime)
{
    outer->SetFadeOut(fadeTime);
}

bool PlayableController::outerClipPlaying() const
{
    // Stays true during a pause, unlike the test in `GetOuterAnimName`.
    return outer->isPlaying();
}

int PlayableController::GetOutClipStatus() const
{
    return outer->Status();
}

int PlayableController::GetOutClipFrame() const
{
    return outer->Frame();
}

double PlayableController::GetOutClipTime() const
{
    return outer->time();
}

int PlayableController::GetOutClipTotalFrame() const
{
    return outer->TotalFrames();
}

double PlayableController::GetOuterAnimSpeed() const
{
    // Gives 1 when nothing runs and also during a pause, so it can't tell either from normal
    // speed.
    return outer->speed();
}

std::string PlayableController::GetOuterAnimName() const
{
    // The player's name is that of the last request and is set before the clip plays, hence the
    // test.
    return outer->isRunning() ? outer->clipName() : "";
}

std::string PlayableController::getCurOuterAnimationClip() const
{
    return outer->clipName();
}

}
