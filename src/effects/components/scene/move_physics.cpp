/*
 * Simulates hanging objects in world space, apart from their transforms. OnEnable takes a snapshot
 * of each object's position and resting rotation into `swings`, which shares its indexes with
 * `targetobjs`. While the root moves, Update lets each object lag behind its target. Once the root
 * stands still, a spring swings it, and a growing pull brings it to rest. Objects added after
 * enabling have no swing and are left alone until the next OnEnable.
 */
#include "effects/components/scene/move_physics.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace Draxen
{

void MovePhysics::Clear()
{
    mainRoot = nullptr;
    targetobjs.clear();
    hangingPointList.clear();
    offsetList.clear();
}

void MovePhysics::OnEnable()
{
    if (!mainRoot) return;
    mainRootLastPos = mainRoot->transform().position();
    stopTimer = 0;
    swings.clear();
    for (size_t i = 0; i < targetobjs.size(); ++i) {
        // An empty entry still gets a swing, measured on the root, so that the indexes of both
        // lists keep matching.
        const Transform& node = (targetobjs[i] ? targetobjs[i] : mainRoot)->transform();
        // Measured from the hanging place, not from where the object is now, and in the object's
        // own space, because the turn is applied on the right of its local rotation.
        const Vector3 toRoot = node.InverseTransformDirection(mainRootLastPos - TargetOf(i));
        swings.push_back({node.position(), {}, node.localRotation() * Quaternion::FromTo(direct, toRoot)});
    }
}

Vector3 MovePhysics::TargetOf(size_t index) const
{
    const Transform& root = mainRoot->transform();
    const Transform& base = index < hangingPointList.size() && hangingPointList[index] ? *hangingPointList[index] : root;
    // Without an offset of its own, an object sits as many units up as its index: the third gets
    // {0, 2, 0}.
    const Vector3 offset = index < offsetList.size() ? offsetList[index] : Vector3{0, static_cast<float>(index), 0};
    return base.position() + root.rotation() * offset;
}

static Vector3 Blend(Vector3 from, Vector3 to, float across, float up)
{
    return {Mathx::Lerp(from.x, to.x, across), Mathx::Lerp(from.y, to.y, up), Mathx::Lerp(from.z, to.z, across)};
}

void MovePhysics::Update()
{
    if (!mainRoot) return;
    const Vector3 mainRootPos = mainRoot->transform().position();
    const Vector3 way = mainRootPos - std::exchange(mainRootLastPos, mainRootPos);
    const bool isMoving = way.Length() > 0.001f, isElsewhere = way.Length() > 10;  // metres: nobody runs as far in a frame
    // With `fps` at 60, a second adds 15 / 60 = 0.25 steps, so a `dampingTime` of 5 lasts about 20
    // seconds. An `fps` of 0 stops the simulation's clock instead of dividing by zero.
    const float step = fps > 0 ? Time::deltaTime * 15 / fps : 0;
    stopTimer = isMoving ? 0 : stopTimer + step;

    // Clear() empties `targetobjs` but not `swings`, so both sizes limit the loop.
    for (size_t i = 0; i < std::min(swings.size(), targetobjs.size()); ++i) {
        auto& [position, velocity, atRest] = swings[i];
        Vector3 target = TargetOf(i);
        // After a jump the object is carried the whole way along, or it would trail across the
        // gap.
        if (isElsewhere) position += way;
        if (isMoving) {
            target.z = mainRootPos.z;
            const float lag = static_cast<float>(i) * step;
            // The lag is the share of the old position that is kept. Index 0 keeps nothing and
            // sticks to its target; at a step of 0.005, index 2 keeps 2 * 2 * 0.005 = 2% across.
            position = Blend(target, position, inertia * lag, heightInertia * lag);
        } else {
            position += velocity * (reboundVelocity * step);
            velocity += (target - position) * (reboundAcc * step);
            // The pull grows with the time since the stop and reaches the target at about the
            // damping time. The 0.001 avoids a division by zero.
            position = Blend(position, target, stopTimer / (dampingTime + 0.001f), stopTimer / (heigthDumpingTime + 0.001f));
        }
    }
    // A second pass, so that every TargetOf above read the hanging points before this frame moved
    // any object.
    for (size_t i = 0; i < std::min(swings.size(), targetobjs.size()); ++i) {
        if (!targetobjs[i]) continue;
        Transform& node = targetobjs[i]->transform();
        node.SetPosition(swings[i].position);
        node.SetLocalRotation(swings[i].atRest);  // or each turn of the root would twist it a little more
        AxisLookAt(node, mainRootPos, direct);
    }
}

// Turns the transform along the shortest arc until `directionAxis`, given in its own space, points
// at `lookPos`. The turn is multiplied from the left because its axis is in world space. If the
// two directions are parallel or opposite there is no axis, and the rotation stays.
void MovePhysics::AxisLookAt(Transform& tr_self, Vector3 lookPos, Vector3 directionAxis)
{
    const Vector3 pointing = tr_self.rotation() * directionAxis, wanted = lookPos - tr_self.position();
    const Vector3 axis = Vector3::Cross(pointing, wanted).Normalized();
    if (axis != Vector3::Zero)
        tr_self.SetRotation(Quaternion::AngleAxis(Vector3::Angle(wanted, pointing), axis) * tr_self.rotation());
}

void MovePhysics::Describe(TypeBuilder<MovePhysics>& t)
{
    t.Name("MovePhysics").Base<Component>();
    t.Saved("mainRoot", &MovePhysics::mainRoot);
    t.Saved("targetobjs", &MovePhysics::targetobjs);
    t.Saved("hangingPointList", &MovePhysics::hangingPointList);
    t.Saved("offsetList", &MovePhysics::offsetList);
    t.Saved("inertia", &MovePhysics::inertia);
    t.Saved("reboundVelocity", &MovePhysics::reboundVelocity);
    t.Saved("reboundAcc", &MovePhysics::reboundAcc);
    t.Saved("dampingTime", &MovePhysics::dampingTime);
    t.Saved("fps", &MovePhysics::fps);
    t.Saved("direct", &MovePhysics::direct);
    t.Saved("heigthDumpingTime", &MovePhysics::heigthDumpingTime);
    t.Saved("heightInertia", &MovePhysics::heightInertia);
}

static const Registered<MovePhysics> registered;

}
