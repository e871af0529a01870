/*
 * Steps through a looping set of ripple frames, loads the present one when it is asked for and
 * frees loaded ones on request. Advance moves the index from which both getting and releasing
 * start, and each slot remembers whether a load was tried.
 */
#include "weather/layers/ripple_textures.h"

#include "app/const/res_const.h"
#include "core/text.h"
#include "host/render/textures/texture.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

static int FrameBefore(int index)
{
    return (index > 0 ? index : RippleTextures::rippleNormalTextureCount) - 1;
}

RippleTextures::RippleTextures()
{
    for (int i = 0; i < rippleNormalTextureCount; ++i) frames[i].path = Format(ResSceneConst::WEATHER_RAIN_RIPPLE_TEX_FORMAT, i);
    snowParams.path = ResSceneConst::WEATHER_SNOW_PARAMS_TEX_PATH;
}

bool RippleTextures::Advance(float deltaTime)
{
    rainRippleStamp += rainRippleSpeed * deltaTime;
    if (rainRippleStamp <= 1) return false;
    rainRippleStamp -= 1;
    rainRippleIndex = (rainRippleIndex + 1) % rippleNormalTextureCount;
    return true;
}

Texture2D* RippleTextures::GetRippleNormalTexture()
{
    return frames[rainRippleIndex].Get();
}

void RippleTextures::ReleaseRippleNormalTexture()
{
    // With 5 present and the frames before it loaded, the first call frees 4; a second finds 4
    // gone and steps back from it to free 3. Before 0 comes 63.
    int index = FrameBefore(rainRippleIndex);
    if (!frames[index].Release()) {
        index = FrameBefore(rainRippleReleaseIndex);
        frames[index].Release();
    }
    rainRippleReleaseIndex = index;
}

Texture2D* RippleTextures::Slot::Get()
{
    if (!std::exchange(isLoaded, true)) texture = WeatherUtils::LoadResources<Texture2D>(path);
    return texture.Get();
}

bool RippleTextures::Slot::Release()
{
    if (!std::exchange(isLoaded, false)) return false;
    WeatherUtils::UnloadResources(path);
    texture = nullptr;
    return true;
}

}
