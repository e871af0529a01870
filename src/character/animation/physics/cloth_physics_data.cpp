/*
 * Finds the cloth settings that belong to an asset name and describes the saved fields of both
 * setting types. `ReInitDic` builds an index from asset names to positions in `clothDataArray`,
 * and `GetClothData` answers from that index alone. The two must therefore stay in step: whoever
 * changes the array has to rebuild the index before the next lookup.
 */
#include "character/animation/physics/cloth_physics_data.h"

#include "host/object/describe.h"

namespace Draxen::ClothPhysic
{

void ClothPhysicsData::ReInitDic()
{
    places.clear();
    for (size_t i = 0; i < clothDataArray.size(); ++i) {
        const SingleClothSettingData& cloth = clothDataArray[i];
        // An entry without a main name is left out entirely, even if it has a LOD name.
        if (cloth.ouputAssetName.empty()) continue;
        // The last entry with a name wins. If entries 0 and 2 are both called "a" and entry 0 has
        // the LOD name "a_lod", then "a" leads to 2 and "a_lod" to 0.
        places[cloth.ouputAssetName] = i;
        if (!cloth.ouputAssetLodName.empty()) places[cloth.ouputAssetLodName] = i;
    }
}

// Returns null for an unknown name. The pointer leads into `clothDataArray` and is valid only
// until the array is changed. Entries with `isEnable` off are returned too, so that check is left
// to the caller.
const SingleClothSettingData* ClothPhysicsData::GetClothData(std::string_view assetName) const
{
    const auto found = places.find(assetName);
    // `at` throws if the array has shrunk below a position that the index still holds.
    return found == places.end() ? nullptr : &clothDataArray.at(found->second);
}

void SingleClothSettingData::Describe(TypeBuilder<SingleClothSettingData>& t)
{
    t.Name("Draxen.ClothPhysic.SingleClothSettingData");
    // The text names are given apart from the members, so renaming a member doesn't change them.
    // Their spelling has to go on matching the data saved under them.
    t.Saved<Access::None>("ouputAssetName", &SingleClothSettingData::ouputAssetName);
    t.Saved<Access::None>("ouputAssetLodName", &SingleClothSettingData::ouputAssetLodName);
    t.Saved<Access::None>("isEnable", &SingleClothSettingData::isEnable);
    t.Saved<Access::None>("simulateAssetPath", &SingleClothSettingData::simulateAssetPath);
    t.Saved<Access::None>("meshToMeshDataPath", &SingleClothSettingData::meshToMeshDataPath);
    t.Saved<Access::None>("meshToMeshDataLod1Path", &SingleClothSettingData::meshToMeshDataLod1Path);
    t.Saved<Access::None>("meshToMeshDataLod2Path", &SingleClothSettingData::meshToMeshDataLod2Path);
    t.Saved<Access::None>("clothPropertyPath", &SingleClothSettingData::clothPropertyPath);
}

void ClothPhysicsData::Describe(TypeBuilder<ClothPhysicsData>& t)
{
    t.Name("Draxen.ClothPhysic.ClothPhysicsData").Base<DataAsset>();
    // The index `places` isn't described among these fields, so it has to be built with
    // `ReInitDic` once the array is filled.
    t.Saved<Access::None>("clothDataArray", &ClothPhysicsData::clothDataArray);
    t.Saved<Access::None>("isEnableStateControll", &ClothPhysicsData::isEnableStateControll);
    t.Saved<Access::None>("idleAnimationName", &ClothPhysicsData::idleAnimationName);
    t.Saved<Access::None>("excludeReshapeAnimationName", &ClothPhysicsData::excludeReshapeAnimationName);
    t.Saved<Access::None>("clothEnableFadingTime", &ClothPhysicsData::clothEnableFadingTime);
    t.Saved<Access::None>("clothToZeroDefaultSpeed", &ClothPhysicsData::clothToZeroDefaultSpeed);
    t.Saved<Access::None>("clothEnableRotateControllInShowState", &ClothPhysicsData::clothEnableRotateControllInShowState);
    t.Saved<Access::None>("clothRotateAngleThreshold", &ClothPhysicsData::clothRotateAngleThreshold);
    t.Saved<Access::None>("clothRotateAngularScale", &ClothPhysicsData::clothRotateAngularScale);
    t.Saved<Access::None>("clothInPurePhysicModeInfluenceScale", &ClothPhysicsData::clothInPurePhysicModeInfluenceScale);
    t.Saved<Access::None>("clothInShowModeInfluenceScale", &ClothPhysicsData::clothInShowModeInfluenceScale);
    t.Saved<Access::None>("clothWindVelocityScaleInSwinOrFly", &ClothPhysicsData::clothWindVelocityScaleInSwinOrFly);
    t.Saved<Access::None>("clothWindMaxVelocityInSwinOrFly", &ClothPhysicsData::clothWindMaxVelocityInSwinOrFly);
    t.Saved<Access::None>("clothWindStrengths", &ClothPhysicsData::clothWindStrengths);
    t.Saved<Access::None>("clothWindFlunctuations", &ClothPhysicsData::clothWindFlunctuations);
    t.Saved<Access::None>("clothWindBeginTimer", &ClothPhysicsData::clothWindBeginTimer);
    t.Saved<Access::None>("clothWindBeginSpeed", &ClothPhysicsData::clothWindBeginSpeed);
    t.Saved<Access::None>("clothWindDrag", &ClothPhysicsData::clothWindDrag);
    t.Saved<Access::None>("clothWindLift", &ClothPhysicsData::clothWindLift);
    t.Saved<Access::None>("defaultReshapeCurve", &ClothPhysicsData::defaultReshapeCurve);
}

static const Registered<SingleClothSettingData, ClothPhysicsData> registered;

}
