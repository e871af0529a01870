#pragma once

#include "host/films/av_handles.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace host
{

struct PixelImage;

/// Reads the pictures and the sound of a video file. Throws `std::runtime_error` for what is no video.
class FilmReader
{
public:
    static constexpr int SoundRate = 48000, SoundChannels = 2;
    enum Parts { All, Pictures, Sound };

    explicit FilmReader(const std::string& path, Parts wanted = All);
    ~FilmReader();

    int width() const, height() const;  // 0 without pictures
    double length() const;              // seconds
    bool hasSound() const;              // whether or not it is read

    // ---- One after the other.
    enum class Part { End, Picture, Sound };
    Part Next();
    double time() const { return time_; }                       // of the part
    std::span<const int16_t> samples() const { return sound; }  // interleaved, at `SoundRate`
    void Seek(double seconds);                                  // to a place before it from which all can be decoded

    /// Goes to the picture that is seen at a time. Returns whether it is another one than before.
    bool Show(double seconds);

    /// The picture, stretched to the size of the target.
    void Draw(PixelImage& target) const;
    /// The same in its own size as brightness and two planes of colour, which have half the size and half the stride.
    void Draw(uint8_t* y, uint8_t* u, uint8_t* v, int stride) const;

private:
    struct Track {
        AvHandle<AVCodecContext> codec;
        int stream = -1;
    };
    void Open(Track& track, int mediaType);
    bool Receive(Track& track);
    void Resample();
    void Scale(int format, int width, int height, uint8_t* const planes[], const int strides[]) const;

    const std::string path;
    AvHandle<AVFormatContext> file;
    AvHandle<AVPacket> packet;
    AvHandle<AVFrame> frame, shown;
    Track pictures, soundTrack;
    AvHandle<SwrContext> resampler;
    mutable AvHandle<SwsContext> scaler;
    std::vector<int16_t> sound;
    double time_ = 0, shownTime = -1;
    bool hasEnded = false, isAhead = false;  // `frame` has the picture after `shown`
};

}
