#pragma once

#include "core/names.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Game
{

/// Notes how long copies of templates take, and writes it to a table.
class InstantiateProfiler
{
public:
    struct Record {
        std::string name;                                   // of the template
        float passFromEnterQueueTime;                       // until it was there, in seconds
        float passFromStartInstantiateTime;                 // milliseconds
        int entityInstantiateCount, sceneInstantiateCount;  // in that frame
    };

    static void StartRecord() { recordList.emplace(); }
    static void AddRecord(Record record);
    static void EndRecord();

    static void Describe(TypeBuilder<InstantiateProfiler>& t);

private:
    static inline std::optional<std::vector<Record>> recordList;  // while it records
};

}
