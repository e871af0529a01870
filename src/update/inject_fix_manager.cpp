/*
 * Reads the list of code patches that lies among the loose patch files and loads the patches it
 * names. `LoadBytesPatch` leads: `GetBytesPatchVersion` parses the list and refuses one of another
 * branch, then the versions are compared, and `LoadBytesPatchInternal` takes the names in the
 * order of the list. A missing list or a version that can't be parsed ends it without loading a
 * patch.
 */
#include "update/inject_fix_manager.h"

#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "update/code_patches.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using DZ::Utils::GameLog;
using Utility::FileUtil;

static constexpr char BYTES_PATCH_FOLDER[] = "InjectFix", BYTES_PATCH_VERSION_FILE_NAME[] = "version.txt";

static std::string PatchPath(std::string_view name)
{
    return DzUtil::GetLoosePatchPath(Format("AssetsExtra/{0}/{1}", BYTES_PATCH_FOLDER, name));
}

void InjectFixManager::LoadBytesPatch(bool useBinaryVersion)
{
    const std::optional<PatchList> list = GetBytesPatchVersion(PatchPath(BYTES_PATCH_VERSION_FILE_NAME));
    const std::optional<Version> version = list ? Version::Create(list->version) : std::nullopt;
    if (!version) return;
    const VersionManager& versions = VersionManager::Instance();
    const Version installed =
        Version::OrInvalid(useBinaryVersion ? versions.GetLocalBinaryVersion() : TextOf(versions.AppVersion));
    // An equal version loads nothing: with 2.1.0 installed, a list for 2.1.0 is passed over and
    // one for 2.1.1 is taken.
    if (version->Compare(installed) > 0) LoadBytesPatchInternal(list->patchs);
}

std::optional<InjectFixManager::PatchList> InjectFixManager::GetBytesPatchVersion(const std::string& versionFilePath)
{
    const std::optional<std::string> text = FileUtil::ReadText(versionFilePath);
    if (!text || text->empty()) {
        GameLog::Debug("InjectFixManager.GetBytesPatchVersion {0}", text ? "No Invalid Bytes Patch" : "No Bytes Patch Version");
        return std::nullopt;
    }
    const std::vector<std::string> lines = Split(*text, '\n');
    const std::vector<std::string> head = Split(Trim(lines[0]), '|');
    if (head.size() < 3) {
        GameLog::Error("InjectFixManager.GetBytesPatchVersion Invalid Bytes Patch Version {0}", lines[0]);
        return std::nullopt;
    }
    // A first line `main|2.1.1|77` fills branch, version and build number; fields after the third
    // are ignored.
    PatchList list{head[0], head[1], head[2]};
    const std::string localBranch = VersionManager::Instance().LocalBranchName.value_or("");
    if (list.branch_name != localBranch) {
        GameLog::Error("InjectFixManager.GetBytesPatchVersion branch name mismatch {0} != {1}", list.branch_name, localBranch);
        return std::nullopt;
    }
    // Starts after the head line and drops blank lines, so a newline at the end adds no empty
    // name.
    for (size_t i = 1; i < lines.size(); ++i) {
        if (const std::string_view name = Trim(lines[i]); !name.empty()) list.patchs.emplace_back(name);
    }
    return list;
}

void InjectFixManager::LoadBytesPatchInternal(const std::vector<std::string>& patchs)
{
    for (const std::string& name : patchs) {
        const std::string path = PatchPath(name);
        // The name is checked before the file is read; a refused name and an absent file share the
        // error branch, and the loop goes on.
        if (const auto patch = DzUtil::IsPathBelowFolder(name) ? FileUtil::ReadFile(path) : std::nullopt) {
            GameLog::Debug("InjectFixManager.LoadBytesPatchInternal load bytes patch {0}", path);
            Guarded("InjectFixManager.LoadBytesPatchInternal ", [&] { CodePatches::Load(*patch); });
        } else {
            GameLog::Error("InjectFixManager.LoadBytesPatchInternal bytes patch not exists {0}", path);
        }
    }
}

}
