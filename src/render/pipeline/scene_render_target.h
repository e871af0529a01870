#pragma once

#include "core/names.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/component.h"

namespace Draxen::CommandBuf
{
class GrabCommandBuffer;
}

namespace Draxen::RenderPipeline
{

/// Owns the targets into which the camera on its object renders the scene. Every rebuild replaces them: keep none.
class SceneRenderTarget : public Component
{
public:
    /// A bit for each user that needs a depth copy for shaders, whatever the device.
    enum FallbackResolveKey : uint32_t { ByQuality = 1, ByOcean = 2, ByOceanArea = 4, ByClouds = 8 };

    int width = 4, height = 4;
    Rect viewPort;  // of the final picture on the display
    bool HDR = true;
    int msaa = 0;

    // These rebuild the targets. The frame-rate converter has a size of its own.
    void ApplySceneRT();
    void ApplySceneRT(int width, int height, bool hdr, const Rect& viewPort);
    void ApplyConverterSize();
    void ApplySceneRTWithMSAA(int width, int height, int msaa, bool hdr, const Rect& viewPort);

    // These rebuild them when something changes.
    void ApplyMSAA(int samples);
    void DepthSamplingCheck();  // follows the quality settings
    uint32_t fallbackDepthResolveForced() const { return fallbackForced; }
    void SetFallbackDepthResolveForced(uint32_t keys);

    // Null before the first rebuild.
    Ref<RenderTexture> GetColorTarget() const { return renderTarget; }
    Ref<RenderTexture> GetDepthTarget() const { return depthTarget; }
    Ref<RenderTexture> GetDepthTargetForShaders() const { return fallbackDepthTarget ? fallbackDepthTarget : depthTarget; }

    RenderTextureFormat HDRFormat() const { return colorFormat; }  // of the colour target, with or without HDR
    float scale() const { return scale_; }                         // the targets' height relative to the interface camera's
    bool enableDepthSampling() const { return depthSampling; }
    void SetEnableDepthSampling(bool enable);

    /// Makes the copy of the depth at this fraction of its size, or none for 0. Throws before the first rebuild.
    void SetDepthResolveFallback(float finalRatio);
    void FallbackCleanUp();

    static void Describe(TypeBuilder<SceneRenderTarget>& t);

protected:
    void OnPreRender() override;
    void OnDestroy() override;

private:
    void CreateTargets();
    void AnnounceTargets();
    float FallbackRatio() const;  // of the depth's copy to the depth; 0 for no copy
    void CreateFallbackMaterial();
    Ref<CommandBuf::GrabCommandBuffer> grabCB() const;

    Ref<Camera> targetCamera;
    Ref<RenderTexture> renderTarget, depthTarget;  // from the pool
    RenderTextureFormat colorFormat = RenderTextureFormat::RGB111110Float;
    float scale_ = 0;
    bool depthSampling = true;

    float fallbackDepthResolveRatio = 0;  // what the quality asks for
    uint32_t fallbackForced = 0;
    Held<CommandBuffer> fallbackCmdBuf;
    Ref<RenderTexture> fallbackDepthTarget;
    Ref<Material> fallbackBlitMaterial;
};

}
