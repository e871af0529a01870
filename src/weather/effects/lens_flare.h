#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"
#include "weather/names.h"

namespace Draxen::Weather
{

/// How the images lie in a flare's texture.
enum class FlareType : int { _1Large4Small, _1Laege2Medium8Small, _1Texture, _2x2Grid, _3x3Grid, _4x4Grid };

struct FlareElement {
    int imageIndex = 0;
    float position = 0;  // 0 at the light, 1 at the centre of the screen
    float size = 0.5f;
    Color color = Color::White;
    bool useTintColor = true;  // it takes on the flare's colour
    bool rotate = false;       // towards the light
    bool zoom = true;          // its size follows the brightness
    bool fade = true;          // a tinted colour does

    static void Describe(TypeBuilder<FlareElement>& t);
};

class FlareAsset : public DataAsset
{
public:
    Ref<Texture> FlareTexture;
    FlareType TextureLayout = FlareType::_1Large4Small;
    std::vector<FlareElement> FlareElements;
    bool useFog = false;

    static void Describe(TypeBuilder<FlareAsset>& t);
};

/// On the weather's camera: draws a chain of quads from the main light through the centre of the screen. It fades with the
/// light's visibility, and flickers while the camera moves.
class LensFlare : public Component
{
public:
    Ref<FlareAsset> flare;  // nothing is drawn without one
    Color color = Color::White;
    float brightness = 1, intensity = 1;
    float fadeSpeed = 10;      // per cent with each picture
    LayerMask ignoreLayer;     // what doesn't block the light
    bool directional = false;  // the light is infinitely far
    bool useCustomDir = false;
    Vector3 customDir;

    /// The corners of an image in the texture, inset by `pixOffset`.
    static std::pair<Vector2, Vector2> CalculateFlareGetUVCoords(FlareType layout, int imageIndex, Vector2 pixOffset);

    static void Describe(TypeBuilder<LensFlare>& t);

protected:
    void OnEnable() override { fadeScale = 0; }
    void OnPostRender() override;
    void OnDestroy() override;

private:
    void IntensityAdjust(Vector3 cameraPos);
    void Flicker();
    bool IsLightVisible(const WeatherContext& context) const;
    void DrawFlare(const WeatherContext& context);
    void DrawElement(const FlareElement& element, Vector3 source, float strength) const;
    Vector3 LightDir(const WeatherContext& context) const;

    Ref<Material> flareMat;
    float fadeScale = 0;  // the light's visibility, 0 to 1

    // The flicker. Times are in seconds.
    bool continuous = true;  // a steady phase
    bool ascent = false;     // the next correction goes up
    double nextUpdateTime = 0, intensityUpdateTime = 0;
    float finalIntensity = 0, intensityCorrection = 0;
    Vector3 lastCamPos;
};

}
