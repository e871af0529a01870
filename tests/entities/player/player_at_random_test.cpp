/*
 * Runs the sample's player through sequences drawn from a seeded generator, to find states that
 * leave something behind when they overlap. The fixture places him and offers his position and
 * bones relative to him. One test begins and ends states from a table in random order, ends those
 * that remain, and then requires a plain walk, a single wave and an upright stand. The other swims
 * in random directions under random camera angles and requires that he can always return to the
 * middle of the pond. Each round seeds the generator anew and names the seed when a check fails,
 * so that a round can be repeated alone.
 */
#include "character/animation/view/animator_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/frame_loop.h"
#include "host/scene/transform.h"
#include "support/sample_game.h"

#include <random>

using namespace Draxen;

namespace
{

/// The sample's player. His states begin and end in any order, also within a frame, and leave nothing behind.
class PlayerAtRandom : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run(R"(
            dz.me:standAt(Vector4(0, 0, -20, 0))
            me = dz.me.entity
            function put(x, y, z) dz.me:forceSyncPosition(Vector4(x, y, z, 0)) end)");
        Play(1);
    }

    static Vector3 Place() { return AppFacade::me()->GetPositionVec3(); }
    // Relative to the player, so a bone's movement can be told apart from his walking or sliding.
    static Vector3 Bone(const char* name) { return AppFacade::me()->GetBone(name)->position() - Place(); }

    std::mt19937 random;
    // Gives 0 to count - 1. The count must be above zero, as it is the divisor.
    int Choose(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
};

// Scripts that begin and end one state. An empty end marks something that runs out by itself, so
// it is never remembered as present.
struct State {
    const char *begin, *end;
};
constexpr State states[] = {
    {"dz.me:holdStick(Vector3(1, 0, 0))", "dz.me:holdStick(nil)"},
    {"dz.me:setSprint(true)", "dz.me:setSprint(false)"},
    {"dz.me:setRide(true)", "dz.me:setRide(false)"},
    {"dz.me:onSetFlyState(true)", "dz.me:onSetFlyState(false)"},
    {"put(-16, -1, 8) dz.me:enterDiving()", "dz.me:quitDiving()"},
    {"me:ChangeSwimState(true, true, false, 0.3)", "me:ChangeSwimState(false, true, false, 0.3)"},
    {"me:PlayOuterAction('', '10004_wave', true, false, 0.1, false)", ""},
    {"me:PauseAnim()", "me:ResumeAnim()"},
    {"me:UpdateEntityDeadState(true, 0, 0)", "me:UpdateEntityDeadState(false, 0, 0) me:OnAliveAction()"},
    {"me:AddBoneScaleInfo('Bip001 Head', 2, 2, 2)", "me:RemoveBoneScaleInfo('Bip001 Head')"},
};

}

TEST_ALONE(PlayerAtRandom, WalksAsOnTheFirstDayOnceAllHasEnded)
{
    for (unsigned seed = 1; seed <= 10; ++seed) {
        random.seed(seed);
        std::vector<const State*> present;
        for (int step = 0; step < 5; ++step) {
            const State& state = states[Choose(std::size(states))];
            // Drawing a state that is present ends it, otherwise it begins. Drawing ride, sprint,
            // ride thus ends the ride while the sprint goes on, so states needn't end in the
            // reverse order.
            const bool ends = std::erase(present, &state) > 0;
            Run(ends ? state.end : state.begin);
            if (!ends && *state.end) present.push_back(&state);
            // One draw in four uses long frames of 0.4 seconds. The number of frames is 0, 4 or 8,
            // and with 0 the next change falls into the same frame.
            const float seconds = Choose(4) == 0 ? 0.4f : FRAME;
            for (int frames = Choose(3) * 4; frames > 0; --frames) FrameLoop::Step(seconds);
        }
        for (const State* state : present) Run(state->end);

        // He walks from x = 4 towards smaller x and waves on the way, so a leftover in either the
        // movement or the outer action shows.
        Run("put(4, 0, -20) dz.me:holdStick(Vector3(-1, 0, 0)) me:PlayOuterAction('', '10004_wave', true, false, 0.1, false)");
        Play(1.6);
        EXPECT_EQ(Lua<int>("me:GetOuterFrame()"), -1) << seed << ": he waves once, and slides on";
        const float from = Place().x;
        float behind = 0, ahead = 0;
        // Over 15 frames he must cover about 2 units while his left foot swings by more than 0.6
        // relative to him. Sliding along in a fixed pose would pass the first check but not the
        // second.
        for (int frame = 0; frame < 15; ++frame) {
            FrameLoop::Step(FRAME);
            behind = std::min(behind, Bone("Bip001 L Foot").x);
            ahead = std::max(ahead, Bone("Bip001 L Foot").x);
        }
        EXPECT_NEAR(from - Place().x, 2, 0.3f) << seed;
        EXPECT_GT(ahead - behind, 0.6f) << seed << ": his legs run";
        Run("dz.me:holdStick(nil)");
        Play(0.5);
        EXPECT_NEAR(Bone("Bip001 Head").y, 1.59f, 0.03f) << seed << ": he stands upright";
        EXPECT_NEAR(Place().y, 0, 0.01f) << seed;
        EXPECT_EQ(AppFacade::me()->GetBone("Bip001 Head")->localScale(), Vector3::One) << seed;
    }
}

TEST_ALONE(PlayerAtRandom, ADiverIsNeverStuckWhereverHeLooks)
{
    const auto swim = [](Vector3 way, double seconds) {
        Run(Format("dz.me:holdStick(Vector3({0}, 0, {1}))", way.x, way.z));
        Play(seconds);
        EXPECT_LT(Place().y, -0.6f) << "he stays in the water";
    };
    // The height is left out on both sides, so the length is the distance across the water and the
    // way is level.
    const auto toMiddle = [] { return Vector3(-16, 0, 8) - Vector3(Place().x, 0, Place().z); };  // of the pond
    Run("put(-16, -0.65, 8) dz.me:enterDiving()");
    for (unsigned seed = 1; seed <= 8; ++seed) {
        random.seed(seed);
        Run(Format("require('game.camera').setView {{pitch = {0}, yaw = {1}}}", Choose(90) - 30, Choose(360)));
        // 0 to 6.27 in steps of a hundredth, which is a full circle in radians.
        const float angle = static_cast<float>(Choose(628)) / 100;
        swim({std::sin(angle), 0, std::cos(angle)}, 2);
        const float distance = toMiddle().Length();
        swim(toMiddle(), 1);
        // One second must bring him at least 1 closer, or within 1 of the middle: from a distance
        // of 5 to below 4, from 1.5 to below 1.
        EXPECT_LT(toMiddle().Length(), std::max(distance - 1, 1.0f)) << seed;
    }
}
