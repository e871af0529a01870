/*
 * Supplies the nodes behind the timeline's tracks and clips: scripts that switch objects on and
 * off, drive a time control or hold a copy of a template, and the node that plays an animation
 * clip. The factories hand a behaviour to `CreateScript`, and from then on it acts through the
 * graph's callbacks. Activation nodes share one table of counts for each object, across all
 * graphs, so an object is restored only when the last node that started on it is destroyed.
 */
#include "host/animation/timeline/timeline_tracks.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

#include <unordered_map>

namespace host
{

namespace
{

struct ActivationMixer : PlayableBehaviour {
    void ProcessFrame(Playable node, const FrameData&, Object* bound) override
    {
        // Anything bound that is not a game object, or nothing at all, leaves the frame without
        // effect.
        auto* object = dynamic_cast<GameObject*>(bound);
        bool isActive = false;
        // One input with a weight of 0.2 is enough to keep the object active. With no inputs, or
        // all at 0, it is switched off.
        for (int i = 0; i < node.inputCount(); ++i) isActive |= node.InputWeight(i) > 0;
        if (object) object->SetActive(isActive);
    }
};

/// Several clips may show one object, also in other timelines. It is active while any of them plays.
struct Activation : PlayableBehaviour {
    Ref<GameObject> object;
    PostPlayback after = PostPlayback::Active;
    bool isStarted = false, isShown = false;

    // Counts for one object: `graphClips` is the number of started nodes that refer to it, `shown`
    // the number of those now showing.
    struct Showing {
        int graphClips = 0, shown = 0;
        bool wasActive = false;  // before the first of them
    };
    // Allocated and never destroyed, so that nodes which end while statics are being torn down
    // still find the table.
    inline static auto& showings = *new std::unordered_map<Ref<GameObject>, Showing>;

    void OnGraphStart(Playable) override
    {
        if (!object || std::exchange(isStarted, true)) return;
        Showing& showing = showings[object];
        // Only the first node records the state, and before the call below changes it. A second
        // would record what the first has already done.
        if (showing.graphClips++ == 0) showing.wasActive = object->activeSelf();
        object->SetActive(showing.shown > 0);  // until the clip begins
    }
    void OnShown(Playable, bool shown) override
    {
        // Only a change counts. With two clips showing, hiding one takes the count from 2 to 1 and
        // the object stays active.
        if (!object || std::exchange(isShown, shown) == shown) return;
        object->SetActive((showings[object].shown += shown ? 1 : -1) > 0);
    }
    void OnDestroyed(Playable) override
    {
        if (!isStarted) return;  // it has changed nothing
        Showing& showing = showings[object];
        // A node destroyed while it shows takes its own share out of the count, 1 or 0.
        showing.shown -= isShown;
        bool isActive = showing.shown > 0;
        if (--showing.graphClips == 0) {
            // The last node to go decides by its own `after`; those before it only follow the
            // count.
            isActive = after == PostPlayback::Active || (after == PostPlayback::Revert && showing.wasActive);
            // `showing` refers into the table and is gone after this, so the result is already in
            // a local. The next start records the object's state afresh.
            showings.erase(object);
        }
        if (object) object->SetActive(isActive);
    }
};

struct ControlledTime : PlayableBehaviour {
    Ref<TimeControl> control;

    void OnPlay(Playable, const FrameData&) override
    {
        if (control) control->OnControlStart();
    }
    void PrepareFrame(Playable node, const FrameData&) override
    {
        if (control) control->SetTime(node.time());
    }
    void OnPause(Playable, const FrameData&) override
    {
        if (control) control->OnControlStop();
    }
};

}

Playable ActivationTrack::CreateMixer(PlayableGraph graph, GameObject&, int inputs)
{
    return CreateScript(graph, ActivationMixer(), inputs);
}

Animator* AnimationTrack::AnimatorOf(const Ref<Object>& bound)
{
    // An animator is a component too. Testing for it first returns this very one, not whichever
    // `GetComponent` finds on its object.
    if (const auto animator = bound.As<Animator>()) return animator.Get();
    if (const auto component = bound.As<Component>()) return component->gameObject().GetComponent<Animator>().Get();
    const auto object = bound.As<GameObject>();
    return object ? object->GetComponent<Animator>().Get() : nullptr;
}

Playable AnimationClipAsset::CreatePlayable(PlayableGraph graph, GameObject&)
{
    return CreateClip(graph, clip.Get());
}

double AnimationClipAsset::duration()
{
    return clip ? clip->length() : ClipAsset::duration();
}

Playable CreateActivation(PlayableGraph graph, GameObject* object, PostPlayback postPlayback)
{
    Activation prototype;
    prototype.object = object;
    prototype.after = postPlayback;
    return CreateScript(graph, prototype);
}

Playable CreateTimeControl(PlayableGraph graph, Ref<TimeControl> control)
{
    ControlledTime prototype;
    prototype.control = control;
    return CreateScript(graph, prototype);
}

Playable TemplateInstance::Create(PlayableGraph graph, GameObject& source, Transform* parent)
{
    const Playable node = CreateScript(graph, TemplateInstance());
    // The copy is made for the behaviour that lives in the node, so it is read back from there.
    // Without one, nothing is instantiated.
    if (auto* made = node.Behaviour<TemplateInstance>()) {
        made->instance = Instantiate(&source, parent, false);
        // Hidden until `OnShown` reports that the clip shows.
        made->instance->SetActive(false);
    }
    return node;
}

void TemplateInstance::OnShown(Playable, bool shown)
{
    if (instance) instance->SetActive(shown);
}

void TemplateInstance::OnDestroyed(Playable)
{
    // The copy belongs to this behaviour from `Create` on, and this is where it is given up.
    DestroyLater(instance.Get());
}

void GroupTrack::Describe(TypeBuilder<GroupTrack>& t)
{
    t.Name("Host.GroupTrack").Base<TimelineTrack>();
}

void ActivationTrack::Describe(TypeBuilder<ActivationTrack>& t)
{
    t.Name("Host.ActivationTrack").Base<TimelineTrack>();
}

void AnimationTrack::Describe(TypeBuilder<AnimationTrack>& t)
{
    t.Name("Host.AnimationTrack").Base<TimelineTrack>();
    t.Saved("offsetPosition", &AnimationTrack::offsetPosition);
    t.Saved("offsetRotation", &AnimationTrack::offsetRotation);
}

void AnimationClipAsset::Describe(TypeBuilder<AnimationClipAsset>& t)
{
    t.Name("Host.AnimationClipAsset").Base<ClipAsset>();
    t.Saved("clip", &AnimationClipAsset::clip);
    t.Saved("position", &AnimationClipAsset::position);
    t.Saved("rotation", &AnimationClipAsset::rotation);
}

static const Registered<GroupTrack, ActivationTrack, AnimationTrack, AnimationClipAsset> registered;

}
