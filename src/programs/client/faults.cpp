#include "programs/client/faults.h"

#include <mutex>
#include <utility>

using host::Log;

namespace Faults
{

static std::mutex lock;
static std::vector<Line> kept;
static bool isQuiet = false;

static void Hear(const Log::Line& line)
{
    const bool isFault = IsFault(line.type, line.text);
    if (isFault || !isQuiet) Log::ToStderr(line);
    if (!isFault) return;
    const std::lock_guard guard(lock);
    kept.push_back({line.type, std::string(line.text)});
}

void Watch(bool showsOnlyFaults)
{
    isQuiet = showsOnlyFaults;
    Log::SetOutput(&Hear);
}

std::vector<Line> Take()
{
    const std::lock_guard guard(lock);
    return std::exchange(kept, {});
}

}
