#pragma once

#include "host/object/object.h"

#include <cstddef>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

namespace host
{

enum class BufferKind : uint8_t { Default, Raw, Append, Counter, IndirectArguments };

/// Numbers that shaders read and write. They stand in ordinary memory in every run.
class ComputeBuffer : public Shared
{
public:
    ComputeBuffer(int count, int stride, BufferKind kind = BufferKind::Default);  // both must be above 0

    const int count, stride;
    const BufferKind kind;
    std::string name;

    /// Copies elements of the list to the place `to`, in elements of the list. Throws `std::out_of_range` beyond the end.
    template <class List>
    void SetData(const List& list, size_t from = 0, size_t to = 0, size_t number = SIZE_MAX)
    {
        const auto bytes = std::as_bytes(std::span(list));
        const size_t size = sizeof(*std::data(list));
        Write(bytes.subspan(from * size, std::min(number, std::size(list) - from) * size), to * size);
    }
    template <class T>
    void GetData(std::span<T> out, size_t from = 0) const
    {
        Read(std::as_writable_bytes(out), from * sizeof(T));
    }
    template <class T>
    std::vector<T> GetData() const
    {
        std::vector<T> all(data.size() / sizeof(T));
        GetData(std::span(all));
        return all;
    }
    std::span<std::byte> bytes() { return data; }
    std::span<const std::byte> bytes() const { return data; }

    uint32_t counter = 0;  // of the appending and counting kinds

    void Release() { data = {}; }  // it must not be used afterwards
    bool IsValid() const { return !data.empty(); }

    static void Describe(TypeBuilder<ComputeBuffer>& t);

private:
    void Write(std::span<const std::byte> from, size_t at);
    void Read(std::span<std::byte> to, size_t at) const;

    std::vector<std::byte> data;
};

}
