/*
 * Drives the flocks through their three phases by three frame systems, which are switched on when
 * the first flock registers and off when the last one leaves. The update phase hands out the
 * obstacles and starts the movement, the next one starts the culling for the world camera, and the
 * last one draws. The number of flocks with culling under way passes from the second to the third
 * and decides whether there is anything to draw. The drawing also opens the depth pyramid for
 * occlusion and gives it up after a longer pause.
 */
#include "world/boids/boids_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/jobs/frame_system.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/mesh.h"
#include "host/scene/transform.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "world/boids/boids_group.h"

namespace Draxen::Boids
{

namespace
{

// Taking the phase as a template argument gives each phase a type of its own, by which
// `FrameSystems::Get` can tell them apart.
template <FramePoint when, void (BoidsManager::*phase)()>
class BoidsSystem : public FrameSystem
{
public:
    // Starts switched off, so the manager isn't created by a frame that has no flocks;
    // `SetBoidsSystemEnable` switches it on.
    BoidsSystem() : FrameSystem(when, 0) { enabled = false; }
    void OnUpdate() override { (BoidsManager::instance().*phase)(); }
};

using BoidsUpdateJobSetupSystem = BoidsSystem<FramePoint::BeforeUpdate, &BoidsManager::BoidsUpdateJobSetup>;
using BoidsDrawJobSetupSystem = BoidsSystem<FramePoint::BeforeLateUpdate, &BoidsManager::BoidsDrawJobSetup>;
using BoidsDrawSystem = BoidsSystem<FramePoint::LateUpdate, &BoidsManager::BoidsDraw>;

const FrameSystems::Registered<BoidsUpdateJobSetupSystem> updateSetup;
const FrameSystems::Registered<BoidsDrawJobSetupSystem> drawSetup;
const FrameSystems::Registered<BoidsDrawSystem> draw;

Vector4 SphereAt(Vector3 center, float radius)
{
    return {center.x, center.y, center.z, radius};
}

void CloseHizDepth()
{
    if (HizDepthDrawer::main) HizDepthDrawer::main->CloseHizDepth(HizDepthDrawer::HizDepthBoids);
}

/// Returns whether the pyramid was there already, and so can cull this frame.
bool UseHizDepth()
{
    const Ref<HizDepthDrawer> drawer = HizDepthDrawer::main;
    if (!BoidsManager::enableOcclusion || !BoidsManager::enableIndirectDraw || !drawer || !HizDepthDrawer::supportGpuCulling()) {
        CloseHizDepth();
        return false;
    }
    // Read before the opening, which would hide whether the pyramid was already in use. One opened
    // only now can't cull until a later frame.
    const bool wasActive = drawer->hizDepthActive();
    drawer->OpenHizDepth(HizDepthDrawer::HizDepthBoids);
    return wasActive;
}

// Counts the first submesh only, with three indices to a triangle: 36 indices give 12. A mesh that
// is absent or has no submesh gives `missing`.
int TrianglesOf(const Ref<Mesh>& mesh, int missing)
{
    return mesh && mesh->subMeshCount() > 0 ? mesh->GetIndexCount(0) / 3 : missing;
}

}

void BoidsObstacle::OnEnable()
{
    obstacle_ = SphereAt(transform().position(), radius);
    BoidsManager::instance().AddObstacle(this);
}

void BoidsObstacle::OnDisable()
{
    BoidsManager::instance().RemoveObstacle(this);
}

BoidsManager& BoidsManager::instance()
{
    static const Held<BoidsManager> manager = Make<BoidsManager>();
    // Stored as well so that `hasInstance` can answer without creating the manager.
    instance_ = manager;
    return *manager;
}

void BoidsManager::RegisterBoidsGroup(BoidsGroup* group)
{
    // Asked before the flock is added, so only the first one switches the systems on and has the
    // occlusion setting read again.
    if (groups.empty()) SetBoidsSystemEnable(true);
    groups.emplace_back(group);
    if (const auto me = AppFacade::me()) me->OnNotifyNewBoidsGroupCreated(group);  // last: the script may disable it again
}

void BoidsManager::UnregisterBoidsGroup(BoidsGroup* group)
{
    std::erase(groups, Ref<BoidsGroup>(group));
    // Asked after the removal, so the last flock to leave switches the systems off.
    if (groups.empty()) SetBoidsSystemEnable(false);
    if (const auto me = AppFacade::me()) me->OnNotifyBoidsGroupDestroy(group);
}

void BoidsManager::SetBoidsSystemEnable(bool enable)
{
    FrameSystems::Get<BoidsUpdateJobSetupSystem>()->enabled = enable;
    FrameSystems::Get<BoidsDrawJobSetupSystem>()->enabled = enable;
    FrameSystems::Get<BoidsDrawSystem>()->enabled = enable;
    // Once the systems are off, `BoidsDraw` no longer runs to count idle frames, so the pyramid
    // has to be given up here.
    if (!enable)
        CloseHizDepth();
    else if (AppFacade::gameManager)
        enableOcclusion = AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_BOIDS_OCCLUSION);
}

void BoidsManager::OnQualityChanged()
{
    for (const Ref<BoidsGroup>& group : groups) group->OnQualityChanged();
}

void BoidsManager::BoidsUpdateJobSetup()
{
    const auto me = AppFacade::me();
    const Ref<Transform> player = me ? me->positionAgent : nullptr;
    activeGroupCount = 0;
    // The obstacles must be added before the setup, which moves them into the simulation and
    // empties the flock's list. That is why they are handed over anew in every frame.
    for (const Ref<BoidsGroup>& group : groups) {
        if (player) group->AddObstacleModel(SphereAt(player->position(), group->playerObstacleSize));
        for (const Ref<BoidsObstacle>& obstacle : obstacles) group->AddObstacleModel(obstacle->obstacle());
        // The returned bool adds 1 for a flock that scheduled jobs and 0 for the others.
        activeGroupCount += group->SetupUpdateJobs();
    }
}

void BoidsManager::BoidsDrawJobSetup()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    // Set before the flocks are set up, since they copy it into their culling options. Without a
    // camera the old ray stays, but the inactive `BoidsCamera` then keeps them from culling at
    // all.
    if (camera) checkBoundsRay = {camera->transform().position(), camera->transform().forward()};
    BoidsCamera boidsCamera;
    boidsCamera.SetCamera(camera.Get());
    // Counted afresh, because a flock that moved may still have nothing to draw, for instance
    // without a camera.
    activeGroupCount = 0;
    for (const Ref<BoidsGroup>& group : groups) activeGroupCount += group->DrawSetup(boidsCamera);
}

void BoidsManager::BoidsDraw()
{
    if (groups.empty() || activeGroupCount == 0) {
        // Gives the pyramid up once, in the 90th idle frame in a row. The counter then stays at 90
        // and the first test fails, while a shorter pause leaves the pyramid open for the flocks'
        // return.
        if (occlusionInactiveFrames < delayDisableOcclusion && ++occlusionInactiveFrames == delayDisableOcclusion)
            CloseHizDepth();
        return;
    }
    occlusionInactiveFrames = 0;
    // Decided once for the whole frame, so the shared command buffer and all flocks work with the
    // same answer.
    const bool occlusion = UseHizDepth();
    BoidsRenderer::indirectInstancingOn = occlusion;
    // Prepared before the first flock draws and executed after the last, so one pass serves them
    // all.
    if (enableIndirectDraw) BoidsRenderer::PrepareCullingCommandBuffer(occlusion);
    for (const Ref<BoidsGroup>& group : groups) group->Draw(occlusion);
    if (enableIndirectDraw) BoidsRenderer::ExecuteCullingCommandBuffer();
}

void BoidsManager::CollectBoidsDrawInfo(BoidsDrawInfo& info) const
{
    info.totalCount = info.currentCount = info.drawTriangles = 0;
    info.groupInfos.clear();
    for (const Ref<BoidsGroup>& group : groups) {
        // A missing mesh takes the number of the next finer one, just as the drawing falls back to
        // that mesh.
        const int lod0 = TrianglesOf(group->mesh, 0), lod1 = TrianglesOf(group->lod1Mesh, lod0),
                  lod2 = TrianglesOf(group->lod2Mesh, lod1);
        // Widened before multiplying, as an int could overflow: 1048576 boids of 3000 triangles
        // make over 3.1 billion.
        const int64_t drawn =
            int64_t{lod0} * group->lod0DrawCount + int64_t{lod1} * group->lod1DrawCount + int64_t{lod2} * group->lod2DrawCount;
        info.groupInfos.push_back({group, group->count, group->currentCount, group->lod0DrawCount, group->lod1DrawCount,
                                   group->lod2DrawCount, lod0, lod1, lod2, drawn});
        info.totalCount += group->count;
        info.currentCount += group->currentCount;
        info.drawTriangles += drawn;
    }
}

void BoidsObstacle::Describe(TypeBuilder<BoidsObstacle>& t)
{
    t.Name("Draxen.Boids.BoidsObstacle").Base<Component>();
    t.Saved("radius", &BoidsObstacle::radius);
}

void BoidsManager::Describe(TypeBuilder<BoidsManager>& t)
{
    t.Name("Draxen.Boids.BoidsManager").Base<Shared>();
    t.Constructor<>();
}

static const Registered<BoidsObstacle, BoidsManager> registered;

}
