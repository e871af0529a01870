#include "resources/pack/source_folders.h"

namespace Draxen::Pack
{

namespace fs = std::filesystem;

SourceFolders SourceFolders::Below(const std::string& name) const
{
    std::vector<std::string> found;
    for (const fs::path& folder : folders) {
        if (fs::is_directory(folder / name)) found.push_back((folder / name).string());
    }
    return found;
}

std::map<std::string, fs::path> SourceFolders::Files() const
{
    std::map<std::string, fs::path> files;
    for (const fs::path& folder : folders) {
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
            const fs::path& path = entry.path();
            if (entry.is_regular_file() && !path.filename().string().starts_with('.'))
                files.emplace(path.lexically_relative(folder).generic_string(), path);
        }
    }
    return files;
}

}
