#pragma once

#include <vector>

namespace Draxen
{

/// The triangles of a grid whose odd rows are shifted by half a cell. A row has `columns` + 1 vertices.
inline std::vector<int> StaggeredTriangles(int columns, int rows)
{
    std::vector<int> indices;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const int v = row * (columns + 1) + column, above = v + columns + 1;
            if (row % 2 == 0)
                indices.insert(indices.end(), {v, above + 1, v + 1, v, above, above + 1});
            else
                indices.insert(indices.end(), {v, above, v + 1, v + 1, above, above + 1});
        }
    }
    return indices;
}

inline constexpr int MaxGridCells = 1024;  // along one side

}
