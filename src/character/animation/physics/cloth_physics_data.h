#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/object/data_asset.h"
#include "host/object/name_map.h"

#include <vector>

namespace Draxen::ClothPhysic
{

/// The assets that simulate one piece of clothing.
struct SingleClothSettingData {
    std::string ouputAssetName, ouputAssetLodName;
    bool isEnable = false;
    std::string simulateAssetPath;
    std::string meshToMeshDataPath, meshToMeshDataLod1Path, meshToMeshDataLod2Path;
    std::string clothPropertyPath;

    static void Describe(TypeBuilder<SingleClothSettingData>& t);
};

/// Lists the simulated clothing, and how it answers to what its wearer does.
class ClothPhysicsData : public DataAsset
{
public:
    std::vector<SingleClothSettingData> clothDataArray;
    bool isEnableStateControll = true;
    std::vector<std::string> idleAnimationName, excludeReshapeAnimationName;
    float clothEnableFadingTime = 0.5f, clothToZeroDefaultSpeed = 0.2f;
    bool clothEnableRotateControllInShowState = true;
    float clothRotateAngleThreshold = 20, clothRotateAngularScale = 0.05f;
    float clothInPurePhysicModeInfluenceScale = 2, clothInShowModeInfluenceScale = 0.5f;
    float clothWindVelocityScaleInSwinOrFly = 5, clothWindMaxVelocityInSwinOrFly = 2;
    std::vector<float> clothWindStrengths, clothWindFlunctuations;
    float clothWindBeginTimer = 3, clothWindBeginSpeed = 3;
    float clothWindDrag = 0.3f, clothWindLift = 1;
    AnimationCurve defaultReshapeCurve;

    void ReInitDic();                                                              // after a change of the list
    const SingleClothSettingData* GetClothData(std::string_view assetName) const;  // by either output name; null for others
    bool ContainClothData(std::string_view assetName) const { return GetClothData(assetName); }

    static void Describe(TypeBuilder<ClothPhysicsData>& t);

protected:
    void OnEnable() override { ReInitDic(); }

private:
    NameMap<size_t> places;  // in `clothDataArray`
};

}
