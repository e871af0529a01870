/*
 * Runs effect components on small scenes and looks at what they leave behind: property blocks,
 * material and global shader state, active flags, particles and trail points. A test builds its
 * objects, lets frames pass with Play(seconds), then checks. Order counts in many of them, because
 * components react to being switched on, and some fields have to be set before that. Several tests
 * put two components on one object, such as a delay and a level, to see that neither undoes what
 * the other did.
 */
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "effects/components/authoring_marks.h"
#include "effects/components/effect_distort_filter.h"
#include "effects/components/effect_hash_table.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/effect_move_towards_camera.h"
#include "effects/components/face_to_camera.h"
#include "effects/components/materials/dissolve_adapters.h"
#include "effects/components/materials/material_property_exposer.h"
#include "effects/components/particle_customizer.h"
#include "effects/components/particle_effect_data.h"
#include "effects/components/particle_system_scale.h"
#include "effects/components/playback/delay_play.h"
#include "effects/components/playback/effect_fade.h"
#include "effects/components/playback/effect_gradient_color.h"
#include "effects/components/playback/effect_light_param.h"
#include "effects/components/screen/screen_effect_auto_adjust.h"
#include "effects/components/trails/polyline_render.h"
#include "effects/components/trails/smooth_trail_renderer.h"
#include "effects/components/trails/trail_clear.h"
#include "effects/components/trails/trail_stop_in_idle.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/object/member_path.h"
#include "host/particles/line_renderers.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "render/utility/add_post_part.h"
#include "support/component_test.h"
#include "support/scoped_manager.h"

#include <algorithm>

using namespace Draxen;

TEST_F(ComponentTest, AParticleFadeWaitsForWhatItDoesNotFade)
{
    const auto effect = Add("effect");
    Renderer& faded = Glowing(effect.Get());
    const auto smoke = Glowing(effect.Get()).gameObject().AddComponent<ParticleSystem>();
    smoke->main.startLifetime = 2;
    const auto fade = effect->AddComponent<Utility::EffectFade>();
    // Fills psTuples from the particle systems under the effect, so it has to come after smoke is
    // added and before psTuples[0] is touched.
    fade->RefreshPSTuple();
    fade->psTuples[0].isFade = false;
    fade->isParticle = true;
    fade->duration = 0.5f;

    int older = 0, calls = 0;
    // The second Play replaces this one, and its callback is dropped: older stays 0.
    fade->Play(1, nullptr, [&](int, Game::EffectData*) { ++older; });
    fade->Play([&] { ++calls; });
    // After 1 second the 0.5 second fade is done, but smoke was only stopped and its particles
    // live up to 2 seconds. The callback waits for them and has come when 2.2 seconds are over.
    Play(1);
    EXPECT_EQ(faded.Block()->GetFloat("_VertexAlpha"), 0);
    EXPECT_EQ(smoke->state(), ParticleState::Stopped);
    EXPECT_EQ(calls, 0);
    Play(1.2f);
    EXPECT_EQ(faded.Block()->GetFloat("_VertexAlpha"), 1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(older, 0);
}

TEST_F(ComponentTest, LevelsShowTheirUnits)
{
    const auto setting = Add("effect")->AddComponent<EffectLevel::EffectLevelSetting>();
    for (int level = 2; level >= -2; --level)
        setting->units.push_back({.target = Add("unit"), .level = static_cast<EffectLevel::Level>(level)});
    std::ranges::sort(setting->units, EffectLevel::EffectUnitComparer());
    const std::tuple<int, LODLevel, std::string> cases[] = {{0, LODLevel::LODLevel0, ".####"},
                                                            {2, LODLevel::LODLevel0, ".##.."},
                                                            {7, LODLevel::LODLevel0, "##..."},
                                                            {0, LODLevel::LODLevel1, "##..."},
                                                            {0, LODLevel::LODLevel2, "....."}};
    // One setting goes through all cases, so Show has to switch units back on as well as off: the
    // first unit is hidden in the first two cases and shown in the third. The string has one
    // character per unit, in the comparer's order.
    for (const auto& [level, lod, expected] : cases) {
        setting->appearanceLodLevel = lod;
        setting->Show(level);
        std::string shown;
        for (const auto& unit : setting->units) shown += unit.target->activeSelf() ? '#' : '.';
        EXPECT_EQ(shown, expected);
    }
    EXPECT_EQ(objects.emplace_back(setting->EditorShow(EffectLevel::Level::Mid))->name, "effect_Mid");
}

TEST_F(ComponentTest, AuthoredTablesKeepTheirEntriesByName)
{
    const auto hashes = New<EffectLevel::EffectHashTable>();
    for (const char* path : {"a", "b", "b"}) hashes->UpdateData(path, std::string("of ") + path);
    EXPECT_LT(*hashes->GetData("a"), *hashes->GetData("b"));
    hashes->RemoveData("a");
    EXPECT_FALSE(hashes->GetData("a"));
    EXPECT_EQ(hashes->GetData("b")->hash, "of b");

    const auto curves = New<ParticleEffect::ParticleEffectData>();
    curves->RegisterCurve("a", {{0, 1}});
    curves->RegisterCurve("b", {{0, 2}});
    curves->UnRegister("a");
    // Taking out "a" leaves "b" as the only entry, and it must still find its own curve with 2,
    // not the removed one with 1.
    EXPECT_EQ(curves->GetCurve("b").Evaluate(0), 2);
    EXPECT_THROW(curves->GetCurve("a"), std::out_of_range);
    curves->RegisterCurve("c", {});
    // The names are now "b" and "c", so this writes a second "b". A table with the same name twice
    // is refused when the copy is made.
    TypeOf<ParticleEffect::ParticleEffectData>().Path("animCurves.keys[1]").Set(curves.Get(), Value::Of(std::string("b")));
    EXPECT_THROW(Instantiate(curves.Get()), std::invalid_argument);
}

TEST_F(ComponentTest, OnlyTwoEffectsDistortAndADelayHoldsOneBack)
{
    std::vector<Ref<GameObject>> effects, distortions;
    for (int i = 0; i < 3; ++i) {
        Renderer& renderer = Glowing(effects.emplace_back(Add("effect")).Get());
        renderer.material()->SetShader(Shader::Find("Effect/Normal Distort").Get());
        distortions.push_back(&renderer.gameObject());
        effects.back()->AddComponent<Utility::EffectDistortFilter>();
    }
    // One of the two places becomes free and the third distortion is switched on by hand. It is
    // off again after the next frames: the filter that was refused at the start keeps its
    // distortion off.
    effects[0]->SetActive(false);
    distortions[2]->SetActive(true);
    Play(0.1f);
    EXPECT_TRUE(distortions[1]->activeSelf());
    EXPECT_FALSE(distortions[2]->activeSelf());
    const auto levels = effects[1]->AddComponent<EffectLevel::EffectLevelSetting>();
    levels->units = {{.target = distortions[1]}};
    levels->Show(EffectLevel::Level::Low);
    // Switching the effect off and on makes its filter decide again. It may allow the distortion,
    // but must not bring back what the level has hidden.
    effects[1]->SetActive(false);
    effects[1]->SetActive(true);
    EXPECT_FALSE(distortions[1]->activeSelf()) << "its level is too low";

    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    Renderer& late = Glowing();
    const auto particles = late.gameObject().AddComponent<ParticleSystem>();
    Author<Tools::DelayPlay>(late.gameObject(), [](auto& delay) { delay.delayTime = 0.2f; });
    late.gameObject().AddComponent<ParticleSystemScale>();
    late.transform().SetLocalScale({1, 1, 3});
    late.EditBlock().SetFloat("_VertexAlpha", 0.5f);
    Play(0.1f);
    EXPECT_FALSE(late.enabled());
    Play(0.2f);
    EXPECT_TRUE(late.enabled());
    EXPECT_EQ(late.Block()->GetFloat("_GlobalScaleZ"), 3);
    EXPECT_EQ(late.Block()->GetFloat("_VertexAlpha"), 0.5f) << "a scaled effect fades as well";

    const auto held = Add("held");
    // While held is off its components don't start, which leaves time to set delayTime after
    // adding DelayPlay.
    held->SetActive(false);
    const auto burst = Add("burst")->AddComponent<ParticleSystem>();
    burst->transform().SetParent(&held->transform());
    burst->main.loop = false, burst->main.startLifetime = 0.1f;
    burst->emission.rateOverTime = 0, burst->emission.bursts = {{.count = {10}}};
    held->AddComponent<Tools::DelayPlay>()->delayTime = 0.2f;
    held->SetActive(true);
    // Particles live 0.1 seconds. Had the burst come at the start, none would be left at 0.25;
    // released at about 0.2, the 10 are still there.
    Play(0.25f);
    EXPECT_EQ(burst->particleCount(), 10) << "what bursts once does so at the end of the delay";

    const auto gradient = late.gameObject().AddComponent<Game::EffectGradientColor>();
    gradient->nodeList = {{particles, Color::Black, Color::White}};
    // The span from 1 to 4 gives a duration of 4 - 1 = 3. It starts a quarter of the way from
    // black to white, hence 0.25.
    gradient->SetGradientTime(1, 4);
    EXPECT_EQ(particles->main.duration, 3);
    EXPECT_EQ(particles->colorOverLifetime.color.Evaluate(0, 0), Color(0.25f, 0.25f, 0.25f));
}

TEST_F(ComponentTest, OneSkillLightShinesAndFollowsItsClip)
{
    const auto first = Add("first"), second = Add("second");
    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    // Intensity rises from 0 to 4 within a second, so sampling at 0.5 gives the 2 in the vector.
    clip->SetCurve("", "EffectLightParam", "intensity", AnimationCurve::Linear(0, 0, 1, 4));
    first->AddComponent<ClipPlayer>()->defaultClip = clip;
    const auto animated = first->AddComponent<Game::EffectLightParam>();
    animated->SetEffectLightEnabled();
    animated->SampleAnimation(0.5f);
    EXPECT_EQ(ShaderGlobals::GetVector("_SkillLightAtten"), (Vector4{100, 2, 0, 0}));

    second->AddComponent<Game::EffectLightParam>()->SetEffectLightEnabled();
    // The second light has taken over by now. Sampling the first at 1 would give an intensity of
    // 4, and switching it off would end the light, if it still wrote to the globals; both must
    // leave the second's state alone.
    animated->SampleAnimation(1);
    first->SetActive(false);
    EXPECT_EQ(ShaderGlobals::GetVector("_SkillLightAtten"), (Vector4{100, 0, 0, 0}));
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_SKILLLIGHT_ON"));
    second->SetActive(false);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_SKILLLIGHT_ON"));
}

TEST_F(ComponentTest, EffectsMindTheCamera)
{
    const auto camera = Add("camera")->AddComponent<Camera>();
    camera->gameObject().tag = "MainCamera";
    // Turned 90 degrees to look along x and tilted 20 degrees down, from above the objects at the
    // origin. Height and tilt must not show in the shifts and in the upright billboard checked
    // below.
    camera->transform().SetPositionAndRotation({70, 5, 0}, Quaternion::Euler({20, 90, 0}));
    const auto shifted = Add("shifted")->AddComponent<ParticleEffect::EffectMoveTowardsCamera>();
    const auto relative = Add("relative")->AddComponent<ParticleEffect::EffectMoveTowardsCameraNew>();
    shifted->distance = relative->distance = 0.3f;
    relative->InitStartPosition();
    const auto facing = Add("facing")->AddComponent<Tools::FaceToCamera>();
    facing->faceType = Tools::FaceToCamera::RenderMode::VerticalBillboard;
    const auto sheet = Add("sheet")->AddComponent<ScreenEffectAutoAdjust>();
    const auto effect = Add("effect");
    const auto pane = Glowing(effect.Get()).gameObject().AddComponent<ScreenEffectAutoAdjust>();
    Renderer& distant = Glowing();
    distant.gameObject().AddComponent<ParticleCustomize::ParticleCustomizer>();
    Play(0.1f);
    EXPECT_EQ(shifted->transform().position(), (Vector3{0.3f, 0, 0}));
    EXPECT_EQ(relative->transform().position(), (Vector3{0.3f, 0, 0}));
    shifted->transform().SetPosition({0, 1, 0});  // by the next effect that uses it
    Play(0.1f);
    EXPECT_EQ(shifted->transform().position(), (Vector3{0.3f, 1, 0}));
    shifted->useAnimation = relative->useAnimation = true;
    Play(0.1f);
    EXPECT_EQ(shifted->transform().position(), (Vector3{0.3f, 1, 0})) << "its animation is over";
    EXPECT_EQ(relative->transform().position(), (Vector3{0.3f, 0, 0}));
    EXPECT_EQ(facing->transform().forward(), Vector3::Right);
    // The height of the view at a distance of 0.31, where Pi / 6 is half of a 60 degree angle:
    // about 0.358.
    EXPECT_NEAR(sheet->transform().localScale().y, 2 * 0.31f * std::tan(Mathx::Pi / 6), 0.001f);
    EXPECT_GT(Vector3::Dot(sheet->transform().forward(), camera->transform().forward()), 0.999f);
    // At 70 away the renderer is left out but stays enabled. With two separate flags, coming near
    // again does not enable what something else has switched off, as the last check shows.
    EXPECT_TRUE(distant.enabled() && distant.leftOut());
    distant.SetEnabled(false);  // as an effect level does
    ASSERT_EQ(pane->transform().parent(), &camera->transform());
    // The pane now hangs on the camera, so switching its effect off no longer reaches it. It hides
    // by a scale of zero instead, and has to go separately when the effect is destroyed.
    for (const bool shown : {false, true}) {
        effect->SetActive(shown);
        Play();
        EXPECT_EQ(pane->transform().localScale() != Vector3::Zero, shown) << "it shows with its effect";
    }
    DestroyNow(effect.Get());
    Play();
    EXPECT_FALSE(pane) << "it leaves the view with its effect";
    EXPECT_TRUE(sheet);
    camera->gameObject().AddComponent<Utility::DisableInPlayMode>();
    EXPECT_FALSE(Manager::CameraManager::worldCamera());

    // Both billboards have to cope with a change of camera: facing has already used the one
    // destroyed here, and early starts with none. They must find the next one once it appears.
    DestroyNow(&camera->gameObject());
    const auto early = Add("in the next scene")->AddComponent<Tools::FaceToCamera>();  // which starts before its camera
    early->faceType = Tools::FaceToCamera::RenderMode::VerticalBillboard;
    Play();
    const auto next = Add("camera of the next scene")->AddComponent<Camera>();
    next->gameObject().tag = "MainCamera";
    next->transform().SetPosition({0, 0, 20});
    Play();
    EXPECT_EQ(facing->transform().forward(), Vector3::Forward);
    EXPECT_EQ(early->transform().forward(), Vector3::Forward);
    EXPECT_FALSE(distant.enabled() || distant.leftOut()) << "it is near enough, but not wanted";
}

TEST_F(ComponentTest, AdaptersDissolveAndClipsReachMaterials)
{
    Renderer &given = Glowing(), &timed = Glowing();
    const auto burning = Author<CharacterDissolveAdapter>(
        given.gameObject(), [](auto& adapter) { adapter.dissolveAmount = 0.5f, adapter.dissolveEdge = 0.1f; });
    Author<CharacterFormDisDissolveAdapter>(timed.gameObject(),
                                            [](auto& adapter) { adapter.dissolveAmount = 1, adapter.dissolveTime = 2; });
    Play(3);
    // From amount 0.5 and edge 0.1: 0.6 is their sum, -10 is -1 / 0.1 and 5 is 0.5 / 0.1.
    EXPECT_EQ(given.Block()->GetVector("_DissolveParam"), (Vector4{0.5f, 0.6f, -10, 5}));
    // 1 in 2 seconds makes 1.5 after 3, so the value runs on past dissolveAmount. The tolerance
    // leaves room for the length of a frame.
    EXPECT_NEAR(timed.Block()->GetVector("_DissolveParam").x, 1.5f, 0.05f);
    EXPECT_TRUE(given.material()->IsKeywordEnabled("_BURNEFFECT_ON"));
    burning->SetRefreshRate(CharacterDissolveAdapter::RefreshRate::Unlimited);
    for (const float amount : {0.25f, 0.75f}) {
        burning->dissolveAmount = amount;
        Play();
        EXPECT_EQ(given.Block()->GetVector("_DissolveParam").x, amount);
    }
    given.gameObject().SetActive(false);
    EXPECT_FALSE(given.Block() || given.material()->IsKeywordEnabled("_BURNEFFECT_ON"));

    const auto exposer = timed.gameObject().AddComponent<MaterialPropertyExposer>();
    auto& floats = exposer->floatPropertyHandler;
    for (int i = 0; i < 9; ++i) floats.AddProperty();
    EXPECT_EQ(floats.propertiesList.size(), 8u);
    floats.propertiesList[2].SetPropertyName("_Glow");
    // Moves "_Glow" from index 2 to 1, so the clip's floatProperty1 now drives it. A name and its
    // value have to go by the same index.
    floats.RemoveProperty(0);
    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    clip->SetCurve("", "MaterialPropertyExposer", "floatProperty1", {{0, 7}});
    const auto player = timed.gameObject().AddComponent<ClipPlayer>();
    player->defaultClip = clip;
    player->Play();
    const auto bind = [](auto& handler, const char* property) {
        handler.AddProperty();
        handler.propertiesList[0].SetPropertyName(property);
    };
    bind(exposer->colorPropertyHandler, "_TintColor");
    bind(exposer->vectorPropertyHandler, "_Flow");
    bind(exposer->booleanPropertyHandler, "_Flip");
    exposer->colorProperty[0] = Color::Red;
    exposer->vectorProperty[0] = {1, 2, 3, 4};
    exposer->booleanProperty[0] = true;
    Play();
    const Ref<Material> driven = timed.material();
    EXPECT_EQ(driven->GetFloat("_Glow"), 7);
    EXPECT_EQ(driven->GetColor("_TintColor"), Color::Red);
    EXPECT_EQ(driven->GetVector("_Flow"), (Vector4{1, 2, 3, 4}));
    EXPECT_EQ(driven->GetFloat("_Flip"), 1);
    const Ref<Material> later = Glowing().sharedMaterial();
    timed.SetSharedMaterial(later.Get());
    Play();
    EXPECT_EQ(later->GetFloat("_Glow"), 7);
}

TEST_F(ComponentTest, AMaterialBurnsUntilTheLastAdapterLeavesIt)
{
    Renderer &first = Glowing(), &second = Glowing();
    const Ref<Material> shared = first.sharedMaterial();
    second.SetSharedMaterial(shared.Get());
    for (Renderer* renderer : {&first, &second}) renderer->gameObject().AddComponent<CharacterDissolveAdapter>();
    // The keyword sits on the shared material, so it has to stay while the second adapter still
    // burns.
    first.gameObject().SetActive(false);
    EXPECT_TRUE(shared->IsKeywordEnabled("_BURNEFFECT_ON"));
    first.gameObject().SetActive(true);
    Play();
    first.gameObject().SetActive(false);
    first.gameObject().SetActive(true);
    EXPECT_TRUE(first.Block() && first.Block()->FindVector(PropertyKey("_DissolveParam").id)) << "it never stands there whole";

    // The second adapter has to let go of the material it started on, not of the one its renderer
    // holds now. Otherwise shared would still have a user after the first is destroyed, and go on
    // burning.
    second.SetSharedMaterial(Glowing().sharedMaterial().Get());
    second.gameObject().SetActive(false);
    DestroyNow(&first.gameObject());
    EXPECT_FALSE(shared->IsKeywordEnabled("_BURNEFFECT_ON"));
}

TEST_F(ComponentTest, ADelayMindsTheLevelOfDetailAndTheEnd)
{
    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    const auto effect = Add("effect");
    Renderer &simple = Glowing(effect.Get()), &rich = Glowing(effect.Get());
    Renderer &heat = Glowing(effect.Get()), &haze = Glowing(effect.Get());  // for the mask of what distorts the picture
    for (Renderer* renderer : {&heat, &haze}) renderer->gameObject().AddComponent<GraphicUtility::AddPostPart>();
    const auto levels = effect->AddComponent<EffectLevel::EffectLevelSetting>();
    using enum EffectLevel::EffectUnit::EffectUnitType;
    levels->units = {{.target = &simple.gameObject(), .targetType = MeshRenderer, .level = EffectLevel::Level::Low},
                     {.target = &rich.gameObject(), .targetType = MeshRenderer, .level = EffectLevel::Level::High},
                     {.target = &heat.gameObject(), .targetType = Particle, .level = EffectLevel::Level::Low},
                     {.target = &haze.gameObject(), .targetType = Particle, .level = EffectLevel::Level::High}};
    Author<Tools::DelayPlay>(*effect, [](auto& delay) { delay.delayTime = 0.2f; });
    // The delay has already switched the renderers off. The chosen level takes effect at its end,
    // when simple and heat come on and the two High units stay off.
    levels->Show(EffectLevel::Level::Low);
    Play(0.1f);
    EXPECT_FALSE(simple.enabled()) << "choosing a level doesn't end the delay";
    Play(0.2f);
    EXPECT_TRUE(simple.enabled() && heat.enabled());
    EXPECT_FALSE(rich.enabled() || haze.enabled()) << "the end of the delay doesn't raise the level";

    // Switching on again starts a new delay of 0.2 seconds. The fade begins within it and has to
    // cancel it, or simple would come on at 0.2, well before the check at 0.4.
    effect->SetActive(false);
    effect->SetActive(true);
    const auto fade = effect->AddComponent<Utility::EffectFade>();
    fade->duration = 1;
    fade->Play(nullptr);
    Play(0.4f);
    EXPECT_FALSE(simple.enabled()) << "it was stopped during the delay";
}

TEST_F(ComponentTest, TrailsAreSmoothedStoppedAndCleared)
{
    const auto line = Add("smooth")->AddComponent<LineRenderer>();
    const auto smooth = line->gameObject().AddComponent<SmoothTrailRenderer>();
    // A frame passes after each step, so the line gets 4 points. One more between each two makes 4
    // + 3 = 7, newest first: index 1 lies between 3 and 2.
    for (float x = 0; x < 4; ++x, Play()) line->transform().SetPosition({x, 0, 0});
    ASSERT_EQ(line->positionCount(), 7);
    EXPECT_EQ(line->positions()[1], (Vector3{2.5f, 0, 0}));
    EXPECT_EQ(smooth->CalculateDynamicSegments({}, {1, 0, 0}, {}, {-1, 0, 0}), 10);
    line->gameObject().SetActive(false);
    line->transform().SetPosition({90, 0, 0});
    line->gameObject().SetActive(true);
    Play();
    EXPECT_EQ(line->positionCount(), 0) << "no streak to where it was shown before";
    line->transform().SetPosition({91, 0, 0});
    Play();
    EXPECT_EQ(line->positionCount(), 2);
    Play(1.1f);
    EXPECT_EQ(line->positionCount(), 0);

    const auto trail = Add("plain")->AddComponent<TrailRenderer>();
    trail->gameObject().AddComponent<TrailRendererClear>();
    const auto sparks = trail->gameObject().AddComponent<ParticleSystem>();
    sparks->emission.enabled = false;
    sparks->Emit({.position = Vector3(), .velocity = Vector3()}, 1);
    trail->gameObject().AddComponent<ParticleSystemTrailClear>();
    trail->gameObject().AddComponent<Utility::TrailStopInIdle>()->posProvider = &trail->transform();
    // The limit for a move within one frame lies between these two: 99 leaves the particle and the
    // trail, 101 clears both, so clears is 1 after the loop.
    for (const float jump : {99.0f, 101.0f}) {
        EXPECT_EQ(sparks->particleCount(), 1);
        trail->transform().Translate({jump, 0, 0});
        Play();
    }
    EXPECT_EQ(sparks->particleCount(), 0);
    EXPECT_EQ(trail->clears, 1);
    Play(0.2f);
    EXPECT_FALSE(trail->emitting);
}

TEST_F(ComponentTest, APolylineLiftsItsPen)
{
    using enum Utility::PolylineRender::PointType;
    const auto line = Add("line")->AddComponent<Utility::PolylineRender>();
    const auto trail = line->gameObject().GetComponent<TrailRenderer>();
    // A START after a MID begins a new stroke. The way from (10, 0) to (10, 5) is travelled with
    // the pen up, and that is where the check at 0.28 seconds finds it.
    line->points = {{{0, 0, 0}, START}, {{10, 0, 0}, MID}, {{10, 5, 0}, START}, {{0, 5, 0}, END}};
    Play(0.2f);
    EXPECT_TRUE(trail->emitting);
    Play(0.08f);
    EXPECT_FALSE(trail->emitting);
    Play(0.4f);
    EXPECT_EQ(line->transform().position(), (Vector3{0, 5, 0}));
    EXPECT_EQ(line->mat->GetFloat("_Intensity"), 2);

    const auto copy = objects.emplace_back(Instantiate(&line->gameObject()))->GetComponent<Utility::PolylineRender>();
    copy->color = Color::Red;
    Play();
    EXPECT_EQ(line->mat->GetColor("_ColorTint"), Color::White) << "a copied line has a colour of its own";
    // The copy must own its material, or destroying the original would take it away too.
    DestroyNow(&line->gameObject());
    Play();
    EXPECT_TRUE(copy->mat);
}

TEST_F(ComponentTest, APolylineLiftsItsPenAlsoWithinAFrame)
{
    using enum Utility::PolylineRender::PointType;
    const auto line = Add("line")->AddComponent<Utility::PolylineRender>();
    const auto trail = line->gameObject().GetComponent<TrailRenderer>();
    // The gap is 0.5 long here, against 5 in the test above, so the line can cross it in less than
    // one frame. The pen still has to be up at the end of some frame, or the trail would join both
    // strokes.
    line->points = {{{0, 0, 0}, START}, {{5, 0, 0}, MID}, {{5, 0.5f, 0}, START}, {{0, 0.5f, 0}, END}};
    bool isLifted = false;  // when the trail looks
    for (int frame = 0; frame < 30; ++frame) {
        Play(0.02f);
        isLifted |= !trail->emitting;
    }
    EXPECT_TRUE(isLifted);
    EXPECT_TRUE(line->isFinished);
}
