#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace Draxen
{

/// An array that shows its storage: callers fill it and hand it on without copying, as mesh building does.
/// Nothing tests an index against `size`.
template <class T>
class BetterList
{
public:
    std::vector<T> buffer;  // the places from `size` on are spare
    int size = 0;

    T& operator[](int i) { return buffer[Place(i)]; }
    const T& operator[](int i) const { return buffer[Place(i)]; }

    void PreAllocate(int nSize)
    {
        if (Place(std::max(nSize, 0)) > buffer.size()) Resize(Place(nSize));
    }
    /// Makes room for a rewrite by `Add`.
    void CleanPreWrite(int nSize)
    {
        size = 0;
        PreAllocate(nSize);
    }
    void AllocateMore() { Resize(std::max<size_t>(32, buffer.size() * 2)); }
    void Trim()
    {
        if (Place(size) == buffer.size()) return;
        buffer.resize(Place(size));
        buffer.shrink_to_fit();
    }
    void Clear() { size = 0; }  // the elements stay in their places
    void ClearAnSetNull() { Cut(0); }
    void Release()
    {
        size = 0;
        Trim();
    }

    void Add(T item)
    {
        if (Place(size) == buffer.size()) AllocateMore();
        buffer[Place(size++)] = std::move(item);
    }
    void Insert(int index, T item)
    {
        Add(std::move(item));
        if (index < size - 1) std::rotate(At(index), At(size - 1), At(size));
    }
    T Pop() { return size > 0 ? std::exchange(buffer[Place(--size)], T()) : T(); }
    void RemoveAt(int index, int nCount = 1)
    {
        if (index >= size || nCount <= 0) return;
        const int end = nCount < size - index ? index + nCount : size;
        std::move(At(end), At(size), At(index));
        Cut(size - (end - index));
    }
    bool Remove(const T& item)
    {
        const int index = Find(item);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    bool Contains(const T& item) const { return Find(item) >= 0; }

    /// Blanks the first equal element without moving the others; `ClearNullItem` closes such gaps.
    bool SetItemNull(const T& item)
    {
        const int index = Find(item);
        if (index >= 0) buffer[Place(index)] = T();
        return index >= 0;
    }
    void ClearNullItem()
    {
        if constexpr (requires(const T& item) { item == nullptr; }) {
            Cut(static_cast<int>(std::remove_if(At(0), At(size), [](const T& item) { return item == nullptr; }) - At(0)));
        }
    }

    void Reverse() { std::reverse(At(0), At(size)); }

    /// The storage itself, without spare places.
    std::vector<T>& ToArray()
    {
        Trim();
        return buffer;
    }

    /// Stable and in place, for lists that are nearly sorted each frame. `compare` answers below, at or above 0.
    /// True when any element moved.
    template <class Compare, class... Param>
    bool Sort(Compare compare, const Param&... param)
    {
        bool moved = false;
        for (int i = 1; i < size; ++i) {
            if (compare(buffer[Place(i)], buffer[Place(i - 1)], param...) >= 0) continue;
            T item = std::move(buffer[Place(i)]);
            int to = i;
            do {
                buffer[Place(to)] = std::move(buffer[Place(to - 1)]);
            } while (--to > 0 && compare(item, buffer[Place(to - 1)], param...) < 0);
            buffer[Place(to)] = std::move(item);
            moved = true;
        }
        return moved;
    }

    /// Walks the list as it is at each step, so it may change meanwhile.
    class Enumerator
    {
    public:
        Enumerator(BetterList& list, int index) : list(list), index(index) {}
        T& operator*() const { return list[index]; }
        void operator++() { ++index; }
        bool operator!=(const Enumerator&) const { return index < list.size; }

    private:
        BetterList& list;
        int index;
    };
    Enumerator begin() { return {*this, 0}; }
    Enumerator end() { return {*this, 0}; }

private:
    static size_t Place(int i) { return static_cast<size_t>(i); }
    auto At(int i) { return buffer.begin() + i; }

    void Resize(size_t capacity)
    {
        if (size == 0) buffer.clear();  // nothing to copy
        buffer.reserve(capacity);
        buffer.resize(capacity);
    }
    void Cut(int newSize)
    {
        std::fill(At(newSize), At(size), T());
        size = newSize;
    }
    int Find(const T& item) const
    {
        const auto end = buffer.begin() + size;
        const auto found = std::find(buffer.begin(), end, item);
        return found == end ? -1 : static_cast<int>(found - buffer.begin());
    }
};

}
