/*
 * Plays the sample game and drives looking through its Lua scripts, to check what the parts do
 * together. Scripts place a person and a target, time is played, and the x of the head's forward
 * direction is read back: 0 is straight ahead and about 0.71 is a turn of 45 degrees. The tests
 * cover settings across a restart, the check before a look, an immediate turn and a target whose
 * body changes.
 */
#include "character/animation/ik/foot_ik_data.h"
#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/physics/dynamic_bone_physic_util.h"
#include "character/facial/facial_animation_loader.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "support/sample_game.h"

#include <gtest/gtest.h>

using namespace Draxen;

/// The settings that all characters share are loaded once and found again by their names. A restart unloads them.
TEST_ALONE(SampleGame, SharedSettingsLoadAgainAfterARestart)
{
    // Holding the objects of the first run keeps their addresses in use, so a different pointer in
    // the second run proves a new load.
    Ref<host::Object> footSettings, chainSettings, faces;
    for (const char* run : {"first", "second"}) {
        const auto feet = IK::IKSolverUtil::GetIKSettingData();
        const auto chains = DynamicBone::DynamicBonePhysicUtil::GetDynamicBonePhysicData();
        ASSERT_TRUE(feet && chains) << run;
        EXPECT_TRUE(feet->IsOpen(10004)) << run;
        EXPECT_EQ(chains->winDataArray.size(), 2) << run;
        EXPECT_TRUE(feet != footSettings && chains != chainSettings) << run;
        const auto clips = FacialAnimation::FacialAnimationLoader::instance().GetBankMap(FacialAnimation::Category::Dialogue_CV);
        EXPECT_TRUE(clips && clips != faces) << run;
        footSettings = feet, chainSettings = chains, faces = clips;

        Run(R"(
            local looks, me = Draxen.AppFacade.lookatManager, dz.me.entity
            dz.me:standAt(Vector4(0, 0, -18, 0))
            looks:LoadConfig(me, "dialogue/Lookat_10004")
            looks:SetEntityLookAtPos(me, Vector3(3, 1.6, 3), 1))");
        // The place is given from the person, not from the world's origin: 3 aside and 3 ahead is
        // 45 degrees, whose sine of 0.71 exceeds 0.6.
        EXPECT_TRUE(PlayUntil("dz.me.entity:GetBone('Bip001 Head').forward.x > 0.6")) << run;

        // The global variable marks the old Lua state. It is gone once the scripts have been
        // started anew, so waiting for its absence keeps the test from going on before the
        // restart.
        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not before and dz and dz.me")) << run;
    }
}

TEST_ALONE(SampleGame, ScriptsAskWhetherAHeadCanTurnAndHaveItTurnAtOnce)
{
    // The function seen puts the target at head height, x aside and z ahead of the person, and
    // then asks for the given angle and range.
    Run(R"(looks, me = Draxen.AppFacade.lookatManager, dz.me.entity
        dz.me:standAt(Vector4(0, 0, -18, 0))
        assert(looks:CreateLookAt(me))
        looks:LoadConfig(me, "dialogue/Lookat_10004")
        target = Draxen.Utility.PUtil.CreatePrimitiveGameObject(3).transform
        head = me:GetBone("Bip001 Head")
        function seen(x, z, angle, range)
            target.position = Vector3(x, head.position.y, -18 + z)
            return looks:LookAtPreCheck(me, target, angle, range)
        end)");
    Play(1);
    // About 8.1 away, with a range of 5.
    EXPECT_FALSE(Lua<bool>("seen(1, 8, 60, 5)")) << "too far";
    // Straight behind is 180 degrees, one more than allowed.
    EXPECT_FALSE(Lua<bool>("seen(0, -3, 179, 5)")) << "behind";
    // The distance of 4.2 is within range, but the angle is 45 degrees. The next call allows 60
    // and succeeds.
    EXPECT_FALSE(Lua<bool>("seen(3, 3, 40, 5)")) << "too far aside";
    EXPECT_TRUE(Lua<bool>("seen(3, 3, 60, 5)"));

    const auto turnedAfter = [](const char* request) {
        Run(request);
        Play(FRAME);
        return Lua<float>("head.forward.x");
    };
    // The last call of seen left the target at 45 degrees. An ordinary look has hardly begun after
    // one frame, while a forced one is already there.
    EXPECT_LT(turnedAfter("looks:SetLookAtTarget(me, target, 1)"), 0.3f);
    EXPECT_NEAR(turnedAfter("looks:ForceLookAt(me)"), std::sqrt(0.5f), 0.02);
    Run("looks:ResetBoneDataRotation(me) looks:SetLookAtTarget(me, nil, 1)");
    Play(1);
    EXPECT_NEAR(Lua<float>("head.forward.x"), 0, 0.02);
    EXPECT_FALSE(Lua<bool>("looks:IsLookingAt(me)"));
}

TEST_ALONE(SampleGame, OneLooksAtAPersonWhoeverWearsHisFormerBody)
{
    Run(R"(looks, me = Draxen.AppFacade.lookatManager, dz.me.entity
        dz.me:standAt(Vector4(0, 0, -18, 0))
        looks:LoadConfig(me, "dialogue/Lookat_10004")
        head = me:GetBone("Bip001 Head")
        function person(x) return require("game.actors").Actor("", Vector4(x, 0, -15, 180), 1, {hair = 1}) end
        friend = person(3))");
    Play(1);
    const auto lookAfter = [](const char* change) {
        Run(change);
        Play(1);
        return Lua<float>("head.forward.x");
    };
    EXPECT_GT(lookAfter("looks:SetLookAtTarget(me, friend.entity:GetBone('Bip001 Head'), 1)"), 0.6f);
    // The newcomer on the other side may get the body that the friend gave up. Following the old
    // bone would turn the head to the left and make x negative.
    EXPECT_GT(lookAfter("friend.entity:ChangeModel(require('game.looks').record {model = 30101}) person(-3)"), 0.6f);
    EXPECT_NEAR(lookAfter("friend:remove()"), 0, 0.02);

    // Only the second of play matters here, not the value returned. Riding and getting off happen
    // while he looks at a place rather than at a person.
    lookAfter("looks:SetEntityLookAtPos(me, Vector3(0, 1.6, 3), 1) dz.me:setRide(true)");
    lookAfter("dz.me:setRide(false)");
    Run("me:EnterOutlineMode(1, Color(1, 0, 0, 1), 1, 0.1)");
    const auto body = Lua<host::Ref<host::Renderer>>(
        "me.modelView.skeletonView.skeletonRoot:Find('10004_1_body'):GetComponent('SkinnedMeshRenderer')");
    EXPECT_EQ(body->sharedMaterials().back()->name, "Outline") << "round his body, not round the place that he looks at";
}
