#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"
#include "render/quality/quality_levels.h"

namespace Draxen::CommandBuf
{

namespace CommandBufferConst
{
inline constexpr char PRE_OFFSCREEN_COMMAND_BUFFER_NAME[] = "Pre Off-screen Command Buffer";
inline constexpr char GRAB_OFFSCREEN_COMMAND_BUFFER_NAME[] = "Grab and Off-screen Command Buffer";
inline constexpr char OFFSCREEN_BACK_COMMAND_BUFFER_NAME[] = "Off-screen Back Command Buffer";
inline constexpr char NOISE_COMMAND_BUFFER_NAME[] = "UVNoise Command Buffer";
inline constexpr char CLEAR_COLOR_COMMAND_BUFFER_NAME[] = "Clear color Command Buffer";
inline constexpr char SET_SRT_COMMAND_BUFFER_NAME[] = "Set SRT Command Buffer";
inline constexpr char OFFSCREEN_SHADER[] = "Hidden/Velmara Shaders/Util/OffscreenRTBlit";
inline constexpr char GAUSSIAN_BLUR_SHADER[] = "Hidden/Velmara Shaders/Util/Offscreen Blur";
inline constexpr char KEYWORD_OFFSCREEN[] = "OFFSCREEN";
inline constexpr char KEYWORD_NEAREST_DEPTH_UPSAMPLE[] = "NEAREST_DEPTH_UPSAMPLE";
inline constexpr char KEYWORD_UV_NOISE[] = "UV_NOISE";
inline constexpr char KEYWORD_CLEAR_COLOR[] = "CLEAR_COLOR";
}

enum class CommandBufferState : int { NONE, GRAB_ONLY, GRAB_AND_OFFSCREEN };

/// The work of the camera on its object between the opaque and the transparent geometry: a copy of the picture for the
/// water, particles and clouds at a reduced size, small simulations, and two masks. Only the masks are recorded for each frame,
/// the rest on request.
class GrabCommandBuffer : public Component
{
public:
    static inline bool sceneGrabOn = false;  // what the scene's map asks for

    Color BlackAlpha;  // the clear-colour mask where nothing is drawn
    bool useNearestDepthUpsample = false;
    float nearestDepthThreshold = 0.0022f;

    GrabCommandBuffer();

    void SetRendererListDirty() { isDirty = true; }
    void EnableGrab() { isDirty = true; }
    void DisableGrab() { isDirty = true; }
    void SetActive(float size);                       // the copy's size relative to the picture, from the quality settings
    void SetForceGrab(bool isForceGrab, float size);  // from the next recording on
    void SetOffscreenParticleEnable(bool enable) { SetOffscreenUser(isOffscreenParticleEnable, enable); }
    void SetRayMarchingCloudEnable(bool enable) { SetOffscreenUser(isRayMarchingCloudEnable, enable); }
    void OnAddDepthCommandBuffer();  // moves what reads the depth behind a copy that was just attached
    CommandBufferState commandBufferState() const { return state; }

    static bool SupportSeparateAlpha();
    static void checkDepthClip(Quality::UVNoiseQualityLevel level, Material& material);

    static void Describe(TypeBuilder<GrabCommandBuffer>& t);

protected:
    void Start() override { Register(); }
    void OnPreRender() override;
    void OnDestroy() override;

private:
    bool isOffscreenEnable() const { return isOffscreenParticleEnable || isRayMarchingCloudEnable; }
    void SetOffscreenUser(bool& user, bool enable);
    void Register();
    void CleanUp();
    void Rebuild();

    void BuildPreOffscreen();
    void BuildGrabAndOffscreen();
    void BuildNoise();
    void BuildClearColor();
    void BuildSetSceneTarget();
    void BuildOffscreenBack();

    void RecordGrab();
    void RecordSimulations();
    void RecordOffscreen(Material& material);
    Vector2Int OffscreenSize();
    void RecordNoise();
    void RecordClearColor();

    Ref<Camera> targetCamera;
    const Held<CommandBuffer> preOffscreen, grabAndOffscreen, offscreenBack;  // after the sky
    const Held<CommandBuffer> noise, clearColor, setSceneTarget;              // before the transparent geometry
    Ref<Material> offscreenMaterial, gaussianBlurMaterial;
    CommandBufferState state = CommandBufferState::NONE;
    bool isDirty = true;
    bool isOffscreenParticleEnable = false, isRayMarchingCloudEnable = false;
    float sizeRatio = 1, qualitySizeRatio = 1;
    float offscreenRatio = 2;
};

}
