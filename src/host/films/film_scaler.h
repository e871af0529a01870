#pragma once

#include "host/films/av_handles.h"

#include <cstddef>
#include <cstdint>

namespace host
{

struct PixelImage;

/// Draws a film's decoded pictures in any size, upright and in their true colours.
class FilmScaler
{
public:
    int quarterTurns = 0;  // to the right, until the film stands upright

    static size_t SizeOf(const AVFrame& picture);  // in bytes

    /// Stretched to the size of the target.
    void Draw(const AVFrame& picture, PixelImage& target);
    /// As brightness and two planes of colour, which have half the size and half the stride.
    void Draw(const AVFrame& picture, int width, int height, uint8_t* y, uint8_t* u, uint8_t* v, int stride);

private:
    struct Plane {
        uint8_t* start;
        int stride, width, height, pixelSize;
    };
    void Scale(const AVFrame& picture, int format, int width, int height);
    void CopyTo(const Plane& plane, int number) const;

    AvHandle<SwsContext> scaler;
    AvHandle<AVFrame> scaled;  // as it lies in the film. FFmpeg writes beyond the ends of rows, for which this has room.
};

}
