#pragma once

#include "core/names.h"
#include "ui/widgets/touch/hot_area.h"

namespace Draxen
{

/// Takes touches only inside the polygon collider of its object.
class PolygonHotArea : public HotArea
{
public:
    bool IsHitAt(Vector2 screen, const Camera* camera) override;

    static void Describe(TypeBuilder<PolygonHotArea>& t);

private:
    Ref<PolygonCollider2D> polygon;
};

}
