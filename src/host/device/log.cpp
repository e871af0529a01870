/*
 * Turns a message or an exception into a line with an optional call stack, hands it to one
 * exchangeable output and then to the receivers. The output is served on the writing thread, while
 * receivers hear a line only when the main thread writes it. Other threads can leave lines in a
 * queue, which a hook empties at the start of a frame through the same `Write`.
 */
#include "host/device/log.h"

#include "host/device/call_stack.h"
#include "host/device/traced_error.h"
#include "host/object/event.h"
#include "host/object/finally.h"
#include "host/scene/frame_loop.h"

#include <mutex>
#include <thread>
#include <typeinfo>
#include <vector>

namespace host
{

namespace
{

std::mutex outputLock;
Log::Output output = &Log::ToStderr;
std::atomic<Log::Trace> traces[5];
// Set during static initialisation, so the thread that does this counts as the main one.
const std::thread::id mainThread = std::this_thread::get_id();

std::mutex postedLock;
std::vector<std::pair<LogType, std::string>> posted;  // by other threads

void WritePosted()
{
    std::vector<std::pair<LogType, std::string>> lines;
    {
        // Only the swap is under the lock, so other threads can go on posting while receivers run;
        // what they add now waits for the next frame.
        const std::lock_guard lock(postedLock);
        lines.swap(posted);
    }
    for (const auto& [type, text] : lines) Log::Write(type, text);
}

const int logHook = FrameLoop::AddHook(FramePoint::FrameStart, -20, &WritePosted);

std::string StackText(Log::Trace trace)
{
    if (trace == Log::Trace::None) return {};

    std::string text;
    for (const std::string& name : CallStack(2)) {  // without this function and `Write`
        // `Game::Jump` counts as the client's; `host::Log::Write` and a plain `main` don't.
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
    if (!enabled) return;
    const std::string stack = StackText(traces[static_cast<size_t>(type)]);
    const Line line{type, text, tag, stack};
    {
        // Held through the call, so an output must not log: the mutex isn't recursive. In return,
        // no thread is still inside the old output once `SetOutput` has returned.
        const std::lock_guard lock(outputLock);
        if (output) output(line);
    }
    static bool receiving = false;
    // The thread is compared first, so `receiving` is touched by the main thread alone and needs
    // no lock.
    if (std::this_thread::get_id() != mainThread || receiving) return;
    receiving = true;
    const Finally ended([] { receiving = false; });
    received().RaiseWith([&](const auto& listener) {
        try {
            listener(text, stack, type);
        } catch (const std::exception& error) {  // not the logging code's fault
            const std::lock_guard lock(outputLock);
            if (output) output({LogType::Exception, error.what(), "log receiver", {}});
        }
    });
}

Event<std::string_view, std::string_view, LogType>& Log::received()
{
    static auto& event = *new Event<std::string_view, std::string_view, LogType>;  // lines come until the very end
    return event;
}

void Log::WriteOnMainThread(LogType type, std::string text)
{
    // On the main thread the line is written at once and can overtake those still queued.
    if (std::this_thread::get_id() == mainThread) return Write(type, text);
    const std::lock_guard lock(postedLock);
    posted.emplace_back(type, std::move(text));
}

void Log::Write(const std::exception& error, std::string_view tag)
{
    Write(LogType::Exception, TextOf(error), tag);
}

std::string Log::TextOf(const std::exception& error)
{
    std::string text = ReadableName(typeid(error).name()) + ": " + error.what();
    if (const auto* traced = dynamic_cast<const TracedError*>(&error); traced && !traced->traceback.empty())
        text.append("\n").append(traced->traceback);
    return text;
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
