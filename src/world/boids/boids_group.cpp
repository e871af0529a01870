/*
 * Covers a flock's life outside the frame phases: enabling and disabling, scaling by quality,
 * measuring its mesh and copying its path. Enabling notes the count and cull distance set in the
 * scene, the quality scales from those notes, and disabling puts them back, so repeated enabling
 * doesn't scale twice. The jobs work on the simulation, the culling and the path copies held here,
 * so whatever changes or hands these out must complete both handles first.
 */
#include "world/boids/boids_group.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"
#include "world/boids/boids_manager.h"
#include "world/boids/boids_trace.h"

namespace Draxen::Boids
{

// Flocks up to this size keep their count and cull distance at every quality.
static constexpr int LargestUnscaled = 4;

void BoidsGroup::OnEnable()
{
    // Noted before `OnQualityChanged`, which scales from these two and overwrites the public ones.
    originCount = count;
    originCullDistance = cullDistance;
    OnQualityChanged();
    traceValid = true;
    PrepareTraceData();
    renderer.emplace();
    // Forgetting the last animation makes the next draw set the material up again if there is an
    // animation.
    cachedAni = nullptr;
    // Stays last, because registering tells the main player's script, which may disable the flock
    // again at once and needs it complete for that.
    BoidsManager::instance().RegisterBoidsGroup(this);
}

void BoidsGroup::OnDisable()
{
    // Must come first: running jobs still use the simulation, the culling and the path copies that
    // are emptied below.
    CompleteJobs();
    renderer.reset();
    simulation = {};
    culling = {};
    currentBounds = {};
    tracePoints.clear();
    obstacles.clear();
    lod0DrawCount = lod1DrawCount = lod2DrawCount = boidsCount = currentCount = 0;
    count = originCount;
    cullDistance = originCullDistance;
    BoidsManager::instance().UnregisterBoidsGroup(this);
}

void BoidsGroup::CompleteJobs() const
{
    updateJobHandle.Complete();
    drawJobHandle.Complete();
}

const BoidsSimulation& BoidsGroup::boids() const
{
    CompleteJobs();
    return simulation;
}

// Works from the noted values, so calling it repeatedly doesn't add up. A count of 1000 at a scale
// of 0.5 becomes 500 each time, and rounding up keeps at least one boid for any scale above 0.
void BoidsGroup::OnQualityChanged()
{
    const auto& quality = AppFacade::qualityManager;
    if (originCount <= LargestUnscaled || !quality || !quality->current) return;
    const auto& scales = quality->current->sceneCount;
    count = Mathx::CeilToInt(scales.fishCountScale * static_cast<float>(originCount));
    cullDistance = std::ceil(originCullDistance * scales.fishCullScale);
}

float BoidsGroup::CalcMeshSize(Mesh* source)
{
    if (source == cachedMesh.Get()) return cachedMeshSize;
    // The farthest corner of the bounds as seen from the mesh's origin, a reach that holds however
    // a boid is turned. Centre (1, 0, 0) with extents (2, 2, 1) gives the corner (3, 2, 1) and a
    // size of about 3.74.
    Vector3 farthestCorner;
    for (int axis = 0; axis < 3; ++axis)
        farthestCorner[axis] = std::abs(source->bounds.center[axis]) + source->bounds.extents[axis];
    cachedMesh = source;
    meshSize = cachedMeshSize = std::max(farthestCorner.Length(), 0.2f);
    return meshSize;
}

float BoidsGroup::CalcBoidSize()
{
    if (!useAutoMeshSize) return std::max(meshSize * settings.size.y, 0.1f);
    const float reach = CalcMeshSize(mesh.Get());
    // Takes off 36 percent of the reach, but no more than 0.5: a reach of 1 leaves 0.64, and a
    // reach of 2 leaves 1.5.
    return settings.size.y * (reach - std::min(0.36f * reach, 0.5f));
}

void BoidsGroup::PrepareTraceData()
{
    // The component is looked up while none is known. A failed search clears `traceValid`, which
    // stops further searches until the next enabling.
    if (traceValid && !trace_) trace_ = gameObject().GetComponent<BoidsTrace>();
    traceValid = traceValid && trace_;
    // The path is copied again only when its number of points changes. Disabling empties the copy,
    // so the next enabling starts afresh.
    if (!traceValid || shape != BoidsShape::Trace || !trace_->HasLength() || tracePoints.size() == trace_->points.size()) return;

    tracePoints = trace_->points;
    traceLengths = trace_->sectionLength;
    // Starts as a box without size at the first point; starting from a default one could draw the
    // origin into the bounds.
    traceBounds = {tracePoints.front(), {}};
    for (const Vector3 point : tracePoints) traceBounds.Include(point);
}

void BoidsGroup::Describe(TypeBuilder<BoidsGroup>& t)
{
    t.Name("Draxen.Boids.BoidsGroup").Base<DZBehaviour>();
    t.Saved("shape", &BoidsGroup::shape);
    t.Saved("landspace", &BoidsGroup::landspace);
    t.Saved("flatGroup", &BoidsGroup::flatGroup);
    t.Saved("count", &BoidsGroup::count);
    t.Saved("cullDistance", &BoidsGroup::cullDistance);
    t.Saved("playerObstacleSize", &BoidsGroup::playerObstacleSize);
    t.Saved("settings", &BoidsGroup::settings);
    t.Saved("targetLength", &BoidsGroup::targetLength);
    t.Saved("mesh", &BoidsGroup::mesh);
    t.Saved("material", &BoidsGroup::material);
    t.Saved("ani", &BoidsGroup::ani);
    t.Saved("lodOn", &BoidsGroup::lodOn);
    t.Saved("lod1Mesh", &BoidsGroup::lod1Mesh);
    t.Saved("lod1Material", &BoidsGroup::lod1Material);
    t.Saved("lod2Mesh", &BoidsGroup::lod2Mesh);
    t.Saved("lod2Material", &BoidsGroup::lod2Material);
    t.Saved("lod1Dist", &BoidsGroup::lod1Dist);
    t.Saved("lod2Dist", &BoidsGroup::lod2Dist);
    t.Saved("useAutoMeshSize", &BoidsGroup::useAutoMeshSize);
    t.Saved("meshSize", &BoidsGroup::meshSize);
    t.Saved("useRaycastBounds", &BoidsGroup::useRaycastBounds);
    t.Field<Access::Read>("currentCount", &BoidsGroup::currentCount);
    t.Field<Access::Read>("boidsPosition", &BoidsGroup::boidsPosition);
    t.Method<Access::None>("OnShelved", [](BoidsGroup& flock) {
        flock.active = true, flock.needBounds = false;
        if (flock.originCount == 0) return;  // it was never shown
        // They were noted while the quality scaled them.
        flock.count = flock.originCount, flock.cullDistance = flock.originCullDistance;
    });
}

static const Registered<BoidsGroup> registered;

}
