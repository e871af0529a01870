#pragma once

#include "core/containers/requests.h"
#include "host/scene/component.h"
#include "render/postprocess/drawing/post_process_render_context.h"
#include "render/postprocess/drawing/target_pool.h"
#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/post_process_bundle.h"

namespace Draxen
{
class SRDataAsset;
}

namespace Draxen::PostProcessing
{

/// Turns the picture of the camera on its object into the final one. Before each picture it blends the volumes and records
/// the effects into three command buffers of that camera.
class PostProcessLayer : public Component
{
public:
    using Antialiasing = PostProcessing::Antialiasing;

    Antialiasing antialiasingMode = Antialiasing::None;
    FastApproximateAntialiasing fastApproximateAntialiasing;
    SubpixelMorphologicalAntialiasing subpixelMorphologicalAntialiasing;
    TemporalAntialiasing temporalAntialiasing;

    bool stencilEffect = false;  // pixels with this stencil value get no effects
    int stencilRef = 0, stencilReadMask = 255;
    /// Of several who ask for a stencil the last one gets it. A model that is off takes the request back.
    void AskForStencil(const Ref<Referable>& asker, const PostProcessAnimationAdapter::StencilModel& model);
    bool finalBlitToCameraTarget = false;  // the final picture goes into the colour target, not to the display
    Ref<RenderTexture> additionalBloomRT;  // gets a copy of the bloom
    bool rayTracingOn = false;             // the ray-tracing plug-in sets the uber shader's inputs itself

    // ---- Targets
    Ref<RenderTexture> targetTexture() const { return targetTexture_; }
    void SetTargetTexture(Ref<RenderTexture> texture);  // receives the final picture; the camera takes its aspect
    /// The scene's own targets, which the camera draws into. Null ends their use.
    void SetTargetBuffers(Ref<RenderTexture> colorBuffer, Ref<RenderTexture> depthBuffer);
    void SetTargetViewPort(const Rect& rect) { viewportOverride = rect; }
    void EnableDynamicResolution(bool enable) { useDynamicResolution = enable; }
    Matrix4 GetProjectionMatrix();  // jittered where the picture is

    // ---- Effects. An unknown type throws `std::out_of_range`, and so does any before the layer was first enabled.
    bool haveBundlesBeenInited() const { return !bundles.empty(); }
    PostProcessBundle& GetBundle(const Type& settingsType);
    PostProcessBundle& BundleOf(const PostProcessEffectSettings& settings);
    template <class T>
    Ref<T> GetSettings()  // as last blended
    {
        return static_cast<T*>(GetBundle(typeOf<T>).settings.Get());
    }
    template <class T>
    bool GetEffectEnabled()
    {
        UpdateVolumeSystem();
        return GetSettings<T>()->enabled;
    }
    void OverrideSettings(std::span<const Ref<PostProcessEffectSettings>> baseSettings, float interpFactor);
    void SetCameraFlags();  // asks the camera for the depth and motion textures that the enabled effects read
    void ResetHistory();

    // ---- Captures
    /// Freezes the screen: by disabling the camera, or with `finalBlit` by showing the last picture again and again.
    void PauseRender(bool finalBlit);
    void ResumeRender();
    void LensOverayEffect(float seconds);      // fades from the present picture to the live one
    void* SetTarnLiveRecordState(bool state);  // returns the native handle of the texture that a live stream reads
    Ref<RenderTexture> StartTarnLiveRecord();
    Ref<RenderTexture> StopTarnLiveRecord();  // returns null

    // ---- Super resolution
    void SetHuaweiSRState(bool state);
    bool GetHuaweiSRState() const { return huaweiSRState; }
    Ref<SRDataAsset> GetSRDataAsset() const { return srDataAsset; }

    static void Describe(TypeBuilder<PostProcessLayer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnPreCull() override;
    void OnPreRender() override;

private:
    enum class Output { Display, ColorTarget, CameraTexture, LayerTexture };

    // Life cycle
    void InitBundles();
    void Init();
    void SetupContext();
    bool UsesTargetBuffers() const { return colorTarget && depthTarget; }
    bool UsesTemporalAntialiasing() const;
    void UpdateVolumeSystem();
    void CheckObservers();
    void DisableAllEffects();

    // Stages
    void BuildCommandBuffers();
    void RenderBeforeForwardAlpha();
    void CopySceneImage();
    void RenderTemporalAntialiasing();
    void RenderEffect(PostProcessBundle& bundle, bool useTempTarget);
    void RenderImgEffect(bool needFinalPass);
    void ComposeForFinalPass(PropertySheet& uber);
    void ComposeToOutput(PropertySheet& uber);
    PropertyId TakeTemporary(const ScreenTemporary& wanted);
    /// Lets `render` draw from the source into a new temporary, which becomes the source.
    template <class F>
    PropertyId RenderToTemporary(const ScreenTemporary& wanted, F&& render);

    // Output
    Output output() const;
    void SetFinalDestination();
    void RenderFinalPass();
    int RenderFastApproximateAntialiasing(PropertySheet& sheet);
    bool HandToFrameRateConverter();
    void DrawToOutput(PropertySheet& sheet, int pass, StoreAction depthStore, bool suppressImage);
    void BindDisplay(StoreAction depthStore);
    PropertySheet& HuaweiSRSetup();
    static void ApplyDefaultFlip(PropertyValues& properties);
    void ApplyFlip(PropertyValues& properties) const;
    static bool ConverterComposesInterface();

    // Captures
    void RenderPausedImage();
    void EndPause();
    bool IsLensOverayRunning() const { return durationTimer > 0; }
    void ComposeLastPicture();
    void HandleLensOverayEffect();
    Ref<RenderTexture> TakeCaptureTexture() const;

    Ref<Camera> camera;
    PostProcessRenderContext context;
    std::vector<PostProcessBundle> bundles;  // by `effectIndex`
    Held<PropertySheetFactory> propertySheets;
    PostResourceFactory resources;
    TargetPool targetPool;
    Held<CommandBuffer> beforeForwardAlpha, beforeImgEffect, afterImgEffect;
    Requests<std::optional<PostProcessAnimationAdapter::StencilModel>> stencils;
    bool settingsUpdateNeeded = true;
    bool useDynamicResolution = true;
    int taaFrameIndex = 0;
    bool isJittered = false;  // the camera's projection

    Ref<RenderTexture> targetTexture_, colorTarget, depthTarget;
    Ref<RenderTexture> sceneTempRT;  // a copy of the camera's picture, where that can't be read in place
    std::optional<Rect> viewportOverride;
    bool huaweiSRState = false;
    Ref<SRDataAsset> srDataAsset;

    bool pauseFinalBlit = false;
    Ref<RenderTexture> pauseRenderTarget;             // until the first live picture after the pause
    float totalDurationTimer = 0, durationTimer = 0;  // of the lens overlay
    Ref<RenderTexture> lensOverayTexture;             // null until its first frame
    Ref<RenderTexture> tarnLiveTexture;               // null while nothing is streamed
};

template <class F>
PropertyId PostProcessLayer::RenderToTemporary(const ScreenTemporary& wanted, F&& render)
{
    const PropertyId temporary = TakeTemporary(wanted);
    const TargetId destination = std::exchange(context.destination, temporary);
    render();
    context.source = std::exchange(context.destination, destination);
    return temporary;
}

}
