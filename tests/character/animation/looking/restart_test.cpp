/*
 * Lives through two game sessions in one process. Each session loads the shared settings, turns
 * the character's head and ends with a restart, and the references kept from the first session
 * show that the second one got new objects. The loop's name is printed with a failure, which tells
 * a first load from a reload.
 */
#include "character/animation/ik/foot_ik_data.h"
#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/physics/dynamic_bone_physic_util.h"
#include "support/sample_game.h"

#include <gtest/gtest.h>

using namespace Draxen;

/// The settings that all characters share are loaded once and found again by their names. A restart unloads them.
TEST_ALONE(SampleGame, SharedSettingsLoadAgainAfterARestart)
{
    Ref<host::Object> footSettings, chainSettings;
    for (const char* run : {"first", "second"}) {
        const auto feet = IK::IKSolverUtil::GetIKSettingData();
        const auto chains = DynamicBone::DynamicBonePhysicUtil::GetDynamicBonePhysicData();
        ASSERT_TRUE(feet && chains) << run;
        EXPECT_TRUE(feet->IsOpen(10004)) << run;
        EXPECT_EQ(chains->winDataArray.size(), 2) << run;
        EXPECT_TRUE(feet != footSettings && chains != chainSettings) << run;
        footSettings = feet, chainSettings = chains;

        Run(R"(
            local looks, me = Draxen.AppFacade.lookatManager, dz.me.entity
            dz.me:standAt(Vector4(0, 0, -18, 0))
            looks:LoadConfig(me, "dialogue/Lookat_10004")
            looks:SetEntityLookAtPos(me, Vector3(3, 1.6, 3), 1))");
        EXPECT_TRUE(PlayUntil("dz.me.entity:GetBone('Bip001 Head').forward.x > 0.6")) << run;

        // The global marks the script state from before the restart. It is gone once that state
        // has been replaced, so the wait cannot be met too early by the old dz.me.
        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not before and dz and dz.me")) << run;
    }
}
