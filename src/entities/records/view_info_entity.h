#pragma once

#include "core/containers/rare.h"
#include "entities/records/addon_records.h"
#include "entities/records/item_records.h"
#include "entities/records/model_info.h"
#include "entities/records/ride_fly_info.h"

namespace Draxen::Entites
{

/// How one entity looks: its model, its animator and all that is attached to it. Scripts fill it through the shared arrays.
class ViewInfoEntity : public Shared
{
public:
    bool hasNpcModelPart = false;  // an NPC assembled from parts: `modelInfo` holds over `modelId`
    int modelId = 0;               // a whole model; 0: assembled from `modelInfo`
    int modelSubId = 0;
    int folderId = 1;  // counts only with `loadInCharacter`
    bool loadInCharacter = true;
    int playableMode = 0;  // 1: an engine controller; else our own, which in mode 2 takes `animClipInfo`
    int animFolder = 0;    // 0, or no name: the animator stays as it is
    std::string animatorName;
    bool isCloneMainPlayer = false;
    std::vector<std::string> animClipInfo;  // replacement clips

    Held<ModelInfo> modelInfo;
    Rare<RideFlyInfo> rideFlyInfo;
    Rare<VehicleInfo> vehicleInfo;
    Rare<InstrumentInfo> instrumentInfo;
    std::vector<WeaponItemInfo> weaponsInfo;  // the main weapon, then the secondary one, which may be absent
    std::vector<AddonItemInfo> addonInfo;
    std::vector<DecorationItemInfo> decorationInfo;
    Rare<FoxPartItemInfo> foxEarInfo, foxTailInfo;

    void Inflate();
    /// Both leave `hasNpcModelPart`, `loadInCharacter` and `isCloneMainPlayer` alone.
    void DeepCopy(const ViewInfoEntity* src);
    void Clear();

    void SetAnimClipInfo();  // from the general shared array: a count, then the names
    void ClearAnimClipInfo() { animClipInfo.clear(); }

    // A first argument of false drops the record. `hang` reads the item's placement too.
    void InflateModelInfo(bool model, bool fromLua);
    void InflateVehicleInfo(bool vehicle, bool hang);
    void InflateRideFlyInfo(bool rideFly, bool hang);
    void InflateInstrumentInfo(bool instrument, bool hang);
    void InflateFoxEarInfo(bool foxEar, bool hang);
    void InflateFoxTailInfo(bool foxtail, bool hang);

    void ReuseVehicleInfo(const ViewInfoEntity* other);
    void ReuseRideFlyInfo(const ViewInfoEntity* other);
    int GetRideFlyModelId() const { return rideFlyInfo ? rideFlyInfo->modelId : 0; }
    void ClearRideFlyInfo() { rideFlyInfo.reset(); }
    void ClearFoxInfo();

    void AddInstrumentAddon(bool hang);
    void ClearInstrumentAddon();

    void AddToWeaponsInfo(bool hang);
    void ClearWeaponsInfo() { weaponsInfo.clear(); }
    /// Makes one of the other's weapons the only one, hung on the skeleton's root.
    void DeepCloneCutsceneWeapon(const ViewInfoEntity* other, int index);

    void AddToAddonInfo(bool hang);
    void ClearAddonInfo() { addonInfo.clear(); }

    void AddToDecorationInfo(bool hang);
    void ClearDecorationInfo() { decorationInfo.clear(); }
    bool ContainsDecoration(int appearanceId) const;
    // for every decoration of the type that the colour's array names
    void AddDecorationColorByType();
    void clearDecorationColorByType();

    static void Describe(TypeBuilder<ViewInfoEntity>& t);

private:
    void ForDecorationsOfType(void (DecorationItemInfo::*change)());
};

}
