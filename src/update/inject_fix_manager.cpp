#include "update/inject_fix_manager.h"

#include "core/code_patches.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "update/config/version_manager.h"

namespace Draxen::Update
{

using DZ::Utils::GameLog;
using Utility::FileUtil;
using Utility::PUtil;

void InjectFixManager::LoadBytesPatch()
{
    const std::string folder = PUtil::persistentDataPath() + "/patch_res/AssetsExtra/InjectFix/";
    const auto text = PUtil::CheckFileExists(folder + "version.txt") ? FileUtil::ReadText(folder + "version.txt") : std::nullopt;
    if (!text) {
        GameLog::Debug("InjectFixManager.GetBytesPatchVersion No Bytes Patch Version");
        return;
    }

    // "branch|version|build", then a file name in each line.
    const std::vector<std::string> lines = Split(*text, '\n');
    const std::vector<std::string> head = Split(Trim(lines[0]), '|');
    if (head.size() < 3) {
        GameLog::Error("InjectFixManager.GetBytesPatchVersion Invalid Bytes Patch Version {0}", lines[0]);
        return;
    }
    const VersionManager& versions = VersionManager::Instance();
    const std::string localBranch = versions.LocalBranchName.value_or("");
    if (head[0] != localBranch) {
        GameLog::Error("InjectFixManager.GetBytesPatchVersion branch name mismatch {0} != {1}", head[0], localBranch);
        return;
    }
    const auto version = Version::Create(head[1]);
    if (!version || (versions.AppVersion && version->Compare(*versions.AppVersion) <= 0)) return;

    for (size_t i = 1; i < lines.size(); ++i) {
        const std::string_view name = Trim(lines[i]);
        if (name.empty()) continue;
        const std::string path = folder + std::string(name);
        if (const auto patch = PUtil::CheckFileExists(path) ? FileUtil::ReadFile(path) : std::nullopt) {
            GameLog::Debug("InjectFixManager.LoadBytesPatchInternal load bytes patch {0}", path);
            Guarded("InjectFixManager.LoadBytesPatchInternal ", [&] { CodePatches::Load(*patch); });
        } else {
            GameLog::Error("InjectFixManager.LoadBytesPatchInternal bytes patch not exists {0}", path);
        }
    }
}

}
