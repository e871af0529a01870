/*
 * Drives scene mechanisms with a state number and an optional Lua table, and reads the outcome
 * from transforms, materials and active flags. A test builds its objects with the fixture's
 * helpers, sends states through the shared mechanism manager and lets time pass with Play before
 * it looks. A state sent earlier can still reach a component that is placed later, so the order of
 * placing and sending matters. Other cases drive props such as the whale or the tree fader
 * directly or from Lua, and the hash tables need no scene.
 */
#include "app/const/shader_config_data.h"
#include "audio/runtime_manager.h"
#include "camera/camera_manager.h"
#include "character/lighting/light_manager.h"
#include "core/engine/pooled_copy.h"
#include "effects/components/scene/manual_cross_fade.h"
#include "entities/managers/mechanism_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/lua_table.h"
#include "support/sample_game.h"
#include "weather/weather_lua.h"
#include "world/lod_hash_tables.h"
#include "world/mechanisms/auto_spin_mechanism.h"
#include "world/mechanisms/clip_mechanisms.h"
#include "world/mechanisms/guild_talent_mechanisms.h"
#include "world/mechanisms/material_mechanisms.h"
#include "world/props/boss_lottery_view.h"
#include "world/props/occlusion_crossfade.h"
#include "world/props/territory_board.h"
#include "world/props/tween_path_view.h"
#include "world/render_ex.h"

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

struct Mechanisms : SampleGame {
    /// A component on a new object, woken once `setUp` has filled it.
    template <class T, class F>
    static Ref<T> Place(F setUp, Ref<GameObject> object = GameObject::Create("mechanism"))
    {
        // A component on an active object wakes as soon as it is added, before its fields are set,
        // so the object is off meanwhile. Without an argument each call makes a new object.
        object->SetActive(false);
        const Ref<T> component = object->AddComponent<T>();
        setUp(*component);
        object->SetActive(true);
        return component;
    }

    /// Each of its clips moves it from x = 0 to 1 within a second.
    static Ref<GameObject> Animated(std::initializer_list<const char*> clips = {"move"})
    {
        const Ref<GameObject> object = GameObject::Create("animated");
        const Ref<ClipPlayer> player = object->AddComponent<ClipPlayer>();
        for (const char* name : clips) {
            // The clip added last stays the default, which for rise, up, fall and down is down.
            player->defaultClip = New<AnimationClip>();
            player->defaultClip->legacy = true;
            // On this curve x equals the seconds played, so expected positions can be worked out
            // as plain times.
            player->defaultClip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1));
            player->AddClip(player->defaultClip.Get(), name);
        }
        return object;
    }

    static Ref<GameObject> Painted(const Ref<Material>& material = New<Material>(), size_t slots = 1)
    {
        const Ref<GameObject> object = GameObject::Create("painted");
        object->AddComponent<MeshRenderer>()->SetSharedMaterials(std::vector(slots, material));
        return object;
    }

    static void Send(int state, const char* table = "nil", bool isInit = false)
    {
        // The text is run as a Lua expression. The Held it yields lives until the end of this
        // statement, so the raw pointer is good only during the call. The components placed here
        // answer to 0 without being given a number, so one Send can move several.
        AppFacade::mechanismManager->OnStateChanged(0, state, Lua<Held<LuaTable>>(table).Get(), isInit);
    }
    static float X(const Ref<GameObject>& object) { return object->transform().localPosition().x; }
    static Material& MaterialOf(const Ref<GameObject>& object) { return *object->GetComponent<Renderer>()->sharedMaterial(); }
};

}

TEST_ALONE(Mechanisms, DoorsPlayReverseAndRemember)
{
    const auto door = Animated(), gate = Animated(), sparks = GameObject::Create("sparks");
    Place<DungeonReentrantMechanism>([&](auto& m) { m.target = &door->transform(); });
    Place<DungeonAniMechanism>([&](auto& m) { m.target = &gate->transform(), m.fxConfigIns = {{sparks}}; });
    Send(2);
    Play(0.5);
    EXPECT_TRUE(X(gate) > 0.4f && sparks->activeSelf());
    // The reentrant door runs backwards from where it is, 0.5 - 0.2 = 0.3, while the plain gate is
    // back at 0 and its sparks are out.
    Send(1);
    Play(0.2);
    EXPECT_NEAR(X(door), 0.3, 0.05);
    EXPECT_TRUE(X(gate) == 0 && !sparks->activeSelf());

    // With isShow false the gate stands at the end of its clip at once; no time passes before the
    // check.
    Send(3, "{isShow = false}");
    EXPECT_EQ(X(gate), 1);
    const auto late = Animated();
    // This door is placed after the state was sent and has to pick it up as it wakes.
    Place<DungeonReentrantMechanism>([&](auto& m) { m.target = &late->transform(); }, late);
    EXPECT_EQ(X(late), 1);
    PooledCopy::Note(*late);
    EXPECT_FALSE(PooledCopy::Shelve(*late, nullptr, true)) << "the next owner's would stay closed";
    // Place switches the object on as its last act, so finding it off shows that the remembered
    // isShow was applied on waking.
    EXPECT_FALSE(Place<DungeonVisibleMechanism>([](auto&) {})->gameObject().activeSelf());
}

TEST_ALONE(Mechanisms, StatesSelectObjectsAndFrames)
{
    const auto first = Animated(), second = Animated(), gauge = Animated();
    // The state is the index into goList, so 2 picks the third entry and the null ones must be
    // tolerated.
    Place<DungeonMultiAniMechanism>([&](auto& m) { m.goList = {first, nullptr, second}; });
    Place<AdjustableSpeedAniMechanism>([&](auto& m) { m.goList = {nullptr, nullptr, gauge}; });
    // As an initial state it is applied without any play: second is at the end of its clip and the
    // gauge at its framePercent.
    Send(2, "{framePercent = 0.5}", true);
    EXPECT_TRUE(!first->activeSelf() && X(second) == 1 && X(gauge) == 0.5f);

    // The gauge goes from 0.5 to 0.8 within two seconds, so after one it is at 0.5 + 0.3 / 2 =
    // 0.65.
    Send(2, "{framePercent = 0.8, speedUpdateDuration = 2}");
    Play(1);
    EXPECT_NEAR(X(gauge), 0.65, 0.01);
    // Both lists end at index 2, so each component reports state 3 once. Nothing else changes: the
    // gauge still finishes its way to 0.8 and second stays shown.
    Send(3);
    EXPECT_EQ(log.Take("has no state 3"), 2);
    Play(1.5);
    EXPECT_FLOAT_EQ(X(gauge), 0.8f);
    EXPECT_TRUE(second->activeSelf());
    Send(-1);
    EXPECT_FALSE(second->activeSelf() || gauge->activeSelf());
}

TEST_ALONE(Mechanisms, APillarFinishesItsTransitionFirst)
{
    using enum DungeonLoopAniMechanism::LoopState;
    const auto pillar = Animated({"rise", "up", "fall", "down"});
    Place<DungeonLoopAniMechanism>([&](auto& m) {
        m.target = &pillar->transform();
        m.stateList = {{RISING_UP, "rise"}, {RISED_LOOP, "up"}, {FALLING_DOWN, "fall"}, {FALLEN_LOOP, "down"}};
    });
    const Ref<ClipPlayer> player = pillar->GetComponent<ClipPlayer>();
    // An initial state goes straight to the loop, with no rise before it.
    Send(2, "nil", true);
    EXPECT_TRUE(player->IsPlaying("up"));
    Send(1);
    Play(0.5);
    // The new state comes halfway through the one-second fall and has to wait. At 0.8 seconds the
    // fall still plays, at 1.0 it ends, and at 1.4 the rise is under way.
    Send(2);
    Play(0.3);
    EXPECT_TRUE(player->IsPlaying("fall"));
    Play(0.6);
    EXPECT_TRUE(player->IsPlaying("rise"));
}

TEST_ALONE(Mechanisms, MaterialsAndLightsFollowTheTable)
{
    const auto wall = Painted(), lamp = Painted(), panel = Painted();
    const auto dissolve = Place<DungeonDissolveMechanism>([&](auto& m) { m.target = &wall->transform(); });
    Place<DungeonBreathingLampMechanism>([](auto& m) { m.defaultBrightness = 0.25f; }, lamp);
    Place<MaterialChangeMechanism>([](auto&) {}, panel);
    const auto row = Place<DungeonLxLightMechanism>([](auto& m) {
        for (int i = 0; i < 6; ++i) m.effList.push_back(GameObject::Create("light"));
    });

    Send(1, "{brightness = 3, frequency = 2, propName = '_Tint', propY = 7}");
    // State 0 brings the lamp back to its default brightness, the 0.25 in x. The panel keeps its
    // tint, in which only propY was given and the other parts are 0.
    Send(0);
    EXPECT_EQ(MaterialOf(lamp).GetVector("_EmissionParam"), (Vector4{0.25f, 2, 1, 0}));
    EXPECT_EQ(MaterialOf(panel).GetVector("_Tint"), (Vector4{0, 7, 0, 0}));

    // The lights count from state 1, so state 2 switches on effList[1].
    Send(2, "{duration = 2}");
    EXPECT_TRUE(row->effList[1]->activeSelf() && !row->effList[2]->activeSelf());
    EXPECT_NEAR(row->mainLight()->color.r, 1 / 3.0, 1e-5);
    Weather::WeatherLua::SetHour(3, 0);
    Play(0.5);
    EXPECT_GT(std::abs(row->mainLight()->color.r - 1 / 3.0), 0.01) << "the weather has the light again";
    // The dissolve runs down from 1, so 0.5 of 2 seconds leaves 0.75. Inverting it mirrors the
    // value on the spot, 1 - 0.75 = 0.25, and does not start it again.
    EXPECT_NEAR(MaterialOf(wall).GetFloat("_Effect_Range"), 0.75, 0.03);
    AppFacade::mechanismManager->OnInverseChanged(0, true);
    EXPECT_NEAR(MaterialOf(wall).GetFloat("_Effect_Range"), 0.25, 0.03);
    // A state past the end is held to the last of the six lights, index 5.
    Send(INT32_MAX);
    EXPECT_TRUE(row->effList[5]->activeSelf());

    // This is the mechanism's own copy of the material. The Ref does not keep it alive and turns
    // empty once the copy has gone with its component.
    const Ref<Material> copy = &MaterialOf(wall);
    DestroyNow(dissolve.Get());
    Play(0.1);
    EXPECT_FALSE(copy);
}

TEST_ALONE(Mechanisms, ATurnstileTurnsTheWayItIsPushed)
{
    // A push toward +x turns the wheel by a positive angle at z = 0.5 and by a negative one at z =
    // -0.5, so the product with side is positive in both rounds.
    for (const float side : {0.5f, -0.5f}) {
        const auto wheel = Place<AutoSpinMechanism>([](auto&) {});
        wheel->transform().SetPosition({7, 0, 0});  // such as a part of a house that is scaled after it has woken
        const Ref<GameObject> walker = GameObject::Create("walker");
        walker->transform().SetPosition({7, 0, side});
        Send(1, "{target = Host.GameObject.Find('walker').transform}");
        walker->transform().SetPosition({7.1f, 0, side});
        FrameLoop::Step(FRAME);
        const float pushed = wheel->transform().localEulerAngles().y;
        // Angles are read back between 0 and 360, so a turn of -5 would read as 355; DeltaAngle
        // restores the sign.
        EXPECT_GT(Mathx::DeltaAngle(0, pushed) * side, 0);
        Time::timeScale = 0;
        Play(0.5);
        // The walker goes 0.6 the other way while time stands still. Taken as a push in the next
        // frame, that would turn the wheel back, but it must run on as before.
        walker->transform().SetPosition({6.5f, 0, side});
        Play(0.5);
        EXPECT_EQ(wheel->transform().localEulerAngles().y, pushed) << "in a pause";
        Time::timeScale = 1;
        FrameLoop::Step(FRAME);
        EXPECT_GT(Mathx::DeltaAngle(pushed, wheel->transform().localEulerAngles().y) * side, 0)
            << "what he went in it is no push";
        // Lua finds the walker by name, so the old one must be gone before the next round makes
        // another.
        DestroyNow(walker.Get());
        Send(3);
    }
}

TEST_ALONE(Mechanisms, TheTalentStageDoesWhatItCan)
{
    const auto node = [] { return Ref<Transform>(&GameObject::Create("node")->transform()); };
    const auto plates = Place<GuildTalentNameplateMechanism>([&](auto& m) {
        // The second list is one short, so slot 2 has no partner and is reported, and its node in
        // the first list stays shown.
        m.jianying1 = {node(), node(), node()};
        m.jianying2 = {node(), node()};
    });
    const auto platform = Place<GuildTalentPlatformMechanism>([](auto& m) {
        m.black = New<Material>(), m.red = New<Material>(), m.white = New<Material>();
        m.lights = {Painted()->GetComponent<MeshRenderer>(), Painted()->GetComponent<MeshRenderer>()};
    });
    const auto sets = Place<GuildTalentSceneMechanism>([&](auto& m) { m.readyScene = node(), m.stage2Scene = node(); });

    Send(1, "{count = 1, combat = 1, stage = 2}");
    EXPECT_EQ(log.Take("lack slot 2") + log.Take("no third material"), 2);
    EXPECT_TRUE(!plates->jianying1[1]->gameObject().activeSelf() && plates->jianying1[2]->gameObject().activeSelf());
    // One of two gives red and then black; a count that covers both turns the first light white.
    EXPECT_TRUE(platform->lights[0]->sharedMaterial() == platform->red &&
                platform->lights[1]->sharedMaterial() == platform->black);
    EXPECT_TRUE(sets->stage2Scene->gameObject().activeSelf() && !sets->readyScene->gameObject().activeSelf());

    plates->jianying2.push_back(node());
    platform->logo = Painted(New<Material>(), 3)->GetComponent<MeshRenderer>();
    // The count is far larger than both lists and must not lead past their ends. Slot 2 has its
    // partner by now and answers.
    Send(1, "{count = 2000000000, combat = 1}");
    EXPECT_FALSE(plates->jianying1[2]->gameObject().activeSelf());
    EXPECT_EQ(platform->lights[0]->sharedMaterial(), platform->white);
    EXPECT_EQ(platform->logo->sharedMaterials()[2]->GetVector("_EmissionParam"), platform->brightLogoParam);

    sets->fade = GameObject::Create("fade")->AddComponent<ManualCrossFade>();
    for (const Ref<Transform>& set : {sets->readyScene, sets->stage2Scene}) set->gameObject().AddComponent<MeshRenderer>();
    Send(1, "{stage = 0}");
    // State 2 describes a change between stages, state 1 a stage that is already reached. Halfway
    // through the change both sets are on, and after 1.1 seconds only the target is left.
    Send(2, "{origin = 0, target = 2}");
    Play(0.5);
    EXPECT_TRUE(sets->readyScene->gameObject().activeSelf() && sets->stage2Scene->gameObject().activeSelf());
    EXPECT_NEAR(IRenderEx::GetFade(*sets->readyScene->gameObject().GetComponent<Renderer>()), 7, 1);
    Play(0.6);
    EXPECT_TRUE(!sets->readyScene->gameObject().activeSelf() && sets->stage2Scene->gameObject().activeSelf());

    // Each round breaks into a fade from stage 2 to 0, once with the opposite fade and once with a
    // plain stage. The wait of 1.1 seconds would reveal an end of the first fade that still hides
    // the set chosen last.
    for (const auto& [state, table] : {std::pair{2, "{origin = 0, target = 2}"}, {1, "{stage = 2}"}}) {
        Send(2, "{origin = 2, target = 0}");
        Play(0.5);
        Send(state, table);
        Play(1.1);
        EXPECT_TRUE(!sets->readyScene->gameObject().activeSelf() && sets->stage2Scene->gameObject().activeSelf()) << state;
    }
    // Stages 4 and 0 share readyScene; handled as both the old and the new set, it would be hidden
    // when the fade ends.
    Send(1, "{stage = 4}");
    Send(2, "{origin = 4, target = 0}");  // the same set
    Play(1.1);
    EXPECT_TRUE(sets->readyScene->gameObject().activeSelf());
}

TEST_ALONE(Mechanisms, TheWheelsDoorsOpenWhileItSpins)
{
    const auto door = Animated({"open_door", "close_door"});
    const auto wheel = Place<BossLotteryView>([&](auto& view) {
        view.doorRoot = &door->transform(), view.rotateRoot = &view.transform(), view.rotateTime = 0.5f, view.totalPos = 0;
    });
    Play(0.1);
    // The resting angle is a share of totalPos, so with 0 there is nothing to divide by and the
    // view reports it.
    wheel->StartLottery(3);
    EXPECT_EQ(log.Take("has no positions"), 1);
    wheel->totalPos = 8;
    wheel->StartLottery(3);
    EXPECT_TRUE(door->GetComponent<ClipPlayer>()->IsPlaying("open_door"));
    // The spin lasts 0.5 seconds, so at 0.7 the door is closing although its opening clip is a
    // second long. The spin sets the time, not the clip.
    Play(0.7);
    EXPECT_TRUE(door->GetComponent<ClipPlayer>()->IsPlaying("close_door"));
    log.Take("lanternwall_doorclose");  // the sample has no such sound
}

TEST_ALONE(Mechanisms, AWhaleSplashesAndRestsBetweenLaps)
{
    std::vector<float> splashes;
    AppFacade::me()->actionPlayWhaleEffect = [&](std::string_view, Vector3 place) { splashes.push_back(place.y); };
    const auto whale = Place<TweenPathView>([](auto& view) {
        view.points = {{0, -20, 0}, {20, 0, 0}, {0, 20, 0}, {-20, 0, 0}}, view.sectionLength = {3, 3, 3, 3},
        view.totalLength = 12;
        view.showInterval = 1, view.hideTimeIds = {4};
    });
    // One lap climbs from y = -20 to 20 and comes back, crossing 7 once each way, hence two
    // splashes. By now it is over and the whale rests at zero scale until showInterval has passed.
    Play(2.5);
    EXPECT_EQ(splashes, (std::vector<float>{7, 7}));
    EXPECT_EQ(whale->transform().localScale(), Vector3::Zero);
    Play(1);
    EXPECT_EQ(whale->transform().localScale(), Vector3::One);

    splashes.clear();
    // A jump from here to a point of the path below 7 would look like a dive, but waking must not
    // splash.
    whale->transform().SetPosition({0, 20, 0});  // where it was hidden
    for (const bool shown : {false, true}) whale->gameObject().SetActive(shown);
    Play(2 * FRAME);
    EXPECT_TRUE(splashes.empty());

    Run("npc = Draxen.AppFacade.entityManager:LoadEntityModelSync('Npc')");
    whale->transform().SetParent(Lua<Ref<Transform>>("npc.transform").Get());
    // Under the npc the whale hears the entity's calls: 4 is in hideTimeIds and hides it, 5 is not
    // and shows it again.
    Run("npc:OnChangeTimeId(4)");
    EXPECT_EQ(whale->transform().localScale(), Vector3::Zero);
    Run("npc:OnChangeTimeId(5)");
    EXPECT_EQ(whale->transform().localScale(), Vector3::One);
    Run("npc:ChangeWhaleVisible(false)");
    EXPECT_EQ(whale->transform().localScale(), Vector3::Zero);

    whale->showInterval = 0;
    const int silence = Audio::RuntimeManager::AttachedInstCount();
    Run("npc:PlayWhaleAudio('event:/People/warning', 2)");  // 0.6 seconds long
    // The song starts every 2 seconds. The checks fall at 0, 1.1, 2.2 and 3.3 seconds, so the
    // first and third meet a song and the others the silence between. Being hidden does not stop
    // it.
    for (const int songs : {1, 0, 1, 0}) {
        EXPECT_EQ(Audio::RuntimeManager::AttachedInstCount(), silence + songs);
        Play(1.1);
    }

    Run("npc:ChangeWhaleVisible(true)");
    const auto next = Instantiate(&whale->gameObject());
    const auto another = next->GetComponent<TweenPathView>();
    PooledCopy::Note(*next);
    Play(FRAME);
    another->onPathEnd.Add([&] { EXPECT_EQ(next->transform().localScale(), Vector3::One) << "it blinks without a rest"; });
    Play(2.1);
    another->PlayWhaleAudio("event:/People/warning", 2);
    another->ChangeCutsceneVisible(false);
    // The whale's own song still repeats and would spoil the count below.
    DestroyNow(whale.Get());
    PooledCopy::Shelve(*next, nullptr, true);
    next->SetActive(true);
    // The copy was hidden when it was shelved, and the same call has to take effect anew.
    another->ChangeCutsceneVisible(false);
    EXPECT_EQ(next->transform().localScale(), Vector3::Zero) << "for its next owner too";
    // The repeat was due 2 seconds after the song began, so at 2.2 it would be heard if its timer
    // had outlived the shelving.
    Play(2.2);
    EXPECT_EQ(Audio::RuntimeManager::AttachedInstCount(), silence) << "the song was the former owner's";
}

TEST_ALONE(Mechanisms, FogAndAMechanismWithoutATargetHearTheScriptsToo)
{
    const auto fog = Place<DungeonFogMechanism>([](auto&) {});
    const auto unfinished = Place<DungeonAniMechanism>([](auto&) {});
    // Nothing is compared here; the calls just have to get through. They go out with both
    // components there, then without the fog, then with neither, so a listener left behind would
    // be called.
    const auto tell = [] {
        Send(2);
        Run("Draxen.AppFacade.mechanismManager:OnFogSmoothChanged(true)");
    };
    tell();
    for (const Ref<DungeonMechanism>& gone : {Ref<DungeonMechanism>(fog), Ref<DungeonMechanism>(unfinished)}) {
        DestroyNow(gone.Get());
        tell();
    }
}

TEST_ALONE(Mechanisms, TreesInFrontOfThePlayerThinOut)
{
    Run("dz.me:standAt(Vector4(0, 0, -10, 0))");
    Play(0.5);
    const Ref<Camera> camera = GameObject::Create("eye")->AddComponent<Camera>();
    camera->transform().SetPosition({0, 1, -20});
    Manager::CameraManager::SetWorldCamera(camera.Get());
    const auto fader = GameObject::Create("fader")->AddComponent<OcclusionCrossfade>();
    fader->targetCamera();

    const auto plant = [](const char* parentName, const char* shader, float z) {
        const Ref<GameObject> trunk = Painted(New<Material>(Shader::Find(shader).Get()));
        trunk->transform().SetParent(&GameObject::Create(parentName)->transform());
        trunk->transform().SetPosition({0, 0.5f, z});
        trunk->AddComponent<BoxCollider>();
        return trunk->GetComponent<Renderer>();
    };
    const char* fading = ShaderConfigData::instance()->sceneShader.c_str();
    // All three stand between the camera at z = -20 and the player at -10. Only the oak has both a
    // tree's name above it and the scene shader, so the other two must stay solid.
    const Ref<Renderer> oak = plant("oak_tree", fading, -15), rock = plant("rock", fading, -14),
                        plain = plant("tree", "Standard", -13);
    oak->worldTransformParams.z = 1;  // it gave way to another level of detail before
    // The updates below are called by hand, outside a frame, so their time step is set here.
    Time::deltaTime = FRAME;
    fader->TreeOcclusionUpdate(true);
    EXPECT_NEAR(IRenderEx::GetFade(*oak), 12, 1e-3);
    EXPECT_EQ(oak->worldTransformParams.z, 0);
    // The fade goes on from 12 and stops at 5, which is why ten steps can be compared exactly.
    for (int i = 0; i < 10; ++i) fader->TreeOcclusionUpdate(false);
    EXPECT_EQ(IRenderEx::GetFade(*oak), 5);
    EXPECT_TRUE(IRenderEx::GetFade(*rock) == 0 && IRenderEx::GetFade(*plain) == 0);

    // From z = -12 the camera has all three trunks behind it, so the oak must become solid again.
    camera->transform().SetPosition({0, 1, -12});
    for (int i = 0; i < 10; ++i) fader->TreeOcclusionUpdate(true);
    EXPECT_FALSE(oak->IsKeywordEnabled("_ALPHATEST_FADE_ON"));

    camera->transform().SetPosition({0, 1, -20});
    const Ref<GameObject> twig = Painted(New<Material>(Shader::Find(fading).Get()));
    // As a child of the oak the twig belongs to what fades, and it is destroyed in the middle of
    // it. Restoring the oak must get past the dead renderer.
    twig->transform().SetParent(&oak->transform());
    Play(0.5);
    EXPECT_TRUE(oak->IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    DestroyNow(twig.Get());
    camera->transform().SetPosition({0, 1, -12});
    Play(0.5);
    EXPECT_FALSE(oak->IsKeywordEnabled("_ALPHATEST_FADE_ON")) << "although it has lost a part";

    camera->transform().SetPosition({0, 1, -20});
    Play(0.5);
    EXPECT_TRUE(oak->IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    // No frame runs before the check, so switching the fader off must itself restore the oak.
    fader->SetEnabled(false);
    EXPECT_FALSE(oak->IsKeywordEnabled("_ALPHATEST_FADE_ON"));
}

TEST_ALONE(Mechanisms, TheScriptsDressBoardsAndNameplates)
{
    // These hooks must exist before anything is placed: the enable hook stores the board that
    // later Lua lines use, and seen collects the calls in order.
    Run("seen = '' "
        "function dz.cmd.onTerritoryBoardEnable(it, id) board = it end "
        "function dz.cmd.onTerritoryBoardDisable(id) seen = seen .. tostring(id == board:GetInstanceID()) end "
        "function dz.cmd.onGuildNameplateBuild(node) seen = seen .. node.name .. ' ' end "
        "function dz.cmd.onGuildNameplateDestroy() seen = seen .. 'gone ' end");
    const auto banner = Painted();
    const auto board = Place<Tools::TerritoryBoard>([&](auto& it) { it.target = banner; });
    const Ref<Texture2D> picture = New<Texture2D>(4, 4);
    board->SetTexture(picture.Get());
    EXPECT_EQ(MaterialOf(banner).mainTexture(), picture);
    Run("board:ClearTexture() board:SetTargetVisible(false)");
    EXPECT_FALSE(MaterialOf(banner).mainTexture() || banner->activeSelf());

    const auto plate = Place<GuildNameplate>([](auto&) {});
    Play(0.1);
    DestroyNow(plate.Get());
    DestroyNow(board.Get());
    // The plate's object has Place's default name, the plate goes before the board, and the id
    // passed on disabling is the board's own.
    EXPECT_EQ(Lua<std::string>("seen"), "mechanism gone true");
}

TEST(LodHashTables, KeepOneRecordForEachPath)
{
    const auto scenes = New<SimplygonHashTable>();
    // The hash is the length of the list before the call: 0 for a, 1 for b, then 2 for a again,
    // which replaces its first value.
    for (const char* path : {"a", "b", "a"}) scenes->UpdateData(path, std::to_string(scenes->hashList.size()));
    EXPECT_EQ(scenes->GetData("a")->hash, "2");
    scenes->RemoveData("a");
    EXPECT_TRUE(!scenes->GetData("a") && scenes->GetData("b")->autoGenerate);

    const auto homes = New<HomeHashTable>();
    homes->UpdateData("a", "1");
    // The insert fills lod2 of the record that is there; a third one finds no room and throws, and
    // the list still has one entry.
    homes->InsertData("a", "2");
    EXPECT_THROW(homes->InsertData("a", "3"), std::invalid_argument);
    EXPECT_TRUE(homes->hashList.size() == 1 && homes->GetData("a")->lod2);
    // By character code B comes before a, so this order ignores case.
    EXPECT_TRUE(AssetHash{"a"} < AssetHash{"B"});

    const auto assets = New<SimplygonAssetHashTable>();
    for (const char* path : {"b", "a"}) assets->UpdateData(path, "old");
    std::sort(assets->hashList.begin(), assets->hashList.end());
    // Sorting swaps the two records. A position remembered for a from before, index 1, would now
    // overwrite b.
    assets->UpdateData("a", "new");
    EXPECT_EQ(assets->GetData("b")->hash, "old") << "each keeps its own after sorting";
}
