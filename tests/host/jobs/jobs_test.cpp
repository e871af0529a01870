/*
 * Puts three parts with static interfaces through their paces: entity rows grouped by archetype,
 * jobs chained by handles, and systems run by the frame loop. Entity queries also feed
 * ScheduleBlocks, so rows and jobs are tested together. Rows, the thread count and registered
 * systems outlive a single test, so the tests end by undoing much of what they set up: entities
 * are removed, threads go back to 0 and the frame systems are disabled.
 */
#include "host/jobs/jobs.h"
#include "host/jobs/frame_system.h"

#include <gtest/gtest.h>
#include <random>
#include <thread>

using namespace host;

namespace
{

struct Place {
    float x, y;
};
struct Number {
    int value;
};
struct Hidden {};

TEST(EntityStore, KeepsRowsThroughComingAndGoing)
{
    // Both archetypes hold Number, but just one holds Place and the other Hidden. A living row
    // therefore counts once for Number and once for exactly one of the other two, which the count
    // checks below rely on.
    const int plain = EntityStore::CreateArchetype<Place, Number>(), hidden = EntityStore::CreateArchetype<Number, Hidden>();
    std::vector<std::pair<EntityId, int>> living;
    std::mt19937 random(1);
    for (int i = 0; i < 3000; ++i) {
        // An empty list forces a creation, so the modulo by living.size() below can't divide by
        // zero. The fixed seed repeats the same mix on each run.
        if (random() % 3 || living.empty()) {
            living.push_back({EntityStore::Create(i % 4 ? plain : hidden), i});
            EntityStore::Set(living.back().first, Number{i});
            continue;
        }
        const size_t which = random() % living.size();
        const EntityId gone = living[which].first;
        EntityStore::Destroy(gone);
        living.erase(living.begin() + static_cast<ptrdiff_t>(which));
        EXPECT_THROW(EntityStore::Get<Number>(gone), std::runtime_error);
    }
    for (const auto& [id, number] : living) ASSERT_EQ(EntityStore::Get<Number>(id).value, number);
    EXPECT_EQ(EntityQuery::Of<Number>().count(), static_cast<int>(living.size()));
    EXPECT_EQ(EntityQuery::Of<Number>().count(), EntityQuery::Of<Place>().count() + EntityQuery::Of<Hidden>().count());
    EXPECT_EQ(EntityQuery::Of<Number>().Without<Hidden>().count(), EntityQuery::Of<Place>().count());
    EXPECT_EQ((EntityStore::CreateArchetype<Number, Place>()), plain) << "after a restart";

    int64_t sum = 0, expected = 0;
    for (const auto& entry : living) expected += entry.second;
    // The lambda adds to a local by reference, so Complete must return before sum is read.
    Jobs::ScheduleBlocks(EntityQuery::Of<Number>(), [&](EntityBlock& block) {
        for (const Number& number : block.Column<Number>()) sum += number.value;
    }).Complete();
    EXPECT_EQ(sum, expected);

    const EntityId one = EntityStore::Create(hidden);
    EXPECT_EQ(EntityStore::Get<Number>(one).value, 0) << "a used row starts anew";
    EntityStore::SetBlockValue(one, 5);
    EntityQuery::Of<Hidden>().EachBlock([&](EntityBlock& block) { EXPECT_EQ(block.value(), 5); });
    EntityQuery::Of<Place>().EachBlock([&](EntityBlock& block) { EXPECT_EQ(block.value(), 0); });
    // A living row without the asked type gives invalid_argument, while a destroyed id gave
    // runtime_error above.
    EXPECT_THROW(EntityStore::Get<Place>(one), std::invalid_argument);
    EXPECT_THROW(EntityQuery::Of<Hidden>().EachBlock([&](EntityBlock&) { EntityStore::Destroy(one); }), std::logic_error);
    EntityStore::Clear();
    EXPECT_FALSE(EntityStore::Exists(one));
}

/// What a swarm does each frame: it moves, gathers by cell, and turns towards the others there.
std::vector<float> Swarm()
{
    // Starting from zero, places become i * 37 % 1000, so 0 to 999, and cellOf maps those to 0 to
    // 99, just within Cells. For i = 30 that is 1110 % 1000 = 110, cell 11.
    constexpr int Count = 5000, Cells = 100;
    const auto cellOf = [](float place) { return static_cast<int>(place) / 10; };
    NativeArray<float> places(Count, Lifetime::Job), sums(Cells, Lifetime::Job);
    const JobHandle moved = Jobs::Schedule(Count, 64, [=](int i) { places[i] += static_cast<float>(i * 37 % 1000); });
    // Many places share a cell, so one job does the adding after the moves; split by index, two
    // threads could write the same sum.
    const JobHandle gathered = Jobs::ScheduleOnce(
        [=] {
            for (const float place : places) sums[cellOf(place)] += place;
        },
        moved);
    const JobHandle turned =
        Jobs::Schedule(Count, 64, [=](int i) { places[i] += sums[cellOf(places[i])] * 0.1f; }, Jobs::Combine({moved, gathered}));
    turned.Complete();
    EXPECT_TRUE(gathered.isDone());
    std::vector<float> result(places.begin(), places.end());
    places.Dispose();
    sums.Dispose();
    return result;
}

TEST(Jobs, ThreadsGiveTheSameResults)
{
    const int before = NativeMemory::living(Lifetime::Job);
    const std::vector<float> alone = Swarm();
    Jobs::SetThreads(3);
    for (int i = 0; i < 20; ++i) ASSERT_EQ(Swarm(), alone);
    EXPECT_EQ(NativeMemory::living(Lifetime::Job), before);

    const EntityId id = EntityStore::Create(EntityStore::CreateArchetype<Number>());
    std::atomic<bool> mayEnd = false;
    // The walk spins until mayEnd is set further down, so it needs a worker thread: run on the
    // calling thread it would never return.
    const JobHandle walk = Jobs::ScheduleBlocks(EntityQuery::Of<Number>(), [&](EntityBlock& block) {
        while (!mayEnd) std::this_thread::yield();
        for (Number& number : block.Column<Number>()) number.value = 7;
    });
    EXPECT_FALSE(walk.isDone());
    EXPECT_THROW(EntityStore::Destroy(id), std::logic_error) << "a job still reads them";
    mayEnd = true;
    walk.Complete();
    EXPECT_EQ(EntityStore::Get<Number>(id).value, 7);
    EntityStore::Destroy(id);

    const JobHandle failing = Jobs::ScheduleOnce([] { throw std::runtime_error("no data"); });
    EXPECT_THROW(failing.Complete(), std::runtime_error);
    Jobs::SetThreads(0);
    int done = 0;
    // With 0 threads the job has run by the time ScheduleOnce returns, without Complete.
    Jobs::ScheduleOnce([&] { ++done; });
    EXPECT_EQ(done, 1);
}

std::string calls;
struct Late : FrameSystem {
    Late() : FrameSystem(FramePoint::Update, 20) {}
    void OnUpdate() override { calls += "late "; }
};
struct Early : FrameSystem {
    Early() : FrameSystem(FramePoint::Update, 10) {}
    void OnUpdate() override { calls += "early "; }
};
// Late is registered first but has the larger number, so the expected "early late " shows that the
// number decides.
const FrameSystems::Registered<Late> late;
const FrameSystems::Registered<Early> early;

TEST(FrameSystems, RunInTheirOrderWhileEnabled)
{
    FrameSystems::Ensure();
    FrameLoop::Step(0.02f);
    EXPECT_EQ(calls, "early late ");
    FrameSystems::Get<Early>()->enabled = false;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(calls, "early late late ");
    FrameSystems::Get<Late>()->enabled = false;
}

}
