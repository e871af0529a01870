#pragma once

#include "host/films/av_handles.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace host
{

struct PixelImage;

/// Writes an MP4 file with H.264 pictures and AAC sound. All operations throw `std::runtime_error` when they can't write.
class FilmEncoder
{
public:
    static constexpr int SoundRate = 48000, SoundChannels = 2;

    FilmEncoder(const std::string& path, int width, int height);  // odd sizes lose a pixel
    ~FilmEncoder();

    /// Times rise. A picture of another shape gets bars beside it.
    void AddPicture(const PixelImage& picture, double seconds);
    void AddSound(std::span<const int16_t> samples, int rate, int channels);  // interleaved, any rate
    /// Completes the file. Sound that is missing is silence.
    void Finish();

private:
    struct Track {
        AvHandle<AVCodecContext> codec;
        AvHandle<AVFrame> frame;
        int stream = 0;
    };

    void AddTrack(Track& track, AVCodecContext* codec);
    void OpenPictures(int width, int height);
    void OpenSound();
    void Encode(Track& track, const AVFrame* frame);
    void DrawInto(AVFrame& frame, const PixelImage& picture);
    void Resample(const int16_t* samples, int count);
    void FillWithSilence(double seconds);
    void EncodeSound(bool all);

    const std::string path;
    AvHandle<AVFormatContext> file;
    AvHandle<AVPacket> packet;
    Track pictures, sound;
    AvHandle<SwsContext> scaler;
    AvHandle<SwrContext> resampler;
    int soundRate = 0, soundChannels = 0;       // of what comes in
    std::vector<float> waiting[SoundChannels];  // less than the encoder takes at once
    int64_t lastPicture = -1, encodedSamples = 0;
};

}
