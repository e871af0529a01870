#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "tools/log/collection_folder.h"

namespace Draxen::Manager
{

/// Adds up what the scripts' timers cost and how many of them each scene runs. The scripts measure; this ranks and writes.
class TimerProfilerManager : public DZ::Core::BaseManager
{
public:
    static constexpr size_t uploadCount = 20;  // paths in each ranking

    void Destroy() override;  // the next scripts number their paths anew

    void AddTracebackPath(int id, std::string path);  // a known id means that the scripts have begun again
    void RecordTickCost(int pathId, float cost, float costThreshold);
    void RecordSceneTimerCount(int sceneId, int count);
    void UploadRecord();        // and counts again; file errors are thrown
    void OutputRecord() const;  // to the log

    static void Describe(TypeBuilder<TimerProfilerManager>& t);

private:
    // The record has always had floats, for the counts too.
    struct Cost {
        float total = 0, ticks = 0, highest = 0, ticksOverThreshold = 0;
        float average() const { return total / ticks; }
    };
    struct TimerCount {
        float lowest = 0, highest = 0, sum = 0, samples = 0;  // a lowest of 0 is none yet
        float average() const { return sum / samples; }
    };

    std::string Ranking(float (*figure)(const Cost&), std::string_view pattern) const;

    CollectionFolder folder{"TimerCollect", "Timer"};
    std::unordered_map<int, std::string> tracebackPaths;
    OrderedMap<int, Cost> costs;              // by path
    OrderedMap<int, TimerCount> timerCounts;  // by scene
};

}
