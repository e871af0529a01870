#include "character/animation/ik/debug_drawer.h"
#include "character/animation/ik/grounder_quadruped_view.h"
#include "character/animation/ik/grounder_view.h"
#include "character/animation/ik/ik_solver_hand.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/debug_lines.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "support/clean_log.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"

using namespace Draxen;
using namespace Draxen::IK;

namespace
{

class Limbs : public testing::Test
{
protected:
    ~Limbs() override { DestroyNow(world.Get()); }

    static Transform* Node(std::string_view name, Transform* parent, Vector3 position)
    {
        Transform& node = GameObject::Create(name)->transform();
        node.SetParent(parent);
        node.SetPosition(position);
        return &node;
    }
    void Floor(Vector3 top)
    {
        Node("floor", &world->transform(), top - Vector3{0, 0.5f, 0})->gameObject().AddComponent<BoxCollider>();
        CollisionScene::SyncPlacements();
    }
    void ExpectReaches(IKSolver& solver)
    {
        const float length = Vector3::Distance(upper->position(), middle->position());
        for (const Vector3 target : {Vector3{0.2f, 0.4f, 0.1f}, Vector3{-0.3f, 0.6f, 0.4f}, Vector3{0, 1, 5}}) {
            solver.IKPosition = target;
            solver.LateUpdate();
            const Vector3 nearest = upper->position() + (target - upper->position()).ClampLength(2 * length);
            EXPECT_LT(Vector3::Distance(end->position(), nearest), 0.005f);
            EXPECT_NEAR(Vector3::Distance(upper->position(), middle->position()), length, 1e-4);
            EXPECT_NEAR(Vector3::Distance(middle->position(), end->position()), length, 1e-4);
        }
    }

    Ref<GameObject> world = GameObject::Create("world");
    Transform* root = Node("root", &world->transform(), {});
    Transform* upper = Node("upper", root, {0, 1, 0});
    Transform* middle = Node("middle", upper, {0, 0.5f, 0.1f});
    Transform* end = Node("end", middle, {});
    Transform* tip = Node("tip", end, {0, 0, 0.2f});
};

TEST_F(Limbs, AnArmReachesWhatItCanWithEveryBend)
{
    const auto arm = Make<IKSolverHand>();
    ASSERT_TRUE(arm->SetChain(upper, middle, end, root));
    for (int bend = 0; bend <= 4; ++bend) {
        arm->bendModifier = static_cast<IKSolverHand::BendModifier>(bend);
        ExpectReaches(*arm);
    }
}

TEST_F(Limbs, ALegNeedsFourBonesAndReachesWhatItCan)
{
    CleanLog log;
    const auto leg = Make<IKSolverLeg>();
    EXPECT_FALSE(leg->SetChain(upper, middle, end, nullptr, root));
    EXPECT_FALSE(leg->SetChain(upper, middle, middle, tip, root));
    EXPECT_EQ(log.Take("Please assign all bone slots") + log.Take("middle is represented multiple times"), 2);

    ASSERT_TRUE(leg->SetChain(upper, middle, end, tip, root));
    leg->isActiveToe = true;
    leg->IKPosition = {0.1f, 0.3f, 0.3f};
    leg->LateUpdate();
    EXPECT_LT(Vector3::Distance(tip->position(), leg->IKPosition), 0.005f);
    leg->isActiveToe = false;
    ExpectReaches(*leg);
}

TEST_F(Limbs, FootAndPelvisSinkIntoAStepButNotIntoAHole)
{
    Floor({-1, 0, 0});
    Floor({1, -0.3f, 0});
    const Ref<FootIKData> data = New<FootIKData>();
    const Ref<Transform> feet[] = {Node("left", root, {-1, 0, 0}), Node("right", root, {1, 0, 0})};
    Grounding grounding;
    grounding.raycastLayer = -1;
    grounding.Initiate(root, feet, data.Get());
    const auto settle = [&] {
        for (int i = 0; i < 100; ++i) {
            FrameLoop::Step(0.02f);
            grounding.CommonUpdate();
        }
    };
    settle();
    EXPECT_NEAR(grounding.legs[0].IKPosition.y, 0, 1e-3);
    EXPECT_NEAR(grounding.legs[1].IKPosition.y, -0.3f, 1e-3);
    EXPECT_NEAR(grounding.pelvis.IKOffset.y, -0.3f, 1e-3);

    root->SetPosition({0, 1, 0});
    settle();
    EXPECT_NEAR(grounding.pelvis.IKOffset.y, 0, 1e-3);
    DestroyNow(data.Get());
}

TEST_F(Limbs, AMountTiltsAlongTheSlopeAndIsCountedUntilItLosesABone)
{
    using Game::GrounderQuadrupedView;
    LoadedContent content;
    content.Write("adapter/prefabs/footik/footikdata_setting.asset",
                  R"("type": "Draxen.IK.IKSettingData", "footIKOpenList": [7])");
    content.Write("adapter/prefabs/footik/footikdata_7.asset",
                  R"("type": "Draxen.IK.QuadFootIKData", "layers": -1, "pelvis": "upper",
        "lastSpineBone": "middle", "legs": [{"foot": "back"}, {"foot": "back"}, {"foot": "fore"}, {"foot": "fore"}])");
    Node("back", root, {0, 0, -1});
    Node("fore", root, {0, 0, 1});
    Floor({0, 0, -1});
    Floor({0, 0.3f, 1});

    const auto grounder = Make<GrounderQuadrupedView>();
    grounder->Initiate(root, nullptr, false, 7);
    ASSERT_EQ(GrounderQuadrupedView::quadIKTotalNum, 1);
    for (int i = 0; i < 100; ++i) {
        content.Frames(1);
        grounder->CommonUpdate();
        grounder->CommonLateUpdate();
    }
    EXPECT_NEAR(root->forward().y, 0.15f, 0.01f);

    DestroyNow(&middle->gameObject());
    grounder->CommonUpdate();
    EXPECT_EQ(GrounderQuadrupedView::quadIKTotalNum, 0);
    EXPECT_EQ(root->localRotation(), Quaternion::Identity);
    grounder->DestroyView();
    EXPECT_EQ(GrounderQuadrupedView::quadIKTotalNum, 0);
}

TEST_F(Limbs, AStandingPlayersFootMeetsAStepUntilHeFlies)
{
    LoadedContent content;
    content.Write("adapter/prefabs/footik/footikdata_setting.asset",
                  R"("type": "Draxen.IK.IKSettingData", "footIKOpenList": [8])");
    content.Write("adapter/prefabs/footik/footikdata_8.asset", R"("type": "Draxen.IK.FootIKData", "layers": -1, "pelvis": "hips",
        "legs": [{"thigh": "upper", "calf": "middle", "foot": "end", "toe": "tip"},
                 {"thigh": "thigh", "calf": "calf", "foot": "foot", "toe": "toe"}])");
    Transform* hips = Node("hips", root, {0, 1, 0});
    upper->SetParent(hips);
    Transform* foot = Node("foot", Node("calf", Node("thigh", hips, {2, 1, 0}), {2, 0.5f, 0.1f}), {2, 0, 0});
    Node("toe", foot, {2, 0, 0.2f});
    Floor({0, 0, 0});
    Floor({2, -0.3f, 0});
    ScopedManager<Manager::EntityManager> entities{AppFacade::entityManager, false};
    struct IdlePlayer : Entites::EntityMainPlayer {
        using EntityMainPlayer::EntityMainPlayer;
        bool Idle() const override { return true; }
    };
    const auto me = Make<IdlePlayer>(&Node("me", root, {})->gameObject());
    entities->RegisterMainPlayer(me.Get());

    const auto grounder = Make<Game::GrounderView>();
    grounder->Initiate(root, nullptr, 8);
    for (int i = 0; i < 150; ++i) {
        content.Frames(1);
        grounder->CommonUpdate();
        hips->SetLocalPosition({0, 1, 0});  // as an animation would
        upper->SetLocalRotation(Quaternion::Identity);
        foot->parent()->parent()->SetLocalRotation(Quaternion::Identity);
        grounder->CommonLateUpdate();
    }
    EXPECT_NEAR(foot->position().y, -0.3f, 0.01f);
    EXPECT_NEAR(end->position().y, 0, 0.01f);
    EXPECT_NEAR(hips->position().y, 0.7f, 0.01f);

    me->isFly = true;
    grounder->CommonUpdate();
    EXPECT_FALSE(grounder->IsIKEnable());
    grounder->DestroyView();
    entities->UnRegisterMainPlayer();
}

TEST_F(Limbs, ShowsABoxByItsTwelveEdges)
{
    const size_t before = DebugLines::Shown().size();
    DebugDrawer::DrawBounds({.center = {1, 2, 3}, .extents = {2, 4, 6}}, Color{1, 0, 0}, 0.5f);
    const auto edges = DebugLines::Shown().subspan(before);
    ASSERT_EQ(edges.size(), 12u);
    std::map<std::array<float, 3>, int> corners;  // each joins three edges
    for (const DebugLines::Line& edge : edges) {
        EXPECT_EQ(edge.seconds, 0.5f);
        for (const Vector3 end : {edge.from, edge.to}) ++corners[{end.x, end.y, end.z}];
    }
    EXPECT_EQ(corners.size(), 8u);
    for (const auto& [corner, count] : corners) {
        EXPECT_EQ(count, 3);
        EXPECT_EQ(std::abs(corner[0] - 1), 2);
        EXPECT_EQ(std::abs(corner[1] - 2), 4);
        EXPECT_EQ(std::abs(corner[2] - 3), 6);
    }
}

}
