#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "core/device/native_interface.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/assets/installation.h"
#include "host/device/whole_file.h"
#include "host/kits/native_libraries.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"
#include "update/launcher/update_complete.h"

namespace Draxen::Update
{

using Utility::FileUtil;
using Utility::NativeInterface;
using Utility::PUtil;

namespace
{

constexpr char PatchInfoName[] = "/version.bin", BinaryFormatName[] = "binary_format_version.txt";

constexpr char PATCH_UTIL_DLL[] = "patchutil";
constexpr NativeFunction<void(DzUtil::ProgressCallBack)> ApplyPatchRegisterCallBack{PATCH_UTIL_DLL, "ApplyPatchRegisterCallBack"};
constexpr NativeFunction<int(const char*, const char*, const char*)> ProcessPatch{PATCH_UTIL_DLL, "ProcessPatch"};
constexpr NativeFunction<int(const char*, const char*, const char*, const char*)> ProcessPatchEx{PATCH_UTIL_DLL,
                                                                                                 "ProcessPatchEx"};

std::string PatchFolder()
{
    return UpdateConfig::SandboxPath(DzManager::LOCAL_BIN_PATCH_DIR);
}

std::string PatchInfo(std::string_view version)
{
    const VersionManager& versions = VersionManager::Instance();
    return Format("{0}|{1}|{2}", versions.AppBranchName, version, versions.AppBuildNumber);
}

void WriteRecord(const std::string& path, std::string_view text)
{
    FileUtil::CreateParentDirectory(path);
    ReplaceFileDurably(path, text);
}

}

void DzUtil::DeleteBinaryPatch()
{
    PUtil::DeleteFile(PatchFolder() + PatchInfoName);  // first: without it the engine leaves a half-deleted patch alone
    DZ::Utils::Utils::DeletePathEx(PatchFolder());
}

void DzUtil::ClearBinaryPatch()
{
    DeleteBinaryPatch();
    ClearAndroidPatchInfo();
}

void DzUtil::UpdateAndroidPatchInfo(bool clear)
{
    const std::string text =
        PatchInfo(clear ? std::string(Version::INVALID_VERSION) : TextOf(VersionManager::Instance().AppVersion));
    const std::string path = PatchFolder() + PatchInfoName;
    WriteRecord(path, text);
    GameLog::Debug("UpdateAndroidPatchInfo {0} -> {1}", text, path);
}

bool DzUtil::IsAndroidPatchInfoValid()
{
    const std::string path = Installation::patchFolder() + PatchInfoName;
    const std::optional<std::string> text = FileUtil::ReadText(path);
    if (!text || text->empty()) {
        GameLog::Debug("IsAndroidPatchInfoValid internal patch info {0} {1}", text ? "invalid content" : "not exists", path);
        return false;
    }
    const std::string_view current = Trim(std::string_view(*text).substr(0, text->find_first_of("\r\n")));
    const std::string target = PatchInfo(TextOf(VersionManager::Instance().AppVersion));
    const bool isValid = NoCase::Equal(current, target);
    GameLog::Debug("IsAndroidPatchInfoValid valid {0} current {1} target {2}", isValid, current, target);
    return isValid;
}

bool DzUtil::IsBinaryPatchCleared()
{
    return FileUtil::ReadText(PatchFolder() + PatchInfoName) == PatchInfo(Version::INVALID_VERSION);
}

bool DzUtil::CopyIL2CPPManaged()
{
    return NativeInterface::CopyFile("bin/Data/Managed", PatchFolder() + "/il2cpp/Managed") ==
           NativeInterface::FileCopyErrorCode::Success;
}

Routine DzUtil::QuitWithoutManagedData()
{
    co_await InitScene::MessageBoxProxy::Instance().AskToGoOn("", Language::ANDROID_COPY_MANAGED_ERROR, Language::BTN_OK);
    PUtil::QuitGame();
}

void DzUtil::ClearAndroidIl2cppLoadSession()
{
    PUtil::DeleteFile(UpdateConfig::SandboxPath("il2cpp.load"));
}

std::string DzUtil::ReadAndroidBinaryFormatVersion()
{
    return std::string(Trim(FileUtil::ReadText(GetLoosePatchPath(BinaryFormatName)).value_or("")));
}

void DzUtil::WriteAndroidBinaryFormatVersion(std::string_view version)
{
    WriteRecord(GetLoosePatchPath(BinaryFormatName), version);
}

Routine DzUtil::CheckAndroidBinaryUpdate()
{
    const auto answer = InitScene::UpdateComplete::Instance().Show();
    co_await AppFacade::asyncManager->StartRequest(answer);
    if (answer->isRightButtonClicked) PUtil::RebootGame(1000);
    co_await NextFrame{};
}

void DzUtil::RegisterProgressCallBack(ProgressCallBack callback)
{
    ApplyPatchRegisterCallBack(callback);
}

int DzUtil::ApplyPatch(const std::string& dzDir, const std::string& patchFilePath, const std::string& version)
{
    return ProcessPatch(dzDir.c_str(), patchFilePath.c_str(), version.c_str());
}

int DzUtil::ApplyPatchEx(const std::string& dzDir, const std::string& patchFilePath, const std::string& version,
                         const std::string& targetDzPrefix)
{
    return ProcessPatchEx(dzDir.c_str(), patchFilePath.c_str(), version.c_str(), targetDzPrefix.c_str());
}

}
