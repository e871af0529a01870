/*
 * A doll follows its owner in these tests, first on foot and then in ball mode. The view is given
 * both entity ids and is driven by hand: the frame loop steps, the owner may be moved, then
 * CommonLateUpdate places the doll. Ball mode is switched through a two-slot array shared with
 * Lua, which the test writes and the view answers in.
 */
#include "character/animation/doll_follower_view.h"
#include "support/entity_test.h"

using namespace Draxen;

using Dolls = EntityTest;

TEST_F(Dolls, OneIsPutBesideAFarOwnerAndGlidesAfterHim)
{
    const auto owner = Spawn(1, {20, 0, 20}), doll = Spawn(2, {20, 0, 5});
    GiveModel(*owner);
    const auto view = Make<Game::DollFollowerView>();
    view->ownerId = 1;
    view->dollFollowerId = 2;
    view->StartUpdateBall();
    view->CommonLateUpdate();
    // Fifteen metres is too far to walk, so one update puts the doll half a metre short of the
    // owner: 20 - 0.5 = 19.5.
    EXPECT_EQ(doll->positionAgent->position(), (Vector3{20, 0, 19.5f}));

    for (int frame = 1; frame <= 50; ++frame) {
        FrameLoop::Step(FRAME);
        owner->SetAgentPos({20, 0, 20 + 0.1f * static_cast<float>(frame)});
        view->CommonLateUpdate();
        // By now the owner stands at 21, 1.5 away, and the doll still hasn't stirred. It sets off
        // somewhere between this frame and the last, when he is at 25.
        if (frame == 10) EXPECT_NEAR(doll->positionAgent->position().z, 19.5f, 1e-3);
    }
    EXPECT_GT(doll->positionAgent->position().z, 22);
    for (int frame = 0; frame < 50; ++frame) {  // he has stopped
        FrameLoop::Step(FRAME);
        view->CommonLateUpdate();
    }
    EXPECT_NEAR(Vector3::Distance(doll->positionAgent->position(), {20, 0, 25}), 0.5f, 0.11f);
}

TEST_F(Dolls, InBallModeItFliesToItsPlaceAndAMoveTurnedBackTakesAsLongAsItRan)
{
    FrameLoop::Step(FRAME);  // a move that begins at time 0 doesn't count as begun
    const auto owner = Spawn(1, {20, 0, 20}), doll = Spawn(2, {20, 0, 16});
    GiveModel(*owner);
    const auto view = Make<Game::DollFollowerView>();
    view->ownerId = 1;
    view->dollFollowerId = 2;
    view->ballOffset = {1, 2, 3};
    int effectSwitches = 0;
    view->updateBallEffectStatus = [&] { ++effectSwitches; };
    // The local `status` stays reachable for the later scripts, while the returned access is what
    // the view reads and writes. Slot 1 starts as 1 for ball mode.
    const Value access = lua->DoString("local access; status, access = share(2); status[1], status[2] = 1, 0; return access");
    view->RegStatuesAccess(access.As<Held<LuaArrAccess>>().Get());
    const auto placeAfter = [&](int frames) {
        for (; frames > 0; --frames) {
            FrameLoop::Step(FRAME);
            view->CommonLateUpdate();
        }
        return doll->positionAgent->position();
    };

    view->StartMoveBetweenBall();
    // Ten frames cover 0.4 of the way from (20, 0, 16) to (21, 2, 17). That goal is the owner's
    // place plus the offset, with its 3 counted backwards: 20 - 3 = 17.
    EXPECT_EQ(placeAfter(10), (Vector3{20.4f, 0.8f, 16.4f}));
    lua->DoString("status[1] = 0");  // out of ball mode again, half a metre short of the owner
    view->StartMoveBetweenBall();
    // The way out ran for ten frames, so the way back must too. Nine frames leave it unfinished
    // with two switches counted; the next two pass its end and bring the third.
    placeAfter(9);
    EXPECT_EQ(effectSwitches, 2);
    EXPECT_NEAR(Vector3::Distance(placeAfter(2), {20, 0, 20}), 0.5f, 1e-3);
    EXPECT_EQ(effectSwitches, 3);
    EXPECT_EQ(lua->DoString("return status[2]").As<int>(), 1) << "it may walk again";
}
