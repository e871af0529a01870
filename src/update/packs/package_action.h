#pragma once

#include <atomic>
#include <string>
#include <vector>

namespace Draxen::Update
{

/// The long actions on one mounted package. They block, may run on any thread, and log their failures.
class PackageAction
{
public:
    struct RepairResult {
        int code;                           // of `VFSConst`
        std::vector<std::string> errorIds;  // of the files that were dropped: the MD5s of their lower-case paths
    };

    static void Defragment(const std::string& resType, int id, const char* logName);
    static RepairResult Repair(const std::string& resType, int id);

    // One action is followed at a time.
    static void Watch(int id, int action);
    static void OnDZActionProgress(int id, int action, float fraction);
    static float fraction() { return watchedFraction; }

private:
    static inline std::atomic<int> watchedId = -1, watchedAction = 0;
    static inline std::atomic<float> watchedFraction = 0;
};

}
