/*
 * Captures a label's text and parts of the screen into textures through a helper component and a
 * static utility, and checks that impossible sizes and rectangles are refused with one logged
 * message. The steps share the app's static managers and one `texture` variable, so they run as a
 * single ordered test.
 */
#include "app/app_facade.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"
#include "render/utility/textures/custom_firework_helper.h"
#include "render/utility/textures/custom_firework_utility.h"
#include "resources/resources_manager.h"
#include "support/clean_log.h"
#include "support/sample_game.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"
#include "ui/widgets/labels/ui_text.h"

using namespace host;
using namespace Draxen::GraphicUtility;
using Draxen::AppFacade;
using Draxen::Manager::ResourcesManager;

TEST_ALONE(SampleGame, FireworkCapturesStayOnScreenAndLeaveNothingBehind)
{
    AppFacade::resManager->resConfigLevel = ResourcesManager::ResConfigLevel::Low;  // needs no shader quality
    AppFacade::uiManager->uiRootTran();                                             // brings the window size manager
    const Ref<GameObject> label = GameObject::Create("Label");
    label->AddComponent<RectTransform>()->SetSizeDelta({200, 50});
    label->AddComponent<Draxen::UIText>();
    const Ref<CustomFireworkHelper> helper = label->AddComponent<CustomFireworkHelper>();

    Ref<Texture2D> texture;
    const auto keep = [&](Ref<Texture2D> made) { texture = made; };
    helper->GetTextTexture(keep, 0, 16);
    EXPECT_EQ(CleanLog::Take("invalid texture size"), 1);
    helper->GetTextTexture(keep, 32, 16);
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->width(), 32);
    const size_t memory = Texture::totalMemory();
    // One capture is alive when the total is noted. After it is destroyed and taken again the
    // total must match, so a temporary texture left behind by the second capture would show here.
    DestroyNow(texture.Get());
    helper->GetTextTexture(keep, 32, 16);
    EXPECT_EQ(Texture::totalMemory(), memory);

    AppFacade::winSizeManager->screenWidth = AppFacade::winSizeManager->screenHeight = 100;
    // 90 + 10 reaches exactly the width of 100 and still fits; 91 + 10 is one pixel too far.
    EXPECT_TRUE(CustomFireworkUtility::GetScreenPart({90, 0, 10, 10}, 8, 8, Color::Black, true));
    EXPECT_FALSE(CustomFireworkUtility::GetScreenPart({91, 0, 10, 10}, 8, 8, Color::Black, true));
    EXPECT_EQ(CleanLog::Take("GetScreenPart rect out of bound. Rect x:91"), 1);

    // An offset of 10 comes off both sides, so the width shrinks by 20.
    EXPECT_EQ(helper->RectTransformToScreenSpace({10, 10}).width, helper->RectTransformToScreenSpace({}).width - 20);
    helper->GetScreenPart(keep, 8, 8, Color::Black, {-1000, -1000}, true);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(CleanLog::Take("TakeScreenShot rect out of bound"), 1);
}
