/*
 * Passes bytes through a ring in which writing moves only writePos and reading moves only readPos.
 * The content is the distance between the two, modulo the ring's size. Equal positions mean empty,
 * so a ring of 8 bytes can report at most 7.
 */
#include "audio/capture/audio_stream_buffer.h"

#include <algorithm>

namespace Draxen::Audio
{

void AudioStreamBuffer::Reset(int bufferSize)
{
    readPos = writePos = 0;
    // At least 8 bytes are kept, so the modulo always has a divisor.
    if (bufferSize != -1 || ring.empty()) ring.resize(static_cast<size_t>(std::max(bufferSize, 8)));
}

void AudioStreamBuffer::WriteByteArr(std::string_view bytes)
{
    size_t position = writePos.load(std::memory_order_relaxed);
    while (!bytes.empty()) {
        // The copy stops at the ring's end and the loop goes on at 0: 5 bytes written at position
        // 6 of 8 are split into 2 and 3.
        const size_t count = bytes.copy(&ring[position], ring.size() - position);
        bytes.remove_prefix(count);
        position = (position + count) % ring.size();
    }
    // Published after the bytes, so a reader that sees the new position sees them too.
    writePos.store(position, std::memory_order_release);
}

void AudioStreamBuffer::WriteInt16Sample(int16_t sample)
{
    const char bytes[] = {static_cast<char>(sample), static_cast<char>(sample >> 8)};
    WriteByteArr({bytes, sizeof bytes});
}

std::pair<std::string_view, std::string_view> AudioStreamBuffer::Take(int wantReadSize, bool keepReadPos)
{
    // The clamp lets callers ask for INT32_MAX to get everything, and turns a negative size into
    // 0.
    const auto count = static_cast<size_t>(std::clamp(wantReadSize, 0, GetContentLen()));
    const std::string_view all = ring, tail = all.substr(readPos, count);
    if (!keepReadPos) readPos = (readPos + count) % ring.size();
    return {tail, all.substr(0, count - tail.size())};
}

int AudioStreamBuffer::ReadByteArr(std::string& bytes, int wantReadSize, bool keepReadPos)
{
    const auto [tail, head] = Take(wantReadSize, keepReadPos);
    const size_t count = tail.size() + head.size();
    if (bytes.size() < count) bytes.resize(count);
    std::ranges::copy(head, std::ranges::copy(tail, bytes.begin()).out);
    return static_cast<int>(count);
}

void AudioStreamBuffer::ReadToBufferStream(int wantReadSize, AudioStreamBuffer& target, bool keepReadPos)
{
    const auto [tail, head] = Take(wantReadSize, keepReadPos);
    target.WriteByteArr(tail);
    target.WriteByteArr(head);
}

}
