// The tracks that move a whole character, and that keep its hair and cloth from swinging after a jump in time.

#include "cutscene/tracks/field_clip.h"
#include "host/physics/dynamic_bone.h"

namespace Draxen::StoryTelling
{

namespace
{

class DynamicBones
{
public:
    void Collect(const Ref<Transform>& root)
    {
        // A null root leaves the list as it was.
        if (root) root->gameObject().Collect(bones, true);  // he may come on later
    }
    void Reset() const
    {
        for (const auto& bone : bones) {
            if (bone) bone->RebuildParticles();
        }
    }

private:
    std::vector<Ref<DynamicBoneBuiltin>> bones;
};

}

// ---- A pose that the clip's parameter curves animate

class UpdateTransformBehaviour : public PlayableBehaviour
{
public:
    Vector3 position;
    Quaternion rotation;
    bool autoDirection = false;  // faces where it moves, in place of `rotation`
    bool horiMotion = false;     // then it stays upright
    Vector3 scale = Vector3::One;
    float allowMoveSpeed = 4, allowRotateSpeed = 24;  // distance and degrees over the whole clip; what is faster is a jump

    // What the mixer applies: the animated rotation, or the facing with `autoDirection`. The next
    // jump check also starts from it.
    Quaternion currentRotation;

    /// Returns whether the step to this fraction of the clip was a jump.
    bool Calculate(double fraction)
    {
        const double time = static_cast<float>(fraction), step = time - lastTime;
        // The check must come first, as it compares with the rotation and position of the last
        // step, which the lines below replace. `Facing` still needs the old position too.
        const bool isJump = CheckFlash(step);
        currentRotation = autoDirection ? Facing(step) : rotation;
        lastTime = time;
        lastPosition = position;
        return isJump;
    }

    static void Describe(TypeBuilder<UpdateTransformBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.UpdateTransformBehaviour").Base<PlayableBehaviour>();
        t.Saved("position", &UpdateTransformBehaviour::position);
        t.Saved("rotation", &UpdateTransformBehaviour::rotation);
        t.Saved("autoDirection", &UpdateTransformBehaviour::autoDirection);
        t.Saved("horiMotion", &UpdateTransformBehaviour::horiMotion);
        t.Saved("scale", &UpdateTransformBehaviour::scale);
        t.Saved("allowMoveSpeed", &UpdateTransformBehaviour::allowMoveSpeed);
        t.Saved("allowRotateSpeed", &UpdateTransformBehaviour::allowRotateSpeed);
    }

private:
    // At the default speeds a step of 0.01 allows a distance of 0.04 and a turn of 0.24 degrees;
    // more is a jump. A step back is negative, so with positive speeds it is always a jump, and so
    // is any movement at step 0.
    bool CheckFlash(double step) const
    {
        return step * allowMoveSpeed < Vector3::Distance(lastPosition, position) ||
               step * allowRotateSpeed < Quaternion::Angle(currentRotation.Normalized(), rotation.Normalized());
    }

    // Played backwards, the movement is turned round: from x = 5 to 4 with a negative step it
    // looks along +x, as it does forwards. Without movement there is no direction to look in, so
    // the current rotation stays. With `horiMotion` that includes going straight up or down.
    Quaternion Facing(double step) const
    {
        Vector3 moved = position - lastPosition;
        if (horiMotion) moved.y = 0;
        if (moved.Length() == 0) return currentRotation;
        return Quaternion::LookRotation((step < 0 ? -moved : moved).Normalized());
    }

    double lastTime = 0;
    Vector3 lastPosition;
};

class UpdateTransformMixBehaviour : public PlayableBehaviour
{
public:
    void Bind(const CutsceneTrack& owner, PlayableGraph) { track = &owner; }

    void OnPlay(Playable, const FrameData&) override
    {
        bones.Collect(target);
        // No progress is -1, so the next frame counts as a new time and a jump in it isn't missed.
        lastSampleTime = -1;
    }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        if (FollowBinding(target, *track, node.graph())) bones.Collect(target);
        if (!target) return;
        const UpdateTransformBehaviour *primary = nullptr, *secondary = nullptr;
        float primaryWeight = 1;
        double time = 0;
        bool isJump = false;
        for (const auto& input : Inputs<UpdateTransformBehaviour>(node)) {
            // Clips without weight aren't calculated and keep their last step. One that starts
            // again after ending at 1 therefore sees a step back, which counts as a jump.
            if (input.weight <= 0) continue;
            time = Progress(input.node);
            isJump = input.behaviour.Calculate(time);
            // A weight of 1 also stands for "no primary yet", so a clip at full weight gives way
            // to the next active one.
            if (primaryWeight == 1) {
                primary = &input.behaviour;
                primaryWeight = input.weight;
            } else {
                secondary = &input.behaviour;
            }
        }
        // At weights 0.7 and 0.3 the first clip is the primary one, and positions 10 and 0 give 7.
        // A lone clip is blended with itself, so it applies in full at any weight.
        if (primary) Place(secondary ? *secondary : *primary, *primary, primaryWeight);
        // Comes after `Place`, so that the bones are rebuilt in the new pose. The same progress as
        // in the last frame brings no reset. With two active clips, the later one's progress and
        // jump count.
        if (std::exchange(lastSampleTime, time) != time && isJump) bones.Reset();
    }

private:
    void Place(const UpdateTransformBehaviour& from, const UpdateTransformBehaviour& to, float weight) const
    {
        target->SetLocalPosition(Vector3::Lerp(from.position, to.position, weight));
        target->SetLocalRotation(Quaternion::Lerp(from.currentRotation, to.currentRotation, weight));
        target->SetLocalScale(Vector3::Lerp(from.scale, to.scale, weight));
    }

    Ref<const CutsceneTrack> track;
    Ref<Transform> target;
    DynamicBones bones;
    double lastSampleTime = -1;
};

using UpdateTransformClip = SimpleClip<"Draxen.StoryTelling.UpdateTransformClip", UpdateTransformBehaviour, Can::Blend>;
using UpdateTransformTrack = BindingTrack<"Draxen.StoryTelling.UpdateTransformTrack", UpdateTransformMixBehaviour>;

// ---- A reset at each clip's start

struct ResetDynamicBoneBehaviour : PlayableBehaviour {
    // Set by the mixer in `OnGraphStart`, which has to run before the clip first plays.
    Callback<void()> onPlay;

    void OnPlay(Playable, const FrameData&) override { onPlay(); }
};

class ResetDynamicBoneMixerBehaviour : public PlayableBehaviour
{
public:
    void Bind(const CutsceneTrack& owner, PlayableGraph ownGraph)
    {
        track = &owner;
        // Kept because `ResetAllDynamic` is called without a node to take the graph from.
        graph = ownGraph;
    }

    void OnGraphStart(Playable node) override
    {
        for (const auto& input : Inputs<ResetDynamicBoneBehaviour>(node))
            input.behaviour.onPlay = Call(this, &ResetDynamicBoneMixerBehaviour::ResetAllDynamic);
    }

private:
    void ResetAllDynamic()
    {
        if (FollowBinding(target, *track, graph)) bones.Collect(target);
        bones.Reset();
    }

    Ref<const CutsceneTrack> track;
    PlayableGraph graph;
    Ref<Transform> target;
    DynamicBones bones;
};

using ResetDynamicBoneClip = SimpleClip<"Draxen.Timeline.ResetDynamicBoneClip", ResetDynamicBoneBehaviour, Can::Nothing>;
using ResetDynamicBoneTrack = BindingTrack<"Draxen.Timeline.ResetDynamicBoneTrack", ResetDynamicBoneMixerBehaviour>;

static const Registered<UpdateTransformBehaviour, UpdateTransformClip, UpdateTransformTrack, ResetDynamicBoneClip,
                        ResetDynamicBoneTrack>
    registered;

}
