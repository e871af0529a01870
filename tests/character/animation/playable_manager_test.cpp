/*
 * Drives the animation manager frame by frame and watches which controllers it evaluates and which
 * controllers and clips it keeps. Controllers and clips are held by counted references: dropping
 * the last one makes an entry free to go, but it may stay cached until room is needed or a later
 * clean-up comes by. Preloads and outer actions go through the same caches. The tests therefore
 * depend on the order of taking, releasing and stepping frames.
 */
#include "app/const/game_config.h"
#include "character/animation/behaviours/playable_machine_behaviour.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "support/animation_world.h"

using namespace DZ::Animations;
using namespace Draxen;
using Manager::ClipRefDict;

namespace
{

using PlayableManagerTest = AnimationWorld;

// Makes its frame look expensive by moving the clock during the evaluation. This happens on entry,
// so one Play overruns one frame and the later frames are cheap again.
struct Slow : PlayableMachineBehaviour {
    void OnStateEnter(Animator*, const AnimatorStateInfo&, int) override { TimeSource::Advance(0.002); }
};

}

TEST_F(PlayableManagerTest, AnOverrunSpreadsTheControllersOverFramesAndRecoversStepByStep)
{
    PlayableMachineBehaviourWrap::factories()["Slow"] = [](const BehaviourArguments&) {
        return std::unique_ptr<PlayableMachineBehaviour>(new Slow);
    };
    SwitchOn(GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING);
    Start(R"({"layers": [{"states": [{"name": "idle"}, {"name": "slow", "behaviour": "Slow"}]}]})");
    controller->isMainPlayer = true;
    std::vector<Held<PlayableController>> others;
    for (PlayableGraph graphs[15]; PlayableGraph & each : graphs)
        others.push_back(ControllerUtil::InitPlayableWithCache(controller->ctrlConstant, nullptr, each));
    // Steps one frame and counts which of the others had their turn in it. The main player has to
    // be evaluated in every such frame, whatever the level is.
    const auto evaluatedInAFrame = [&] {
        FrameLoop::Step(0.03f);
        EXPECT_EQ(controller->lastUpdateFrame, Time::frameCount);
        return std::ranges::count_if(others, [](const auto& it) { return it->lastUpdateFrame == Time::frameCount; });
    };

    controller->Play("slow", 0, 0);
    EXPECT_EQ(evaluatedInAFrame(), 15);
    EXPECT_EQ(manager->currentUpdateLODLevel, 3);
    for (int frame = 1; frame < 8; ++frame) EXPECT_EQ(evaluatedInAFrame(), 1);  // with the main player, 16 / 8
    EXPECT_EQ(evaluatedInAFrame(), 14);
    // Frames 0 to 8 are nine steps, and 9 * 0.03 = 0.27: the time of the frames that passed this
    // controller over is not lost.
    EXPECT_NEAR(others.back()->GetCurrentAnimatorStateInfo(0).normalizedTime, 0.27f, 1e-4);  // it has caught up

    // The level falls by one every 11 frames. The integer division gives 3 up to frame 10, 2 from
    // 11, 1 from 22 and 0 at 33.
    for (int frame = 9; frame <= 33; ++frame) {
        evaluatedInAFrame();
        EXPECT_EQ(manager->currentUpdateLODLevel, 3 - frame / 11) << frame;
    }
    for (auto& other : others) ControllerUtil::DestroyPlayable(other);
}

// The evaluation by hand counts as one frame and the loop's own adds exactly one more. A jump or a
// skipped frame would miss 2 * Frame.
TEST_F(PlayableManagerTest, ANewControllerGoesOnByOneFrameAlsoAfterItWasPosedAtOnce)
{
    Start(R"({"layers": [{"states": [{"name": "unfold"}]}]})");
    controller->UpdateGraph(Frame, Time::frameCount);
    Frames(1);
    EXPECT_EQ(controller->GetCurrentAnimatorStateInfo(0).normalizedTime, 2 * Frame);
}

// With four referenced entries the cache is full and refuses a fifth, but a player's controller
// gets in all the same. The extra GetCtrlCache leaves a with one reference after the round of
// deletions, while b, c and d have none. Adding "new" to the five entries then drops b and c,
// which brings the cache back to four, so d may stay although nobody refers to it.
TEST_F(PlayableManagerTest, AFullCacheDropsOnlyUnreferencedControllers)
{
    manager->ChangeCacheSize(4);
    const auto add = [&](const char* path, bool isPlayer = false) {
        const ControllerData data = Bake("{}");
        manager->AddCtrlCache(path, data, isPlayer);
        return data;
    };
    const ControllerData a = add("a"), b = add("b"), c = add("c"), d = add("d");
    add("refused"), add("player", true);
    manager->GetCtrlCache("a");
    for (const ControllerData& data : {a, b, c, d}) manager->DeleteCtrlCache(data);
    add("new");

    std::string cached;
    for (const char* path : {"a", "b", "c", "d", "refused", "player", "new"}) cached += manager->HasCtrlCache(path) ? path : "-";
    EXPECT_EQ(cached, "a--d-playernew");
    EXPECT_THROW(manager->GetCtrlCache("b"), std::out_of_range);
}

TEST_F(PlayableManagerTest, UnreferencedClipsAreUnloadedLateAndAFewAtATime)
{
    ScopedManager<Manager::EntityManager> entities{AppFacade::entityManager, false};
    const auto me = Make<Entites::EntityMainPlayer>(body.Get());
    entities->RegisterMainPlayer(me.Get());
    for (int i = 0; i < 11; ++i) CacheClip(Format("10004_{0}", i), 1, 0);
    const auto first = manager->GetClipFromCache("10004_0"), taken = manager->GetClipFromCache("10004_1"),
               last = manager->GetClipFromCache("10004_10");
    const auto countAfter = [&](int seconds) { return Frames(seconds * 8), manager->animClipCache().count(); };
    EXPECT_EQ(countAfter(30), 11);

    Manager::PlayableManager::CACHE_FREE_SIZE = 10;
    EXPECT_EQ(countAfter(8), 11);
    ClipRefDict owner;
    manager->AddClipCache("10004_1", taken, owner);
    // Stops in the frame in which the first clip goes, so that the count shows what a single
    // clean-up takes: 8 of the 11 clips. The clip taken by the owner is passed over.
    for (int frame = 0; frame < 30 && first; ++frame) Frames(1);
    EXPECT_EQ(manager->animClipCache().count(), 3);
    me->inDungeon = true;
    EXPECT_EQ(countAfter(4), 1);
    EXPECT_TRUE(!first && taken && last);
    EXPECT_TRUE(manager->GetOrLoadClip("Character/10004/ani/10004_0.FBX", "10004_0"));

    // The first call gives back the owner's reference. The second finds none left and has to
    // report that instead of counting below zero.
    manager->UnloadSingleClip(owner, taken), manager->UnloadSingleClip(owner, taken);
    EXPECT_EQ(log.Take("RemoveClipCache Error PetDrawCard, clip 10004_1"), 1);
}

// The flag chooses between two places, one for riding and one for flying, and a new name in a
// place releases the controller that was there. Wings goes when horse replaces it for riding, but
// survives the same change once flying holds it too. Clearing both places leaves the one clip of
// the skill preload alive.
TEST_F(PlayableManagerTest, APreloadReleasesWhatItHoldsItself)
{
    WriteClip("10004_base", 1, 0), WriteClip("10004_skill", 1, 0);
    for (const char* path : {"character/horse.bytes", "character/wings.bytes", "skills.bytes"}) {
        WriteController(path, R"({"layers": [{"states": [{"name": "a", "motion": "10004_base"}]},
            {"states": [{"name": "b", "motion": "10004_skill"}, {"name": "c", "motion": "10004_skill"}]}]})");
    }
    const Manager::ClipRefCache& clips = manager->animClipCache();
    content.res->PreloadSkillAnim("skills.bytes");
    EXPECT_EQ(clips.aliveCount(), 1);
    manager->ChangeRideFlyAnimCache(true, "wings"), manager->ChangeRideFlyAnimCache(true, "horse");
    EXPECT_FALSE(manager->HasCtrlCache("character/wings.bytes"));
    manager->ChangeRideFlyAnimCache(false, "wings");
    EXPECT_EQ(clips.aliveCount(), 2);
    manager->ChangeRideFlyAnimCache(true, "wings"), manager->ChangeRideFlyAnimCache(true, "horse");
    EXPECT_TRUE(manager->HasCtrlCache("character/wings.bytes")) << "he still flies with it";
    manager->ClearRideFlyAnimCache();
    EXPECT_EQ(clips.aliveCount(), 1);
    content.res->RemovePreloadSkillAnim("skills.bytes");
    EXPECT_EQ(clips.aliveCount(), 0);
    EXPECT_FALSE(manager->HasCtrlCache("skills.bytes"));
}

TEST_F(PlayableManagerTest, TheBattleRoyalesControllersArePreloadedWhereTheyExist)
{
    const char* path = "character/10006/ani/10006_tz_ani_pubg.bytes";
    WriteController(path, "{}");
    content.res->PreloadPubgAnim(true);
    EXPECT_TRUE(manager->HasCtrlCache(path));
    content.res->PreloadPubgAnim(false);
    EXPECT_FALSE(manager->HasCtrlCache(path));
    log.Take("_ani_pubg");
}

TEST_F(PlayableManagerTest, AnOuterActionIsAnnouncedOnlyOnceItHasLoaded)
{
    WriteClip("10004_wave", 1, 0), CacheClip("10004_bow", 1, 0);
    std::string ready;
    // The cached bow is announced within the call, before the wave that was asked for first. The
    // wave has to be loaded and follows some frames later, and the missing clip is not announced
    // at all.
    for (const char* clip : {"10004_wave", "10004_gone", "10004_bow"})
        manager->CheckAndLoadOuterAction("", clip, [&ready, clip] { ready += clip; });
    EXPECT_EQ(ready, "10004_bow");
    Frames(10);
    EXPECT_EQ(ready, "10004_bow10004_wave");
    log.Take("10004_gone");
}
