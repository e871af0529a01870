#include "host/assets/installation.h"

#include "host/device/host_paths.h"

#include <filesystem>

namespace host
{

void Installation::Install(const std::string& application)
{
    using enum std::filesystem::copy_options;
    std::filesystem::copy(application, HostPaths::streamingAssetsPath(), recursive | overwrite_existing);
}

}
