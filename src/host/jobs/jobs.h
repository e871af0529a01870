#pragma once

#include "host/jobs/entity_store.h"
#include "host/jobs/native_array.h"

#include <functional>
#include <initializer_list>

namespace host
{

/// A job that was scheduled. Its results may be read after `Complete`, which also passes on what jobs have thrown.
class JobHandle
{
public:
    JobHandle() = default;
    void Complete() const;
    bool isDone() const;

private:
    friend struct Jobs;
    explicit JobHandle(int64_t number) : number(number) {}

    int64_t number = 0;  // in the order of scheduling; 0 where the job was done at once
};

/// Work over plain data. Bodies are copied and may run on other threads: they capture values and native arrays, schedule no
/// jobs themselves, and what they read and write is theirs until the job has been completed.
struct Jobs {
    /// 0, as at the start: a job is done when it has been scheduled, one number after the other, and every run gives the same
    /// results. Otherwise so many threads share the batches of a job. Jobs still follow one another as they were scheduled, so
    /// only what bodies gather by atomic operations may come in another order.
    static void SetThreads(int count);

    /// `body(i)` for each i below the count. A batch is what a thread takes at a time.
    template <class F>
    static JobHandle Schedule(int count, int batch, const F& body, JobHandle /*after*/ = {})
    {
        if (hasThreads) {
            return Share(count, batch, [body](int from, int to) {
                for (int i = from; i < to; ++i) body(i);
            });
        }
        for (int i = 0; i < count; ++i) body(i);
        return {};
    }
    template <class F>
    static JobHandle ScheduleOnce(const F& body, JobHandle after = {})
    {
        return Schedule(1, 1, [body](int) { body(); }, after);
    }
    /// Rows may neither be made nor destroyed until it has been completed.
    template <class F>
    static JobHandle ScheduleBlocks(const EntityQuery& query, const F& body, JobHandle after = {})
    {
        if (!hasThreads) {
            query.EachBlock(body);
            return {};
        }
        const std::vector<EntityBlock*> blocks = query.Blocks();
        const auto visit = [blocks, body, walk = EntityWalk()](int i) { body(*blocks[static_cast<size_t>(i)]); };
        return Schedule(static_cast<int>(blocks.size()), 1, visit, after);
    }
    static JobHandle Combine(std::initializer_list<JobHandle> jobs);

private:
    static JobHandle Share(int count, int batch, std::function<void(int, int)> body);

    inline static bool hasThreads = false;
};

}
