#pragma once

#include "core/names.h"
#include "host/animation/timeline/timeline_asset.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

// Moves a transform along stored curves, each clip going on from where the one before it ended.
namespace Draxen::Dancer
{

/// The local position and rotation of a root over the time of a clip.
class RootMotion : public DataAsset
{
public:
    AnimationCurve localPositionX, localPositionY, localPositionZ;
    AnimationCurve localRotationX, localRotationY, localRotationZ, localRotationW;

    void SetValue(AnimationCurve positionX, AnimationCurve positionY, AnimationCurve positionZ, AnimationCurve rotationX,
                  AnimationCurve rotationY, AnimationCurve rotationZ, AnimationCurve rotationW);
    float length() const;  // the time of the latest key, at least 0

    struct Pose {
        Vector3 position;
        Quaternion rotation;
    };
    Pose At(float time) const;
    Pose End() const;  // the last key of each curve

    static void Describe(TypeBuilder<RootMotion>& t);

private:
    template <class F>
    Pose Read(F&& valueOf) const;
};

class RootMotionPlayableBehavior : public PlayableBehaviour
{
public:
    Ref<RootMotion> motion;
};

class RootMotionAsset : public ClipAsset
{
public:
    Ref<RootMotion> rootMotion;

    Playable CreatePlayable(PlayableGraph graph, GameObject& owner) override;
    double duration() override { return rootMotion ? rootMotion->length() : 0; }
    std::optional<ClipCaps> Caps() override { return ClipCaps{ClipCaps::Blending}; }

    static void Describe(TypeBuilder<RootMotionAsset>& t);
};

class RootMotionMixer : public PlayableBehaviour
{
public:
    static constexpr float ModelHeight = 0.5f;  // is added to the curves' height

    // Which parts of a clip's motion the next clip goes on from. Each clip always plays all of its curves.
    float OffsetScale = 1;
    bool OffsetX = true, OffsetY = true, OffsetZ = true, Rotation = true;

    static float FixRotation(float degrees);  // -180 to 180

    void OnGraphStart(Playable node) override;
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override;

private:
    /// Where one clip is put.
    struct Link {
        Ref<RootMotion> motion;
        Vector3 offsetPos;
        float baseRot = 0;    // the yaw that turns the clip's path
        float offsetRot = 0;  // added to the dancer's yaw
    };

    std::vector<Link> links;  // by input
    Vector3 DefaultPos;       // the pose written last, which holds where the clips leave weight over
    float DefaultRot = 0;
};

class RootMotionTrack : public TimelineTrack
{
public:
    float offsetScale = 1;
    bool offsetX = true, offsetY = true, offsetZ = true, rotation = true;

    Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) override;

    static void Describe(TypeBuilder<RootMotionTrack>& t);
};

}
