#pragma once

#include "core/names.h"

#include <deque>
#include <iterator>
#include <optional>
#include <stdexcept>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace host
{

/// A dictionary that is walked in the order of adding and may change during a walk: a removed entry is skipped, an added
/// one is reached at the end. While any walk runs, entries stay where they are, removed ones too, so the current
/// `[key, value]` is valid for its whole turn. Outside a walk, a pointer to a value is valid until the next removal.
template <class K, class V, class Hash = std::hash<K>, class Equal = std::equal_to<K>>
class OrderedMap
{
    template <class Map>
    class Walk;

public:
    using Entry = std::pair<const K, V>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries)
    {
        for (const auto& [key, value] : entries) Set(key, value);
    }
    OrderedMap(const OrderedMap& other) { *this = other; }
    OrderedMap& operator=(const OrderedMap& other)
    {
        if (this == &other) return *this;
        Clear();
        for (const auto& [key, value] : other) Append(key, value);
        return *this;
    }

    int Count() const { return static_cast<int>(places.size()); }
    bool IsEmpty() const { return places.empty(); }
    bool Contains(const K& key) const { return places.contains(key); }

    /// Null when the key is missing.
    const V* Find(const K& key) const
    {
        const auto found = places.find(key);
        return found == places.end() ? nullptr : &slots[found->second].entry->second;
    }
    V* Find(const K& key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    /// A copy of the value, or `fallback` when the key is missing.
    V Get(const K& key, V fallback = {}) const
    {
        const V* value = Find(key);
        return value ? *value : fallback;
    }
    /// Adds a default value when the key is missing.
    V& operator[](const K& key)
    {
        V* value = Find(key);
        return value ? *value : Append(key, V());
    }

    /// Throws `std::invalid_argument` when the key is taken.
    V& Add(const K& key, V value)
    {
        if (Contains(key)) throw std::invalid_argument("An item with the same key has already been added.");
        return Append(key, std::move(value));
    }
    bool TryAdd(const K& key, V value)
    {
        if (Contains(key)) return false;
        Append(key, std::move(value));
        return true;
    }
    /// A key that is already there keeps its place.
    void Set(const K& key, V value)
    {
        if (V* present = Find(key))
            *present = std::move(value);
        else
            Append(key, std::move(value));
    }

    bool Remove(const K& key)
    {
        const auto found = places.find(key);
        if (found == places.end()) return false;
        const size_t place = found->second;
        places.erase(found);
        Drop(place);
        Tidy();
        return true;
    }
    void Clear()
    {
        for (Walk<OrderedMap> walk = begin(); walk != end(); ++walk) Remove(walk->first);
    }

    Walk<OrderedMap> begin() { return Walk<OrderedMap>(*this); }
    Walk<const OrderedMap> begin() const { return Walk<const OrderedMap>(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    struct Slot {
        std::optional<Entry> entry;
        bool removed = false;
    };

    template <class Map>
    class Walk
    {
    public:
        using Seen = std::conditional_t<std::is_const_v<Map>, const Entry, Entry>;

        explicit Walk(Map& map) : map(map)
        {
            ++map.walks;
            SkipRemoved();
        }
        Walk(const Walk&) = delete;
        ~Walk()
        {
            --map.walks;
            map.Tidy();
        }

        Seen& operator*() const { return *map.slots[place].entry; }
        Seen* operator->() const { return &**this; }
        void operator++()
        {
            ++place;
            SkipRemoved();
        }
        bool operator==(std::default_sentinel_t) const { return place >= map.slots.size(); }

    private:
        void SkipRemoved()
        {
            while (place < map.slots.size() && map.slots[place].removed) ++place;
        }

        Map& map;
        size_t place = 0;
    };

    V& Append(const K& key, V value)
    {
        Slot& slot = slots.emplace_back();
        slot.entry.emplace(key, std::move(value));
        places.emplace(key, slots.size() - 1);
        return slot.entry->second;
    }

    void Drop(size_t place)
    {
        slots[place].removed = true;
        dropped.push_back(place);
    }

    /// Once no walk runs: releases the removed entries, and closes their gaps when those outnumber the rest.
    void Tidy() const
    {
        if (walks > 0 || dropped.empty()) return;
        ++walks;  // a value's destructor may use the map
        while (!dropped.empty()) {
            const size_t place = dropped.back();
            dropped.pop_back();
            slots[place].entry.reset();
        }
        --walks;
        if (slots.size() > 2 * places.size()) CloseGaps();
    }

    void CloseGaps() const
    {
        size_t kept = 0;
        for (Slot& slot : slots) {
            if (slot.removed) continue;
            Slot& target = slots[kept];
            if (&target != &slot) {
                target.entry.emplace(std::move(*slot.entry));
                target.removed = false;
                places.find(target.entry->first)->second = kept;
            }
            ++kept;
        }
        while (slots.size() > kept) slots.pop_back();
    }

    // Mutable because the last walk to end tidies up, and that may be a reader's.
    mutable std::deque<Slot> slots;
    mutable std::unordered_map<K, size_t, Hash, Equal> places;
    mutable std::vector<size_t> dropped;  // removed, and not yet released
    mutable int walks = 0;
};

}
