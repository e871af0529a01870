/*
 * Sends the log to standard error and collects its faults until somebody asks for them. Watch
 * makes Hear the log's output; Hear counts each fault by its text, lets Show decide whether to
 * print it, and keeps it for Take, which empties the list. `lock` guards the list and the counts,
 * since any thread may log.
 */
#include "programs/client/faults.h"

#include "core/text.h"
#include "host/device/call_stack.h"
#include "script/binding/lua_binder.h"

#include <algorithm>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <utility>

using host::Log;

namespace Faults
{

static std::mutex lock;
static std::vector<Line> kept;
static bool isQuiet = false;
static std::thread::id mainThread;

static std::unordered_map<std::string, int> times;  // of each fault so far

/// The line of the script that led to what is logged now, or else the client's functions on the way there.
static std::string Origin()
{
    // Faults of other threads get no origin: script and call stack are looked at only on the
    // thread that called Watch.
    if (std::this_thread::get_id() != mainThread) return {};
    if (const std::string line = Draxen::LuaBinder::CallingLine(); !line.empty()) return "\tfrom " + line + "\n";

    constexpr std::string_view OnTheWay[] = {"GameLog", "LogDelegate", "ResourcesManager", "::Load::", "LuaState"};
    std::string functions;
    int count = 0;
    for (const std::string& name : host::CallStack()) {
        const auto isIn = [&](std::string_view part) { return name.find(part) != std::string::npos; };
        if (!name.starts_with("Draxen::") || std::ranges::any_of(OnTheWay, isIn)) continue;
        functions += (functions.empty() ? "\tfrom " : ", ") + name.substr(0, name.find('('));
        if (++count == 3) break;
    }
    return functions.empty() ? functions : functions + "\n";
}

/// What fails in every frame is shown in full once, and then counted.
static void Show(Log::Line fault, int time)
{
    std::string text, origin;
    if (time > 1) {
        // The 2nd to 9th time pass in silence. The 10th, 100th, 200th and so on print the count
        // with the first line of the text.
        if (time != 10 && time % 100 != 0) return;
        text = host::Format("{0} times by now: {1}", time, fault.text.substr(0, fault.text.find('\n')));
        fault.text = text;
    } else if (fault.type != host::LogType::Exception) {
        origin = Origin();
        fault.stack = origin;
    }
    Log::ToStderr(fault);
}

static void Hear(const Log::Line& line)
{
    const bool isFault = IsFault(line.type, line.text), isMissing = line.text.starts_with("RequestAsset error");
    if (!isFault && !isMissing) {
        if (!isQuiet) Log::ToStderr(line);
        return;
    }
    const std::lock_guard guard(lock);
    Show(line, ++times[std::string(line.text)]);
    // A failed asset request that is no fault by its type is shown even when quiet, but Take
    // doesn't return it.
    if (!isFault) return;
    kept.push_back({line.type, std::string(line.text)});
}

void Watch(bool showsOnlyFaults)
{
    isQuiet = showsOnlyFaults;
    mainThread = std::this_thread::get_id();
    Log::SetOutput(&Hear);
}

std::vector<Line> Take()
{
    const std::lock_guard guard(lock);
    return std::exchange(kept, {});
}

}
