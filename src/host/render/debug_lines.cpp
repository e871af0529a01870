#include "host/render/debug_lines.h"

#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

#include <vector>

namespace host
{

static std::vector<DebugLines::Line>& Lines()
{
    static std::vector<DebugLines::Line>& lines = *new std::vector<DebugLines::Line>;
    return lines;
}

void DebugLines::Add(Vector3 from, Vector3 to, const Color& color, float seconds, bool depthTest)
{
    Lines().push_back({from, to, color, seconds, depthTest});
}

void DebugLines::AddBox(const Matrix4& place, const Bounds& box, const Color& color)
{
    const auto corner = [&](int i) {
        const Vector3 side{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        return place.TransformPoint(box.center + Vector3::Scale(box.extents, side));
    };
    for (int i = 0; i < 8; ++i) {
        for (const int axis : {1, 2, 4}) {
            if (!(i & axis)) Add(corner(i), corner(i | axis), color);
        }
    }
}

void DebugLines::AddSphere(Vector3 center, float radius, const Color& color)
{
    constexpr int Pieces = 24;
    const Vector3 axes[] = {Vector3::Right, Vector3::Up, Vector3::Forward};
    for (int axis = 0; axis < 3; ++axis) {
        const Quaternion turn = Quaternion::AngleAxis(360.0f / Pieces, axes[axis]);
        Vector3 from = axes[(axis + 1) % 3] * radius;
        for (int i = 0; i < Pieces; ++i) {
            const Vector3 to = turn * from;
            Add(center + from, center + to, color);
            from = to;
        }
    }
}

std::span<const DebugLines::Line> DebugLines::Shown()
{
    return Lines();
}

static const int hook = FrameLoop::AddHook(FramePoint::FrameStart, -10, [] {
    std::erase_if(Lines(), [](DebugLines::Line& line) { return (line.seconds -= Time::deltaTime) <= 0; });
});

}
