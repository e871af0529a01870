#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

namespace host
{

class Shader;

enum class LightType : int { Spot, Directional, Point, Area, FastPoint };
enum class LightShadows : int { None, Hard, Soft };
enum class LightBake : int { Realtime, Mixed, Baked };
enum class MixedLighting : int { IndirectOnly, Subtractive, ShadowMask };

class Light : public Component
{
public:
    LightType type = LightType::Point;
    Color color = Color::White;
    float intensity = 1, range = 10, spotAngle = 30, innerSpotAngle = 21.8f;
    float bounceIntensity = 1, colorTemperature = 6570;
    LayerMask cullingMask = -1;
    int renderMode = 0;
    bool isBaked = false;  // its light is in the lightmaps, and in which way:
    LightBake bakeType = LightBake::Realtime;
    MixedLighting mixedLighting = MixedLighting::IndirectOnly;
    int shadowMaskChannel = -1, probeShadowIndex = -1;
    LightShadows shadows = LightShadows::None;
    float shadowStrength = 1, shadowBias = 0.05f, shadowNormalBias = 0.4f, shadowNearPlane = 0.2f;
    int shadowResolution = -1;        // -1: as the quality settings say
    int customShadowResolution = -1;  // texels a side; -1: as `shadowResolution`
    bool useCustomShadowDirection = false;
    Vector3 customShadowDirection;

    static const std::vector<Ref<Light>>& All();  // all enabled ones, in the order of enabling

    static void Describe(TypeBuilder<Light>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// The engine's own flare around a light.
class LightFlare : public Component
{
public:
    static Ref<Shader> shader();  // what it is drawn with, for those who draw flares themselves

    static void Describe(TypeBuilder<LightFlare>& t);
};

}
