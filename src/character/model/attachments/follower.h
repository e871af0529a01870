#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::Game
{

/// Lets a node trail its owner. On the ground plane and in height it waits until the owner has been away for a while, then
/// keeps pace with him until it has arrived.
class Follower
{
public:
    /// What its user decides for one frame.
    struct Step {
        const Transform& owner;
        Vector3 offset;          // of the target, in the owner's frame
        double horizontalClock;  // seconds
        float leastSpeed, leastVerticalSpeed;
        float arrival;        // the distance at which it has arrived
        bool maySnap;         // radius and delay 0 then pin an axis, and a negative `angularSpeed` the rotation
        bool isOwnerJumping;  // no reason to rise
    };

    float radius = 1.5f, followDelay = 0.4f, minSpeed = 1.5f;
    float verticalRadius = 0.05f, verticalFollowDelay = 0.2f, verticalMinSpeed = 1.5f;
    float angularSpeed = 180;  // degrees a second
    float maxDistance = 10;    // beyond it the node belongs at its target at once

    bool IsLost(const Transform& node, const Transform& owner) const;
    void PutAt(Transform& node, Vector3 position);  // and stops following
    void StartRunning() { horizontal.running = true; }
    void Follow(Transform& node, const Step& step);

private:
    struct Axis {
        bool running = false;
        double awayStartTime = 0;  // 0: the owner is near

        void Watch(bool isAway, double now, float delay);
    };

    void CheckHorizon(Transform& node, const Step& step);
    void CheckVertical(Transform& node, const Step& step);
    void CheckRotation(Transform& node, const Step& step) const;
    void TurnTowards(Transform& node, const Quaternion& rotation) const;

    Axis horizontal, vertical;
    Vector3 lastOwnerPos;
    float lastOwnerY = 0;
};

}
