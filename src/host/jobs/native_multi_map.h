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

    void Add(uint32_t key, int value)
    {
        const int place = std::atomic_ref(state[0].count).fetch_add(1);
        if (place >= entries.length()) {
            --std::atomic_ref(state[0].count);
            throw std::length_error("the multi-map is full");
        }
        entries[place] = {key, value};
        std::atomic_ref(state[0].isSorted).store(false);
    }
    void Clear() { state[0] = {}; }
    int count() const { return state[0].count; }

    /// `first(value)` for the first number of each key, then `next(firstValue, value)` for its others.
    template <class F, class G>
    void VisitKeys(F&& first, G&& next) const
    {
        Sort();
        for (int i = 0; i < count();) {
            const Entry start = entries[i];
            first(start.value);
            for (++i; i < count() && entries[i].key == start.key; ++i) next(start.value, entries[i].value);
        }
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

    void Sort() const
    {
        if (!state[0].isSorted) std::sort(entries.begin(), entries.begin() + count());
        state[0].isSorted = true;
    }

    NativeArray<Entry> entries;
    NativeArray<State> state;
};

}
