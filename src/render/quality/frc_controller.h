#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen::PostProcessing
{
class PropertySheetFactory;
}

namespace Draxen
{

/// The way to the frame-rate converter.
class FRCController
{
public:
    inline static int defaultWidth = 1600, defaultHeight = 720;  // of the scene while the converter composes the interface
    inline static Ref<PostProcessing::PropertySheetFactory> propertySheetFactory;

    static void SetNotRender(SkinnedMeshRenderer* renderer) {}  // TODO(render/quality): pause its motion vectors

    // TODO(render/quality): ask and tell the plug-in
    static bool CheckFRCSupport() { return false; }
    static bool CheckFRCSupportUI() { return false; }
    static bool GetFRCEnabled() { return false; }
    static Ref<RenderTexture> colorRT() { return {}; }
    static void SetDynamicResolution(bool enable) {}
    static void SetRTScale(int width, int height) {}
    static void CloseFRCTemp() {}
    static void ResumeFRCTemp() {}
};

}
