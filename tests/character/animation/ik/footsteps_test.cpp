/*
 * Checks that footstep effects set by a script are returned in place of those of the ground,
 * separately for walking and riding.
 */
#include "character/animation/footsteps_manager.h"
#include "support/scoped_manager.h"

#include <gtest/gtest.h>

using namespace Draxen;

TEST(Footsteps, SpecialRecordsOverrideTheGround)
{
    ScopedManager<Manager::FootstepsManager> steps{AppFacade::footstepsManager};
    steps->SetSpecialFootsteps(true, 3, "left", "right");
    steps->SetRideSpecialFootsteps(true, "hoof");
    EXPECT_EQ(steps->GetFootstepInfo(2, false)->leftFx, "left");
    EXPECT_EQ(steps->GetFootstepInfo(0, true)->rideFx, "hoof");
    // The ride record answers for 0 but not for 2, and the one for walking doesn't step in.
    EXPECT_EQ(steps->GetFootstepInfo(2, true), nullptr);
}
