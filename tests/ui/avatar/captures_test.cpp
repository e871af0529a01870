/*
 * Checks the avatar board and the guild talent show in fixed scenes, where each step has a known
 * number of renders. The scenes run alike: set the people, finish their faces, start, let time
 * pass, then compare renders, the display material and the loans. CountRenders() has to get the
 * camera before the first start, and its count runs on through a test unless it is set back. Where
 * loans are compared, their number is taken before anything is built and again after the object is
 * destroyed.
 */
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/lighting/light_manager.h"
#include "host/render/device/recording_device.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "ui/avatar/avatar_fixture.h"
#include "ui/avatar/capture/avatar_capture_guild_talent_show.h"
#include "ui/avatar/capture/avatar_capture_run_time.h"

using namespace host;
using namespace Draxen;
using namespace Draxen::Game::AvatarCapture;

namespace
{

class Captures : public Avatar
{
protected:
    // Each surface gets a material of its own, so the textures and keywords set on it don't reach
    // other quads.
    static Ref<GameObject> Surface()
    {
        const Ref<GameObject> surface = GameObject::CreatePrimitive(Primitive::Quad);
        surface->GetComponent<Renderer>()->SetSharedMaterial(New<Material>().Get());
        return surface;
    }
    /// Stands in for the scripts, which paint each captured face.
    static void FinishFaces(const std::vector<Ref<Game::ModelView>>& models)
    {
        // Models not handed in here stay unfinished; that is how a test makes some characters
        // late.
        for (const Ref<Game::ModelView>& model : models) {
            Settle(model);
            model->CreateFacialView()->isFaceAsyncReady = true;
        }
    }
};

}

TEST_ALONE(Captures, BoardCapturesFiveAndSweepsToAChange)
{
    AppFacade::lightManager->target = GameObject::Create("Sun")->AddComponent<Light>();
    AppFacade::lightManager->target->cullingMask = 1;
    // Both are read before the surface exists, so they have to come back exactly once it is
    // destroyed.
    const int lent = Lent(), slot = FreeSlot();
    const Ref<GameObject> surface = Surface();
    const Material& display = *surface->GetComponent<Renderer>()->sharedMaterial();
    const auto board = surface->AddComponent<AvatarCaptureRunTime>();
    CountRenders(board->GetModelView(0)->transform().root()->gameObject().InChildren<Camera>());
    board->CreateRenderTexture(32, 64);
    EXPECT_EQ(display.GetTextureScale("_MainTexDown"), Vector2(1, 0.5f));

    // Five equal people, none a silhouette. Asking again gives the same picture, so a later
    // difference comes from ChangeViewInfo() alone.
    const auto show = [&] {
        board->SetViewInfos({Person(), Person(), Person(), Person(), Person()}, std::vector(5, false));
        FinishFaces(board->GetModelViews());
    };
    show();
    board->StartRendering();
    Play(1);
    EXPECT_EQ(renders, 5);
    // The five captures share one picture, and that loan stays while the board shows it.
    EXPECT_EQ(Lent(), lent + 1);
    EXPECT_TRUE(board->GetModelView(0)->GetEffectGenerator()) << "the next one's clothes may glow";

    // Kept from before the change, to tell at the end whether the new picture has taken its place.
    const Ref<Texture> old = display.GetTexture("_MainTexDown");
    show();
    constexpr int Changed = 1;
    // Replaces one slot after all five were asked for again, so one of five differs from the
    // picture on display.
    board->ChangeViewInfo(Changed, Person(2), true);
    FinishFaces(board->GetModelViews());
    RecordingDevice& device = RecordingDevice::Get();
    // Has to be set before the change starts: the colours of the mask draws are recorded at this
    // level only, and the draws may lie many frames back when they are looked up.
    device.level = RecordingDevice::Level::Values;
    device.keptFrames = 60;
    board->StartChanging();
    Play(1);
    EXPECT_TRUE(display.IsKeywordEnabled("_TRANSITION"));
    const auto masks = device.Draws({.buffer = "Transition Mask Command Buffer"});
    // With one slot changed and four unchanged, some mask draws must be white and some must not.
    const auto white = std::ranges::count_if(masks, [](const DrawRecord& draw) { return draw.values.Vector("_Color").x == 1; });
    EXPECT_GT(white, 0);
    EXPECT_GT(std::ssize(masks), white);
    // 4.5 seconds after the start the sweep must be over and the new picture in place.
    Play(3.5);
    EXPECT_FALSE(display.IsKeywordEnabled("_TRANSITION"));
    EXPECT_NE(display.GetTexture("_MainTexDown").Get(), old.Get());
    DestroyNow(surface.Get());
    EXPECT_EQ(Lent(), lent);
    EXPECT_EQ(FreeSlot(), slot);
}

TEST_ALONE(Captures, TheBoardWaitsForLateCharactersAndForItsSweep)
{
    AppFacade::lightManager->target = GameObject::Create("Sun")->AddComponent<Light>();
    AppFacade::lightManager->target->cullingMask = 1;
    const Ref<GameObject> surface = Surface();
    const Material& display = *surface->GetComponent<Renderer>()->sharedMaterial();
    const auto board = surface->AddComponent<AvatarCaptureRunTime>();
    CountRenders(board->GetModelView(0)->transform().root()->gameObject().InChildren<Camera>());
    board->CreateRenderTexture(32, 64);
    // One person for five slots is refused with a message instead of filling the board partly.
    board->SetViewInfos({Person()}, {false});
    EXPECT_EQ(log.Take("number of viewinfos or useSilhouettes invalid"), 1);

    const auto models = board->GetModelViews();
    const auto show = [&] { board->SetViewInfos({Person(), Person(), Person(), Person(), Person()}, std::vector(5, false)); };
    show();
    // Only the first three are ready, so three renders are due at first. When the last two have
    // come, all five are taken again, which makes 3 + 5 = 8.
    FinishFaces({models.begin(), models.begin() + 3});
    board->StartRendering();
    Play(0.5);
    EXPECT_EQ(renders, 3);
    FinishFaces({models.begin() + 3, models.end()});
    Play(0.5);
    EXPECT_EQ(renders, 3 + 5) << "all, on a clean picture";

    const auto change = [&] {
        show();
        FinishFaces(models);
        board->StartChanging();
    };
    change();
    Play(1);
    // The second request must neither be lost nor cut the first one short: both render five
    // people, 8 + 5 + 5 = 18, and four seconds after the first request a sweep is still to be
    // seen.
    change();  // during the sweep
    Play(3);
    EXPECT_TRUE(display.IsKeywordEnabled("_TRANSITION"));
    EXPECT_EQ(renders, 8 + 5 + 5);
    Play(4);
    EXPECT_FALSE(display.IsKeywordEnabled("_TRANSITION"));

    for (const double seconds : {0.05, 1.0}) {  // opened anew while the change is captured, or sweeps
        change();
        Play(seconds);
        // A new picture of another size replaces the one the change was working on. The count
        // starts anew below, so exactly five renders show that the abandoned change adds none of
        // its own.
        board->CreateRenderTexture(48, 96);
        const Ref<Texture> image = display.GetTexture("_MainTexDown");
        show();
        FinishFaces(models);
        renders = 0;
        board->StartRendering();
        Play(5);
        EXPECT_EQ(renders, 5);
        // Had the old change gone on, it would have put its own picture here by now.
        EXPECT_EQ(display.GetTexture("_MainTexDown"), image);
        EXPECT_FALSE(display.IsKeywordEnabled("_TRANSITION"));
    }
}

TEST_ALONE(Captures, TalentShowTakesOnePortraitAfterTheOther)
{
    const int lent = Lent();
    const Ref<GameObject> stage = GameObject::Create("Show"), surface = Surface();
    // Nothing but this parent links the surface to the show, so it is set before the component is
    // added.
    surface->transform().SetParent(&stage->transform());
    const auto show = stage->AddComponent<AvatarCaptureGuildTalentShow>();
    CountRenders(show->GetModelViews()[0]->transform().root()->gameObject().InChildren<Camera>());
    EXPECT_TRUE(surface->GetComponent<Renderer>()->sharedMaterial()->mainTexture());
    // Four people are more than the show has places for.
    EXPECT_THROW(show->SetViewInfos({Person(), Person(), Person(), Person()}), std::out_of_range);

    using Names = AvatarCaptureGuildTalentShow::Names;
    show->SetViewInfos({Person()});
    // In the first round the person asked for hasn't settled yet when the wave is requested, in
    // the second he has. Either way the wave belongs to him and must not pass to his successor.
    for (const char* when : {"before he has come", "while he waves"}) {
        show->PlayOuterAction(Names{""}, Names{"10004_wave"});
        show->SetViewInfos({Person(2)});
        FinishFaces(show->GetModelViews());
        EXPECT_FALSE(show->GetModelViews()[0]->animatorView()->InOuterAction()) << "it was the last one's, " << when;
    }

    // The renders add up, 2 and then 4, while the loans stay at three: the second round reuses
    // what the first one borrowed.
    for (const int round : {1, 2}) {
        show->SetViewInfos({Person(), Person()});
        if (round == 1) {
            show->PlayOuterAction(Names{""}, Names{"10004_wave"});
            // The lists need one name for each person; one name for two people is refused with a
            // message.
            EXPECT_EQ(log.Take("ViewInfo数量不一致"), 1);
            show->PlayOuterAction(Names{"", ""}, Names{"10004_wave", "10004_wave"});
        }
        FinishFaces(show->GetModelViews());
        show->StartRendering();
        Play(1);
        EXPECT_EQ(renders, 2 * round);
        EXPECT_EQ(Lent(), lent + 3);
    }
    // Unlike the waves above, this one is requested after the portraits, when the places are
    // empty, so it is kept for whoever comes next.
    show->PlayOuterAction(Names{"", ""}, Names{"10004_wave", "10004_wave"});
    show->SetViewInfos({Person(), Person()});
    FinishFaces(show->GetModelViews());
    EXPECT_TRUE(show->GetModelViews()[0]->animatorView()->InOuterAction()) << "it was asked for when nobody was there";

    show->SetViewInfos({Person()});
    // Asked for while there is one person, so it covers one portrait even though two people are
    // there in the end: 4 + 1 = 5. The next start takes the remaining one, 6.
    show->StartRendering();
    show->SetViewInfos({Person(), Person()});
    FinishFaces(show->GetModelViews());
    Play(1);
    EXPECT_EQ(renders, 5);
    show->StartRendering();
    Play(1);
    EXPECT_EQ(renders, 6) << "it waits for the first one, whose portrait has been taken";
    // The surface is a child of the stage and goes with it.
    DestroyNow(stage.Get());
    EXPECT_EQ(Lent(), lent);
}
