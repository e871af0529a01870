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
    EXPECT_EQ(doll->positionAgent->position(), (Vector3{20, 0, 19.5f}));

    for (int frame = 1; frame <= 50; ++frame) {
        FrameLoop::Step(FRAME);
        owner->SetAgentPos({20, 0, 20 + 0.1f * static_cast<float>(frame)});
        view->CommonLateUpdate();
        if (frame == 10) EXPECT_NEAR(doll->positionAgent->position().z, 19.5f, 1e-3);
    }
    EXPECT_GT(doll->positionAgent->position().z, 22);
}
