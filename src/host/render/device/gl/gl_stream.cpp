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
    glGenBuffers(1, &buffer_);
    glBindBuffer(GL_UNIFORM_BUFFER, buffer_);
    constexpr GLsizeiptr size = (Frames * FrameSize) + (64 << 10);  // a program may see beyond the last values
    if (epoxy_has_gl_extension("GL_ARB_buffer_storage")) {
        constexpr GLbitfield access = GL_MAP_WRITE_BIT | GL_MAP_PERSISTENT_BIT | GL_MAP_COHERENT_BIT;
        glBufferStorage(GL_UNIFORM_BUFFER, size, nullptr, access);
        memory = static_cast<std::byte*>(glMapBufferRange(GL_UNIFORM_BUFFER, 0, size, access));
    } else {
        glBufferData(GL_UNIFORM_BUFFER, size, nullptr, GL_DYNAMIC_DRAW);
    }
}

void GlStream::End()
{
    for (void*& fence : fences) {
        if (fence) glDeleteSync(static_cast<GLsync>(fence));
        fence = nullptr;
    }
    glDeleteBuffers(1, &buffer_);
    buffer_ = 0, memory = nullptr;
}

void GlStream::Write(size_t place, std::span<const std::byte> bytes)
{
    if (memory)
        std::copy(bytes.begin(), bytes.end(), memory + place);
    else if (!bytes.empty())
        glBufferSubData(GL_UNIFORM_BUFFER, static_cast<GLintptr>(place), static_cast<GLsizeiptr>(bytes.size()), bytes.data());
}

size_t GlStream::Add(std::span<const std::byte> bytes, std::span<const std::byte> more)
{
    const size_t size = bytes.size() + more.size();
    if (next + size > FrameSize) TakeNextShare();  // this frame needs more than one
    const size_t place = frame * FrameSize + next;
    Write(place, bytes);
    Write(place + bytes.size(), more);
    next = (next + size + alignment - 1) / alignment * alignment;
    return place;
}

void GlStream::EndFrame()
{
    ++round_;
    TakeNextShare();
}

void GlStream::TakeNextShare()
{
    fences[frame] = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    frame = (frame + 1) % Frames;
    next = 0;
    if (void*& fence = fences[frame]) {
        glClientWaitSync(static_cast<GLsync>(fence), GL_SYNC_FLUSH_COMMANDS_BIT, 1'000'000'000);
        glDeleteSync(static_cast<GLsync>(fence));
        fence = nullptr;
    }
}

}
