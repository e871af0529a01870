/*
 * Drives the strategy map through its public calls and judges it by the objects found under
 * GridRoot. The fixture builds a map whose cells are answered by a formula, so that the expected
 * contents of the viewed window can be worked out again and compared. Two tests pan or rebuild
 * that map while objects are still loading. The last one walks units along timed paths, where the
 * lines on the ground show how much of a path is left. A cell travels in scripts as x * 10000 + y,
 * so 30004 is the cell 3, 4.
 */
#include "activities/strategy/slg_manager.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_view.h"
#include "core/text.h"
#include "entities/movable/movable_entity.h"
#include "host/scene/game_object.h"
#include "support/sample_game.h"

#include <map>
#include <random>

using namespace Draxen;
using Slg::SlgManager;

class StrategyMap : public SampleGame
{
protected:
    // Field and Missing are the asset ids that AssetAt deals out, and 0 stands for a cell without
    // an object. For example the cell 8, 5 gives 61 and gets a Field, while 50, 48 gives 398 and
    // gets a Missing.
    static constexpr int Side = 130, Field = 1, Missing = 2;

    /// Few cells have an object, so that the window fills quickly.
    static int AssetAt(int x, int y) { return (x * 7 + y) % 61 == 0 ? Field : (x * 7 + y) % 397 == 1 ? Missing : 0; }
    static SlgManager& map() { return *AppFacade::slgManager; }

    // The order matters: the scene and its assets have to be known, and the callback set, before
    // the first viewing position makes the map ask for cells. The callback answers at once, from
    // within the map's own request.
    static void Build()
    {
        AppFacade::cameraManager->StartSlgMode({}, {50, 0, 0}, 20, 10, 40, 1);
        map().InitSceneInfo(Side, 10, {});
        map().AddAssetInfo(Field, "Props/MapField");
        map().AddAssetInfo(Missing, "Props/NoSuchField");
        map().actionReqGridInfo = [](int x, int y) {
            if (x != 40) map().AddGridInfo(x, y, 1, 0, AssetAt(x, y));  // one row is never answered
        };
        map().InitViewingPosition({});
    }

    // Looks only at direct children of GridRoot and skips inactive ones, so an object that is kept
    // but hidden doesn't count as shown.
    static std::vector<const Transform*> Shown(std::string_view name)
    {
        std::vector<const Transform*> shown;
        for (const Transform* child : GameObject::Find("GridRoot")->transform().children()) {
            if (child->gameObject().activeSelf() && child->NameEquals(name)) shown.push_back(child);
        }
        return shown;
    }

    // Compares counts and not mere presence. A cell with two objects gives 2 against 1, an object
    // left behind outside the window is a surplus entry, and a forgotten cell is a missing one.
    // The window reaches 50 cells to each side of the viewed cell and is cut at the edge of the
    // map.
    static void ExpectWindowFilled()
    {
        std::map<std::pair<int, int>, int> objects, expected;
        for (const Transform* field : Shown("MapField")) {
            const Vector2Int cell = map().GetGridIndexByPosition(field->position());
            ++objects[{cell.x, cell.y}];
        }
        const Vector2Int viewed = map().GetCurViewingGridIndex();
        for (int x = viewed.x - 50; x <= viewed.x + 50; ++x) {
            for (int y = viewed.y - 50; y <= viewed.y + 50; ++y) {
                if (map().CheckIsValidGrid(x, y) && x != 40 && AssetAt(x, y) == Field) expected[{x, y}] = 1;
            }
        }
        EXPECT_EQ(objects, expected);
    }
};

TEST_ALONE(StrategyMap, HasOneObjectForEachCellOfTheWindowHoweverItIsPanned)
{
    // The seed is the test framework's, so a failing run can be repeated with the same pans.
    std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
    const auto pan = [&] {
        const Vector2Int at = map().GetCurViewingGridIndex();
        // About half the pans move by at most 2 cells, so that old and new windows overlap widely.
        // The others may jump anywhere. The clamp is needed because a cell outside the map makes
        // ForceSetViewingGrid throw.
        const int reach = random() % 2 ? 2 : Side;
        const auto near = [&](int i) { return std::clamp(i + std::uniform_int_distribution(-reach, reach)(random), 1, Side); };
        map().ForceSetViewingGrid(near(at.x), near(at.y));
        Play(FRAME);
    };
    for (int round = 0; round < 2; ++round) {
        Build();
        for (int step = 0; step < 30; ++step) pan();
        // Loading gets ten seconds to settle before the count, whereas the pans above are one
        // frame apart.
        Play(10);
        ExpectWindowFilled();
        // One more pan right before Clear asks for objects that may still be on their way. None of
        // them may turn up afterwards, and the second round shows that the map can be built again.
        pan();
        map().Clear();
        Play(1);
        EXPECT_FALSE(GameObject::Find("GridRoot"));
        EXPECT_FALSE(GameObject::Find("MapField"));
    }
    // Cells with the Missing asset leave complaints in the log, spelled in two ways, and both are
    // expected.
    log.Take("osuchfield");
    log.Take("NoSuchField");
}

TEST_ALONE(StrategyMap, MayBeRebuiltWhileItAsksForACell)
{
    Build();
    // Build puts its own callback in place of this one, so the rebuild happens once and the cells
    // asked for afterwards get the normal answers.
    map().actionReqGridInfo = [](int, int) { Build(); };
    map().ForceSetViewingGrid(100, 100);
    Play(10);
    ExpectWindowFilled();
    log.Take("osuchfield");
    log.Take("NoSuchField");
}

TEST_ALONE(StrategyMap, WalksAUnitOnTimeAndEatsItsPath)
{
    Build();
    map().actionReqGridInfo = nullptr;
    // A cell's x runs along the world's z and its y along the world's x. Rows with an even x are
    // shifted by half a cell: 2, 1 has its middle at 10, while 1, 1 has it at 5. That is why the
    // border between 2, 1 and 2, 2 lies at 15.
    EXPECT_EQ(map().GetGridPosition(2, 1), (Vector3{10, 0, 15}));
    EXPECT_EQ(map().GetGridIndexByPosition({15, 0, 14.9f}), (Vector2Int{2, 1}));
    EXPECT_EQ(map().GetGridIndexByPosition({15.1f, 0, 14.9f}), (Vector2Int{2, 2}));
    EXPECT_THROW(map().ForceSetViewingGrid(Side + 1, 1), std::out_of_range);

    // Lends the map an array of a count followed by pairs of cell and arrival time, then has it
    // read as the path of player 1. Times are absolute, so now is taken afresh for each path.
    const auto send = [](std::string_view waypoints) {
        Run(Format("local now = {0} Draxen.AppFacade.slgManager:SetArgAccess(require('arrays').lend {1})",
                   std::to_string(Manager::GameManager::GameTime()), waypoints));
        map().AddPlayerMovePath(1);
    };
    Run("unit = require('game.actors').Actor('Unit', Vector4(0, 0, -13, 180), 1, {hair = 2})");
    ASSERT_TRUE(PlayUntil("unit.entity"));
    // The entity exists before its body does. The walk has to begin in between, to show that a
    // body arriving late still takes up the walking animation.
    ASSERT_FALSE(Lua<bool>("unit.isDressed"));
    const auto unit = Lua<Ref<Entites::MovableEntity>>("unit.entity");
    map().AddPlayer(1, unit.Get(), map().GetGridPosition(1, 1));
    send("{1, 10007, now + 60}");
    ASSERT_TRUE(PlayUntil("unit.isDressed"));
    Play(FRAME);
    EXPECT_TRUE(unit->animatorView()->GetBool(Game::AnimatorView::ANIM_MOVE_HASH)) << "its body came on the way";
    map().RemovePlayer(1);
    EXPECT_FALSE(unit->animatorView()->GetBool(Game::AnimatorView::ANIM_MOVE_HASH));

    map().AddPlayer(1, nullptr, map().GetGridPosition(1, 1));
    // 9990001 names the cell 999, 1, which is outside the map. The path is refused as a whole: the
    // next one shows exactly its own two lines.
    EXPECT_THROW(send("{2, 10009, now + 1, 9990001, now + 2}"), std::out_of_range);
    send("{2, 10003, now + 2, 30003, now + 4}");
    map().SetViewMovingPlayerId(1);

    Play(1);
    ASSERT_EQ(Shown("ef_1008_05").size(), 2u);
    Play(2);
    ASSERT_EQ(Shown("ef_1008_05").size(), 1u);
    const Transform& line = *Shown("ef_1008_05")[0];
    // Three of the four seconds have passed. The second leg runs from z 5 to z 25 between the
    // seconds 2 and 4, so the unit is halfway, at 15. The line starts at the unit and ends at the
    // waypoint.
    EXPECT_LT(Vector3::Distance(line.position(), {25, 0, 15}), 0.7f);
    EXPECT_LT(Vector3::Distance(line.TransformPoint(Vector3::Forward), {25, 0, 25}), 0.01f);
    Play(1.2);
    EXPECT_TRUE(Shown("ef_1008_05").empty());

    send("{3, 30005, now + 1, 30005, now + 1.5, 30007, now + 4}");
    map().SetViewMovingPlayerId(1);
    Play(2.5);
    ASSERT_EQ(Shown("ef_1008_05").size(), 1u) << "of a waypoint that comes twice, both lines are eaten";
    // It stands at x 45 from second 1 to 1.5, then has 2.5 seconds for the 20 units to 65. At
    // second 2.5 it has gone 20 * 1 / 2.5 = 8 units, which makes 53.
    EXPECT_NEAR(Shown("ef_1008_05")[0]->position().x, 53, 0.5) << "it has waited there";
    Play(2);

    send("{2, 30005, now + 2, 30009, now + 3}");
    map().SetViewMovingPlayerId(1);
    // Clearing the path drops the legs that haven't begun, but the unit still finishes the one it
    // is on.
    map().ClearPlayerMovePath(1);
    Play(0.5);
    EXPECT_EQ(Shown("ef_1008_05").size(), 1u) << "it won't walk the second leg";
    Play(3);
    EXPECT_TRUE(Shown("ef_1008_05").empty()) << "it has stopped after the first leg";
    map().SetPlayerCurPosition(1, map().GetGridPosition(1, 1));
    send("{1, 10003, now + 2}");
    map().SetViewMovingPlayerId(1);
    Play(1);
    ASSERT_EQ(Shown("ef_1008_05").size(), 1u);
    EXPECT_LT(Vector3::Distance(Shown("ef_1008_05")[0]->position(), {15, 0, 5}), 0.7f);
    Play(9);
    map().SetViewMovingPlayerId(1);
    send("{1, 10007, now + 4}");
    Play(1);
    ASSERT_EQ(Shown("ef_1008_05").size(), 1u) << "he was chosen before he went";
    // It goes from x 25 to 65 in four seconds, so after one it is at 35. Had the eight seconds of
    // rest counted as walking time, it would be at 25 + 40 * 9 / 12 = 55.
    EXPECT_NEAR(Shown("ef_1008_05")[0]->position().x, 35, 1) << "a quarter of the way, however long he had rested";
    map().RemovePlayer(1);
    EXPECT_TRUE(Shown("ef_1008_05").empty()) << "nobody walks there any more";
    EXPECT_NO_THROW(map().AddPlayer(1, nullptr, {}));

    const auto addLines = [] {
        Run("Draxen.AppFacade.slgManager:SetArgAccess(require('arrays').lend {1, 0, 5, 10001, 10002})");
        map().AddSimpleMoveLine();
    };
    addLines();
    EXPECT_THROW(addLines(), std::exception) << "the key is taken";
    map().ClearAllSimpleMoveLine();
    EXPECT_NO_THROW(addLines());
    map().ForceSetViewingGrid(3, 4);
    EXPECT_EQ(map().GetCurViewingGridIndex2Lua(), 30004);

    map().Clear();
    Play(FRAME);
    map().InitSceneInfo(Side, 10, {0, 20, 0});
    // The cell is selected before its height is known, so the marker has to follow when the answer
    // comes. Its 21.3 shows that the 21 is a world height and isn't added to the map's own 20.
    map().SelectGrid(3, 4);
    map().AddGridInfo(3, 4, 21, 0, 0);
    EXPECT_NEAR(GameObject::Find("GridRoot")->transform().Child(0)->position().y, 21.3f, 0.001) << "the marker lies on its cell";
    map().ForceSetViewingGrid(3, 4);
    EXPECT_EQ(AppFacade::cameraManager->GetSlgLookAtPosition().y, 20) << "the map lies on a hill";
}
