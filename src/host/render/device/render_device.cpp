/*
 * Keeps the device in use, and gives the ways of reading pixels that a device has unless it
 * overrides them. `Use` swaps the pointer that `current` follows, and without a device it goes
 * back to the recording one.
 */
#include "host/render/device/render_device.h"

#include "host/render/device/recording_device.h"

#include <algorithm>

namespace host
{

static RenderDevice*& InUse()
{
    static RenderDevice* device = &RecordingDevice::Get();
    return device;
}

RenderDevice& RenderDevice::current()
{
    return *InUse();
}

bool RenderDevice::Read(const Texture& texture, const Rect& area, PixelImage& out)
{
    const PixelImage* pixels = texture.Pixels();
    if (!pixels) return false;
    const int left = Mathx::RoundToInt(area.x), bottom = Mathx::RoundToInt(area.y);
    out.Open();
    // Whole rows are copied only if the area lies inside and the picture has bytes. Else pixels
    // are asked for singly, and those beyond the texture stay as `Open` left them: with `left` at
    // -2, columns 0 and 1.
    const bool isInside = left >= 0 && bottom >= 0 && left + out.width <= pixels->width && bottom + out.height <= pixels->height;
    if (isInside && !pixels->bytes.empty()) {
        for (int y = 0; y < out.height; ++y)
            CopyPixels(pixels->format, pixels->At(left, bottom + y), out.format, out.At(0, y), static_cast<size_t>(out.width));
        return true;
    }
    for (int y = 0; y < out.height; ++y) {
        for (int x = 0; x < out.width; ++x) {
            const int fromX = left + x, fromY = bottom + y;
            if (fromX >= 0 && fromY >= 0 && fromX < texture.width() && fromY < texture.height())
                out.Set(x, y, pixels->Get(fromX, fromY));
        }
    }
    return true;
}

std::function<PixelImage()> RenderDevice::FetchLater(const RenderTexture& target)
{
    // The pixels are copied now, not when the result is called, so later draws can't change it.
    // `target` must have pixels.
    return [pixels = *target.Pixels()] { return pixels; };
}

void RenderDevice::Use(RenderDevice* device)
{
    InUse() = device ? device : &RecordingDevice::Get();
}

}
