/*
 * Describes the two tags shared by the settings records, which those records take over through
 * Base<SetDetailQuality>() in their own Describe.
 */
#include "render/quality/set_detail_quality.h"

#include "host/object/describe.h"

namespace Draxen::Quality
{

void SetDetailQuality::Describe(TypeBuilder<SetDetailQuality>& t)
{
    t.Name("Draxen.Quality.SetDetailQuality");
    t.Field("detailType", &SetDetailQuality::detailType);
    t.Field("childDetailType", &SetDetailQuality::childDetailType);
}

static const Registered<SetDetailQuality> registered;

}
