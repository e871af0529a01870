/*
 * Removes the old file and creates a new one with owner-only rights before any byte goes in.
 */
#include "host/device/private_file.h"

#include "host/device/whole_file.h"

#include <fcntl.h>
#include <unistd.h>
#include <system_error>

namespace host
{

void WritePrivateFile(const std::string& path, std::string_view bytes)
{
    unlink(path.c_str());
    // The mode counts only for a new file, so `O_EXCL` refuses one that exists.
    const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (descriptor < 0) throw std::system_error(errno, std::generic_category(), path);
    close(descriptor);
    if (WriteInto(path, 0, bytes) != bytes.size()) throw std::system_error(std::make_error_code(std::errc::io_error), path);
}

}
