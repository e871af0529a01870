#pragma once

#include <cstdint>
#include <string>

namespace Draxen
{

/// For the long loops of tools: logs the memory figures every so many steps, and at each step once memory has grown too much.
class EditorMemoryGuard
{
public:
    static constexpr int64_t KILO_BYTES = 1024, MEGA_BYTES = 1048576, GIGA_BYTES = 1073741824;

    int CallInterval;
    int64_t MemoryThreshold;  // bytes of growth; only the first value counts

    EditorMemoryGuard(int callInterval, int64_t memoryThreshold);
    void Check();  // once for each step
    void Dispose();

    static void UnloadUsed();  // frees nothing itself
    static std::string Dump();
    static std::string FormatByte(int64_t bytes);

private:
    int callCounter = 0;
    const int64_t maxMemory;
};

}
