#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/render/render_settings.h"
#include "host/scene/component.h"

#include <array>
#include <optional>

namespace Draxen
{

/// The one writer of the global shader values by which characters are lit, apart from the scene. Directions are those in which
/// the light travels; `mainLightFactor` reaches the shaders as the alpha of a colour.
class CharacterLightController : public Component
{
public:
    static CharacterLightController& instance();  // created on first use, on an object that outlives scenes
    static bool ready() { return static_cast<bool>(instance_); }
    static void DestroyInstance();

    // ---- The three modes. While the UI avatar's light or close mode is on, the scene area's light is only remembered.
    void SetSceneAreaLightColor(const Color& color, Vector3 dir, float mainLightFactor);
    void SetUIAvatarModeLight(Light* light, Vector3 sssLightDir, bool resetFog, bool useCharacterModel, bool useDisplayMode);
    void SetCloseModeLight(bool open);  // turns the light half-way towards the camera's direction
    void SetNearModeLight(Light* light);

    bool closeMode = false;

    // ---- All values together
    void SetLightColor(const Color& color, Vector3 dir, float mainLightFactor);
    void ResetLightColor();  // to the weather's
    Color GetLightColor() const;

    // ---- Single values
    void SetLightDir(Vector3 dir);
    void SetHairLightDir(Vector3 dir);
    void SetShadowDir(Vector3 dir);
    void SetShadowDir(const Light* light);
    void SetSkinLightColor(const Color& color, float mainLightFactor);
    void SetSkinAddColor(const Color& color, float mainLightFactor);
    void SetEyeLightColor(const Color& color, float mainLightFactor);
    void SetHairLightColor(const Color& color, float mainLightFactor);
    void SetHairBaseColor(const Color& color, float mainLightFactor);
    void SetClothingLightColor(const Color& color, float mainLightFactor);
    void SetCharacterAmbient(const Color& color);
    void SetSkinMainLightIntensity(float intensity);
    void SetSkinSpecIntensity(float intensity);
    void SetSilkSpecIntensity(float intensity);
    void SetMetalSpecIntensity(float intensity);
    void SetCharacterShadowIntensity(float intensity);

    /// Characters are always lit from the same height: only the heading is that of `lightDir`.
    Vector3 SetRuntimeCharacterLight(const Color& color, Vector3 lightDir);  // returns the direction that they get
    /// Applies that to `lightDir` and to the shadows of the weather's light. Nothing happens without such a light.
    void SetRuntimeCharacterShadowDir(Vector3& lightDir);

    /// What a portrait's light changes.
    struct LightValues {
        std::array<Color, 11> colors;
        std::array<float, 4> intensities;
        Vector4 direction, hairDirection;
        AmbientMode ambientMode;
        ReflectionMode reflectionMode;
        Ref<Texture> reflection;

        static LightValues Now();
        void Apply() const;
    };

    static void Describe(TypeBuilder<CharacterLightController>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    inline static Ref<CharacterLightController> instance_;

    void TurnLightToCamera();

    Ref<Texture> sssTex;
    Vector3 sceneAreaLightDir = Vector3::Forward;
    Ref<Light> uiAvatarModeLight;
    std::optional<LightValues> lightBeforeAvatar;
};

/// Lights the characters by the light on its object while a scene is being edited. In the game it does nothing.
class CharacterLight : public Component
{
public:
    bool isSetCharacterLightInPlaying = false;

    static void Describe(TypeBuilder<CharacterLight>& t);
};

}
