/*
 * Settles which level of resources this device gets and where a loose asset file is read from. The
 * level is kept in the preferences, so the device is examined while none is stored. The path
 * search tries its roots in a fixed order and reports through LoadMethod how the path it found has
 * to be read.
 */
#include "app/app_facade.h"
#include "app/const/scripts.h"
#include "core/device/device_util.h"
#include "core/device/native_interface.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/device/host_paths.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

using Utility::PrefsKey;
using Utility::PrefsUtil;
using Utility::PUtil;

/// The first start chooses for all later ones.
void ResourcesManager::InitResConfigLevel()
{
    // A missing preference reads as 0, and the choice below is made when the value equals None.
    resConfigLevel = static_cast<ResConfigLevel>(PrefsUtil::GetInt(PrefsKey::RES_CONFIG_LEVEL_SETTING, 0));
    if (resConfigLevel != ResConfigLevel::None) return;

    // An emulator gets Normal whatever its graphics support, because the device check is then
    // skipped. Without a qualityManager the device counts as no emulator.
    const bool isEmulator = AppFacade::qualityManager && AppFacade::qualityManager->IsEmulator();
    const bool isWeak = !isEmulator && Utility::DeviceUtil::IsUnderOpenGLES3Min(2);
    resConfigLevel = isWeak ? ResConfigLevel::Low : ResConfigLevel::Normal;
    PrefsUtil::SetInt(PrefsKey::RES_CONFIG_LEVEL_SETTING, static_cast<int>(resConfigLevel));
}

/// Patches go before downloads, and these before what came with the application.
ResourcesManager::LoadMethod ResourcesManager::GetAssetsExtraFilePath(std::string_view relPath, std::string& loadPath)
{
    // Leading slashes go, so "/a/b" becomes "a/b". For an empty path or "//" the search gives
    // npos, which min turns into the size: substr then returns an empty string instead of
    // throwing.
    const std::string path(relPath.substr(std::min(relPath.find_first_not_of('/'), relPath.size())));
    loadPath = path;
    if (!HostPaths::StaysBelow(path)) return LoadMethod::None;

    for (const std::string& root :
         {Const::GameConst::AssetsExtraPatchRootDir() + "AssetsExtra/", PUtil::persistentDataPath() + "/res/"}) {
        loadPath = root + path;
        if (PUtil::CheckFileExists(loadPath)) return LoadMethod::File;
    }
    if (Utility::NativeInterface::IsStreamingAssetsExists(path)) {
        loadPath = PUtil::streamingAssetsPath() + "/" + path;
        return LoadMethod::WWW;
    }
    // On a miss loadPath still holds this last candidate, so callers must go by the returned
    // LoadMethod and not by the path.
    loadPath = PUtil::temporaryCachePath() + "/" + path;
    return PUtil::CheckFileExists(loadPath) ? LoadMethod::File : LoadMethod::None;
}

}
