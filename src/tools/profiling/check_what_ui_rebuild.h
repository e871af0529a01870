#pragma once

namespace Draxen
{

/// Counts which elements and canvases of the interface are rebuilt between a start and a stop.
class CheckWhatUIRebuild
{
public:
    static void StartRecord();
    static void StopRecord();    // writes "record_ui_build_<time>.csv"; file errors are thrown
    static void CommonUpdate();  // counts what waits in `CanvasUpdates`, right before each frame renews it
    static void Destroy();       // stops a recording that runs
};

}
