/*
 * Moves a node after its owner, one frame per call of Follow. The ground plane and the height each
 * have an Axis that times how long the node has been too far away and, past the delay, switches to
 * pursuit until arrival. The horizontal axis goes first, because its running flag then decides
 * whether the height reacts to a jump and whether the node turns with the owner. PutAt drops both
 * pursuits and places the node directly.
 */
#include "character/model/attachments/follower.h"

#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

static Vector3 AtHeight(Vector3 point, float y)
{
    return {point.x, y, point.z};
}

static float FlatDistance(Vector3 a, Vector3 b)
{
    return AtHeight(a - b, 0).Length();
}

void Follower::Axis::Watch(bool isAway, double now, float delay)
{
    if (!isAway) {
        awayStartTime = 0;
        return;
    }
    // A start of 0 means not away, so the time is taken only on the first away frame. With a delay
    // of 0.4 and a start at 10.0, pursuit begins at the first call after 10.4.
    if (awayStartTime == 0) awayStartTime = now;
    running = now - awayStartTime > delay;
}

bool Follower::IsLost(const Transform& node, const Transform& owner) const
{
    return Vector3::Distance(node.position(), owner.position()) > maxDistance;
}

void Follower::PutAt(Transform& node, Vector3 position)
{
    horizontal = vertical = {};
    node.SetPosition(position);
}

void Follower::Follow(Transform& node, const Step& step)
{
    CheckHorizon(node, step);
    CheckVertical(node, step);
    CheckRotation(node, step);
}

void Follower::CheckHorizon(Transform& node, const Step& step)
{
    const Vector3 position = node.position(), ownerPos = step.owner.position();
    const Vector3 target = AtHeight(step.owner.TransformPoint(step.offset), position.y);
    if (step.maySnap && followDelay <= 0 && radius <= 0) return node.SetPosition(target);
    // The stored position is replaced even while the node waits, so ownerMoved doesn't add up over
    // the wait.
    const float ownerMoved = FlatDistance(ownerPos, std::exchange(lastOwnerPos, ownerPos));
    if (!horizontal.running)
        return horizontal.Watch(FlatDistance(ownerPos, position) > radius, step.horizontalClock, followDelay);

    const Vector3 way = target - position;
    const float distance = way.Length(), leastStep = step.leastSpeed * Time::deltaTime;
    // At a least speed of 1.5 and a frame of 0.02 s the least step is 0.03. An owner who moved 0.1
    // is matched with 0.1, but once the target is within the radius the node closes in at 0.03.
    // The cut to the distance below keeps it from passing the target.
    const float stride = ownerMoved < leastStep || distance < radius ? leastStep : ownerMoved;
    node.SetPosition(position + way.Normalized() * std::min(stride, distance));
    if (way != Vector3::Zero && (angularSpeed > 0 || !step.maySnap)) TurnTowards(node, Quaternion::LookRotation(way));
    if (FlatDistance(target, node.position()) < step.arrival) horizontal = {};
}

void Follower::CheckVertical(Transform& node, const Step& step)
{
    const Vector3 position = node.position();
    const float ownerY = step.owner.position().y, targetY = step.owner.TransformPoint(step.offset).y;
    if (step.maySnap && verticalFollowDelay <= 0 && verticalRadius <= 0) return node.SetPosition(AtHeight(position, targetY));
    const float ownerMoved = std::abs(ownerY - std::exchange(lastOwnerY, ownerY));
    if (!vertical.running) {
        // A jump on the spot neither starts nor advances the wait.
        if (step.isOwnerJumping && !horizontal.running) return;
        return vertical.Watch(std::abs(position.y - targetY) > verticalRadius, Time::time, verticalFollowDelay);
    }

    const float leastStep = ownerMoved < step.arrival ? step.leastVerticalSpeed * Time::deltaTime : 0;
    const float stride = std::max(ownerMoved, leastStep);
    const Vector3 way{0, targetY - position.y, 0};
    node.SetPosition(position + way.Normalized() * stride);
    if (std::abs(way.y) < step.arrival || stride > std::abs(way.y)) vertical = {};
}

void Follower::CheckRotation(Transform& node, const Step& step) const
{
    constexpr float SnapBeyond = 1, TurnBeyond = 5;  // degrees
    const float yawDifference = std::abs(step.owner.eulerAngles().y - node.eulerAngles().y);
    if (step.maySnap && angularSpeed < 0) {
        if (yawDifference > SnapBeyond) node.SetRotation(step.owner.rotation());
    } else if (!horizontal.running && yawDifference > TurnBeyond) {
        TurnTowards(node, step.owner.rotation());
    }
}

void Follower::TurnTowards(Transform& node, const Quaternion& rotation) const
{
    node.SetRotation(Quaternion::RotateTowards(node.rotation(), rotation, angularSpeed * Time::deltaTime));
}

}
