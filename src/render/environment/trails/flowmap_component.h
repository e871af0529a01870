#pragma once

#include "host/maths/vectors.h"
#include "render/environment/trails/night_trail_grass_sea_data.h"
#include "render/environment/trails/trail_effect.h"

#include <array>

namespace Draxen
{

/// Leaves a glowing trail in the grass at night. Each frame in a flowmap area, a pass draws a small texture around the tracked
/// transform from the one before; the plants' shaders get the one before that.
class FlowmapComponent : public Shared, public TrailSettings
{
public:
    static constexpr int RAY_TEST_INTERVAL = 3;  // frames
    static constexpr char FLOWMAP_SHADER_NAME[] = "Hidden/Velmara Shaders/Util/Flowmap";

    inline static bool flowmapOn = false;     // the quality's switch
    inline static bool isInGrassSea = false;  // the areas', also for the next player

    bool isInVaildHeight = false;   // near the ground, at the last test
    bool calculateFlowmap = false;  // the pass is due in this frame
    Ref<Material> flowmapMaterial;

    static Ref<FlowmapComponent> TryGetInstance() { return instance; }
    static Held<FlowmapComponent> GetInstanceOrCreate(Transform* mainEntity);  // without one it tracks the main player

    void Update();     // once a frame
    void OnDestroy();  // the next `GetInstanceOrCreate` makes a new one

    static void OnEnterGrassArea() { isInGrassSea = true; }
    static void OnLeaveGrassArea();

    // Null until the quality and the shader allow the trail.
    Ref<RenderTexture> flowmapDst() const { return flowmapRTs[rtIndexCurrentFrame]; }
    Ref<RenderTexture> flowmapSrc() const { return flowmapRTs[(rtIndexCurrentFrame + 2) % 3]; }
    Ref<RenderTexture> flowmapUsedInGPU() const { return flowmapRTs[(rtIndexCurrentFrame + 1) % 3]; }
    void ChangeFlowmapResolution();  // makes them again, at `flowmapResolution`
    void UpdateRenderTextureArray() { std::ranges::rotate(flowmapRTs, flowmapRTs.end() - 1); }

private:
    struct Footprint {
        Vector3 position;
        float time;
    };

    void LoadSettings();
    void InitializeFlowmap();
    void Track(Transform& target);
    void FindPlayer();

    void Step();
    bool hasMoved() const { return playerPositionCurrentFrame != playerPositionLastFrame; }
    void CheckValidHeightAndTouchGrass();
    bool IsGrassAt(const RayHit& hit);
    void UpdateEffects();
    Vector3 TrailPeak();
    void SendValues();
    Vector3 GetFlowmapCenter(Vector3 position) const;  // the middle of its texel
    Vector2 WorldPositionToUVOffset(Vector3 current, Vector3 last) const { return (last - current).XZ() / coverAreaLength; }

    inline static Held<FlowmapComponent> instance;

    Ref<Transform> transform;
    bool useCustomEntity = false;
    std::array<Ref<RenderTexture>, 3> flowmapRTs;
    size_t rtIndexCurrentFrame = 0;

    bool isFirstFrame = true;
    Vector3 playerPositionCurrentFrame, playerPositionLastFrame, playerPositionBeforeLastFrame;
    std::vector<Footprint> playerPositionInOneSecond;  // the oldest first

    int rayTestFrameCount = 0;
    bool isTouchingGrass = false;
    Ref<Texture2D> pathMap;  // of the terrain: green where there is no grass
    TrailEffect effect;
};

}
