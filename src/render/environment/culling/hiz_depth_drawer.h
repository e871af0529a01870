#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/render/camera_event.h"
#include "host/scene/component.h"

namespace Draxen
{

/// On the world camera: keeps a pyramid of the scene's depth for culling on the GPU, from its first user to its last.
class HizDepthDrawer : public Component
{
public:
    enum Usage : uint32_t { HizDepthNormal = 1, HizDepthHome = 2, HizDepthBoids = 16, HizDepthGrass = 32, HizDepthAll = ~0u };

    inline static Ref<HizDepthDrawer> main;         // the last one enabled
    inline static bool enableDepthSampling = true;  // follows the scene render target

    CameraEvent hizCommandEvent = CameraEvent::BeforeForwardAlpha;
    Ref<Camera> targetCamera;

    static bool CheckSupportHizDepth();  // by the device alone
    static bool supportHizDepth() { return enableDepthSampling && CheckSupportHizDepth(); }
    static bool supportGpuCulling();

    // Loaded on first use; null while that fails.
    static Ref<ComputeShader> gpuCullingCS();  // holds the kernels of all users
    static Ref<ComputeShader> hizDepthMipsCS();
    static Ref<Material> hizDepthBlitMaterial();
    static Ref<Mesh> mesh();  // a triangle that covers the screen

    bool hizDepthActive() const { return usages != 0 && depthReady; }
    void OpenHizDepth(uint32_t usage);   // may be repeated every frame
    void CloseHizDepth(uint32_t usage);  // does nothing while the pyramid is not active

    void RefreshDepthTarget(RenderTexture* depthBuffer);  // rebuilds the pyramid; null is no depth
    void RefreshCameraParams();                           // once a frame

    // Bind the pyramid and its parameters to a user's kernel, while it is active.
    void FillHizDepthParams(ComputeShader& shader, int kernel) const;
    void FillHizDepthParams(CommandBuffer& cmd, ComputeShader& shader, int kernel) const;

    static void Describe(TypeBuilder<HizDepthDrawer>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnPreRender() override;  // the camera's planes may have changed

private:
    void GetSizeFromScreen(int screenWidth, int screenHeight);
    void CreateHizDepth();
    void BuildHizDepthBuffer();
    void ReleaseHizDepth();

    uint32_t usages = 0;
    bool depthReady = false;
    Held<CommandBuffer> buffer;
    Ref<RenderTexture> hizDepth;  // from the pool
    int hizDepthWidth = 1024, hizDepthHeight = 512;
    Vector4 hizScreenParams, hizDepthParams;
    Matrix4 lastCameraVP, currentCameraVP;
};

}
