/*
 * Checks that a wished orientation takes effect with the next step of the frame loop and not at
 * once, and that size, safe area and display follow it. ScreenInfo is shared by the process, so
 * notch and allowed turns are set back.
 */
#include "host/device/screen_info.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"

using namespace host;

TEST(Screen, TurnsAtTheNextInput)
{
    ScreenInfo::notch = 50;
    ScreenInfo::ignoredTurns = 1;
    // The first wish is swallowed by ignoredTurns. Thus the second pass still starts at 1920, and
    // its step turns the screen.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(ScreenInfo::width, 1920);
        ScreenInfo::SetOrientation(ScreenOrientation::Portrait);
        EXPECT_EQ(ScreenInfo::width, 1920);
        FrameLoop::Step(0.02f);
    }
    EXPECT_EQ(ScreenInfo::orientation(), ScreenOrientation::Portrait);
    // The notch takes 50 from the long side: 1920 - 50 = 1870. After the turn to landscape below
    // it is the width that shrinks.
    EXPECT_EQ(ScreenInfo::safeArea(), Rect(0, 0, 1080, 1870));
    EXPECT_EQ(RenderTexture::display().height(), 1920);

    // LandscapeRight is the one direction left for the automatic rotation.
    ScreenInfo::toPortrait = ScreenInfo::toPortraitUpsideDown = ScreenInfo::toLandscapeLeft = false;
    ScreenInfo::SetOrientation(ScreenOrientation::AutoRotation);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(ScreenInfo::orientation(), ScreenOrientation::LandscapeRight);
    EXPECT_EQ(ScreenInfo::safeArea(), Rect(0, 0, 1870, 1080));
    ScreenInfo::toPortrait = ScreenInfo::toPortraitUpsideDown = ScreenInfo::toLandscapeLeft = true;
    ScreenInfo::notch = 0;

    ScreenInfo::width = 1080, ScreenInfo::height = 1920;  // a phone that is held upright from the start stays so
    for (const auto orientation :
         {ScreenOrientation::LandscapeLeft, ScreenOrientation::Portrait, ScreenOrientation::LandscapeLeft}) {
        ScreenInfo::SetOrientation(orientation);
        FrameLoop::Step(0.02f);
        EXPECT_EQ(ScreenInfo::width, 1080);
    }
}
