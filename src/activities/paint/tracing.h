#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/object/data_asset.h"

namespace Draxen::Painter
{

/// A figure to be traced, in the units of the image's rectangle, from its centre.
class UIPainterCheckData : public DataAsset
{
public:
    int gridSize = 30;  // the side of a square around each point, and of the cells that count what else was painted
    std::vector<Vector2> checkPoints;

    static void Describe(TypeBuilder<UIPainterCheckData>& t);
};

/// How far a figure has been traced: which of its points the stamps have covered, and how much they have covered in all.
class Tracing
{
public:
    Tracing(const UIPainterCheckData& figure, Vector2Int rectSize);  // `gridSize` is above 0

    void Reset();
    void Cover(const Rect& stamp, Vector2Int rectSize);  // from the rectangle's top left
    float Progress(bool punishesStray) const;            // percent

private:
    std::vector<Vector2> figure, uncovered;
    int gridSize;
    int columns, rows;
    std::vector<bool> marked;  // by cell, from the bottom left
};

}
