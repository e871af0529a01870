/*
 * Keeps a chain of ever smaller depth textures for kernels that cull on the GPU. Users open it
 * with a usage bit; the first one has the texture taken from the pool and a command buffer
 * recorded, which draws level 0 and then reduces level by level. Later users just add their bit,
 * and when the last bit is cleared the commands and the texture go. Meanwhile the per-frame loop
 * shifts the camera matrices of the main drawer, OnPreRender renews the depth parameters, and
 * FillHizDepthParams hands all of this to a user's kernel.
 */
#include "render/environment/culling/hiz_depth_drawer.h"

#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"
#include "render/shared_assets.h"

namespace Draxen
{

namespace
{

constexpr char gpuCullingCSPath[] = "Shader/ComputeShaders/HizDepthOcclusion/GpuCulling.compute";
constexpr char hizDepthBlitShaderPath[] = "Shader/ComputeShaders/HizDepthOcclusion/HizDepthBlit.shader";
constexpr char hizDepthMipsCSPath[] = "Shader/ComputeShaders/HizDepthOcclusion/HizDepthMips.compute";
constexpr int GroupSide = 8;  // threads

class HizDepthLoop : public FrameSystem
{
public:
    HizDepthLoop() : FrameSystem(FramePoint::Update, 0) {}

    void OnUpdate() override
    {
        if (HizDepthDrawer::main) HizDepthDrawer::main->RefreshCameraParams();
    }
};

const FrameSystems::Registered<HizDepthLoop> loop;

bool IsOpenGl(const DeviceCaps& caps)
{
    return caps.api == GraphicsApi::OpenGLES3 || caps.api == GraphicsApi::OpenGLCore;
}

/// The largest power of two up to about 0.574 of the screen's side; 0 where that is less than a pixel.
int PyramidSide(int screenSide)
{
    // A side of 1920 gives 10.91 - 0.8, floored to 10, so 1024; 1080 gives 10.08 - 0.8, floored to
    // 9, so 512. A side of 1 gives -1 and must not reach the shift, hence the test below.
    const int power = Mathx::FloorToInt(static_cast<float>(std::log2(screenSide)) - 0.8f);
    return power >= 0 ? 1 << power : 0;
}

}

bool HizDepthDrawer::CheckSupportHizDepth()
{
    const DeviceCaps& caps = DeviceCaps::current();
    return caps.computeShaders && caps.api != GraphicsApi::OpenGLES2 && (!IsOpenGl(caps) || caps.textureBuffers);
}

bool HizDepthDrawer::supportGpuCulling()
{
    const DeviceCaps& caps = DeviceCaps::current();
    // Adds to the demands of the pyramid itself that OpenGL must offer at least four buffers to
    // both vertex and compute shaders. Other interfaces pass without this test.
    return supportHizDepth() &&
           (!IsOpenGl(caps) || (caps.maxBuffersInVertexShaders >= 4 && caps.maxBuffersInComputeShaders >= 4));
}

Ref<ComputeShader> HizDepthDrawer::gpuCullingCS()
{
    static Ref<ComputeShader> shader;
    return SharedAssets::LoadOnce(shader, gpuCullingCSPath);
}

Ref<ComputeShader> HizDepthDrawer::hizDepthMipsCS()
{
    static Ref<ComputeShader> shader;
    return SharedAssets::LoadOnce(shader, hizDepthMipsCSPath);
}

Ref<Material> HizDepthDrawer::hizDepthBlitMaterial()
{
    static Ref<Shader> shader;
    static Ref<Material> material;
    if (shader && material) return material;
    // Reached when either the shader or the material is gone. A material left over from a lost
    // shader is released before a new one takes its place.
    DestroyOwned(material);
    if (SharedAssets::LoadOnce(shader, hizDepthBlitShaderPath)) material = New<Material>(shader.Get());
    return material;
}

Ref<Mesh> HizDepthDrawer::mesh()
{
    static Ref<Mesh> triangle;
    if (triangle) return triangle;
    // The long edge runs from (-3, 1) to (1, -3) and so passes exactly through the corner (-1,
    // -1), which leaves the whole square from -1 to 1 covered. The texture coordinates are
    // (position + 1) / 2, so they run from 0 to 1 within that square.
    constexpr Vector3 vertices[] = {{-3, 1, 0}, {1, 1, 0}, {1, -3, 0}};
    constexpr Vector2 uvs[] = {{-1, 1}, {1, 1}, {1, -1}};
    constexpr int indices[] = {0, 1, 2};
    triangle = New<Mesh>();
    triangle->SetVertices(vertices);
    triangle->SetUvs(0, uvs);
    triangle->SetTriangles(indices);
    return triangle;
}

void HizDepthDrawer::OnEnable()
{
    main = this;
    targetCamera = gameObject().GetComponent<Camera>();
    buffer = Make<CommandBuffer>("DrawHizDepthBuffer");
    if (targetCamera) targetCamera->AddCommandBuffer(hizCommandEvent, buffer);
    FrameSystems::Ensure();
}

void HizDepthDrawer::OnDisable()
{
    // Has to come while the buffer still exists, since closing clears its commands. The buffer is
    // likewise taken off the camera before it is dropped.
    CloseHizDepth(HizDepthAll);
    if (targetCamera) targetCamera->RemoveCommandBuffer(hizCommandEvent, buffer.Get());
    buffer = nullptr;
    if (main.Get() == this) main = nullptr;  // the next camera's may be there already
}

void HizDepthDrawer::OpenHizDepth(uint32_t usage)
{
    if (!supportHizDepth() || !enabled()) return;
    const bool wasActive = hizDepthActive();
    usages |= usage;
    // Once the pyramid is active, a repeated call merely adds its bit. While the depth is not
    // ready the call goes on, so a user that asks every frame also retries the build.
    if (usage == 0 || wasActive) return;
    const auto srt = gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    RefreshDepthTarget(srt && srt->enableDepthSampling() ? srt->GetDepthTarget().Get() : nullptr);
}

void HizDepthDrawer::CloseHizDepth(uint32_t usage)
{
    if (!hizDepthActive()) return;
    // With bits 1 and 32 set, closing 1 leaves 32 and the pyramid stays; closing 32 as well
    // releases it.
    usages &= ~usage;
    if (!hizDepthActive()) ReleaseHizDepth();
}

void HizDepthDrawer::ReleaseHizDepth()
{
    // The recorded commands refer to the texture, so they are cleared before it returns to the
    // pool.
    if (buffer) buffer->Clear();
    ReturnToPool(hizDepth);
}

void HizDepthDrawer::RefreshDepthTarget(RenderTexture* depthBuffer)
{
    if (usages == 0 || !buffer) return;
    ReleaseHizDepth();
    // Just the size of the depth buffer is used here. Its contents are not bound to the blit by
    // this class.
    if (depthBuffer) GetSizeFromScreen(depthBuffer->width(), depthBuffer->height());
    // Stays false for a screen side so small that the pyramid's side comes out as 0, and users
    // then find the pyramid inactive.
    depthReady = depthBuffer && targetCamera && hizDepthWidth >= 1 && hizDepthHeight >= 1;
    if (!depthReady) return;
    CreateHizDepth();
    BuildHizDepthBuffer();
}

void HizDepthDrawer::GetSizeFromScreen(int screenWidth, int screenHeight)
{
    hizDepthWidth = PyramidSide(screenWidth);
    hizDepthHeight = PyramidSide(screenHeight);
    // For 1024 by 512 this is 10, and the parameters become (1024, 512, 9.5, 9). The 1 in the
    // maximum keeps the logarithm away from 0.
    const float mips = std::log2(static_cast<float>(std::max({hizDepthWidth, hizDepthHeight, 1})));  // above level 0
    hizScreenParams = {static_cast<float>(hizDepthWidth), static_cast<float>(hizDepthHeight), mips - 0.5f, mips - 1};
}

void HizDepthDrawer::CreateHizDepth()
{
    // Automatic mips are off because the compute shader fills the levels, and random write is on
    // so that it can.
    hizDepth = RenderTexture::GetTemporary({.width = hizDepthWidth,
                                            .height = hizDepthHeight,
                                            .format = RenderTextureFormat::RFloat,
                                            .mips = true,
                                            .autoMips = false,
                                            .randomWrite = true});
    hizDepth->name = "_HizDepth";
    hizDepth->wrapMode = TextureWrap::Clamp;
    hizDepth->filterMode = FilterMode::Point;
    hizDepth->Create();
}

void HizDepthDrawer::BuildHizDepthBuffer()
{
    buffer->SetRenderTarget(hizDepth);
    if (const auto blit = hizDepthBlitMaterial()) buffer->DrawMesh(mesh().Get(), Matrix4::Identity, blit.Get(), 0, 0);
    ComputeShader* const reduce = hizDepthMipsCS().Get();
    if (!reduce) return;
    // Runs until both sides have been shifted to nothing: 1024 by 512 fills levels 1 to 10. The
    // shorter side reaches 0 first and is held at 1, so level 10 is 1 by 1. Each level reads the
    // one before it, so the order matters.
    for (int mip = 1; (hizDepthWidth | hizDepthHeight) >> mip; ++mip) {
        const int width = std::max(hizDepthWidth >> mip, 1), height = std::max(hizDepthHeight >> mip, 1);
        buffer->SetComputeTexture(reduce, 0, "_SourceTex"_id, {hizDepth.Get(), mip - 1});
        buffer->SetComputeTexture(reduce, 0, "_DestTex"_id, {hizDepth.Get(), mip});
        buffer->SetComputeVector(reduce, "_DestTexSize"_id, {width - 0.5f, height - 0.5f, 0, 0});
        // Rounds the groups up, so that a level of 4 by 4 still gets one group instead of none.
        buffer->Dispatch(reduce, 0, (width + GroupSide - 1) / GroupSide, (height + GroupSide - 1) / GroupSide, 1);
    }
}

void HizDepthDrawer::OnPreRender()
{
    if (!targetCamera) return;
    const float ratio = targetCamera->farClip / targetCamera->nearClip;
    // Chosen so that 1 / (z * depth + w), with the last two parameters, is the distance from the
    // camera. With planes at 0.5 and 1000 and reversed depth, z is 1.999 and w is 0.001: depth 1
    // gives 0.5 and depth 0 gives 1000. Without reversal the two ends swap.
    const Vector2 linear = DeviceCaps::current().reversedDepth ? Vector2{ratio - 1, 1} : Vector2{1 - ratio, ratio};
    hizDepthParams = {linear.x, linear.y, linear.x / targetCamera->farClip, linear.y / targetCamera->farClip};
    if (const auto blit = hizDepthActive() ? hizDepthBlitMaterial() : nullptr)
        blit->SetVector("_HizDepthParams"_id, hizDepthParams);
}

void HizDepthDrawer::RefreshCameraParams()
{
    if (!targetCamera) return;
    // The old matrix must be saved before the new one overwrites it. A second call in the same
    // frame would make both equal and lose the previous view.
    lastCameraVP = currentCameraVP;
    currentCameraVP = Graphics::GpuProjection(targetCamera->projectionMatrix(), true) * targetCamera->worldToCamera();
}

void HizDepthDrawer::FillHizDepthParams(ComputeShader& shader, int kernel) const
{
    // Without an active pyramid the shader's bindings stay as they were, so a user has to check
    // hizDepthActive itself before it relies on them.
    if (!hizDepthActive()) return;
    shader.SetTexture(kernel, "_HizDepthTex"_id, hizDepth.Get());
    shader.SetVector("_HizScreenRes"_id, hizScreenParams);
    shader.SetVector("_HizDepthParams"_id, hizDepthParams);
    shader.SetMatrix("_LastCameraVP"_id, lastCameraVP);
    shader.SetMatrix("_CurrentCameraVP"_id, currentCameraVP);
}

// Records the same bindings into a command buffer, for kernels that are dispatched from there.
// Both overloads must set the same names.
void HizDepthDrawer::FillHizDepthParams(CommandBuffer& cmd, ComputeShader& shader, int kernel) const
{
    if (!hizDepthActive()) return;
    cmd.SetComputeTexture(&shader, kernel, "_HizDepthTex"_id, hizDepth);
    cmd.SetComputeVector(&shader, "_HizScreenRes"_id, hizScreenParams);
    cmd.SetComputeMatrix(&shader, "_LastCameraVP"_id, lastCameraVP);
    cmd.SetComputeMatrix(&shader, "_CurrentCameraVP"_id, currentCameraVP);
    cmd.SetComputeVector(&shader, "_HizDepthParams"_id, hizDepthParams);
}

void HizDepthDrawer::Describe(TypeBuilder<HizDepthDrawer>& t)
{
    t.Name("HizDepthDrawer").Base<Component>();
    t.Saved("hizCommandEvent", &HizDepthDrawer::hizCommandEvent);
}

static const Registered<HizDepthDrawer> registered;

}
