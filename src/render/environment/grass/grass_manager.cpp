/*
 * Puts the tufts of the grass data into a GPU buffer, gives each level of detail a draw call
 * sender and a material copy, and draws them every frame. `PreUpdate` culls for the world camera
 * and, without the job, draws at once. With the job, drawing waits for `PostUpdate`, which
 * completes the job first. Senders and material copies live in data that several managers may
 * share, so jobs are completed before that data changes, and a manager that becomes current loads
 * again if its data was unloaded.
 */
#include "render/environment/grass/grass_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/particles/wind.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/environment/trees/speed_tree_wind_manager.h"
#include "render/pipeline/mow_manager.h"
#include "render/property_id.h"

namespace Gazon
{

using Draxen::HizDepthDrawer;
using Draxen::operator""_id;

namespace
{

constexpr int GrassQueue = 2100;

/// A tuft as the shaders read it.
struct GrassRenderData {
    Matrix4 objectToWorld, worldToObject;
    Vector4 variant0;
};
// Two matrices of 64 bytes and a vector of 16. The size is also the buffer's stride, so a change
// here must be matched in the shaders.
static_assert(sizeof(GrassRenderData) == 144);

// Runs one step of the current manager at one point of the frame, and does nothing while there is
// no manager. Step and frame point are template arguments, which makes each pairing a type of its
// own to register.
template <FramePoint when, void (GrassManager::*step)()>
class GrassSystem : public FrameSystem
{
public:
    GrassSystem() : FrameSystem(when, 0) {}

    void OnUpdate() override
    {
        if (GrassManager::instance) (*GrassManager::instance.*step)();
    }
};

using GrassManagerPreUpdateSystem = GrassSystem<FramePoint::BeforeLateUpdate, &GrassManager::PreUpdate>;
using GrassManagerPostUpdateSystem = GrassSystem<FramePoint::LateUpdate, &GrassManager::PostUpdate>;

const FrameSystems::Registered<GrassManagerPreUpdateSystem> preUpdateSystem;
const FrameSystems::Registered<GrassManagerPostUpdateSystem> postUpdateSystem;

}

void GrassManager::OnEnable()
{
    if (instance) instance->CompleteJob();  // it may read the same data
    instance.Join(this);
    FrameSystems::Ensure();
}

void GrassManager::OnCurrent()
{
    if (!data) return GameLog::DevError("GrassManager.LoadData data is null");
    if (!renderDataBuffer || !data->isLoaded()) LoadData();  // another manager with the same data may have unloaded it
    data->SetActive();
    ApplyRuntimeQualityParameters();
    // The marks are cleared before the mowing manager repeats its cuts; the other way round would
    // wipe them out.
    ClearGrassCut();
    if (AppFacade::mowManager) AppFacade::mowManager->CutAgain();
}

void GrassManager::LoadData()
{
    data->Load();
    if (data->grasses.empty()) return;
    CreateRenderDataBuffer();
    CreateBatches();
}

void GrassManager::CreateRenderDataBuffer()
{
    std::vector<GrassRenderData> records;
    records.reserve(data->grasses.size());
    // Records keep the order of the tufts, so an index into the data also finds the record.
    // `matrix()` restores the last row, where a tuft stores its variant; inverting the raw storage
    // would mix light values into the result.
    for (const GrassInfo& grass : data->grasses) records.push_back({grass.matrix(), grass.matrix().Inverse(), grass.variant()});
    renderDataBuffer = Make<ComputeBuffer>(static_cast<int>(records.size()), static_cast<int>(sizeof(GrassRenderData)));
    renderDataBuffer->SetData(records);
}

void GrassManager::CreateBatches()
{
    // Levels and types with the same authored material share one copy. It is made at the first
    // use, when the lookup inserts a null entry.
    std::unordered_map<Ref<Material>, Ref<Material>> copies;
    for (GrassRenderInfo& type : data->grassRenderInfos) {
        for (GrassRenderInfoLOD& lod : type.lods) {
            lod.drawCallSender = std::make_shared<InstancedDrawCallSender>(lod);
            DestroyNow(lod.material.Get());  // of another manager with the same data
            if (!lod.materialRefer) continue;
            Ref<Material>& copy = copies[lod.materialRefer];
            if (!copy) {
                copy = New<Material>(*lod.materialRefer);
                copy->SetBuffer("_RenderDataBuffer"_id, renderDataBuffer.Get());
                copy->SetRenderQueue(GrassQueue);
                copy->hideFlags = HideFlags::NotSaved;
            }
            lod.material = copy;
        }
    }
}

void GrassManager::OnDisable()
{
    CompleteJob();
    // The current manager's job may be reading the same data, which is unloaded below.
    if (instance) instance->CompleteJob();
    // Otherwise `PostUpdate` would try to finish a frame whose buffer and senders are gone.
    updateVisibilitiesJobDispatched = false;
    if (HizDepthDrawer::main) HizDepthDrawer::main->CloseHizDepth(HizDepthDrawer::HizDepthGrass);
    renderDataBuffer = nullptr;
    cullingCmb = nullptr;
    if (data) {
        for (GrassRenderInfo& type : data->grassRenderInfos) {
            for (GrassRenderInfoLOD& lod : type.lods) {
                lod.drawCallSender = nullptr;
                DestroyNow(lod.material.Get());
            }
        }
        data->Unload();
    }
    // Comes last because another manager may become current by it. With the same data, that one
    // then finds it unloaded and loads afresh; had it loaded earlier, the steps above would have
    // destroyed its senders and materials.
    instance.Leave(this);
}

void GrassManager::PreUpdate()
{
    if (const auto camera = Draxen::Manager::CameraManager::worldCamera()) Draw(*camera);
}

void GrassManager::PostUpdate()
{
    // Only a frame that was handed to the job is finished here, and only once. Without the job,
    // `Draw` has drawn already.
    if (!std::exchange(updateVisibilitiesJobDispatched, false)) return;
    CompleteJob();
    // Asked again because the active data may have changed since the job was scheduled.
    if (hasTree()) DispatchDraw();
}

void GrassManager::Draw(const Camera& cam)
{
    if (disableDraw || !Cull(cam)) return;
    // Stays false with the job, so the draw in `PostUpdate` goes without GPU occlusion.
    hizDepthOcclusionOn = !multiThreaded && BeginGpuOcclusion();
    if (multiThreaded) return;
    DispatchDraw();
    // The senders are given this command buffer during `DispatchDraw`, so it is submitted only
    // afterwards.
    if (hizDepthOcclusionOn) Graphics::ExecuteAsync(*cullingCmb, ComputeQueue::Urgent);
}

bool GrassManager::BeginGpuOcclusion()
{
    const Ref<HizDepthDrawer> drawer = HizDepthDrawer::main;
    if (gfxMode != InstancedDrawMode::DrawIndirect || !gpuOcclusionOn || !HizDepthDrawer::supportGpuCulling() || !drawer)
        return false;

    const bool keepsPyramid = gpuOcclusionOpenMode == GpuOcclusionOpenMode::ActiveOn;
    // Withdraws the grass's own request first, so that the next line tells whether others keep the
    // pyramid active.
    if (!keepsPyramid) drawer->CloseHizDepth(HizDepthDrawer::HizDepthGrass);
    const bool hasDepth = drawer->hizDepthActive();  // a pyramid that is opened now is still empty
    if (keepsPyramid) drawer->OpenHizDepth(HizDepthDrawer::HizDepthGrass);
    // In the `ActiveOn` mode the first frame opens the pyramid and draws without occlusion; a
    // later frame finds it active and uses it.
    if (!hasDepth || gpuOcclusionOpenMode == GpuOcclusionOpenMode::Disable) return false;

    const Ref<ComputeShader> shader = HizDepthDrawer::gpuCullingCS();
    if (!shader) return false;
    if (!cullingCmb) cullingCmb = Make<CommandBuffer>("GrassCulling");
    cullingCmb->Clear();
    const int kernel = shader->FindKernel("GrassCulling");
    cullingCmb->SetComputeBuffer(shader.Get(), kernel, "_GrassRenderDataBuffer"_id, renderDataBuffer.Get());
    drawer->FillHizDepthParams(*cullingCmb, *shader, kernel);
    return true;
}

void GrassManager::DispatchDraw()
{
    for (const GrassRenderInfo& type : data->grassRenderInfos) {
        if (type.lods.empty()) continue;
        if (type.lods[0].drawCallSender->grassIndices.size > 0)
            SpeedTreeWindManager::ComputeWindProperties(type.wind.Get(), mpb, true);
        // The larger of both limits holds: with the defaults of 1 and 0.5 it is 1.
        mpb.SetFloat("_GrassSeaHeight"_id, std::max(runtimeQualityParameters.x, minimumHeight));
        if (gfxMode == InstancedDrawMode::DrawIndirect) mpb.SetBuffer("_RenderDataBuffer"_id, renderDataBuffer.Get());

        for (const GrassRenderInfoLOD& lod : type.lods) {
            InstancedDrawCallSender& sender = *lod.drawCallSender;
            switch (gfxMode) {
                case InstancedDrawMode::DrawSingle: sender.DrawSingle(mpb); break;
                case InstancedDrawMode::DrawIndirect: sender.DrawIndirect(mpb, hizDepthOcclusionOn, cullingCmb.Get()); break;
                case InstancedDrawMode::DrawInstanced:
                    // The list must be refilled from this frame's culling before `Draw` uses it.
                    sender.FillInstancedMatrixList();
                    sender.Draw(mpb);
                    break;
            }
        }
    }
}

// Saves the authored settings only. `LoadData` rebuilds the buffer, copies and senders, and the
// static quality parameters belong to no single manager.
void GrassManager::Describe(TypeBuilder<GrassManager>& t)
{
    t.Name("Gazon.GrassManager").Base<Component>();
    t.Saved("data", &GrassManager::data);
    t.Saved("disableDraw", &GrassManager::disableDraw);
    t.Saved("fullVisibility", &GrassManager::fullVisibility);
    t.Saved("multiThreaded", &GrassManager::multiThreaded);
    t.Saved("gfxMode", &GrassManager::gfxMode);
    t.Saved("lodParameters", &GrassManager::lodParameters);
    t.Saved("minimumHeight", &GrassManager::minimumHeight);
    t.Saved("gpuOcclusionOpenMode", &GrassManager::gpuOcclusionOpenMode);
    t.Saved("gpuOcclusionOn", &GrassManager::gpuOcclusionOn);
    t.Saved("meshBoundsExtentScale", &GrassManager::meshBoundsExtentScale);
}

static const Registered<GrassManager> registered;

}
