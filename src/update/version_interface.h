#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Update
{

/// What scripts may know and do about versions and packages.
class VersionInterface
{
public:
    enum class VersionType : int {
        AppVersion,
        ResBaseVersion,
        ResVersion,
        MiscVersion,
        RemoteVersion,
        RemoteNextVersion,
        LocalVersion,
        ReleaseTestEnabled = 100
    };

    static std::string GetVersion(VersionType type);  // "0.0.0" for one that isn't known
    static std::string GetBranchName();
    static void EnableBackgroundDownload(bool enable);  // only the platform's downloader can

    static void Describe(TypeBuilder<VersionInterface>& t);
};

}
