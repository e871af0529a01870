#pragma once

#include "host/maths/values.h"

#include <span>

namespace host
{

/// Lines in the world that show developers what code works out. The main camera draws them.
class DebugLines
{
public:
    struct Line {
        Vector3 from, to;
        Color color;
        float seconds;   // left, of game time
        bool depthTest;  // what stands before it hides it
    };

    static void Add(Vector3 from, Vector3 to, const Color& color, float seconds = 0, bool depthTest = true);  // 0: this frame
    static void AddBox(const Matrix4& place, const Bounds& box, const Color& color);                          // its edges
    static std::span<const Line> Shown();
};

}
