/*
 * Plays clips of stored root motion on a transform so that they join up. `RootMotionTrack` makes
 * the mixer and hands it the track's settings, and each `RootMotionAsset` makes a node that merely
 * carries its curves. When the graph starts, the mixer walks its inputs in order and works out
 * where each clip must be put to go on from the end of the one before. On each frame it samples
 * the weighted clips, moves them by those links, blends them, and writes the result to the bound
 * transform. The last pose is kept between frames to fill in missing weight.
 */
#include "activities/dance/root_motion_track.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"

namespace Draxen::Dancer
{

void RootMotion::SetValue(AnimationCurve positionX, AnimationCurve positionY, AnimationCurve positionZ, AnimationCurve rotationX,
                          AnimationCurve rotationY, AnimationCurve rotationZ, AnimationCurve rotationW)
{
    localPositionX = std::move(positionX);
    localPositionY = std::move(positionY);
    localPositionZ = std::move(positionZ);
    localRotationX = std::move(rotationX);
    localRotationY = std::move(rotationY);
    localRotationZ = std::move(rotationZ);
    localRotationW = std::move(rotationW);
}

template <class F>
RootMotion::Pose RootMotion::Read(F&& valueOf) const
{
    // The four curves are interpolated apart from each other, so between keys their values needn't
    // form a unit quaternion; hence the normalising.
    const Quaternion rotation{valueOf(localRotationX), valueOf(localRotationY), valueOf(localRotationZ), valueOf(localRotationW)};
    return {{valueOf(localPositionX), valueOf(localPositionY), valueOf(localPositionZ)}, rotation.Normalized()};
}

RootMotion::Pose RootMotion::At(float time) const
{
    return Read([time](const AnimationCurve& curve) { return curve.Evaluate(time); });
}

RootMotion::Pose RootMotion::End() const
{
    // An empty curve counts as 0, and curves may end at different times, as each gives its own
    // last key.
    return Read([](const AnimationCurve& curve) { return curve.keys().empty() ? 0 : curve.keys().back().value; });
}

float RootMotion::length() const
{
    float latest = 0;
    for (const AnimationCurve* curve : {&localPositionX, &localPositionY, &localPositionZ, &localRotationX, &localRotationY,
                                        &localRotationZ, &localRotationW}) {
        if (!curve->keys().empty()) latest = std::max(latest, curve->keys().back().time);
    }
    return latest;
}

Playable RootMotionAsset::CreatePlayable(PlayableGraph graph, GameObject&)
{
    const auto behaviour = Make<RootMotionPlayableBehavior>();
    // The behaviour does no work itself; `RootMotionMixer` finds the motion through it.
    behaviour->motion = rootMotion;
    return CreateBehaviour(graph, behaviour, 0);
}

float RootMotionMixer::FixRotation(float degrees)
{
    // `fmod` keeps the sign and leaves a value between -360 and 360, so one turn at most is left
    // to correct: 270 becomes -90, and -340 becomes 20.
    const float rest = std::fmod(degrees, 360.0f);
    return rest > 180 ? rest - 360 : rest < -180 ? rest + 360 : rest;
}

void RootMotionMixer::OnGraphStart(Playable node)
{
    // An axis that is switched off counts as 0 at both ends of a clip, so it adds nothing to the
    // chain.
    const auto placeOf = [this](const RootMotion::Pose& pose) {
        return Vector3{OffsetX ? pose.position.x : 0, OffsetY ? pose.position.y : 0, OffsetZ ? pose.position.z : 0};
    };
    const auto yawOf = [this](const RootMotion::Pose& pose) { return Rotation ? pose.rotation.EulerAngles().y : 0; };

    links.assign(static_cast<size_t>(node.inputCount()), {});
    Vector3 reached;
    float yaw = 0;
    for (int i = 0; i < node.inputCount(); ++i) {
        const auto* const clip = node.Input(i).Behaviour<RootMotionPlayableBehavior>();
        // An input without motion keeps its empty link, which `ProcessFrame` skips, and the next
        // clip goes on from the one before the gap.
        if (!clip || !clip->motion) continue;
        const RootMotion::Pose start = clip->motion->At(0), end = clip->motion->End();
        const Quaternion turn = Quaternion::Euler(0, yaw, 0);
        // Taking away the clip's own start makes it begin where the last one ended. If that was at
        // z = 2 without a turn, a clip running from z = 1 to 4 gets the offset 1 at scale 1 and
        // plays from 2 to 5. For yaw, a clip from 30 to 50 after an end at 90 gets `offsetRot` 60
        // and ends at 110, while its path is turned by the full 90.
        const Link link{clip->motion, reached - OffsetScale * (turn * placeOf(start)), yaw, yaw - yawOf(start)};
        links[static_cast<size_t>(i)] = link;
        reached = link.offsetPos + turn * placeOf(end);
        yaw = yawOf(end) + link.offsetRot;
    }
}

void RootMotionMixer::ProcessFrame(Playable node, const FrameData&, Object* bound)
{
    auto* const root = dynamic_cast<Transform*>(bound);
    if (!root) return;

    Vector3 position, angles;
    float rest = 1;
    for (int i = 0; i < std::ssize(links); ++i) {
        const Link& link = links[static_cast<size_t>(i)];
        const float weight = node.InputWeight(i);
        if (weight == 0 || !link.motion) continue;
        const RootMotion::Pose pose = link.motion->At(static_cast<float>(node.Input(i).time()));
        const Vector3 own = pose.rotation.EulerAngles();
        // After a last yaw of 170, a clip's -170 is read as 190, a step of 20 degrees and not one
        // of 340 the other way round. The stored yaw may therefore pass 180.
        const float yaw = DefaultRot + FixRotation(own.y + link.offsetRot - DefaultRot);  // the nearest to the last one
        position += weight * (Quaternion::Euler(0, link.baseRot, 0) * pose.position + link.offsetPos);
        angles += weight * Vector3{FixRotation(own.x), yaw, FixRotation(own.z)};
        rest -= weight;
    }
    // Weight that no clip takes goes to the last pose: with 0.25 in total, three quarters of it
    // stay. Without clips the position and yaw hold, while pitch and roll go to 0.
    DefaultPos = position + rest * DefaultPos;
    DefaultRot = angles.y + rest * DefaultRot;
    // `ModelHeight` is added on writing and kept out of `DefaultPos`; otherwise held frames would
    // add it again and again.
    root->SetLocalPosition(DefaultPos + Vector3::Up * ModelHeight);
    root->SetLocalEulerAngles({angles.x, DefaultRot, angles.z});
}

Playable RootMotionTrack::CreateMixer(PlayableGraph graph, GameObject&, int inputs)
{
    const auto mixer = Make<RootMotionMixer>();
    // The settings are copied, so later changes to the track don't reach this mixer.
    mixer->OffsetScale = offsetScale;
    mixer->OffsetX = offsetX;
    mixer->OffsetY = offsetY;
    mixer->OffsetZ = offsetZ;
    mixer->Rotation = rotation;
    return CreateBehaviour(graph, mixer, inputs);
}

void RootMotion::Describe(TypeBuilder<RootMotion>& t)
{
    t.Name("Draxen.Dancer.RootMotion").Base<DataAsset>();
    t.Saved("m_LocalPosition_x", &RootMotion::localPositionX);
    t.Saved("m_LocalPosition_y", &RootMotion::localPositionY);
    t.Saved("m_LocalPosition_z", &RootMotion::localPositionZ);
    t.Saved("m_LocalRotation_x", &RootMotion::localRotationX);
    t.Saved("m_LocalRotation_y", &RootMotion::localRotationY);
    t.Saved("m_LocalRotation_z", &RootMotion::localRotationZ);
    t.Saved("m_LocalRotation_w", &RootMotion::localRotationW);
}

void RootMotionAsset::Describe(TypeBuilder<RootMotionAsset>& t)
{
    t.Name("Draxen.Dancer.RootMotionAsset").Base<ClipAsset>();
    t.Saved("m_RootMotion", &RootMotionAsset::rootMotion);
}

void RootMotionTrack::Describe(TypeBuilder<RootMotionTrack>& t)
{
    t.Name("Draxen.Dancer.RootMotionTrack").Base<TimelineTrack>();
    t.Saved("m_OffsetScale", &RootMotionTrack::offsetScale);
    t.Saved("m_OffsetX", &RootMotionTrack::offsetX);
    t.Saved("m_OffsetY", &RootMotionTrack::offsetY);
    t.Saved("m_OffsetZ", &RootMotionTrack::offsetZ);
    t.Saved("m_Rotation", &RootMotionTrack::rotation);
}

// The mixer and the clip behaviour aren't registered, as they are made in code and hold no saved
// values.
static const Registered<RootMotion, RootMotionAsset, RootMotionTrack> registered;

}
