#pragma once

#include <cstdint>
#include <memory>

namespace host
{

/// The machine's sound device. It asks for samples when it needs them, on a thread of its own.
class Speaker
{
public:
    using Source = void (*)(float* samples, int frames);  // fills them; interleaved stereo

    static std::unique_ptr<Speaker> Open(int rate, Source source);  // none without a device
    ~Speaker();                                                     // waits until `source` has returned
    Speaker(const Speaker&) = delete;

private:
    explicit Speaker(uint32_t device) : device(device) {}

    uint32_t device;
};

}
