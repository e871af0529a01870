#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// The baked shadow, light and tint of the grass below it. Shaders get all five in one vector: each component holds a channel
/// of the tint in its whole part, and one of the other values in its fraction.
class BakeGrassShadow : public Component
{
public:
    static Vector4 Pack(float shadowDay, float shadowNight, float giDay, float giNight, Color tint);
    static void Unpack(Vector4 value, float& shadowDay, float& shadowNight, float& giDay, float& giNight, Color& tint);
    Vector4 packed() const;
    void SetPacked(Vector4 value);
    void ApplyShadow();

    float attachShadowMaskDay = 1, attachShadowMaskNight = 1;
    float attachGILuminanceDay = 0, attachGILuminanceNight = 0;
    Color tintColor = Color::White;
    inline static bool debugMode = false;

    static void Describe(TypeBuilder<BakeGrassShadow>& t);
};

}
