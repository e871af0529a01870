#pragma once

namespace Draxen
{

/// Counts which elements and canvases of the interface are rebuilt.
class CheckWhatUIRebuild
{
public:
    // TODO(tools/profiling): count what waits in `CanvasUpdates` each frame between a start and a stop
    static void StartRecord() {}
    static void StopRecord() {}
    static void CommonUpdate() {}
    static void Destroy() {}
};

}
