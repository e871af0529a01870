#pragma once

namespace host
{

/// The device's screen, in pixels.
struct ScreenInfo {
    inline static int width = 1920, height = 1080;
};

}
