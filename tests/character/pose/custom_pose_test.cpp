/*
 * Checks posing a character by hand: entering and quitting the mode that holds his bones still,
 * dumping and loading poses as plain numbers, dragging limbs by IK and clamping joints to their
 * limits. The fixture dresses a model, takes its CustomPoseView and counts the calls for entering
 * and quitting. Entering has to load a clip first, so the tests play frames before they look at
 * the bones, whereas SetIKTarget and the Fix methods act at once. Poses and limits cross through
 * PUtil::luaArrAccess, which has to be filled before a Load method is called.
 */
#include "character/animation/ik/ik_solver_hand.h"
#include "character/animation/view/animator_view.h"
#include "character/model/skeleton_view.h"
#include "character/pose/custom_pose_view.h"
#include "core/putil.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/transform.h"
#include "script/lua_arr_access.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

using Fixer = CustomPoseConstraintFixer;

TEST(PoseLimits, AnAngleIsClampedTheShorterWayRound)
{
    // Each row is max, min, angle and result. An angle that fits after whole turns is kept in the
    // range's own terms: 350 becomes -10, -725 becomes 355. Otherwise the nearer limit wins: 10 is
    // 145 degrees below 155 but, going the other way round, 160 from 210, so it becomes 155.
    for (const auto& [max, min, angle, clamped] : {std::array{25.f, -25.f, 350.f, -10.f},
                                                   {210, 155, 10, 155},
                                                   {35, -20, 40, 35},
                                                   {360, 0, -725, 355},
                                                   {210, 155, -160, 200}})
        EXPECT_EQ(Fixer::ClampAngle(max, min, angle), clamped);
}

struct Pose : ModelTest {
    static constexpr int Pelvis = 0, Head = 5;

    Ref<ModelView> model;
    Ref<CustomPoseView> view;
    int entered = 0, left = 0;

    void SetUp() override
    {
        ModelTest::SetUp();
        model = Dressed();
        Settle(model);
        view = model->GetCustomPoseView();
        view->actionOnEnterCustomPoseMode = [this] { ++entered; };
        view->actionOnQuitCustomPoseMode = [this] { ++left; };
        Play(10 * FRAME);
    }
    // Starts the clip at its half and plays twenty frames, so that it can load and the pose be
    // taken before the caller looks.
    void Enter(bool force = false)
    {
        view->EnterCustomPoseMode("10004_idle", 0.5f, force);
        Play(20 * FRAME);
    }
    // Puts the pelvis at a height no clip uses and sees whether anything overwrites it within ten
    // frames. While the pose is held it stays at 5 afterwards.
    bool IsAnimated()
    {
        const Ref<Transform> pelvis = view->GetBodyBoneById(Pelvis);
        pelvis->SetLocalPosition({0, 5, 0});
        Play(10 * FRAME);
        return pelvis->localPosition().y != 5;
    }
    // Writes x, y and z of each vector one after another from slot 1, so the vector at index i
    // begins at slot 3 * i + 1; index 10 fills slots 31 to 33.
    static void Share(const std::vector<Vector3>& values)
    {
        for (int slot = 1; const Vector3 value : values) {
            for (const float number : {value.x, value.y, value.z}) Utility::PUtil::luaArrAccess->SetDouble(slot++, number);
        }
    }
};

TEST_ALONE(Pose, HoldsTheBonesUntilItIsQuitOrTheSkeletonChanges)
{
    Enter();
    EXPECT_NEAR(view->GetBodyBoneById(Pelvis)->localPosition().y, 0.88f, 0.002f);  // the clip's middle
    EXPECT_FALSE(IsAnimated());
    // Entering again while already posing is reported each time, forced or not, with no quit in
    // between.
    Enter();
    Enter(true);
    EXPECT_EQ(std::pair(entered, left), std::pair(3, 0));
    EXPECT_FALSE(IsAnimated());
    Transform& head = *view->GetBodyBoneById(Head);  // no clip moves it
    head.SetLocalEulerAngles({0, 0, 60});
    // Added during the pose, so quitting must undo the turned head but not this scale.
    model->skeletonView->AddBoneScaleInfo("Bip001 Head", 2, 2, 2);
    view->QuitCustomPoseMode();
    EXPECT_TRUE(IsAnimated());
    EXPECT_EQ(head.localRotation(), Quaternion::Identity);
    EXPECT_EQ(head.localScale(), Vector3::One * 2);

    Enter();
    view->OnSkeletonChange();
    EXPECT_FALSE(view->DumpBodyBoneInfo(false));
    EXPECT_TRUE(IsAnimated());
    EXPECT_FALSE(model->animatorView()->forceEnableIk);

    // Quits before the clip can have loaded. Four entries in all are the three above and the one
    // before the skeleton changed, so these two are never reported as entered, and the bones must
    // still be given back to the animation.
    for (const int frames : {0, 1}) {
        view->EnterCustomPoseMode("10004_idle", 0, false);
        if (frames) Play(FRAME);
        view->QuitCustomPoseMode();
        EXPECT_TRUE(IsAnimated());
    }
    EXPECT_EQ(std::pair(entered, left), std::pair(4, 3));
}

TEST_ALONE(Pose, AListenerOfANewSkeletonMayPoseIt)
{
    // Another skeleton first, so that the change back to Person is a real one. The listener is
    // added in between and hears only that second change; its request, made from inside the event,
    // must neither be lost nor run twice.
    model->ChangeModel(Whole().Get());
    Settle(model);
    model->eventSkeletonLoaded.Add([this] { view->EnterCustomPoseMode("10004_idle", 0.5f, false); });
    model->ChangeModel(Person().Get());
    Settle(model);
    Play(20 * FRAME);
    EXPECT_EQ(entered, 1);
}

TEST_ALONE(Pose, AnotherActionMayPlayUntilTheBasePoseHasLoaded)
{
    constexpr int Spine = 1;
    // The empty path is the animator's own transform, so this clip tilts the whole figure by 90
    // degrees.
    Lua<Ref<AnimationClip>>("Draxen.CommonInterface.LoadAsset('Character/10004/ani/10004_wave.FBX', Host.AnimationClip, '')")
        ->SetCurve("", "Transform", "localEulerAngles.x", {{0, 90}});
    model->animatorView()->PlayOuterAction("", "10004_wave", false, true, 0, true);
    Play(20 * FRAME);
    EXPECT_NEAR(model->animator()->transform().localEulerAngles().x, 90, 0.1f) << "he lies";
    // With his only culling renderer out of sight the animator stops writing transforms. The tilt
    // would then stay, unless entering the pose sets him upright without the animator's help.
    model->animator()->culling = AnimatorCulling::CullUpdateTransforms;
    model->animator()->AddCullingRenderer(GameObject::Create("Out of sight")->AddComponent<SkinnedMeshRenderer>().Get());
    Play(2 * FRAME);  // until he isn't animated
    view->EnterCustomPoseMode("10004_bow", 0.5f, false);
    Play(20 * FRAME);
    EXPECT_EQ(entered, 1);
    EXPECT_NEAR(view->GetBodyBoneById(Spine)->localEulerAngles().x, 50, 0.5f);  // the clip's middle
    EXPECT_NEAR(model->animator()->transform().localEulerAngles().x, 0, 0.1f) << "he stands, though nobody saw him get up";
}

TEST_ALONE(Pose, ADumpLoadsBackAndFingersKeepTheirPlaces)
{
    const Ref<Transform> head = view->GetBodyBoneById(Head);
    Transform& thumb = GameObject::Create("Bip001 R Finger0")->transform();
    thumb.SetParent(view->GetBodyBoneById(13).Get());
    // Leaves a gap among the known bones, which dumping and loading have to bear. The view must
    // look its bones up again afterwards, hence OnSkeletonChange before entering.
    DestroyNow(&view->GetBodyBoneById(9)->gameObject());
    view->OnSkeletonChange();
    Enter();

    head->SetLocalEulerAngles({10, 20, 30});
    const Vector3 place = head->localPosition();
    Share(*view->DumpBodyBoneInfo(true));
    head->SetLocalEulerAngles({});
    head->SetLocalPosition({});
    view->LoadBodyBoneInfoFromShareMem(true, true);
    EXPECT_LT(Quaternion::Angle(head->localRotation(), Quaternion::Euler(10, 20, 30)), 0.1f);
    EXPECT_EQ(head->localPosition(), place);

    const auto pose = view->DumpBodyBoneInfo(true), places = view->DumpBodyBoneWorldPos();
    // The right arm, since the left hand was just destroyed.
    model->InitHandIK("Bip001 R Hand", "Bip001 R Forearm", "Bip001 R UpperArm", false);
    model->SetHandIKTarget(head->position(), {}, false);
    Play(FRAME);
    EXPECT_NE(view->DumpBodyBoneWorldPos(), places) << "bones are where they are seen";
    EXPECT_EQ(view->DumpBodyBoneInfo(true), pose) << "a hand that reaches for something isn't posed so";

    std::vector<Vector3> fingers(20);
    // Index 10 is the first finger of the right hand.
    fingers[10] = {0, 40, 0};
    Share(fingers);
    view->LoadHandPoseBoneInfoFromShareMem(true, false);
    EXPECT_NEAR(thumb.localEulerAngles().y, 40, 0.01f);
    EXPECT_TRUE(view->GetBoneAtTheBottom()->name().ends_with("L Toe0"));
}

TEST_ALONE(Pose, DraggingAndClampingGoByTheSolveType)
{
    Enter();
    const Ref<Transform> arm = view->GetBodyBoneById(7), forearm = view->GetBodyBoneById(8);
    const Ref<Transform> hand = view->GetBodyBoneById(9);
    // On the line from hand to upper arm and nearer than the hand was, so the arm can surely reach
    // it.
    const Vector3 resting = hand->position(), target = Vector3::Lerp(resting, arm->position(), 0.3f);
    // The id selected is one above that of the bone which goes to the target: 10 brings hand 9
    // there, and 9 below brings forearm 8.
    view->SetIkBoneByBoneId(10);
    for (const float weight : {0.0f, 1.0f}) {
        view->SetIKWeight(weight, weight);
        view->SetIkBendMode(static_cast<int>(IK::IKSolverHand::BendModifier::Default));
        view->SetIKTarget(target, hand->rotation(), true);
        EXPECT_LT(Vector3::Distance(hand->position(), weight == 0 ? resting : target), 1e-3f) << weight;
    }

    view->SetIkBoneByBoneId(9);
    // The target is one unit below the arm, but the chain only turns: the forearm ends in that
    // direction at its bone's length, 0.27.
    view->SetIKTarget(arm->position() - Vector3::Up, {}, true);
    EXPECT_LT(Vector3::Distance(forearm->position(), arm->position() - Vector3::Up * 0.27f), 1e-3f);
    view->FixIkChainByBoneId(9);
    EXPECT_NEAR(arm->localEulerAngles().z, 85, 0.1f) << "as far as it comes to the body";

    // Now the forearm itself is moved, so it can lie right on the arm's place, which no turning
    // could do.
    view->SetBoneIkSolveType(9, static_cast<int>(CustomPoseIkSolveType::MOVE_SELF));
    view->SetIKTarget(arm->position(), {}, true);
    EXPECT_LT(Vector3::Distance(forearm->position(), arm->position()), 1e-4f);

    // Bone 2 is refused while it is set to the chain solver. After ResetBoneIkCfgs the same call
    // must go through.
    view->SetBoneIkSolveType(2, static_cast<int>(CustomPoseIkSolveType::IK_CHAIN_SOLVER));
    for (const int id : {0, 2, 21}) EXPECT_THROW(view->SetIkBoneByBoneId(id), std::out_of_range);
    EXPECT_THROW(view->FixSingleBoneById(21), std::out_of_range);
    view->ResetBoneIkCfgs();
    view->SetIkBoneByBoneId(2);

    view->SetIkBoneByBoneId(10);
    // There and back, so the bones are new objects. The selection has to find its hand again, and
    // the test must fetch it anew too.
    for (const auto& record : {Whole(), Person()}) {
        model->ChangeModel(record.Get());
        Settle(model);
    }
    const Ref<Transform> newHand = view->GetBodyBoneById(9);
    const Vector3 goal = newHand->position() + (target - resting);
    view->SetIKTarget(goal, {}, true);
    EXPECT_LT(Vector3::Distance(newHand->position(), goal), 1e-3f) << "the hand stays selected on a new body";
}

TEST_ALONE(Pose, BothElbowsBendAwayFromTheBodyAsArmsDo)
{
    constexpr int ArmBend = static_cast<int>(IK::IKSolverHand::BendModifier::Arm);
    const Vector3 target{0.3f, 1.3f, 0.35f};
    const auto elbow = [&](bool left) { return model->skeletonView->GetBone(left ? "Bip001 L Forearm" : "Bip001 R Forearm"); };
    Enter();
    for (const bool left : {true, false}) {
        // Left is negative x. Multiplying by side mirrors the target and lets one comparison serve
        // both arms: an elbow at -0.4 counts as 0.4, further out than the hand at 0.3.
        const float side = left ? -1 : 1;
        view->SetIkBoneByBoneId(left ? 10 : 14);
        view->SetIkBendMode(ArmBend);
        view->SetIKTarget({side * target.x, target.y, target.z}, {}, true);
        EXPECT_GT(side * elbow(left)->position().x, target.x) << "dragged";
    }
    view->QuitCustomPoseMode();
    for (const bool left : {true, false}) {
        const std::string arm = left ? "Bip001 L " : "Bip001 R ";
        const float side = left ? -1 : 1;
        model->InitHandIK(arm + "Hand", arm + "Forearm", arm + "UpperArm", left);
        model->SetHandIKBendMode(ArmBend, left);
        model->SetHandIKTarget({side * target.x, target.y, target.z}, {}, left);
        Play(FRAME);
        EXPECT_GT(side * elbow(left)->position().x, target.x) << "reaching";
    }
}

TEST_ALONE(Pose, LimitsThatFailToLoadLeaveThePreviousOnes)
{
    const Ref<Transform> head = view->GetBodyBoneById(Head);
    // Every minimum and maximum becomes 5, so whatever angle the head has is clamped to 5.
    Share(std::vector(40, Vector3{5, 5, 5}));
    Fixer::LoadConfigFromShareMem();
    // Seven numbers are too few, so loading breaks off midway. It must not leave half of the new
    // limits behind: the head still goes to 5.
    Run("Draxen.Utility.PUtil.SetCommonArrAccess(require('arrays').lend {1, 2, 3, 4, 5, 6, 7})");
    EXPECT_THROW(Fixer::LoadConfigFromShareMem(), std::exception);
    view->FixAllBone();
    EXPECT_LT(Quaternion::Angle(head->localRotation(), Quaternion::Euler(5, 5, 5)), 0.1f);
}

}
