#include "ui/widgets/touch/polygon_hot_area.h"

#include "host/object/describe.h"
#include "host/physics/colliders_2d.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen
{

bool PolygonHotArea::IsHitAt(Vector2 screen, const Camera* camera)
{
    if (!polygon) polygon = gameObject().GetComponent<PolygonCollider2D>();
    return polygon && polygon->Contains(camera ? camera->ScreenToWorldPoint(screen.WithZ()).XY() : screen);
}

void PolygonHotArea::Describe(TypeBuilder<PolygonHotArea>& t)
{
    t.Name("Draxen.PolygonHotArea").Base<HotArea>();
}

static const Registered<PolygonHotArea> registered;

}
