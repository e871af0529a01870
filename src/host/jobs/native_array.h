#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace host
{

/// How long an array is meant to live. It has to be disposed of in any case.
enum class Lifetime : uint8_t { Frame, Job, Persistent };

/// The memory of all native arrays. Returned blocks are used again for arrays of about their size, except persistent ones.
class NativeMemory
{
public:
    static void* Take(size_t bytes, Lifetime lifetime);
    static void Return(void* memory, size_t bytes, Lifetime lifetime);
    static int living(Lifetime lifetime);  // blocks not returned yet
};

/// Plain values for jobs. Copies share the elements, and one of them disposes of these.
template <class T>
class NativeArray
{
public:
    NativeArray() = default;
    NativeArray(int length, Lifetime lifetime, bool clear = true)
        : elements(static_cast<T*>(NativeMemory::Take(Bytes(length), lifetime))), count(length), lifetime(lifetime)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        if (clear) std::memset(static_cast<void*>(elements), 0, Bytes(length));
    }

    bool IsCreated() const { return elements; }
    void Dispose()
    {
        if (elements) NativeMemory::Return(elements, Bytes(count), lifetime);
        elements = nullptr;
        count = 0;
    }

    int length() const { return count; }
    T* data() const { return elements; }
    T& operator[](int i) const { return elements[i]; }
    T* begin() const { return elements; }
    T* end() const { return elements + count; }

private:
    static size_t Bytes(int length) { return sizeof(T) * static_cast<size_t>(length); }

    T* elements = nullptr;
    int count = 0;
    Lifetime lifetime = Lifetime::Persistent;
};

}
