#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace host
{

/// Values and passing vertices for programs, written one after the other into memory that the device reads. They stay for this
/// frame and the next.
class GlStream
{
public:
    struct Place {
        uint32_t buffer;
        size_t offset;
    };

    void Begin();  // with the context
    void End();

    /// Returns the place of a copy, in which `more` follows `bytes`.
    Place Add(std::span<const std::byte> bytes, std::span<const std::byte> more = {});
    void EndFrame();
    uint32_t round() const { return round_; }                               // another one in each frame, never 0
    bool HasRoomFor(size_t size) const { return size <= BufferSize / 16; }  // other meshes have buffers of their own

private:
    struct Buffer {
        uint32_t name = 0;
        std::byte* memory = nullptr;  // none: the driver can't lend it
        uint32_t round = 0;           // the last one that has written to it
    };
    void TakeNextBuffer();
    void Write(size_t offset, std::span<const std::byte> bytes) const;

    static constexpr size_t BufferSize = 4 << 20, FramesAhead = 3;  // that the device may still be drawing

    std::vector<Buffer> buffers;  // the last one is being filled
    uint32_t round_ = 1;
    size_t alignment = 256, next = 0;
    void* fences[FramesAhead] = {};
};

}
