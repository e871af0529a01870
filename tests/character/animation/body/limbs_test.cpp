/*
 * Inverse kinematics is tested on bare bones and box floors, from single limbs up to whole mounts
 * and a player. Solvers are given a target and run once; grounders are run frame by frame in the
 * game's order, with CommonUpdate first, then the animated pose written back, then
 * CommonLateUpdate to correct it. Assets written by the tests name the bones, so those strings
 * must match the nodes built here. Checks cover reach, bone lengths, sinking of the pelvis, and
 * how a correction ends.
 */
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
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
#include "render/quality/quality_manager.h"
#include "support/clean_log.h"
#include "support/loaded_content.h"
#include "support/movement_mode.h"
#include "support/scoped_manager.h"

using namespace Draxen;
using namespace Draxen::IK;

namespace
{

// A limb of two equal bones hangs from y = 1 to the ground, with its middle joint 0.1 forward.
// Each bone is sqrt(0.5² + 0.1²) = 0.51 long, so it reaches about 1.02.
class Limbs : public testing::Test
{
protected:
    ~Limbs() override { DestroyNow(world.Get()); }

    // The position is set after the parent, so it is meant in world space wherever the node hangs.
    static Transform* Node(std::string_view name, Transform* parent, Vector3 position)
    {
        Transform& node = GameObject::Create(name)->transform();
        node.SetParent(parent);
        node.SetPosition(position);
        return &node;
    }
    void Floor(Vector3 top)
    {
        // The box's centre lies half a unit down, so that a box one unit high has its top at the
        // given point.
        Node("floor", &world->transform(), top - Vector3{0, 0.5f, 0})->gameObject().AddComponent<BoxCollider>();
        CollisionScene::SyncPlacements();
    }
    void ExpectReaches(IKSolver& solver)
    {
        const float length = Vector3::Distance(upper->position(), middle->position());
        // The first two targets are about 0.64 from the upper joint and can be reached. The third
        // is 5 away, so the end must stop at full stretch towards it, near (0, 1, 1.02).
        for (const Vector3 target : {Vector3{0.2f, 0.4f, 0.1f}, Vector3{-0.3f, 0.6f, 0.4f}, Vector3{0, 1, 5}}) {
            solver.IKPosition = target;
            solver.LateUpdate();
            const Vector3 nearest = upper->position() + (target - upper->position()).ClampLength(2 * length);
            EXPECT_LT(Vector3::Distance(end->position(), nearest), 0.005f);
            // Unchanged lengths show that the solver turned the joints and didn't drag them to the
            // target.
            EXPECT_NEAR(Vector3::Distance(upper->position(), middle->position()), length, 1e-4);
            EXPECT_NEAR(Vector3::Distance(middle->position(), end->position()), length, 1e-4);
        }
    }

    // The nodes below name each other as parents, so the order of these members matters.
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
    // Target and answer are both in the root's space, so the elbow must come out the same
    // whichever way the root faces.
    const auto elbowWhenTurnedBy = [&](float degrees) {
        root->SetRotation(Quaternion::Euler({0, degrees, 0}));
        arm->PutBack();
        arm->IKPosition = root->TransformPoint({0.2f, 0.4f, 0.1f});
        arm->IKRotation = root->rotation();
        arm->LateUpdate();
        return root->InverseTransformPoint(middle->position());
    };
    for (int bend = 0; bend <= 4; ++bend) {
        arm->bendModifier = static_cast<IKSolverHand::BendModifier>(bend);
        ExpectReaches(*arm);
        // The two calls may run in either order, as each sets the root's turn itself. The root may
        // be left turned, but the upper joint lies on its vertical axis and stays put for the next
        // round.
        EXPECT_LT(Vector3::Distance(elbowWhenTurnedBy(180), elbowWhenTurnedBy(0)), 1e-4f) << bend;
    }
    const Vector3 elbow = middle->localPosition();
    // At this distance neighbouring floats are 0.0001 to 0.0002 apart, more than the 1e-5 allowed
    // below. A solver that wrote world positions back to the joints would drift visibly over 300
    // frames.
    world->transform().SetPosition({2037.4f, 12.6f, -2058.3f});
    for (int frame = 0; frame < 300; ++frame) {
        arm->IKPosition = upper->position() + Vector3{0.2f, 0.1f * static_cast<float>(frame % 7), 0.3f};
        arm->LateUpdate();
    }
    EXPECT_LT(Vector3::Distance(middle->localPosition(), elbow), 1e-5f) << "it only turns, however long and far away";
}

TEST_F(Limbs, ALegNeedsFourBonesAndReachesWhatItCan)
{
    CleanLog log;
    const auto leg = Make<IKSolverLeg>();
    EXPECT_FALSE(leg->SetChain(upper, middle, end, nullptr, root));
    EXPECT_FALSE(leg->SetChain(upper, middle, middle, tip, root));
    // One message is expected for the missing bone and one for the bone given twice.
    EXPECT_EQ(log.Take("Please assign all bone slots") + log.Take("middle is represented multiple times"), 2);

    ASSERT_TRUE(leg->SetChain(upper, middle, end, tip, root));
    // With the toe active the tip is brought to the target; without it the end is, which is what
    // ExpectReaches measures.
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
    // All bits set, so the floors are hit whatever their layer.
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
    // The pelvis follows the lower foot, so that the leg on the step can reach it.
    EXPECT_NEAR(grounding.pelvis.IKOffset.y, -0.3f, 1e-3);

    // The ground is now 1 and 1.3 below the feet. That counts as a hole, and the pelvis goes back
    // to its animated height.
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
    // The 7 in the file name is the id listed as open above and passed to Initiate. Two legs share
    // each foot node, which is enough to measure a slope.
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
    // The ground rises 0.3 over a length of 2, a slope of 0.15; the sine of that angle is 0.148,
    // within the tolerance.
    EXPECT_NEAR(root->forward().y, 0.15f, 0.01f);

    Floor({10, 0, -1});
    Floor({10, 0, 1});
    root->SetPosition({10, 0, 0});
    // A second Initiate on the same grounder replaces the first. It isn't counted again, or the
    // count below would be 3.
    grounder->Initiate(root, nullptr, false, 7);
    content.Frames(1);
    grounder->CommonLateUpdate();
    EXPECT_NEAR(root->forward().y, 0, 0.001f);  // the next mount doesn't begin with this one's tilt

    {
        const auto dropped = Make<GrounderQuadrupedView>();  // as a restart drops the models
        dropped->Initiate(root, nullptr, false, 7);
        ASSERT_EQ(GrounderQuadrupedView::quadIKTotalNum, 2);
    }
    // The dropped grounder never had DestroyView called, yet its end must lower the count.
    FreeEnded();
    EXPECT_EQ(GrounderQuadrupedView::quadIKTotalNum, 1);

    // This is the last spine bone of the asset. The next update notices the loss, levels the root
    // and gives up its place in the count.
    DestroyNow(&middle->gameObject());
    grounder->CommonUpdate();
    EXPECT_EQ(GrounderQuadrupedView::quadIKTotalNum, 0);
    EXPECT_EQ(root->localRotation(), Quaternion::Identity);
    // Destroying it after that must not count it down a second time.
    grounder->DestroyView();
    EXPECT_EQ(GrounderQuadrupedView::quadIKTotalNum, 0);
}

TEST_F(Limbs, AtTheHighestQualityAStandingMountPutsEachFootOnItsOwnGround)
{
    LoadedContent content;
    content.Write("adapter/prefabs/footik/footikdata_setting.asset",
                  R"("type": "Draxen.IK.IKSettingData", "footIKOpenList": [9])");
    content.Write("adapter/prefabs/footik/footikdata_9.asset", R"("type": "Draxen.IK.QuadFootIKData", "layers": -1,
        "isEnableLeg": true, "pelvis": "pelvis", "lastSpineBone": "chest", "head": "head", "legs": [
        {"thigh": "thigh0", "calf": "calf0", "foot": "foot0", "toe": "toe0"},
        {"thigh": "thigh1", "calf": "calf1", "foot": "foot1", "toe": "toe1"},
        {"thigh": "thigh2", "calf": "calf2", "foot": "foot2", "toe": "toe2"},
        {"thigh": "thigh3", "calf": "calf3", "foot": "foot3", "toe": "toe3"}])");
    ScopedManager<Quality::QualityManager> quality{AppFacade::qualityManager, false};
    quality->current = Make<Quality::CustomDetailQuality>();
    quality->current->charAnim.quadIKLevel = Quality::QuadIKLevel::SIX_IK;

    Transform* pelvis = Node("pelvis", root, {0, 1, -1});
    Transform* chest = Node("chest", pelvis, {0, 1, 1});
    Transform* head = Node("head", chest, {0, 1.5f, 1.5f});
    std::array<Transform*, 4> feet;
    const float ground[] = {0, 0, 0, -0.2f};
    // Legs 0 and 1 are the hind ones below the pelvis, 2 and 3 the fore ones below the chest; odd
    // ones stand at x = 1. Only leg 3 has lower ground, at -0.2.
    for (int i = 0; i < 4; ++i) {
        const float x = i % 2 ? 1 : -1, z = i < 2 ? -1 : 1;
        const std::string leg = std::to_string(i);
        Transform* thigh = Node("thigh" + leg, i < 2 ? pelvis : chest, {x, 1, z});
        feet[i] = Node("foot" + leg, Node("calf" + leg, thigh, {x, 0.5f, z + 0.1f}), {x, 0, z});
        Node("toe" + leg, feet[i], {x, 0, z + 0.2f});
        Floor({x, ground[i], z});
    }
    // The rest pose is kept so that play can write it back each frame as an animation would;
    // otherwise one frame's correction would be the next one's input.
    std::vector<std::pair<Transform*, Vector3>> animation;
    pelvis->gameObject().Visit(true, [&](GameObject& bone) {
        animation.emplace_back(&bone.transform(), bone.transform().localPosition());
        return false;
    });

    const auto grounder = Make<Game::GrounderQuadrupedView>();
    grounder->Initiate(root, nullptr, true, 9);
    const auto play = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            content.Frames(1);
            grounder->CommonUpdate();
            for (const auto& [bone, position] : animation) {
                bone->SetLocalPosition(position);
                bone->SetLocalRotation(Quaternion::Identity);
            }
            grounder->CommonLateUpdate();
        }
    };
    play(300);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(feet[i]->position().y, ground[i], 1e-3) << i;
    // The chest sinks by the 0.2 its lower foot needs, from 1 to 0.8. That tilts the spine, and
    // the head takes on half of the tilt.
    EXPECT_NEAR(chest->position().y, 0.8f, 0.01f);
    const float nod = Quaternion::Angle(chest->rotation(), Quaternion::Identity);
    EXPECT_NEAR(Quaternion::Angle(head->rotation(), Quaternion::Identity), nod / 2, 0.1f);

    root->SetPosition({0, 0, 0.1f});  // a walking one is left to its animation
    play(1);
    // A single frame is enough to drop the correction: the foot is at its animated 0 again
    // although its ground is at -0.2.
    EXPECT_NEAR(feet[3]->position().y, 0, 1e-3);
    EXPECT_NEAR(chest->position().y, 1, 1e-3);
    grounder->DestroyView();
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
    Transform* thigh = Node("thigh", hips, {2, 1, 0});
    Transform* calf = Node("calf", thigh, {2, 0.5f, 0.1f});
    Transform* foot = Node("foot", calf, {2, 0, 0});
    Node("toe", foot, {2, 0, 0.2f});
    Floor({0, 0, 0});
    Floor({2, -0.3f, 0});
    ScopedManager<Manager::EntityManager> entities{AppFacade::entityManager, false};
    // The player must count as standing for the whole test, so idleness is fixed here.
    struct IdlePlayer : Entites::EntityMainPlayer {
        using EntityMainPlayer::EntityMainPlayer;
        bool Idle() const override { return true; }
    };
    const auto me = Make<IdlePlayer>(&Node("me", root, {})->gameObject());
    entities->RegisterMainPlayer(me.Get());

    ScopedManager<Manager::CameraManager> cameras{AppFacade::cameraManager, false};
    const auto camera = world->AddComponent<Game::CameraView>();
    cameras->SetCameraView(camera.Get());
    camera->targetY = 1.5f;

    const auto grounder = Make<Game::GrounderView>();
    // While set, the hips aren't rewritten each frame, as with an animation that leaves them
    // alone. The grounder must then not add its offset to its own last result.
    bool isWaving = false;
    // The knee goes forward by `bend` and the ankle back by it, so the foot stays 1 below the
    // hips. A bend of 0 gives a straight leg, with no hint of which way to fold.
    const auto initiate = [&](float bend) {
        hips->SetLocalPosition({0, 1, 0});
        for (Transform* joint : {upper, middle, end, thigh, calf, foot}) joint->SetLocalRotation(Quaternion::Identity);
        for (Transform* knee : {middle, calf}) knee->SetLocalPosition({0, -0.5f, bend});
        for (Transform* ankle : {end, foot}) ankle->SetLocalPosition({0, -0.5f, -bend});
        grounder->Initiate(root, nullptr, 8);
    };
    float highestStep = 0;
    const auto stand = [&] {
        for (int i = 0; i < 150; ++i) {
            FrameLoop::Step(i == 40 ? 0.5f : 0.02f);  // the game stalls once
            grounder->CommonUpdate();
            if (!isWaving) hips->SetLocalPosition({0, 1, 0});  // as an animation would that moves them
            upper->SetLocalRotation(Quaternion::Identity);
            thigh->SetLocalRotation(Quaternion::Identity);
            grounder->CommonLateUpdate();
            highestStep = std::max(highestStep, end->position().y);
        }
    };
    for (const float bend : {0.1f, 0.0f}) {
        for (const float turn : {0.0f, 90.0f, 180.0f}) {
            initiate(bend);
            isWaving = turn == 90;
            world->transform().SetRotation(Quaternion::Euler(0, turn, 0));
            // The floors turn with the world, so the collision scene has to learn their new
            // places.
            CollisionScene::SyncPlacements();
            stand();
            EXPECT_NEAR(foot->position().y, -0.3f, 0.01f);
            EXPECT_NEAR(end->position().y, 0, 0.01f);
            EXPECT_NEAR(hips->position().y, 0.7f, 0.01f);
            // With the hips at 0.7 and two bones of 0.5, the knee stands out by sqrt(0.5² - 0.35²)
            // = 0.36. It is measured in the root's space because the world is turned.
            EXPECT_GT(root->InverseTransformPoint(middle->position()).z, 0.2f) << "his knee bends forwards, also at " << turn;
            grounder->DestroyView();
            world->transform().SetRotation(Quaternion::Identity);
            CollisionScene::SyncPlacements();
        }
    }

    initiate(0.1f);
    stand();
    camera->targetY = 1.2f;  // where it has followed the pelvis to
    grounder->DestroyView();
    EXPECT_EQ(camera->targetY, 1.5f);
    initiate(0.1f);
    stand();
    // The lowered hips as the grounder left them. Later the animation supplies this very position,
    // which must be taken as a new pose and not for an old result.
    const Vector3 onStep = hips->localPosition();
    Floor({0, 0, 5});
    Floor({2, 0, 5});
    root->SetPosition({0, 0, 5});
    for (int i = 0; i < 50; ++i) {
        FrameLoop::Step(0.02f);
        grounder->CommonUpdate();
        hips->SetLocalPosition(i < 25 ? Vector3{0, 1, -0.2f} : onStep);
        grounder->CommonLateUpdate();
        EXPECT_EQ(hips->localPosition().z, i < 25 ? -0.2f : 0) << "even ground leaves him as he is animated";
    }
    // Higher ground lies ahead of the origin, in the direction of the jump below. If the jump from
    // -6 were taken for speed, the foot would be lifted towards these 0.4 high floors.
    for (const float z : {1.0f, 2.0f, 3.0f, 4.0f}) {
        Floor({0, 0.4f, z});
        Floor({2, 0.1f, z});
    }
    Floor({0, 0, -6});
    Floor({2, -0.3f, -6});
    root->SetPosition({0, 0, -6});
    stand();
    // Forgets the earlier heights, so that only what follows the jump is measured.
    highestStep = 0;
    root->SetPosition({});
    stand();
    EXPECT_LT(highestStep, 0.02f) << "who is put elsewhere doesn't feel for the ground further on";
    SetMode(*me, MovementMode::Fly, true);
    // The mode is noticed in an update, so one has to run before the check.
    grounder->CommonUpdate();
    EXPECT_FALSE(grounder->IsIKEnable());
    grounder->DestroyView();
    entities->UnRegisterMainPlayer();
}

TEST_F(Limbs, ShowsABoxByItsTwelveEdges)
{
    // Lines drawn earlier may still be shown, so only those added after this point are examined.
    const size_t before = DebugLines::Shown().size();
    DebugDrawer::DrawBounds({.center = {1, 2, 3}, .extents = {2, 4, 6}}, Color{1, 0, 0}, 0.5f);
    const auto edges = DebugLines::Shown().subspan(before);
    ASSERT_EQ(edges.size(), 12u);
    // The map finds a corner by exact float equality, which works as these sums are exact: x is -1
    // or 3, y -2 or 6, z -3 or 9. Twelve edges have 24 ends, three for each of 8 corners.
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
