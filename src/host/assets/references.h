#pragma once

#include "host/object/member.h"

namespace host
{

/// The parts of a reference "bundle#asset". A plain "bundle" means the asset that is named like its bundle.
struct AssetName {
    explicit AssetName(std::string_view reference);

    std::string_view bundle, asset;
};

/// The error for a reference to a `found` in a field for a `wanted`.
std::string WrongClass(const Type& found, const Type& wanted);

/// Whether a field of that kind refers to objects, be it inside lists and records.
bool HasReferences(const FieldKind& kind);

/// Calls `visit` for each reference in a field until it returns true.
template <class F>
bool VisitReferences(const FieldKind& kind, void* field, F&& visit)
{
    if (kind.isReference) return visit(*static_cast<Ref<Object>*>(field));
    if (kind.element && HasReferences(*kind.element)) {
        for (size_t i = 0, count = kind.count(field); i < count; ++i) {
            if (VisitReferences(*kind.element, kind.at(field, i), visit)) return true;
        }
    } else if (kind.record) {
        for (const Member* member : kind.record->members()) {
            if (member->saved && member->field && VisitReferences(*member->field, member->In(field), visit)) return true;
        }
    }
    return false;
}

}
