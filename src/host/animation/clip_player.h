#pragma once

#include "host/animation/animated_pose.h"
#include "host/scene/component.h"

namespace host
{

class AnimationClip;
class Renderer;

enum class QueueMode : int { CompleteOthers = 0, PlayNow = 2 };
enum class ClipCulling : int { AlwaysAnimate, BasedOnRenderers };  // the latter: all stands still while no camera sees them

/// How a clip of a `ClipPlayer` plays.
struct ClipState {
    std::string name;
    Ref<AnimationClip> clip;
    bool enabled = false;  // it plays
    float weight = 0;
    float speed = 1;  // negative ones play backwards
    double time = 0;  // seconds; goes on rising while it loops

    float length() const;
    float normalizedTime() const { return length() > 0 ? static_cast<float>(time / length()) : 0; }
    void SetNormalizedTime(float lengths) { time = lengths * length(); }

    static void Describe(TypeBuilder<ClipState>& t);

private:
    friend class ClipPlayer;
    void Stop()
    {
        enabled = false;
        time = 0;
        fade = 0;
    }

    float fade = 0;         // of the weight, by the second
    bool hasEnded = false;  // it shows its last pose in this frame
};

/// Plays clips by name on its object and all below it. While it is disabled they stand still.
class ClipPlayer : public Component
{
public:
    Ref<AnimationClip> defaultClip;
    bool playAutomatically = true;  // the default clip, whenever the object becomes active
    ClipCulling culling = ClipCulling::AlwaysAnimate;

    void AddClip(AnimationClip* clip, std::string_view name);  // in place of one that has the name
    void RemoveClip(std::string_view name);
    std::span<ClipState> states();  // as they were added
    ClipState* State(std::string_view name);

    /// From the state's present time, in place of all others. False when there is no such clip.
    bool Play();
    bool Play(std::string_view name);
    void CrossFade(std::string_view name, float seconds);
    void PlayQueued(std::string_view name, QueueMode mode);  // always from its beginning
    void Stop();                                             // all begin again next time, but the pose stays
    void PutBack() { pose.Bind(gameObject()); }              // what clips have changed, to what it was before
    void Sample();                                           // shows at once what the states say
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;

    static void UpdateAll();  // the enabled ones
    static void Describe(TypeBuilder<ClipPlayer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Progress(float deltaTime);
    bool Advance(ClipState& state, float deltaTime);
    bool IsHidden();

    std::vector<ClipState> states_;
    std::vector<std::string> queued;
    AnimatedPose pose;
    std::vector<Ref<Renderer>> renderers;
    inline static std::vector<ClipPlayer*> all;
};

}
