/*
 * Registers the component and its two switches, both with Access::None, under the names of the
 * members; no drawing happens here.
 */
#include "tools/profiling/draw_raycast_run_time.h"

#include "host/object/describe.h"

namespace Draxen
{

void DrawRaycastRunTime::Describe(TypeBuilder<DrawRaycastRunTime>& t)
{
    t.Name("DrawRaycastRunTime").Base<Component>();
    t.Field<Access::None>("IsHide", &DrawRaycastRunTime::IsHide);
    t.Field<Access::None>("IsLarge", &DrawRaycastRunTime::IsLarge);
}

static const Registered<DrawRaycastRunTime> registered;

}
