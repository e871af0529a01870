/*
 * Turns a decoded picture into pixels of the wanted size, in two steps. Scale converts size and
 * colours into a frame of its own that still lies as in the film, and CopyTo then carries each
 * plane from there to the target, turning it on the way. The context and the frame are kept
 * between calls and replaced when sizes or formats change, so one scaler must not draw on two
 * threads at once.
 */
#include "host/films/film_scaler.h"

#include "host/render/textures/pixel_image.h"

#include <algorithm>
#include <stdexcept>

extern "C" {
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

namespace host
{

size_t FilmScaler::SizeOf(const AVFrame& picture)
{
    size_t size = 0;
    // Unused entries of the array are null. What counts is the allocated size with its padding, as
    // this is what a kept picture costs.
    for (const AVBufferRef* const plane : picture.buf) size += plane ? plane->size : 0;
    return size;
}

void FilmScaler::Draw(const AVFrame& picture, PixelImage& target)
{
    target.Open();
    PixelImage converted;
    // A target format that FFmpeg doesn't know is drawn as RGBA32 first and converted pixel by
    // pixel at the end.
    const bool isKnown = AvFormatOf(target.format) >= 0;
    if (!isKnown) converted = PixelImage(TextureFormat::RGBA32, target.width, target.height);
    PixelImage& drawn = isKnown ? target : converted;
    drawn.Open();
    const int pixel = static_cast<int>(PixelSize(drawn.format)), row = drawn.width * pixel;
    Scale(picture, AvFormatOf(drawn.format), drawn.width, drawn.height);
    auto* const top = reinterpret_cast<uint8_t*>(drawn.At(0, drawn.height - 1));
    // A negative stride flips the picture. For 4 x 3 pixels of 4 bytes, writing starts at the last
    // row, 32 bytes in, and goes back 16 bytes with each row.
    CopyTo({top, -row, drawn.width, drawn.height, pixel}, 0);  // the bottom row comes first
    if (isKnown) return;
    const size_t count = static_cast<size_t>(target.width) * static_cast<size_t>(target.height);
    CopyPixels(drawn.format, drawn.bytes.data(), target.format, target.bytes.data(), count);
}

void FilmScaler::Draw(const AVFrame& picture, int width, int height, uint8_t* y, uint8_t* u, uint8_t* v, int stride)
{
    Scale(picture, AV_PIX_FMT_YUV420P, width, height);
    CopyTo({y, stride, width, height, 1}, 0);
    // Odd sizes round up, so the last column and row have colour too: 5 pixels of brightness need
    // 3 of colour.
    CopyTo({u, stride / 2, (width + 1) / 2, (height + 1) / 2, 1}, 1);
    CopyTo({v, stride / 2, (width + 1) / 2, (height + 1) / 2, 1}, 2);
}

/// Films that don't name their colour space have that of their size.
static int ColorSpaceOf(const AVFrame& picture)
{
    constexpr int LeastOfHighDefinition = 720;
    if (picture.colorspace != AVCOL_SPC_UNSPECIFIED) return picture.colorspace;
    // The shorter side decides, so a film of 720 x 1280 is treated like one of 1280 x 720.
    return std::min(picture.width, picture.height) >= LeastOfHighDefinition ? SWS_CS_ITU709 : SWS_CS_DEFAULT;
}

void FilmScaler::Scale(const AVFrame& picture, int format, int width, int height)
{
    // The sizes asked for are those of the upright picture, but scaling comes before turning.
    if (quarterTurns % 2) std::swap(width, height);
    if (!scaled || scaled->format != format || scaled->width != width || scaled->height != height) {
        scaled.reset(av_frame_alloc());
        scaled->format = format, scaled->width = width, scaled->height = height;
        CheckAv(av_frame_get_buffer(scaled.get(), 0), "can't scale a film");
    }
    // The call takes the old context over: it gives it back if it still fits, and else frees it
    // and makes another. Releasing it first keeps the handle from freeing it twice.
    scaler.reset(sws_getCachedContext(scaler.release(), picture.width, picture.height, static_cast<AVPixelFormat>(picture.format),
                                      width, height, static_cast<AVPixelFormat>(format), SWS_BILINEAR, nullptr, nullptr,
                                      nullptr));
    if (!scaler)
        throw std::runtime_error("can't scale a film's picture to " + std::to_string(width) + " x " + std::to_string(height));
    constexpr int Same = 1 << 16;
    // Only the source's matrix and range vary. Planes always come out with the default matrix and
    // in limited range, whatever the film has. 1 << 16 is 1.0 in fixed point, for unchanged
    // contrast and saturation.
    sws_setColorspaceDetails(scaler.get(), sws_getCoefficients(ColorSpaceOf(picture)), picture.color_range == AVCOL_RANGE_JPEG,
                             sws_getCoefficients(SWS_CS_DEFAULT), 0, 0, Same, Same);
    sws_scale(scaler.get(), picture.data, picture.linesize, 0, picture.height, scaled->data, scaled->linesize);
}

/// Turns it on the way.
void FilmScaler::CopyTo(const Plane& plane, int number) const
{
    const int stride = scaled->linesize[number], size = plane.pixelSize;
    const int lastColumn = (plane.height - 1) * size, lastRow = (plane.width - 1) * stride;  // of a picture that lies on its side
    struct Way {
        ptrdiff_t start, right, down;  // in bytes of what has been scaled
    };
    // One way for each number of quarter turns, which must be 0 to 3. With one turn, an upright
    // plane of 2 x 3 comes from 3 x 2 scaled pixels: its top left is the first pixel of the lower
    // scaled row, a step right goes up a row, and a step down goes one pixel to the right.
    const Way ways[] = {{0, size, stride},
                        {lastRow, -stride, size},
                        {(plane.height - 1) * stride + (plane.width - 1) * size, -size, -stride},
                        {lastColumn, stride, -size}};
    const Way& way = ways[quarterTurns];
    const uint8_t* row = scaled->data[number] + way.start;
    for (int y = 0; y < plane.height; ++y, row += way.down) {
        uint8_t* const to = plane.start + static_cast<ptrdiff_t>(y) * plane.stride;
        if (way.right == size) {
            std::copy_n(row, plane.width * size, to);
            continue;
        }
        for (int x = 0; x < plane.width; ++x) std::copy_n(row + x * way.right, size, to + x * size);
    }
}

}
