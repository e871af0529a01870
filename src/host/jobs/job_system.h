#pragma once

#include "host/jobs/entity_store.h"
#include "host/jobs/native_multi_map.h"

#include <initializer_list>

namespace host
{

/// A job that was scheduled. Its results may be read after `Complete`.
///
/// Jobs run where they are scheduled, one number after the other, so that every run gives the same results. Callers may not
/// rely on that: whatever a job reads or writes is its own until it has been completed.
class JobHandle
{
public:
    void Complete() const {}
    bool isDone() const { return true; }
};

struct Jobs {
    /// `body(i)` for each i below the count. A batch is what one thread would take at a time.
    template <class F>
    static JobHandle Schedule(int count, int batch, F&& body, JobHandle after = {})
    {
        after.Complete();
        for (int i = 0; i < count; ++i) body(i);
        return {};
    }
    template <class F>
    static JobHandle ScheduleOnce(F&& body, JobHandle after = {})
    {
        after.Complete();
        body();
        return {};
    }
    template <class F>
    static JobHandle ScheduleBlocks(const Query& query, F&& body, JobHandle after = {})
    {
        after.Complete();
        query.EachBlock(body);
        return {};
    }
    /// One key is never split between threads.
    template <class F, class G>
    static JobHandle SchedulePerKey(const NativeMultiMap& map, F&& first, G&& next, JobHandle after = {})
    {
        after.Complete();
        map.VisitKeys(first, next);
        return {};
    }
    static JobHandle Combine(std::initializer_list<JobHandle> jobs) { return {}; }
};

}
