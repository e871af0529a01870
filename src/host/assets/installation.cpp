/*
 * Copies an application into the streaming assets folder and takes over the patch version that an
 * update left. Installing claims the data folder first, so a second game fails before files are
 * touched.
 */
#include "host/assets/installation.h"

#include "host/device/host_paths.h"
#include "host/scene/application.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <filesystem>
#include <stdexcept>

namespace host
{

namespace fs = std::filesystem;

static void TakePatch()
{
    const fs::path left = HostPaths::persistentDataPath() + "/bin_patch/version.bin";
    const fs::path used = Installation::patchFolder() + "/version.bin";
    // Goes first, so a start without a left patch has none in use, and the copy below finds no
    // file in its way.
    fs::remove(used);
    if (!fs::exists(left)) return;
    fs::create_directories(used.parent_path());
    fs::copy_file(left, used);
}

/// For as long as this process lives: two games would replace each other's files.
static void ClaimFolder()
{
    static int claimed = -1;
    // A second descriptor would conflict with the lock of the first even within one process, so
    // installing again has to let go first.
    if (claimed >= 0) close(claimed);
    claimed = open(HostPaths::dataPath().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (claimed >= 0 && flock(claimed, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error("another game runs in " + HostPaths::dataPath());
}

static const int listener = Application::beforeFirstScene.Add(&TakePatch);

void Installation::Install(const std::string& application)
{
    ClaimFolder();
    const fs::path assets = HostPaths::streamingAssetsPath();
    fs::remove_all(assets);
    fs::copy(application, assets, fs::copy_options::recursive);
    fs::create_directories(assets / "bin/Data/Managed");  // the engine's part of every application, which updates copy
}

std::string Installation::patchFolder()
{
    return HostPaths::dataPath() + "/patch";
}

}
