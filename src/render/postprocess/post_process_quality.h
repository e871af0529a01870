#pragma once

#include "render/quality/quality_levels.h"

namespace Draxen::PostProcessing
{

using Quality::GTAOQualityLevel, Quality::ssgiQualityLevel, Quality::SunShaftsQualityLevel;
enum class ShaftsScreenBlendMode : int { Screen, Add };

/// What the quality settings and the device allow the effects, whatever the volumes ask for.
struct PostProcessQuality {
    struct MainModel {
        inline static bool depthAvaliable = true;
    };
    struct DepthOfFieldModel {
        inline static bool avaliable = true;
        inline static bool captureEnable = false;  // allows it for a photograph although `avaliable` is off
    };
    struct BloomModel {
        inline static bool avaliable = true;
        inline static bool fastMode = false;
        inline static int scaleSize = 2;  // the pyramid begins at this fraction of the picture
    };
    struct SunShaftsModel {
        inline static bool avaliable = true;
        inline static SunShaftsQualityLevel sunShaftsLevel = SunShaftsQualityLevel::PC;
        inline static ShaftsScreenBlendMode shaftsScreenBlendMode = ShaftsScreenBlendMode::Add;
    };
    struct RadialBlurModel {
        inline static bool avaliable = true;
    };
    struct GTAOModel {
        inline static GTAOQualityLevel gtaoLevel = GTAOQualityLevel::Normal;
    };
    struct ScreenSpaceGI {
        inline static ssgiQualityLevel ssgiLevel = ssgiQualityLevel::None;
    };
};

}
