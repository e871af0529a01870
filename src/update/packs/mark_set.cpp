/*
 * Keeps a small set of names in step with its file: changes read the file first, then write the
 * new list through Replace.
 */
#include "update/packs/mark_set.h"

#include "core/text.h"
#include "host/device/whole_file.h"
#include "update/config/update_config.h"

#include <algorithm>

namespace Draxen::Update
{

bool MarkSet::Contains(std::string_view name) const
{
    return std::ranges::find(names_, name) != names_.end();
}

bool MarkSet::IsSubsetOf(const MarkSet& other) const
{
    return std::ranges::all_of(names_, [&](const std::string& name) { return other.Contains(name); });
}

std::string MarkSet::ToText() const
{
    return Join(names_, "|");
}

// Pieces are trimmed, and empty or repeated ones dropped: "a| b||a" gives a and b. An unreadable
// file is taken as empty text.
void MarkSet::Load()
{
    const std::string text = DecodeText(ReadWholeFile(UpdateConfig::SandboxPath(fileName)).value_or(""));
    names_.clear();
    for (const std::string& piece : Split(text, '|')) {
        const std::string_view name = Trim(piece);
        if (!name.empty() && !Contains(name)) names_.emplace_back(name);
    }
}

bool MarkSet::Add(const std::string& name)
{
    Load();
    if (Contains(name)) return false;
    std::vector<std::string> names = names_;
    names.push_back(name);
    Replace(std::move(names));
    return true;
}

bool MarkSet::Remove(const std::string& name)
{
    Load();
    // Works on a copy, so a failed save leaves the names in memory as loaded.
    std::vector<std::string> names = names_;
    if (std::erase(names, name) == 0) return false;
    Replace(std::move(names));
    return true;
}

void MarkSet::Replace(std::vector<std::string> names)
{
    // Written before names_ changes: if this throws, memory still holds the old list.
    ReplaceFileDurably(UpdateConfig::SandboxPath(fileName), Join(names, "|"));
    names_ = std::move(names);
}

}
