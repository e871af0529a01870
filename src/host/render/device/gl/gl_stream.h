#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace host
{

/// Values and passing vertices for programs, written one after the other into memory that the device reads. They stay for the
/// frame.
class GlStream
{
public:
    void Begin();  // with the context
    void End();

    /// Returns the place of a copy, in which `more` follows `bytes`.
    size_t Add(std::span<const std::byte> bytes, std::span<const std::byte> more = {});
    void EndFrame();
    uint32_t buffer() const { return buffer_; }
    uint32_t round() const { return round_; }                              // another one in each frame, never 0
    bool HasRoomFor(size_t size) const { return size <= FrameSize / 16; }  // other meshes have buffers of their own

private:
    void TakeNextShare();
    void Write(size_t place, std::span<const std::byte> bytes);

    static constexpr size_t FrameSize = 4 << 20, Frames = 3;  // those that the device may still be drawing

    uint32_t buffer_ = 0, round_ = 1;
    std::byte* memory = nullptr;  // none: the driver can't lend it
    size_t alignment = 256, next = 0, frame = 0;
    void* fences[Frames] = {};
};

}
