/*
 * Turns ray hits under the feet into a smoothed offset for each foot and one for the pelvis.
 * Initiate binds the root, the feet and the data, and must succeed before CommonUpdate does
 * anything. CommonUpdate processes the feet first, because the pelvis target comes from their
 * offsets. Feet and pelvis keep their own last times, so the smoothing follows the clock and not
 * the number of calls. A cast runs only while its flag is set, and then clears it.
 */
#include "character/animation/ik/grounding.h"

#include "core/game_log.h"
#include "host/physics/collision_scene.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <algorithm>

namespace Draxen::IK
{

static constexpr float CastDepth = 10;  // in steps
static constexpr float RootCastRadius = 0.1f;

void Grounding::Initiate(Transform* characterRoot, std::span<const Ref<Transform>> feet, FootIKData* data)
{
    if (!data) return;
    root = characterRoot;
    curData = data;
    isNeedUpdateRayCast = true;
    rootHit = {};
    // With the same number of feet the entries stay, so their smoothed offsets outlast a change of
    // bones.
    if (legs.size() != feet.size()) legs.assign(feet.size(), {});
    for (size_t i = 0; i < feet.size(); ++i) legs[i].Initiate(feet[i].Get());
    // Starting at the present clock, the pelvis eases in from here, whereas the feet take a long
    // first step.
    pelvis.lastTime = Time::time;

    std::string message;
    initiated = IsValid(message);
    if (!initiated) GameLog::Error(message);
}

bool Grounding::IsValid(std::string& errorMessage) const
{
    if (root && !legs.empty()) return true;
    errorMessage = root ? "Grounding has 0 legs. Can't initiate Grounding." : "Root transform is null. Can't initiate Grounding.";
    return false;
}

void Grounding::RequestFootCasts()
{
    for (Feet& leg : legs) leg.isNeedUpdateRayCast = true;
}

void Grounding::UpdateRayCast()
{
    if (!isNeedUpdateRayCast) return;
    const float step = maxStep();
    // The cast starts one step above the feet, so 11 steps of length reach 10 below them: with a
    // step of 0.5, from 0.5 above to 5 below.
    const float length = step * (CastDepth + 1);
    const Vector3 centre = FeetCentre();
    if (step <= 0) {
        rootHit = {};
        rootHit.point = centre - Vector3::Up * step * CastDepth;
        rootHit.distance = length;
        return;
    }
    const Ray ray{centre + Vector3::Up * step, Vector3::Down};
    const auto layers = static_cast<uint32_t>(raycastLayer.value);
    isRootHit = raycastType == RAYCAST_TYPE::SPHERE
                    ? CollisionScene::CastSphere(ray, RootCastRadius, rootHit, length, layers, TriggerRule::Ignore)
                    : CollisionScene::CastRay(ray, rootHit, length, layers, TriggerRule::Ignore);
    isNeedUpdateRayCast = false;
}

void Grounding::CommonUpdate()
{
    if (!initiated || !curData) return;
    UpdateRayCast();
    isAllLegOutRange = true;
    float highest = -Mathx::Infinity, lowest = Mathx::Infinity;
    for (Feet& leg : legs) {
        leg.Process(*this);
        highest = std::max(highest, leg.IKOffset);
        lowest = std::min(lowest, leg.IKOffset);
        if (!leg.isLegOutRange) isAllLegOutRange = false;
    }
    // Foot offsets count downward, so the pelvis follows the foot that must go lowest: 0.2 and
    // 0.05 give about -0.2, and the other leg bends. If both must rise, as with -0.1 and -0.3, it
    // goes up by about 0.1.
    pelvis.Process(*this, isAllLegOutRange ? 0 : -lowerPelvisWeight * highest - liftPelvisWeight * lowest);
}

bool Grounding::useRootRotation() const
{
    return root->up() != Vector3::Up;
}

Vector3 Grounding::up() const
{
    return useRootRotation() ? root->up() : Vector3::Up;
}

// Needs at least one leg, which IsValid has made sure of by the time CommonUpdate gets here.
Vector3 Grounding::FeetCentre() const
{
    Vector3 sum;
    for (const Feet& leg : legs) sum += leg.transform->position();
    return sum / static_cast<float>(legs.size());
}

float Grounding::GetVerticalOffset(Vector3 p1, Vector3 p2) const
{
    return useRootRotation() ? root->InverseTransformDirection(p1 - p2).y : p1.y - p2.y;
}

Vector3 Grounding::Flatten(Vector3 v) const
{
    return Vector3::ProjectOnPlane(v, up());
}

void Grounding::Feet::Initiate(Transform* foot)
{
    transform = foot;
    isNeedUpdateRayCast = true;
    IKPosition = lastPosition = transform->position();
    rotationOffset = Quaternion::Identity;
    lastTime = Time::deltaTime;  // not the clock: the first step is long, and reaches its targets at once
}

void Grounding::Feet::Process(const Grounding& grounding)
{
    const float step = grounding.maxStep();
    if (step <= 0) return;
    const float deltaTime = Time::time - std::exchange(lastTime, Time::time);
    // A second call in the same frame would divide by 0 below; the last result stands instead.
    if (deltaTime == 0) return;

    const FootIKData& data = *grounding.curData;
    const Vector3 up = grounding.up(), position = transform->position(), rootPosition = grounding.root->position();
    const Vector3 velocity = grounding.Flatten((position - lastPosition) / deltaTime);
    lastPosition = position;
    // Looks ahead along the foot's path: at 2 m/s and a prediction of 0.05 s the ray falls 0.1 m
    // in front.
    if (isNeedUpdateRayCast) Cast(grounding, position + velocity * grounding.prediction);

    // The animated height of the foot cancels out. With the root at 1.0, heightOffset 0.05, the
    // foot at 1.1 and the ground at 0.8, abovePlane is 0.15 and heightFromGround is 0.3 - 0.15 =
    // 0.15. The foot settles at 0.95, which keeps its lift of 0.1 plus the 0.05.
    const float abovePlane = grounding.GetVerticalOffset(position, rootPosition - up * data.heightOffset);
    heightFromGround = grounding.GetVerticalOffset(position, hit.point) - abovePlane;
    isLegOutRange = heightFromGround > step;

    // A foot may be lifted to one step above the root: with a step of 0.5 and a foot already 0.3
    // up, 0.2 is left. The limit is applied after the smoothing, so it holds at once.
    const float highestLift = Mathx::Clamp(step - grounding.GetVerticalOffset(position, rootPosition), 0, step);
    IKOffset = Mathx::Lerp(IKOffset, Mathx::Clamp(heightFromGround, -step, step), deltaTime * data.footSpeed);
    IKOffset = std::max(IKOffset, -highestLift);
    IKPosition = position - up * IKOffset;
    if (data.footRotationWeight > 0) RotateFoot(grounding, deltaTime);
}

void Grounding::Feet::Cast(const Grounding& grounding, Vector3 origin)
{
    const Vector3 step = grounding.up() * grounding.maxStep();
    // Starting three steps up finds ground above the foot too; the length of 10 steps then reaches
    // 7 below it.
    CollisionScene::CastRay(Ray{origin + step * 3, -grounding.up()}, hit, grounding.maxStep() * CastDepth,
                            static_cast<uint32_t>(grounding.raycastLayer.value), TriggerRule::Ignore);
    isNeedUpdateRayCast = false;
}

// Limits first, then smooths, then weights. On a slope of 30 degrees with a limit of 20 and a
// weight of 0.5, tilt settles at 20 and rotationOffset at 10. Storing the weighted result in tilt
// would apply the weight anew each frame.
void Grounding::Feet::RotateFoot(const Grounding& grounding, float deltaTime)
{
    const FootIKData& data = *grounding.curData;
    const Quaternion toHitNormal = Quaternion::FromTo(grounding.up(), hit.normal);
    const Quaternion target = data.maxFootRotationAngle > 0
                                  ? Quaternion::RotateTowards(Quaternion::Identity, toHitNormal, data.maxFootRotationAngle)
                                  : Quaternion::Identity;
    tilt = Quaternion::Slerp(tilt, target, deltaTime * data.footRotationSpeed);
    rotationOffset = Quaternion::Slerp(Quaternion::Identity, tilt, data.footRotationWeight);
}

void Grounding::Pelvis::Process(const Grounding& grounding, float targetOffset)
{
    const float deltaTime = Time::time - std::exchange(lastTime, Time::time);
    if (deltaTime <= 0) return;
    heightOffset = Mathx::Lerp(heightOffset, targetOffset, deltaTime * grounding.curData->pelvisSpeed);
    // Only the height is smoothed, so the vector follows at once when the up axis changes.
    IKOffset = grounding.up() * heightOffset;
}

}
