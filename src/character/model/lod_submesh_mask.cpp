/*
 * Keeps a small list of masks by level that can be read, changed and saved with the component.
 * `SetMask` and `RemoveMask` change just the list; whoever draws has to ask `GetMask` again.
 */
#include "character/model/lod_submesh_mask.h"

#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Game
{

int LODSubmeshMask::GetMask(LODLevel level) const
{
    const auto found = std::ranges::find(submeshMaskes, level, &SubmeshMask::level);
    // With 0 no bit is set, so a level without an entry hides nothing.
    return found == submeshMaskes.end() ? 0 : found->submeshMask;
}

void LODSubmeshMask::SetMask(LODLevel level, int mask)
{
    const auto found = std::ranges::find(submeshMaskes, level, &SubmeshMask::level);
    // An existing entry is overwritten, so `SetMask` never adds a second one for a level.
    if (found == submeshMaskes.end())
        submeshMaskes.push_back({level, mask});
    else
        found->submeshMask = mask;
}

void LODSubmeshMask::RemoveMask(LODLevel level)
{
    const auto found = std::ranges::find(submeshMaskes, level, &SubmeshMask::level);
    // Erasing the end iterator would be undefined, so an absent level is left alone.
    if (found != submeshMaskes.end()) submeshMaskes.erase(found);
}

void LODSubmeshMask::SubmeshMask::Describe(TypeBuilder<SubmeshMask>& t)
{
    t.Name("Draxen.Game.LODSubmeshMask.SubmeshMask");
    t.Saved("level", &SubmeshMask::level);
    t.Saved("submeshMask", &SubmeshMask::submeshMask);
}

void LODSubmeshMask::Describe(TypeBuilder<LODSubmeshMask>& t)
{
    t.Name("Draxen.Game.LODSubmeshMask").Base<Component>();
    t.Saved("submeshMaskes", &LODSubmeshMask::submeshMaskes);
}

static const Registered<LODSubmeshMask::SubmeshMask, LODSubmeshMask> registered;

}
