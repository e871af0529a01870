#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace host
{

/// Where the mix goes.
class SoundSink
{
public:
    virtual ~SoundSink() = default;
    virtual void Begin(int rate, int channels) {}
    virtual void Write(const float* samples, int frames) = 0;  // interleaved
};

/// Writes 16-bit samples, louder ones clamped. The file is complete once the sink has ended.
class WavSink : public SoundSink
{
public:
    explicit WavSink(std::string path);
    ~WavSink() override;

    void Begin(int rate, int channels) override;  // throws `std::runtime_error` when it can't write there
    void Write(const float* samples, int frames) override;
    void Write(const int16_t* samples, int frames);
    void Write(std::string_view bytes);  // of 16-bit samples

private:
    struct File;
    std::string path;
    std::unique_ptr<File> file;
};

}
