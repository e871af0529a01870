/*
 * Plays touches on small areas of the lit canvas and checks what the gesture components make of
 * them: sliding over keys, spinning a dial, starting an effect by a tap and painting. Area()
 * builds the touchable object and InputDriver moves the fingers. A touch takes effect when a frame
 * is played, so nearly each step is followed by one. Within a test the scenes build on each other,
 * which is why logs and counters are cleared and changed handlers put back in between.
 */
#include "host/device/device_input.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/events/event_system.h"
#include "host/ui/image.h"
#include "support/sample_game.h"
#include "ui/effects/gestures/paint_view.h"
#include "ui/effects/gestures/rotate_pan.h"
#include "ui/effects/gestures/slides.h"
#include "ui/effects/panels/lit_canvas.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/widgets/ui_button.h"

using namespace Draxen;

namespace
{

class Gestures : public SampleGame
{
protected:
    // Takes the layer of the canvas and keeps its own local values under the new parent. The image
    // is what a finger can hit.
    static Ref<GameObject> Area(float x)
    {
        const auto object = GameObject::Create("area");
        object->layer = LitCanvas::Root()->layer;
        object->AddComponent<RectTransform>()->SetParent(&LitCanvas::Root()->transform(), false);
        object->rectTransform()->SetAnchoredPosition({x, 0});
        object->AddComponent<Image>();
        return object;
    }
};

TEST_ALONE(Gestures, AFingerSlidesFromKeyToKey)
{
    std::string heard;
    const Ref<GameObject> keys[] = {Area(-100), Area(100)};
    // The letter is captured by value, since it moves on to the next key after each round.
    for (char name = 'a'; const auto& key : keys) {
        const auto button = key->AddComponent<UIButton>();
        button->actionPress = [&heard, name] { heard += {'+', name}; };
        button->actionRelease = [&heard, name] { heard += {'-', name}; };
        ++name;
    }
    // Made after the keys, so it lies above them and gets the touch first. With a width of 400 it
    // reaches over both, and SlidePlay has to pass the press on to the key below.
    const auto cover = Area(0);
    cover->rectTransform()->SetSizeDelta({400, 100});
    cover->AddComponent<SlidePlay>();
    Vector2 slid;
    cover->AddComponent<UISlidable>()->actionSlide = [&](Vector2 way) { slid = way; };
    Play(FRAME);
    const Vector2 from = InputDriver::CentreOf(*keys[0]), way = InputDriver::CentreOf(*keys[1]) - from;
    InputDriver::Drag(from, way);
    // A key is released before the next one is pressed, and the last one when the finger is
    // lifted.
    EXPECT_EQ(heard, "+a-a+b-b");
    EXPECT_NEAR(slid.x, way.x, 0.01f);
    InputDriver::TouchDown(0, from);
    Play(FRAME);
    EventSystem::current()->LetGo();
    Play(FRAME);
    EXPECT_EQ(slid, Vector2()) << "scripts hear of the end, also when the finger was lost";
    InputDriver::Reset();

    InputDriver::TouchDown(0, from);
    Play(FRAME);
    // The finger stays down while the cover goes and comes back, and sliding must work on from
    // there. Hiding the cover again has to release the key held at that moment, or it would sound
    // forever.
    for (const bool shown : {false, true}) cover->SetActive(shown);  // under the finger
    InputDriver::TouchMove(0, way);
    Play(FRAME);
    heard.clear();
    cover->SetActive(false);
    EXPECT_EQ(heard, "-b");
    InputDriver::TouchUp(0);
    Play(FRAME);
    cover->SetActive(true);
    heard.clear();
    // The finger was lifted while the cover was hidden; a new tap has to start from nothing.
    InputDriver::Tap(from);
    EXPECT_EQ(heard, "+a-a");

    heard.clear();
    // Finger 0 presses the first key and finger 1 the second. Finger 0 hasn't moved when it is
    // lifted, so the way reported must be zero and not the distance between the two.
    for (const int finger : {0, 1}) InputDriver::TouchDown(finger, from + way * static_cast<float>(finger)), Play(FRAME);
    InputDriver::TouchUp(0), Play(FRAME);
    EXPECT_EQ(slid, Vector2()) << "its way isn't the other finger's";
    InputDriver::TouchUp(1), Play(FRAME);
    EXPECT_EQ(heard, "+a+b-a-b");

    heard.clear();
    // Two fingers on one key press it once, and only the last one to leave releases it.
    for (const int finger : {0, 1}) InputDriver::TouchDown(finger, from), Play(FRAME);
    InputDriver::TouchUp(0), Play(FRAME);
    EXPECT_EQ(heard, "+a") << "the other finger still holds it";
    InputDriver::TouchMove(1, way), Play(FRAME);
    InputDriver::TouchUp(1), Play(FRAME);
    EXPECT_EQ(heard, "+a-a+b-b");

    heard.clear();
    const auto closer = keys[0]->GetComponent<UIButton>();
    // The handler hides the cover in the middle of the slide, between leaving the first key and
    // pressing the second. The old handler is kept, to be put back below.
    const auto release = std::exchange(closer->actionRelease, [&] { heard += "-a", cover->SetActive(false); });
    keys[1]->GetComponent<UIButton>()->actionEnter = [&] { heard += "("; };
    keys[1]->GetComponent<UIButton>()->actionExit = [&] { heard += ")"; };
    InputDriver::Drag(from, way);
    EXPECT_EQ(heard, "+a-a()") << "the finger is over it now, but doesn't press it";
    keys[1]->GetComponent<UIButton>()->actionEnter = keys[1]->GetComponent<UIButton>()->actionExit = {};
    closer->actionRelease = release;
    cover->SetActive(true);

    for (const auto& key : keys) key->transform().SetParent(&cover->transform());  // where they take the press themselves
    heard.clear();
    InputDriver::Drag(from, way);
    // Only the end is compared, as the keys now lie above the cover and get the first press
    // without it.
    EXPECT_TRUE(heard.ends_with("-a+b-b")) << heard;
}

TEST_ALONE(Gestures, APanSpinsOnAfterTheDragAndReportsItsEndOnce)
{
    const auto pan = Area(0)->AddComponent<RotatePan>();
    pan->gameObject().rectTransform()->SetSizeDelta({400, 400});
    // The pan turns another object than the one the finger touches.
    pan->target = &Area(600)->transform();
    int ends = 0;
    pan->actionRotateEnd = [&](float) { ++ends; };
    Play(FRAME);
    // Starts to the right of the centre and goes up, which is against the clock.
    InputDriver::Drag(InputDriver::CentreOf(pan->gameObject()) + Vector2{80, 0}, {0, 80});
    EXPECT_EQ(ends, 0);
    Play(4);
    EXPECT_EQ(ends, 1);
    // Between 0.5 and 19.5. Angles are read from 0 to 360, so a turn with the clock would show up
    // just below 360 and fail.
    EXPECT_NEAR(pan->target->eulerAngles().z, 10, 9.5f);  // against the clock

    InputDriver::Drag(InputDriver::CentreOf(pan->gameObject()) + Vector2{80, 0}, {0, 80});
    const float turned = pan->target->eulerAngles().z;
    // One frame as long as a whole second. Slowing down must stop the spin there, not overshoot
    // into the other direction.
    FrameLoop::Step(1);
    EXPECT_NEAR(pan->target->eulerAngles().z, turned, 0.01f) << "a slow frame turns it back";

    const Vector2 centre = InputDriver::CentreOf(pan->gameObject());
    // Lets the last spin run out before counting anew.
    Play(4), ends = 0;
    InputDriver::TouchDown(0, centre + Vector2{80, 0}), Play(FRAME);
    InputDriver::TouchMove(0, {0, 80}), Play(FRAME);
    InputDriver::TouchDown(1, centre), Play(FRAME);
    InputDriver::TouchUp(1), Play(4);
    EXPECT_EQ(ends, 0) << "the first finger still holds it";
    // The finger has been still for four seconds, so no spin is left and the end is reported
    // within a frame.
    InputDriver::TouchUp(0), Play(FRAME);
    EXPECT_EQ(ends, 1);

    // This time the resting finger comes first. It must neither take over the drag nor hold back
    // its end.
    InputDriver::TouchDown(1, centre), Play(FRAME);
    InputDriver::Drag(centre + Vector2{80, 0}, {0, 80}), Play(4);
    EXPECT_EQ(ends, 2) << "the other one merely rests on it";
    InputDriver::TouchUp(1), Play(FRAME);
}

TEST_ALONE(Gestures, ATapPlaysAnEffectUnlessItsButtonIsDisabled)
{
    const auto area = Area(0);
    area->SetActive(false);  // the effect reads its path when it wakes
    const auto button = area->AddComponent<UIButton>();
    area->AddComponent<GUIs::UIPlayEffect>()->effectPath = "Effect/prefabs/ui/toplogo/ef_ui_toplogo_photopragh_1.prefab";
    area->SetActive(true);
    Play(FRAME);
    // Disabled comes first: an effect left over from an accepted tap would hide whether the other
    // one was refused.
    for (const bool enabled : {false, true}) {
        button->SetInteractable(enabled);
        InputDriver::Tap(InputDriver::CentreOf(*area));
        Play(0.5);
        EXPECT_EQ(area->transform().childCount() > 0, enabled);
    }

    const auto own = area->GetComponent<GUIs::UIPlayEffect>();
    // Without reuse each call has to build its effect anew, also after the last one was destroyed
    // from outside.
    own->reuse = false;
    for (int time = 0; time < 2; ++time) {
        Utility::UIUtil::DestroyChildren(&area->transform());
        Play(FRAME);
        own->Play(true);
        Play(0.5);
        EXPECT_EQ(area->transform().childCount(), 1);
    }

    // Play() is called while the prize is still inactive. Whether the effect is built at once or
    // later, it must be active when the prize appears.
    for (const bool instantiateNow : {false, true}) {
        const auto prize = Area(0);
        prize->SetActive(false);
        const auto shine = prize->AddComponent<GUIs::UIPlayEffect>();
        shine->effectPath = "Effect/prefabs/ui/toplogo/ef_ui_toplogo_num_1.prefab";
        shine->reuse = false, shine->instantiateNow = instantiateNow;
        shine->Play(true);
        prize->SetActive(true);
        Play(0.5);
        EXPECT_TRUE(prize->transform().Child(0)->gameObject().activeSelf()) << "it plays from the moment the prize is shown";
    }
}

TEST_ALONE(Gestures, AStrokeIsFilledWithStampsAndThePaintingIsGivenBack)
{
    const int lent = RenderTexture::lentCount();
    // Leaves a red texture in the pool for the view to pick up. Its size and depth have to match
    // what the view borrows, or the texture stays red and the check below fails.
    const auto used = RenderTexture::GetTemporary(1310, 725, 24);
    used->Clear(Color::Red);
    RenderTexture::ReleaseTemporary(used.Get());
    const auto view = Area(0)->AddComponent<PaintView>();
    view->_paintBrushShader = Graphic::defaultMaterial()->shader();
    view->_defaultBrushTex = New<Texture2D>(900, 900);
    view->InitPaintViewData();
    EXPECT_EQ(used->Pixels()->Get(0, 0), Color::Clear) << "whatever the pool had";
    InputDriver::TouchDown(0, {100, 100});
    Play(FRAME);
    view->DragUpdate();
    InputDriver::TouchMove(0, {10, 0});
    Play(FRAME);
    RecordingDevice& device = RecordingDevice::Get();
    device.level = RecordingDevice::Level::Draws;
    // Counts the draws of a single update; recording has to be on before the first call.
    const auto stamps = [&] {
        const size_t draws = device.Draws().size();
        view->DragUpdate();
        return device.Draws().size() - draws;
    };
    // The finger moved 10 pixels since the last update, and the gap is filled with four stamps
    // instead of one.
    EXPECT_EQ(stamps(), 4u);
    InputDriver::TouchUp(0);
    Play(FRAME);
    view->DragEnd();
    // The last stroke ended 90 pixels away. DragEnd() has to forget that point, or a row of stamps
    // would join the two.
    InputDriver::TouchDown(0, {200, 100});
    Play(FRAME);
    EXPECT_EQ(stamps(), 1u);  // no line leads there
    InputDriver::TouchUp(0);
    Play(FRAME);
    view->DragEnd();

    // The sheet lies away from the middle of a canvas in space. Touched at its centre it must be
    // painted at 0.5, which a position taken from the whole screen wouldn't give.
    view->_paintCanvas = GameObject::Create("sheet")->AddComponent<RawImage>();
    RectTransform& sheet = view->_paintCanvas->rectTransform();
    sheet.SetParent(&AppFacade::uiManager->uiRootCanvas3D()->transform(), false);
    sheet.SetAnchoredPosition({300, 200});
    InputDriver::TouchDown(0, InputDriver::CentreOf(sheet.gameObject()));
    Play(FRAME);
    device.level = RecordingDevice::Level::Values;
    view->DragUpdate();
    EXPECT_NEAR(device.Draws().back().values.Vector("_UV").x, 0.5f, 0.01f) << "it paints under the finger, also in space";
    // Only the component is destroyed, and that alone must give back what it borrowed.
    DestroyNow(view.Get());
    Play(FRAME);
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}

}
