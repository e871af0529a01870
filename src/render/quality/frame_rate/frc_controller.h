#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen
{

/// The way to the display processor that interpolates frames (frame-rate conversion). Without its plug-in every check is
/// false and every switch does nothing.
class FRCController
{
public:
    inline static int defaultWidth = 1600, defaultHeight = 720;  // of the scene while the converter composes the interface
    inline static int maxParticleCount = 50;                     // of the main player's effects in the effect mask
    inline static bool forceClose = false;                       // `ResumeFRCTemp` does nothing meanwhile

    static bool CheckFRCSupport();
    static bool CheckFRCSupportUI();  // and the converter composes the interface over the converted picture
    static bool CheckFRCSupportGame1();
    static bool ShouldShowFRCBtn();
    static bool GetFRCEnabled();

    static void EnableFRCDelay(bool enabled);  // the player's wish; the first "on" acts five seconds later
    static void CloseFRCTemp();                // keeps the wish
    static void ResumeFRCTemp();

    static Ref<RenderTexture> colorRT();
    static void SetRTScale(int width, int height);
    static void SetDynamicResolution(bool enable);
    static void SetNotRender(SkinnedMeshRenderer* renderer);  // it has no motion vectors in this frame
};

}
