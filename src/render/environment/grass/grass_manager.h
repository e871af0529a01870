#pragma once

#include "core/engine/current.h"
#include "host/jobs/jobs.h"
#include "host/render/materials/property_block.h"
#include "host/scene/component.h"
#include "render/environment/grass/grass_manager_data.h"
#include "render/environment/grass/instanced_draw_call_sender.h"

namespace Gazon
{

/// Draws the grass of an area. Each frame it culls the tufts, on the main thread or by a job that runs across the late update,
/// chooses a level of detail for each leaf of their tree, and leaves out what was mown.
class GrassManager : public Component
{
public:
    /// Whether the grass keeps the depth pyramid alive, only uses it while others do, or does without.
    enum class GpuOcclusionOpenMode : int { ActiveOn, PassiveOn, Disable };

    static constexpr int LOD_LEVELS = 3;

    inline static Draxen::Current<GrassManager> instance;

    /// The least height, and the scales of density and distance. Call `ApplyRuntimeQualityParameters` after a change.
    inline static Vector4 runtimeQualityParameters = Vector4::One;

    Ref<GrassManagerData> data;
    bool disableDraw = false;
    bool fullVisibility = false;  // culls by distance only
    bool multiThreaded = false;
    InstancedDrawMode gfxMode = InstancedDrawMode::DrawInstanced;                // the quality rules replace it
    std::vector<Vector2> lodParameters{{50, 1}, {200, 1}, {350, 1}, {1000, 0}};  // how far each level reaches, and its density
    float minimumHeight = 0.5f;
    GpuOcclusionOpenMode gpuOcclusionOpenMode = GpuOcclusionOpenMode::ActiveOn;
    bool gpuOcclusionOn = true;       // the game's configuration replaces it
    float meshBoundsExtentScale = 1;  // of a tuft's radius when mowing

    void ApplyRuntimeQualityParameters();

    // ---- The frame
    void PreUpdate();   // draws for the world camera
    void PostUpdate();  // finishes a frame that was culled by the job
    void Draw(const Camera& cam);
    bool Cull(const Camera& cam);  // fills the senders, or has the job do it; false when nothing can be seen

    // ---- Mowing. What was cut stays so across reloads.
    bool IsGrassCuttable(Vector3 pos, float radius);  // some tuft within reach still stands
    void updateGrassIsCut(const Bounds& bounds);      // follows the mowing manager's cuts for the leaves that touch the box
    void ClearGrassCut();

    static void Describe(TypeBuilder<GrassManager>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend Draxen::Current<GrassManager>;
    void OnCurrent();

    // Loading
    void LoadData();
    void CreateRenderDataBuffer();
    void CreateBatches();
    bool hasTree() const { return data && data == GrassManagerData::active && data->culler.rootNode; }

    // Quality
    void ChooseBaseMeshes(float densityScale);
    void ScaleLevels(float densityScale, float distanceScale);
    void ChooseDrawModeForDevice();
    void ApplyGameConfig();

    // Culling
    void SetFrustum(const Camera& cam);
    void ResetSenders();
    bool UpdateVisibilities();
    void ScheduleVisibilityJob();
    template <class Add>
    void CollectVisible(GrassNode& root, Add add) const;
    void CompleteJob() { updateVisibilitiesJobHandle.Complete(); }

    // Drawing
    bool BeginGpuOcclusion();
    void DispatchDraw();

    // Mowing
    bool IsCut(int index) const { return index < std::ssize(isGrassCut) && isGrassCut[index]; }
    bool Reaches(Vector3 center, float radius, const GrassInfoRef& grass) const;

    std::vector<Vector2> serializedLodParameters;  // as authored
    Held<ComputeBuffer> renderDataBuffer;
    PropertyBlock mpb;
    bool hizDepthOcclusionOn = false;  // in this frame
    Held<CommandBuffer> cullingCmb;
    JobHandle updateVisibilitiesJobHandle;
    bool updateVisibilitiesJobDispatched = false;

    // The job reads these and the data: complete it before changing any.
    std::vector<GrassNode*> visibilityNodes;                                // the subtrees that precomputed visibility switches
    std::vector<std::array<InstancedDrawCallSender*, LOD_LEVELS>> senders;  // by grass type; null for a level that it lacks
    std::array<Vector2, LOD_LEVELS> levels;
    SixPlaneFrustum camFrustum;
    Vector3 camPosition;
    std::vector<uint8_t> isGrassCut;  // by tuft
};

}
