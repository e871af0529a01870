/*
 * Checks that a ground with a hole, a hill and a way is covered completely by few triangles, by
 * adding up their areas and matching each directed edge with its opposite.
 */
#include "resources/pack/ground_grid.h"

#include "resources/pack/shape_source.h"

#include <gtest/gtest.h>
#include <map>

using namespace Draxen::Pack;
using namespace host;

/// Where large squares meet small ones, nobody must see through the ground.
TEST(GroundGrid, EvenPartsTakeFewTrianglesAndNoGapsOpen)
{
    ShapeGround ground;
    // Centred on the origin, the ground reaches x = ±15 and z = ±11, and the hole x = ±2 and z =
    // ±3.
    ground.size = {30, 22}, ground.hole = {4, 6};
    GroundMark hill, way;
    hill.along = {{-8, 5}}, hill.width = 1, hill.soft = 4, hill.height = 3;
    way.along = {{3, -11}, {9, 11}}, way.width = 0.5f;
    ground.marks = {hill, way};
    const GroundGrid grid(ground);

    float area = 0, highest = 0;
    std::map<std::pair<int, int>, int> edges;  // each inner one is walked once each way
    for (size_t i = 0; i < grid.triangles.size(); i += 3) {
        const auto corner = [&](size_t j) { return grid.triangles[i + j % 3]; };
        const auto place = [&](size_t j) { return grid.vertices[static_cast<size_t>(corner(j))].place; };
        // The y of this cross product is twice the triangle's area seen from above, and positive
        // when the triangle faces up. The halves must add up to 660 - 24 = 636.
        const Vector3 up = Vector3::Cross(place(1) - place(0), place(2) - place(0));
        EXPECT_GT(up.y, 0);
        area += up.y / 2;
        highest = std::max(highest, place(0).y);
        for (size_t j = 0; j < 3; ++j) ++edges[{corner(j), corner(j + 1)}];
    }
    EXPECT_NEAR(area, 30 * 22 - 4 * 6, 0.01f);
    EXPECT_FLOAT_EQ(highest, 3);
    EXPECT_LT(grid.triangles.size() / 3, 2 * 30 * 22 / 2);

    for (const auto& [edge, count] : edges) {
        EXPECT_EQ(count, 1);
        // An edge without its opposite borders on nothing, so its middle must lie on the outline
        // or at the hole. Elsewhere it would be a gap.
        if (edges.contains({edge.second, edge.first})) continue;
        const Vector3 middle =
            (grid.vertices[static_cast<size_t>(edge.first)].place + grid.vertices[static_cast<size_t>(edge.second)].place) / 2;
        const bool isOutline = std::abs(middle.x) == 15 || std::abs(middle.z) == 11;
        const bool isAtHole =
            (std::abs(middle.x) == 2 && std::abs(middle.z) < 3) || (std::abs(middle.z) == 3 && std::abs(middle.x) < 2);
        EXPECT_TRUE(isOutline || isAtHole) << middle.x << ' ' << middle.z;
    }
}
