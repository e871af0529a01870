#pragma once

#include "core/singleton.h"
#include "host/scene/routine.h"
#include "update/version.h"

#include <map>
#include <set>

namespace Draxen::Update
{

/// Which versions are installed: of the application, of the local resources and of each resource type.
class VersionManager : public Utility::TSingleton<VersionManager>
{
public:
    std::optional<Version> AppVersion;
    std::string AppBranchName, AppBuildNumber;
    std::optional<Version> LocalVersion;
    std::optional<std::string> LocalBranchName;

    /// From the files that came with the application.
    Routine LoadAppVersionInfo();

    bool IsReviewMode() const { return false; }  // TODO(update): compare with the remote review version
    std::optional<Version> GetResVersion(std::string_view resType) const;
    const std::map<std::string, Version, std::less<>>& ResVersions() const { return resVersions; }
    const std::set<std::string, std::less<>>& GetBuiltinResTypes() const { return builtinResTypes; }
    bool IsBuiltinResType(std::string_view resType) const { return builtinResTypes.contains(resType); }

private:
    Routine LoadAppVersion();
    Routine LoadAppBuiltinResTypes();

    std::map<std::string, Version, std::less<>> resVersions;
    std::set<std::string, std::less<>> builtinResTypes{"base"};
};

}
