/*
 * Runs the sample game with its scripts and checks that entities, dropped items and marks come,
 * change and go without leaving scene roots, template loads, triggers or callbacks behind. The
 * tests drive the game through chunks of Lua and read the results back as Lua expressions, so
 * globals set in one chunk carry the state to the next. Loads take frames: PlayUntil waits for a
 * condition, and a further Play lets the clearing up finish before anything is counted. Leak tests
 * compare with counts taken at their start, because the running game has roots and entities of its
 * own.
 */
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "core/text.h"
#include "entities/managers/drop_item_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "ui/hud/plates/top_logo.h"

using namespace Draxen;
using namespace host;

namespace
{

class ShellsTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Play(1);
        // The scripts of the tests below use these two globals. A restart of the game drops script
        // globals, so whatever is needed after one has to be defined again.
        Run("entities, manager = require 'game.entities', Draxen.AppFacade.entityManager");
    }

    static int CountRoots()
    {
        int count = 0;
        // The comma expression counts the root and then returns false, so that the visit goes on
        // to the next one.
        Scenes::VisitRoots([&](auto&&) { return ++count, false; });
        return count;
    }

    /// How many loads of a template have not been given back.
    static int CountHolds(std::string_view path)
    {
        const auto res = AppFacade::resManager;
        // Looking the template up takes a hold of its own, which is given back after the count is
        // read. With 8 loads open the cache reports 9, and the result is 8.
        Ref<Object> prefab = res->TryGetFromCache(path, path, TypeOf<GameObject>(), -1);
        if (!prefab) return 0;
        int holds = 0;
        res->prefabCache->TryGetAssetRefCount(prefab, holds);
        res->UnloadAsset(prefab, -1);
        return holds - 1;  // less this look
    }

    /// Stands at the origin.
    static Held<Entites::EntityMainPlayer> MakeCollector()
    {
        // The drops fly to the registered main player. The caller keeps the returned handle while
        // it needs him and calls UnRegisterMainPlayer at the end of the test.
        const auto me = Make<Entites::EntityMainPlayer>(GameObject::Create("me").Get());
        me->positionAgent = me->transform;
        AppFacade::entityManager->RegisterMainPlayer(me.Get());
        return me;
    }

    // The script of the first test spells out the same path; the two must stay equal, or the holds
    // of another template are counted.
    static constexpr std::string_view EFFECT = "effect/prefabs/npc/ef_wupin_01.prefab";
};

}

TEST_ALONE(ShellsTest, EveryKindComesAndGoesAlsoInMidLoad)
{
    const int roots = CountRoots(), entities = AppFacade::entityManager->GetEntityDict().Count();
    const int triggers = AppFacade::entityManager->GetTriggerCount();
    // Kinds with an entry in `facts` are set up from it, the others with the look "villager". The
    // pattern "^Npc" also matches NpcCollCapsule and NpcCollBox, so these load resources the same
    // way as Npc and Player. Each round destroys its entities after 0, 1, 2 or 30 frames, which
    // catches loads at different stages. Bodies are counted in the round of 30 frames only, as the
    // shorter ones may end before a skeleton has come.
    Run(R"(
        local effect = "effect/prefabs/npc/ef_wupin_01.prefab"
        local facts = {Mechanism = {0, 0, 0, 0, effect}, AirDoor = {0, 0, 0, 0, effect}, Empty = {0, 0, 0, 0, 1, 1, 0},
                       RangeWall = {10, 3, 6, 0, 0, 0, 0}}
        facts.Trap, facts.StaticObject = facts.Mechanism, facts.Mechanism
        function comeAndGo(frames)
            local made = {}
            for kind in ([[Npc FakeNpc Pet Vehicle Missile Flag MonsterLeader PickupObject RangeWall Mechanism Microphone
                           BoidsGroup Empty AirDoor Portal MiniGameObject BoxCollider TreasureBox GuideTarget
                           Player NpcCollCapsule NpcCollBox FakeNpcBox MusicBox Trap StaticObject]]):gmatch("%S+") do
                local entity, id = manager:LoadEntityModelSync(kind), 20000 + #made
                world.CreateActor(id, 1, 0, 1, 0)
                entities.setUp(entity, id, not facts[kind] and "villager" or nil, facts[kind])
                if kind:find("^Npc") or kind == "Player" then entity:CustomizedLoadResources(false) end
                if kind == "Pet" then entity:CustomizedLoadResources() end
                if kind == "RangeWall" or kind == "GuideTarget" then
                    for _ = 1, 2 do entity:CreateEntityObject(effect) end
                end
                made[#made + 1] = entity
            end
            for _ = 1, frames do coroutine.yield() end
            for _, entity in ipairs(made) do
                if frames == 30 and entity.modelView and entity.modelView.skeletonView:GetBone("villager") then
                    dressed = dressed + 1
                end
                entity:OnDestroyEntity()
                world.RemoveActor(entity.id)
            end
            rounds = rounds + 1
        end
        rounds, dressed = 0, 0
        startRoutine(function() for _, frames in ipairs{0, 1, 2, 30} do comeAndGo(frames) end end))");
    ASSERT_TRUE(PlayUntil("rounds == 3"));
    Play(0.5);
    // The fourth round is still waiting here. Mechanism, AirDoor, Trap and StaticObject hold the
    // effect once each, RangeWall and GuideTarget twice each: 4 + 4 = 8. A higher number would be
    // a load left over from the first three rounds.
    EXPECT_EQ(CountHolds(EFFECT), 8);
    ASSERT_TRUE(PlayUntil("rounds == 4"));
    EXPECT_EQ(CountHolds(EFFECT), 0);
    // Of the 26 kinds 6 have facts, so 20 are given the look, and 17 of those end up with a
    // skeleton that has the villager's bone.
    EXPECT_EQ(Lua<int>("dressed"), 17);
    Play(1);
    EXPECT_EQ(CountRoots(), roots);
    EXPECT_EQ(AppFacade::entityManager->GetEntityDict().Count(), entities);
    EXPECT_EQ(AppFacade::entityManager->GetTriggerCount(), triggers);
}

TEST_ALONE(ShellsTest, RandomRequestsCancelsAndClearsLeaveNothing)
{
    const int roots = CountRoots();
    constexpr int Seed = 11;
    // The seed is fixed and named in each failure, so that a failing sequence can be run again.
    SCOPED_TRACE(Format("seed {0}", Seed));
    Run(Format("math.randomseed({0})", Seed));
    // Each act picks one of 20 keys. An open key is cancelled by calling what its request
    // returned; a free key gets a new request. A delivery frees its key before it calls act again,
    // so that the nested act may use the same key, and this also tests requests made from inside a
    // delivery.
    Run(R"(
        local kinds = {"Empty", "Flag", "Portal"}
        open, delivered = {}, 0
        function act()
            local key = math.random(20)
            if open[key] then
                open[key]()
                open[key] = nil
                return
            end
            open[key] = entities.request(kinds[math.random(3)], function(entity)
                open[key], delivered = nil, delivered + 1
                entity:OnDestroyEntity()
                act()
            end)
        end)");
    for (int frame = 1; frame <= 300; ++frame) {
        Run("act() act() act()");
        // This clears the cache 8 times in the 300 frames, at 37, 74 and so on up to 296, while
        // requests are likely to be open.
        if (frame % 37 == 0) AppFacade::entityManager->ClearShellAssetCache();
        Play(FRAME);
    }
    // One more delivery makes sure that the Flag template is in the cache after the random part,
    // whatever the last clearing took.
    Run("entities.request('Flag', function(entity) entity:OnDestroyEntity() end)");
    Play(1);
    // The entity is gone, so the one hold left is the cache's own. It must go with the clearing
    // below.
    EXPECT_EQ(CountHolds("adapter/actors/Flag.prefab"), 1);
    AppFacade::entityManager->ClearShellAssetCache();
    Play(1);
    for (const char* kind : {"Empty", "Flag", "Portal"})
        EXPECT_EQ(CountHolds(Format("adapter/actors/{0}.prefab", kind)), 0) << kind;
    // Guards against a run in which nearly everything was cancelled and the checks above proved
    // little.
    EXPECT_GT(Lua<int>("delivered"), 100);
    EXPECT_EQ(CountRoots(), roots);
}

TEST_ALONE(ShellsTest, ADropLandsFliesToThePlayerAndGoesEvenWhenAScriptFails)
{
    const auto me = MakeCollector();
    // Slot 2 is the id that the callbacks report and slot 5 the seconds that the drop lies on the
    // ground. OnAquire notes the position before it raises its error, because the root is gone by
    // the time the test could ask for it.
    Run(R"(
        local drops, slots, access = Draxen.AppFacade.dropItemManager, share(8)
        for i, value in ipairs{"coin", 5, 0, 0, 0.2, 2, 0, 2} do slots[i] = value end
        heard = ""
        drops.OnGround = function(id) heard = heard .. "ground" .. id end
        drops.OnFollow = function() heard = heard .. " follow" end
        drops.OnAquire = function() caughtAt = root.position error("the bag is full") end
        drops.OnRemove = function() heard = heard .. " remove" end
        root = drops:CreateDropItem(access)
        plate = Draxen.TopLogos.TopLogoManager.GetTopLogoInstance()
        drops:AddToplogo(root, plate))");
    const auto plate = Lua<Ref<TopLogos::TopLogo>>("plate");
    // The plate is added while the drop is still in the air and has to stay hidden until it lands.
    EXPECT_FALSE(plate->isPresent());
    ASSERT_TRUE(PlayUntil("heard:find('ground')"));
    EXPECT_TRUE(plate->isPresent());
    ASSERT_TRUE(PlayUntil("IsNull(root)"));
    // The failing OnAquire comes between follow and remove, and the drop must be removed and
    // reported all the same.
    EXPECT_EQ(Lua<std::string>("heard"), "ground5 follow remove");
    // The player stands at the origin, and the drop is caught one unit above his feet.
    EXPECT_NEAR(Lua<float>("Vector3.Distance(caughtAt, Vector3(0, 1, 0))"), 0, 0.01f);
    EXPECT_EQ(log.Take("the bag is full"), 1);
    AppFacade::entityManager->UnRegisterMainPlayer();
}

TEST_ALONE(ShellsTest, ADropLiesAsLongAtAnyFrameRateAndWaitsInAPause)
{
    const auto me = MakeCollector();
    Run(R"(
        local drops, access = Draxen.AppFacade.dropItemManager
        slots, access = share(8)  -- global, so that the later drops still find them
        for i, value in ipairs{"coin", 5, 0, 1, 2, 2, 0, 2} do slots[i] = value end
        drops.OnGround = function() lies = true end
        drops.OnFollow = function() lies, hasRisen = false, true end
        function drop() hasRisen = false drops:CreateDropItem(access) end)");
    // The drop is to lie for 2 seconds, about 20 steps of 0.1 or 240 steps of 1/120. Only the
    // steps between OnGround and OnFollow count, so falling and flying don't matter.
    for (const float frame : {0.1f, 1 / 120.0f}) {
        Run("drop()");
        int steps = 0;
        // The limit of 1000 steps ends the loop if the drop never rises; at 1/120 this is still
        // more than 8 seconds.
        for (int played = 0; played < 1000 && !Lua<bool>("hasRisen"); ++played) {
            // The comparison with true gives a proper boolean also before the first landing, when
            // `lies` is nil.
            if (Lua<bool>("lies == true")) ++steps;
            FrameLoop::Step(frame);
        }
        EXPECT_NEAR(steps * frame, 2, 0.15f) << frame;
    }
    // The last OnFollow has set `lies` to false, and only a landing sets it again. With time at a
    // standstill, five seconds of play must not bring one. The scale is static, so it is set back
    // afterwards.
    Time::timeScale = 0;
    Run("drop()");
    Play(5);
    EXPECT_FALSE(Lua<bool>("lies"));
    Time::timeScale = 1;
    AppFacade::entityManager->UnRegisterMainPlayer();
}

TEST_ALONE(ShellsTest, ADropShowsALatePlateAndIsReportedWhenItsSceneTakesIt)
{
    const auto me = MakeCollector();
    // With 600 seconds on the ground the drop can't rise by itself before the test is over, so its
    // removal can only come from the destruction below.
    Run(R"(
        local drops, slots, access = Draxen.AppFacade.dropItemManager, share(8)
        for i, value in ipairs{"coin", 5, 0, 1, 600, 2, 0, 2} do slots[i] = value end
        drops.OnGround = function() hasLanded = true end
        drops.OnRemove = function(id) removed = id end
        root = drops:CreateDropItem(access))");
    ASSERT_TRUE(PlayUntil("hasLanded"));
    Run(R"(
        plate = Draxen.TopLogos.TopLogoManager.GetTopLogoInstance()
        Draxen.AppFacade.dropItemManager:AddToplogo(root, plate))");
    EXPECT_TRUE(Lua<Ref<TopLogos::TopLogo>>("plate")->isPresent());

    // This goes past the drop manager, as the end of a scene would. The manager has to notice the
    // missing root in its next pass and still report the id.
    DestroyNow(&Lua<Ref<Transform>>("root")->gameObject());
    Play(FRAME);
    EXPECT_EQ(Lua<int>("removed"), 5);
    AppFacade::entityManager->UnRegisterMainPlayer();
}

TEST_ALONE(ShellsTest, ATemplateThatIsAskedForInBothWaysIsHeldOnce)
{
    // The request is still open when the second line loads the same template at once. Both
    // deliveries must end up sharing a single hold, or the template could never be released by
    // clearing the cache once.
    Run(R"(
        entities.request("Portal", function(entity) entity:OnDestroyEntity() delivered = true end)
        manager:LoadEntityModelSync("Portal"):OnDestroyEntity())");
    ASSERT_TRUE(PlayUntil("delivered"));
    Play(1);
    EXPECT_EQ(CountHolds("adapter/actors/Portal.prefab"), 1);
}

TEST_ALONE(ShellsTest, ARestartTakesTheDropsOfEveryPhaseAndTheirCallbacks)
{
    const char* const defineDrop = R"(
        function drop(id, seconds)
            local slots, access = share(8)
            for i, value in ipairs{"coin", id, 0, 1, seconds, 2, 0, 2} do slots[i] = value end
            return Draxen.AppFacade.dropItemManager:CreateDropItem(access)
        end)";
    auto me = MakeCollector();
    Run(defineDrop);
    // Drop 1 lies for 600 seconds, so `lifted` can only come from drop 2, which is made in the
    // landing of drop 1 and lies for no time at all.
    Run(R"(
        local drops = Draxen.AppFacade.dropItemManager
        drops.OnGround = function(id) if id == 1 then flying = drop(2, 0) end end  -- in the middle of the pass
        drops.OnFollow = function() lifted = true end
        drops.OnRemove = function() error("a closed state was called") end
        lying = drop(1, 600))");
    ASSERT_TRUE(PlayUntil("lifted"));
    // The third drop is created while this array is filled, so at the restart one drop lies, one
    // follows the player and one has only just begun.
    const Ref<Transform> roots[] = {Lua<Ref<Transform>>("lying"), Lua<Ref<Transform>>("flying"),
                                    Lua<Ref<Transform>>("drop(3, 0)")};
    for (const auto& root : roots) ASSERT_TRUE(root);

    Run("before = true  Draxen.CommonInterface.ChangeToGameClean()");
    // `before` disappears with the old script globals, so this waits for the new scripts and then
    // for their player.
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    for (const auto& root : roots) EXPECT_FALSE(root);
    // OnRemove raises an error for each of the three drops. Three entries show that one failure
    // doesn't keep the others from being taken.
    EXPECT_EQ(log.Take("a closed state was called"), 3);
    // The callback belonged to the closed scripts, so calling it later would reach into a state
    // that is gone.
    EXPECT_FALSE(AppFacade::dropItemManager->OnGround);

    me = MakeCollector();
    Run(defineDrop);
    Run(R"(
        removed = ""
        Draxen.AppFacade.dropItemManager.OnRemove = function(id) removed = removed .. id end
        root = drop(4, 0))");
    ASSERT_TRUE(PlayUntil("IsNull(root)"));
    // Just "4": the drops from before the restart are not reported to the new scripts.
    EXPECT_EQ(Lua<std::string>("removed"), "4");
    AppFacade::entityManager->UnRegisterMainPlayer();
}

TEST_ALONE(ShellsTest, ARestartTakesTheEntitiesThatTheScriptsForget)
{
    const int roots = CountRoots();
    // No script variable keeps these three entities, so nothing but the restart can destroy them.
    Run(R"(
        for i, kind in ipairs{"Npc", "Pet", "Flag"} do
            entities.setUp(manager:LoadEntityModelSync(kind), 20000 + i, "villager")
        end)");
    Play(1);
    Run("before = true  Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    Play(1);
    EXPECT_EQ(CountRoots(), roots);
}

TEST_ALONE(ShellsTest, TheLinkMarkSpansTheWayToThePlayer)
{
    const auto me = MakeCollector();
    Run(R"(
        simple = Draxen.AppFacade.simpleEntityManager
        wisp = simple:CreateSimpleEntity(42)
        simple:SetLockedEffectMask(94)  -- all but the friendly link
        simple:SetLockedId(42))");
    ASSERT_TRUE(PlayUntil("wisp.childCount == 1"));
    Run("simple:UpdateSimpleEntityPosition(42, 10, 0, 0, 0)");
    Play(0.1);
    const Transform* const line = Lua<Ref<Transform>>("wisp")->Child(0);
    // The wisp is at x 10 and the player at the origin. The line lies halfway, at x 5 and one unit
    // up, is stretched to the full distance of 10 along its z axis, and looks from the wisp
    // towards the player.
    EXPECT_LT(Vector3::Distance(line->position(), {5, 1, 0}), 0.001f);
    EXPECT_LT(Vector3::Distance(line->localScale(), {0.2f, 0.2f, 10}), 0.001f);
    EXPECT_NEAR(line->forward().x, -1, 0.001f);

    // Entity 7 is made first and could take over the old record of 42. The mark must follow the
    // locked id and not the record. `line` is a plain pointer, so this also relies on the mark
    // outliving the removal.
    Run("simple:RemoveSimpleEntity(42) simple:CreateSimpleEntity(7) wisp = simple:CreateSimpleEntity(42)");
    EXPECT_EQ(line->parent(), Lua<Ref<Transform>>("wisp").Get());
    AppFacade::entityManager->UnRegisterMainPlayer();
}

TEST_ALONE(ShellsTest, EntitiesMayDestroyThemselvesWhenTheirSkeletonArrives)
{
    const int roots = CountRoots();
    // The callback is set before setUp starts the loading, so it can't miss the skeleton. It
    // destroys the entity in the middle of the entity's own notification.
    Run(R"(
        gone = 0
        for i, kind in ipairs{"FakeNpc", "Flag", "Microphone", "Portal", "Mechanism", "TreasureBox"} do
            local entity = manager:LoadEntityModelSync(kind)
            entity.actionSkeletonLoaded = function()
                entity:OnDestroyEntity()
                gone = gone + 1
            end
            entities.setUp(entity, i, "villager")
        end)");
    ASSERT_TRUE(PlayUntil("gone == 6"));
    Play(1);
    EXPECT_EQ(CountRoots(), roots);
}

TEST_ALONE(ShellsTest, ACharacterTakesAModelAgainInTheFrameOfItsUnloading)
{
    Run(R"(
        npc = manager:LoadEntityModelSync("Npc")
        entities.setUp(npc, 1, "villager")
        npc:CustomizedLoadResources(true)
        npc:CustomizedUnloadResources()
        npc:CustomizedLoadResources(true))");
    Play(0.2);
    EXPECT_TRUE(Lua<bool>("npc:GetBone('Bip001 Head') ~= nil"));
    // The load that was called off must not add its model beside that of the second load.
    EXPECT_EQ(Lua<int>("npc.positionAgent.childCount"), 1);
    Run("npc:OnDestroyEntity()");
}

TEST_ALONE(ShellsTest, AMissileHangsOnABoneUntilItIsReleased)
{
    Run(R"(
        npc, missile = manager:LoadEntityModelSync("Npc"), manager:LoadEntityModelSync("Missile")
        entities.setUp(npc, 1, "villager")
        entities.setUp(missile, 2)
        npc:CustomizedLoadResources(true))");
    ASSERT_TRUE(PlayUntil("npc:GetBone('Bip001 Head') ~= nil"));
    const auto root = Lua<Ref<Transform>>("missile.transform"), head = Lua<Ref<Transform>>("npc:GetBone('Bip001 Head')");

    Run("missile:SetHangData(npc.modelView, 'Bip001 Head', Vector3(0, 0, 1))");
    EXPECT_EQ(root->parent(), head.Get());
    const Vector3 held = root->position();
    // The offset is in the bone's own space, so it turns and scales with the bone.
    EXPECT_LT(Vector3::Distance(held, head->TransformPoint({0, 0, 1})), 0.001f);

    root->gameObject().layer = LayerDefine::LAYER_HIDE_ENTITY;  // the camera came too close to him
    // Releasing keeps the place in the world and undoes the hidden layer, which the missile would
    // otherwise keep when nobody holds it any more.
    Run("missile:SetHangData(nil, '', Vector3(0, 0, 0))");
    EXPECT_EQ(root->gameObject().layer, LayerDefine::LAYER_DEFAULT);
    EXPECT_FALSE(root->parent());
    EXPECT_LT(Vector3::Distance(root->position(), held), 0.001f);

    // An unknown bone after a valid one must undo the first hold: the missile is detached and
    // switched off until a valid bone is given again.
    Run(R"(missile:SetHangData(npc.modelView, 'Bip001 Head', Vector3(0, 0, 0))
           missile:SetHangData(npc.modelView, 'no such bone', Vector3(0, 0, 0)))");
    EXPECT_FALSE(root->gameObject().activeSelf() || root->parent()) << "it doesn't end with whoever held it before";
    Run("missile:SetHangData(npc.modelView, 'Bip001 Head', Vector3(0, 0, 0))");
    EXPECT_TRUE(root->gameObject().activeSelf());
    EXPECT_EQ(root->parent(), head.Get());

    // The puppet is hung before its model has loaded, so its grip can only be aligned when the
    // model arrives. By then the script has changed the scale, which the late alignment must leave
    // alone.
    Run(R"(
        puppet = manager:LoadEntityModelSync("Missile")
        entities.setUp(puppet, 4, "villager")
        puppet:LoadDefaultResources()
        puppet:SetHangData(npc.modelView, "Bip001 Head", Vector3(0, 0, 0))
        puppet.positionAgent.localScale = Vector3(0.5, 0.5, 0.5))");
    ASSERT_TRUE(PlayUntil("puppet:GetBone('Bip001 Head') ~= nil"));
    Play(0.1f);
    const auto grip = Lua<Ref<Transform>>("puppet:GetBone('Bip001 Head')");
    EXPECT_LT(Vector3::Distance(grip->position(), head->position()), 0.05f) << "its model came after it was hung";
    EXPECT_EQ(Lua<Vector3>("puppet.positionAgent.localScale"), Vector3::One * 0.5f) << "as the scripts have made it since";
    Run("puppet:OnDestroyEntity()");

    Run(R"(
        thrown = manager:LoadEntityModelSync("Missile")
        entities.setUp(thrown, 3)
        thrown:SetHangData(npc.modelView, "Bip001 Head", Vector3(0, 0, 0))
        thrown:OnDestroyEntity()  -- while he held it: his next body must come without an error)");
    Play(0.1f);
    // The new body has new bones. The missile must move to the new head, since the old one goes
    // away with the old body.
    Run("npc:ChangeModel(require('game.looks').record {})");
    Play(2);
    const auto newHead = Lua<Ref<Transform>>("npc:GetBone('Bip001 Head')");
    EXPECT_NE(newHead, head);
    EXPECT_EQ(root->parent(), newHead.Get());
    Run("npc:OnDestroyEntity()");  // his body goes to whoever comes next
    // The missile hung below the npc's bone, yet it must survive the npc's end, detached but
    // alive.
    ASSERT_TRUE(root);
    EXPECT_FALSE(root->parent());
    Run("missile:OnDestroyEntity()");
}

TEST_ALONE(ShellsTest, MarksLeaveARevivedRecordAndARestartForgetsLockAndTriggers)
{
    // The mask of entity 42 changes before the marks are there, so the loaded marks have to be
    // checked against the state at their arrival.
    Run(R"(
        simple = Draxen.AppFacade.simpleEntityManager
        first = simple:CreateSimpleEntity(42)
        simple:SetLockedEffectMask(84)
        simple:SetLockedId(42)
        simple:UpdateSimpleEntityLockedEffectMask(42, 2)  -- while the marks load)");
    Play(1);
    EXPECT_EQ(Lua<int>("first.childCount"), 3);

    Run("simple:RemoveSimpleEntity(42) second = simple:CreateSimpleEntity(43)");
    // The old name shows that the record of 42 was used again for 43. It must come back without
    // the marks of its former owner.
    EXPECT_EQ(Lua<std::string>("second.name"), "42");
    EXPECT_EQ(Lua<int>("second.childCount"), 0);
    Run("simple:SetLockedId(43)");
    // No time passes between the lock and this check: the marks are loaded by now and move over at
    // once.
    EXPECT_EQ(Lua<int>("second.childCount"), 3);

    Run(R"(
        entities.setUp(manager:LoadEntityModelSync("GuideTarget"), 1)
        before = true
        Draxen.CommonInterface.ChangeToGameClean())");
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    EXPECT_EQ(AppFacade::entityManager->GetTriggerCount(), 0);
    EXPECT_FALSE(GameObject::Find("42"));
    Run("simple = Draxen.AppFacade.simpleEntityManager  again = simple:CreateSimpleEntity(43)");
    Run("simple:UpdateSimpleEntityLockedEffectMask(43, 84)");  // would show the marks of a lock that had stayed
    Play(1);
    EXPECT_EQ(Lua<int>("again.childCount"), 0);
    Run("simple:SetLockedId(43)");
    EXPECT_TRUE(PlayUntil("again.childCount == 3"));
}

TEST_ALONE(ShellsTest, PicksTheSphereUnderAScreenPoint)
{
    Play(1);  // the player's camera comes with his skeleton
    AppFacade::cameraManager->GetCameraView()->SetFixCameraParams(0, 100, -5, 0, 0, 0, 60);
    // The camera is at height 100, and the sphere is put 1 above the npc at 99, so its centre is
    // level with the camera and 5 units in front of it.
    Run(R"(
        npc = manager:LoadEntityModelSync("Npc")
        entities.setUp(npc, 1, "villager")
        npc:SetAgentPos(Vector3(0, 99, 0))
        manager:CreateSphereCollider(1, Vector3(0, 1, 0), 0.5, 7))");
    Play(0.1);

    const auto manager = AppFacade::entityManager;
    const Vector2 middle{ScreenInfo::width / 2.0f, ScreenInfo::height / 2.0f};
    EXPECT_EQ(manager->OnClickSpereCollier(middle), 7);
    // The corner of the screen misses the sphere, and a miss gives 0; a hit gives the number that
    // was passed when the sphere was made.
    EXPECT_EQ(manager->OnClickSpereCollier({0, 0}), 0);
    // The sphere doesn't hide the character from the model query, which answers with the entity's
    // id.
    EXPECT_EQ(manager->CheckIsClickNPCModel(middle), 1);
    manager->DestroySphereCollider();
    EXPECT_EQ(manager->OnClickSpereCollier(middle), 0);
    Run("npc:OnDestroyEntity()");
}
