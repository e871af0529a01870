/*
 * Does the bounds-checked byte copies beneath the typed SetData and GetData, which turn element
 * positions into byte offsets first. The constructor sizes the zeroed storage, and Release empties
 * it.
 */
#include "host/render/materials/compute_buffer.h"

#include "host/object/describe.h"

namespace host
{

ComputeBuffer::ComputeBuffer(int count, int stride, BufferKind kind) : count(count), stride(stride), kind(kind)
{
    if (count <= 0 || stride <= 0) throw std::invalid_argument("a buffer needs elements and a size for them");
    // Both factors are widened first, since 65536 times 65536 would overflow an int.
    data.resize(static_cast<size_t>(count) * static_cast<size_t>(stride));
}

void ComputeBuffer::Write(std::span<const std::byte> from, size_t at)
{
    // Subtracting cannot wrap as a sum could: with 16 bytes, 8 more at 12 fail because 8 exceeds
    // 4.
    if (at > data.size() || from.size() > data.size() - at) throw std::out_of_range("beyond the buffer");
    if (!from.empty()) std::memcpy(data.data() + at, from.data(), from.size());
}

void ComputeBuffer::Read(std::span<std::byte> to, size_t at) const
{
    if (at > data.size() || to.size() > data.size() - at) throw std::out_of_range("beyond the buffer");
    if (!to.empty()) std::memcpy(to.data(), data.data() + at, to.size());
}

void ComputeBuffer::Describe(TypeBuilder<ComputeBuffer>& t)
{
    t.Name("Host.ComputeBuffer").Base<Shared>();
    t.Field<Access::Read>("count", &ComputeBuffer::count);
    t.Field<Access::Read>("stride", &ComputeBuffer::stride);
    t.Method("Release", &ComputeBuffer::Release);
}

static const Registered<ComputeBuffer> registered;

}
