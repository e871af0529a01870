/*
 * Keeps a flag for each mown tuft, which culling reads to leave it out, and tells whether uncut
 * grass stands within a radius. Both go through the leaves of the culling tree, and the flags
 * change only after the visibility job has ended.
 */
#include "render/environment/grass/grass_manager.h"

#include "app/app_facade.h"
#include "render/pipeline/mow_manager.h"

namespace Gazon
{

bool GrassManager::Reaches(Vector3 center, float radius, const GrassInfoRef& grass) const
{
    // Treats the tuft as a sphere around its box. With a radius of 2, extents of length 1 and a
    // scale of 0.5, it is reached from less than 2.5 away.
    const Bounds box = grass.bounds();
    return Vector3::Distance(center, box.center) < radius + box.extents.Length() * meshBoundsExtentScale;
}

bool GrassManager::IsGrassCuttable(Vector3 pos, float radius)
{
    const auto stands = [&](const GrassInfoRef& grass) { return !IsCut(grass.index) && Reaches(pos, radius, grass); };
    const auto hasStandingGrass = [&](GrassNode& leaf) { return std::ranges::any_of(leaf.elements(), stands); };
    return hasTree() && data->culler.rootNode->FindLeaf({pos, Vector3::One * radius}, hasStandingGrass);
}

void GrassManager::updateGrassIsCut(const Bounds& bounds)
{
    if (!hasTree() || !AppFacade::mowManager || AppFacade::mowManager->cutsInfo().IsEmpty()) return;
    CompleteJob();
    isGrassCut.resize(std::max(isGrassCut.size(), data->grasses.size()));

    const auto isMown = [&](const GrassInfoRef& grass) {
        for (const auto& [id, cut] : AppFacade::mowManager->cutsInfo()) {
            if (Reaches(cut.center, cut.radius, grass)) return true;
        }
        return false;
    };
    data->culler.rootNode->FindLeaf(bounds, [&](GrassNode& leaf) {
        // Writes false as well as true, so a tuft that no cut reaches any more stands again.
        for (const GrassInfoRef& grass : leaf.elements()) isGrassCut[grass.index] = isMown(grass);
        return false;  // on to the next leaf
    });
}

void GrassManager::ClearGrassCut()
{
    CompleteJob();
    isGrassCut.clear();
}

}
