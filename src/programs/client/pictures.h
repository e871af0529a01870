#pragma once

#include "host/render/device/gl/gl_device.h"

#include <string>

/// Draws the game without a window, so that pictures of it can be kept.
class Pictures
{
public:
    /// To be made before the launch. Throws when the folder can't be made, and where nothing can draw.
    explicit Pictures(std::string folder);

    void Take(const std::string& name) const;  // of the last frame

private:
    const std::string folder;
    host::GlDevice device;
};
