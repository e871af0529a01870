#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"

#include <string>
#include <vector>

namespace Gazon
{

/// Rows of tufts.
struct GrassPatch {
    int type = 0;
    Vector3 corner;
    int columns = 1, rows = 1;  // along x and z
    float spacing = 1;
    /// From 0, in line and all alike, to 1: anywhere in their cells, turned and up to a third smaller or larger.
    float wildness = 0;
    bool isRound = false;  // without the corners

    bool Has(int column, int row) const;

    static void Describe(TypeBuilder<GrassPatch>& t);
};

/// The source of a grass file.
struct GrassPlanting {
    std::vector<Vector3> tuftSizes;  // of each grass type
    std::vector<GrassPatch> patches;

    /// The file: 72 bytes for each tuft, then the tree. Throws `std::out_of_range` for a type without a size.
    std::string Bake() const;

    static void Describe(TypeBuilder<GrassPlanting>& t);
};

}
