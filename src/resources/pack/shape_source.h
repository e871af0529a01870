#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>
#include <vector>

namespace Draxen::Pack
{

/// A bone that moves parts of a shape. It stands here when the shape is as it is written.
struct ShapeBone {
    Vector3 at;

    static void Describe(TypeBuilder<ShapeBone>& t);
};

/// One simple body of a shape, in one colour.
struct ShapePart {
    std::string form = "box";     // or "ball", "tube"
    Vector3 at;                   // its centre; where a tube begins
    Vector3 size = Vector3::One;  // of a box or ball
    Vector2 top = Vector2::One;   // of a box: its upper face, as shares of the lower one; {1, 0} makes a roof
    Vector3 to;                   // where a tube ends
    Vector2 radius{0.1f, 0.1f};   // of a tube, at its beginning and end
    int sides = 8;                // of a ball or tube
    Vector3 turn;                 // of a box or ball, in degrees
    Vector3 color = Vector3::One;
    std::vector<int> bones;  // one for all of it, or one for each end of a tube
    bool isSmooth = false;   // lit as if the surface were round
    bool isOpen = false;     // a tube without faces at its ends
    int material = 0;        // which of its renderer's materials it shows

    static void Describe(TypeBuilder<ShapePart>& t);
};

/// A way, a pond or a hill on a ground.
struct GroundMark {
    std::vector<Vector2> along;  // x and z of its line; one place for a round one
    float width = 1, soft = 1;   // full within the width, gone `soft` metres further out
    Vector3 color = Vector3::One;
    bool isColored = true;
    float height = 0;     // metres that it adds to the ground
    bool isPeak = false;  // rises and falls evenly over `width` each way, as between the points of a heightmap

    static void Describe(TypeBuilder<GroundMark>& t);
};

struct ShapeGround {
    Vector2 size;    // none where it is zero
    Vector2 hole;    // of the part in the middle where another ground lies
    float cell = 1;  // metres of the smallest squares; where it is even, larger ones do
    Vector3 at;
    Vector3 color = Vector3::One;
    float unevenness = 0;           // of the colour
    std::vector<GroundMark> marks;  // later ones lie above earlier ones

    static void Describe(TypeBuilder<ShapeGround>& t);
};

/// The source of a mesh in plain shapes and colours.
struct ShapeSource {
    std::vector<ShapeBone> bones;
    std::vector<ShapePart> parts;
    ShapeGround ground;

    Ref<Mesh> Build() const;

    static void Describe(TypeBuilder<ShapeSource>& t);
};

}
