#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

namespace host
{

template <class... A>
class Event;

/// The numbers are those that receivers of the log see.
enum class LogType : uint8_t { Error, Assertion, Warning, Message, Exception };

/// The log of the whole process. Lines go to the output from any thread, to the receivers from the main thread only.
class Log
{
public:
    enum class Trace : uint8_t { None, ClientFrames, Full };
    struct Line {
        LogType type;
        std::string_view text, tag, stack;
    };
    using Output = void (*)(const Line&);

    static inline std::atomic<bool> enabled = true;  // while false, nothing is written

    static void Write(LogType type, std::string_view text, std::string_view tag = {});
    static void Write(const std::exception& error, std::string_view tag = {});
    /// For lines that no receiver may miss: those of other threads are written at the next frame's start.
    static void WriteOnMainThread(LogType type, std::string text);
    static std::string TextOf(const std::exception& error);  // its type and message

    /// Raised with text, stack and type. A line that a receiver writes is not sent to receivers again.
    static Event<std::string_view, std::string_view, LogType>& received();

    /// Runs `step`. What it throws is logged, and the caller goes on.
    template <class F>
    static void Guard(F&& step)
    {
        try {
            step();
        } catch (const std::exception& error) {
            Write(error);
        }
    }

    /// Raises an event so that no listener's failure keeps the others from it.
    template <class... A, class... B>
    static void Raise(Event<A...>& event, B&&... args)
    {
        event.RaiseWith([&](const auto& listener) { Guard([&] { listener(args...); }); });
    }

    /// Which frames the lines of a type carry. None are captured from the start.
    static void SetTrace(LogType type, Trace trace);

    static void ToStderr(const Line& line);
    /// Called on the thread that writes, one line at a time; nullptr silences the log. Returns the output until now.
    static Output SetOutput(Output output);
};

}
