#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Quality
{

struct CustomDetailQuality;

/// The level of the shaders of each family: 1 low, 2 mobile, 3 normal.
class ShaderQuality : public Shared
{
public:
    int effectMatQuality = 0, grassMatQuality = 0, sceneMatQuality = 0, characterMatQuality = 0, postFXMatQuality = 0;

    ShaderQuality() = default;
    explicit ShaderQuality(const CustomDetailQuality& quality);
    ShaderQuality(int effect, int grass, int scene, int character, int postFX);

    bool EqualQuality(const ShaderQuality* other) const;  // false for none
    std::string ToString() const;

    static void Describe(TypeBuilder<ShaderQuality>& t);
};

}
