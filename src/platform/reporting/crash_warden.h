#pragma once

#include "core/names.h"

#include <optional>
#include <string_view>

namespace KrHubSdk
{

/// The crash reporter of the phone. It does nothing when the saved configuration switches it off.
class CrashWarden
{
public:
    static void Start();
    static void SetProjectInfo(std::string_view projectID, std::string_view appKey);
    static void SetVersion(std::string_view engineVersion, std::string_view resVersion);  // and `StartCore`
    static void StartCore();                                                              // begins to watch
    static void SetBranch(std::string_view branchName);
    static void SetUserInfo(std::string_view serverName, std::string_view uid, std::string_view username);
    static void PostScriptDump(std::string_view identify, std::string_view content);
    static void PostMessage(std::string_view title, std::string_view msg);
    static void PostFileDump(std::string_view title, std::optional<std::string_view> associatedFilePath1,
                             std::optional<std::string_view> associatedFilePath2);

    // Only desktop reporters post the user apart from a report.
    static void PostUserInfo(std::string_view, std::string_view, std::string_view) {}
    static void PostUserInfo(std::string_view, std::string_view, std::string_view, std::string_view) {}
};

/// Its sibling that reports a game that hangs.
class LagWarden
{
public:
    static void StartLagWarden();
    static void StopLagWarden();

private:
    static inline bool active = false;
};

}
