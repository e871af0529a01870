// The track that takes over the lighting which otherwise follows the weather. Its clips add up by their weights, and the game's
// own colours make up what is missing to 1.

#include "character/lighting/character_light_controller.h"
#include "cutscene/environment_handle.h"
#include "cutscene/loan.h"
#include "cutscene/tracks/track_frame.h"
#include "host/render/light.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "render/property_id.h"
#include "render/shadows/shadow_manager.h"
#include "weather/layers/character_component.h"
#include "weather/layers/light_component.h"
#include "weather/weather_system.h"

namespace Draxen::Timeline
{

using Weather::WeatherSystem;

namespace
{

// Blends the clips that control the main light, the light on characters, the shadows and the
// darkening in shaders. Each clip's ProcessFrame only saves the settings that are about to change.
// The mixer then adds the weighted clips into three sums, fills up the characters' and the scene's
// from the game's own light, and writes the results to the weather, the character controller, the
// shadow manager and the shader globals. Clips give back what they saved in Undo, while the
// mixer's Undo ends the darkening. The main light is null until the weather system is ready, so
// its users check it.
Ref<Light> MainLight()
{
    return WeatherSystem::ready() ? WeatherSystem::context().light : nullptr;
}

// Does nothing before the weather system is ready, so Undo can call it ahead of its own check.
void UseCustomCharacterLight(bool use)
{
    if (WeatherSystem::ready()) WeatherSystem::context().useCustomCharacterLight = use;
}

// Tells a Loan how to save and restore a chosen group of light members. The members are template
// arguments, so one type covers both the shadow direction with its strength and the shadow type.
template <auto... settings>
struct LightSetting {
    using Thing = Ref<Light>;

    // The tuple holds copies, not references, so later writes to the light don't change what was
    // saved. The light must exist here, which is why ProcessFrame checks it before borrowing.
    static auto Read(const Thing& light) { return std::tuple(light.Get()->*settings...); }
    static void Restore(const Thing& light, const auto& before)
    {
        // The light may be gone by the time the values come back. std::tie makes a tuple of
        // references, so one assignment writes every member.
        if (light) std::tie(light.Get()->*settings...) = before;
    }
};

}

// Serves two purposes: as a clip with saved values, and as the mixer's `own`, which ReadWeather
// fills with the game's light so that it can be added like a clip. It never writes blended values
// itself.
class MainLightBehaviour : public FrameEffect
{
public:
    // How far the shaders darken characters, scene, sky and baked shadows.
    float presetIntensity = 0, sceneIntensity = 0, skyIntensity = 0, shadowIntensity = 0;

    // Without this, the clip adds nothing to the light on characters and borrows neither the
    // shadow settings nor the shadow direction.
    bool wouldHandleCharacterAndShadow = false;
    Color characterColor{0, 0, 0, 0};
    float cLightInstensity = 1;  // also scales skin, eyes, hair and clothing
    Vector3 characterEuler;
    Color cAmbientColor = Color::White;
    float cAmbientIntensity = 1;
    float silkSpecularIntensity = 1, metalSpecularIntensity = 1;
    // In the mixer's `own`, this is also the direction from which fading character and hair light
    // starts.
    Vector3 shadowEuler;
    float shadowInstensity = 1;  // of the main light
    float characterShadowIntensity = 1;
    float shadowDistance = 5, shadowNearPlaneOffset = 2;

    // These four count only together with the characters.
    bool wouldOverrideSkin = false;
    Color skinColor = Color::White, skinAddColor = Color::Black;
    float skinLightIntensity = 1, skinMLIntensity = 1, skinSpecIntensity = 1;

    bool wouldOverrideEye = false;
    Color eyeColor = Color::White;
    float eyeLightIntensity = 1;

    bool wouldOverrideHair = false;
    Color hairLightColor = Color::White, hairBaseColor = Color::White;
    float hairLightIntensity = 1, hairBaseIntensity = 1;
    Vector3 hairEuler;

    bool wouldOverrideClothing = false;
    Color clothingColor = Color::White;
    float clothingLightIntensity = 1;

    // Independent of the flag for characters, so the shadow type has a loan of its own.
    bool wouldHandleShadowType = false;
    LightShadows shadowType = LightShadows::None;

    // Lets the clip change the light of the scene, which goes through the weather rather than
    // straight to the main light.
    bool wouldHandleLight = false;
    Vector3 euler;
    Color color{0, 0, 0, 0};
    float intensity = 1, lightmapScale = 1, emissionScale = 1;

    /// Becomes a clip that lights characters as the weather does.
    void ReadWeather()
    {
        const WeatherSystem& weather = WeatherSystem::instance();
        const Weather::CharacterSettings& characters = weather.character->current.settings;
        // The intensity is already multiplied in here, so cLightInstensity stays at its default of
        // 1 and doesn't scale the colour twice.
        characterColor = eyeColor = clothingColor = characters.light * characters.intensity;
        cAmbientColor = characters.ambient;
        // The shadow values have to be read before the mixer first applies its sum. Afterwards
        // they would be the cutscene's values, not the game's.
        shadowDistance = QualitySettings::shadowDistance;
        shadowNearPlaneOffset = QualitySettings::shadowNearPlaneOffset;
        if (const auto light = MainLight()) shadowInstensity = light->shadowStrength;
        ReadDirection();
    }
    // Takes the direction from which shadows fall without the clips. It is separate from
    // ReadWeather because the mixer needs it again in each frame that changes the sun.
    void ReadDirection()
    {
        const Ref<Light> light = MainLight();
        if (!light) return;
        const Quaternion sun = WeatherSystem::instance().light->current.settings.scene.rotation;
        const bool hasOwn = light->useCustomShadowDirection;
        // A custom shadow direction on the light takes precedence over the weather's sun. Either
        // one is turned into angles, the form that clips use.
        shadowEuler = (hasOwn ? Quaternion::LookRotation(light->customShadowDirection) : sun).EulerAngles();
    }

    /// Comes before the mixer's, also in a frame that is evaluated during a pause.
    void ProcessFrame(Playable, const FrameData&, Object*) override
    {
        // Tells Undo that there is something to take back.
        hasLit = true;
        const auto light = MainLight();
        // These values must be saved before the mixer's Apply overwrites them in the same frame.
        if (wouldHandleCharacterAndShadow) {
            originalShadowDistance.Borrow(&QualitySettings::shadowDistance);
            originalShadowNearPlaneOffset.Borrow(&QualitySettings::shadowNearPlaneOffset);
            if (light) originalShadow.Borrow(light);
        }
        if (light && wouldHandleShadowType) originalShadowType.Borrow(light);
    }

    static void Describe(TypeBuilder<MainLightBehaviour>& t);

protected:
    void Undo() override
    {
        // Clearing the flag makes a second call, or one without any frame before it, do nothing.
        if (!std::exchange(hasLit, false)) return;
        // The loans come back before the check for the weather system, as they don't need it. If
        // another clip still has weight, the mixer's next frame switches the custom character
        // light on again.
        originalShadowDistance.GiveBack();
        originalShadowNearPlaneOffset.GiveBack();
        originalShadow.GiveBack();
        originalShadowType.GiveBack();
        UseCustomCharacterLight(false);
        if (!WeatherSystem::ready()) return;
        CharacterLightController::instance().ResetLightColor();
        if (WeatherSystem::instance().currentProfile) WeatherSystem::instance().character->OnLightChanged();  // its direction
    }

private:
    bool hasLit = false;
    Loan<GameSetting> originalShadowDistance, originalShadowNearPlaneOffset;
    // Strength and direction are saved together because CharacterLightSum::Apply changes all three
    // members together.
    Loan<LightSetting<&Light::shadowStrength, &Light::useCustomShadowDirection, &Light::customShadowDirection>> originalShadow;
    Loan<LightSetting<&Light::shadows>> originalShadowType;
};

namespace
{

constexpr Color noColor{0, 0, 0, 0};

// Goes through quaternions so that the turn takes the short way round: halfway from a yaw of 350
// to one of 10 lies 0, where averaging the numbers would give 180.
Vector3 Between(Quaternion from, Vector3 to, float t)  // angles
{
    return Quaternion::Slerp(from, Quaternion::Euler(to), t).EulerAngles();
}

// Collects one frame of character light. The order is Add for each clip, then Complete, then
// Apply, and Apply is meant only for a sum with weight.
struct CharacterLightSum {
    bool hasSkin = false, hasEye = false, hasHair = false, hasClothing = false;
    float weights = 0;
    Vector3 euler, shadowEuler, hairEuler;
    Color color = noColor, ambient = noColor, skin = noColor, skinAdd = noColor, eye = noColor;
    Color hairLight = noColor, hairBase = noColor, clothing = noColor;
    float skinMainLight = 0, skinSpecular = 0, silk = 0, metal = 0;
    float shadowStrength = 0, characterShadow = 0, shadowDistance = 0, nearPlaneOffset = 0;

    void Add(const MainLightBehaviour& clip, float weight)
    {
        weights += weight;
        // One clip with the flag is enough to override a part. The values of the other clips still
        // enter the sum by their weights, so those without the flag contribute their skin, eye,
        // hair or clothing fields too.
        hasSkin |= clip.wouldOverrideSkin;
        hasEye |= clip.wouldOverrideEye;
        hasHair |= clip.wouldOverrideHair;
        hasClothing |= clip.wouldOverrideClothing;

        euler += clip.characterEuler * weight;
        shadowEuler += clip.shadowEuler * weight;
        hairEuler += clip.hairEuler * weight;

        // The weight is already contained in this factor, so the colours below must not be
        // multiplied by it again. With cLightInstensity 2 and weight 0.5 it is 1. The ambient
        // light doesn't follow cLightInstensity and takes the weight by itself.
        const float light = clip.cLightInstensity * weight;
        color = color + clip.characterColor * light;
        ambient = ambient + clip.cAmbientColor * clip.cAmbientIntensity * weight;
        skin = skin + clip.skinColor * light;
        skinAdd = skinAdd + clip.skinAddColor * clip.skinLightIntensity * light;
        eye = eye + clip.eyeColor * clip.eyeLightIntensity * light;
        hairLight = hairLight + clip.hairLightColor * clip.hairLightIntensity * light;
        hairBase = hairBase + clip.hairBaseColor * clip.hairBaseIntensity * light;
        clothing = clothing + clip.clothingColor * clip.clothingLightIntensity * light;

        skinMainLight += clip.skinMLIntensity * weight;
        skinSpecular += clip.skinSpecIntensity * weight;
        silk += clip.silkSpecularIntensity * weight;
        metal += clip.metalSpecularIntensity * weight;
        shadowStrength += clip.shadowInstensity * weight;
        characterShadow += clip.characterShadowIntensity * weight;
        shadowDistance += clip.shadowDistance * weight;
        nearPlaneOffset += clip.shadowNearPlaneOffset * weight;
    }

    /// Where the clips fade, the game's own light makes up what is missing to 1. On characters it comes from where shadows do.
    void Complete(const MainLightBehaviour& own)
    {
        // At 0 there is nothing to complete and the division below would fail. From 1 on nothing
        // is missing.
        if (weights <= 0 || weights >= 1) return;
        // The angles are turned aside before Add, which would otherwise mix in the angles of `own`
        // as plain numbers, and are put back after it. With weights at 0.25 and a summed yaw of
        // 22.5, the clips mean 90. From an own yaw of 350 that is a turn of 100 degrees, a quarter
        // of which ends at 15.
        Vector3 turned[] = {euler, hairEuler, shadowEuler};
        for (Vector3& sum : turned) sum = Between(Quaternion::Euler(own.shadowEuler), sum / weights, weights);
        Add(own, 1 - weights);
        std::tie(euler, hairEuler, shadowEuler) = std::tie(turned[0], turned[1], turned[2]);
    }

    void Apply() const
    {
        const Vector3 shadowDirection = DirectionOf(shadowEuler);
        // Characters are still lit through the controller when there is no main light.
        if (const auto light = MainLight()) {
            light->useCustomShadowDirection = true;
            light->customShadowDirection = shadowDirection;
            light->shadowStrength = shadowStrength;
        }

        CharacterLightController& characters = CharacterLightController::instance();
        characters.SetLightColor(color, DirectionOf(euler), 0);
        characters.SetCharacterAmbient(ambient);
        // Parts that no clip overrides are not touched here. Undo of the clips resets the
        // controller's colours.
        if (hasSkin) {
            characters.SetSkinLightColor(skin, 0);
            characters.SetSkinAddColor(skinAdd, 0);
            characters.SetSkinMainLightIntensity(skinMainLight);
            characters.SetSkinSpecIntensity(skinSpecular);
        }
        if (hasEye) characters.SetEyeLightColor(eye, 0);
        if (hasHair) {
            characters.SetHairLightColor(hairLight, 0);
            characters.SetHairBaseColor(hairBase, 0);
            characters.SetHairLightDir(DirectionOf(hairEuler));
        }
        if (hasClothing) characters.SetClothingLightColor(clothing, 0);
        characters.SetSilkSpecIntensity(silk);
        characters.SetMetalSpecIntensity(metal);
        // The controller gets the same direction as the main light above, so both agree on where
        // shadows fall.
        characters.SetShadowDir(shadowDirection);

        Manager::ShadowManager::UpdateShadowDistance(shadowDistance, false);
        Manager::ShadowManager::UpdateShadowNearPlaneOffset(nearPlaneOffset);
    }

private:
    static Vector3 DirectionOf(Vector3 degrees) { return Quaternion::Euler(degrees) * Vector3::Forward; }
};

// Collects the light of the scene. Complete has to follow the last Add, as the mixer hands the
// sums straight to the weather.
struct WorldLightSum {
    Vector3 euler;
    Color color = Color::Black;
    float weights = 0, intensity = 0, lightmapScale = 0, emissionScale = 0;

    void Add(const MainLightBehaviour& clip, float weight)
    {
        weights += weight;
        euler += clip.euler * weight;
        color = color + clip.color * weight;
        intensity += clip.intensity * weight;
        lightmapScale += clip.lightmapScale * weight;
        emissionScale += clip.emissionScale * weight;
    }

    void Complete(const Weather::SceneLightSettings& own)
    {
        // Unlike the sum for characters, this one also completes a weight of 0, which yields
        // exactly the weather's own light. The mixer relies on that to restore it.
        const float missing = 1 - weights;
        if (missing <= 0) return;
        // Without weight the division is skipped, and the step of 0 leaves the weather's rotation.
        euler = Between(own.rotation, weights > 0 ? euler / weights : euler, weights);
        color = color + own.color * missing;
        // A clip of intensity 3 at weight 0.25 over an own intensity of 1 gives 0.75 + 0.75 = 1.5.
        intensity += own.intensity * missing;
        lightmapScale += own.lightmapScale * missing;
        emissionScale += own.emissionScale * missing;
    }
};

// Has no Complete: what is missing to 1 counts as no darkening. A presetIntensity of 0.8 at weight
// 0.5 writes 0.4.
struct DarknessSum {
    bool isUsed = false;
    float character = 0, scene = 0, sky = 0, bakedShadow = 0;

    void Add(const MainLightBehaviour& clip, float weight)
    {
        // Set by every clip with weight, whatever its flags, so the mixer also uses it to tell
        // whether any clip is active.
        isUsed = true;
        character += clip.presetIntensity * weight;
        scene += clip.sceneIntensity * weight;
        sky += clip.skyIntensity * weight;
        bakedShadow += clip.shadowIntensity * weight;
    }

    void Apply() const
    {
        ShaderGlobals::SetFloat("_DarkCharacterCtrlTimeline"_id, isUsed ? 1.0f : 0.0f);
        ShaderGlobals::SetFloat("_DarkCharacterScale"_id, character);
        ShaderGlobals::SetFloat("_BakedShadowBase"_id, bakedShadow);
        // The shader reads the scene from x and the sky from y.
        ShaderGlobals::SetVector("_DarkWorldScale"_id, {scene, sky, 0, 0});
    }
};

}

// Runs after the clips have saved the settings. It keeps little between frames: what it has to
// undo, and the game's light to fade from.
class MainLightMixerBehaviour : public FrameEffect, public IRequireEnv
{
public:
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        CharacterLightSum characters;
        WorldLightSum world;
        DarknessSum darkness;
        std::optional<LightShadows> shadowType;
        for (const auto& [clip, weight, input, index] : Inputs<MainLightBehaviour>(node)) {
            if (weight <= 0) continue;
            if (clip.wouldHandleCharacterAndShadow) characters.Add(clip, weight);
            if (clip.wouldHandleLight) world.Add(clip, weight);
            // Shadow types can't be blended, so the last clip with weight wins.
            if (clip.wouldHandleShadowType) shadowType = clip.shadowType;
            darkness.Add(clip, weight);
        }
        // The exchange must stand before the check of hasLitWorld. Otherwise the flag would stay
        // unset whenever that check fails, and Undo would leave the darkening on.
        if (darkness.isUsed && !std::exchange(hasDarkened, true) && !hasLitWorld) own.ReadWeather();  // not after a pause
        // The exchange returns the previous frame's state and the second operand reads the new
        // one. The block therefore runs while clips light the scene and for one more frame after
        // them, in which Complete yields the weather's own light.
        if (std::exchange(hasLitWorld, world.weights > 0) || hasLitWorld) {
            if (characters.weights > 0) UseCustomCharacterLight(false);  // the weather's light on them follows the sun
            const auto weather = StoryTelling::EnvironmentHandle::GetWeather(env);
            world.Complete(weather->OwnLight());
            weather->ModifyMianlight(world.euler, world.color, world.intensity, world.lightmapScale, world.emissionScale);
            // The sun has just been changed, so the direction is read again before characters fade
            // from it below.
            own.ReadDirection();
        }
        characters.Complete(own);
        // No clip has weight. This comes after the block above so that the last frame can still
        // restore the scene's light.
        if (!darkness.isUsed) return Undo();
        // Also switches the custom light off when the active clips leave the characters alone.
        UseCustomCharacterLight(characters.weights > 0);
        if (characters.weights > 0) characters.Apply();
        if (const auto light = MainLight(); light && shadowType) light->shadows = *shadowType;
        darkness.Apply();
        CharacterLightController::instance().SetCharacterShadowIntensity(characters.characterShadow);
    }

protected:
    void Undo() override
    {
        if (!std::exchange(hasDarkened, false)) return;
        // An empty sum writes 0 to the switch and to all the scales.
        DarknessSum().Apply();
        CharacterLightController::instance().SetCharacterShadowIntensity(1);
    }

private:
    // The first is cleared by Undo. The second follows the scene's weights alone and survives
    // Undo.
    bool hasDarkened = false, hasLitWorld = false;
    MainLightBehaviour own;  // the light on characters without the clips
};

using MainLightClip = SimpleClip<"Draxen.Timeline.MainLightClip", MainLightBehaviour, Can::Blend>;
using MainLightTrack = SimpleTrack<"Draxen.Timeline.MainLightTrack", MainLightMixerBehaviour>;

// The strings name the saved fields, unusual spellings included, so renaming a member must leave
// its string as it is.
void MainLightBehaviour::Describe(TypeBuilder<MainLightBehaviour>& t)
{
    t.Name("Draxen.Timeline.MainLightBehaviour").Base<PlayableBehaviour>();
    t.Saved("presetIntensity", &MainLightBehaviour::presetIntensity);
    t.Saved("sceneIntensity", &MainLightBehaviour::sceneIntensity);
    t.Saved("skyIntensity", &MainLightBehaviour::skyIntensity);
    t.Saved("shadowIntensity", &MainLightBehaviour::shadowIntensity);
    t.Saved("wouldHandleCharacterAndShadow", &MainLightBehaviour::wouldHandleCharacterAndShadow);
    t.Saved("characterColor", &MainLightBehaviour::characterColor);
    t.Saved("cLightInstensity", &MainLightBehaviour::cLightInstensity);
    t.Saved("characterEuler", &MainLightBehaviour::characterEuler);
    t.Saved("cAmbientColor", &MainLightBehaviour::cAmbientColor);
    t.Saved("cAmbientIntensity", &MainLightBehaviour::cAmbientIntensity);
    t.Saved("wouldOverrideSkin", &MainLightBehaviour::wouldOverrideSkin);
    t.Saved("skinColor", &MainLightBehaviour::skinColor);
    t.Saved("skinAddColor", &MainLightBehaviour::skinAddColor);
    t.Saved("skinLightIntensity", &MainLightBehaviour::skinLightIntensity);
    t.Saved("skinMLIntensity", &MainLightBehaviour::skinMLIntensity);
    t.Saved("skinSpecIntensity", &MainLightBehaviour::skinSpecIntensity);
    t.Saved("wouldOverrideEye", &MainLightBehaviour::wouldOverrideEye);
    t.Saved("eyeColor", &MainLightBehaviour::eyeColor);
    t.Saved("eyeLightIntensity", &MainLightBehaviour::eyeLightIntensity);
    t.Saved("wouldOverrideHair", &MainLightBehaviour::wouldOverrideHair);
    t.Saved("hairLightColor", &MainLightBehaviour::hairLightColor);
    t.Saved("hairLightIntensity", &MainLightBehaviour::hairLightIntensity);
    t.Saved("hairBaseColor", &MainLightBehaviour::hairBaseColor);
    t.Saved("hairBaseIntensity", &MainLightBehaviour::hairBaseIntensity);
    t.Saved("hairEuler", &MainLightBehaviour::hairEuler);
    t.Saved("wouldOverrideClothing", &MainLightBehaviour::wouldOverrideClothing);
    t.Saved("clothingColor", &MainLightBehaviour::clothingColor);
    t.Saved("clothingLightIntensity", &MainLightBehaviour::clothingLightIntensity);
    t.Saved("silkSpecularIntensity", &MainLightBehaviour::silkSpecularIntensity);
    t.Saved("metalSpecularIntensity", &MainLightBehaviour::metalSpecularIntensity);
    t.Saved("shadowEuler", &MainLightBehaviour::shadowEuler);
    t.Saved("shadowInstensity", &MainLightBehaviour::shadowInstensity);
    t.Saved("characterShadowIntensity", &MainLightBehaviour::characterShadowIntensity);
    t.Saved("shadowDistance", &MainLightBehaviour::shadowDistance);
    t.Saved("shadowNearPlaneOffset", &MainLightBehaviour::shadowNearPlaneOffset);
    t.Saved("wouldHandleShadowType", &MainLightBehaviour::wouldHandleShadowType);
    t.Saved("shadowType", &MainLightBehaviour::shadowType);
    t.Saved("wouldHandleLight", &MainLightBehaviour::wouldHandleLight);
    t.Saved("euler", &MainLightBehaviour::euler);
    t.Saved("color", &MainLightBehaviour::color);
    t.Saved("intensity", &MainLightBehaviour::intensity);
    t.Saved("lightmapScale", &MainLightBehaviour::lightmapScale);
    t.Saved("emissionScale", &MainLightBehaviour::emissionScale);
}

static const Registered<MainLightBehaviour, MainLightClip, MainLightTrack> registered;

}
