#pragma once

#include "host/object/ref.h"
#include "weather/names.h"

#include <array>
#include <string>

namespace Draxen::Weather
{

/// The frames of the rain's ripples, loaded as they come up and released one by one, and the snow's texture.
class RippleTextures
{
public:
    static constexpr int rippleNormalTextureCount = 64;
    static constexpr float rainRippleSpeed = 30;  // frames a second

    bool Advance(float deltaTime);        // true when the next frame is due
    Texture2D* GetRippleNormalTexture();  // the present frame
    void ReleaseRippleNormalTexture();    // one frame, going backwards from the present one

    Texture2D* GetSnowParamsTexture() { return snowParams.Get(); }
    bool ReleaseSnowParamsTexture() { return snowParams.Release(); }  // false when it wasn't loaded

    RippleTextures();

private:
    struct Slot {
        std::string path;
        Ref<Texture2D> texture;
        bool isLoaded = false;  // or found missing

        Texture2D* Get();
        bool Release();
    };

    std::array<Slot, rippleNormalTextureCount> frames;
    Slot snowParams;
    float rainRippleStamp = 1;  // in frames
    int rainRippleIndex = 0, rainRippleReleaseIndex = 0;
};

}
