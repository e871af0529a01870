#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Boids
{

class BoidsGroup;

/// A sphere that all flocks keep out of, or with a negative radius inside. It stays where its object was at enabling.
class BoidsObstacle : public Component
{
public:
    float radius = 0;

    const Vector4& obstacle() const { return obstacle_; }

    static void Describe(TypeBuilder<BoidsObstacle>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector4 obstacle_;
};

/// Takes all flocks through the phases of a frame: they move beside the updates, are culled beside the late updates, and are
/// drawn after those.
class BoidsManager : public Shared
{
public:
    struct BoidsGroupDrawInfo {
        Ref<BoidsGroup> script;
        int totalCount, currentCount;
        int lod0DrawCount, lod1DrawCount, lod2DrawCount;
        int lod0MeshTriangles, lod1MeshTriangles, lod2MeshTriangles;
        int64_t drawTriangles;
    };
    struct BoidsDrawInfo {
        int64_t totalCount = 0, currentCount = 0, drawTriangles = 0;
        std::vector<BoidsGroupDrawInfo> groupInfos;
    };

    static constexpr int delayDisableOcclusion = 90;  // frames without a flock until the depth pyramid is given up

    static inline bool enableLOD = true, enableIndirectDraw = true, enableRaycastBounds = true;
    static inline bool enableOcclusion = true;  // the scripts' switch replaces it whenever the first flock comes
    static inline bool enableInteractive = true, enableFollowPlayer = true;
    static inline Ray checkBoundsRay;           // the world camera's line of sight
    static inline float checkBoundsRange = 30;  // metres around it

    static BoidsManager& instance();  // created on first use
    static bool hasInstance() { return static_cast<bool>(instance_); }

    const std::vector<Ref<BoidsGroup>>& GetBoidsGroups() const { return groups; }
    void RegisterBoidsGroup(BoidsGroup* group);  // both tell the main player
    void UnregisterBoidsGroup(BoidsGroup* group);
    void AddObstacle(BoidsObstacle* obstacle) { obstacles.emplace_back(obstacle); }
    void RemoveObstacle(BoidsObstacle* obstacle) { std::erase(obstacles, Ref<BoidsObstacle>(obstacle)); }

    void SetBoidsSystemEnable(bool enable);
    void RefreshBoidsSystemEnable() { SetBoidsSystemEnable(!groups.empty()); }
    void OnQualityChanged();
    void CollectBoidsDrawInfo(BoidsDrawInfo& info) const;

    void BoidsUpdateJobSetup();
    void BoidsDrawJobSetup();
    void BoidsDraw();

    static void Describe(TypeBuilder<BoidsManager>& t);

private:
    static inline Ref<BoidsManager> instance_;

    std::vector<Ref<BoidsGroup>> groups;
    std::vector<Ref<BoidsObstacle>> obstacles;
    int activeGroupCount = 0;  // those that passed the last phase
    int occlusionInactiveFrames = 0;
};

}
