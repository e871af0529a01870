/*
 * Follows the loading of map objects and places each one when its instance arrives.
 */
#include "activities/strategy/slg_grid.h"

#include "activities/strategy/slg_const.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Slg
{

// Clears the load id and, unless a new one is given, the instance id.
void SlgGrid::Enter(AsyncState state, int instId)
{
    asyncState = state;
    asyncId = instId;
    loadId = 0;
}

void SlgGrid::OnInstantiateDone(GameObject* instance)
{
    Enter(AsyncState::AS_DONE);
    obj = instance;
    if (instance) Place(instance->transform());
}

void SlgGrid::OnObjRebycle()
{
    Enter(AsyncState::AS_INIT);
    obj = nullptr;
}

void SlgGridItem::Place(Transform& object) const
{
    object.SetPositionAndRotation(position, rotation);
}

void SlgGridCampEffect::Place(Transform& object) const
{
    object.SetPosition(position);
    object.SetLocalScale(Vector3::One * SlgConst::MARKER_SCALE);
}

// Call this after changing the ends of the line. Before the object exists it does nothing, as
// loading places it anyway.
void SlgMoveLine::UpdateDirAndLength() const
{
    if (obj) Place(obj->transform());
}

void SlgMoveLine::Place(Transform& object) const
{
    // Height is ignored: from (0, 5, 0) to (3, 7, 4) the way is (3, 0, 4) and the z scale 5.
    const Vector3 way{toPos.x - fromPos.x, 0, toPos.z - fromPos.z};
    const float length = way.Length();
    object.SetPosition(fromPos);
    object.SetLocalScale({1, 1, length});
    // A line of no length has no direction, so the object keeps the one it had.
    if (length > 0) object.SetForward(way);
}

void SlgGizmo::Describe(TypeBuilder<SlgGizmo>& t)
{
    t.Name("Draxen.Slg.SlgGizmo").Base<Component>();
}

static const Registered<SlgGizmo> registered;

}
