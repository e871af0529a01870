#pragma once

#include "host/maths/values.h"
#include "host/object/object.h"

#include <vector>

namespace host
{

class Light;
class Material;
class Texture;

enum class AmbientMode : int { Sky, ThreeColors, Flat, Custom };
enum class ReflectionMode : int { Sky, Custom };
enum class FogMode : int { Linear = 1, Exponential, ExponentialSquared };

/// The surroundings that light a scene.
class RenderSettings
{
public:
    inline static Ref<Light> sun;
    inline static Ref<Material> skyMaterial;
    inline static AmbientMode ambientMode = AmbientMode::Sky;
    inline static Color ambientSky{0.212f, 0.227f, 0.259f}, ambientEquator{0.114f, 0.125f, 0.133f},
        ambientGround{0.047f, 0.043f, 0.035f};
    inline static float ambientIntensity = 1;
    inline static Vector4 ambientProbe[7];  // light from all sides, as shaders take it
    inline static bool fog = false;
    inline static FogMode fogMode = FogMode::ExponentialSquared;
    inline static Color fogColor{0.5f, 0.5f, 0.5f};
    inline static float fogDensity = 0.01f, fogStart = 0, fogEnd = 300;
    inline static ReflectionMode reflectionMode = ReflectionMode::Sky;
    inline static Ref<Texture> customReflection;
    inline static float reflectionIntensity = 1;

    static void Describe(TypeBuilder<RenderSettings>& t);
};

struct Lightmap {
    Ref<Texture> color, direction, shadowMask;
};

/// The baked light of the scene; a renderer's `lightmapIndex` is a place in the list.
class LightmapSettings
{
public:
    inline static std::vector<Lightmap> lightmaps;

    // By these names a draw without a renderer gives its shader the textures of an entry.
    static constexpr const char *ColorTexture = "_Lightmap", *DirectionTexture = "_LightmapDirection";
};

}
