/*
 * Tasks that wait a set number of frames go through a group or a queue, and their callbacks append
 * words to a string, so one comparison shows which callbacks ran and in what order. The other
 * tests look up and scale bones of a dressed model, and build prefab paths without any model.
 */
#include "character/model/skeleton_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/prefab_load_task.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

class Waiting : public ITaskBody
{
public:
    explicit Waiting(int frames) : frames(frames) {}

    void Destroy() override { expired = true; }
    // With 0 frames the body can be skipped at once. The countdown leaves frames at -1, so a body
    // that has run no longer counts as skippable.
    bool TrySkipRoutine() override { return frames == 0; }
    host::Routine Routine() override
    {
        while (frames-- > 0) co_await NextFrame{};
    }

private:
    int frames;
};

}

TEST_ALONE(ModelTest, MembersOfAGroupThatWaitFinishInTheirOrder)
{
    const auto model = NewModel();
    for (const bool inOrder : {true, false}) {
        std::string notes;
        const auto group = Make<GroupTask>(inOrder);
        // Without order the 0-frame member overtakes the rest, yet the 1-frame one still reports
        // after the 5-frame one. A condition that returns false costs a member its callback.
        group->AddTask(Make<Waiting>(5), nullptr, [&] { notes += "slow "; });
        group->AddTask(Make<Waiting>(1), nullptr, [&] { notes += "quick "; });
        group->AddTask(Make<Waiting>(1), [] { return false; }, [&] { notes += "dropped "; });
        group->AddTask(Make<Waiting>(0), nullptr, [&] { notes += "ready "; });
        model->queue->PushTask(group, nullptr, [&] { notes += "all"; });
        Settle(model);
        EXPECT_EQ(notes, inOrder ? "slow quick ready all" : "ready slow quick all");
    }
}

TEST_ALONE(ModelTest, AQueueCanBeStoppedAndStartedFromItsOwnCallback)
{
    const auto queue = NewModel()->queue;
    const auto running = Make<Waiting>(0), waiting = Make<Waiting>(0);
    std::string notes;
    queue->PushTask(running, nullptr, [&] {
        // The queue is stopped, refilled and updated while it is still inside a callback, so "old"
        // must not be noted.
        queue->StopAllTask();
        queue->PushTask(Make<Waiting>(2), nullptr, [&] { notes += "new"; });
        queue->CommonUpdate();
    });
    queue->PushTask(waiting, nullptr, [&] { notes += "old"; });
    Play(0.5);
    EXPECT_EQ(notes, "new");
    EXPECT_TRUE(running->expired && waiting->expired && queue->IsIdle());
}

TEST_ALONE(ModelTest, BonesOfPartsAreFoundAndScalesGoBackWithTheBody)
{
    const auto model = Dressed(Person(1, 2));
    SkeletonView& skeleton = *model->skeletonView;
    EXPECT_TRUE(skeleton.GetBone("Bn_Hair_Braid") && !skeleton.GetBoneInMainRoot("Bn_Hair_Braid"));

    const auto head = skeleton.GetBone(SkeletonView::HEAD_BONE_NAME);
    skeleton.AddBoneScaleInfo(SkeletonView::HEAD_BONE_NAME, 2, 2, 2);
    // The first call has already changed the scale, so going back to One needs the value from
    // before both calls.
    skeleton.AddBoneScaleInfo(SkeletonView::HEAD_BONE_NAME, 3, 3, 3);
    model->DestroyAllModel(true);
    EXPECT_EQ(head->localScale(), Vector3::One);
    EXPECT_FALSE(skeleton.GetBone(SkeletonView::HEAD_BONE_NAME));
    EXPECT_TRUE(skeleton.GetNearestHitPosition()) << "who was aimed at can still be hit";
}

TEST(PrefabLoadTask, NamesAndPathsFollowTheFolder)
{
    const auto path = [](int subId, int folder) {
        return PrefabLoadTask::GetBundlePath(2301, PrefabLoadTask::GetAssetName(2301, subId, folder), folder);
    };
    EXPECT_EQ(path(0, 1), "character/2301/prefabs/2301_skeleton.prefab");
    EXPECT_EQ(path(4, 1), "character/2301/prefabs/2301_4.prefab");
    EXPECT_EQ(path(0, -1), "item/2301/prefabs/2301.prefab");
    EXPECT_EQ(path(0, 3), "scene/home/prefabs/2301.prefab");
    EXPECT_THROW(PrefabLoadTask::GetBundlePath(1, std::string(300, 'x'), 0), std::out_of_range);
}
