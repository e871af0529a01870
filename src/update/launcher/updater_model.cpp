/*
 * Turns what the update reports into log lines and into the text that the launcher shows. A stage
 * is looked up in a table and replaces the message line. Notes and errors are added to a builder
 * whose whole content is copied to the shown text, so they pile up until ClearMessage empties the
 * builder. The versions named in a note are read from VersionManager at the moment the note is
 * pushed.
 */
#include "update/launcher/updater_model.h"

#include "core/game_log.h"
#include "update/config/version_manager.h"
#include "update/dz_types.h"
#include "update/language.h"

namespace Draxen::InitScene
{

using Update::Version;

namespace
{

// ProcessNextPatch has no entry, so for it ChangeStage leaves the text of the stage before in
// place.
constexpr std::pair<UpdaterStage, LanguageText> StageTexts[] = {
    {UpdaterStage::UpdaterInitializing, Language::STAGE_INITIALIZING},
    {UpdaterStage::OverwriteInstall, Language::STAGE_OVERWRITE_INSTALL},
    {UpdaterStage::ResUpdating, Language::STAGE_RES_UPDATING},
    {UpdaterStage::Finished, Language::STAGE_FINISHED},
    {UpdaterStage::AbortByPackageUpdate, Language::STAGE_ABORTBYPACKAGEUPDATE},
    {UpdaterStage::LocalOptimizing, Language::STAGE_LOCAL_OPTIMIZING},
    {UpdaterStage::WaitDownload, Language::STAGE_WAIT_DOWNLOAD},
    {UpdaterStage::ProcessResPackUninstall, Language::STAGE_RES_PACK_UNINSTALL},
    {UpdaterStage::ProcessResPackUninstallFromRepair, Language::STAGE_RES_PACK_UNINSTALL_FROM_REPAIR},
    {UpdaterStage::ProcessRepairClient, Language::STAGE_REPAIR_CLIENT},
    {UpdaterStage::ProcessPreDownloadRes, Language::STAGE_PRE_DOWNLOAD_RES},
    {UpdaterStage::DownloadingBaseRes, Language::STAGE_DOWNLOAD_BASE_RES},
    {UpdaterStage::DownloadingLanguageRes, Language::STAGE_DOWNLOAD_LANGUAGE_RES},
    {UpdaterStage::WarmupShaders, Language::STAGE_WARMUP_SHADERS},
    {UpdaterStage::EnterGame, Language::STAGE_ENTER_GAME},
    {UpdaterStage::DebugWait, Language::STAGE_WAIT_DEBUG},
};

// The enum's value is the index, so the names must keep the order of UpdaterErrorType:
// FileException is 1 and gives the second name. A new error type needs a name here too, or the
// read runs past the array.
const char* NameOf(UpdaterErrorType errorType)
{
    constexpr const char* Names[] = {"WebRequestError", "FileException", "ParseException", "VerifyFault"};
    return Names[static_cast<size_t>(errorType)];
}

// An absent version is worded as MIN_VERSION, so a note can be built before the remote or base
// version is known.
std::string TextOrLeast(const std::optional<Version>& version)
{
    return version ? version->ToString() : std::string(Version::MIN_VERSION);
}

std::string NoteFor(UpdaterMessage message, std::string_view obj)
{
    const Update::VersionManager& versions = Update::VersionManager::Instance();
    const std::string remote = TextOrLeast(versions.GetRemoteVersionItem());
    const std::optional<Version> base = versions.GetResVersion(Update::ResType::BASE_RES);
    const Version app = versions.AppVersion.value_or(Version());
    switch (message) {
        case UpdaterMessage::NewPkgVersion:
            // Names the higher of the base resources' version and the application's. Without a
            // base it is the application's.
            return Format(Language::MSG_NEW_PKG_VER, remote, (base && base->Compare(app) > 0 ? *base : app).ToString());
        case UpdaterMessage::NewResVersion:
            return Format(Language::MSG_NEW_RES_VER, remote, TextOrLeast(base), versions.GetLocalBinaryVersion());
        case UpdaterMessage::StartDownload: return Format(Language::MSG_START_DOWNLOAD, obj);
        case UpdaterMessage::StartPatch: return Format(Language::MSG_START_PATCH, obj);
        case UpdaterMessage::VerifyFault: return Format(Language::MSG_VERIFY_FAULT, obj);
        // OpenDownloadPanel and CurrentPkgVersion end here and add nothing to the notes.
        default: return "";
    }
}

}

void UpdaterModel::ReportError(UpdaterErrorType errorType, std::string_view file, std::string_view error)
{
    GameLog::Error("{0}: {1}\n{2}", NameOf(errorType), file, error);
}

void UpdaterUIModel::PushMessage(UpdaterMessage message, std::string_view obj)
{
    // The += yields the builder itself, so the shown text becomes the notes since the last clear
    // and not just this one.
    _importentMessage = _importentMessageBuilder += NoteFor(message, obj);
}

void UpdaterUIModel::ReportError(UpdaterErrorType errorType, std::string_view file, std::string_view error)
{
    UpdaterModel::ReportError(errorType, file, error);
    _importentMessage = _importentMessageBuilder += Format("<color=red>{0}({1}):{2}</color>\n", NameOf(errorType), file, error);
}

void UpdaterUIModel::ChangeStage(UpdaterStage stage)
{
    for (const auto& [listed, text] : StageTexts) {
        if (listed == stage) _message = text;
    }
}

}
