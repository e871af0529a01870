#pragma once

namespace Draxen
{

/// What the game (G) and the converter's plug-in (P) each put on the display.
enum class FBBlitMode : int { G_Off_P_Off, G_Off_P_Video, G_Off_P_0, G_UI_P_Video };

/// Owns the plug-in of the frame-rate converter.
class PWFRCManager
{
public:
    inline static FBBlitMode uiBlendingMode = FBBlitMode::G_Off_P_Off;  // TODO(render/quality): follow the converter's state
};

}
