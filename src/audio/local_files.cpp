/*
 * Takes file names from URLs, builds paths that stay below a folder, and reads a file's times.
 */
#include "audio/local_files.h"

#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/scene/time.h"

#include <sys/stat.h>
#include <system_error>

namespace Draxen::Audio
{

std::string_view LastSegment(std::string_view url)
{
    // Without a slash `rfind` gives `npos`, and adding 1 wraps it to 0.
    return url.substr(url.rfind('/') + 1);
}

std::optional<std::string> FileBelow(std::string_view folder, std::string_view name)
{
    const std::string_view file = LastSegment(name);
    // "a/b/" is refused: its last segment is empty.
    if (file.empty() || file == "." || file == ".." || !HostPaths::StaysBelow(name)) return std::nullopt;
    return Format(folder.empty() || folder.ends_with('/') ? "{0}{1}" : "{0}/{1}", folder, name);
}

FileTimes TimesOf(const std::string& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0) throw std::system_error(errno, std::generic_category(), path);
    // A tick is 100 ns: 1500 ns give 15.
    const auto ticks = [](timespec time) { return Clock::UnixEpoch + time.tv_sec * Clock::TicksPerSecond + time.tv_nsec / 100; };
    return {ticks(status.st_mtim), ticks(status.st_atim)};
}

}
