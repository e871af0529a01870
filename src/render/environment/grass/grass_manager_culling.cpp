/*
 * Picks, for one camera, the tufts that each draw call sender will draw. Cull ends the previous
 * job, copies the level limits, sets the frustum, empties the senders and then fills them, on this
 * thread or in a scheduled job. Both ways share one walk of the culling tree, in which a leaf's
 * distance picks its level and the level picks the share of its tufts. After a job is dispatched
 * the senders are still filling when Cull returns, so CompleteJob has to come before they are read
 * or the data changes.
 */
#include "render/environment/grass/grass_manager.h"

#include "host/render/camera.h"
#include "host/scene/transform.h"
#include "render/environment/culling/visibility_runtime.h"

namespace Gazon
{

static constexpr int VisibilityPack = 1000, VisibilityNodeCount = 64;
static constexpr int MostNodesWalkedAlone = 16;

bool GrassManager::Cull(const Camera& cam)
{
    // The last job may still be adding to the senders that are emptied below, so it has to end
    // first.
    CompleteJob();
    updateVisibilitiesJobDispatched = false;
    if (!hasTree() || !renderDataBuffer || lodParameters.size() < LOD_LEVELS) return false;
    std::copy_n(lodParameters.begin(), LOD_LEVELS, levels.begin());
    SetFrustum(cam);
    ResetSenders();
    return UpdateVisibilities();
}

void GrassManager::SetFrustum(const Camera& cam)
{
    constexpr float Far = 1000000;
    constexpr std::array<Plane, 6> everywhere{{{Vector3::Left, Far},
                                               {Vector3::Right, Far},
                                               {Vector3::Up, Far},
                                               {Vector3::Down, Far},
                                               {Vector3::Forward, Far},
                                               {Vector3::Back, Far}}};
    std::array<Plane, 6> planes = fullVisibility ? everywhere : cam.FrustumPlanes();
    camPosition = cam.transform().position();
    if (!fullVisibility) {
        const Vector3 normal = planes[5].normal.Normalized();
        const Vector3 farthest = camPosition + cam.transform().forward() * levels.back().x;
        // Moves the far plane to the reach of the last level, through the point `farthest`. With a
        // normal of (0, 0, -1), a camera at z = 10 looking along +z and a reach of 50, the
        // distance is 60; a tuft at z = 40 then lies 20 on the inner side.
        planes[5] = {normal, -Vector3::Dot(normal, farthest)};
    }
    camFrustum.SetCone(planes);
    camFrustum.SetFrontAndBack(planes[4], planes[5]);
}

void GrassManager::ResetSenders()
{
    senders.clear();
    for (const GrassRenderInfo& type : data->grassRenderInfos) {
        // Starts out with null senders, so levels that the type lacks stay null and CollectVisible
        // skips them.
        auto& ofType = senders.emplace_back();
        for (size_t level = 0; level < LOD_LEVELS && level < type.lods.size(); ++level) {
            ofType[level] = type.lods[level].drawCallSender.get();
            ofType[level]->Reset();
        }
    }
}

/// Hands `add` each standing tuft that is to be drawn, with the sender of its type and level.
template <class Add>
void GrassManager::CollectVisible(GrassNode& root, Add add) const
{
    const auto addLeaf = [&](GrassNode& leaf) {
        const float distanceSqr = (leaf.bounds().center - camPosition).SquaredLength();
        // The whole leaf gets one level, the first whose reach exceeds the distance to its centre.
        // With reaches of 20 and 40, a leaf 30 away has 900, which isn't below 400 but is below
        // 1600, so it gets level 1.
        const auto level = std::ranges::find_if(levels, [&](Vector2 reach) { return distanceSqr < reach.x * reach.x; });
        if (level == levels.end()) return;
        // A density of 0.75 shows the first 30 of 40 tufts. Taking them from the front keeps the
        // same ones standing from frame to frame.
        const int count = std::clamp(Mathx::ToInt(level->y * static_cast<float>(leaf.elementCount)), 0, leaf.elementCount);
        for (const GrassInfoRef& grass : leaf.elements().first(count)) {
            InstancedDrawCallSender* const sender = senders[grass.group()][level - levels.begin()];
            if (sender && !IsCut(grass.index)) add(*sender, grass.index);
        }
    };
    root.WalkInboundNodes(camFrustum, [&](GrassNode& visible) { visible.WalkLeafNodes(addLeaf); });
}

bool GrassManager::UpdateVisibilities()
{
    visibilityNodes.clear();
    data->culler.GetScratchBounds(VisibilityNodeCount, visibilityNodes);
    int enabledCount = 0;
    for (int i = 0; i < std::ssize(visibilityNodes); ++i) {
        visibilityNodes[i]->enabled = Draxen::VisibilityRuntime::QueryVisibility(VisibilityPack, i);
        enabledCount += visibilityNodes[i]->enabled;
    }

    // Adds only the index; an instanced draw gets its matrices later from FillInstancedMatrixList.
    const auto append = [](InstancedDrawCallSender& sender, int index) { sender.grassIndices.Add(index); };
    if (multiThreaded) {
        ScheduleVisibilityJob();
    } else if (enabledCount > MostNodesWalkedAlone) {
        CollectVisible(*data->culler.rootNode, append);
    } else {
        for (GrassNode* node : visibilityNodes) CollectVisible(*node, append);
    }
    // Tells whether a node is enabled, not whether a tuft was collected, which a running job
    // couldn't tell yet.
    return enabledCount > 0;
}

void GrassManager::ScheduleVisibilityJob()
{
    // Adding from several threads can't grow a list, so each sender gets room for all tufts
    // beforehand.
    for (const auto& ofType : senders) {
        for (InstancedDrawCallSender* sender : ofType) {
            if (sender) sender->Reserve(static_cast<int>(data->grasses.size()));
        }
    }
    const auto append = [grasses = data->grasses.data(), withMatrices = gfxMode == InstancedDrawMode::DrawInstanced](
                            InstancedDrawCallSender& sender, int index) {
        if (withMatrices)
            sender.AddObject(index, grasses[index]);
        else
            sender.AddObject(index);
    };
    // The job reads visibilityNodes, senders and levels through `this`, while `append` is copied
    // because it outlives this call.
    updateVisibilitiesJobHandle = Jobs::Schedule(static_cast<int>(visibilityNodes.size()), 1,
                                                 [this, append](int i) { CollectVisible(*visibilityNodes[i], append); });
    updateVisibilitiesJobDispatched = true;
}

}
