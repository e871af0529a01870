/*
 * Draws filled radar charts as triangle fans around the origin. In both charts Refresh turns
 * values into stored corner points and marks the graphic for rebuilding, and BuildMesh later makes
 * the mesh from those points. One chart scales the positions of its children; the other computes
 * directions from the number of values and applies its radius only in BuildMesh, so a new radius
 * doesn't need the values again.
 */
#include "ui/widgets/radar_charts.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

static void AddFan(VertexStream& mesh, Vector3 centre, const std::vector<Vector3>& corners, float scale, Color color)
{
    UiVertex vertex;
    vertex.color = Color32(color);
    vertex.position = centre;
    mesh.AddVertex(vertex);
    for (const Vector3& corner : corners) {
        vertex.position = corner * scale;
        mesh.AddVertex(vertex);
    }
    const int count = static_cast<int>(corners.size());
    // Vertex 0 is the centre and the corners start at 1. The modulo closes the ring: four corners
    // give (0,1,2), (0,2,3), (0,3,4) and (0,4,1).
    for (int i = 1; i <= count; ++i) mesh.AddTriangle(0, i, i % count + 1);
}

void DimensionalMap::Refresh(const std::vector<float>& values)
{
    const std::span<Transform* const> markers = transform().children();
    // Thrown before the old corners are cleared, so a failed call leaves the chart as it was.
    // Surplus values are ignored.
    if (markers.size() > values.size())
        throw std::out_of_range(Format("{0} has {1} markers and got {2} values", name(), markers.size(), values.size()));
    vertices.clear();
    // A marker stands for the value 1: at (0, 100), a value of 0.5 puts the corner at (0, 50).
    for (size_t i = 0; i < markers.size(); ++i) vertices.push_back(markers[i]->localPosition() * values[i]);
    MarkAll();
}

void DimensionalMap::BuildMesh(VertexStream& mesh)
{
    AddFan(mesh, {}, vertices, 1, color());
}

void MultiDimensionalMap::InitConfig(float chartRadius, float labelRadius)
{
    // Negative radii become 0. The labels stay where they are until UpdateNameItemPosition is
    // called.
    radius = std::max(0.0f, chartRadius);
    nameRadius = std::max(0.0f, labelRadius);
    MarkAll();
}

Vector2 MultiDimensionalMap::Direction(size_t axis, size_t count) const
{
    // Sine for x and cosine for y make angle 0 point up and grow clockwise: axis 1 of 4 gets pi/2,
    // which is (1, 0). The half offset adds 1 to the doubled axis, turning it by pi/4 there.
    const float angle = static_cast<float>(2 * axis + halfOffset) * Mathx::Pi / static_cast<float>(count);
    return {std::sin(angle), std::cos(angle)};
}

void MultiDimensionalMap::Refresh(const std::vector<float>& values)
{
    vertices.clear();
    for (size_t i = 0; i < values.size(); ++i) vertices.push_back((Direction(i, values.size()) * values[i]).WithZ());
    MarkAll();
}

void MultiDimensionalMap::RemoveNameItem(RectTransform* label)
{
    const auto found = std::find(itemList.begin(), itemList.end(), Ref<RectTransform>(label));
    // Removes one entry only, so a label added twice stays in once. The others take up their new
    // angles with the next UpdateNameItemPosition.
    if (found != itemList.end()) itemList.erase(found);
}

void MultiDimensionalMap::UpdateNameItemPosition()
{
    for (size_t i = 0; i < itemList.size(); ++i) {
        // A label that is gone still counts in the size, so its place stays empty and the others
        // don't shift.
        if (!itemList[i]) continue;
        const Vector2 direction = Direction(i, itemList.size()), middle{0.5f, 0.5f};
        itemList[i]->SetLocalPosition((direction * nameRadius).WithZ());
        // Moves the pivot to the side facing the centre, so the label lies outside the circle: at
        // the top, (0, 1) gives the pivot (0.5, 0), its lower edge.
        itemList[i]->SetPivot(nameCenterPivot ? middle : middle - direction / 2);
    }
}

void MultiDimensionalMap::BuildMesh(VertexStream& mesh)
{
    // Fewer than three corners enclose no area, so nothing is drawn.
    if (vertices.size() >= 3) AddFan(mesh, {}, vertices, radius, color());
}

void DimensionalMap::Describe(TypeBuilder<DimensionalMap>& t)
{
    t.Name("Host.UI.DimensionalMap").Base<Graphic>();
    t.Method("Refresh", &DimensionalMap::Refresh);
}

void MultiDimensionalMap::Describe(TypeBuilder<MultiDimensionalMap>& t)
{
    t.Name("Host.UI.MultiDimensionalMap").Base<Graphic>();
    t.Saved("nameRadius", &MultiDimensionalMap::nameRadius);
    t.Saved<Access::None>("radius", &MultiDimensionalMap::radius);
    t.Saved<Access::None>("halfOffset", &MultiDimensionalMap::halfOffset);
    t.Saved<Access::None>("nameCenterPivot", &MultiDimensionalMap::nameCenterPivot);
    t.Saved<Access::None>("itemList", &MultiDimensionalMap::itemList);
    t.Method("InitConfig", &MultiDimensionalMap::InitConfig);
    t.Method("Refresh", &MultiDimensionalMap::Refresh);
    t.Method("AddNameItem", &MultiDimensionalMap::AddNameItem);
    t.Method("RemoveNameItem", &MultiDimensionalMap::RemoveNameItem);
    t.Method("UpdateNameItemPosition", &MultiDimensionalMap::UpdateNameItemPosition);
}

static const Registered<DimensionalMap, MultiDimensionalMap> registered;

}
