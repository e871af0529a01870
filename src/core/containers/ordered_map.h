#pragma once

#include "core/names.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <stdexcept>
#include <type_traits>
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

    int Count() const { return count; }
    bool IsEmpty() const { return count == 0; }
    bool Contains(const K& key) const { return PlaceOf(key) != None; }

    /// Null when the key is missing.
    const V* Find(const K& key) const
    {
        const size_t place = PlaceOf(key);
        return place == None ? nullptr : &slots[place].entry->second;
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
        const size_t place = PlaceOf(key);
        if (place == None) return false;
        slots[place].removed = true;
        dropped.push_back(place);
        --count;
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
    static constexpr size_t None = SIZE_MAX;
    static constexpr size_t Small = 6;  // so many slots are searched faster than buckets

    struct Slot {
        std::optional<Entry> entry;
        size_t hash = 0;
        bool removed = false;
    };

    /// A list whose slots stay where they are: it grows by blocks, each as large as all before it.
    class Slots
    {
    public:
        size_t size() const { return used; }
        Slot& operator[](size_t place) const
        {
            const size_t block = BlockOf(place);
            return blocks[block][place + First - (First << block)];
        }
        Slot& Add()
        {
            const size_t block = BlockOf(used);
            if (block == blocks.size()) blocks.push_back(std::make_unique<Slot[]>(First << block));
            return (*this)[used++];
        }
        void Shorten(size_t size)
        {
            while (used > size) {
                Slot& slot = (*this)[--used];
                slot.entry.reset();
                slot.removed = false;
            }
            blocks.resize(BlockOf(std::max<size_t>(size, 1) - 1) + 1);
        }

    private:
        static constexpr size_t First = 2;
        static size_t BlockOf(size_t place) { return static_cast<size_t>(std::bit_width(place / First + 1)) - 1; }

        std::vector<std::unique_ptr<Slot[]>> blocks;
        size_t used = 0;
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

    /// Searches from the key's bucket on to the first free one; a small map has no buckets and looks at each slot.
    size_t PlaceOf(const K& key) const
    {
        if (count == 0) return None;
        const size_t hash = Hash()(key);
        if (buckets.empty()) {
            for (size_t place = 0; place < slots.size(); ++place) {
                if (Holds(place, hash, key)) return place;
            }
            return None;
        }
        for (size_t bucket = BucketOf(hash); buckets[bucket]; bucket = NextBucket(bucket)) {
            const size_t place = buckets[bucket] - 1;
            if (Holds(place, hash, key)) return place;
        }
        return None;
    }
    bool Holds(size_t place, size_t hash, const K& key) const
    {
        const Slot& slot = slots[place];
        return slot.hash == hash && !slot.removed && Equal()(slot.entry->first, key);
    }
    size_t BucketOf(size_t hash) const { return (hash * 0x9E3779B97F4A7C15) >> (64 - std::countr_zero(buckets.size())); }
    size_t NextBucket(size_t bucket) const { return (bucket + 1) & (buckets.size() - 1); }

    V& Append(const K& key, V value)
    {
        const size_t place = slots.size();
        Slot& slot = slots.Add();
        slot.entry.emplace(key, std::move(value));
        slot.hash = Hash()(key);
        ++count;
        if (slots.size() > std::max(Small, buckets.size() / 2))
            FillBuckets();
        else if (!buckets.empty())
            Enter(place);
        return slot.entry->second;
    }

    void Enter(size_t place) const
    {
        size_t bucket = BucketOf(slots[place].hash);
        while (buckets[bucket]) bucket = NextBucket(bucket);
        buckets[bucket] = static_cast<uint32_t>(place + 1);
    }

    void FillBuckets() const
    {
        if (slots.size() <= Small) {
            buckets = {};
            return;
        }
        const size_t size = std::bit_ceil(4 * slots.size());
        if (size == buckets.size())
            std::fill(buckets.begin(), buckets.end(), 0);
        else
            buckets = std::vector<uint32_t>(size);
        for (size_t place = 0; place < slots.size(); ++place) {
            if (!slots[place].removed) Enter(place);
        }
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
        if (slots.size() > 2 * static_cast<size_t>(count)) CloseGaps();
    }

    void CloseGaps() const
    {
        size_t kept = 0;
        for (size_t place = 0; place < slots.size(); ++place) {
            Slot& slot = slots[place];
            if (slot.removed) continue;
            Slot& target = slots[kept++];
            if (&target == &slot) continue;
            target.entry.emplace(std::move(*slot.entry));
            target.hash = slot.hash;
            target.removed = false;
        }
        slots.Shorten(kept);
        FillBuckets();
    }

    // Mutable because the last walk to end tidies up, and that may be a reader's.
    mutable Slots slots;
    mutable std::vector<uint32_t> buckets;  // 1 + the place of an entry, or 0; at least half are free
    mutable std::vector<size_t> dropped;    // removed, and not yet released
    mutable int walks = 0;
    int count = 0;
};

}
