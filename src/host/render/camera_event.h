#pragma once

#include <cstdint>

namespace host
{

/// The places in a camera's picture where command buffers can run.
enum class CameraEvent : uint8_t {
    BeforeForwardOpaque,
    AfterForwardOpaque,
    AfterSkybox,
    AfterImageEffectsOpaque,
    BeforeForwardAlpha,
    AfterForwardAlpha,
    BeforeImageEffects,
    AfterImageEffects,
    None,  // outside any camera
};

}
