/*
 * Splits references into bundle and asset, words the error for a wrong class, and finds out by a
 * recursive search whether a kind of field can hold references, remembering the answer.
 */
#include "host/assets/references.h"

namespace host
{

AssetName::AssetName(std::string_view reference) : bundle(reference.substr(0, reference.find('#')))
{
    // "ui#icon" gives "icon", while "ui" and "ui#" both give "ui". Both views point into the
    // caller's text, which must outlive them.
    asset = bundle.size() + 1 < reference.size() ? reference.substr(bundle.size() + 1) : bundle;
}

std::string WrongClass(const Type& found, const Type& wanted)
{
    return "it takes a " + std::string(wanted.ShortName()) + ", not a " + std::string(found.ShortName());
}

/// `seen` are the records looked into already: some hold a list of their own kind.
static bool Search(const FieldKind& kind, std::vector<const Type*>& seen)
{
    if (kind.isReference) return true;
    if (kind.element) return Search(*kind.element, seen);
    // A record already seen adds nothing new, and without this check one that contains its own
    // kind would recurse forever.
    if (!kind.record || std::ranges::count(seen, kind.record)) return false;
    seen.push_back(kind.record);
    return std::ranges::any_of(kind.record->members(), [&](const Member* member) {
        return member->saved && member->field && Search(*member->field, seen);
    });
}

bool HasReferences(const FieldKind& kind)
{
    static auto& known = *new std::unordered_map<const FieldKind*, bool>;
    const auto [found, isNew] = known.try_emplace(&kind);
    if (isNew) {
        std::vector<const Type*> seen;
        found->second = Search(kind, seen);
    }
    return found->second;
}

}
