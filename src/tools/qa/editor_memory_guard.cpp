/*
 * Watches memory growth during a long tool run and logs the figures. The ceiling is fixed once, at
 * construction, as the memory then in use plus the permitted growth. Each Check either passes
 * quietly or restarts the count and reports, and Dispose reports once more at the end.
 */
#include "tools/qa/editor_memory_guard.h"

#include "core/names.h"
#include "host/device/log.h"
#include "host/device/system_info.h"
#include "host/scene/time.h"
#include "tools/general_date.h"

namespace Draxen
{

EditorMemoryGuard::EditorMemoryGuard(int callInterval, int64_t memoryThreshold)
    : CallInterval(callInterval), MemoryThreshold(memoryThreshold), maxMemory(memoryThreshold + SystemInfo::usedMemory())
{
    Log::Write(LogType::Message,
               Format("EditorMemoryGuard start callInterval {0} memoryThreshold {1} maxMemory {2} at {3}", callInterval,
                      FormatByte(memoryThreshold), FormatByte(maxMemory), GeneralDate(Clock::Now())));
}

void EditorMemoryGuard::Check()
{
    // With an interval of 3, calls one and two pass quietly and the third reports; at or above the
    // ceiling every call does.
    if (++callCounter < CallInterval && SystemInfo::usedMemory() < maxMemory) return;
    callCounter = 0;
    UnloadUsed();
}

void EditorMemoryGuard::Dispose()
{
    UnloadUsed();
    Log::Write(LogType::Message,
               Format("EditorMemoryGuard stop {0} at {1}", SystemInfo::usedMemory(), GeneralDate(Clock::Now())));
}

void EditorMemoryGuard::UnloadUsed()
{
    Log::Write(LogType::Message, "UnloadUsed before " + Dump());
    Log::Write(LogType::Message, "UnloadUsed after " + Dump());
}

std::string EditorMemoryGuard::Dump()
{
    const int64_t used = SystemInfo::usedMemory(), reserved = SystemInfo::reservedMemory();
    return Format("Total alloc {0} reserved {1} unused {2}", FormatByte(used), FormatByte(reserved), FormatByte(reserved - used));
}

std::string EditorMemoryGuard::FormatByte(int64_t bytes)
{
    // 1536 bytes give 1.5 KB and 1572864 give 1.50 MB; the cast to float keeps the fraction that
    // an integer division would drop.
    if (bytes < KILO_BYTES) return Format("{0} B", bytes);
    if (bytes < MEGA_BYTES) return Format("{0} KB", static_cast<float>(bytes) / KILO_BYTES);
    return Format("{0:F2} MB", static_cast<float>(bytes) / MEGA_BYTES);
}

}
