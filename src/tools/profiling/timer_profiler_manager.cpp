/*
 * Keeps running sums by path id and by scene id as the Record methods are called, and turns them
 * into text on request. UploadRecord writes the scenes' counts and three rankings, then starts
 * counting again. OutputRecord logs every path and scene and leaves the sums as they are. The
 * texts for path ids come separately through AddTracebackPath, so a cost may have no text.
 */
#include "tools/profiling/timer_profiler_manager.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

void TimerProfilerManager::Destroy()
{
    tracebackPaths.clear();
    costs.Clear();
}

void TimerProfilerManager::AddTracebackPath(int id, std::string path)
{
    // Drops all the texts, not just this one: with ids 1, 2 and 3 known, a second 1 leaves only
    // the new 1.
    if (tracebackPaths.contains(id)) tracebackPaths.clear();
    tracebackPaths[id] = std::move(path);
}

void TimerProfilerManager::RecordTickCost(int pathId, float cost, float costThreshold)
{
    // An entry is made together with its first tick, so `average()` never divides by zero ticks.
    Cost& sums = costs[pathId];
    sums.total += cost;
    sums.ticks += 1;
    sums.highest = std::max(sums.highest, cost);
    // A cost equal to the threshold doesn't count as over it.
    if (cost > costThreshold) sums.ticksOverThreshold += 1;
}

void TimerProfilerManager::RecordSceneTimerCount(int sceneId, int count)
{
    const auto sample = static_cast<float>(count);
    TimerCount& counts = timerCounts[sceneId];
    // The first sample is taken as it is, or the initial 0 would stay the lowest. Samples 5, 3 and
    // 8 give a lowest of 3, a highest of 8 and a sum of 16.
    counts.lowest = counts.lowest > 0 ? std::min(counts.lowest, sample) : sample;
    counts.highest = std::max(counts.highest, sample);
    counts.sum += sample;
    counts.samples += 1;
}

/// The costliest paths by one figure, the highest first. One without a text takes its place and shows nothing.
std::string TimerProfilerManager::Ranking(float (*figure)(const Cost&), std::string_view pattern) const
{
    // A multimap, because paths with equal figures must all keep their places.
    std::multimap<float, int, std::greater<>> ranked;
    for (const auto& [pathId, cost] : costs) {
        // NaN has no place in an ordering and would upset the map's sorting.
        if (!std::isnan(figure(cost))) ranked.emplace(figure(cost), pathId);
        // Trimming after each insertion keeps the map at `uploadCount` entries: a 21st pushes out
        // the lowest, which sorts last. Among equal figures the one met first stays.
        if (ranked.size() > uploadCount) ranked.erase(std::prev(ranked.end()));
    }
    std::string text;
    for (const auto& [value, pathId] : ranked) {
        const auto path = tracebackPaths.find(pathId);
        if (path == tracebackPaths.end()) continue;
        const Cost& cost = *costs.Find(pathId);
        text += Format(pattern, cost.total, cost.ticks, cost.ticksOverThreshold, value) + "\n" + path->second + "\n\n";
    }
    return text;
}

void TimerProfilerManager::UploadRecord()
{
    std::string text = "version:2.1\nscene\n";
    for (const auto& [sceneId, counts] : timerCounts)
        text += Format("{0} {1} {2} {3:F3}\n", sceneId, counts.lowest, counts.highest, counts.average());
    // The total is already the first column, so this pattern leaves out the ranked value that the
    // other two print as `{3}`.
    text += "\ntotalCost\n" + Ranking([](const Cost& cost) { return cost.total; }, "{0:F3} {1} {2}");
    text += "avgCost\n" + Ranking([](const Cost& cost) { return cost.average(); }, "{0:F3} {1} {2} {3:F3}");
    text += "maxCost\n" + Ranking([](const Cost& cost) { return cost.highest; }, "{0:F3} {1} {2} {3:F3}");
    // Comes before the clearing, so an error thrown here leaves the sums in place.
    folder.Upload(text);
    timerCounts.Clear();
    costs.Clear();
}

void TimerProfilerManager::OutputRecord() const
{
    for (const auto& [pathId, cost] : costs) {
        const auto path = tracebackPaths.find(pathId);
        // The division works on floats, so 3 of 12 ticks give 25; whole numbers would give 0.
        Log::Write(LogType::Message,
                   Format("avgCost:{0} maxCost:{1} {2} highCostPercent:{3}%", cost.average(), cost.highest,
                          path == tracebackPaths.end() ? "" : path->second, cost.ticksOverThreshold / cost.ticks * 100));
    }
    for (const auto& [sceneId, counts] : timerCounts) {
        Log::Write(LogType::Message, Format("sceneId:{0} minCount:{1} maxCount:{2} avgCount:{3}", sceneId, counts.lowest,
                                            counts.highest, counts.average()));
    }
}

void TimerProfilerManager::Describe(TypeBuilder<TimerProfilerManager>& t)
{
    t.Name("Draxen.Manager.TimerProfilerManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("AddTracebackPath", &TimerProfilerManager::AddTracebackPath);
    t.Method("RecordTickCost", &TimerProfilerManager::RecordTickCost);
    t.Method("RecordSceneTimerCount", &TimerProfilerManager::RecordSceneTimerCount);
    t.Method("UploadRecord", &TimerProfilerManager::UploadRecord);
    t.Method("OutputRecord", &TimerProfilerManager::OutputRecord);
}

static const Registered<TimerProfilerManager> registered;

}
