#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Folders of sources that are packed as one. Where two have the same file, the earlier folder's counts.
class SourceFolders
{
public:
    SourceFolders(const std::string& folder) : folders{folder} {}
    SourceFolders(const std::vector<std::string>& folders) : folders(folders.begin(), folders.end()) {}

    /// The folders of that name in them. None may be there.
    SourceFolders Below(const std::string& name) const;

    /// Every file but the hidden ones, by its path from its folder on.
    std::map<std::string, std::filesystem::path> Files() const;

    std::vector<std::filesystem::path> folders;
};

}
