/*
 * Measures how well stamps cover a figure made of points. `Cover` drops the points a stamp reaches
 * from one list and marks the grid cells it touches in another, and `Progress` weighs the two.
 * `Reset` fills the list again and clears the cells.
 */
#include "activities/paint/tracing.h"

#include "host/object/describe.h"

namespace Draxen::Painter
{

Tracing::Tracing(const UIPainterCheckData& data, Vector2Int rectSize)
    : figure(data.checkPoints), gridSize(data.gridSize), columns(std::max(0, rectSize.x) / gridSize + 1),
      rows(std::max(0, rectSize.y) / gridSize + 1)
{
    Reset();
}

void Tracing::Reset()
{
    uncovered = figure;
    marked.assign(static_cast<size_t>(columns) * static_cast<size_t>(rows), false);
}

void Tracing::Cover(const Rect& stamp, Vector2Int rectSize)
{
    const auto side = static_cast<float>(gridSize), height = static_cast<float>(rectSize.y);
    const Vector2 centre{static_cast<float>(rectSize.x / 2), static_cast<float>(rectSize.y / 2)};
    // The stamp counts y downwards from the top left, the points count it upwards from the centre,
    // so y is flipped. At a height of 600 the point 0, 0 gets a square of side 30 from 285 to 315.
    std::erase_if(uncovered, [&](Vector2 point) {
        return stamp.Overlaps({point.x + centre.x - side / 2, height - (point.y + centre.y) - side / 2, side, side});
    });

    const auto cellAt = [this](float place) { return Mathx::ToInt(place) / gridSize; };
    // The grid keeps the size it got in the constructor while `rectSize` may have changed since,
    // so `columns - 1` holds the index within `marked`.
    const int lastColumn = std::min({cellAt(stamp.xMax()), rectSize.x / gridSize, columns - 1});
    const int lastRow = std::min({cellAt(height - stamp.y), rectSize.y / gridSize, rows - 1});
    for (int row = std::max(0, cellAt(height - stamp.y - stamp.height)); row <= lastRow; ++row) {
        for (int column = std::max(0, cellAt(stamp.x)); column <= lastColumn; ++column)
            marked[static_cast<size_t>(column + row * columns)] = true;
    }
}

float Tracing::Progress(bool punishesStray) const
{
    constexpr float strayCost = 0.3f;  // points, for each cell beyond their number
    if (figure.empty()) return 100;
    const auto covered = static_cast<float>(figure.size() - uncovered.size());
    // With 10 points, 8 of them covered and 12 cells marked, 4 cells are stray and cost 1.2
    // points, which leaves 68 percent.
    const auto stray = static_cast<float>(std::count(marked.begin(), marked.end(), true)) - covered;
    return std::max(0.0f, covered - (punishesStray ? strayCost * stray : 0)) * 100 / static_cast<float>(figure.size());
}

void UIPainterCheckData::Describe(TypeBuilder<UIPainterCheckData>& t)
{
    t.Name("Draxen.Painter.UIPainterCheckData").Base<DataAsset>();
    t.Saved("gridSize", &UIPainterCheckData::gridSize);
    t.Saved("checkPoints", &UIPainterCheckData::checkPoints);
}

static const Registered<UIPainterCheckData> registered;

}
