/*
 * Measures what a walking crowd and repeated scene changes cost in memory. The fixture enters the
 * square and waits until it is ready for use; one test then counts allocations while the people
 * walk, the other compares memory and a census of what is loaded before and after ten changes.
 * Both first let the game settle, as the first use of things allocates.
 */
#include "core/text.h"
#include "programs/client/census.h"
#include "support/allocations.h"
#include "support/sample_game.h"

#include <sanitizer/allocator_interface.h>

namespace
{

/// The crowded square of bench/zone_crowd.cpp, with fewer people.
class Square : public SampleGame
{
public:
    static constexpr bool sharesStart = false;  // its memory is measured

protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run("square, scene = require 'game.square', require 'game.scene'; square.enter()");
        ASSERT_TRUE(PlayUntil("square.isEntered()"));
    }
};

}

TEST_ALONE(Square, AllocatesNothingWhileNobodyComesOrGoes)
{
    Run("Draxen.AppFacade.entityLodMgr:EnterLodActive(false)");  // others would change their meshes on the way
    Run("square.gather(12)");
    ASSERT_TRUE(PlayUntil("square.isReady()"));
    Play(10);
    Run("thigh = square.people[1].entity:GetBone('Bip001 L Thigh')");
    const auto swing = [] { return Lua<float>("thigh.localRotation.x"); };
    const float before = swing();

    // Counting begins after the first swing() and is read before the second, so the test's own Lua
    // calls stay out of it.
    const Allocations allocations;
    Play(2.2);
    EXPECT_EQ(allocations.count(), 0u);
    EXPECT_NE(swing(), before) << "they don't walk";
}

TEST_ALONE(Square, HasLoadedNoMoreAfterTenSceneChanges)
{
    const auto memory = [] {
        Run("collectgarbage() collectgarbage()");
        // The second collection frees what finalizers of the first one still held. Lua counts in
        // units of 1024 bytes.
        return static_cast<double>(__sanitizer_get_current_allocated_bytes()) + 1024 * Lua<double>("collectgarbage('count')");
    };
    const auto change = [](const char* name) {
        Run(std::string("scene.change(scene.find '") + name + "')");
        ASSERT_TRUE(PlayUntil("dz.me"));
        Play(2);
        Run("dz.me:standAt(dz.me.position)");
        Play(0.5);  // his last step dies away
    };
    // Each round ends in the meadow, so both measurements are taken in the same scene.
    const auto visitBoth = [&] {
        change("valley");
        change("meadow");
    };
    for (int i = 0; i < 2; ++i) visitBoth();  // then the pools are filled
    const double first = memory();
    const Census loaded = Census::Take();
    for (int i = 0; i < 5; ++i) visitBoth();
    EXPECT_LT(memory(), 1.05 * first);
    for (const std::string& change : host::Split(Census::Take().GrowthSince(loaded), '\n'))
        EXPECT_TRUE(change.empty() || change.find(" routines") != change.npos) << change;  // some of those run now and then
}
