#pragma once

#include "activities/home/home_object.h"
#include "core/containers/ordered_map.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/compute_buffer.h"
#include "host/scene/component.h"

namespace Draxen::Home
{

enum class OcclusionState : int {
    PrepareOcclusion,
    OcclusionSleeping,  // too few objects, or no depth pyramid
    OcclusionDisabled,
    DispatchHizDepthOcclusion,
    HizDepthOcclusionRunning,
};

/// Hides the furniture of a home that other things cover: each frame the GPU tests their boxes against the depth pyramid, and
/// the answers come some frames later. The registry of objects outlives the component.
class HomeOcclusionManager : public Component
{
public:
    static constexpr int MAX_QUERY_COUNT = 8192;  // further objects stay visible
    static constexpr int requireObjectCount = 8;  // fewer aren't worth it
    static constexpr char CS_CULLING_KERNEL[] = "VisibilityQueryAABB";

    static void AddObject(int id, GameObject* object);
    static bool UpdateObject(int id, bool onlyBounds);  // false for an unknown id
    static bool RemoveObject(int id);                   // likewise
    static void ResetAllObjects();                      // shows them

    static void SetOcclusionQueryActive(bool active);
    static void SetGpuQueryOcclusionActive() { objectsChanged = true; }
    static bool IsHizDepthOcclusionActive();

    // Notes when answers are requested and when they come, for a file.
    static void StartRecord() { recordActive = true; }
    static void EndRecord();

    OcclusionState state = OcclusionState::PrepareOcclusion;

    static void Describe(TypeBuilder<HomeOcclusionManager>& t);

protected:
    void OnEnable() override;
    void LateUpdate() override;
    void OnDisable() override;

private:
    static void UpdateObject(HomeObject& record, Ref<GameObject> object, bool onlyBounds);
    static void Record(std::string_view what, int bufferId);
    static void OnQueryRequestDone(const Readback& request);

    void AttachTo(Ref<Camera> camera);
    void Evaluate();
    void StartOcclusion();
    void DisableHizDepthOcclusion(OcclusionState next);  // shows all objects
    void PrepareQueryIds();
    void DispatchWithHizDepthOcclusion();

    inline static Ref<HomeOcclusionManager> instance;
    inline static OrderedMap<int, HomeObject> homeObjects;
    inline static int validObjectCount = 0;
    inline static bool objectsChanged = true;
    inline static bool occlusionQueryActive = true, hizDepthOcclusionActive = true;
    inline static bool recordActive = false;
    inline static std::string debugText;

    Ref<Camera> targetCamera;  // carries the commands
    Held<CommandBuffer> checkCommandBuffer;
    std::vector<Bounds> queryData;  // of this frame
    Held<ComputeBuffer> queryDataBuffer;
    std::array<Held<ComputeBuffer>, HomeObject::QueryBufferCount> visibilityResultBuffer;  // a ring
    int resultBufferId = 0;
};

}
