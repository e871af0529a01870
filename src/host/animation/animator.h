#pragma once

#include "host/animation/animated_pose.h"
#include "host/scene/component.h"

namespace host
{

class AnimationClip;
class AnimatorController;
class ControllerMachine;
class Renderer;
class StateBehaviour;

enum class AnimatorCulling : int { AlwaysAnimate, CullUpdateTransforms, CullCompletely, NeverCull };
enum class SkipFrameMode : int { NotSkip, SkipUpdateTransforms, SkipCompletely, ForceNotSkip };

/// What a baked set of animations was worked out for. Nothing here needs it: poses come out the same.
class AnimationSetBindings : public Named
{
public:
    static void Describe(TypeBuilder<AnimationSetBindings>& t);
};

/// What a state of a controller plays at the moment.
struct PlayingState {
    int32_t nameHash = 0;
    float normalizedTime = 0;  // never wrapped
    float length = 0;          // seconds
    bool loop = false;
};

struct ClipInfo {
    Ref<AnimationClip> clip;
    float weight = 0;
};

/// Shows the poses of graphs on its object and all below it, and of its controller where it has one.
class Animator : public Component
{
public:
    float speed = 1;  // of the controller
    bool applyRootMotion = false;
    AnimatorCulling culling = AnimatorCulling::AlwaysAnimate;
    SkipFrameMode skipFrame = SkipFrameMode::SkipUpdateTransforms;  // whether `AnimatorLod` counts for it

    // kept for those who ask
    bool skipInterpolation = false;
    Ref<AnimationSetBindings> bakedBindings;

    bool IsInitialized() const { return isInitialized; }
    /// Clips find their objects when they are first shown; those that came since then only after this.
    void Rebind();
    void Advance(float deltaTime);  // its controller and all graphs that lead to it
    Vector3 bodyPosition() const;
    Quaternion bodyRotation() const;

    bool IsCulled() const;  // hidden, in a mode where that matters
    /// Those below it count from each binding on, others and later ones once they are added.
    void AddCullingRenderer(Renderer* renderer);
    bool WillAnimate() const;  // it gets a new pose in this frame, once something has shown one on it

    // each for an object and all below it
    void ExcludeFromBinding(Transform* root);      // from the next binding on
    void SetWriteMode(Transform* root, int bits);  // `AnimatedPose::WriteMode`, from `ApplyWriteModes` on
    void ApplyWriteModes();
    void ClearExclusionsAndWriteModes();

    // The controller. Without one nothing happens, with an unknown name nothing but a warning.
    Ref<AnimatorController> controller() const;
    void SetController(AnimatorController* controller);
    void SetBool(int32_t parameter, bool value);
    void SetFloat(int32_t parameter, float value);
    void SetInteger(int32_t parameter, int value);
    void SetTrigger(int32_t parameter);
    void ResetTrigger(int32_t parameter);
    bool GetBool(int32_t parameter) const;
    float GetFloat(int32_t parameter) const;
    int LayerCount() const;
    int LayerIndex(std::string_view name) const;  // -1 when unknown
    float LayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);
    /// State 0 is the current one, layer -1 the first that has the state. Without a time it goes on, or begins.
    void Play(int32_t state, int layer = -1, float normalizedTime = -Mathx::Infinity);
    void PlayInFixedTime(int32_t state, int layer = -1, float seconds = -Mathx::Infinity);
    void CrossFade(int32_t state, float normalizedDuration, int layer = -1, float normalizedOffset = -Mathx::Infinity);
    PlayingState CurrentState(int layer) const;
    void CurrentClips(int layer, std::vector<ClipInfo>& clips) const;
    template <class T>
    std::vector<Ref<T>> Behaviours() const;

    int SkipRate() const;  // how many poses it leaves out after each one

    // for graphs
    bool ShowsPoses() const { return IsActiveAndEnabled() && !IsCulled(); }
    bool SkipsFrame() const;  // it goes without a pose in this one
    AnimatedPose& BoundPose();
    void Release(uint32_t writer) { pose.Release(writer); }
    void UpdateController(float deltaTime);

    static void Describe(TypeBuilder<Animator>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    std::span<const Ref<StateBehaviour>> AllBehaviours() const;

    AnimatedPose pose;
    std::vector<Ref<Transform>> excluded;
    std::vector<AnimatedPose::WriteMode> wantedModes, appliedModes;
    std::vector<Ref<Renderer>> cullingRenderers;
    std::shared_ptr<ControllerMachine> machine;  // kept while it runs: its states may replace it
    bool isInitialized = false;
};

template <class T>
std::vector<Ref<T>> Animator::Behaviours() const
{
    std::vector<Ref<T>> found;
    for (const Ref<StateBehaviour>& behaviour : AllBehaviours()) {
        if (const Ref<T> t = behaviour.template As<T>()) found.push_back(t);
    }
    return found;
}

}
