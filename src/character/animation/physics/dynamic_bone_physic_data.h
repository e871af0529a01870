#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

#include <map>
#include <set>
#include <tuple>
#include <vector>

namespace Draxen::DynamicBone
{

/// One property for a set of chains. The lists go with `boneNames`; one that is shorter leaves the chain's value alone.
struct DynamicBoneSinglePhysicSettingData {
    std::string materialPropertyInGame;
    std::vector<int> vituralParticleCounts, horiCollisionTypes;
    std::vector<Vector3> horiVirtualDirections;
    std::vector<float> horiParticleWidths, endLength;
    std::vector<Vector3> endOffset;
    std::vector<std::string> boneNames;
    std::vector<std::string> avatarRoots;  // where a chain starts; empty for its own bone

    static void Describe(TypeBuilder<DynamicBoneSinglePhysicSettingData>& t);
};

/// How the chains of one outfit swing.
struct DynamicBonePhysicSettingData {
    int physicID = 0, modelID = 0;
    std::vector<DynamicBoneSinglePhysicSettingData> propertyArray;
    std::vector<std::string> extraBoneForCloth;

    static void Describe(TypeBuilder<DynamicBonePhysicSettingData>& t);
};

struct DynamicBoneColliderSettingData {
    int physicID = 0;
    int clothModelID = 0, hairModelID = 0;  // 0 for any
    std::string colliderDataName;

    static void Describe(TypeBuilder<DynamicBoneColliderSettingData>& t);
};

/// A panel of a skirt and the neighbours that it collides with.
struct DynamicBoneLinkCollisionBoneData {
    std::string targetBoneName;
    std::vector<std::string> linkBoneNames;

    static void Describe(TypeBuilder<DynamicBoneLinkCollisionBoneData>& t);
};

struct DynamicBoneExcludeBonesData {
    std::vector<std::string> excludeBones;

    static void Describe(TypeBuilder<DynamicBoneExcludeBonesData>& t);
};

/// Which of the body's chains run with one outfit.
struct DynamicBoneEnableByClothSettingData {
    int physiqueID = 0, clothModelID = 0;
    bool enableLinkCollision = false;
    std::vector<DynamicBoneLinkCollisionBoneData> linkCollisions;
    std::vector<std::string> dynamicBones;
    std::vector<DynamicBoneExcludeBonesData> excludeDatas;  // goes with `dynamicBones`

    static void Describe(TypeBuilder<DynamicBoneEnableByClothSettingData>& t);
};

/// An outfit whose chains no state of the entity switches off.
struct DynamicBoneRideWhiteList {
    int physicID = 0, modelID = 0;

    static void Describe(TypeBuilder<DynamicBoneRideWhiteList>& t);
};

struct DanceRibbonData {
    int physiqueId = 0;
    std::vector<std::string> targetBoneNames, propertyNames;

    static void Describe(TypeBuilder<DanceRibbonData>& t);
};

struct WindData {
    std::string name;
    float power = 0, fluctuaction = 0;
    float TBIntensity = 0, TBFrequency = 0;  // of the turbulence

    static void Describe(TypeBuilder<WindData>& t);
};

/// The game's settings of dynamic bones. Of two entries for the same ids the later one counts.
class DynamicBonePhysicData : public DataAsset
{
public:
    std::vector<DynamicBonePhysicSettingData> dynamicBoneSettingArray;
    std::vector<DynamicBoneColliderSettingData> dynamicBoneColliderArray;
    std::vector<DynamicBoneEnableByClothSettingData> dynamicBoneEnableArray;
    std::vector<DanceRibbonData> danceRibbonDataArray;
    std::vector<WindData> winDataArray;  // the weak global wind, then the strong one
    std::vector<DynamicBoneRideWhiteList> dynamicBoneRideWhiteList;
    bool enableLinkCollisionForAll = true;  // it may be forced on any outfit
    float IN_UI_INERT_DIVIDE = 5;
    float IN_WATER_DAMP_MAX = 0.7f, IN_WATER_INERT_MAX = 0.7f;
    float IN_WATER_DAMP_MIN = 0.15f, IN_WATER_INERT_MIN = 0.2f;
    float IN_WATER_DAMP_MUL = 5, IN_WATER_INERT_MUL = 5;

    void ReInitDic();  // after a change of the lists; also sets the two winds

    // Null without an entry.
    const DynamicBonePhysicSettingData* GetClothPhysicData(int physicID, int modelID) const;
    const DynamicBoneEnableByClothSettingData* GetClothEnableData(int physicID, int clothModelID) const;
    const DynamicBoneColliderSettingData* GetClothColliderData(int physicID, int clothModelID, int hairModelID) const;
    bool IsInRideWhiteList(int physicID, int modelID) const;

    static void Describe(TypeBuilder<DynamicBonePhysicData>& t);

protected:
    void OnEnable() override { ReInitDic(); }

private:
    using Outfit = std::pair<int, int>;  // physique, model

    // The values are places in the lists.
    std::map<Outfit, size_t> settingPlaces, enablePlaces;
    std::map<std::tuple<int, int, int>, size_t> colliderPlaces;
    std::set<Outfit> rideOutfits;
};

/// The shapes of a skeleton's colliders. The lists go with `boneNames`; one that is shorter leaves the value alone.
class DynamicBoneColliderData : public DataAsset
{
public:
    std::vector<std::string> boneNames;
    std::vector<bool> enables;
    std::vector<int> colliderTypes, directions, bounds;
    std::vector<Vector3> centers;
    std::vector<float> radius, radiuEnds, heights;

    static void Describe(TypeBuilder<DynamicBoneColliderData>& t);
};

}
