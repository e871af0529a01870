/*
 * Hands out places in a set of large buffers, so that values for the device can be written while
 * it still reads those of earlier frames. `Begin` comes first, then any number of `Add` in a
 * frame, closed by `EndFrame`, which waits for an old frame and moves on to another buffer. `End`
 * needs the context too.
 */
#include "host/render/device/gl/gl_stream.h"

#include <epoxy/gl.h>
#include <algorithm>

namespace host
{

void GlStream::Begin()
{
    GLint value = 0;
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &value);
    alignment = static_cast<size_t>(std::max(value, 16));
    TakeNextBuffer();
}

void GlStream::End()
{
    for (void*& fence : fences) {
        if (fence) glDeleteSync(static_cast<GLsync>(fence));
        fence = nullptr;
    }
    for (const Buffer& buffer : buffers) glDeleteBuffers(1, &buffer.name);
    buffers.clear();
}

/// One that no frame reads any more, or a new one.
void GlStream::TakeNextBuffer()
{
    constexpr uint32_t RoundsRead = FramesAhead + 1;  // those that the device may be drawing, of which the first reads the last
    next = 0;
    // A buffer last written in round 1 comes back in round 5: by then `EndFrame` has waited for
    // round 2, the last to read it.
    const auto old = std::ranges::find_if(buffers, [&](const Buffer& buffer) { return buffer.round + RoundsRead <= round_; });
    if (old != buffers.end()) {
        // Moves it to the end, where `Write` and `Add` expect the current buffer.
        std::rotate(old, old + 1, buffers.end());
        return;
    }

    Buffer& buffer = buffers.emplace_back();
    glGenBuffers(1, &buffer.name);
    glBindBuffer(GL_UNIFORM_BUFFER, buffer.name);
    constexpr GLsizeiptr size = BufferSize + (64 << 10);  // a program may see beyond the last values
    if (epoxy_has_gl_extension("GL_ARB_buffer_storage")) {
        constexpr GLbitfield access = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
        glBufferStorage(GL_UNIFORM_BUFFER, size, nullptr, access);
        buffer.memory = static_cast<std::byte*>(glMapBufferRange(GL_UNIFORM_BUFFER, 0, size, access));
    } else {
        glBufferData(GL_UNIFORM_BUFFER, size, nullptr, GL_DYNAMIC_DRAW);
    }
}

void GlStream::Write(size_t offset, std::span<const std::byte> bytes) const
{
    const Buffer& buffer = buffers.back();
    if (buffer.memory) {
        std::copy(bytes.begin(), bytes.end(), buffer.memory + offset);
    } else if (!bytes.empty()) {
        glBindBuffer(GL_UNIFORM_BUFFER, buffer.name);
        glBufferSubData(GL_UNIFORM_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
    }
}

GlStream::Place GlStream::Add(std::span<const std::byte> bytes, std::span<const std::byte> more)
{
    const size_t size = bytes.size() + more.size();
    // Both parts are counted together so that they land in one buffer. The size must not exceed
    // `BufferSize`, as a new buffer isn't checked again.
    if (next + size > BufferSize) TakeNextBuffer();
    const size_t offset = next;
    Write(offset, bytes);
    Write(offset + bytes.size(), more);
    // Rounds up to the next permitted offset: with an alignment of 256, 160 bytes at 0 put the
    // next place at 256.
    next = (next + size + alignment - 1) / alignment * alignment;
    buffers.back().round = round_;
    return {buffers.back().name, offset};
}

void GlStream::EndFrame()
{
    fences[round_ % FramesAhead] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    ++round_;
    // The slot about to be reused holds the fence from three rounds ago: entering round 4 waits
    // for round 1.
    if (void*& fence = fences[round_ % FramesAhead]) {
        glClientWaitSync(static_cast<GLsync>(fence), GL_SYNC_FLUSH_COMMANDS_BIT, 1'000'000'000);
        glDeleteSync(static_cast<GLsync>(fence));
        fence = nullptr;
    }
    TakeNextBuffer();
}

}
