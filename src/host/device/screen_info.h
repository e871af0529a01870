#pragma once

#include "host/maths/values.h"
#include "host/object/event.h"

#include <vector>

namespace host
{

class Texture;
template <class T>
class TypeBuilder;

enum class ScreenOrientation : int { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

/// The device's screen. Its size is in pixels. What is set takes effect at the next frame's input.
class ScreenInfo
{
public:
    struct Resolution {
        int width, height;
    };

    inline static int width = 1920, height = 1080;
    inline static bool isFullScreen = true;
    inline static float dpi = 400;
    inline static double refreshRate = 60;                                         // pictures a second
    inline static std::vector<Resolution> resolutions{{1280, 720}, {1920, 1080}};  // the largest last
    static void SetResolution(int width, int height, bool fullScreen);

    static ScreenOrientation orientation();
    static void SetOrientation(ScreenOrientation orientation);
    // what automatic rotation may choose
    inline static bool toPortrait = true, toPortraitUpsideDown = true, toLandscapeLeft = true, toLandscapeRight = true;
    inline static int ignoredTurns = 0;  // devices forget some: so many will be

    inline static float notch = 0;  // pixels of the device's top that show no picture
    static Rect safeArea();

    inline static Event<> changed;  // another size or orientation

    static constexpr int NeverSleep = -1, SystemSleep = -2;
    inline static int sleepTimeout = SystemSleep;  // recorded, like these
    inline static Ref<Texture> cursor;             // none: the system's

    static void Describe(TypeBuilder<ScreenInfo>& t);
};

}
