/*
 * Counts the vertices of meshes built from a single part, once smooth and once flat.
 */
#include "resources/pack/shape_source.h"

#include "host/render/mesh.h"

#include <gtest/gtest.h>

using namespace Draxen::Pack;

/// Whoever draws a shape pays for each vertex.
TEST(ShapeSource, SmoothFacesShareTheirCornersAndFlatOnesKeepTheirEdges)
{
    const auto vertices = [](const char* form, bool isSmooth) {
        ShapeSource source;
        ShapePart& part = source.parts.emplace_back();
        part.form = form, part.isSmooth = isSmooth;
        return source.Build()->vertexCount();
    };
    EXPECT_EQ(vertices("ball", true), 3 * 8 + 2);
    // Flat faces share no corners: 8 sectors with 3 + 4 + 4 + 3 corners each make 112 vertices,
    // against 26 when smooth.
    EXPECT_EQ(vertices("ball", false), 8 * (3 + 4 + 4 + 3));
    EXPECT_EQ(vertices("box", false), 6 * 4);
}
