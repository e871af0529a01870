#pragma once

#include "host/ui/graphic.h"

namespace host
{

/// A line through points, in units around the pivot.
class LineGraphic : public Graphic
{
public:
    const std::vector<Vector2>& points() const { return points_; }
    void SetPoints(std::vector<Vector2> points);
    float thickness() const { return thickness_; }
    void SetThickness(float thickness);

    void BuildMesh(VertexStream& mesh) override;
    static void Describe(TypeBuilder<LineGraphic>& t);

private:
    std::vector<Vector2> points_;
    float thickness_ = 2;
};

}
