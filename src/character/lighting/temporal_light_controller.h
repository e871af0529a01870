#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Lets scripts light characters differently for a while: by overriding the weather's main light, and by up to two point lights.
/// It exists from `Initialize` to `DestroyTemperalLighting`.
class TemporalLightController : public Component
{
public:
    static constexpr int MaxPointLights = 2;

    static void Initialize();
    static Ref<TemporalLightController> instance() { return instance_; }
    static bool ready() { return static_cast<bool>(instance_); }
    void DestroyTemperalLighting();

    // ---- The main light. Directions are in the main player's frame.
    Ref<Light> mainLight() const;
    static Quaternion CalculateWorldLightDir(Transform& player, Vector3 localDirection);
    void ApplyMainLightSettings(Vector3 mainLightDirection, const Color& mainLightColor, float mainLightIntensity);
    void ApplyMainLightDir(Vector3 mainLightDirection);
    void ApplyMainLightColor(const Color& mainLightColor);
    void ApplyMainLightIntensity(float mainLightIntensity);
    void RevertMainLightSettings();

    // ---- Point lights. An index outside the two slots throws `std::out_of_range`; an empty slot is ignored.
    void AddPointLight();  // white, at the main player's camera target
    void AddPointLight(const Color& lightColor, float intensity, Vector3 worldPosition);
    void RemovePointLight();  // the last one added
    void ApplyPointLightSettings(int index, const Color& color, Vector3 worldPosition, float intensity);
    void ApplyPointLightSettings(int index, const Color& color, float screenPosX, float screenPosY, float depth, float intensity);
    void ApplyPointLightColor(int index, const Color& color);
    void ApplyPointLightWorldPosition(int index, Vector3 worldPosition);
    void ApplyPointLightScreenPosition(int index, float screenPosX, float screenPosY, float depth);
    void ApplyPointLightIntensity(int index, float intensity);
    /// From pixels of the world camera, as its `WorldToScreenPoint` gives them. A negative depth means that of the main player's
    /// camera target.
    static Vector3 ConvertScreenPos2WorldPos(float screenPosX, float screenPosY, float depth);

    int pointLightCount() const { return pointLightCount_; }
    void SetPointLightCount(int count);
    const std::vector<Ref<Light>>& pointLights() const { return pointLights_; }
    void SetPointLights(std::vector<Ref<Light>> lights);

    static void Describe(TypeBuilder<TemporalLightController>& t);

private:
    void OverrideMainLight(Light& light, Quaternion rotation, Color color, float intensity);
    Light* PointLight(int index) const;

    inline static Ref<TemporalLightController> instance_;

    std::vector<Ref<Light>> pointLights_{MaxPointLights};
    int pointLightCount_ = 0;
};

}
