/*
 * Checks the views that turn heads, eyes and a dragon's neck towards a target, and the one that
 * switches swinging bone chains on and off. The fixture builds a small skeleton at the origin and
 * writes the settings as content; a test places the target at an angle, steps time and reads the
 * yaw of the bones. The views turn bones on top of an animated pose, so the tests also check that
 * the pose comes back exactly when looking ends.
 */
#include "character/animation/look/dragon_look_at_ik_view.h"
#include "character/animation/look_at_view.h"
#include "character/animation/physics/dynamic_bone_view.h"
#include "host/physics/dynamic_bone.h"
#include "host/scene/game_object.h"
#include "support/loaded_content.h"

#include <gtest/gtest.h>

using namespace Draxen;

namespace
{

struct Looking : testing::Test {
    LoadedContent content;
    Transform& root = GameObject::Create("root")->transform();
    Transform& neck = Node("neck", root);
    Transform& head = Node("head", neck);
    Transform& target = Node("target", root);

    void TearDown() override
    {
        // Clear is static and so works on what views share. Two tests write different settings
        // under the name person, and one must not see those of the other. Destroying the root
        // takes its child nodes along.
        Game::LookAtView::Clear();
        DestroyNow(&root.gameObject());
    }
    static Transform& Node(std::string_view name, Transform& parent)
    {
        Transform& node = GameObject::Create(name)->transform();
        node.SetParent(&parent, false);
        return node;
    }
    // One step is a tenth of a second. PutBack undoes the last turn first, or the next would be
    // added to it. The view is asked twice whether it is enabled, because its update may end the
    // look.
    static void Play(IK::ILookatView& view, int tenths)
    {
        for (int i = 0; i < tenths; ++i) {
            FrameLoop::Step(0.1f);
            view.PutBack();
            if (view.enabled()) view.CommonUpdate();
            if (view.enabled()) view.CommonLateUpdate();
        }
    }
    // Gives angles from -180 to 180, so a head turned to the left reads -45 and not 315.
    static float Yaw(const Transform& bone) { return Mathx::DeltaAngle(0, bone.eulerAngles().y); }
    void PlaceTarget(float yaw) { target.SetPosition(Quaternion::Euler(0, yaw, 0) * Vector3::Forward * 5); }
};

}

TEST_F(Looking, TheHeadFollowsWithinItsConesAndReturnsToTheAnimatedPose)
{
    // A look to the right begins within 25 degrees and ends beyond 40. The head alone turns by at
    // most 22, the neck takes the rest.
    content.Write("adapter/prefabs/lookat/person.asset", R"("type": "Draxen.IK.LookAtData", "upAngleThreadHold": 90,
        "rightAngleInThreshold": 25, "rightAngleOutThreshold": 40, "offsetAngle": 0, "m_LookAtBones": [
        {"m_BoneName": "head", "m_ForwardAxis": 2, "m_RotationLimit": 22}, {"m_BoneName": "neck", "m_ForwardAxis": 2}])");
    const auto view = Make<Game::LookAtView>();
    view->Initialize(&root, "person");
    view->SetLookAtTarget(&target, 1);

    struct Step {
        float target, head, neck;
    };
    // In turn: 30 is too far to begin, 20 begins, 30 is now kept and splits into 22 and 8, 45 ends
    // the look, and -45 on the other side splits into 22 and 23. The head's yaw is that of the
    // world, so it includes the neck's.
    for (const Step step : {Step{30, 0, 0}, {20, 20, 0}, {30, 30, 8}, {45, 0, 0}, {-45, -45, -23}}) {
        PlaceTarget(step.target);
        Play(*view, 15);
        EXPECT_NEAR(Yaw(head), step.head, 0.3) << step.target;
        EXPECT_NEAR(Yaw(neck), step.neck, 0.3) << step.target;
    }
    view->forbid = true;
    Play(*view, 15);
    EXPECT_NEAR(Yaw(head), 0, 0.3);
    // The target outlives the ban: the head turns back to it without being told again.
    view->forbid = false;
    Play(*view, 15);
    EXPECT_NEAR(Yaw(head), -45, 0.3);
    view->DisableLookat(0);
    Play(*view, 15);
    EXPECT_FALSE(view->enabled());
    EXPECT_EQ(head.rotation(), Quaternion::Identity);
    view->SetLookAtTarget(&target, 1);
    Play(*view, 15);
    view->OnDestroyView();
    EXPECT_EQ(head.rotation(), Quaternion::Identity) << "the next view would take the turn for the animated pose";
}

TEST_F(Looking, TwoViewsTurnOneHeadSmoothlyAndLeaveItAsItWas)
{
    content.Write("adapter/prefabs/lookat/person.asset", R"("type": "Draxen.IK.LookAtData", "upAngleThreadHold": 90,
        "offsetAngle": 0, "m_LookAtBones": [{"m_BoneName": "head", "m_ForwardAxis": 2}])");
    const auto own = Make<Game::LookAtView>(), cutscenes = Make<Game::LookAtView>();
    for (const auto& view : {own, cutscenes}) view->Initialize(&root, "person");
    Transform& other = Node("other", root);
    // Two to the left and five ahead is -21.8 degrees.
    other.SetPosition({-2, 0, 5});
    PlaceTarget(40);
    // The pose changes after Initialize, so a view that remembered the rotation from then would
    // return the head to 0 instead of 20.
    head.SetLocalRotation(Quaternion::Euler(0, 20, 0));  // since the views were made

    float last = 20;
    // Runs 60 frames of 0.02 s without PutBack, so the views must undo their own turns. The head
    // may move at most 3 degrees a frame, also when one view takes over from the other.
    const auto yawAfterASecond = [&] {
        for (int frame = 0; frame < 60; ++frame) {
            FrameLoop::Step(0.02f);
            for (const auto& view : {own, cutscenes}) view->CommonUpdate();
            if (own->enabled()) own->CommonLateUpdate();
            // Runs after the other view and also when it is disabled, so the cutscene's look wins
            // while it lasts and then gives way to the first.
            cutscenes->CommonLateUpdate();
            EXPECT_NEAR(Yaw(head), last, 3);
            last = Yaw(head);
        }
        return last;
    };
    own->SetLookAtTarget(&target, 1);
    EXPECT_NEAR(yawAfterASecond(), 40, 0.1);
    cutscenes->SetLookAtTarget(&other, 1);
    EXPECT_NEAR(yawAfterASecond(), -21.8f, 0.1);
    cutscenes->DisableLookat(0);
    EXPECT_NEAR(yawAfterASecond(), 40, 0.1);
    own->DisableLookat(0);
    EXPECT_NEAR(yawAfterASecond(), 20, 0.1);
}

TEST_F(Looking, TheEyesFollowWithinTheirLimitsRestAndGlance)
{
    // The same settings under two names, so that switching from one to the other changes nothing
    // but the data object.
    for (const char* name : {"eyes", "dialogue"}) {
        content.Write(Format("adapter/prefabs/lookat/{0}.asset", name), R"("type": "Draxen.IK.LookAtData",
            "isEyeFollowTarget": true, "upAngleThreadHold": 90, "offsetAngle": 0, "eyeOffsetAngle": 0,
            "eyeLookProbilityWhenNotEnable": 1, "eyeLookProbilityAfterTime": 0.4,
            "m_LookAtBones": [{"m_BoneName": "head", "m_ForwardAxis": 2}])");
    }
    Transform* eyes[2];
    for (const int side : {0, 1}) {
        const std::string name = side ? "_R" : "_L";
        eyes[side] = &Node("Bn_Eye_Eyeball" + name, root);
        Transform &socket = Node("socket", root), &control = Node("Eyeball_Rotate" + name, socket),
                  &pupil = Node("pupil", control);
        // The socket is tilted, its forward pointing up, so a turn about the world's vertical
        // isn't one about the control's own y axis.
        socket.SetRotation(Quaternion::LookRotation(Vector3::Up, Vector3::Right));
        control.SetLocalEulerAngles({0, 0, 180});  // where angles wrap
        pupil.SetRotation(Quaternion::Identity);
    }
    const auto view = Make<Game::LookAtView>();
    view->SetOfflineModeStuff(&root, &root);
    view->Initialize(&root, "eyes");
    EXPECT_FALSE(view->enabled()) << "there is nothing to look at yet";
    // Both eyes must agree before the yaw of one is returned.
    const auto yawAfter = [&](int tenths) {
        Play(*view, tenths);
        EXPECT_NEAR(Yaw(*eyes[0]), Yaw(*eyes[1]), 0.1);
        return Yaw(*eyes[0]);
    };

    view->SetLookAtTarget(&target, 1);
    for (const float yaw : {-5, 5}) {
        PlaceTarget(yaw);
        EXPECT_NEAR(yawAfter(10), yaw, 0.1);
    }
    view->Initialize(&root, "dialogue");
    EXPECT_NEAR(yawAfter(10), 5, 0.1) << "new data end no look";
    PlaceTarget(30);
    // The target is at 30 degrees, but the eyes stop at 8. The scale of 2 set next moves that
    // limit to 16.
    EXPECT_NEAR(yawAfter(10), 8, 0.1);
    view->lookatEyeballView->SetHoriClampScale(2, 10);
    EXPECT_NEAR(yawAfter(10), 16, 0.1);

    view->DisableLookat(0);
    EXPECT_NEAR(yawAfter(15), 0, 0.1);
    EXPECT_FALSE(view->enabled());
    view->lookatEyeballView->SetEyeballRandomLookatPlayerEnable(true);
    int glancing = 0;
    // The target moves for the first six tenths and then rests. The eyes reach it for about ten of
    // the sixteen and are back at 0 soon after. The bound of 10 lies between rest and the limit of
    // 16.
    for (int tenth = 0; tenth < 16; ++tenth) {
        PlaceTarget(30 + static_cast<float>(std::min(tenth, 6)));
        glancing += yawAfter(1) > 10;
    }
    EXPECT_NEAR(glancing, 10, 1);
    EXPECT_NEAR(yawAfter(5), 0, 0.1);

    for (int tenth = 0; tenth < 8; ++tenth) {
        PlaceTarget(30 - static_cast<float>(tenth));
        Play(*view, 1);
    }
    EXPECT_GT(yawAfter(1), 10);
    // The target vanishes during a glance, so the view must let go of it and still bring the eyes
    // back.
    DestroyNow(&target.gameObject());
    EXPECT_NEAR(yawAfter(20), 0, 0.1) << "a glance ends also when the target has gone";
}

TEST_F(Looking, ASimpleHeadTurnsToTheCameraAtOnce)
{
    content.Write("adapter/prefabs/lookat/simple.asset", R"("type": "Draxen.IK.LookAtData", "isSimplify": true,
        "upAngleThreadHold": 90, "offsetAngle": 0, "m_LookAtBones": [{"m_BoneName": "head", "m_ForwardAxis": 2}])");
    const auto view = Make<Game::LookAtView>();
    std::string heard;
    view->onLookAtStateChanged.Add([&](bool looks) { heard += looks ? "on " : "off "; });
    view->Initialize(&root, "simple");
    view->lookCamera = true;
    view->EnableLookat();
    view->SetLookAtCamera(&target);
    // A single step is enough for each turn. 130 degrees is too far round, so the head returns to
    // 0 and the look ends, to begin again at -40.
    for (const auto& [yaw, shown] : {std::pair(30.0f, 30.0f), {130, 0}, {-40, -40}}) {
        PlaceTarget(yaw);
        Play(*view, 1);
        EXPECT_NEAR(Yaw(head), shown, 0.3) << yaw;
    }
    view->SetLookAtCamera(nullptr);
    Play(*view, 12);
    // One pair for 30 and 130, one for -40 and the camera that is taken away. Steps that change
    // nothing aren't reported.
    EXPECT_EQ(heard, "on off on off ");
    EXPECT_FALSE(view->enabled());
}

TEST_F(Looking, ADirectionWithoutAHeadingTurnsNothing)
{
    // Neither vector has a part along the ground, so there is no angle to measure, and normalising
    // that part would divide by zero. The answer must be no turn.
    for (const Vector3 direction : {Vector3::Up, Vector3::Zero})
        EXPECT_EQ(IK::ClampAngle({Vector3::Forward, direction}, IK::Yaw::AboutWorldUp, 90.0f, 90.0f).rotation,
                  Quaternion::Identity);
}

TEST_F(Looking, TheDragonBlendsItsRecordedPosesAndHoldsTheWidest)
{
    // The head has two recorded poses, at 0 and 30 degrees, the second shifted by -2. The neck has
    // none and must do no harm.
    content.Write("adapter/prefabs/lookat/dragon.asset", R"("type": "Draxen.IK.DragonBossIKConfig", "boneArray": [
        {"name": "head", "poseArray": [{"posAngle": 0}, {"posAngle": 30, "position": [-2, 0, 0]}]}, {"name": "neck"}])");
    head.SetLocalPosition({0, 0, 1});
    head.SetLocalRotation(Quaternion::Euler(0, 0, 20));
    const auto view = Make<IK::DragonLookAtIKView>();
    view->Initialize(&root, nullptr, "dragon");
    view->SetLookAtTarget(&target, 1);
    view->EnableLookat();
    // -15 is halfway between the poses and gives half the shift, -80 holds the widest pose, and 40
    // lies on the side without poses and gives 0.
    for (const auto& [yaw, x] : {std::pair(-15.0f, -1.0f), {-80, -2}, {40, 0}}) {
        PlaceTarget(yaw);
        Play(*view, 1);
        EXPECT_NEAR(head.localPosition().x, x, 0.01) << yaw;
    }
    view->DisableLookat(2);
    Play(*view, 15);
    // Asking again must not start the two seconds anew: the look is over after 1.5 and 0.7 s, and
    // not 2 s after the second call.
    view->DisableLookat(2);
    EXPECT_TRUE(view->enabled());
    EXPECT_NEAR(head.localPosition().z, 0.5f, 0.01f);
    Play(*view, 7);
    EXPECT_FALSE(view->enabled());
    // The pose set before the look returns exactly, not just nearly.
    EXPECT_EQ(head.localPosition(), Vector3::Forward);
    EXPECT_EQ(head.localRotation(), Quaternion::Euler(0, 0, 20));
}

TEST_F(Looking, ChainsStopAtOnceAndStartInTheirTurn)
{
    using Type = DynamicBone::DYNAMIC_BONE_TYPE;
    // The name contains both Hair and Pelvis; the chain must count as hair, which the later call
    // for that type shows.
    const auto hair = Node("Hair_Pelvis", root).gameObject().AddComponent<DynamicBoneBuiltin>();
    const auto skirt = Node("Pelvis_1", root).gameObject().AddComponent<DynamicBoneBuiltin>();
    const auto view = Make<DynamicBone::DynamicBoneView>();
    view->Initialize(&root, {hair, skirt}, {});
    // Runs the given number of updates and lists the chains that are on. With 0 updates it shows
    // what a call does at once.
    const auto runningAfter = [&](int updates) {
        while (updates-- > 0) view->LateUpdate();
        return std::string(hair->enabled() ? "hair " : "") + (skirt->enabled() ? "skirt" : "");
    };

    view->SetAllDynamicBoneEnable(false);
    view->SetAllDynamicBoneEnable(true);
    EXPECT_EQ(runningAfter(5), "") << "the body isn't known yet";
    view->SetBodyTransform(&root);
    // One update starts the hair and the skirt comes later, so the chains don't all start in the
    // same frame.
    EXPECT_EQ(runningAfter(1), "hair ");
    EXPECT_EQ(runningAfter(4), "hair skirt");
    // This number is no single type and must not be mistaken for hair.
    view->SetDynamicBoneEnableByState(false, Type::HAIR + 32);
    EXPECT_EQ(runningAfter(5), "hair skirt");
    view->SetDynamicBoneEnableByState(false, Type::HAIR);
    // Stopping doesn't wait for an update, unlike starting.
    EXPECT_EQ(runningAfter(0), "skirt");

    view->SetDynamicBoneEnableIgnoreQuality(true);
    // The list is still empty when it comes into force, so the skirt stops, while the hair runs
    // again.
    view->SetHaveEnableList(true);
    EXPECT_EQ(runningAfter(5), "hair ") << "forcing doesn't override the white list";
    view->AddWhiteFashionDynamicBone("Pelvis_1", {"tip"});
    view->DelayUpdateDynamicBone(false, Type::ALL);
    EXPECT_EQ(runningAfter(5), "hair skirt");
    // The names given with the white list entry are handed on to the chain itself.
    EXPECT_EQ(skirt->exclusions, std::vector<std::string>{"tip"});
}
