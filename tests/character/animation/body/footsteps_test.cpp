/*
 * Footstep records and footstep emitters are tested here. The first two tests ask the manager
 * which record applies to a ground: a special one, a replacement or the one it was set up with.
 * The third prepares two effects in the effect cache and switches between their paths, watching
 * how many particles are parked and whether an effect goes back to the cache as it came.
 */
#include "character/animation/footsteps_manager.h"
#include "host/particles/particle_system.h"
#include "host/scene/transform.h"
#include "resources/caches/effect_cache.h"
#include "resources/caches/preload_manager.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"
#include "support/script_test.h"
#include "support/taken_as_authored.h"

#include <gtest/gtest.h>

using namespace Draxen;

TEST(Footsteps, SpecialRecordsOverrideTheGroundUntilARestart)
{
    ScopedManager<Manager::FootstepsManager> steps{AppFacade::footstepsManager};
    steps->SetSpecialFootsteps(true, 3, "left", "right");
    steps->SetRideSpecialFootsteps(true, "hoof");
    // Ground 2 has no record of its own, so the special one answers. The riding record answers for
    // index 0 but not for 2.
    EXPECT_EQ(steps->GetFootstepInfo(2, false)->leftFx, "left");
    EXPECT_EQ(steps->GetFootstepInfo(0, true)->rideFx, "hoof");
    EXPECT_EQ(steps->GetFootstepInfo(2, true), nullptr);

    // Set by hand, since no records were initialised here and Destroy must be seen to clear it.
    steps->bInitFootsteps = true;
    steps->Destroy();
    EXPECT_EQ(steps->GetFootstepInfo(2, false), nullptr);
    EXPECT_EQ(steps->GetFootstepInfo(0, true), nullptr);
    EXPECT_FALSE(steps->bInitFootsteps);
}

TEST_F(ScriptTest, FootstepsOfAGroundAreReplacedAndComeBack)
{
    ScopedManager<Manager::FootstepsManager> steps{AppFacade::footstepsManager};
    lua->SetGlobal("steps", Value::Of(Held<Manager::FootstepsManager>(steps.operator->())));
    // The second replacement takes the place of the first as a whole: ground 2 becomes mud, and
    // ground 3 goes back from moss to grass although the second call doesn't mention it. The
    // soundEffect of 7 arrives as the record's surface.
    lua->DoString(R"(steps:InitFootstepsInfo {{index = 2, footLeftEffect = "sand"}, {index = 3, footLeftEffect = "grass"}}
        steps:SetReplaceFootsteps {{index = 3, footLeftEffect = "moss"}}
        steps:SetReplaceFootsteps {{index = 2, footLeftEffect = "mud", soundEffect = 7}})");
    EXPECT_EQ(steps->GetFootstepInfo(2, false)->leftFx, "mud");
    EXPECT_EQ(steps->GetFootstepInfo(2, false)->surface, 7);
    EXPECT_EQ(steps->GetFootstepInfo(3, false)->leftFx, "grass");
    lua->DoString("steps:ClearAllReplaceFootsteps()");
    EXPECT_EQ(steps->GetFootstepInfo(2, false)->leftFx, "sand");
}

TEST(Footsteps, AnEmitterIsParkedWithItsParticlesAndTakenBackByItsPath)
{
    LoadedContent content;
    Load::EffectCache::Instance().Setup(100, &content.holder->transform());
    // The written prefab has no particles, so the loop adds a system to the cached effect and
    // returns it. The manager then gets this prepared object when it asks for the same ground.
    for (const std::string ground : {"sand", "grass"}) {
        content.Write("effect/prefabs/" + ground + ".prefab",
                      R"("type": "Template", "objects": [{"id": 2, "name": "print", "components": []}])");
        const auto effect = Load::EffectCache::Instance().TryGet(ground, true);
        ASSERT_TRUE(effect);
        GameObject& child = *GameObject::Create("particles");
        child.transform().SetParent(effect->target.Get());
        const auto particles = child.AddComponent<ParticleSystem>();
        particles->emission.bursts.emplace_back().count = 1;
        particles->emission.bursts[0].time = 1000;  // only on request
        // A mark to recognise later: the effect must come back from the manager with this mode.
        particles->main.ringBufferMode = RingBufferMode::PauseUntilReplaced;
        TakeAsAuthored(*effect->targetObj);
        Load::EffectCache::Instance().Return(effect);
    }
    {
        // The inner scope ends the manager while the effect cache still exists; the cache is reset
        // only after it.
        ScopedManager<Manager::FootstepsManager> steps{AppFacade::footstepsManager};
        const auto parked = [&] {
            int before = 0, now = 0;
            steps->GetParticleCount(before, now);
            return before;
        };
        const Vector3 points[] = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
        steps->SetupPathPoint("sand", 1);
        // Nine points are announced but the array has three. The count of 3 further down shows
        // that the excess is dropped.
        steps->UpdatePathPoint(points, 9);
        steps->SetupPathPoint("grass", 1);
        steps->UpdatePathPoint(points, 2);
        steps->CommonUpdate();
        EXPECT_EQ(parked(), 3);

        // Written in capitals on purpose: the path must be found regardless of case. Sand's 3 then
        // leave the count, and the 2 given to grass take their place.
        steps->SetupPathPoint("SAND", 1);
        steps->UpdatePathPoint(points, 1);
        EXPECT_EQ(parked(), 2);
        steps->StopFootStep(true);
        EXPECT_EQ(parked(), 0);
        const auto grass = Load::EffectCache::Instance().TryGet("grass", true);  // as it was before it was parked
        EXPECT_EQ(grass->targetObj->InChildren<ParticleSystem>()->main.ringBufferMode, RingBufferMode::PauseUntilReplaced);
        Load::EffectCache::Instance().Return(grass);

        steps->SetupPathPoint("grass", 1);
        steps->UpdatePathPoint(points, 1);
        EXPECT_EQ(parked(), 1) << "the markers of a path had stayed";
    }
    // Both singletons would otherwise outlive the test and carry its effects into the next one.
    Load::EffectCache::TryResetInstance();
    Manager::PreloadManager::TryResetInstance();
}
