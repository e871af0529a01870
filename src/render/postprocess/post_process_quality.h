#pragma once

namespace Draxen::PostProcessing
{

enum class SunShaftsResolution : int { Low, Normal, High };
enum class ShaftsScreenBlendMode : int { Screen, Add };
enum class GTAOQuality : int { None, Low, Normal, High };
enum class ssgiQuality : int { None, Mobile, PC, Extreme };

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
        inline static SunShaftsResolution sunShaftsLevel = SunShaftsResolution::Normal;
        inline static ShaftsScreenBlendMode shaftsScreenBlendMode = ShaftsScreenBlendMode::Add;
    };
    struct RadialBlurModel {
        inline static bool avaliable = true;
    };
    struct GTAOModel {
        inline static GTAOQuality gtaoLevel = GTAOQuality::Normal;
    };
    struct ScreenSpaceGI {
        inline static ssgiQuality ssgiLevel = ssgiQuality::None;
    };
};

}
