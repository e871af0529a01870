#pragma once

#include "character/animation/controller/parameter.h"
#include "character/animation/data/controller_constant.h"
#include "character/animation/manager/clip_ref_cache.h"
#include "character/animation/name_or_hash.h"
#include "host/animation/playable.h"
#include "host/object/event.h"

#include <cmath>
#include <map>
#include <set>

namespace Draxen::Quality
{
enum class QualityLevel : int;
}

namespace DZ::Animations
{

class OuterClipPlayer;
class StateMachine;

/// Plays a baked controller on one animator, with a state machine for each layer. `ControllerUtil` shows how one is set up;
/// `PlayableManager` evaluates it. Its owner takes it from the manager and then calls `DestroyAll`.
class PlayableController : public Shared
{
public:
    enum class OperationResult : int { Valid, StateNotFound, LayerIndexOutOfRange, NotInitialized };

    static constexpr int AnyLayer = -1;  // the first that has the state
    /// As a time offset: the state goes on if it plays already, and begins otherwise.
    static constexpr float KeepPlaying = -std::numeric_limits<float>::infinity();

    // ---- Graph and layers
    PlayableController(ControllerData constant, PlayableGraph playableGraph, Animator* anim,
                       const ReplaceClipInfo* replaceClipInfo = nullptr);
    ~PlayableController() override;

    void GenerateGraph();
    void UpdateGraph(float deltaTime, int frameCount);
    void DestroyAll();
    bool IsInitialized() const { return layerMixer.IsValid(); }

    bool enabled() const { return enabled_; }
    void SetEnabled(bool value);
    double speed() const { return speed_; }  // also while it is paused
    void SetSpeed(double value);
    void OnApplyAnimationQuality(Draxen::Quality::QualityLevel level);

    int GetLayerIndex(std::string_view layerName) const;  // -1 when absent
    bool ValidateLayerIndex(int index) const;
    float GetLayerWeight(int layerIndex) const;
    void SetLayerWeight(int layerIndex, float weight);  // from the next evaluation on; the first layer always counts in full

    // ---- Parameters. Reading one that isn't there gives 0 or false.
    float GetFloat(NameOrHash param) const;
    int GetInteger(NameOrHash param) const;
    bool GetBool(NameOrHash param) const;
    GetSetValueResult SetFloat(NameOrHash param, float value);
    GetSetValueResult SetInteger(NameOrHash param, int value);
    GetSetValueResult SetBool(NameOrHash param, bool value);
    GetSetValueResult SetTrigger(NameOrHash param) { return SetBool(param, true); }
    GetSetValueResult ResetTrigger(NameOrHash param) { return SetBool(param, false); }

    // ---- States. Requests take effect in the next evaluation; state 0 is the current one. These four log a failure.
    void Play(NameOrHash state, int layer, float normalizedTime);
    void PlayInFixedTime(NameOrHash state, int layer, float fixedTime);
    void CrossFade(NameOrHash state, float normalizedTransitionDuration, int layer, float normalizedTimeOffset = 0,
                   float normalizedTransitionTime = 0);
    void CrossFadeInFixedTime(NameOrHash state, float fixedTransitionDuration, int layer, float fixedTimeOffset = 0,
                              float normalizedTransitionTime = 0);
    OperationResult GotoState(int layer, int stateId, float normalizedTimeOffset, float normalizedTransitionDuration,
                              float normalizedTransitionTime);
    OperationResult GotoStateInFixedTime(int layer, int stateId, float fixedTimeOffset, float fixedTransitionDuration,
                                         float normalizedTransitionTime);
    void Reset();  // the first layer's state begins again, unless it is being left
    void OnReactie() { Reset(); }

    bool IsInTransition(int layerIndex) const;
    AnimatorStateInfo GetCurrentAnimatorStateInfo(int layerIndex) const;
    std::string_view GetGoalState(int layerIndex) const;  // where a transition or a request leads, else the current state
    std::string GetCurStateAnimationName(int layer) const;
    std::optional<std::string> GetClipNameByState(std::string_view stateName) const;

    // ---- Outer clips, pauses and jumps: see `OuterClipPlayer`
    void PlayOuterClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop, float fadeInTime);
    void PlayOuterAnimationClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop,
                                float fadeInTime);
    void PlayOuterClips(const std::vector<std::string>& paths, const std::vector<std::string>& clips, bool isKeepLastLoop,
                        float fadeInTime);
    void StopOuterClip(bool restoreInternal = true);
    void SetOuterClipFade(float fadeTime);
    void JumpOuterCipFrame(int frameCount);
    void JumpOuterClipTime(float normalizedTime);
    void Pause();
    void Resume();
    void ResumeAndJump();  // the first layer's clip goes on as if it had never paused

    bool outerClipPlaying() const;
    int GetOutClipStatus() const;  // -1 none, 0 not started, 1 playing, 2 finished
    int GetOutClipFrame() const;   // 1 while none plays
    double GetOutClipTime() const;
    int GetOutClipTotalFrame() const;
    double GetOuterAnimSpeed() const;
    std::string GetOuterAnimName() const;          // empty unless it is running
    std::string getCurOuterAnimationClip() const;  // also while it loads or is paused

    // ---- Clips are loaded when a state needs them
    void PreloadClips(bool isMainPlayer);  // before `GenerateGraph`
    bool InnerClipInited() const { return innerClipInited; }
    bool ClipInitedOrTimeOut() const;

    /// Throws `std::invalid_argument` for what the constructor and `ResetReplaceInfo` would refuse.
    static void CheckReplaceInfo(const ReplaceClipInfo* replaceInfo) { BuildReplaceClip(replaceInfo); }
    void ResetReplaceInfo(const ReplaceClipInfo* replaceInfo, bool noReset, bool loadAll, bool noResetBake);
    void ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip);  // ends all others
    bool HasReplaceInfo() const { return !replaceClipDict.empty(); }
    void OnStartTimelineAnimation();
    void OnStopTimelineAnimation();

    const ControllerData ctrlConstant;
    const Ref<Animator> animator;
    PlayableGraph playableGraph;
    Playable layerMixer;
    Event<> OnChangeClipCallBack;  // a state got a clip, or an outer clip began or ended

    bool isMainPlayer = false;  // evaluated in every frame, whatever the load
    bool isPlayer = false;      // outer clips get no foot IK
    bool clipInited = false;    // a clip of any kind has been set up
    int lastUpdateFrame = 0;
    double lastUpdateTime = -INFINITY;  // game time

private:
    friend class BlendTreeWorkspace;
    friend class OuterClipPlayer;
    friend class StateMachine;

    using Replacements = std::map<std::string, ClipSource, std::less<>>;  // by state name

    struct ClipSlot {
        Ref<AnimationClip> clip;
        bool isUpToDate = false;  // also after a failed load
    };
    struct LoadInfo {
        ClipSource source;
        bool isReplaceClip;
    };

    // Graph
    static bool IsAnimationHidden();
    void ClearPlayable();
    void SetLayerAutoWeight();
    StateMachine* Layer(int index) const;  // null for an invalid index

    // Parameters
    GetSetValueResult FindParameter(int paramId, size_t& index) const;
    template <class T>
    T GetValue(int paramId, T Parameter::* slot) const;
    template <class T>
    GetSetValueResult SetValue(int paramId, T Parameter::* slot, T value);
    void ResetTriggerConditions(const StateTransitionConst& transition);

    // States
    OperationResult GotoStateInternal(int layer, int stateId, float timeOffset, float duration, float transitionTime,
                                      bool isFixedTime);
    OperationResult ValidateGoToState(int& layer, int stateId) const;
    void ReportOperationResult(OperationResult result, NameOrHash state, int layer) const;
    std::span<const StateConstant> BaseStates() const;

    // Clips
    bool HasClip(uint32_t index, std::string_view stateName, int layerIndex, Ref<AnimationClip>& clip);
    LoadInfo GetAnimationLoadInfo(uint32_t index, std::string_view stateName) const;
    float ClipLength(uint32_t index) const;
    void SetClipLoad(uint32_t index, const Ref<AnimationClip>& clip, std::string_view name);
    void LoadClipNow(uint32_t index, const ClipSource& source);
    void ReleaseClip(const Ref<AnimationClip>& clip);
    void EmptySlot(uint32_t index);

    // Replacements and baked bindings
    static Replacements BuildReplaceClip(const ReplaceClipInfo* replaceInfo);
    void Replace(Replacements replacements);
    void ForceLoadReplaceClips();
    void ProcessClearReplaceReset(int frameCount);
    void InitBakedBindings(bool hasReplacements);
    void UseBakedBindings(bool use);
    bool ReplacementsAllowBindings() const { return !HasReplaceInfo() || inNoResetBakeReplace; }

    std::vector<Held<StateMachine>> stateMachines;
    std::vector<float> layerWeights;
    std::vector<Parameter> parameters;  // in the record's order
    std::vector<Parameter*> consumedTriggers;
    const Held<OuterClipPlayer> outer;
    bool enabled_ = true;

    std::vector<ClipSlot> animationClips;  // one for each clip of the record
    Draxen::Manager::ClipRefDict clipRefDict;
    const double ctorTime;  // of the server
    bool innerClipInited = false;
    bool syncLoadFirst = false;  // the next missing clip is loaded at once
    bool lowQuality = false;

    Replacements replaceClipDict;
    std::set<uint32_t> replaceClipClearSet;  // the slots that were emptied for them
    int clearReplaceResetFrame = 0;          // `Reset` follows this frame; 0 for never

    Ref<AnimationSetBindings> bakedData;  // they fit only the record's own clips
    bool inNoResetBakeReplace = false;
    bool playingTimeline = false;

    double speed_ = 1;  // a pause doesn't change it
};

}
