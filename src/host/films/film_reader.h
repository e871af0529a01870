#pragma once

#include "host/films/film_scaler.h"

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

    int width() const { return width_; }  // of the first picture, upright; 0 without pictures
    int height() const { return height_; }
    double length() const { return length_; }  // seconds, as the file says, or as it is where that says nothing
    bool hasSound() const;                     // whether or not it is read

    /// Finds the true length of a file that may say anything. It reads the whole file.
    void MeasureLength();

    // ---- One after the other.
    enum class Part { End, Picture, Sound };
    Part Next();
    double time() const { return time_; }                       // of the part
    std::span<const int16_t> samples() const { return sound; }  // interleaved, at `SoundRate`
    void Seek(double seconds);                                  // to a place before it from which all can be decoded

    /// The latest picture, stretched to the size of the target.
    void Draw(PixelImage& target) { scaler.Draw(*frame, target); }
    AvHandle<AVFrame> TakePicture();  // for a `FilmScaler` with the same turns
    int quarterTurns() const { return scaler.quarterTurns; }

private:
    struct Track {
        AvHandle<AVCodecContext> codec;
        int stream = -1;
    };
    void Open(Track& track, int mediaType);
    void OpenPictures();
    bool Receive(Track& track);
    bool Resample();
    double TimeOf(int stream, int64_t ticks) const;

    const std::string path;
    AvHandle<AVFormatContext> file;
    AvHandle<AVPacket> packet;
    AvHandle<AVFrame> frame;
    Track pictures, soundTrack;
    FilmScaler scaler;
    AvHandle<SwrContext> resampler;
    std::vector<int16_t> sound;
    int width_ = 0, height_ = 0;
    double length_ = 0, time_ = 0;
    bool hasEnded = false;
};

}
