#include "host/device/log.h"

#include "host/object/event.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <atomic>
#include <mutex>
#include <thread>
#include <typeinfo>

namespace host
{

namespace
{

std::mutex outputLock;
Log::Output output = &Log::ToStderr;
std::atomic<Log::Trace> traces[5];
const std::thread::id mainThread = std::this_thread::get_id();

std::string Demangled(const char* symbol)
{
    int status = 0;
    char* text = abi::__cxa_demangle(symbol, nullptr, nullptr, &status);
    std::string name = status == 0 ? text : symbol;
    std::free(text);
    return name;
}

std::string StackText(Log::Trace trace)
{
    if (trace == Log::Trace::None) return {};

    void* frames[64];
    const int count = backtrace(frames, 64);
    std::string text;
    for (int i = 2; i < count; ++i) {  // without this function and `Write`
        Dl_info info{};
        if (!dladdr(frames[i], &info) || !info.dli_sname) continue;
        const std::string name = Demangled(info.dli_sname);
        const bool ofClient = name.find("::") != std::string::npos && !name.starts_with("host::") && !name.starts_with("std::");
        if (trace == Log::Trace::ClientFrames && !ofClient) continue;
        text += name;
        text += '\n';
    }
    return text;
}

}

void Log::Write(LogType type, std::string_view text, std::string_view tag)
{
    const std::string stack = StackText(traces[static_cast<size_t>(type)]);
    const Line line{type, text, tag, stack};
    {
        const std::lock_guard lock(outputLock);
        if (output) output(line);
    }
    static bool receiving = false;
    if (std::this_thread::get_id() != mainThread || receiving) return;
    struct Receiving {
        Receiving() { receiving = true; }
        ~Receiving() { receiving = false; }
    } now;
    received().Raise(text, stack, type);
}

Event<std::string_view, std::string_view, LogType>& Log::received()
{
    static auto& event = *new Event<std::string_view, std::string_view, LogType>;  // lines come until the very end
    return event;
}

void Log::Write(const std::exception& error, std::string_view tag)
{
    Write(LogType::Exception, TextOf(error), tag);
}

std::string Log::TextOf(const std::exception& error)
{
    return Demangled(typeid(error).name()) + ": " + error.what();
}

void Log::SetTrace(LogType type, Trace trace)
{
    traces[static_cast<size_t>(type)] = trace;
}

void Log::ToStderr(const Line& line)
{
    static constexpr const char* marks[] = {"error", "assertion", "warning", "message", "exception"};
    std::string text = marks[static_cast<size_t>(line.type)];
    text += ": ";
    if (!line.tag.empty()) text.append(line.tag).append(": ");
    text.append(line.text).append("\n").append(line.stack);
    std::fwrite(text.data(), 1, text.size(), stderr);
}

Log::Output Log::SetOutput(Output to)
{
    const std::lock_guard lock(outputLock);
    return std::exchange(output, to);
}

}
