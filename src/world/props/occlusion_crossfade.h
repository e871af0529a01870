#pragma once

#include "core/containers/ordered_map.h"
#include "core/names.h"
#include "host/physics/ray_hit.h"
#include "host/scene/component.h"

#include <array>

namespace Draxen
{

/// Thins out the trees that stand between the camera and the main player, and lets them recover afterwards.
class OcclusionCrossfade : public Component
{
public:
    float raycastTime = 0.06f;  // seconds between two rays, at least

    Ref<Camera> targetCamera();                    // the world camera unless another is set
    void TreeOcclusionUpdate(bool updateRaycast);  // without a new ray the last hits stay in force

    static void Describe(TypeBuilder<OcclusionCrossfade>& t);

protected:
    void Update() override;
    void OnDisable() override;

private:
    using Renderers = std::vector<Ref<Renderer>>;

    void RecoverTrees();
    void CastRay(const Camera& camera);
    const Renderers* Track(const RayHit& hit);  // null for what is no tree, or can't fade

    Ref<Camera> targetCamera_;
    double nextUpdateTime = 0;
    Vector3 lastCamPosition;
    OrderedMap<Ref<Transform>, Renderers> objToHide;
    Renderers found;
    std::array<RayHit, 5> hitPoints;
    size_t hitCount = 0;
};

}
