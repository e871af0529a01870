#pragma once

#include "core/names.h"
#include "host/scene/routine.h"
#include "tools/tool_settings.h"

#include <optional>
#include <string>

namespace Draxen::Utility
{

/// The account at the developers' file hub.
struct FileHubConfig {
    std::string user{std::string_view(ToolSettings::FILE_HUB_USER)};
    std::string token_v2;
    int expireTime = 0;                                                      // of the token, in seconds since 1970
    std::string authkey{std::string_view(ToolSettings::FILE_HUB_AUTH_KEY)};  // never saved
    std::string project = "qz31";
    std::string location = "hz";

    FileHubConfig DeepClone() const { return {user, token_v2, expireTime, authkey, project}; }  // at the default location
};

/// Shares a screenshot with colleagues: uploads it to the file hub and sends them its link. The uploads block the game.
class FileHubUtil
{
public:
    static constexpr char CONFIG_PATH[] = "fileHubConfig.json";  // in the working directory

    static bool ScreenShotAndSendChirpa(std::string receivers);  // ids joined by "|"; false in a build without a file hub
    static Routine ScreenShotAndSendChirpaCorotine(std::string receivers);

    static FileHubConfig& Config();
    static void SaveConfig(const FileHubConfig& config);
    static bool CheckExpireTime();                         // the token is still valid
    static std::optional<std::string> GetAuthTokenSync();  // the reply; none after a failure, which is logged
    /// The reply, which is empty when the upload fails. None when there is no token for it.
    static std::optional<std::string> UploadFileSync(std::string_view remotePath, const std::string& localPath);
    static std::string GetFullSavedPath(std::string_view resName);
    static void SendChirpaMsg(std::string_view receiver, std::string_view msg);

    static void Describe(TypeBuilder<FileHubUtil>& t);
};

}
