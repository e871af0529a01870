/*
 * Keeps a camera behind a look point and aimed at a target, with the solver's result damped into
 * the pose. The look point comes from a node, read anew each tick, or from a fixed position. Both
 * overloads only store the request, so the pose first changes at the next tick.
 */
#include "camera/virtual/framing/s_look_through_camera.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void SLookThroughCamera::SLookThrough(Transform* lookTransform, Vector3 targetPos, float height, float composition)
{
    this->lookTransform = lookTransform;
    this->targetPos = targetPos;
    this->height = height;
    this->composition = composition;
}

void SLookThroughCamera::SLookThrough(Vector3 lookPos, Vector3 targetPos, float height, float composition)
{
    this->lookPos = lookPos;
    // The null node picks the other overload and drops an earlier node, which would otherwise
    // overwrite `lookPos` at the next tick.
    SLookThrough(nullptr, targetPos, height, composition);
}

void SLookThroughCamera::ForceTick()
{
    const Ref<Transform> node = lookTransform.Find();
    if (!node && lookTransform.FindOwner()) return;  // his new body is loading
    // Once node and owner are both gone, the last position stays in use.
    if (node) lookPos = node->position();
    const CameraLens lens = syncCertainLens();
    // With an `offset` of 0.5 and a `height` of 1.5, the point rises by 0.5 and the solver gets a
    // height of 2.
    damping.Step(pose, CameraSolverUtility::SLookThrough(lookPos + Vector3::Up * offset, targetPos, offset + height, composition,
                                                         fov != 0 ? fov : lens.fov, lens.aspect));
}

void SLookThroughCamera::Describe(TypeBuilder<SLookThroughCamera>& t)
{
    using Self = SLookThroughCamera;
    t.Name("Draxen.Game.SLookThroughCamera").Base<SolverCamera>();
    t.Constructor<>();
    t.Field("offset", &Self::offset);
    t.Field("height", &Self::height);
    t.Field("composition", &Self::composition);
    t.Field("fov", &Self::fov);
    t.Method("SLookThrough", Overload<void(Transform*, Vector3, float, float)>(&Self::SLookThrough));
    t.Method("SLookThrough", Overload<void(Vector3, Vector3, float, float)>(&Self::SLookThrough));
    t.Method("Damping", &Self::Damping);
    t.Method("Tick", &Self::Tick);
    t.Method("ForceTick", &Self::ForceTick);
}

static const Registered<SLookThroughCamera> registered;

}
