#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "world/lightmaps/lightmap_mode.h"

#include <string>
#include <vector>

namespace Draxen
{

/// One baked variant of a scene's light. A renderer has the same slot in the lists of every variant.
struct LightmapConfig {
    // Of a slot without a lightmap.
    static constexpr Vector4 NoOffset{1, 1, 0, 0}, NoColorDir{1, 0, 0, 0};

    LightmapMode lightmapMode = LightmapMode::Day;
    std::vector<int16_t> lightmapIds;        // 0 to 31; -1 for none
    std::vector<Vector4> lightmapOffsets;    // scale in x and y, offset in z and w
    std::vector<Vector4> lightmapColorDirs;  // x goes to the shaders; a whole part of 0 in w means no lightmap
    Vector2 defaultMad{1, 0};                // scale and bias

    /// Two values in one float: x in its whole part, in steps of 1/32768, and y in its fraction.
    static float PackHalf2(Vector2 v, Vector2 mad = {1, 0});
    static Vector2 UnpackHalf2(float packed, Vector2 mad = {1, 0});
    /// To and from a logarithmic luminance.
    static Vector3 QuantizeLightSamples(Vector3 rgb);
    static Vector3 UnquantizeLightSamples(Vector3 logRgb);

    static void Describe(TypeBuilder<LightmapConfig>& t);
};

/// For a bake tool: assembles the configurations renderer by renderer. They are named like their folders.
class LightmapConfigEncodeHelper
{
public:
    void Clear() { *this = {}; }
    void BeginObject() { currentIndex = -1; }
    int Add(std::string_view configName, int16_t lightmapId, const Vector4& offset, const Vector4& colorDir);  // returns the slot
    void EndObject();  // pads the configurations that it wasn't added to

    std::vector<LightmapConfig> EncodeLightmapConfig() const { return configs; }  // in the order of their first use

private:
    LightmapConfig& Named(std::string_view configName);

    std::vector<std::string> names;
    std::vector<LightmapConfig> configs;
    int currentIndex = -1;
};

}
