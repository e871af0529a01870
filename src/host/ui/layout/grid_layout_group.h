/*
 * Holds the settings of a grid and sends changes through the inherited Set(), which asks for a new
 * layout only when a value differs. Measure() and Arrange() fill in the steps of the base class.
 * The constraint count and start axis are stored as given and brought into range on reading, so
 * calculations must use the getters.
 */
#pragma once

#include "host/ui/layout/layout_group.h"

namespace host
{

enum class GridConstraint : int { Flexible, FixedColumnCount, FixedRowCount };
// The order matters: Arrange() takes the two bits of the value as right and lower.
enum class GridCorner : int { UpperLeft, UpperRight, LowerLeft, LowerRight };

/// Cells of one size.
class GridLayoutGroup : public LayoutGroup
{
public:
    Vector2 cellSize() const { return cellSize_; }
    void SetCellSize(Vector2 size) { Set(cellSize_, size); }
    Vector2 spacing() const { return spacing_; }
    void SetSpacing(Vector2 spacing) { Set(spacing_, spacing); }
    GridConstraint constraint() const { return constraint_; }
    void SetConstraint(GridConstraint constraint) { Set(constraint_, constraint); }
    int constraintCount() const { return constraintCount_ < 1 ? 1 : constraintCount_; }  // content may bring any number
    void SetConstraintCount(int count) { Set(constraintCount_, count); }
    GridCorner startCorner() const { return startCorner_; }
    void SetStartCorner(GridCorner corner) { Set(startCorner_, corner); }
    // Any number but 0 counts as 1, so the result can serve as an axis index.
    int startAxis() const { return startAxis_ != 0; }  // 0: rows are filled first
    void SetStartAxis(int axis) { Set(startAxis_, axis); }

    static void Describe(TypeBuilder<GridLayoutGroup>& t);

protected:
    SizeHint Measure(int axis) override;
    void Arrange(int axis) override;

private:
    int CellsAlong(int axis) const;

    Vector2 cellSize_{100, 100}, spacing_;
    GridConstraint constraint_ = GridConstraint::Flexible;
    int constraintCount_ = 2, startAxis_ = 0;
    GridCorner startCorner_ = GridCorner::UpperLeft;
};

}
