#pragma once

#include "core/names.h"
#include "host/object/callback.h"

#include <algorithm>
#include <list>
#include <stdexcept>
#include <unordered_map>

namespace Draxen::Game
{

/// A linked list that keeps removed nodes for reuse, while those and its own are fewer than its capacity.
template <class T>
class QZLinkedList
{
public:
    using Node = typename std::list<T>::iterator;

    explicit QZLinkedList(int capacity = 0) : capacity(std::max(0, capacity)) {}

    int Count() const { return static_cast<int>(nodes.size()); }
    Node begin() { return nodes.begin(); }
    Node end() { return nodes.end(); }
    Node Find(const T& value) { return std::find(nodes.begin(), nodes.end(), value); }  // `end()` when there is none

    void AddFirst(const T& value) { Add(nodes.begin(), value); }
    void AddLast(const T& value) { Add(nodes.end(), value); }

    bool TryRemove(const T& value)
    {
        const Node node = Find(value);
        if (node == nodes.end()) return false;
        Recycle(node);
        return true;
    }
    void Remove(const T& value) { TryRemove(value); }
    void RemoveFirst()
    {
        if (nodes.empty()) throw std::logic_error("The LinkedList is empty.");
        Recycle(nodes.begin());
    }
    void RemoveLast()
    {
        if (nodes.empty()) throw std::logic_error("The LinkedList is empty.");
        Recycle(std::prev(nodes.end()));
    }
    void Clear()
    {
        while (!nodes.empty()) RemoveLast();
    }

    int Capacity() const { return std::max(capacity, Count()); }
    void SetCapacity(int value)  // a smaller one drops the last elements beyond it
    {
        value = std::max(0, value);
        if (value < capacity) {
            if (value < Count()) nodes.resize(static_cast<size_t>(value));
            const size_t spare = static_cast<size_t>(value - Count());
            if (spare < linkedNodePool.size()) linkedNodePool.resize(spare);
        }
        capacity = value;
    }

private:
    void Add(Node before, const T& value)
    {
        if (linkedNodePool.empty()) {
            nodes.insert(before, value);
        } else {
            linkedNodePool.back() = value;
            nodes.splice(before, linkedNodePool, std::prev(linkedNodePool.end()));
        }
    }
    void Recycle(Node node)
    {
        const int others = Count() - 1;
        if (others >= capacity || static_cast<int>(linkedNodePool.size()) >= capacity) {
            nodes.erase(node);
        } else {
            *node = T();  // keeps nothing alive
            linkedNodePool.splice(linkedNodePool.end(), nodes, node);
        }
    }

    std::list<T> nodes, linkedNodePool;
    int capacity;
};

/// Keeps the entries that were used last and tells its owner about those that have to go.
template <class T, class V>
class LRUCache
{
public:
    using RemoveAction = Callback<void(const T&, const V&)>;
    static constexpr int DEFAULT_CAPACITY = 100;

    RemoveAction removeAction;  // not called for values that are replaced or taken out

    explicit LRUCache(int capacity = DEFAULT_CAPACITY)
        : capacity(capacity < 1 ? DEFAULT_CAPACITY : capacity), list(this->capacity + 1)
    {}

    int Count() const { return static_cast<int>(dict.size()); }
    bool ContainsKey(const T& key) const { return dict.contains(key); }

    void Set(const T& key, const V& value)
    {
        if (capacity <= 0) return removeAction(key, value);
        dict.insert_or_assign(key, value);
        MakeFirst(key);
        EvictDownTo(capacity);
    }
    bool TryGet(const T& key, V& value)
    {
        const auto found = dict.find(key);
        value = found == dict.end() ? V() : found->second;
        if (found == dict.end()) return false;
        MakeFirst(key);
        return true;
    }
    bool TryGetAndRemove(const T& key, V& value)
    {
        const auto found = dict.find(key);
        value = found == dict.end() ? V() : found->second;
        if (found == dict.end()) return false;
        list.Remove(key);
        dict.erase(found);
        return true;
    }
    void Clear()
    {
        if (removeAction) {
            const auto leaving = dict;  // the action may come back here
            for (const auto& [key, value] : leaving) removeAction(key, value);
        }
        dict.clear();
        list.Clear();
    }

    int Capacity() const { return capacity; }
    void SetCapacity(int value)  // 0 switches the cache off: `Set` hands each value straight to the action
    {
        capacity = value;
        EvictDownTo(std::max(0, value));
        list.SetCapacity(value + 1);
    }

private:
    void MakeFirst(const T& key)
    {
        list.Remove(key);
        list.AddFirst(key);
    }
    void EvictDownTo(int count)
    {
        while (list.Count() > count) {
            const T key = *std::prev(list.end());
            const V value = dict.at(key);
            removeAction(key, value);
            dict.erase(key);
            list.Remove(key);
        }
    }

    int capacity;
    QZLinkedList<T> list;  // the keys, used last first; with room for the one that comes before another goes
    std::unordered_map<T, V> dict;
};

}
