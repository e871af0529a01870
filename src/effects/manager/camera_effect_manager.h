#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/name_map.h"
#include "host/scene/routine.h"

namespace Draxen::PostProcessing
{
class Blindness;
class ChromaticAberration;
class ColorFilter;
class DepthOfField;
class Glitch;
class Lut;
class PostProcessLayer;
class PostProcessVolume;
class RadialBlurFX;
class ScreenCrush;
class SunShafts;
class UnderWater;
class Vignette;
class Wave;
}

namespace Draxen
{

class SRDataAsset;

/// Switches the looks of the world camera, through one volume of the priority `CAMERA_EFFECT`. Before `InitializeView` every
/// operation does nothing, and every query returns its default.
class CameraEffectManager : public DZ::Core::BaseManager
{
public:
    struct CameraDofParams {
        bool enabled = false;
        float aperture = 0, distance = 0, focalLength = 0, blurStrength = 0;
        Ref<Transform> target;  // in focus, in place of `distance`
    };

    static constexpr std::string_view PLANE_PATH = "Effect/prefabs/camera/ef_screen_crack001.prefab";

    std::vector<const Type*> GetDeps() override;
    void CommonUpdate() override;
    void Destroy() override;

    void InitializeView();  // each call begins with fresh settings
    void SetCloseShotCameraEffect(Entites::Entity* target, bool enable);

    // ---- Radial blur: timed or looping by a clip on the camera, or static
    void SetRadialBlurAvailable(bool available);
    void LoadCameraClip(std::string_view clipPath, std::string_view clipName);
    void RemoveCameraClip(std::string_view clipName);
    void PlayRadialBlur(std::string_view key, float speed);  // the speed shortens the blur, not the clip
    void KillRadialBlur();
    void PlayRadialBlurLoop(std::string_view key);
    void KillRadialBlurLoop();
    void PlayRadialBlurStatic(bool enabled, float strength, Vector2 movingCenter);
    void PlayRadialBlurStatic(bool enabled, float strength, float distance, float colorImpact, float mask, Vector2 movingCenter);

    // ---- Depth of field
    void SetDialogDofParams(Entites::Entity* target, float focusDis, float aperture, float focalLength);  // off without a target
    void SetDialogDofParamsWithoutEntity(float focusDis, int aperture, float focalLength, float blurStrength);
    void EnableCameraDOF(bool enabled);
    void SetCameraDOFAutoFocus(bool enable, int mode);
    void SetCameraDOFAperture(int aperture);
    int GetCameraDOFAperture() const;
    void SetCameraDOFDensity(float density);
    void SetCameraDOFTapFocus(bool tapFocus, Vector2 screenPosition);  // without a tap, on the main player
    void SetCameraDof(const CameraDofParams& params);

    // ---- Overlays
    void PlayScreenCrushLoop();
    void PlayWaterWaveLoop();
    void GetScreenCrushData() {}
    void GetWaterWaveData() {}
    void ShowScreenEffWave(int id) {}
    void SetUnderWater(bool enabled);
    void PlayBlindness(Entites::Entity* target);
    void StopBlindness(Entites::Entity* target);
    void SetSimpleBlindness(bool simple);
    void SetVignette(bool enabled, float intensity, float smoothness, float roundness);
    void SetVignetteColor(Color color, float colorInstensity);
    void SetEyeVignette(bool enabled, float intensity);
    void PlayChromaticAberration(bool enabled, float speed, float strength);
    void SetGlitchEnabled(bool enabled);
    void SetGlitchIntensity(float intensity);

    // ---- Colour. A key that names no style names a lookup texture.
    void SetColorFilter(std::string_view key, float fadeTime, float mask);  // the style that shows fades out first
    void SetColorFilter(std::string_view key, Color color);
    void SetPlayerDeadMode(bool enable);
    void EnableColorFilter(bool enabled);  // of the photograph mode; it wipes the style that shows
    void SetBrightness(float brightness), SetContrast(float contrast), SetSaturation(float saturation);
    float GetBrightness() const, GetContrast() const, GetSaturation() const;
    void UpdateFilterSpecularColor(Color color);
    void PlayColorFilterMaskAnim(std::string_view filterKey, float start, float end, float time);
    void ColorBlendTo(Texture2D* lutBlendTexture, float blendTimeInSec);  // null blends the present one out
    void ResetColorGrading();
    Ref<Texture2D> GetLutByName(std::string_view name);
    void SetStencilPost(bool enable, std::string_view lutName);  // a style that spares the characters

    // ---- Passed on to the camera's layer
    void PauseRender(bool finalBlit);
    void ResumeRender();
    void LensOverayEffect(float durationTimer);
    void* SetTarnLiveRecordState(bool state);
    Ref<RenderTexture> StartTarnLiveRecord(bool isRecord);
    void SetHuaweiSRState(bool state);
    bool GetHuaweiSRState() const;

    bool InitView = false;
    bool editorMode = false;  // stops the work of each frame
    float chromaticAberrationSpeed = 1;

    static void Describe(TypeBuilder<CameraEffectManager>& t);

private:
    struct MaskAnimation {
        float start = 0, end = 0, time = 0;
        float progress = 0;
        bool isRunning = false;
    };

    void EndEffects();
    Ref<SRDataAsset> srDataAsset() const;
    template <auto member, class T>
    static void DescribeSR(TypeBuilder<CameraEffectManager>& t, const char* name);

    bool MayBlur() const;
    bool PlayRadialBlurClip(std::string_view key);
    Routine TimeRadialBlur(float seconds);

    float DepthOf(Vector3 point) const;
    float DepthOfMainPlayer(float missing) const;
    float DepthAt(Vector2 screenPosition) const;

    Routine CrushEffectWaiting();
    void EndScreenCrush();
    Routine WaveEffectWaiting();
    void UpdateBlindnessScale();
    void UpdateChromaticAberration(float deltaTime);

    void ForgetStyles();
    void EndStencilPost();
    void ApplyStyle(std::string_view key, float fadeTime, float mask, Color color);
    void UpdateColorFilterState();
    void UpdateColorFilter(float deltaTime);
    void UpdateColorFilterMaskAnim(float deltaTime);
    void UpdateColorLut(float deltaTime);

    // The view
    Ref<Camera> targetCamera;
    Ref<ClipPlayer> cameraEffectAnim;
    Ref<PostProcessing::PostProcessLayer> postProcessLayer;
    Ref<PostProcessing::PostProcessVolume> postProcessVolume, closeShotPostVolume;
    Ref<PostProcessing::DepthOfField> dofSettings;
    Ref<PostProcessing::Lut> lutSettings;
    Ref<PostProcessing::ColorFilter> colorFilterSettings;
    Ref<PostProcessing::Blindness> blindnessSettings;
    Ref<PostProcessing::Wave> waveSettings;
    Ref<PostProcessing::ScreenCrush> crushSettings;
    Ref<PostProcessing::Vignette> vignetteSettings;
    Ref<PostProcessing::ChromaticAberration> chromaticAberrationSettings;
    Ref<PostProcessing::Glitch> glitch;
    Ref<PostProcessing::UnderWater> underWaterSettings;
    Ref<PostProcessing::SunShafts> sunShafts;  // only to force them off under water

    // Radial blur
    Ref<PostProcessing::RadialBlurFX> radialBlur;
    RoutineRef radialBlurRoutine;
    uint32_t radialBlurEntityId = 0;  // whose routine that is
    bool isRadialBlurAvailable = true, isRadialBlurStatic = false;

    // Overlays
    RoutineRef crushCoroutine;
    Ref<GameObject> crushTemplate, crushObj;
    Ref<Texture> blindnessMaskTex;

    // Colour
    std::string curMode = "NORMAL";     // the last style but for the death look
    std::string targetMode = "NORMAL";  // follows the fade-out
    float fadeSpeed = 0;                // of the strength, by the second
    bool cameraColorFilterEnabled = false, photoColorFilterEnabled = false, playerDeadColorFilterEnabled = false;
    bool stencilReplacesMsaa = false;
    Color playerDeadFilterColor;
    NameMap<Ref<Texture2D>> lutTable;
    MaskAnimation filterMaskAnim;
    bool colorLutBlending = false, colorLutBlendingToNull = false;
    float colorLutBlendingSpeed = 1;
};

}
