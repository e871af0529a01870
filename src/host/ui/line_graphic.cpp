#include "host/ui/line_graphic.h"

#include "host/object/describe.h"
#include "host/ui/vertex_stream.h"

namespace host
{

void LineGraphic::SetPoints(std::vector<Vector2> points)
{
    points_ = std::move(points);
    MarkVertices();
}

void LineGraphic::SetThickness(float thickness)
{
    if (std::exchange(thickness_, thickness) != thickness) MarkVertices();
}

void LineGraphic::BuildMesh(VertexStream& mesh)
{
    const Color32 tint(color());
    for (size_t i = 1; i < points_.size(); ++i) {
        const Vector2 from = points_[i - 1], to = points_[i], along = (to - from).Normalized() * (thickness_ / 2);
        const Vector2 aside{-along.y, along.x};
        mesh.AddVertex(from - aside, tint, {0, 0});
        mesh.AddVertex(from + aside, tint, {0, 1});
        mesh.AddVertex(to + aside, tint, {1, 1});
        mesh.AddVertex(to - aside, tint, {1, 0});
        mesh.AddQuadTriangles();
    }
}

void LineGraphic::Describe(TypeBuilder<LineGraphic>& t)
{
    t.Name("Host.UI.LineGraphic").Base<Graphic>();
    t.SavedProperty("Points", &LineGraphic::points_, &LineGraphic::points, &LineGraphic::SetPoints);
    t.SavedProperty("LineThickness", &LineGraphic::thickness_, &LineGraphic::thickness, &LineGraphic::SetThickness);
}

static const Registered<LineGraphic> registered;

}
