/*
 * Puts UI effect components on a canvas, lets frames pass, and checks what they leave on images,
 * renderers, transforms and particles. Play takes seconds and a frame lasts 0.02 of them, so
 * several values can be compared with formulas at a known moment. Some components act on objects
 * around them: a mask or an opacity on a parent reaches child renderers, and a wind field moves
 * the cards and flakes below it. Pooled copies go through Note, then Shelve and SetActive(true)
 * for a new owner, and what one owner started or set must not show for the next.
 */
#include "app/coroutine_manager.h"
#include "core/engine/pooled_copy.h"
#include "effects/components/screen/scene_render_target_direct.h"
#include "effects/components/ui/curve_list.h"
#include "effects/components/ui/gaussian_blur.h"
#include "effects/components/ui/particle_mask.h"
#include "effects/components/ui/ui_bone_update.h"
#include "effects/components/ui/ui_drifting_particles.h"
#include "effects/components/ui/ui_formation_slots.h"
#include "effects/components/ui/ui_mat_prop.h"
#include "effects/components/ui/ui_particle_model_alpha.h"
#include "effects/components/ui/ui_random_tool.h"
#include "effects/components/ui/ui_wind_field.h"
#include "effects/components/ui/upgrade_effect_animation.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/clip_player.h"
#include "host/animation/name_hash.h"
#include "host/animation/tweens/tween_animation.h"
#include "host/assets/instantiate.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/render/mesh.h"
#include "host/render/textures/sprite.h"
#include "host/ui/canvas_group.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/masks.h"
#include "host/ui/text/scene_text.h"
#include "support/component_test.h"
#include "support/scoped_manager.h"
#include "ui/widgets/tweens/tweens.h"
#include "ui/widgets/tweens/ui_play_tween.h"

using namespace Draxen;

TEST_F(ComponentTest, ABlurReplacesThePictureWhileItIsEnabled)
{
    const auto image = Add<RawImage>("backdrop", {100, 100});
    const auto picture = New<Texture2D>(64, 32);
    image->SetTexture(picture.Get());
    const int lent = RenderTexture::lentCount();
    const auto idle = Add<RawImage>("empty", {10, 10})->gameObject().AddComponent<Utility::GaussianBlur>();
    // The blur starts enabled, then odd turns switch it off and even turns on, so it is enabled
    // six times and ends switched off. Without a picture it must keep no render texture, which the
    // count at the end would show.
    for (int turn = 1; turn <= 11; ++turn) idle->SetEnabled(turn % 2 == 0);  // six times without a picture
    const auto blur = image->gameObject().AddComponent<Utility::GaussianBlur>();
    EXPECT_EQ(image->texture()->name, "backdrop Guassian Blur RT");
    // Two halvings of the 64 wide picture: 64 / 2 / 2 = 16. The refused numbers below must leave
    // that count at 2.
    EXPECT_EQ(image->texture()->width(), 16);
    for (const int halvings : {-1, 31}) EXPECT_THROW(blur->SetDownSampleNum(halvings), std::out_of_range);
    EXPECT_THROW(blur->SetBlurIterations(101), std::out_of_range);
    EXPECT_EQ(blur->DownSampleNum(), 2);
    blur->SetEnabled(false);
    EXPECT_EQ(image->texture(), picture);
    blur->SetEnabled(true);
    // Copied while the blur is in place, so the image being copied holds the blurred texture. The
    // copy needs the real picture, since the blurred one belongs to the first image and goes back
    // when that one is disabled.
    const auto copy = objects.emplace_back(Instantiate(&image->gameObject()));
    copy->SetActive(false);
    EXPECT_EQ(copy->GetComponent<RawImage>()->texture(), picture) << "it has the picture, and not the first one's blur";
    const auto late = New<Texture2D>(8, 8);
    // A new picture arrives while the blur is on. Switching off must put the remembered picture
    // back only if the blurred texture is still the one shown, or the late one would be lost.
    image->SetTexture(late.Get());
    blur->SetEnabled(false);
    EXPECT_EQ(image->texture(), late) << "a picture that came meanwhile";
    EXPECT_EQ(RenderTexture::lentCount(), lent);

    const auto direct = Add("view")->AddComponent<SceneRenderTargetDirect>();
    const auto camera = Add("stage")->AddComponent<Camera>();
    direct->targetCamera = camera;
    direct->sceneImage = image;
    Play();
    EXPECT_EQ(image->texture()->name, "RenderTarget 1920x1080");
    DestroyNow(&direct->gameObject());
    Play();
    EXPECT_FALSE(image->texture() || image->enabled());
    EXPECT_NE(camera->targetDisplay, 0) << "it doesn't draw over the game";
}

TEST_F(ComponentTest, EffectsInAPanelAreClippedFadedAndAnimated)
{
    const auto mask = Add<RectMask>("mask", {200, 100});
    Renderer& outer = Glowing();
    Renderer& inner = Glowing(&outer.gameObject());
    outer.gameObject().AddComponent<ParticleMask>();
    outer.gameObject().AddComponent<UIParticleModelAlpha>()->opacity = 1.5f;
    Renderer& unseen = Glowing(&Glowing().gameObject());
    unseen.transform().parent()->gameObject().AddComponent<UIParticleModelAlpha>()->opacity = 0;
    const auto image = Add<Image>("image", {10, 10});
    image->SetMaterial(inner.material().Get());
    PropertyValues& animated = image->gameObject().AddComponent<MeshRenderer>()->EditBlock();
    animated.SetFloat("_Brightness", 3);
    // NaN marks a component that the clip doesn't animate. Those keep what the material has, so
    // {NaN, NaN, 0.5, NaN} turns into {1, 1, 0.5, 0}.
    animated.SetVector("_MaskTex_ST", {NAN, NAN, 0.5f, NAN});  // a clip moves the mask to the side
    image->gameObject().AddComponent<UIMatProp>();
    PooledCopy::Note(outer.gameObject());
    outer.transform().SetParent(&mask->transform());
    for (const char* owner : {"first", "next"}) {
        Play();
        const Vector4 clip = inner.Block()->GetVector("_ClipRect");
        // x and y of the clip are its lower corner, z and w its upper one, so the differences are
        // the mask's 200 by 100. The opacity of 1.5 reaches the child limited to 1.
        EXPECT_EQ((Vector2{clip.z - clip.x, clip.w - clip.y}), (Vector2{200, 100})) << owner;
        EXPECT_EQ(inner.Block()->GetFloat("_DesignAlpha"), 1) << owner;
        ASSERT_TRUE(PooledCopy::Shelve(outer.gameObject(), nullptr, true));
        outer.gameObject().SetActive(true);
        outer.transform().SetParent(&mask->transform());
    }
    Play();
    EXPECT_TRUE(unseen.Block() && unseen.Block()->FindFloat(PropertyKey("_DesignAlpha").id));
    EXPECT_EQ(outer.Block()->GetFloat("_DesignAlpha"), 0);
    EXPECT_EQ(inner.material()->GetFloat("_Brightness"), 3);
    EXPECT_EQ(inner.material()->GetVector("_MaskTex_ST"), (Vector4{1, 1, 0.5f, 0}));

    const auto smaller = Add<RectMask>("another panel", {60, 40});
    for (const auto& [panel, width] : {std::pair{smaller, 60.0f}, {mask, 200.0f}}) {
        outer.transform().SetParent(&panel->transform(), false);
        outer.gameObject().GetComponent<ParticleMask>()->Refresh();
        outer.gameObject().SetActive(true);
        const Vector4 clip = inner.Block()->GetVector("_ClipRect");
        EXPECT_EQ(clip.z - clip.x, width);
        outer.gameObject().SetActive(false);  // it is hidden when it comes into the next one
    }
    outer.gameObject().SetActive(true);
    const auto dragged = objects.emplace_back(Instantiate(&outer.gameObject(), &canvas->transform(), false));
    EXPECT_EQ(dragged->GetComponent<Renderer>()->Block()->GetFloat("_DisableClip"), 1) << "it has left the panel";
}

TEST_F(ComponentTest, AnElementDriftsAndALightFliesToItsEnd)
{
    const auto image = Add<Image>("leaf", {10, 10}, {5, 0});
    const auto drift = image->gameObject().AddComponent<UIRandomTool>();
    drift->auto_randomize_seed = false;
    drift->randomness_walk = drift->randomness_trans = drift->randomness_rot = drift->randomness_scale = 0;
    drift->enableWalk = drift->enableTrans = drift->enableRotate = drift->enableScale = true;
    Play(0.52f);
    // Canvas updates without a passing frame must not push the motion on. 0.52 + 0.5 seconds leave
    // a phase of 1.0, so the first frame of 0.02 only starts it.
    for (int i = 0; i < 5; ++i) Canvas::ForceUpdate();  // takes no time
    Play(0.5f);
    // 5 is where the leaf was placed and 200 its reach: 5 + 200 * 0.8415 is about 173.3. In the
    // same way the alpha is (0.5403 + 1) / 2 = 0.77, the angle 25.2 and the scale 1.88.
    EXPECT_NEAR(image->transform().localPosition().x, 5 + 200 * std::sin(1.0f), 0.1f);
    EXPECT_NEAR(image->color().a, (std::cos(1.0f) + 1) / 2, 0.01f);
    EXPECT_NEAR(image->transform().localEulerAngles().z, 30 * std::sin(1.0f), 0.1f);
    EXPECT_NEAR(image->transform().localScale().x, 0.5f + 1.5f * (std::sin(1.0f) + 1) / 2, 0.01f);
    drift->RecordDefaultTransparent();
    EXPECT_EQ(image->color().a, 1);
    drift->enableWalk = false;
    drift->ManualUpdate();
    EXPECT_EQ(image->transform().localPosition().x, 5);

    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    const auto effect = Add("upgrade"), light = Add("MoveLight");
    light->transform().SetParent(&effect->transform());
    const auto upgrade = effect->AddComponent<UpgradeEffectAnimation>();
    upgrade->PlayEffect({}, {-70, 0, 0});
    Play(0.8f);
    // This second flight starts 0.8 seconds into the first. At 1.4 seconds the light has reached
    // the new end but the effect still runs; at 1.6 the first flight has run out and ends it,
    // though the second is just 0.8 old.
    upgrade->PlayEffect({}, {100, 50, 0});
    Play(0.6f);
    EXPECT_LT(Vector3::Distance(light->transform().position(), {100, 50, 0}), 0.1f);
    EXPECT_FALSE(upgrade->isEnd);
    Play(0.2f);
    EXPECT_TRUE(upgrade->isEnd && !light->activeSelf()) << "the first flight to finish ends the effect";
    Play(1);

    PooledCopy::Note(*effect);
    upgrade->PlayEffect({}, {100, 50, 0});
    Play(0.3f);
    ASSERT_TRUE(PooledCopy::Shelve(*effect, nullptr, true));
    effect->SetActive(true);
    const Vector3 place = light->transform().position();
    Play(0.1f);
    EXPECT_EQ(light->transform().position(), place) << "the next owner hasn't played it yet";
}

TEST_F(ComponentTest, WhatActsByItselfDoesSoForEachOwnerOfAPooledCopy)
{
    const auto plate = Add("plate"), sign = Add("sign");
    const auto icon = Add<Image>("icon", {10, 10}), arrow = Add<Image>("arrow", {10, 10});
    for (Transform* part : {&sign->transform(), &icon->transform(), &arrow->transform()}) {
        part->SetParent(&plate->transform(), false);
        part->SetLocalPosition({50, 0, 0});
    }
    sign->AddComponent<SceneText>()->text = "A";
    const auto opening = New<AnimationClip>();
    opening->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1));
    const auto player = sign->AddComponent<ClipPlayer>();
    player->defaultClip = opening;
    player->Play();
    const auto swelling = icon->gameObject().AddComponent<ScaleTween>();
    swelling->loops = true;
    swelling->duration = 3;
    const auto drift = icon->gameObject().AddComponent<UIRandomTool>();
    drift->enableWalk = true;
    drift->walkX = 1;
    const auto flight = arrow->gameObject().AddComponent<TweenAnimation>();
    // Goes from 50 to 90. Within 19 of 70 after half a second means 51 to 89, that is, under way
    // but at neither end; another second later it has arrived.
    flight->end = {90, 0, 0, 0};
    const auto controller = New<AnimatorController>();
    controller->parameters = {{"isOpen", ControllerParameter::Kind::Bool}};
    const auto lid = sign->AddComponent<Animator>();
    lid->SetController(controller.Get());
    const auto hint = Add("hint");
    hint->transform().SetParent(&plate->transform(), false);
    hint->SetActive(false);
    hint->AddComponent<UIPlayTween>();
    PooledCopy::Note(*plate);
    EXPECT_FALSE(hint->activeSelf());
    for (const char* owner : {"first", "next", "one after a copy that waited without being switched off"}) {
        Play(0.5f);
        EXPECT_NEAR(icon->transform().localPosition().x, 50, 1.01f) << owner;
        EXPECT_NEAR(arrow->transform().localPosition().x, 70, 19) << owner;
        EXPECT_NEAR(sign->transform().localPosition().x, 0.5f, 0.05f) << owner;
        EXPECT_EQ(icon->transform().localScale(), Vector3::One) << owner;
        EXPECT_FALSE(swelling->onComplete) << owner;
        swelling->onComplete = [] {};
        swelling->Play();
        const auto shown = sign->GetComponent<MeshFilter>();
        EXPECT_TRUE(shown && shown->sharedMesh) << owner;
        EXPECT_FALSE(lid->GetBool(NameHash("isOpen"))) << owner;
        lid->SetBool(NameHash("isOpen"), true);
        Play(1);
        EXPECT_EQ(arrow->transform().localPosition().x, 90) << owner;
        // Reads the flag and clears it in one go. The next owner has to find it true again, so the
        // cleared state must not outlive the shelving.
        EXPECT_TRUE(std::exchange(flight->toggleDirection, false)) << owner << ": the first tap plays it forwards";
        // The third argument tells whether the copy is switched off while it waits: true for the
        // first owner, false after that. A copy left on runs for the 0.1 seconds below, yet the
        // clip must still stand at 0.5 and not 0.6 after the next owner's half second.
        ASSERT_TRUE(PooledCopy::Shelve(*plate, plate->transform().parent(), owner == std::string_view("first")));
        Play(0.1f);
        plate->SetActive(true);
    }
}

TEST_F(ComponentTest, WindTakesDragsAndMovesCardsAndFlakes)
{
    const auto field = Add("wind")->AddComponent<UIWindField>();
    field->windField.resize(8);
    field->TouchFlow(2.2f, 3.4f, 10);
    // The gust covers 2.2 to 2.2 + 3.4 = 5.6, and cell i reaches from i - 0.5 to i + 0.5. Cell 2
    // is covered for 0.3 and gets 3, cells 3 to 5 get the full 10, and cell 6 is covered for 0.1
    // and gets 1.
    const float expected[] = {0, 0, 3, 10, 10, 10, 1, 0};
    for (size_t i = 0; i < 8; ++i) EXPECT_NEAR(field->windField[i].x, expected[i], 0.001f);
    int starts = 0, stops = 0;
    field->ChimeStart = [&] { ++starts; };
    field->ChimeStop = [&] { ++stops; };
    field->vel = 0.6f;

    const auto card = Add("card");
    card->transform().SetParent(&field->transform());
    const auto chain = card->AddComponent<DynamicBoneBuiltin>();
    const auto swing = card->AddComponent<UIBoneUpdate>();
    swing->windPower = swing->angularMomentum = 1;
    swing->push = 10;
    swing->damptstop = 3;
    swing->Push();
    const auto label = Add("label"), tip = Add("tip"), tassel = Add("tassel");
    label->transform().SetParent(&card->transform());
    label->AddComponent<UIBoneReposition>();
    tassel->transform().SetPosition({1, 0, 0});
    Author<UIBoneReposition>(*tassel, [&](auto& follower) { follower.bone = &tip->transform(); });
    const auto flakes = card->AddComponent<ParticleSystem>();
    // With emission off, the particle emitted by hand is the only one. It gains -0.01 in each of
    // the 5 frames that make up 0.1 seconds, hence -0.05.
    flakes->emission.enabled = false;
    Author<UIDriftingParticles>(*card, [](auto& drift) { drift.friction = Vector3::One, drift.gravity = 0.01f; });
    flakes->Emit({.position = Vector3(), .velocity = Vector3()}, 1);
    Play(0.1f);
    EXPECT_EQ(starts, 1);
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(field->Sample(-100, 1), field->power[0]);
    EXPECT_NEAR(chain->material.force.x, 100, 0.01f);
    EXPECT_EQ(chain->material.stiffness, 0.1f);
    EXPECT_NE(swing->spin, 0);
    Particle flake;
    flakes->ReadParticles({&flake, 1});
    EXPECT_NEAR(flake.velocity.y, -0.05f, 0.001f);
    tip->transform().SetEulerAngles({0, 0, 90});
    Play();
    EXPECT_NEAR(Mathx::DeltaAngle(label->transform().localEulerAngles().y, -swing->spin), 0, 0.1f);
    EXPECT_EQ(tassel->transform().position(), Vector3::Up);
    swing->angularDrag = 1;
    swing->windPower = 0;
    for (int frame = 0; frame < 300; ++frame) FrameLoop::Step(0.1f);
    const float spin = swing->spin;
    FrameLoop::Step(0.1f);
    EXPECT_EQ(swing->spin, spin) << "it comes to rest at ten frames a second too";

    const auto breeze = Add("breeze")->AddComponent<UIWindField>();
    breeze->windField.resize(11);
    breeze->push = 2;
    const auto drag = Make<PointerEvent>();
    drag->position = {960, 0};
    drag->delta = {192, 0};
    breeze->OnDrag(*drag);
    EXPECT_FLOAT_EQ(breeze->vel, 1);
    EXPECT_FLOAT_EQ(breeze->windField[5].x, 1);
    EXPECT_FLOAT_EQ(breeze->windField[6].x, 1);
    breeze->swingtest = true;
    breeze->tilt = 1;
    std::string heard;
    breeze->ChimeStart = [&] { heard += "chime "; };
    breeze->ChimeStop = [&] { heard += "still "; };
    breeze->SwingStart = [&] { heard += "swing "; };
    breeze->SwingStop = [&] { heard += "rest "; };
    Play();
    breeze->gameObject().SetActive(false);
    EXPECT_EQ(heard, "swing chime still rest ") << "a closed panel doesn't chime on";

    const auto gale = Add("gale")->AddComponent<UIWindField>();
    // Only the last cell has wind, and the snow stands far to the right. The particle's own
    // position is 0, so it feels the wind only if its place is worked out together with the
    // transform.
    gale->windField = {{}, {}, {5, 0, 0, 0}};
    const auto snow = Add("snow");
    snow->transform().SetParent(&gale->transform());
    snow->transform().SetPosition({100, 0, 0});
    const auto snowflakes = snow->AddComponent<ParticleSystem>();
    snowflakes->emission.enabled = false;
    Author<UIDriftingParticles>(*snow, [](auto& drift) { drift.friction = Vector3::One, drift.wind = 1; });
    snowflakes->Emit({.position = Vector3(), .velocity = Vector3()}, 1);
    Play(0.1f);
    snowflakes->ReadParticles({&flake, 1});
    EXPECT_GT(flake.velocity.x, 1) << "the wind of where it is seen";

    Add("calm")->AddComponent<UIWindField>()->TouchFlow(0, 1, 1);
    Play();
    EXPECT_EQ(log.Take("has no cells"), 1);
}

TEST_F(ComponentTest, AFormationChangesPagesAndRefusesWhatDoesNotFit)
{
    const auto card = Add<CanvasGroup>("card", {10, 10});
    const auto swing = card->gameObject().AddComponent<UIBoneUpdate>();
    swing->front = Add<Image>("front", {10, 10}, {}, card.Get());
    swing->back = Add<Image>("back", {10, 10}, {}, card.Get());
    swing->scene = {Graphic::defaultMaterial()};
    const auto formation = Add<UIFormationSlots>("formation", {200, 100});
    formation->aeolian = &card->gameObject();
    formation->sizeCurve = 1;
    formation->rectA = {0, 0, 1.1f, 0};
    formation->bkg.resize(1);
    const auto shown = [&](std::string_view name) { return formation->transform().Find(name)->gameObject().activeSelf(); };

    // Lists of one and of four pages are refused and one of three is taken, empty page included.
    // Pages then count from 0 to 2, so 3 is too high, and with one material in scene the only
    // scene is 0.
    EXPECT_THROW(formation->InitPages({3}), std::out_of_range);
    formation->InitPages({3, 0, 2});
    EXPECT_THROW(formation->InitPages({1, 1, 1, 1}), std::out_of_range);
    EXPECT_THROW(formation->SetNext(3), std::out_of_range);
    EXPECT_THROW(formation->ChangeScene(1), std::out_of_range);
    formation->SetNext(0);
    Play(4);
    // The name holds the page and then the card: 02 is the third card of page 0. Its x of 0.4, and
    // 0.2 for the second of two cards later on, fit a row centred on 0 with steps of 0.4.
    EXPECT_TRUE(shown("aeolian02"));
    EXPECT_NEAR(formation->transform().Find("aeolian02")->position().x, 0.4f, 0.01f);
    EXPECT_EQ(formation->transform().Find("aeolian02")->gameObject().GetComponent<CanvasGroup>()->alpha, 1);

    formation->SetNext(2);
    formation->ChangeScene(0);
    Play(4);
    EXPECT_FALSE(shown("aeolian00"));
    EXPECT_TRUE(shown("aeolian21"));
    EXPECT_NEAR(formation->transform().Find("aeolian21")->position().x, 0.2f, 0.01f);
    formation->InitPages({3, 0, 2});
    formation->SetNext(0);
    Play(4);
    EXPECT_TRUE(shown("aeolian00"));
    EXPECT_FALSE(shown("aeolian21")) << "the page that was shown before";

    formation->backDrops = {Add("left"), Add("right")};
    formation->rectB = {0, 1, 0.5f, 0};
    formation->rectTransform().SetSizeDelta({400, 100});
    Play();
    formation->MoveBackDrops();
    EXPECT_EQ(formation->backDrops[1]->transform().position(), (Vector3{1920 / 1080.0f * 0.5f, 1, 0})) << "the screen's ratio";
    formation->InitPages({3, 0, 2});
    // A new size counts when the formation is shown again: 400 by 100 gives 4 and x = 2, whereas
    // at 200 wide the screen's 1920 / 1080 applies and x is about 0.89.
    for (const auto& [width, ratio] : {std::pair{400.0f, 4.0f}, {200.0f, 1920 / 1080.0f}}) {
        formation->gameObject().SetActive(false);
        formation->rectTransform().SetSizeDelta({width, 100});
        formation->gameObject().SetActive(true);
        formation->MoveBackDrops();
        EXPECT_EQ(formation->backDrops[1]->transform().position().x, ratio * 0.5f) << "shown again, " << width << " wide";
    }
    // The curve falls from 1 in the middle of the row to 0.4 at its ends. The first of three cards
    // is at an end; a lone card counts as the middle, although its row has no width to divide by.
    formation->sizeCurve = ParticleValue(1, AnimationCurve({{0, 1}, {1, 0.4f}}));
    for (const auto& [cards, size] : {std::pair{3, 0.4f}, {1, 1.0f}}) {
        formation->InitPages({cards, 0, 2});
        EXPECT_FLOAT_EQ(formation->transform().Find("aeolian00")->localScale().x, size) << "first of " << cards;
    }
    EXPECT_FLOAT_EQ(formation->AccelerateToPos(9999, {.gameObject = &card->gameObject(), .bone = swing}, 1), 0.02f);
    // With 0.1 to go at speed 0.5, the change is 0.1 - 0.5 = -0.4, so the next step lands exactly.
    // Further out, with 5 to go at speed 4, it is the steady braking v * v / (2 * d) = 16 / 10 =
    // 1.6.
    EXPECT_FLOAT_EQ(UIFormationSlots::AccToDis(0.1f, 0.5f, 1), -0.4f) << "it arrives";
    EXPECT_FLOAT_EQ(UIFormationSlots::AccToDis(5, 4, 1), -1.6f) << "it brakes";
    swing->Flip(true);
    EXPECT_TRUE(swing->back->gameObject().activeSelf() && !swing->front->gameObject().activeSelf());
}

TEST_F(ComponentTest, ACurveListSnapsToAnItemAndNeedsAnAmount)
{
    const auto item = Add<CanvasGroup>("item", {10, 10});
    const auto list = Add("list")->AddComponent<CurveList>();
    list->item = &item->gameObject();
    list->space = 1;
    list->scale = 100;
    list->curvey = AnimationCurve::Linear(0, 0, 1, 1);
    // Several frames pass but one message is expected, so the list must not complain in each
    // frame. It is switched on by hand once amount is set.
    Play(0.1f);
    EXPECT_EQ(log.Take("CurveList"), 1);
    EXPECT_EQ(list->transform().childCount(), 0);

    list->amount = 4;
    list->SetEnabled(true);
    // -1.3 snaps to the nearest whole number, -1, which wraps to item 3 of 4.
    list->scroll = -1.3f;
    Play(6);
    EXPECT_EQ(list->select, 3);
    EXPECT_EQ(list->transform().Child(3)->name(), "item3");
    EXPECT_NEAR(list->transform().Child(3)->localPosition().y, 75, 0.1f);

    list->scroll = 0;
    for (int swipe = 0; swipe < 4; ++swipe) InputDriver::Drag({900, 50}, {0, 1000}, 2);  // faster than half an item a frame
    Play(6);
    // More than 10 in a list of 4, so scroll counts on past the end instead of wrapping. It must
    // come to rest on a whole number and stay there.
    const float rest = list->scroll;
    EXPECT_GT(rest, 10);
    EXPECT_NEAR(rest, Mathx::Round(rest), 0.01f);
    Play(1);
    EXPECT_NEAR(list->scroll, rest, 0.01f);
}
