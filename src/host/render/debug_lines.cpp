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

std::span<const DebugLines::Line> DebugLines::Shown()
{
    return Lines();
}

static const int hook = FrameLoop::AddHook(FramePoint::FrameStart, -10, [] {
    std::erase_if(Lines(), [](DebugLines::Line& line) { return (line.seconds -= Time::deltaTime) <= 0; });
});

}
