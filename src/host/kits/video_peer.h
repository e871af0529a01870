#pragma once

#include "host/device/video_clip.h"

#include <cstdint>
#include <vector>

namespace host
{

/// The phone's video players. Each object of one of their Java classes plays a `VideoClip`; the picture of the latest
/// "SwapData" lies in memory, where the native library "bufferAddress" says.
class VideoPeer
{
public:
    static void Define();
    static void DefinePictures();  // "bufferAddress", one of the standard native libraries

    /// Planar: Y, then U and V at half the size. Rows are padded to multiples of 32 pixels.
    struct Picture {
        int width = 0, height = 0, stride = 0;
        std::vector<uint8_t> y, u, v;
    };
    static const Picture* PictureOf(int code);  // `code` is the result of "GetCode"

    static inline bool hasNewestBackground = true;  // false: only the first of the background players' classes
};

}
