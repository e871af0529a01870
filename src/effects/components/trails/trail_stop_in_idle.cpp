/*
 * Samples the carrier's position every fifth frame and switches the emission of the trails
 * collected on enabling accordingly.
 */
#include "effects/components/trails/trail_stop_in_idle.h"

#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::Utility
{

void TrailStopInIdle::OnEnable()
{
    gameObject().Collect(trs);
}

void TrailStopInIdle::Update()
{
    if (Time::frameCount % 5 != 0 || trs.empty() || !posProvider) return;
    // This compares with the sample of five frames ago, so a stop or a start can take several
    // frames to show. Any difference counts as movement, however small.
    const bool hasMoved = posProvider->position() != cachedPos;
    cachedPos = posProvider->position();
    for (const Ref<TrailRenderer>& trail : trs) {
        if (trail) trail->emitting = hasMoved;
    }
}

void TrailStopInIdle::Describe(TypeBuilder<TrailStopInIdle>& t)
{
    t.Name("Draxen.Utility.TrailStopInIdle").Base<Component>();
    t.Saved("posProvider", &TrailStopInIdle::posProvider);
}

static const Registered<TrailStopInIdle> registered;

}
