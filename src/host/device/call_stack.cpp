/*
 * Walks the stack with `backtrace` and keeps, as readable names, the frames for which `dladdr`
 * finds a symbol.
 */
#include "host/device/call_stack.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

namespace host
{

std::vector<std::string> CallStack(int skip)
{
    void* frames[64];
    const int count = backtrace(frames, 64);
    std::vector<std::string> names;
    // Frame 0 is this function itself, so a skip of 0 starts at 1.
    for (int i = skip + 1; i < count; ++i) {
        Dl_info info{};
        if (dladdr(frames[i], &info) && info.dli_sname) names.push_back(ReadableName(info.dli_sname));
    }
    return names;
}

std::string ReadableName(const char* symbol)
{
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(symbol, nullptr, nullptr, &status), std::free);
    return status == 0 ? text.get() : symbol;
}

}
