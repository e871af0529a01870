#pragma once

#include "host/jobs/native_array.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>

namespace host
{

/// Numbers by key, as jobs gather them: many may add at once, up to the capacity. Reading begins when all have been added.
/// A key's numbers come in rising order, whoever added them first.
class NativeMultiMap
{
public:
    NativeMultiMap() = default;
    NativeMultiMap(int capacity, Lifetime lifetime) : entries(capacity, lifetime, false), state(1, lifetime) {}

    bool IsCreated() const { return entries.IsCreated(); }
    void Dispose()
    {
        entries.Dispose();
        state.Dispose();
    }

    void Add(uint32_t key, int value) const
    {
        const int place = std::atomic_ref(state[0].count).fetch_add(1);
        if (place >= entries.length()) {
            --std::atomic_ref(state[0].count);
            throw std::length_error("the multi-map is full");
        }
        entries[place] = {key, value};
        std::atomic_ref(state[0].isSorted).store(false);
    }
    void Clear() const { state[0] = {}; }
    int count() const { return state[0].count; }

    /// `first(value)` for the first number of each key, then `next(firstValue, value)` for its others.
    template <class F, class G>
    void VisitKeys(F&& first, G&& next) const
    {
        Sort();
        VisitKeys(0, 1, first, next);
    }
    /// The same for one of several parts of the sorted map. A key belongs to the part in which it begins.
    template <class F, class G>
    void VisitKeys(int part, int parts, F&& first, G&& next) const
    {
        const int64_t all = count();
        const int end = static_cast<int>(all * (part + 1) / parts);
        int i = static_cast<int>(all * part / parts);
        while (i > 0 && i < end && entries[i].key == entries[i - 1].key) ++i;
        while (i < end) {
            const Entry start = entries[i];
            first(start.value);
            for (++i; i < all && entries[i].key == start.key; ++i) next(start.value, entries[i].value);
        }
    }
    void Sort() const
    {
        if (state[0].isSorted) return;
        std::sort(entries.begin(), entries.begin() + count());
        state[0].isSorted = true;
    }

private:
    struct Entry {
        uint32_t key;
        int value;
        bool operator<(const Entry& other) const { return key != other.key ? key < other.key : value < other.value; }
    };
    struct State {
        int count;
        bool isSorted;
    };

    NativeArray<Entry> entries;
    NativeArray<State> state;
};

}
