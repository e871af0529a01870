#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <deque>

namespace Draxen::Utility
{

/// Draws a glowing line by moving its object through a queue of points, with a trail that never fades. Once the queue has run
/// out it is finished for good, and glows brighter.
class PolylineRender : public Component
{
public:
    enum class PointType : int { START, END, MID };  // the way to a `START` is not drawn
    struct PolyPoint {
        Vector3 pos;
        PointType type = PointType::START;
    };

    void UpdateProperties();

    std::deque<PolyPoint> points;
    float speed = 50, width = 0.2f, intensity = 1;
    Color color = Color::White;
    Ref<Material> mat;  // its own, like the authored one if there is one
    bool isFinished = false;

    static void Describe(TypeBuilder<PolylineRender>& t);

protected:
    void Awake() override;
    void Update() override;

private:
    Ref<TrailRenderer> trailRenderer;
};

}
