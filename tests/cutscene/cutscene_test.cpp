#include "support/cutscene_test.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "cutscene/dynamic_timeline.h"
#include "cutscene/environment_handle.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/tracks/track_frame.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/device/whole_file.h"
#include "host/object/member_path.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/quality/quality_manager.h"
#include "resources/pack/bundle_builder.h"
#include "resources/pack/source_text.h"
#include "weather/weather_profile.h"
#include "weather/weather_system.h"

using namespace Draxen;
using namespace Draxen::Timeline;
using StoryTelling::EnvironmentHandle;

namespace
{

constexpr char Figure[] = R"({"isMain": true, "modelID": "assets", "templateID": "Assets/Res/Cutscene/Actors/Keeper.prefab"})";

/// Has a place for each way in which the table can reach into a clip.
struct PropsClip : ClipOf<PlayableBehaviour> {
    std::vector<Ref<Object>> props{2};
    Ref<Object> tool;
    int branch = 0;

    void Fill(PlayableBehaviour&, PlayableGraph) override { branch = trackBranchID; }
    static void Describe(TypeBuilder<PropsClip>& t)
    {
        t.Name("PropsClip").Base<TimelineClipAsset>();
        t.Saved("props", &PropsClip::props);
        t.Saved("tool", &PropsClip::tool);
    }
};
const Registered<PropsClip> registered;

class Cutscenes : public CutsceneTest
{
protected:
    Ref<TimelineTrack> AddBound(std::string_view kind, std::string_view fields = "{}")
    {
        const auto track = AddFamily("LuaMessage", 0, 5);
        Bind(track, Create<RefAsset>(kind, fields));
        return track;
    }
    Ref<GameObject> Bound(const Ref<TimelineTrack>& track) const { return director().Binding(track.Get()).As<GameObject>(); }
    void Prepare(bool async)
    {
        Load();
        if (!async) return cut->Preload();
        Run("isReady = false cut:AsyncPreload(function() isReady = true end)");
        ASSERT_TRUE(PlayUntil("isReady"));
    }
    static void UseSampleActors()
    {
        Run("for _, name in ipairs {'cloneMainPlayer', 'createNpc', 'createDynamicNpc', 'createTargetOnSlot'} do "
            "answers[name] = function(...) return require('game.cutscene_commands')[name](nil, ...) end end");
    }
};

TEST_ALONE(Cutscenes, TheManagerKeepsThemInOrderWhateverTheirFlagsBecome)
{
    const auto manager = AppFacade::cutsceneManager;
    EXPECT_EQ(manager->GetRequireSceneName("Arrival"), "meadow");
    Run("first = manager:LoadCutscene('Arrival', commands) first.name = 'first' second = manager:LoadCutscene('Lost', commands)");
    EXPECT_EQ(log.Count(LogType::Warning, "Cutscene/Timeline/Lost 脚本动画资源不存在"), 1);
    log.Take("脚本动画资源不存在");
    EXPECT_TRUE(
        Lua<bool>("manager.currentCutscene == second and manager.currentPresetCutscene == first and "
                  "manager:FindCutscene('first') == first and manager:GetAllCutscene().Count == 2 and "
                  "manager:GetAllPresetCutscene().Count == 1"));
    EXPECT_EQ(Lua<int>("first:GetTick()"), static_cast<int32_t>(Clock::Now()));
    EXPECT_FALSE(manager->CheckPlayingValid());
    Run("manager:DestroyCutscene(second) first:Preload()");
    EXPECT_TRUE(manager->CheckPlayingValid());
    Run("first.controlCamera = false manager:DestroyCutscene(first) manager:DestroyCutscene(first) first:Play()");
    EXPECT_FALSE(manager->IsPlaying() || manager->IsControlCamera());
}

TEST_ALONE(Cutscenes, TheEndIsReportedOnlyWhenItPlaysThrough)
{
    AddFamily("LuaMessage", 0, 4);
    data->willAnimateCamera = data->isCameraCutscene = true;
    Run("local messages = require 'messages' messages.on('onTimelineEnd', 0, function() commands:ended() end) "
        "messages.on('onTimelineDestroy', 1, function(which) commands:destroyed(which == cut) end) "
        "messages.on('updateDuration', 1, function(f) part = f end)");
    Begin();
    PlayTo(1);
    Run("cut:RebuildPlayer() cut:Pause()");
    Play(0.1);
    EXPECT_NEAR(Lua<float>("part"), 0.25, 0.01);
    EXPECT_FALSE(cut->IsEnd());
    Run("cut:StepTo(20000)");
    EXPECT_EQ(director().time(), 10000);
    Run("cut:Stop() cut:PlayByTime(3.5)");
    EXPECT_EQ(Heard(), "");
    Play(0.6);
    EXPECT_EQ(Heard(), "ended() destroyed(true)");
    EXPECT_TRUE(cut->IsEnd());
    EXPECT_FALSE(AppFacade::cutsceneManager->CheckPlayingValid());
    EXPECT_EQ(log.Take("Cutscene Director Done ErrorFalseFalse"), 1);
}

TEST_ALONE(Cutscenes, NewQualitySettingsSkipNoFramesOfItsCharacters)
{
    data->willAnimateCamera = true;
    const auto quality = AppFacade::qualityManager;
    quality->current->charAnim.animatorLodLevel = Quality::AnimatorLodLevel::SkipFrameAndLerp;
    quality->RefreshApplyAnimatorLOD();
    EXPECT_TRUE(AnimatorLod::enabled);
    Begin();
    quality->RefreshApplyAnimatorLOD();
    EXPECT_FALSE(AnimatorLod::enabled);
    Destroy();
    EXPECT_TRUE(AnimatorLod::enabled);
}

TEST_ALONE(Cutscenes, BothPreparationsBindTheSameObjects)
{
    UseSampleActors();
    Run("function answers.createTargetOnSlot() return Draxen.Utility.PUtil.CreatePrimitiveGameObject(1) end");
    const auto rock = GameObject::Create("rock");
    rock->transform().SetParent(&GameObject::Create("root")->transform());
    const struct {
        Ref<TimelineTrack> track;
        const char* name;
        int layer;
    } cases[] = {
        {AddBound("ModelAvatar", Figure), "Keeper(Clone)", 12},
        {AddBound("ModelAvatar", R"({"isMain": true, "modelID": "30101", "templateID": "30101_skeleton"})"),
         "30101_skeleton(Clone)", 12},
        {AddBound("PlayerAvatar"), "CutsceneMainPlayer", -1},
        {AddBound("NpcAvatar", R"({"id": 4})"), "character 4", -1},
        {AddBound("DynamicNpcAvatar", R"({"isMain": true, "bindName": "guide"})"), "guide", -1},
        {AddBound("RefEmptyTransform"), "", 0},
    };
    const auto inScene = AddBound("RefSceneObject", R"({"objectPath": "rock"})");
    const auto stored = AddBound("RefTemplate", R"({"templatePath": "Assets/Res/Props/Bubble.prefab"})");
    const auto onSlot = AddBound("CharacterAvatar", R"({"slot": 2})");
    const auto shared = AddFamily("LuaMessage", 0, 5);
    Bind(shared, data->reference[0].refAsset);
    data->reference.push_back({true, {}, {}, New<NoneRef>(), Create<RefAsset>("NpcAvatar", R"({"id": 5})")});

    for (const bool async : {true, false}) {
        Prepare(async);
        for (const auto& [track, name, layer] : cases) {
            const auto object = Bound(track);
            ASSERT_TRUE(object) << name;
            EXPECT_EQ(object->name, name);
            EXPECT_EQ(object->transform().parent(), cut->cutsceneRoot().Get()) << name;
            EXPECT_TRUE(layer < 0 || object->layer == layer) << name;
        }
        EXPECT_FALSE(Bound(cases[0].track)->GetComponent<Animator>()->controller());
        EXPECT_EQ(Bound(cases[2].track)->InChildren<SkinnedMeshRenderer>()->gameObject().layer, 11);
        EXPECT_EQ(Bound(shared), Bound(cases[0].track));
        EXPECT_EQ(Bound(inScene), rock);
        EXPECT_FALSE(Bound(stored)->scene());
        EXPECT_EQ(Bound(onSlot)->name, "CutscenePlayer2");
        EXPECT_FALSE(GameObject::Find("character 5"));
        Destroy();
        EXPECT_EQ(rock->transform().parent()->name(), "root");
    }
}

TEST_ALONE(Cutscenes, TheTimelineTakesOverCharactersOfTheGame)
{
    Run("villager = require('game.actors').Actor('Tom', Vector4(0, 0, -12, 180), 1, 'villager')");
    ASSERT_TRUE(PlayUntil("villager.entity and villager.entity.modelView.skeletonView.skeletonRoot"));
    Play(1);  // his mesh shows
    const auto track = AddBound("NpcAvatar", R"({"bindType": 1})");
    for (const auto& [async, character] : {std::pair{false, "villager"}, {true, "dz.me"}}) {
        Run(Format("function answers.createNpc() return {0}.entity.modelView.gameObject end", character));
        Prepare(async);
        const Ref<Animator> animator = Bound(track)->GetComponent<Game::ModelView>()->animator();
        const auto skin = animator->gameObject().InChildren<SkinnedMeshRenderer>();
        EXPECT_FALSE(animator->controller()) << character;
        EXPECT_EQ(skin->transform().parent(), &animator->transform()) << character;
        EXPECT_EQ(skin->gameObject().layer, 12) << character;
        EXPECT_EQ(skin->Block()->GetFloat("_DarkCharacterCtrlTimeline"), 1) << character;
        Destroy();
        EXPECT_FALSE(skin->Block()) << character;
    }
}

TEST_ALONE(Cutscenes, OtherPhysiquesAndLesserCharactersAreLeftOut)
{
    const auto addGroup = [&](const char* name) {
        const auto track = AddFamily("ScreenShot", 0, 1);
        Bind(track, Create<RefAsset>("NpcAvatar", Format(R"({{"id": {0}}})", name)));
        timeline->rootTracks.pop_back();
        timeline->CreateTrack<GroupTrack>(name)->children = {track};
    };
    addGroup("10004"), addGroup("10005");
    Begin();
    EXPECT_EQ(Heard(), "createNpc(10004)");
    Run("cut:HideCutsceneGroups {'', '10004'} cut:RebuildPlayer()");
    Play(0.2);
    EXPECT_EQ(Heard(), "");
    Run("cut:ShowCutsceneGroup('10005') cut:RebuildPlayer()");
    Play(0.2);
    EXPECT_EQ(Heard(), "screenShotEvent()");
    Destroy();
    for (const auto& group : timeline->rootTracks) EXPECT_FALSE(group->muted);

    AddBound("DynamicNpcAvatar", R"({"bindName": "extra"})");
    AddBound("PlayerAvatar");
    for (const int limit : {2, 1}) {
        AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
        AppFacade::qualityManager->current->cache.cutsceneCharSize = limit;
        Load();
        cut->hightLightTrackID = 10005;
        cut->Preload();
        EXPECT_EQ(Heard(), Format("createNpc(10005) {0}cloneMainPlayer()", limit == 2 ? "createDynamicNpc(extra) " : ""));
        Destroy();
    }
}

TEST_ALONE(Cutscenes, ReferencesComeByTimeFromTheScriptsAndFromANewScene)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    const auto late = AddBound("RefEmptyTransform", R"({"loadTime": 1.5, "unloadTime": 2})");
    const auto guest = AddBound("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})");
    const auto gate = AddBound("RefSceneObject", R"({"objectPath": "gate"})");
    AddFamily("SceneReBind", 1, 2);
    Begin();
    const auto built = GameObject::Create("gate");
    built->transform().SetParent(&GameObject::Create("root")->transform());
    EXPECT_FALSE(cut->SetDynamicRef("host", built.Get()));
    EXPECT_TRUE(cut->SetDynamicRef("guest", built.Get()));
    EXPECT_EQ(Bound(guest), built);
    EXPECT_FALSE(Bound(gate));
    PlayTo(1.4);
    EXPECT_EQ(Bound(gate), built);
    EXPECT_FALSE(Bound(late));
    PlayTo(1.6);
    EXPECT_TRUE(Bound(late) && Created(0));
    PlayTo(2.1);
    cut->StepTo(1.7);
    Play(0.1);
    EXPECT_FALSE(Created(0));
}

TEST_ALONE(Cutscenes, WhatIsBoundAgainAsItWasRestartsNothing)
{
    const auto gate = GameObject::Create("gate");
    gate->transform().SetParent(&GameObject::Create("root")->transform());
    const auto track = AddFamily("LuaMessage", 0, 9, R"({"template": {"beginMessage": "begin"}})");
    const auto bindTool = [&](const Ref<RefAsset>& record) {
        const auto key = New<ClipRef>();
        key->clip = AddClip(track, "PropsClip", 0, 9)->asset;
        key->fieldInfo = key->clip->Class()->FindMember("tool");
        data->reference.push_back({true, {}, {}, key, record});
    };
    bindTool(Create<RefAsset>("RefSceneObject", R"({"objectPath": "gate"})"));
    bindTool(Create<RefAsset>("RefInstanceAsset", R"({"bindType": 2, "bindName": "guest"})"));
    AddFamily("SceneReBind", 1, 2);
    Begin();
    PlayTo(1.5);
    EXPECT_EQ(Heard(), "begin()");
    for (const char* heard : {"begin()", ""}) {
        cut->SetDynamicRef("guest", gate.Get());
        Play(0.1);
        EXPECT_EQ(Heard(), heard);
    }
}

TEST_ALONE(Cutscenes, AdjustmentsCountFromTheNextGraphOn)
{
    AddTrack("MultiGameModeCreatTrack");
    const auto logos = Create<TimelineTrack>("InputLogoTrack");
    timeline->CreateTrack<GroupTrack>("names")->children = {logos};
    AddClip(logos, "InputLogoClip", 0, 1);
    AddClip(AddTrack("LuaMessageTrack"), "TeamModeCreatClip", 1, 9);
    constexpr char adjust[] =
        "cut:HideCutsceneGroups {'nobody', 'names'} cut:SetCutsceneTopLogoName({'Ann', 'Guard'}, {}) "
        "cut:ShowCutsceneGroup('names')";
    Prepare(true);
    EXPECT_EQ(Heard(), "creatTeamModel(0 ? ?)");
    cut->SetSpeed(2);
    Run(adjust);
    cut->Play();
    EXPECT_EQ(Heard(), "creatTeamModel(0 ? ?) creatMultiTeamModel()");
    EXPECT_EQ(director().graph().Root(0).speed(), 2);
    PlayTo(0.5);
    cut->Pause();
    PlayableGraph graph = director().graph();
    Run(adjust);
    cut->Play();
    EXPECT_EQ(director().graph(), graph);
    EXPECT_EQ(Heard(), "");

    cut->Stop();
    cut->Evaluate(0.5);
    graph = director().graph();
    Run(adjust);
    EXPECT_TRUE(graph.IsValid());
    cut->Evaluate(0.6);
    EXPECT_FALSE(graph.IsValid());
}

TEST_ALONE(Cutscenes, WhatComesIntoAClipRestartsOnlyItsTrack)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    const auto effect = AddFamily("ScreenEffect", 0, 9)->clips[0]->asset;
    const auto record = Create<RefAsset>("RefEmptyTransform", R"({"loadTime": 1})");
    record->name = "spark";
    const auto key = New<ClipRef>();
    key->clip = effect;
    key->fieldInfo = effect->Class()->FindMember("templateObject");
    data->reference.push_back({true, {}, {}, key, record});
    AddFamily("StoryBranch", 0, 9, R"({"template": {"jumpArray": [5, 6]}})");
    Run("function answers.chooseBranch() return true end");
    Begin();
    PlayTo(0.9);
    EXPECT_FALSE(GameObject::Find("spark(Clone)"));
    PlayTo(1.2);
    ASSERT_TRUE(GameObject::Find("spark(Clone)"));
    EXPECT_EQ(GameObject::Find("spark(Clone)")->transform().parent(), &Camera::Main()->transform());
    EXPECT_EQ(Heard(), "chooseBranch(? 0)");

    const Ref<GameObject> lost = &Camera::Main()->gameObject(), next = Instantiate(lost.Get());  // as a new scene does
    DestroyNow(lost.Get());
    Play(0.1);
    ASSERT_TRUE(GameObject::Find("spark(Clone)"));
    EXPECT_EQ(GameObject::Find("spark(Clone)")->transform().parent(), &next->transform());
}

TEST_ALONE(Cutscenes, ABrokenProgressBarAndMissingQualitySettingsHoldNothingUp)
{
    data->willAnimateCamera = data->isCameraCutscene = true;
    AddBound("RefEmptyTransform", R"({"loadTime": 0.5})");
    Run("require('messages').on('updateDuration', 1, function() error('no bar') end)");
    Begin();
    PlayTo(1);
    EXPECT_TRUE(Created(0));
    EXPECT_GT(log.Take("no bar"), 0);
    AppFacade::qualityManager->current = nullptr;
    Destroy();
    EXPECT_FALSE(GameObject::Find("STORY_CANVAS"));
}

TEST_ALONE(Cutscenes, BrokenFieldPathsAndCommandsEndOnlyTheirOwnStep)
{
    const auto clip = AddClip(AddTrack("LuaMessageTrack"), "PropsClip", 0, 1)->asset.As<PropsClip>();
    const auto hop =
        Create<RefAsset>("RefProjectAsset", R"({"assetPath": "Assets/Res/Character/Figure", "subAssetName": "Hop"})");
    SerializableType damaged(&TypeOf<PropsClip>());
    damaged.data.back() = '?';
    damaged.OnAfterDeserialize();
    EXPECT_EQ(log.Take("Can't find type; 'PropsCli?'"), 1);
    const auto element = [&](int index) {
        FieldInfoAndIndex step{.index = index};
        step.SetFieldInfo(*clip->Class()->FindMember("props"));
        return step;
    };
    const FieldInfoAndIndex steps[] = {{damaged, "props", 0}, element(2), element(1)};
    for (const FieldInfoAndIndex& step : steps) {
        const auto key = New<ClipFieldInfoRef>();
        key->clip = clip;
        key->fieldInfos = {step};
        data->reference.push_back({false, {}, {}, key, hop});
    }
    const auto chosen = New<ClipRef>();
    chosen->clip = clip;
    chosen->fieldInfo = clip->Class()->FindMember("tool");
    data->reference.push_back({false, {}, {}, chosen, hop});
    AddFamily("LuaMessage", 0, 1, R"({"template": {"beginMessage": "fail", "endMessage": "goOn"}})");
    Run("function answers.fail() error('out of lines') end rawset(commands, 'extraInfo', {branchID = 3})");
    for (const bool async : {false, true}) {
        Prepare(async);
        cut->Play();
        PlayTo(2);
        EXPECT_EQ(log.Take("Cutscene Ref Error, "), 1);
        EXPECT_EQ(log.Take("out of lines"), 1);
        EXPECT_EQ(Heard(), "fail() goOn()");
        EXPECT_FALSE(clip->props[0]);
        EXPECT_TRUE(std::exchange(clip->props[1], nullptr).As<AnimationClip>());
        EXPECT_TRUE(std::exchange(clip->tool, nullptr).As<AnimationClip>());
        EXPECT_EQ(clip->branch, 3);
        Destroy();
    }
    EXPECT_FALSE(clip->cmdLua("goOn").kind != Kind::None || clip->env);
}

TEST_ALONE(Cutscenes, EachHasItsOwnEnvironmentAndLeavesItsAssetsAlone)
{
    using namespace PostProcessing;
    data->pps = New<PostProcessProfile>();
    data->pps->AddSettings<Bloom>()->intensity.Override(3);
    data->weather = New<Weather::WeatherProfile>();

    Prepare(false);
    const auto first = cut;
    Load("Arrival");
    UseSampleActors();
    cut->Preload();
    const auto env = first->initializer->env;
    EXPECT_EQ(EnvironmentHandle::Peek(), cut->initializer->env);
    EXPECT_FALSE(EnvironmentHandle::GetCamera(env));
    const Ref<Camera> second = EnvironmentHandle::GetCamera(nullptr)->InitSecondCamera();
    EXPECT_EQ(second->targetDisplay, 12);
    first->SwitchCanvasRenderMode(true);
    EXPECT_EQ(EnvironmentHandle::GetUI(env)->canvas->renderMode(), CanvasMode::Camera);
    EXPECT_EQ(EnvironmentHandle::GetUI(nullptr)->canvas->renderMode(), CanvasMode::Overlay);

    const auto pps = EnvironmentHandle::GetPPS(env);
    const auto volume = pps->ppv;
    EXPECT_EQ(volume->priority, 20);
    EXPECT_EQ(volume->profile()->GetSettings<Bloom>()->intensity.value, 3);
    pps->ModifyBloom({});
    pps->ModifyColorFilter({});
    const auto weather = EnvironmentHandle::GetWeather(env);
    weather->ModifyFogNotSave(1, 2, 3);
    const auto ownWeather = weather->profile;
    EXPECT_EQ(ownWeather->fog.settings.fog.fogWeight, 3);

    AppFacade::cutsceneManager->DestroyCutscene(first);
    EXPECT_EQ(EnvironmentHandle::Peek(), cut->initializer->env);
    Destroy();
    EXPECT_FALSE(volume || second || ownWeather || GameObject::Find("STORY_CANVAS"));
    EXPECT_EQ(data->pps->settings.size(), 1u);
    EXPECT_EQ(data->pps->GetSettings<Bloom>()->intensity.value, 3);
    EXPECT_NE(data->weather->fog.settings.fog.fogWeight, 3);
}

TEST_ALONE(Cutscenes, TheWeatherOfACutsceneOutlastsTheOthers)
{
    data->weather = New<Weather::WeatherProfile>();
    const auto manager = AppFacade::cutsceneManager;
    const auto weatherOf = [](const auto& cutscene) {
        return EnvironmentHandle::GetWeather(cutscene->initializer->env)->profile;
    };
    const auto& shown = Weather::WeatherSystem::instance().timelineProfile;
    UseSampleActors();
    Prepare(false);
    const auto first = cut;
    const auto prepare = [&](const char* name) {
        Load(name);
        cut->Preload();
        return cut;
    };
    manager->DestroyCutscene(prepare("Arrival"));
    EXPECT_EQ(shown, weatherOf(first));
    manager->DestroyCutscene(prepare("DefaultSplash"));
    EXPECT_EQ(shown, weatherOf(first));
    const auto next = prepare("DefaultSplash");
    manager->DestroyCutscene(first);
    Play(0.1);
    EXPECT_TRUE(shown && shown == weatherOf(next));
    manager->DestroyCutscene(next);
    EXPECT_FALSE(shown);
}

TEST_ALONE(Cutscenes, ARebuiltCharacterIsTakenOver)
{
    Prepare(false);
    const auto view = AppFacade::me()->modelView;
    const Ref<Transform> model = &view->animator()->transform();
    Transform* const home = model->parent();
    ASSERT_TRUE(view->animatorView()->enableController);
    cut->DefineCutsceneLocation({1, 2, 3}, 90);
    cut->CatchChangedNpc(view.Get(), nullptr);
    EXPECT_EQ(model->parent()->position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(model->gameObject().tag, "Player");
    Destroy();
    ASSERT_TRUE(model);  // he outlives the cutscene
    EXPECT_EQ(model->parent(), home);
    EXPECT_TRUE(view->animatorView()->enableController);
}

TEST_ALONE(Cutscenes, ACopyOfThePlayerKeepsItsColoursWhenHeChangesHis)
{
    UseSampleActors();
    const auto track = AddBound("PlayerAvatar");
    Game::ShaderView& view = *AppFacade::me()->modelView->shaderView;
    view.SetTransparentAlpha(0.5f, Game::ModelPart::All);  // he shows pooled materials
    Prepare(false);
    std::vector<Ref<SkinnedMeshRenderer>> skins;
    Bound(track)->Collect(skins, true);
    const auto colours = [&] {
        std::vector<Color> found;
        for (const auto& skin : skins) found.push_back(skin->sharedMaterial()->GetColor("_MainColor"));
        return found;
    };
    const std::vector<Color> before = colours();
    EXPECT_TRUE(std::ranges::any_of(before, [](const Color& colour) { return colour != Color::White; }));
    view.SetTransparentAlpha(1, Game::ModelPart::All);  // and gives them back
    EXPECT_EQ(colours(), before);
}

TEST_ALONE(Cutscenes, WhatTheScriptsWriteIntoClipsIsTakenBack)
{
    const auto camera = AddClip(AddTrack("CameraAnimTrack"), "CameraAnimClip", 0, 1)->asset;
    const auto logos = Create<TimelineTrack>("InputLogoTrack");
    timeline->CreateTrack<GroupTrack>("names")->children = {logos};
    const auto logo = AddClip(logos, "InputLogoClip", 0, 1, R"({"topLogoIndex": 1, "template": {"titleStr": "kept"}})")->asset;
    const auto read = [](const Ref<ClipAsset>& clip, std::string_view path) { return clip->Class()->Path(path).Get(clip.Get()); };
    data->updateCameraPosUseRolePos = true;
    Prepare(false);
    cut->DefineCutsceneLocation({1, 2, 3}, 90);
    cut->SetCutsceneTopLogoName({"A", "B", "C"}, {{}, {}, {}, {1, 0, 0, 1}});
    EXPECT_EQ(read(camera, "template.offset").As<Vector3>(), (Vector3{1, 2, 3}));
    EXPECT_EQ(read(camera, "template.rotation").As<Quaternion>(), Quaternion::Euler({0, 90, 0}));
    EXPECT_EQ(read(logo, "template.nameStr").As<std::string>(), "C");
    EXPECT_EQ(read(logo, "template.titleStr").As<std::string>(), "kept");
    EXPECT_EQ(read(logo, "template.titleColor").As<Color>(), (Color{1, 0, 0, 1}));
    Destroy();
    EXPECT_EQ(read(camera, "template.offset").As<Vector3>(), Vector3());
    EXPECT_EQ(read(logo, "template.nameStr").As<std::string>(), "");
}

TEST_ALONE(Cutscenes, TwoPlaybacksOfOneTimelineLeaveEachOtherAlone)
{
    const auto camera = AddClip(AddTrack("CameraAnimTrack"), "CameraAnimClip", 0, 1)->asset;
    const auto offset = [&] { return camera->Class()->Path("template.offset").Get(camera.Get()).As<Vector3>(); };
    AddFamily("LuaMessage", 0, 5, R"({"template": {"beginMessage": "begin"}})");
    AddFamily("CameraControl", 0, 5, R"({"template": {"isShowMainpanel": true}})");
    AddFamily("PostProcess", 0, 5, R"({"profile": {"colorFilter": {"enabled": true}}})");
    Bind(AddFamily("Bind", 0, 5, R"({"isNoneParent": true})"), Create<RefAsset>("RefEmptyTransform"));
    data->updateCameraPosUseRolePos = true;
    Prepare(false);
    const auto first = cut;
    const auto firstAnchor = Created(0).As<GameObject>();
    first->DefineCutsceneLocation({1, 0, 0}, 0);
    Run("later = manager:LoadCutscene('DefaultSplash', {begin = function() hasBegun = true end}) later:Preload()");
    cut = AppFacade::cutsceneManager->currentCutscene();
    cut->DefineCutsceneLocation({2, 0, 0}, 0);
    const Ref<Object> anchor = Created(0);

    first->Play();
    Play(0.1);
    EXPECT_EQ(Heard(), "begin() exitCameraControlMast()");
    EXPECT_EQ(firstAnchor->transform().parent(), first->cutsceneRoot().Get());
    EXPECT_TRUE(!first->initializer->isInTimelineCamera && cut->initializer->isInTimelineCamera);
    EXPECT_FALSE(EnvironmentHandle::GetPPS(cut->initializer->env)->ppv);
    AppFacade::cutsceneManager->DestroyCutscene(first);
    Play(0.1);
    EXPECT_TRUE(anchor && Created(0) == anchor);
    EXPECT_EQ(offset(), Vector3(2, 0, 0));
    cut->Play();
    Play(0.1);
    EXPECT_TRUE(Lua<bool>("hasBegun"));
    AppFacade::cutsceneManager->DestroyCutscene(cut);
    EXPECT_EQ(offset(), Vector3::Zero);
}

TEST_ALONE(Cutscenes, EachWhoWaitsForThePreparationIsTold)
{
    AddBound("ModelAvatar", Figure);
    Load();
    Run("told = 0 for i = 1, 2 do cut:AsyncPreload(function() told = told + 1 if i == 1 then error('not ready') end end) end");
    ASSERT_TRUE(PlayUntil("told == 2"));
    EXPECT_EQ(log.Take("not ready"), 1);
    Run("cut:AsyncPreload(function() told = told + 1 end)");
    EXPECT_EQ(Lua<int>("told"), 3);
}

TEST_ALONE(Cutscenes, WhatItHasMadeEndsWithItWhereverItStands)
{
    std::string fields = Figure;
    fields.insert(1, R"("bindType": 1, )");
    AddBound("ModelAvatar", fields);
    const auto freed = AddFamily("Bind", 0, 0.1, R"({"isNoneParent": true})");
    const auto anchor = Create<RefAsset>("RefEmptyTransform");
    anchor->name = "anchor";
    Bind(freed, anchor);
    Begin();
    PlayTo(0.3);
    EXPECT_FALSE(GameObject::Find("Keeper(Clone)")->transform().parent());
    Destroy();
    EXPECT_FALSE(GameObject::Find("Keeper(Clone)") || GameObject::Find("anchor"));
}

TEST_ALONE(Cutscenes, TheSceneGetsItsObjectsBackAsTheyWere)
{
    const Ref<GameObject> root = GameObject::Create("root"), gate = GameObject::Create("gate");
    gate->transform().SetParent(&root->transform());
    const auto animator = gate->AddComponent<Animator>();
    animator->applyRootMotion = true;
    Bind(AddFamily("Bind", 0, 5, R"({"isNoneParent": true})"),
         Create<RefAsset>("RefSceneObject", R"({"bindType": 1, "objectPath": "gate"})"));
    Load();
    cut->Preload();
    const auto first = cut;
    Load();
    cut->Preload();
    first->Play();
    Play(0.5);
    EXPECT_EQ(gate->transform().parent(), first->cutsceneRoot().Get());
    cut->Evaluate(1);
    EXPECT_EQ(gate->transform().parent(), cut->cutsceneRoot().Get());
    Play(0.5);
    EXPECT_EQ(gate->transform().parent(), first->cutsceneRoot().Get());
    AppFacade::cutsceneManager->DestroyCutscene(first);
    Play(0.1);
    ASSERT_TRUE(gate);
    EXPECT_FALSE(animator->applyRootMotion);
    Destroy();
    Play(0.1);
    ASSERT_TRUE(gate);
    EXPECT_EQ(gate->transform().parent(), &root->transform());
    EXPECT_TRUE(animator->applyRootMotion);
}

TEST_ALONE(Cutscenes, WhatALeavingCharacterHoldsGoesHomeAtTheEnd)
{
    const Ref<GameObject> root = GameObject::Create("root"), lamp = GameObject::Create("lamp");
    lamp->transform().SetParent(&root->transform());
    std::string fields = Figure;
    fields.insert(1, R"("unloadTime": 1, )");
    AddBound("ModelAvatar", fields);
    Bind(AddFamily("Bind", 0, 0.2, R"({"isNoneParent": true})"), Create<RefAsset>("RefSceneObject", R"({"objectPath": "lamp"})"));
    AddFamily("LuaMessage", 0, 9);
    data->willAnimateCamera = data->isCameraCutscene = true;
    Begin();
    PlayTo(0.5);
    const Ref<GameObject> keeper = GameObject::Find("Keeper(Clone)");
    lamp->transform().SetParent(&keeper->transform());
    PlayTo(1.5);
    EXPECT_FALSE(keeper && keeper->activeInHierarchy());
    Destroy();
    Play(0.1);
    ASSERT_TRUE(lamp);
    EXPECT_EQ(lamp->transform().parent(), &root->transform());
    EXPECT_FALSE(keeper);
}

TEST_ALONE(Cutscenes, EachHasAPartyOfItsOwnAndPeopleComeBackAfterTheLast)
{
    AddClip(AddTrack("TeamModeCreatTrack"), "TeamModeCreatClip", 0, 9, R"({"posIndex": 1, "modelPostion": [4, 0, 0]})");
    AddFamily("HidePlayer", 0, 9);
    AddFamily("HideNpc", 0, 9, R"({"template": {"all": true}})");
    Run(R"(people, cuts = require("game.actors").Actor, {}
        for i = 1, 2 do
            cuts[i] = manager:LoadCutscene("DefaultSplash", setmetatable({}, {__index = require "game.cutscene_commands"}))
        end
        for _, cut in ipairs(cuts) do cut:Preload() end
        for _, cut in ipairs(cuts) do cut:Play() end)");
    for (const size_t parties : {2, 1, 0}) {
        Play(0.1);
        EXPECT_EQ(SceneObjects().count("team 1"), parties);
        EXPECT_EQ(Lua<bool>("dz.me.isOffstage and people.isOffstage"), parties > 0);
        if (parties > 0) EXPECT_EQ(GameObject::Find("team 1")->transform().position().x, 4);
        Run("manager:DestroyCutscene(table.remove(cuts, 1))");
    }
}

TEST_ALONE(Cutscenes, ADynamicTimelinePlaysToItsEndWithoutTheScriptsAndArrivesAtAnyFrameRate)
{
    Run(R"(
        local stone = require("game.cutscene_commands"):createNpc(1)
        local line = Draxen.Timeline.DynamicTimeline.New("toss")
        line:AddTransform(0, 1, stone, Vector3(0, 0, 0), Vector3(4, 0, 0), false)
        line:AddEventTrack(0.5, function() commands:halfway() end)
        line:RegisterEndAction(function() commands:finished() end)
        line:Play())");
    for (int frame = 0; frame < 16; ++frame) {
        Run("collectgarbage() collectgarbage()");
        FrameLoop::Step(0.13f);
    }
    EXPECT_EQ(GameObject::Find("character 1")->transform().position().x, 4);
    EXPECT_EQ(Heard(), "halfway() finished()");

    Run("line = Draxen.Timeline.DynamicTimeline.New('talk') line:AddEventTrack(1, function() commands:second() end) line:Play()");
    Play(0.1);
    Run("line:AddEventTrack(0.5, function() commands:first() end) line:AddEventTrack(2, function() commands:third() end)");
    Play(2.5);
    EXPECT_EQ(Heard(), "first() second() third()");

    Run("line = Draxen.Timeline.DynamicTimeline.New('late') line:AddEventTrack(2, function() commands:late() end) line:Play()");
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(3);
    EXPECT_FALSE(GameObject::Find("toss") || GameObject::Find("late"));
}

TEST_ALONE(Cutscenes, ADynamicTimelineMovesCallsAndEnds)
{
    Run(R"(
        stone = require("game.cutscene_commands"):createNpc(1)
        line = Draxen.Timeline.DynamicTimeline.New("toss")
        line:AddTransform(0.1, 0, stone, Vector3(0, 0, 0), Vector3(0, 5, 0), false)
        line:AddTransform(0.6, 0.1, stone, Vector3(0, 5, 0), Vector3(0, 6, 0), false)
        line:AddEventTrack(0.75, function() stone.transform.position = Vector3(0, 9, 0) end)
        line:AddTransform(1, 1, stone, Vector3(0, 0, 0), Vector3(4, 0, 0), true)
        line:AddEventTrack(0.5, function() commands:halfway() end)
        local function finish() commands:finished() line:Dispose() end
        line:RegisterEndAction(finish)
        line:RegisterEndAction(finish)
        line:Play())");
    Transform& stone = GameObject::Find("character 1")->transform();
    Play(0.5);
    EXPECT_EQ(stone.position().y, 5);
    Play(0.28f);
    EXPECT_EQ(stone.position().y, 9);
    Play(0.72f);
    EXPECT_NEAR(stone.position().x, 2, 0.3);
    EXPECT_NEAR(stone.forward().x, 1, 0.001);
    Play(0.7);
    EXPECT_EQ(stone.position().x, 4);
    EXPECT_EQ(Heard(), "halfway() finished()");
    EXPECT_FALSE(GameObject::Find("toss"));
}

TEST_ALONE(Cutscenes, ADynamicTimelineTakesOverAModelsAnimator)
{
    const auto view = AppFacade::me()->modelView;
    const auto clip = Create<AnimationClip>("AnimationClip", R"({"curves": [{"path": "Bip001", "member": "localPosition.y",
        "curve": {"keys": [{"time": 0, "value": 2}, {"time": 1, "value": 2}]}},
        {"path": "", "member": "localPosition.x", "curve": {"keys": [{"time": 0, "value": 3}, {"time": 1, "value": 3}]}}]})");
    const auto line = Make<DynamicTimeline>("leap");
    line->AddAnimation(0, 0, view.Get(), clip.Get(), 0);
    line->AddAnimation(1, 0.5, view.Get(), clip.Get(), 0);
    line->StepTo(1.2f);
    FrameLoop::Step(FRAME);
    const auto director = GameObject::Find("leap")->GetComponent<TimelineDirector>();
    EXPECT_EQ(director->asset->rootTracks.size(), 1u);
    EXPECT_EQ(director->asset->rootTracks[0]->clips[0]->duration, 1);
    EXPECT_EQ(view->animator()->transform().Find("Bip001")->localPosition().y, 2);
    EXPECT_EQ(view->animator()->transform().localPosition().x, 3);
    const auto next = Make<DynamicTimeline>("land");
    next->AddAnimation(0, 0, view.Get(), clip.Get(), 0);
    line->Dispose();
    next->Dispose();
    EXPECT_EQ(view->animator()->transform().localPosition().x, 0) << "he stands where his entity is";
    EXPECT_TRUE(Game::AnimatorView::IsPresent(view->animatorView().Get())) << "his own states play again";

    const auto walk = Make<DynamicTimeline>("walk");
    walk->AddAnimation(0, 0.1f, view.Get(), clip.Get(), 0);
    walk->AddTransform(0.2f, 0.1f, &view->animator()->gameObject(), {}, {4, 0, 0}, false);
    walk->Play();
    Play(0.5);
    walk->AddTransform(9, 1, &view->animator()->gameObject(), {}, {}, false);
    EXPECT_NEAR(view->animator()->transform().position().x, 4, 0.3);
    const auto further = Make<DynamicTimeline>("further");
    further->AddTransform(0, 0.1f, &view->animator()->gameObject(), {}, {6, 0, 0}, false);
    further->Play();
    Play(0.3);
    walk->Dispose();
    EXPECT_NEAR(view->animator()->transform().position().x, 6, 0.3) << "or where he was sent";
}

TEST(CutsceneSources, AMisspeltClassOrFieldIsRefused)
{
    const RunFolder folder;
    const std::string sources = folder.path + "/sources";
    std::filesystem::create_directories(sources + "/Scene");
    const auto pack = [&](const std::string& clip) {
        ReplaceFile(sources + "/Scene/bundle.json", R"({"assets": [{"id": 1, )" + clip + "}]}");
        Pack::BundleBuilder::Build(sources, sources + "-packed");
    };
    pack(R"("type": "OpenUIPanelClip", "fields": {"id": 3})");
    for (const char* clip : {R"("type": "SubtitelClip")", R"("type": "SubtitleClip", "template": {"txet": ""})",
                             R"("type": "OpenUIPanelClip", "fields": {"Id": 3})"})
        EXPECT_THROW(pack(clip), Pack::SourceError) << clip;
}

TEST(CutsceneRecords, BranchesAndTimeWindows)
{
    const std::vector<std::string> list{"a", "b"};
    const std::string single = "s", blank = " ";
    EXPECT_EQ(SelectBranch(single, {}, 0) + SelectBranch(single, list, -1) + SelectBranch(blank, list, -1) +
                  SelectBranch(single, list, 1) + SelectBranch(single, list, 2),
              "ssabs");

    for (const auto [stored, load, unload, newLoad, newUnload] : {std::array{2.f, .5f, 3.f, 0.f, 3.f}, {6, 5, 4, 5, 0}}) {
        const auto record = New<RefAsset>();
        record->loadTime = stored;
        record->UpdateAssetTime(load, unload);
        EXPECT_EQ(std::pair(record->loadTime, record->unloadTime), std::pair(newLoad, newUnload));
        record->Dispose();
    }
}

TEST(CutsceneRecords, AnObjectIsCreatedOnlyForCallersOfItsClass)
{
    const auto record = New<RefEmptyTransform>();
    record->name = "post";
    const Ref<RefAsset> copy = record->Clone();
    const auto factory = Make<AssetFactory>();
    EXPECT_FALSE(factory->CreateAsset<AnimationClip>(copy.Get(), nullptr));
    const auto post = factory->CreateAsset<GameObject>(copy.Get(), nullptr);
    EXPECT_EQ(post->name, "post");
    copy->SetAsset(post);
    EXPECT_EQ(factory->CreateAsset<Object>(copy.Get(), nullptr), post);
    copy->Dispose();
    EXPECT_FALSE(post);
    record->Dispose();
}

}
