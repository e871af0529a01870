/*
 * Treats several source folders as one, reading the disk anew at each call. `Below` keeps the
 * order of the folders, so the earlier one still counts in what it returns. Both methods throw a
 * `SourceError` where capitals alone would make a name ambiguous or wrong.
 */
#include "resources/pack/source_folders.h"

#include "core/text.h"
#include "resources/pack/source_text.h"

#include <ranges>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

SourceFolders SourceFolders::Below(const std::string& name) const
{
    std::vector<std::string> found;
    for (const fs::path& folder : folders) {
        for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
            const std::string its = entry.path().filename().string();
            if (!entry.is_directory() || !NoCase::Equal(its, name)) continue;
            if (its != name) throw SourceError(Format("{0}: its name has to be \"{1}\"", entry.path().string(), name));
            found.push_back(entry.path().string());
        }
    }
    return found;
}

std::map<std::string, fs::path, PathOrder> SourceFolders::Files() const
{
    std::map<std::string, fs::path, PathOrder> files;
    // Going backwards lets earlier folders overwrite the file of later ones, while the key keeps
    // its first spelling.
    for (const fs::path& folder : folders | std::views::reverse) {
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
            const fs::path& path = entry.path();
            if (!entry.is_regular_file() || path.filename().string().starts_with('.')) continue;
            fs::path& counts = files.try_emplace(path.lexically_relative(folder).generic_string(), path).first->second;
            // Full paths that differ only in capitals come from one folder, such as "A.json"
            // beside "a.json".
            if (counts != path && NoCase::Equal(counts.string(), path.string()))
                throw SourceError(Format("{0} and {1} would be the same file", counts.string(), path.string()));
            counts = path;
        }
    }
    return files;
}

}
