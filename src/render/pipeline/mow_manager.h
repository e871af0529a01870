#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "host/maths/values.h"

namespace Draxen::Manager
{

struct MowUnit {
    Vector3 center;
    float radius = 0;
};

/// Remembers where grass was mown, and tells the grass which region has changed, at most once a frame.
class MowManager : public DZ::Core::BaseManager
{
public:
    const OrderedMap<int64_t, MowUnit>& cutsInfo() const { return cuts; }   // by the scripts' ids
    const std::optional<Bounds>& changedRegion() const { return changed; }  // not yet passed to the grass

    void AddCutInfo(int64_t id, Vector3 position, float radius);  // replaces a cut of that id
    void AddCutInfos(const std::vector<int64_t>& ids, const std::vector<Vector3>& positions, const std::vector<float>& radii);
    void RemoveCutInfo(int64_t id);
    void RemoveCutInfos(const std::vector<int64_t>& ids);
    void ClearCutsInfo();
    void CutAgain();  // for grass that has just become the current one

    bool IsGrassCuttable(Vector3 position, float radius) const;
    bool IsPositionHasGrass(Vector3 position, float radius) const;

    void Destroy() override { ClearCutsInfo(); }
    void CommonLateUpdate() override;

    static void Describe(TypeBuilder<MowManager>& t);

private:
    void MarkChanged(const MowUnit& cut);

    OrderedMap<int64_t, MowUnit> cuts;
    std::optional<Bounds> changed;
};

}
