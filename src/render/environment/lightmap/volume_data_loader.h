#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"

#include <string>

namespace Draxen::VolumetricLightmap
{

/// The baked light at one point, as spherical harmonics. The native library fills it.
struct VolumetricLightmapSH {
    Vector4 shAr, shBr, shAg, shBg, shAb, shBb;
    Vector3 shC;
};
static_assert(sizeof(VolumetricLightmapSH) == 27 * sizeof(float));

/// Owns one system of the native library and knows its data file. While its kind is switched off, or without a file, it answers
/// false and zero.
class VolumeDataLoader
{
public:
    enum class Kind : uint8_t { Lightmap, Shadowmap };

    static constexpr float STREAM_LOAD_RADIUS = 16, STREAM_UNLOAD_RADIUS = 20;

    explicit VolumeDataLoader(Kind kind) : kind(kind) {}

    void Create();
    void Relase();

    /// True also for the current file, and for an empty name, which unloads. A file that fails to load still counts as current.
    bool Load(const std::string& file);
    void Unload();
    const std::string& dataFile() const { return dataFile_; }
    bool Valid() const { return system && !dataFile_.empty(); }

    void UpdateStream(Vector3 pos) const;
    bool SampleSH(Vector3 pos, VolumetricLightmapSH& sh) const;  // of a lightmap
    bool SampleShadow(Vector3 pos) const;                        // of a shadow map

    int GetMemory() const;  // bytes
    Bounds GetBounds() const;
    void GetStreamBounds(void (*callback)(Bounds)) const;

private:
    bool IsSwitchedOn() const;
    bool IsInUse() const { return Valid() && IsSwitchedOn(); }

    const Kind kind;
    intptr_t system = 0;
    std::string dataFile_;
};

}
