/*
 * Runs a small streamed scene through moves, restarts, broken asset paths and quality changes, and
 * checks what is loaded and what is left behind. The tests share one `stream`: entering a scene
 * starts it, and the frames that follow carry assets through states such as LOADING, LOADED,
 * CROSSFADE and UNLOADING, according to their distance from the player's position. The state
 * counters of the stream are compared with the instances found in the scene. Frames(n) is used to
 * catch work half done, while Settle comes before checks of the final picture.
 */
#include "character/instancing/anim_instancing_mgr.h"
#include "host/navigation/nav_data.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "render/environment/culling/visibility_runtime.h"
#include "render/shadows/shadow_manager.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "support/allocations.h"
#include "support/valley.h"
#include "weather/weather_context.h"
#include "world/props/static_vehicle.h"
#include "world/render_ex.h"
#include "world/streaming/load_system.h"
#include "world/streaming/position_system.h"

#include <random>

using enum AssetState;
using Game::InstantiateQueueMultiFrame;

namespace
{

/// Notices whether a visibility id is still registered.
struct Probe : IVisible {
    // Set by a call with either value, so even being told "not visible" counts as being reached.
    bool wasReached = false;
    void SetVisible(bool) override { wasReached = true; }
    Ref<GameObject> GetTarget() const override { return nullptr; }
};

// Level 0 is the asset itself and level n is entry n - 1 of lodAssets, so level 2 reads
// lodAssets.at(1). The object must have finished loading: during a crossfade the fade keyword is
// on and the second check would fail.
void ExpectItsLevels(const AssetObject& object)
{
    const LodInfo wanted = EntityStore::Get<LodInfo>(object.entity);
    const Stream::AssetInfo& meta = object.meta;
    EXPECT_EQ(object.curLod().assetId(), wanted.assetLodLv == 0 ? meta.assetId : meta.lodAssets.at(wanted.assetLodLv - 1u));
    object.curLod().ForEachRenderer([&](const Renderer& renderer) {
        EXPECT_EQ(renderer.IsKeywordEnabled("_LOD2"), wanted.shaderLodLv == 2) << meta.propVals[0];
        EXPECT_FALSE(renderer.IsKeywordEnabled("_ALPHATEST_FADE_ON")) << meta.propVals[0];
    });
}

// The weight stays in the global only while the lightmaps are updated. Putting the weather's own
// value back keeps later frames from seeing the test's number.
void SetNight(float weight)
{
    const float weathers = std::exchange(Weather::WeatherContext::nightLightmap, weight);
    LightmapUtils::UpdateMultiLightmap();
    Weather::WeatherContext::nightLightmap = weathers;
}

}

TEST_ALONE(Valley, ShowsEachAssetOnceWhateverCrosses)
{
    // Every random choice below comes from this seed, so the printed number is what is needed to
    // repeat a failing run.
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::printf("seed %d\n", seed);
    std::mt19937 dice(static_cast<unsigned>(seed));
    // Gives 0 to limit - 1, and limit must not be 0. The output of mt19937 is fixed by the
    // standard, and a plain remainder keeps the sequence the same with any standard library.
    const auto below = [&](int limit) { return static_cast<int>(dice() % static_cast<unsigned>(limit)); };
    // For 25 this gives whole metres from -25 to 24 on x and z. The braces guarantee that x is
    // drawn before z, which a function call's arguments would not.
    const auto within = [&](int metres) {
        return Vector3{float(below(2 * metres) - metres), 0, float(below(2 * metres) - metres)};
    };

    // The two low bits of the round cover the four combinations: 0 has neither, 1 has multi-frame
    // instantiation, 2 has fades, 3 has both.
    for (int round = 0; round < 4; ++round) {
        InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = round & 1;
        SetFades(round & 2);
        // A capacity of 1 to 8 makes the cache evict at different moments from round to round.
        StreamUtils::lruCapacity = 1 + below(8);
        Enter();
        Frames(3);
        for (int step = 0; step < 120; ++step) {
            // A reference into the map, so that an assignment breaks the asset for the stream
            // itself. The copy in `sound` is what repairs it after the frames of this step.
            std::string& path = LightmapUtils::sceneAssetMap->pathMap[static_cast<size_t>(below(7))];
            const std::string sound = path;
            const int action = below(12);
            // Four of the twelve actions are short walks. The factor 0.9 pulls them back towards
            // the origin: from x = 100 the next x lies between 65 and 114, so the walk does not
            // drift away from the scene.
            if (action < 4) MoveTo(stream->startPos * 0.9f + within(25));
            if (action == 4) AppFacade::resManager->JobStreamLoadSameLevel(within(110));
            if (action == 5) stream->OpenProxy(0.3f, within(110)), stream->RefreshSceneAsset();
            if (action == 6) stream->CloseProxy();
            // `&` binds tighter than `&&`, so in rounds 0 and 1 fades stay off and below(4) is not
            // even drawn. In rounds 2 and 3 they come on in three cases out of four.
            if (action == 7)
                AppFacade::qualityManager->current->sceneCount.runHideSmall = below(2), SetFades(round & 2 && below(4));
            if (action == 8) SetNight(float(below(5)) / 4);
            // The path is either empty or that of another file, and the move in the same step
            // makes the stream ask for assets while it is wrong.
            if (action == 9 || action == 10) path = below(2) ? "" : "valley/door.anim", MoveTo(within(110));
            Frames(1 + below(4));
            // Repaired before a possible Enter, so that a new scene does not start out with the
            // broken path.
            path = sound;
            if (action == 11 && below(4) == 0) Enter(within(110)), Frames(3);
        }
        log.Take("valley/door.anim");
        log.Take("state CROSSFADE | event ASYNC_FAILED");

        // Undoes what the random steps may have left behind. An open proxy would matter most,
        // because the stream would then follow the proxy's position while the checks below measure
        // from startPos.
        AppFacade::qualityManager->current->sceneCount.runHideSmall = false;
        SetFades(round & 2);
        stream->CloseProxy();
        Settle();
        // The second load begins 0 to 11 frames after the first, so it often finds the first one
        // still at work. The scene must end up right for the second place alone.
        AppFacade::resManager->JobStreamLoadSameLevel(within(110));
        Frames(below(12));
        AppFacade::resManager->JobStreamLoadSameLevel(within(110));
        Settle();
        std::map<std::string, int> instances = Instances();
        // One slot for each state, filled by a recount of the objects and held against the running
        // tally of the state machine.
        std::array<int, size_t(Count)> counted{};
        for (const Held<AssetObject>& object : stream->chunkMgr->objList) {
            const std::string& name = object->meta.propVals[0];
            // Metres past the load range, negative inside it. With a range of 40, an object at 38
            // must be loaded and one at 47 must be back in INIT, while one at 43 may be either,
            // since up to 6 metres beyond the range is left open. A range of 0 marks a base asset,
            // loaded at any distance.
            const float beyond = Vector3::Distance(object->meta.center, stream->startPos) - float(object->meta.loadRange);
            const bool isBase = object->meta.loadRange == 0;
            if (isBase || beyond <= 0) EXPECT_EQ(object->state(), LOADED) << name;
            if (!isBase && beyond > 6) EXPECT_EQ(object->state(), INIT) << name;
            // Looking up a missing name yields 0, which equals false for an object that is not
            // loaded. A loaded one needs exactly 1, so a duplicate fails as surely as a gap.
            EXPECT_EQ(instances[name], object->state() == LOADED) << name;
            if (object->state() == LOADED) ExpectItsLevels(*object);
            ++counted[size_t(object->state())];
        }
        EXPECT_EQ(counted, stream->fsmSys->stateCountAll);

        // Stops 0 to 7 frames after a move, while loads, fades or unloads may still be under way.
        MoveTo(within(110));
        Frames(below(8));
        stream->StopLoad(&Scenes::active());
        ExpectNothingLeft();
        Probe probe;
        // Registering must not call the probe back on any of the ids 0 to 399, now that the stream
        // has stopped.
        for (int id = 0; id < 400; ++id) VisibilityRuntime::RegisterTarget(id, &probe);
        ASSERT_FALSE(probe.wasReached);
    }
}

TEST_ALONE(Valley, KeepsItsBudgetsAndLoadsTheBaseFirst)
{
    const FSMSystem& fsm = *stream->fsmSys;
    LoadSystem::ASYNC_TASK_LIMIT = 15;
    // Holding the request lets its progress be read after the stream has finished with it.
    const Held<StreamRequest> request = Enter();
    EXPECT_FALSE(stream->running) << "the scene \"loading\" is still there";
    while (!stream->running) Frames(1);
    constexpr int BaseAssets = 5;
    // More than 30 objects are in LOADING, yet only the five base assets have a load in flight:
    // the others wait for the base, although the limit of 15 would leave room for ten more.
    EXPECT_EQ(fsm.asyncCount(), BaseAssets) << "the ground and the sky alone";
    EXPECT_TRUE(fsm.CountOf(LOADING) > 30 && !request->isDone);

    for (int waiting = fsm.CountOf(LOADING); waiting > 0;) {
        Frames(1);
        // exchange hands back the old count and stores the new one, so the difference is how many
        // objects left LOADING in this frame. A fall from 40 to 37 counts as 3 against the budget.
        EXPECT_LE(std::exchange(waiting, fsm.CountOf(LOADING)) - fsm.CountOf(LOADING), LoadSystem::LOAD_TASK_PER_TICK);
        EXPECT_LE(fsm.asyncCount(), 15);
    }
    Settle();
    EXPECT_TRUE(request->isDone && request->progress == 1);
    {
        // Counts from here to the end of the block. It comes after Settle because only a scene at
        // rest is expected to update without allocating.
        const Allocations allocations;
        stream->CommonUpdate();
        FrameSystems::Get<PositionSystem>()->OnUpdate();
        FrameSystems::Get<LoadSystem>()->OnUpdate();
        EXPECT_EQ(allocations.count(), 0u);
    }

    const int shown = fsm.loadedAll();
    MoveTo({5000, 0, 0});
    Frames(1);
    // One frame may start no more unloads than its budget, and the base assets stay. With 45 shown
    // and a budget of 10, 45 - 5 - 10 = 30 would still be waiting; max covers a budget larger than
    // the scene.
    EXPECT_EQ(fsm.CountOf(UNLOADING), std::max(0, shown - BaseAssets - LoadSystem::UNLOAD_TASK_PER_TICK));
}

TEST_ALONE(Valley, StopsAndStartsAnewAtEveryStage)
{
    SetFades(true);
    // Cuts the loading off after 0 to 13 frames, taking the three ways to end in turn. Each next
    // Enter then also shows that the ending before it left the stream usable.
    for (int frames = 0; frames < 14; ++frames) {
        const Held<StreamRequest> request = Enter();
        Frames(frames);
        if (frames % 3 == 0) stream->StopLoad(&Scenes::active());
        if (frames % 3 == 1) Scenes::Unload(Scenes::active());
        // Init has to follow Destroy here, because the next pass enters a scene with the same
        // stream.
        if (frames % 3 == 2) stream->Destroy(), stream->Init();
        ExpectNothingLeft();
        EXPECT_FALSE(stream->request);
    }
    Enter();
    Settle();
    EXPECT_EQ(Instances()["door_0"], 1);
}

TEST_ALONE(Valley, StreamsAgainAfterARestartInTheMiddleOfLoading)
{
    Enter();
    Frames(5);
    // Without a load in flight the restart would interrupt nothing and the test would prove
    // nothing.
    ASSERT_GT(stream->fsmSys->asyncCount(), 0);
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ASSERT_TRUE(PlayUntil("dz.me"));
    // Checked before the next scene is asked for, so that anything found here can only come from
    // the interrupted one.
    ExpectNothingLeft();
    Run("require('game.scene').change(102)");
    ASSERT_TRUE(PlayUntil("dz.me"));
    Settle();
    EXPECT_EQ(Instances()["door_0"], 1);
}

TEST_ALONE(Valley, SurvivesScriptsThatLeaveTheScene)
{
    // The script stops the stream from inside a callback, while the stream is still in the middle
    // of calling it. The counter shows how often that happened.
    Run("function leave() left = (left or 0) + 1 Draxen.AppFacade.gameManager:ForceStopStream() end");
    for (const bool multiFrame : {true, false}) {
        InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = multiFrame;
        // The empty function also removes the `leave` hook set at the end of the previous pass,
        // which would otherwise end this scene as it is entered.
        Run("left = 0 dz.cmd.sameSceneComplete = leave dz.cmd.onTerritoryBoardEnable = function() end");
        Enter();
        Settle();
        const Held<StreamRequest> request = AppFacade::resManager->JobStreamLoadSameLevel({60, 0, 60});
        // Stops at the very frame in which the request is done, so the count of 1 shows that the
        // script was told no later than that.
        for (int frame = 0; frame < 100 && !request->isDone; ++frame) Frames(1);
        EXPECT_EQ(Lua<int>("left"), 1) << "told in the same frame";
        ExpectNothingLeft();

        Run("dz.cmd.onTerritoryBoardEnable = leave");
        Enter();
        // The count goes on from 1, so reaching 2 means that the hook has run during this second
        // entry.
        ASSERT_TRUE(PlayUntil("left == 2"));
        ExpectNothingLeft();
    }
}

TEST_ALONE(Valley, FadesBetweenLevelsAndFollowsTheNight)
{
    SetFades(true);
    const Vector3 house{28, 2, 28};
    Enter(house);
    Settle();
    // Taken before the move, to keep hold of the detailed object once Asset() and RendererOf()
    // answer with the coarser one.
    const Ref<GameObject> fine = Asset("house_10").curLod().GetTarget();
    // The asset's id sits in the upper 16 bits: id 3 gives 196608.
    EXPECT_EQ(StreamUtils::GetStreamRenderId(RendererOf("house_10")), uint32_t(Asset("house_10").id) << 16);
    EXPECT_EQ(RendererOf("house_10").lightmapIndex, 1);
    EXPECT_EQ(RendererOf("house_10").lightmapScaleOffset, (Vector4{0.5f, 0.5f, 0, 0}));
    EXPECT_TRUE(RendererOf("house_10").receiveShadows);

    MoveTo(house + Vector3{70, 0, 0});
    for (int frame = 0; frame < 60 && Asset("house_10").state() != CROSSFADE; ++frame) Frames(1);
    Frames(1);
    // Both levels exist while one fades into the other.
    EXPECT_EQ(Instances()["house_10"], 2);
    RendererOf("house_10").EditBlock().SetFloat("_Uoffset", 0.5f);  // its part of a sheet
    EXPECT_TRUE(RendererOf("house_10").IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    // The two fades are complementary: their sum stays between 15 and 16 wherever the crossfade
    // happens to be.
    EXPECT_NEAR(IRenderEx::GetFade(RendererOf("house_10")) + IRenderEx::GetFade(*fine->GetComponent<Renderer>()), 15.5, 0.5);
    EXPECT_GT(fine->GetComponent<Renderer>()->worldTransformParams.z, RendererOf("house_10").worldTransformParams.z);
    // With the time scale at 0 no game time passes, and still the fade has to finish and the old
    // level has to go.
    Time::timeScale = 0;
    Settle();
    EXPECT_FALSE(fine) << "a pause leaves nothing half there";
    Time::timeScale = 1;
    EXPECT_EQ(Asset("house_10").curLod().level, 2);
    const Renderer& far = RendererOf("house_10");
    EXPECT_TRUE(far.IsKeywordEnabled("_LOD2") && !far.IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    EXPECT_TRUE(far.lightmapIndex == -1 && !far.receiveShadows);
    ASSERT_TRUE(far.Block());
    // The value set during the fade must outlive it, so ending a fade may not throw away the
    // renderer's whole property block.
    EXPECT_EQ(far.Block()->GetFloat("_Uoffset"), 0.5f);

    SetNight(0);
    const int day = LightmapSettings::lightmaps.at(0).color.Id();
    // A weight of 0.2 still counts as day, while 0.6 brings in other textures. The id of the day's
    // texture was noted at 0 for that comparison.
    SetNight(0.2f);
    EXPECT_EQ(stream->curMode(), LightmapMode::Day);
    SetNight(0.6f);
    EXPECT_EQ(ShaderGlobals::GetInt("draxen_LightmapConfig"), 1);
    ASSERT_TRUE(LightmapSettings::lightmaps.at(0).color);
    EXPECT_NE(LightmapSettings::lightmaps.at(0).color.Id(), day);
    EXPECT_EQ(RendererOf("ground_0").lightmapIndex, 0);
}

TEST_ALONE(Valley, WhoComesBackAtOnceFindsWhatWasFadingIn)
{
    SetFades(true);
    Enter();
    Settle();
    const std::map<std::string, int> all = Instances();
    MoveTo({5000, 0, 0});
    Settle();
    MoveTo({});
    Frames(8);
    EXPECT_GT(stream->fsmSys->CountOf(CROSSFADE), 0);
    // Away and back again with only the position system run by hand, so no frame passes in
    // between. After either move no object may be left in CROSSFADE, and the final comparison
    // shows that none was lost or doubled.
    for (const float away : {5000.f, 0.f}) {  // before it is its turn to go
        MoveTo({away, 0, 0});
        FrameSystems::Get<PositionSystem>()->OnUpdate();
        EXPECT_EQ(stream->fsmSys->CountOf(CROSSFADE), 0);
    }
    Settle();
    EXPECT_EQ(Instances(), all);
}

TEST_ALONE(Valley, WhatFailsToLoadIsMissingUntilItCanBeHad)
{
    Enter();
    Frames(3);
    const int door = Asset("door_0").meta.assetId;
    std::string& path = LightmapUtils::sceneAssetMap->pathMap.at(static_cast<size_t>(door));
    for (const char* broken : {"", "valley/door.anim"}) {
        MoveTo({5000, 0, 0});
        Settle();
        // Otherwise a door still in the cache could be shown without its broken path ever being
        // read.
        StreamUtils::lruCache.Clear();
        const std::string sound = std::exchange(path, broken);
        MoveTo({});
        Frames(30);
        EXPECT_FALSE(Instances().contains("door_0"));
        // More than the five base assets are there, so one bad path does not hold up the others.
        EXPECT_GT(Instances().size(), 5u);
        path = sound;
        // A move to the same place, after the repair, is what makes the stream try the door again.
        MoveTo({});
        Settle();
        EXPECT_EQ(Instances()["door_0"], 1);
        log.Take("valley/door.anim");
    }
}

TEST_ALONE(Valley, FindsTheSeatsOfScaledThings)
{
    const Vector3 house{28, 2, 28};
    Enter(house);
    Settle();
    const Ref<GameObject> seat = GameObject::Create("seat"), block = StreamUtils::CheckRefObj(Asset("house_10").meta.assetId);
    seat->AddComponent<StaticVehicle>();
    // Passing false keeps the local values as they are instead of preserving the place in the
    // world.
    seat->transform().SetParent(&block->transform(), false);
    seat->transform().SetLocalPosition({0.5f, 0, 0.5f});
    // Leaving and returning makes the house anew, this time with the seat in it. Measured from
    // `house`, the seat's 0.5 and 0.5 must come out as 4 and 3, thus multiplied by 8 and 6;
    // without scale the seat would be looked for at (28.5, 2, 28.5).
    for (const Vector3 place : {Vector3{5000, 0, 0}, house}) MoveTo(place), Settle();
    EXPECT_TRUE(StaticVehicle::GetStaticVehicle(32, 2, 31));
}

TEST_ALONE(Valley, TakesTheEnginesShadowsOnlyWithoutADecalPlane)
{
    const Vector3 house{28, 2, 28};
    Enter(house);
    Settle();
    SetSwitch(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL);
    for (const bool usesPlane : {true, false}) {
        AppFacade::qualityManager->current->resolutionShadow.useShadowMapDecalPlane = usesPlane;
        // The new setting must reach renderers that are already loaded, as nothing is streamed in
        // again here.
        AppFacade::shadowManager->UpdateShadowQuality();
        EXPECT_EQ(RendererOf("house_10").receiveShadows, !usesPlane);
    }
}

TEST_ALONE(Valley, FadesOnlyBigObjectsAtTheMiddleQuality)
{
    Enter();
    Settle();
    AppFacade::qualityManager->current->sceneMat.lodCrossfadeLevel = Quality::LODCrossfadeLevel::BIG_ONLY;
    const AssetLod& house = Asset("house_10").curLod();
    EXPECT_FALSE(CrossFadeUtils::NeedCrossFade(&house));
    // Only the name changes between the two checks, so it is the name that makes an object count
    // as big.
    house.GetTarget()->name = "farm_building";
    EXPECT_TRUE(CrossFadeUtils::NeedCrossFade(&house));
}

TEST_ALONE(Valley, WhatComesIntoSightStaysSwitchedOff)
{
    Enter();
    Settle();
    AppFacade::animInstancingManager->SetServerSwitch(false);
    VisibilityRuntime::OnVisibilityChanged(-1, 0, 1);
    EXPECT_FALSE(RendererOf("fern_4").enabled()) << "the crowd goes on drawing it";

    // The order matters: the renderer is switched off by someone else while the object is out of
    // sight, and coming back into sight must not undo that.
    Asset("lamp_0").curLod().SetVisible(false);
    RendererOf("lamp_0").SetEnabled(false);
    Asset("lamp_0").curLod().SetVisible(true);
    EXPECT_FALSE(RendererOf("lamp_0").enabled()) << "the day has come meanwhile";
}

TEST_ALONE(Valley, SharesLightmapsThatAreNotStreamed)
{
    // Gives every call a wall of its own, so that the first two loads share a lightmap but not a
    // renderer.
    const auto apply = [](const char* path) {
        return LightmapUtils::LoadAndApplyLightmapNoStream(GameObject::Create("wall")->AddComponent<MeshRenderer>().Get(), path);
    };
    LightmapSettings::lightmaps = {{.color = Texture2D::gray()}};
    const char* path = "Level/valley/valley/Daytime/Lightmap-0_comp_light.png";
    const Held<IRender> first = apply(path), second = apply(path);
    EXPECT_TRUE(first->lightmapIndex() == 32 && second->lightmapIndex() == 32);
    EXPECT_TRUE(LightmapSettings::lightmaps.at(0).color) << "the scene's own";

    LightmapUtils::UnloadLightmap(first.Get(), 32);
    LightmapUtils::Setup(nullptr);
    // Slots 0 to 32 remain after the first release and the setup without a scene, because the
    // second wall still holds slot 32. Only its own release below empties the slot.
    ASSERT_EQ(LightmapSettings::lightmaps.size(), 33u) << "it is still shown when a streamed scene comes";
    EXPECT_TRUE(LightmapSettings::lightmaps[32].direction);
    LightmapUtils::UnloadLightmap(second.Get(), 32);
    EXPECT_FALSE(LightmapUtils::CheckLightmapAvailable(32) || LightmapSettings::lightmaps.at(32).color);

    const Held<IRender> orphan = apply(path);
    // The renderer is gone before the release, which must still give the slot back without it.
    DestroyNow(&orphan->target->gameObject());
    LightmapUtils::UnloadLightmap(orphan.Get(), orphan->lightmapIndex());
    EXPECT_FALSE(LightmapUtils::CheckLightmapAvailable(32)) << "its renderer went first, as when a scene ends";

    const auto wall = GameObject::Create("wall")->AddComponent<MeshRenderer>();
    // Two lightmaps on one wall, first different ones, then the same one twice. Releasing the
    // lower must leave the wall's index alone, and slot 32 survives it only in the second case,
    // where the upper one uses it too.
    for (const std::string second : {"Level/valley/valley/Nighttime/Lightmap-0_comp_light.png", path}) {
        const Held<IRender> under = LightmapUtils::LoadAndApplyLightmapNoStream(wall.Get(), path);
        const Held<IRender> over = LightmapUtils::LoadAndApplyLightmapNoStream(wall.Get(), second);
        const int shown = wall->lightmapIndex;
        LightmapUtils::UnloadLightmap(under.Get(), under->lightmapIndex());
        EXPECT_EQ(wall->lightmapIndex, shown) << "it is still lit with " << second;
        EXPECT_EQ(LightmapUtils::CheckLightmapAvailable(32), second == path);
        LightmapUtils::UnloadLightmap(over.Get(), over->lightmapIndex());
        EXPECT_EQ(wall->lightmapIndex, -1);
        EXPECT_FALSE(LightmapUtils::CheckLightmapAvailable(shown));
    }
}

TEST_ALONE(Valley, EndsAProxyByTimeOrDistance)
{
    Enter();
    Settle();
    const Vector3 far{90, 0, 90};
    // The second call replaces the time of the first: the proxy is still open after 0.9 seconds,
    // which 0.5 would not allow, and closed after 1.1, so the two are not added up either.
    for (const float seconds : {0.5f, 1.0f}) stream->OpenProxy(seconds, far);
    stream->startPos.x = 5;
    Play(0.9);
    EXPECT_EQ(stream->TickPosition(), far);
    Play(0.2);
    EXPECT_FALSE(stream->ProxyEnabled());

    stream->OpenProxy(100, far);
    // The proxy was opened at x = 5, so this is 5.1 away and ends it. No frame runs before the
    // checks, which means that asking for the position is enough to notice.
    stream->startPos.x = 10.1f;
    EXPECT_EQ(stream->TickPosition(), stream->startPos);
    EXPECT_FALSE(stream->ProxyEnabled());
}

TEST_ALONE(Valley, ADowngradeShortensTheRangesOfTheNextScene)
{
    Enter();
    Settle();
    const int shown = stream->fsmSys->loadedAll();
    // A move within the current scene still uses the old ranges; the factor shows only once a
    // scene is entered again.
    stream->DowngradeStream(0.5f);
    MoveTo({});
    Settle();
    EXPECT_EQ(stream->fsmSys->loadedAll(), shown);
    Enter();
    Settle();
    EXPECT_LT(stream->fsmSys->loadedAll(), shown);
}

TEST_ALONE(Valley, SwapsItsNavigationMesh)
{
    Enter();
    Settle();
    ChunkManager& chunks = *stream->chunkMgr;
    EXPECT_TRUE(NavWorld::IsOnMesh({100, 0, 100}));
    EXPECT_TRUE(chunks.RemoveStaticNavMeshData());
    EXPECT_FALSE(NavWorld::IsOnMesh({100, 0, 100}));

    const NavHandle home =
        chunks.ApplyDynamicNavMeshData(AppFacade::resManager->LoadAsset<NavData>("Level/valley/valley/NavMesh.asset", -1).Get());
    EXPECT_TRUE(home.IsValid());
    // Bringing the static mesh back drops the dynamic one, which is why its handle can no longer
    // be removed afterwards.
    EXPECT_TRUE(chunks.ReApplyStaticNavMeshData());
    EXPECT_FALSE(chunks.RemoveDynamicNavMeshData(home));
    stream->StopLoad(&Scenes::active());
    EXPECT_FALSE(NavWorld::IsOnMesh({100, 0, 100}));

    chunks.ApplyDynamicNavMeshData(AppFacade::resManager->LoadAsset<NavData>("Level/valley/valley/NavMesh.asset", -1).Get());
    ASSERT_TRUE(NavWorld::IsOnMesh({100, 0, 100})) << "a home where nothing is streamed";
    // The valley is noted before the second scene exists, so the last unload surely hits the scene
    // in which the mesh was applied. Leaving or unloading the other scene must not take the mesh
    // away.
    const Ref<Scene> valley = &Scenes::active(), harbour = Scenes::Create("harbour");
    AppFacade::gameManager->OnLeaveScene("harbour");
    Scenes::Unload(*harbour);
    EXPECT_TRUE(NavWorld::IsOnMesh({100, 0, 100}));
    Scenes::Unload(*valley);
    EXPECT_FALSE(NavWorld::IsOnMesh({100, 0, 100}));
}
