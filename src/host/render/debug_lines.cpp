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

std::span<const DebugLines::Line> DebugLines::Shown()
{
    return Lines();
}

static const int hook = FrameLoop::AddHook(FramePoint::FrameStart, -10, [] {
    std::erase_if(Lines(), [](DebugLines::Line& line) { return (line.seconds -= Time::deltaTime) <= 0; });
});

}
