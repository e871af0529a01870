#pragma once

namespace host
{

/// The turns of `FramePoint::Animation`. Later ones write over what earlier ones wrote.
struct AnimationOrder {
    static constexpr int ClipPlayers = -40, Controllers = -35, Graphs = -30, Directors = -20, Events = -10;
};

}
