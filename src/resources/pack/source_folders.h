#pragma once

#include "host/object/no_case.h"

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Draxen::Pack
{

/// Capital letters make no difference to the paths of sources.
struct PathOrder {
    bool operator()(const std::string& a, const std::string& b) const { return host::NoCase::Lower(a) < host::NoCase::Lower(b); }
};

/// Folders of sources that are packed as one. Where two have the same file, the earlier folder's counts.
class SourceFolders
{
public:
    SourceFolders(const std::string& folder) : folders{folder} {}
    SourceFolders(const std::vector<std::string>& folders) : folders(folders.begin(), folders.end()) {}

    /// The folders of that name in them. None may be there.
    SourceFolders Below(const std::string& name) const;

    /// Every file but the hidden ones, by its path from its folder on, spelled as in the last folder that has it.
    std::map<std::string, std::filesystem::path, PathOrder> Files() const;

    std::vector<std::filesystem::path> folders;
};

}
