/*
 * Keeps the mown circles by id and one pending box around everything that changed since the grass
 * was last told. Adding, replacing or removing a cut only edits the map and grows that box;
 * CommonLateUpdate later hands the box to the current GrassManager and empties it. The box
 * outlives frames in which the grass, the player or the camera isn't ready, so early cuts aren't
 * lost. Queries go straight to the grass and don't consult the stored cuts.
 */
#include "render/pipeline/mow_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "render/environment/grass/grass_manager.h"

namespace Draxen::Manager
{

using Gazon::GrassManager;

void MowManager::MarkChanged(const MowUnit& cut)
{
    const Bounds box{cut.center, Vector3::One * cut.radius};
    if (changed)
        changed->Merge(box);
    else
        changed = box;
}

void MowManager::AddCutInfo(int64_t id, Vector3 position, float radius)
{
    // One test covers all four numbers, since a NaN or infinity in a coordinate or in the radius
    // makes the sum non-finite. A stored cut of that id then stays as it was.
    if (!std::isfinite(position.Length() + radius))
        return GameLog::Error("Grass can't be cut at {0} within {1} metres", position, radius);
    // The old circle is marked before the assignment overwrites it; otherwise grass outside the
    // new circle would stay cut.
    if (const MowUnit* replaced = cuts.Find(id)) MarkChanged(*replaced);
    MarkChanged(cuts[id] = {position, radius});
}

void MowManager::AddCutInfos(const std::vector<int64_t>& ids, const std::vector<Vector3>& positions,
                             const std::vector<float>& radii)
{
    // Lists of unequal length are refused whole: 3 ids with 2 radii add nothing. A single
    // non-finite entry is merely skipped.
    if (positions.size() != ids.size() || radii.size() != ids.size())
        return GameLog::Error("AddCutInfos: {0} ids, but {1} positions and {2} radii", ids.size(), positions.size(),
                              radii.size());
    for (size_t i = 0; i < ids.size(); ++i) AddCutInfo(ids[i], positions[i], radii[i]);
}

void MowManager::RemoveCutInfo(int64_t id)
{
    // Marked first, because the pointer refers to the entry about to be removed. An unknown id
    // marks nothing.
    if (const MowUnit* cut = cuts.Find(id)) MarkChanged(*cut);
    cuts.Remove(id);
}

void MowManager::RemoveCutInfos(const std::vector<int64_t>& ids)
{
    for (const int64_t id : ids) RemoveCutInfo(id);
}

void MowManager::ClearCutsInfo()
{
    // The box is kept even if grass exists and is cleared at once; without grass it leaves the
    // clearing to a later CommonLateUpdate.
    for (const auto& [id, cut] : cuts) MarkChanged(cut);
    cuts.Clear();
    if (GrassManager::instance) GrassManager::instance->ClearGrassCut();
}

void MowManager::CutAgain()
{
    for (const auto& [id, cut] : cuts) MarkChanged(cut);
    CommonLateUpdate();
}

bool MowManager::IsGrassCuttable(Vector3 position, float radius) const
{
    return GrassManager::instance && GrassManager::instance->IsGrassCuttable(position, radius);
}

bool MowManager::IsPositionHasGrass(Vector3 position, float radius) const
{
    const Ref<GrassManager> grass = GrassManager::instance;
    return grass && grass->data && grass->data->IsPositionInCullerBound(position, radius);
}

void MowManager::CommonLateUpdate()
{
    const Ref<GrassManager> grass = GrassManager::instance;
    // Returning here keeps the pending box, which goes on growing until all the conditions hold.
    if (!changed || !grass || !grass->data || !grass->data->isLoaded()) return;
    if (!AppFacade::me() || !AppFacade::me()->hasCameraViewInit()) return;
    if (cuts.IsEmpty())
        grass->ClearGrassCut();  // an update without a cut changes nothing
    else
        grass->updateGrassIsCut(*changed);
    changed.reset();
}

void MowManager::Describe(TypeBuilder<MowManager>& t)
{
    t.Name("Draxen.Manager.MowManager").Base<DZ::Core::BaseManager>();
    t.Method("AddCutInfo", &MowManager::AddCutInfo);
    t.Method("AddCutInfos", &MowManager::AddCutInfos);
    t.Method("RemoveCutInfo", &MowManager::RemoveCutInfo);
    t.Method("RemoveCutInfos", &MowManager::RemoveCutInfos);
    t.Method("ClearCutsInfo", &MowManager::ClearCutsInfo);
    t.Method("IsGrassCuttable", &MowManager::IsGrassCuttable);
    t.Method("IsPositionHasGrass", &MowManager::IsPositionHasGrass);
}

static const Registered<MowManager> registered;

}
