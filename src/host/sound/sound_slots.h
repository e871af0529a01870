/*
 * Keeps values in a vector of reusable places and hands out 64-bit handles to them. `Add` fills a
 * free place or appends one, `Find` turns a handle into a pointer, and `Remove` empties the place
 * for a later `Add`. A stale handle finds nothing, as the place no longer holds the same number.
 * Pointers from `Find` may dangle after an `Add` that grows the vector.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace host
{

/// Values under handles. Places are used again, generations never, not even by the next sound system.
template <class T>
class SoundSlots
{
public:
    uint64_t Add(T value)
    {
        uint32_t index;
        if (freeSlots.empty()) {
            index = static_cast<uint32_t>(slots.size());
            slots.emplace_back();
        } else {
            index = freeSlots.back();
            freeSlots.pop_back();
        }
        // Generation above, place plus one below: the first value gets 0x100000001; if it is
        // removed, the next gets 0x200000001 in the same place.
        slots[index].handle = static_cast<uint64_t>(++generation) << 32 | (index + 1);
        slots[index].value = std::move(value);
        ++count_;
        return slots[index].handle;
    }
    T* Find(uint64_t handle)
    {
        const auto index = static_cast<uint32_t>(handle) - 1;  // none for 0
        return index < slots.size() && slots[index].handle == handle ? &slots[index].value : nullptr;
    }
    void Remove(uint64_t handle)
    {
        if (!Find(handle)) return;
        const auto index = static_cast<uint32_t>(handle) - 1;
        freeSlots.push_back(index);
        slots[index].handle = 0;
        slots[index].value = T();
        --count_;
    }
    /// Calls `f(handle, value)`, which may remove but not add.
    template <class F>
    void ForEach(F f)
    {
        // Goes by index: removing clears a place without moving the others, while adding could
        // move the value that `f` has by reference.
        for (size_t i = 0; i < slots.size(); ++i) {
            if (slots[i].handle) f(slots[i].handle, slots[i].value);
        }
    }
    template <class P>
    bool Any(P wanted) const
    {
        return std::any_of(slots.begin(), slots.end(), [&](const Slot& slot) { return slot.handle && wanted(slot.value); });
    }
    size_t count() const { return count_; }

private:
    struct Slot {
        uint64_t handle = 0;
        T value;
    };
    // One counter per `T`, shared by its `SoundSlots` objects, so an old handle doesn't fit a new
    // table.
    static inline uint32_t generation = 0;
    std::vector<Slot> slots;
    std::vector<uint32_t> freeSlots;
    size_t count_ = 0;
};

}
