/*
 * Syncs the storage that holds the folders, then swaps their names with a single rename call.
 */
#include "host/device/whole_folder.h"

#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <cstdio>
#include <system_error>

namespace host
{

bool ExchangeFolders(const std::string& one, const std::string& other)
{
    const int folder = open(one.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isExchanged =
        folder >= 0 && syncfs(folder) == 0 && renameat2(AT_FDCWD, one.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE) == 0;
    // Saved at once, because `close` may change `errno`. EINVAL and ENOSYS mean that the exchange
    // isn't supported, which is an answer and no error.
    const int error = errno;
    if (folder >= 0) close(folder);
    if (!isExchanged && error != EINVAL && error != ENOSYS) throw std::system_error(error, std::generic_category(), one);
    return isExchanged;
}

}
