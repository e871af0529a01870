#pragma once

#include "core/names.h"
#include "host/jobs/native_array.h"

#include <algorithm>
#include <atomic>
#include <vector>

namespace Draxen
{

/// A growing array of plain values outside any object. Jobs may append to it together once there is room.
/// It trusts its callers with indexes and with the room for `AddThreadSafe`.
template <class T>
class RawNativeList
{
public:
    NativeArray<T> data;
    int size = 0;

    explicit RawNativeList(Lifetime lifetime) : alloc(lifetime) {}
    RawNativeList(const RawNativeList&) = delete;
    RawNativeList& operator=(const RawNativeList&) = delete;
    ~RawNativeList() { Dispose(); }

    T& operator[](int i) { return data[i]; }
    const T& operator[](int i) const { return data[i]; }
    int Capacity() const { return data.length(); }

    void Reserve(int capacity)
    {
        if (data.IsCreated() && data.length() >= capacity) return;
        NativeArray<T> larger(capacity, alloc, false);
        std::copy_n(data.begin(), std::min(size, data.length()), larger.begin());
        data.Dispose();
        data = larger;
    }
    void Add(T elem)
    {
        if (size >= data.length()) {
            int capacity = 16;
            while (capacity <= size) capacity *= 2;
            Reserve(capacity);
        }
        data[size++] = elem;
    }

    /// Takes the next place and returns its index. It never grows the list: the owner has reserved enough.
    int AddThreadSafe() { return std::atomic_ref(size).fetch_add(1); }
    int AddThreadSafe(T elem)
    {
        const int index = AddThreadSafe();
        data[index] = elem;
        return index;
    }

    void Clear(bool shrink, bool setNull)
    {
        size = 0;
        if (shrink)
            Dispose();
        else if (setNull)
            std::fill(data.begin(), data.end(), T());
    }
    void Dispose() { data.Dispose(); }  // leaves `size`

private:
    Lifetime alloc;
};

/// The same over ordinary memory. Places from `size` on may be read and written too.
template <class T>
class RawManagedList
{
public:
    std::vector<T> data;
    int size = 0;

    T& operator[](int i) { return data.at(static_cast<size_t>(i)); }
    const T& operator[](int i) const { return data.at(static_cast<size_t>(i)); }

    /// Exactly this room. Elements held before are dropped unless it has that size already.
    void Reserve(int capacity)
    {
        if (data.size() != static_cast<size_t>(capacity)) data = std::vector<T>(static_cast<size_t>(capacity));
    }
    void Add(T elem)
    {
        if (static_cast<size_t>(size) >= data.size()) {
            size_t capacity = data.empty() ? 16 : data.size();
            while (capacity <= static_cast<size_t>(size)) capacity *= 2;
            data.resize(capacity);
        }
        data[static_cast<size_t>(size++)] = elem;
    }
    void Clear(bool shrink, bool setNull)
    {
        size = 0;
        if (shrink)
            data = {};
        else if (setNull)
            std::fill(data.begin(), data.end(), T());
    }
};

}
