/*
 * Gathers records of instantiation times in memory and writes them out as a CSV table.
 * `StartRecord` creates the list, `AddRecord` appends to it, and `EndRecord` takes it away and
 * writes the file. Whether the list exists is the only sign that recording is on.
 */
#include "resources/instantiate/instantiate_profiler.h"

#include "app/app_facade.h"
#include "core/date.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

void InstantiateProfiler::AddRecord(Record record)
{
    // Records that come outside a recording are dropped.
    if (recordList) recordList->push_back(std::move(record));
}

void InstantiateProfiler::EndRecord()
{
    // This switches recording off before anything is written. Ending without a start writes no
    // file, but a started recording without records still gives a table with its header.
    const auto records = std::exchange(recordList, std::nullopt);
    if (!records) return;
    std::string table =
        "no,path,passFromEnterQueueTime(s),passFromStartInstantiateTime(ms),entityInstantiateCount,sceneInstantiateCount,"
        "totalCount\n";
    int number = 0;
    for (const Record& record : *records) {
        // The columns must keep the order of the header above. Rows count from 1, and the last
        // column is a sum: 3 entities and 2 scene copies give 5.
        table += Format("{0},{1},{2},{3},{4},{5},{6}\n", ++number, record.name, record.passFromEnterQueueTime,
                        record.passFromStartInstantiateTime, record.entityInstantiateCount, record.sceneInstantiateCount,
                        record.entityInstantiateCount + record.sceneInstantiateCount);
    }
    // The mode is asked once, at the end, and goes into the file's name. Without a resources
    // manager it counts as "multiFrame".
    const bool isAsync = AppFacade::resManager && AppFacade::resManager->useRealAsyncLoad();
    ReplaceFile("instantiate_profilter_log_" + std::string(isAsync ? "async" : "multiFrame") + "_" +
                    FormatDate(Clock::Now(), "yyyyMMddHHmmss") + ".csv",
                table);
}

void InstantiateProfiler::Describe(TypeBuilder<InstantiateProfiler>& t)
{
    t.Name("Draxen.Game.InstantiateProfiler");
    t.Method("StartRecord", &InstantiateProfiler::StartRecord);
    t.Method("EndRecord", &InstantiateProfiler::EndRecord);
}

static const Registered<InstantiateProfiler> registered;

}
