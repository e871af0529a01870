#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace Draxen::Audio
{

/// A ring of bytes for one writing and one reading thread. The writer overwrites what a slow reader has left.
class AudioStreamBuffer
{
public:
    explicit AudioStreamBuffer(int bufferSize) { Reset(bufferSize); }

    void Reset(int bufferSize = -1);  // empties it, while nobody writes; -1 keeps the size
    int GetContentLen() const { return static_cast<int>((writePos + ring.size() - readPos) % ring.size()); }

    void WriteByteArr(std::string_view bytes);
    void WriteInt16Sample(int16_t sample);

    /// Copies to the start of `bytes`, which grows when it is too short, and returns the count.
    int ReadByteArr(std::string& bytes, int wantReadSize, bool keepReadPos = false);
    int ReadAll(std::string& bytes, bool keepReadPos = false) { return ReadByteArr(bytes, INT32_MAX, keepReadPos); }
    void ReadToBufferStream(int wantReadSize, AudioStreamBuffer& target, bool keepReadPos = false);
    void ReadAllToStreamBuffer(AudioStreamBuffer& target, bool keepReadPos = false)
    {
        ReadToBufferStream(INT32_MAX, target, keepReadPos);
    }

private:
    std::pair<std::string_view, std::string_view> Take(int wantReadSize, bool keepReadPos);  // up to the ring's end, and beyond

    std::string ring;
    std::atomic<size_t> readPos = 0, writePos = 0;
};

}
