#pragma once

#include "core/names.h"
#include "host/ui/graphic.h"

namespace Draxen
{

/// A filled radar chart whose axes end at its children.
class DimensionalMap : public Graphic
{
public:
    void Refresh(const std::vector<float>& values);  // one for each child; throws where they don't fit
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<DimensionalMap>& t);

private:
    std::vector<Vector3> vertices;
};

/// A filled radar chart with evenly spread axes, clockwise from the top, and labels around it.
class MultiDimensionalMap : public Graphic
{
public:
    float radius = 0, nameRadius = 0;
    bool halfOffset = false;  // all axes are turned by half a sector
    bool nameCenterPivot = false;

    void InitConfig(float chartRadius, float labelRadius);
    void Refresh(const std::vector<float>& values);
    void AddNameItem(RectTransform* label) { itemList.emplace_back(label); }
    void RemoveNameItem(RectTransform* label);
    void UpdateNameItemPosition();
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<MultiDimensionalMap>& t);

private:
    Vector2 Direction(size_t axis, size_t count) const;

    std::vector<Vector3> vertices;  // for a radius of 1
    std::vector<Ref<RectTransform>> itemList;
};

}
