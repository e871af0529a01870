#pragma once

#include "host/animation/timeline/timeline_asset.h"
#include "host/maths/values.h"

namespace host
{

class Animator;

/// Holds other tracks together.
class GroupTrack : public TimelineTrack
{
public:
    bool hasOutput() const override { return false; }

    static void Describe(TypeBuilder<GroupTrack>& t);
};

/// Its bound object is active while one of the clips is.
class ActivationTrack : public TimelineTrack
{
public:
    Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) override;

    static void Describe(TypeBuilder<ActivationTrack>& t);
};

/// Plays animation clips on an animator. The animator's own object goes where the offsets of track and clip and the root
/// motion lead from its parent.
class AnimationTrack : public TimelineTrack
{
public:
    Vector3 offsetPosition;
    Quaternion offsetRotation;

    static Animator* AnimatorOf(const Ref<Object>& bound);  // one, or an object that carries one

    static void Describe(TypeBuilder<AnimationTrack>& t);
};

class AnimationClipAsset : public ClipAsset
{
public:
    Ref<AnimationClip> clip;
    Vector3 position;
    Quaternion rotation;

    Playable CreatePlayable(PlayableGraph graph, GameObject& owner) override;
    double duration() override;
    std::optional<ClipCaps> Caps() override { return ClipCaps{ClipCaps::ClipIn | ClipCaps::Speed | ClipCaps::Blending}; }

    static void Describe(TypeBuilder<AnimationClipAsset>& t);
};

/// A component whose time the timeline sets.
class TimeControl
{
public:
    virtual ~TimeControl() = default;
    virtual void OnControlStart() = 0;
    virtual void SetTime(double time) = 0;  // of the clip
    virtual void OnControlStop() = 0;
};

enum class PostPlayback : int { Active, Inactive, Revert };

// Nodes that a clip may put below its own. They begin and end with it.
Playable CreateActivation(PlayableGraph graph, GameObject* object, PostPlayback postPlayback);  // the last when the graph ends
Playable CreateTimeControl(PlayableGraph graph, Ref<TimeControl> control);

/// Shows a copy of a template. It is made at once and ends with the graph.
class TemplateInstance : public PlayableBehaviour
{
public:
    Ref<GameObject> instance;

    static Playable Create(PlayableGraph graph, GameObject& source, Transform* parent);  // `Behaviour<TemplateInstance>()`

    void OnShown(Playable node, bool shown) override;
    void OnDestroyed(Playable node) override;
};

}
