#pragma once

#include "update/config/version_records.h"

#include <map>

namespace Draxen::Pack
{

/// One build of a game, read from its folder. That is an application as `assetpack` makes it, with the packages of all its
/// types, and may also hold "binary_files", the application's own files, and "dynamic", bundles to fetch during play.
class GameBuild
{
public:
    struct File {
        std::string resType, md5;
        std::string bytes;  // as they are downloaded
    };
    using Contents = std::map<std::string, std::string>;  // by path

    explicit GameBuild(std::string folder);  // throws when it is incomplete

    const std::string folder;
    Update::VersionInfo info;
    std::map<std::string, File> files;  // by their paths in the indexes
    std::vector<std::string> resTypes;

    std::string Read(const std::string& path) const;
    Contents ReadFolder(const std::string& name) const;
    std::vector<std::string> PartsOf(const std::string& resType) const;  // the paths of its package
    Contents BesidePackage(const std::string& resType) const;            // the type's two lists, and its loose files

private:
    void ReadType(const std::string& resType);
};

}
