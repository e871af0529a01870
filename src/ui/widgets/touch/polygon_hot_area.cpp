/*
 * Narrows the hits of a touch area to a polygon, tested in world space.
 */
#include "ui/widgets/touch/polygon_hot_area.h"

#include "host/object/describe.h"
#include "host/physics/colliders_2d.h"
#include "host/scene/game_object.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

bool PolygonHotArea::IsHitAt(Vector2 screen, const Camera* camera)
{
    // Looked up on the first test and then kept; without a collider, nothing is hit.
    if (!polygon) polygon = gameObject().GetComponent<PolygonCollider2D>();
    Vector3 point;
    // `ScreenToWorld` must succeed first, as it fills `point`.
    return polygon && RectMath::ScreenToWorld(rectTransform(), screen, camera, point) && polygon->Contains(point.XY());
}

void PolygonHotArea::Describe(TypeBuilder<PolygonHotArea>& t)
{
    t.Name("Draxen.PolygonHotArea").Base<HotArea>();
}

static const Registered<PolygonHotArea> registered;

}
