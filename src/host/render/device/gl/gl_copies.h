/*
 * Keeps one device copy per object, found by the object's id and made on first request; entries
 * whose object has ended go in a later sweep.
 */
#pragma once

#include "host/object/object.h"

#include <memory>
#include <unordered_map>

namespace host
{

/// What the device keeps for objects. It ends some time after them.
template <class Copy>
class GlCopies
{
public:
    Copy& Of(const Object& object)
    {
        // Sweeping past twice the last survivors plus 100 keeps calls cheap: 50 survivors delay it
        // until 201 entries.
        if (copies.size() > 2 * livingAtLast + 100) {
            std::erase_if(copies, [](const auto& entry) { return !entry.second.original; });
            livingAtLast = copies.size();
        }
        Entry& entry = copies[object.Id()];
        if (!entry.copy) entry = {Ref<const Object>(&object), std::make_unique<Copy>()};
        return *entry.copy;
    }

private:
    struct Entry {
        Ref<const Object> original;
        std::unique_ptr<Copy> copy;
    };
    std::unordered_map<int32_t, Entry> copies;
    size_t livingAtLast = 0;
};

}
