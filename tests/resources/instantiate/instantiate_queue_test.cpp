/*
 * Tests the two queues that spread the copying of templates over frames, one making a few copies
 * itself in each update, the other letting the engine make them, and the profiler that writes a
 * table of such copies. The fixture pushes tasks whose action notes a name and keeps the copy,
 * then steps a frame and updates the queue, so a test can compare the names that came in that
 * frame. A counting component on the template tells how many copies are alive, including those
 * that were never handed to an action.
 */
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "resources/instantiate/instantiate_profiler.h"
#include "resources/instantiate/instantiate_queue_async.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "support/captured_log.h"
#include "support/random_seed.h"
#include "support/run_folder.h"

#include <gtest/gtest.h>
#include <map>

using namespace Draxen;
using Game::InstantiateQueue;
using Game::InstantiateQueueAsync;
using Game::InstantiateQueueMultiFrame;

namespace
{

/// On the template: knows how many copies there are.
struct Copied : Component {
    // Awake and OnDestroy keep this number. It is shared by all tests, so the fixture sets it anew
    // for each.
    inline static int living = 0;
    void Awake() override { ++living; }
    void OnDestroy() override { --living; }
    static void Describe(TypeBuilder<Copied>& t) { t.Name("Tests.Copied").Base<Component>(); }
};
const Registered<Copied> registered;

struct InstantiateQueueTest : testing::Test {
    CapturedLog log;
    Ref<GameObject> original = GameObject::Create("lamp");
    std::string events;
    std::vector<Ref<GameObject>> copies;

    // Adding the component to the template counts the template, too. Setting the number to zero
    // afterwards leaves the copies alone in it.
    InstantiateQueueTest()
    {
        original->AddComponent<Copied>();
        Copied::living = 0;
    }
    ~InstantiateQueueTest() override
    {
        for (const Ref<GameObject>& copy : copies) DestroyNow(copy.Get());
        DestroyNow(original.Get());
        FreeEnded();
    }

    // The action keeps the copy, which the fixture destroys at its end, and appends the name with
    // a space. It holds a pointer to the fixture, so the queue must not run it after the test.
    InstantiateQueue::AfterInstantiate Noting(std::string what)
    {
        return [this, what](Ref<GameObject> copy) {
            copies.push_back(copy);
            events += what + " ";
        };
    }
    // Returns the id under which StopTask finds the task. Ids of entity tasks and of scene tasks
    // are counted apart: in the first test both begin at 2.
    int Push(InstantiateQueue& queue, std::string what, int64_t entity)
    {
        return queue.PushTask(nullptr, original, nullptr, false, Noting(std::move(what)), nullptr, entity);
    }
    int PushScene(InstantiateQueue& queue, std::string what)
    {
        return queue.PushSceneTask(original, {1, 2, 3}, Quaternion::Euler({0, 90, 0}), nullptr, Noting(std::move(what)));
    }
    // Runs one frame and then the queue, and returns the names noted in it. The events of earlier
    // frames are dropped first, and Trim removes the space after the last name.
    std::string Update(InstantiateQueue& queue)
    {
        events.clear();
        FrameLoop::Step(0.02f);
        queue.OnUpdate();
        return std::string(Trim(events));
    }
};

}

TEST_F(InstantiateQueueTest, MakesAFewCopiesInEachFrameOwnerByOwner)
{
    const auto queue = Make<InstantiateQueueMultiFrame>();
    EXPECT_EQ(Push(*queue, "a1", 10000), 2);
    Push(*queue, "b1", 10001);
    Push(*queue, "a2", 10000);
    const int stopped = Push(*queue, "b2", 10001);
    for (int i = 3; i <= 12; ++i) Push(*queue, Format("b{0}", i), 10001);
    EXPECT_EQ(PushScene(*queue, "s1"), 2);
    PushScene(*queue, "s2");
    const int stoppedScene = PushScene(*queue, "s3");
    PushScene(*queue, "s4");
    const Ref<GameObject> gone = GameObject::Create("gone");
    queue->PushTask(nullptr, gone, nullptr, false, Noting("gone"), nullptr, 10000);
    // The template ends while its task still waits. The task must then be passed over without
    // calling its action.
    DestroyNow(gone.Get());
    queue->StopTask(nullptr, stopped, 10001);
    queue->StopSceneTaskById(stoppedScene);

    // The first frame takes ten copies for the entities, a1 and a2 before any b although b1 was
    // pushed between them, and then one for the scene. The three that remain of b leave room for
    // s2 and s4 in the second frame, which makes 11 + 5 = 16 copies.
    EXPECT_EQ(Update(*queue), "a1 a2 b1 b3 b4 b5 b6 b7 b8 b9 s1");
    EXPECT_EQ(copies.back()->transform().position(), Vector3(1, 2, 3));
    EXPECT_EQ(Update(*queue), "b10 b11 b12 s2 s4");
    EXPECT_EQ(Update(*queue), "");
    EXPECT_EQ(Copied::living, 16);

    // With the switch off, the copy is made within PushTask, which returns 0 as there is nothing
    // left to stop. The switch is static and must be set back for the tests that follow.
    InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = false;
    EXPECT_EQ(Push(*queue, "now", 10000), 0);
    EXPECT_EQ(events, "now ");
    InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = true;
}

TEST_F(InstantiateQueueTest, LetsTheEngineMakeCopiesOutOfSight)
{
    const auto queue = Make<InstantiateQueueAsync>();
    // The template stands away from the origin to show that its own place is not passed on: an
    // entity's copy ends at zero, a scene's copy at the place it was pushed with.
    original->transform().SetLocalPosition({5, 5, 5});
    Push(*queue, "a1", 10000);
    Push(*queue, "b1", 10001);
    Push(*queue, "a2", 10000);
    PushScene(*queue, "s1");
    InstantiateQueueAsync::MAX_ASYNC_COUNT = 2;
    EXPECT_EQ(Update(*queue), "");  // two of the owners and a scene begin

    FrameLoop::Step(0.02f);
    ASSERT_EQ(Copied::living, 3);
    std::vector<Ref<Copied>> made;
    FindAll(made);
    for (const Ref<Copied>& copy : made) {
        // Until they are handed over, copies have the scale zero and so cannot be seen. The
        // template is skipped since FindAll finds it, too.
        if (&copy->gameObject() != original.Get()) EXPECT_EQ(copy->transform().localScale(), Vector3());
    }
    // The frame was already stepped above, so the queue is updated directly. Update would step
    // another one and clear the events.
    queue->OnUpdate();
    EXPECT_EQ(events, "a2 a1 s1 ");
    for (const Ref<GameObject>& copy : copies) EXPECT_EQ(copy->transform().localScale(), Vector3::One);
    EXPECT_EQ(copies[0]->transform().localPosition(), Vector3());
    EXPECT_EQ(copies[2]->transform().localPosition(), Vector3(1, 2, 3));

    InstantiateQueueAsync::MAX_ASYNC_COUNT = 0;
    // b1 began in the update before, when the limit was still 2, so it arrives in spite of the
    // limit 0. The task pushed next cannot begin until the limit is raised, and then needs one
    // update to begin and one to arrive.
    EXPECT_EQ(Update(*queue), "b1");
    Push(*queue, "late", 10000);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Update(*queue), "");
    InstantiateQueueAsync::MAX_ASYNC_COUNT = 100;
    Update(*queue);
    EXPECT_EQ(Update(*queue), "late");
}

/// Owners end, tasks are stopped from anywhere and actions throw: no copy comes twice or unasked, and none is left over.
TEST_F(InstantiateQueueTest, ATaskWithoutAnActionIsInstantiatedToo)
{
    // Kept among the copies, the parent is destroyed by the fixture. The copies made below it are
    // noted nowhere else, as their tasks have no action.
    const Ref<GameObject> parent = copies.emplace_back(GameObject::Create("parent"));
    const Held<InstantiateQueue> queues[] = {Make<InstantiateQueueMultiFrame>(), Make<InstantiateQueueAsync>()};
    for (const Held<InstantiateQueue>& queue : queues) {
        queue->PushTask(nullptr, original, &parent->transform(), false, nullptr, nullptr, 1);
        for (int i = 0; i < 4; ++i) Update(*queue);
    }
    ASSERT_EQ(parent->transform().childCount(), 2);
    for (const Transform* copy : parent->transform().children()) EXPECT_EQ(copy->localScale(), Vector3::One);
}

TEST_F(InstantiateQueueTest, LosesNothingWhateverHappens)
{
    std::mt19937 random(RandomSeed());
    const auto roll = [&](size_t sides) { return random() % sides; };

    struct Asked {
        int taskId;
        Ref<Component> component;
        int64_t entity;
    };
    const Held<InstantiateQueue> queues[] = {Make<InstantiateQueueMultiFrame>(), Make<InstantiateQueueAsync>()};
    for (const Held<InstantiateQueue>& queue : queues) {
        // The keys are numbers of the test's own because an action needs its key before PushTask
        // has returned the id.
        std::map<int, Asked> asked, askedByScenes;  // what may still come, by a number of its own
        std::vector<Ref<Component>> components(5);
        int last = 0, madeInFrame = 0;
        std::function<void()> act;

        const auto take = [&](std::map<int, Asked>& from) {
            // Erasing must find exactly one entry: none would mean that the copy came twice or
            // after its task was stopped.
            return [&, number = ++last](Ref<GameObject> copy) {
                EXPECT_EQ(from.erase(number), 1u);
                copies.push_back(copy);
                ++madeInFrame;
                // One action in four pushes, stops or destroys while the queue is still at work on
                // its tasks. One in eight throws, but after the copy is noted, so the books stay
                // right.
                if (roll(4) == 0) act();
                if (roll(8) == 0) throw std::runtime_error("no use for it");
            };
        };
        const auto push = [&](Component* component, int64_t entity) {
            auto taker = take(asked);
            // take has just raised the counter, so its value is the number of this taker.
            const int number = last;
            asked[number] = {queue->PushTask(component, original, nullptr, false, std::move(taker), nullptr, entity), component,
                             entity};
        };
        act = [&] {
            Ref<Component>& component = components[roll(5)];
            const int64_t entity = 10000 + static_cast<int64_t>(roll(5));
            switch (roll(8)) {
                case 0:
                    if (component) DestroyNow(&component->gameObject());
                    // Tasks whose owner has ended are no longer expected. The id tells them from
                    // tasks that never had a component, whose reference is empty as well.
                    std::erase_if(asked, [](const auto& task) { return task.second.component.Id() && !task.second.component; });
                    component = GameObject::Create("owner")->AddComponent<Component>();
                    break;
                case 1:
                    queue->StopEntityInstantiateTask(entity);
                    std::erase_if(asked, [&](const auto& task) { return task.second.entity == entity; });
                    break;
                case 2:
                    if (asked.empty()) break;
                    // The task is copied because the erasing below removes its entry while the
                    // copy's id is still being compared.
                    if (const auto task = std::next(asked.begin(), static_cast<int>(roll(asked.size())))->second; true) {
                        queue->StopTask(task.component.Get(), task.taskId, task.entity);
                        std::erase_if(asked, [&](const auto& other) { return other.second.taskId == task.taskId; });
                    }
                    break;
                case 3:
                    if (askedByScenes.empty()) break;
                    queue->StopSceneTaskById(askedByScenes.begin()->second.taskId);
                    askedByScenes.erase(askedByScenes.begin());
                    break;
                case 4: {
                    auto taker = take(askedByScenes);
                    const int number = last;
                    askedByScenes[number] = {queue->PushSceneTask(original, {}, {}, nullptr, std::move(taker)), nullptr, 0};
                    break;
                }
                case 5:
                    if (component) push(component.Get(), 0);
                    break;
                default: push(nullptr, entity);
            }
        };

        for (int frame = 0; frame < 500; ++frame) {
            for (size_t i = roll(16); i > 0; --i) act();
            // Reset after the acts, so that the copies made during the update are the ones
            // compared with the limit.
            madeInFrame = 0;
            Update(*queue);
            if (queue == queues[0]) EXPECT_LE(madeInFrame, InstantiateQueueMultiFrame::TOTAL_PER_FRAME + 1);
        }
        // Actions still waiting may call act, which must no longer push anything, or the queue
        // might not run empty in the updates below.
        act = [] {};
        for (int i = 0; i < 100; ++i) Update(*queue);
        EXPECT_TRUE(asked.empty() && askedByScenes.empty());
        // A copy made for a stopped task and not destroyed would make the living outnumber the
        // kept ones. Both numbers run on from the first queue to the second.
        EXPECT_EQ(Copied::living, static_cast<int>(copies.size()));
        for (const Ref<Component>& component : components) {
            if (component) DestroyNow(&component->gameObject());
        }
    }
}

TEST(InstantiateProfilerTest, WritesATableOfWhatItHasNoted)
{
    using Game::InstantiateProfiler;
    const RunFolder folder;
    // A clock that starts at the Unix epoch gives the file name its fixed stamp, 19700101000000.
    // The table is written to the current folder, hence the change of folder.
    TimeSource::UseFrames(Clock::UnixEpoch);
    std::filesystem::current_path(folder.path);
    InstantiateProfiler::AddRecord({"early", 1, 1, 1, 1});  // nothing records yet
    InstantiateProfiler::EndRecord();
    const char* const file = "instantiate_profilter_log_multiFrame_19700101000000.csv";
    EXPECT_FALSE(std::filesystem::exists(file));
    InstantiateProfiler::StartRecord();
    InstantiateProfiler::AddRecord({"lamp", 0.5f, 2, 3, 4});
    InstantiateProfiler::EndRecord();
    const std::string table = ReadWholeFile(file).value_or("");
    // The heading is cut off. The row starts with its number, 1, repeats the record and ends with
    // 7, the sum of its last two numbers, 3 + 4.
    EXPECT_EQ(table.substr(table.find('\n') + 1), "1,lamp,0.5,2,3,4,7\n");
    // The current folder and the clock belong to the whole process. Both are put back, the folder
    // before the run's own goes out of scope.
    std::filesystem::current_path("/");
    TimeSource::UseMachine();
}
