#include "host/assets/installation.h"

#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

#include <filesystem>

namespace host
{

void Installation::Install(const std::string& folder)
{
    namespace fs = std::filesystem;
    const std::string& assets = HostPaths::streamingAssetsPath();
    fs::copy(folder + "/app", assets, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    ReplaceFile(assets + "/res_base_0.dz", "KWDIR" + fs::absolute(folder).string());
}

}
