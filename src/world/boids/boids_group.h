#pragma once

#include "app/base_manager.h"
#include "world/boids/boids_culling.h"
#include "world/boids/boids_renderer.h"
#include "world/boids/boids_simulation.h"

namespace Draxen::Boids
{

class BoidsTrace;

/// A flock of birds or fish. With a `BoidsTrace` on its object it follows that path. The `BoidsManager` takes it through the
/// three phases of a frame; it may be disabled between any two.
class BoidsGroup : public DZ::Core::DZBehaviour
{
public:
    static constexpr int MaxCount = 1 << 20;

    // ---- Set in the scene
    BoidsShape shape = BoidsShape::Normal;
    bool landspace = false;    // the boids ignore each other and all obstacles
    bool flatGroup = false;    // they keep to a horizontal disc
    int count = 1000;          // from close by; this and the next are scaled by the quality while it is enabled
    float cullDistance = 200;  // the count falls to 0 on the way there
    float playerObstacleSize = 20;
    BoidsSettings settings;
    float targetLength = 0;  // of the path behind its moving point, over which the boids are spread

    Ref<Mesh> mesh, lod1Mesh, lod2Mesh;  // a missing one is the next finer one
    Ref<Material> material, lod1Material, lod2Material;
    Ref<BoidsAnimation> ani;
    bool lodOn = false;
    float lod1Dist = 20, lod2Dist = 50;
    bool useAutoMeshSize = true;
    float meshSize = 0;
    bool useRaycastBounds = false;  // the bounds hold only what lies near the camera's line of sight

    // ---- While it runs
    bool active = true;
    bool needBounds = false;
    Vector3 boidsPosition;  // the centre
    int currentCount = 0;   // simulated in this frame
    int lod0DrawCount = 0, lod1DrawCount = 0, lod2DrawCount = 0;

    Bounds GetBoidsBounds() const { return currentBounds; }  // of those drawn last; zero without `needBounds`
    Ref<BoidsTrace> trace() const { return trace_; }
    const BoidsSimulation& boids() const;  // waits for the jobs

    void OnQualityChanged();
    void AddObstacleModel(const Vector4& obstacle) { obstacles.push_back(obstacle); }  // for the next update
    void SetSpeedFactor(float factor) { speedFactor = factor; }
    void ResetTargets() { validCount = 0; }  // all are spawned again
    void ResetMeshSizeCache() { cachedMesh = nullptr; }
    float CalcMeshSize(Mesh* source);
    Vector3 CalcBoidsPosition();

    // ---- The phases. The first two return whether they scheduled jobs.
    bool SetupUpdateJobs();
    bool DrawSetup(const BoidsCamera& camera);
    void Draw(bool useOcclusion);

    static void Describe(TypeBuilder<BoidsGroup>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void CompleteJobs() const;
    void PrepareTraceData();
    int CalcBoidsCount();
    BoidsFrame DescribeFrame();
    TraceStretch DescribeTrace();
    float CalcBoidSize();
    void SetupMaterial();

    int originCount = 0;
    float originCullDistance = 0;
    float speedFactor = 1;
    std::vector<Vector4> obstacles;

    BoidsSimulation simulation;
    BoidsCulling culling;
    std::optional<BoidsRenderer> renderer;
    JobHandle updateJobHandle, drawJobHandle;
    int boidsCount = 0;  // above 0 only from the update to the end of the draw
    int validCount = 0;  // spawned
    bool currentLodOn = false;
    float currentCellOffset = 0, currentBoidSize = 0;
    Bounds currentBounds;

    Ref<BoidsTrace> trace_;
    bool traceValid = true;
    std::vector<Vector3> tracePoints;  // copies, for the jobs
    std::vector<float> traceLengths;
    Bounds traceBounds;

    Ref<BoidsAnimation> cachedAni;
    Ref<Mesh> cachedMesh;
    float cachedMeshSize = 0;
};

}
