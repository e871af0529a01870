/*
 * Connects the client with the native logic: finds entries by name, passes script bytes through
 * its steps and writes log lines. Both conversions share Transfer, which copies the input into a
 * buffer, runs the step and takes over its result.
 */
#include "script/logic/core_dll.h"

#include "host/logic/entries.h"

#include <stdexcept>

namespace Draxen::Core
{

void* FindNativeEntry(const char* name)
{
    if (void* const entry = host::FindEntry(name)) return entry;
    throw std::runtime_error(std::string(CoreDll::CLIENT_WORLD) + " has no entry " + name);
}

void* CoreDll::GetBuffer(bool& useCommon, int32_t size)
{
    // Small inputs share one buffer, made on first use and kept. Its bytes last only until the
    // next taker.
    useCommon = size <= CommonBufferSize;
    if (!useCommon) return ::operator new(size);
    if (!commonBuffer) commonBuffer = ::operator new(CommonBufferSize);
    return commonBuffer;
}

void CoreDll::ReturnBuffer(void* buffer, bool useCommon)
{
    if (!useCommon) ::operator delete(buffer);
}

std::optional<std::string> CoreDll::DeserializeLua(std::string_view data, std::string_view key, std::string_view iv)
{
    return Transfer(decryptAndDecompress, data, key, iv);
}

std::optional<std::string> CoreDll::SerializeLua(std::string_view data, std::string_view key, std::string_view iv)
{
    return Transfer(compressAndEncrypt, data, key, iv);
}

std::optional<std::string> CoreDll::Transfer(ScriptBytes& step, std::string_view data, std::string_view key, std::string_view iv)
{
    const int32_t length = static_cast<int32_t>(data.size());
    bool useCommon = false;
    void* const buffer = GetBuffer(useCommon, length);
    data.copy(static_cast<char*>(buffer), data.size());
    int32_t outLen = 0;
    void* const result = step(outLen, buffer, length, key, iv);
    ReturnBuffer(buffer, useCommon);
    // No result is a failure, which differs from an empty string.
    if (!result) return {};

    std::string bytes(static_cast<const char*>(result), std::max(outLen, 0));
    // Only after the copy above, which reads from this memory.
    freeCEBuffer(result);
    return bytes;
}

void CoreDll::Log(CLogType eLevel, std::initializer_list<host::TextValue> objs)
{
    std::string line;
    for (const host::TextValue& item : objs) {
        // Compares addresses, so the tab comes before each item but the first.
        if (&item != objs.begin()) line += '\t';
        item.AppendTo(line);
    }
    LogEx(eLevel, line);
}

}
