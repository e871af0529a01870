/*
 * Finds where the camera may stand when something lies between its wanted position and the target.
 * In Freedom it takes the wanted position, or eases back out to it; in Paste it keeps to the
 * obstacle's distance; in Cross it glides in to that distance. `Calculate` stores the frame's
 * input, lets the current state set `output` and name the next one, and hands a change to `Enter`.
 * `distance`, `output` and `lastCollisionTime` carry over from frame to frame, so the order of
 * these steps matters.
 */
#include "camera/view/camera_obstacle_avoidance_solver.h"

#include "camera/camera_math.h"
#include "camera/view/raycast_util.h"
#include "host/physics/collision_scene.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

static constexpr float ObstacleTolerance = 0.0001f;

void CameraObstacleAvoidanceSolver::SetRecoverParam(const AnimationCurve& curve, float speed)
{
    recoverCurve = curve;
    recoverSpeed = speed;
}

void CameraObstacleAvoidanceSolver::SetVisibleCheckParam(Collider* playerCollider, int checkBoxPointCount)
{
    collider = playerCollider;
    SetcheckBoxSingleLinePointCount(checkBoxPointCount);
}

void CameraObstacleAvoidanceSolver::SetcheckBoxSingleLinePointCount(int checkBoxPointCount)
{
    // The outline is built once and kept until `Reset`, so a later count or collider size doesn't
    // reach it before then. A count of zero gives no points, and `Visible` is then false.
    checkBoxSingleLinePointCount = std::min(checkBoxPointCount, MaxPointsPerEdge);
}

void CameraObstacleAvoidanceSolver::Reset()
{
    state = State::Freedom;
    lastCollisionTime = 0;
    block = recover = checkBoxReady = false;
}

Vector3 CameraObstacleAvoidanceSolver::Calculate(const COAEnvonment& env, float deltaTime)
{
    // While blocked, the last output stands and the new input isn't even stored.
    if (block) return output;
    frame = env;
    freeDistance = (env.position - env.target).Length();
    direction = (env.position - env.target).Normalized();
    lastOutput = output;

    const State next = state == State::Freedom ? UpdateFreedom(deltaTime)
                       : state == State::Paste ? UpdatePaste(deltaTime)
                                               : UpdateCross(deltaTime);
    if (next != state) Enter(next, deltaTime);
    return output;
}

// A state may take its first step here, but changes no further in the same frame.
void CameraObstacleAvoidanceSolver::Enter(State next, float deltaTime)
{
    state = next;
    switch (next) {
        case State::Freedom:
            // Recovery starts only if the camera was held nearer than it may now be. Held at 2
            // with 5 free, a speed of 3 and a step of 0.1 s bring it to 2.3 when slow recovery is
            // on.
            recover = !frame.isViolenceModel && freeDistance - distance > ObstacleTolerance;
            if (!frame.isViolenceModel) UpdateFreedom(deltaTime);
            break;
        case State::Paste:
            // Measured from the output because `UpdateFreedom` places the camera at the obstacle
            // without storing that distance.
            distance = Vector3::Distance(output, frame.target);
            outSpeed = frame.pasteOutSpeed;
            break;
        case State::Cross:
            // `UpdateFreedom` left the output alone on its way here, so the glide begins where the
            // camera last stood.
            distance = Vector3::Distance(output, frame.target);
            GlideAcross(deltaTime);
            break;
    }
}

CameraObstacleAvoidanceSolver::State CameraObstacleAvoidanceSolver::UpdateFreedom(float deltaTime)
{
    // Once the distance has caught up, `recover` stays off until Freedom is entered again. This
    // also keeps the step below from being negative when the free distance shrinks.
    recover = recover && freeDistance - distance >= ObstacleTolerance;
    const bool isRecovering = frame.coaSlowRecover && recover;
    if (isRecovering) distance += std::min(freeDistance - distance, RecoverSpeed() * deltaTime);
    const Vector3 wanted = isRecovering ? At(distance) : frame.position;

    const std::optional<float> obstacle = CastObstacle(isRecovering ? distance : freeDistance);
    const Vector3 wayBack = lastOutput - frame.position;
    RayHit hit;
    const bool isWayClear = !obstacle || !RaycastUtil::Raycast(lastOutput, wayBack, hit, wayBack.Length(), frame.layer);
    // An obstacle alone doesn't pull the camera in: the wanted position still stands if the way
    // counts as clear and some part of the player is visible from it.
    if (!obstacle || (isWayClear && Visible(wanted))) {
        output = wanted;
        return State::Freedom;
    }

    lastCollisionTime = Time::time;
    const float room = std::max(wayBack.Length(), frame.cameraRadius);
    // Gliding needs open space around the wanted position, as far as the last output and at least
    // the camera's radius: 0.5 away with a radius of 0.2 asks for 0.5. Otherwise the camera goes
    // to the obstacle at once.
    if (frame.enableSmoothCross && isWayClear &&
        !CollisionScene::TouchesSphere(frame.position, room, static_cast<uint32_t>(frame.layer))) {
        crossTargetDistance = *obstacle;
        return State::Cross;
    }
    output = At(*obstacle);
    return State::Paste;
}

CameraObstacleAvoidanceSolver::State CameraObstacleAvoidanceSolver::UpdatePaste(float deltaTime)
{
    const std::optional<float> obstacle = CastObstacle(freeDistance);
    if (obstacle) {
        lastCollisionTime = Time::time;
        const bool movesOutSlowly = !frame.isViolenceModel && *obstacle - distance >= ObstacleTolerance;
        // Inwards is immediate, outwards is gradual. From 2, an obstacle at 5 with a speed of 4
        // and a step of 0.1 s gives 2.4, but one at 1.5 gives 1.5. With no obstacle the distance
        // is kept, for Freedom to recover from.
        distance = movesOutSlowly ? std::min(distance + outSpeed * deltaTime, *obstacle) : *obstacle;
    }
    output = At(distance);
    return obstacle ? State::Paste : State::Freedom;
}

CameraObstacleAvoidanceSolver::State CameraObstacleAvoidanceSolver::UpdateCross(float deltaTime)
{
    if (const std::optional<float> obstacle = CastObstacle(freeDistance)) {
        lastCollisionTime = Time::time;
        // The goal only ever comes nearer during a glide; an obstacle that recedes or vanishes
        // doesn't move it back.
        crossTargetDistance = std::min(crossTargetDistance, *obstacle);
    }
    return GlideAcross(deltaTime);
}

CameraObstacleAvoidanceSolver::State CameraObstacleAvoidanceSolver::GlideAcross(float deltaTime)
{
    const bool isBehind = distance - crossTargetDistance > ObstacleTolerance;
    // From 4 towards 3, at a speed of 5 and steps of 0.1 s, the distance goes 3.5, then 3, which
    // ends in Paste. A camera already nearer than the goal is set to it at once.
    distance = isBehind ? std::max(distance - frame.crossObstacleSpeed * deltaTime, crossTargetDistance) : crossTargetDistance;
    output = At(distance);
    return distance - crossTargetDistance < ObstacleTolerance ? State::Paste : State::Cross;
}

float CameraObstacleAvoidanceSolver::RecoverSpeed() const
{
    // Without keys in the curve the plain speed applies, and the multiplier is left out. The curve
    // is read by the time since the last collision, which Paste renews while it meets an obstacle.
    if (recoverCurve.length() == 0) return recoverSpeed;
    return frame.adjustRecoverSpeedMulti * EvaluateUpToEnd(recoverCurve, Time::time - lastCollisionTime);
}

std::optional<float> CameraObstacleAvoidanceSolver::CastObstacle(float length) const
{
    RayHit hit;
    // A length of zero means that camera and target coincide, which leaves no direction to cast
    // in.
    if (length <= 0 || !RaycastUtil::SphereCast(frame.target, frame.cameraRadius, direction, hit, length, frame.layer)) return {};
    return hit.distance;
}

bool CameraObstacleAvoidanceSolver::Visible(Vector3 position)
{
    if (!collider) return false;
    // A collider too small for an outline leaves `checkBoxReady` false, so the build is tried
    // again at the next call.
    if (!checkBoxReady) PreprocessingCheckBox();
    if (!checkBoxReady || !frame.enableMultiCheck || CollisionScene::TouchesSphere(position, frame.cameraRadius)) return false;

    const Vector3 feet = collider->transform().position();
    // Only the turn about the vertical is used, which keeps the outline upright when the view
    // tilts.
    const Quaternion facing = Quaternion::AngleAxis(frame.rotate.EulerAngles().y, Vector3::Up);
    return std::ranges::any_of(points, [&](Vector3 point) {
        const Vector3 from = feet + facing * point, sight = position - from;
        RayHit hit;
        // One free line is enough. The ray runs on by the camera's radius, so something just
        // behind the position blocks it too.
        return !RaycastUtil::Raycast(from, sight, hit, sight.Length() + frame.cameraRadius, frame.layer);
    });
}

// The outline is a diamond inside the player's collider. A collider that is too small gets none.
void CameraObstacleAvoidanceSolver::PreprocessingCheckBox()
{
    const Vector3 extents = collider->bounds().extents;
    // Extents are half sizes and heights count from the feet. Extents of 0.5 and 1 with a radius
    // of 0.2 give a side of 0.4, a waist at 0.9, a top at 1.8 and a bottom at 0.4.
    const float side = extents.x - 0.1f, waist = extents.y - 0.1f, bottom = frame.cameraRadius + 0.2f;
    if (bottom > waist) return;

    const Vector3 corners[] = {{-side, waist, 0}, {0, 2 * waist, 0}, {side, waist, 0}, {0, bottom, 0}};
    const auto count = static_cast<float>(checkBoxSingleLinePointCount);
    points.clear();
    for (int edge = 0; edge < 4; ++edge) {
        // Starting at 1 gives each edge its end corner but not its first, so no corner comes
        // twice: a count of 2 makes eight points.
        for (int i = 1; i <= checkBoxSingleLinePointCount; ++i)
            points.push_back(Vector3::Lerp(corners[edge], corners[(edge + 1) % 4], static_cast<float>(i) / count));
    }
    checkBoxReady = true;
}

}
