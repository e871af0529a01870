/*
 * Finds the dynamic bone settings that belong to a combination of physique and model ids. The
 * asset stores plain lists; `ReInitDic` indexes them by id into maps of positions, and the getters
 * look up a position and return a pointer into the list. It runs when the asset is enabled and has
 * to run again after a list changes, or the positions no longer fit. It also sets the global
 * winds, which are static and so shared beyond this object. The remaining code describes the
 * fields for saving and registers the types.
 */
#include "character/animation/physics/dynamic_bone_physic_data.h"

#include "host/object/describe.h"
#include "host/physics/dynamic_bone.h"

namespace Draxen::DynamicBone
{

// Maps the key of each entry to its position. A position keeps its meaning when the vector moves
// its storage, which a pointer would not.
template <class Entry, class KeyOf>
static auto PlacesOf(const std::vector<Entry>& entries, KeyOf keyOf)
{
    std::map<std::invoke_result_t<KeyOf, const Entry&>, size_t> places;
    // Assignment overwrites: if entries 2 and 5 have the same key, the map ends up with 5. With
    // `emplace` the earlier one would win.
    for (size_t i = 0; i < entries.size(); ++i) places[keyOf(entries[i])] = i;
    return places;
}

// Gives null for an unknown key. The result points into `entries`, so it must not be kept across a
// change of that list.
template <class Entry, class Key>
static const Entry* Find(const std::vector<Entry>& entries, const std::map<Key, size_t>& places, const Key& key)
{
    const auto found = places.find(key);
    // `at` throws if the list has become shorter than the stored position. A list that was merely
    // reordered since the last `ReInitDic` gives another entry instead.
    return found == places.end() ? nullptr : &entries.at(found->second);
}

// Each map is replaced as a whole, so repeated calls leave no old keys behind.
void DynamicBonePhysicData::ReInitDic()
{
    for (const size_t level : {DynamicBoneSetting::Weak, DynamicBoneSetting::Strong}) {
        // A short list is allowed: a wind level without an entry keeps the value it had.
        if (level >= winDataArray.size()) break;
        const WindData& wind = winDataArray[level];
        // Filled by position, so these four must stay in the order of the host's wind members. The
        // wind's name is not passed on.
        DynamicBoneSetting::globalWind[level] = {wind.power, wind.fluctuaction, wind.TBIntensity, wind.TBFrequency};
    }
    settingPlaces = PlacesOf(dynamicBoneSettingArray, [](const auto& entry) { return Outfit(entry.physicID, entry.modelID); });
    // `physiqueID` plays the part that `physicID` has in the other lists, the first half of the
    // key.
    enablePlaces =
        PlacesOf(dynamicBoneEnableArray, [](const auto& entry) { return Outfit(entry.physiqueID, entry.clothModelID); });
    // Colliders depend on the hair too, hence a key of three ids. A 0 is stored like any other id;
    // it comes to mean "any" through the tries in `GetClothColliderData`.
    colliderPlaces = PlacesOf(dynamicBoneColliderArray, [](const auto& entry) {
        return std::tuple(entry.physicID, entry.clothModelID, entry.hairModelID);
    });
    // Unlike the maps above, this set is filled in place, so it has to be emptied first, or
    // outfits taken off the list would remain.
    rideOutfits.clear();
    for (const DynamicBoneRideWhiteList& entry : dynamicBoneRideWhiteList) rideOutfits.emplace(entry.physicID, entry.modelID);
}

// Needs an exact match of both ids; there is no fallback to a general entry.
const DynamicBonePhysicSettingData* DynamicBonePhysicData::GetClothPhysicData(int physicID, int modelID) const
{
    // The braces take no part in template deduction. The key type comes from the map, and the two
    // ids are then converted to it.
    return Find(dynamicBoneSettingArray, settingPlaces, {physicID, modelID});
}

const DynamicBoneEnableByClothSettingData* DynamicBonePhysicData::GetClothEnableData(int physicID, int clothModelID) const
{
    return Find(dynamicBoneEnableArray, enablePlaces, {physicID, clothModelID});
}

// Goes from the most specific entry to the most general. For ids 1, 200 and 30 it tries (1, 200,
// 30), then (1, 200, 0), then (1, 0, 0). The physique has to match each time, and an entry for any
// clothing with hair 30 is not tried for clothing 200.
const DynamicBoneColliderSettingData* DynamicBonePhysicData::GetClothColliderData(int physicID, int clothModelID,
                                                                                  int hairModelID) const
{
    // The first pair is spelled out because it gives the list its element type; the bare braces
    // after it could not.
    for (const auto& [cloth, hair] : {std::pair(clothModelID, hairModelID), {clothModelID, 0}, {0, 0}}) {
        if (const auto* entry = Find(dynamicBoneColliderArray, colliderPlaces, {physicID, cloth, hair})) return entry;
    }
    return nullptr;
}

// Matches the pair exactly, so a 0 in the list is no wildcard here.
bool DynamicBonePhysicData::IsInRideWhiteList(int physicID, int modelID) const
{
    return rideOutfits.contains({physicID, modelID});
}

void DynamicBoneSinglePhysicSettingData::Describe(TypeBuilder<DynamicBoneSinglePhysicSettingData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneSinglePhysicSettingData");
    // The strings are the saved names, odd spelling included. They are not tied to the C++
    // members, so renaming a member does not rename its saved field.
    t.Saved<Access::None>("materialPropertyInGame", &DynamicBoneSinglePhysicSettingData::materialPropertyInGame);
    t.Saved<Access::None>("vituralParticleCounts", &DynamicBoneSinglePhysicSettingData::vituralParticleCounts);
    t.Saved<Access::None>("horiCollisionTypes", &DynamicBoneSinglePhysicSettingData::horiCollisionTypes);
    t.Saved<Access::None>("horiVirtualDirections", &DynamicBoneSinglePhysicSettingData::horiVirtualDirections);
    t.Saved<Access::None>("horiParticleWidths", &DynamicBoneSinglePhysicSettingData::horiParticleWidths);
    t.Saved<Access::None>("endLength", &DynamicBoneSinglePhysicSettingData::endLength);
    t.Saved<Access::None>("endOffset", &DynamicBoneSinglePhysicSettingData::endOffset);
    t.Saved<Access::None>("boneNames", &DynamicBoneSinglePhysicSettingData::boneNames);
    t.Saved<Access::None>("avatarRoots", &DynamicBoneSinglePhysicSettingData::avatarRoots);
}

void DynamicBonePhysicSettingData::Describe(TypeBuilder<DynamicBonePhysicSettingData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBonePhysicSettingData");
    t.Saved<Access::None>("physicID", &DynamicBonePhysicSettingData::physicID);
    t.Saved<Access::None>("modelID", &DynamicBonePhysicSettingData::modelID);
    t.Saved<Access::None>("propertyArray", &DynamicBonePhysicSettingData::propertyArray);
    t.Saved<Access::None>("extraBoneForCloth", &DynamicBonePhysicSettingData::extraBoneForCloth);
}

void DynamicBoneColliderSettingData::Describe(TypeBuilder<DynamicBoneColliderSettingData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneColliderSettingData");
    // The three ids form the lookup key, while `colliderDataName` is the stem from which the name
    // of a collider asset is built.
    t.Saved<Access::None>("physicID", &DynamicBoneColliderSettingData::physicID);
    t.Saved<Access::None>("clothModelID", &DynamicBoneColliderSettingData::clothModelID);
    t.Saved<Access::None>("hairModelID", &DynamicBoneColliderSettingData::hairModelID);
    t.Saved<Access::None>("colliderDataName", &DynamicBoneColliderSettingData::colliderDataName);
}

void DynamicBoneLinkCollisionBoneData::Describe(TypeBuilder<DynamicBoneLinkCollisionBoneData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneLinkCollisionBoneData");
    t.Saved<Access::None>("targetBoneName", &DynamicBoneLinkCollisionBoneData::targetBoneName);
    t.Saved<Access::None>("linkBoneNames", &DynamicBoneLinkCollisionBoneData::linkBoneNames);
}

void DynamicBoneExcludeBonesData::Describe(TypeBuilder<DynamicBoneExcludeBonesData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneExcludeBonesData");
    t.Saved<Access::None>("excludeBones", &DynamicBoneExcludeBonesData::excludeBones);
}

void DynamicBoneEnableByClothSettingData::Describe(TypeBuilder<DynamicBoneEnableByClothSettingData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneEnableByClothSettingData");
    t.Saved<Access::None>("physiqueID", &DynamicBoneEnableByClothSettingData::physiqueID);
    t.Saved<Access::None>("clothModelID", &DynamicBoneEnableByClothSettingData::clothModelID);
    t.Saved<Access::None>("enableLinkCollision", &DynamicBoneEnableByClothSettingData::enableLinkCollision);
    t.Saved<Access::None>("linkCollisions", &DynamicBoneEnableByClothSettingData::linkCollisions);
    t.Saved<Access::None>("dynamicBones", &DynamicBoneEnableByClothSettingData::dynamicBones);
    // Matched with `dynamicBones` by index, so the order of both lists matters; a chain beyond its
    // end has no exclusions.
    t.Saved<Access::None>("excludeDatas", &DynamicBoneEnableByClothSettingData::excludeDatas);
}

void DynamicBoneRideWhiteList::Describe(TypeBuilder<DynamicBoneRideWhiteList>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneRideWhiteList");
    t.Saved<Access::None>("physicID", &DynamicBoneRideWhiteList::physicID);
    t.Saved<Access::None>("modelID", &DynamicBoneRideWhiteList::modelID);
}

void DanceRibbonData::Describe(TypeBuilder<DanceRibbonData>& t)
{
    t.Name("Draxen.DynamicBone.DanceRibbonData");
    t.Saved<Access::None>("physiqueId", &DanceRibbonData::physiqueId);
    t.Saved<Access::None>("targetBoneNames", &DanceRibbonData::targetBoneNames);
    t.Saved<Access::None>("propertyNames", &DanceRibbonData::propertyNames);
}

void WindData::Describe(TypeBuilder<WindData>& t)
{
    t.Name("Draxen.DynamicBone.WindData");
    t.Saved<Access::None>("name", &WindData::name);
    t.Saved<Access::None>("power", &WindData::power);
    t.Saved<Access::None>("fluctuaction", &WindData::fluctuaction);
    t.Saved<Access::None>("TBIntensity", &WindData::TBIntensity);
    t.Saved<Access::None>("TBFrequency", &WindData::TBFrequency);
}

void DynamicBonePhysicData::Describe(TypeBuilder<DynamicBonePhysicData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBonePhysicData").Base<DataAsset>();
    // The lookup maps and the set of ride outfits are not described. They are derived from these
    // lists, and `OnEnable` rebuilds them.
    t.Saved<Access::None>("dynamicBoneSettingArray", &DynamicBonePhysicData::dynamicBoneSettingArray);
    t.Saved<Access::None>("dynamicBoneColliderArray", &DynamicBonePhysicData::dynamicBoneColliderArray);
    t.Saved<Access::None>("dynamicBoneEnableArray", &DynamicBonePhysicData::dynamicBoneEnableArray);
    t.Saved<Access::None>("danceRibbonDataArray", &DynamicBonePhysicData::danceRibbonDataArray);
    t.Saved<Access::None>("winDataArray", &DynamicBonePhysicData::winDataArray);
    t.Saved<Access::None>("dynamicBoneRideWhiteList", &DynamicBonePhysicData::dynamicBoneRideWhiteList);
    t.Saved<Access::None>("enableLinkCollisionForAll", &DynamicBonePhysicData::enableLinkCollisionForAll);
    t.Saved<Access::None>("IN_UI_INERT_DIVIDE", &DynamicBonePhysicData::IN_UI_INERT_DIVIDE);
    t.Saved<Access::None>("IN_WATER_DAMP_MAX", &DynamicBonePhysicData::IN_WATER_DAMP_MAX);
    t.Saved<Access::None>("IN_WATER_INERT_MAX", &DynamicBonePhysicData::IN_WATER_INERT_MAX);
    t.Saved<Access::None>("IN_WATER_DAMP_MIN", &DynamicBonePhysicData::IN_WATER_DAMP_MIN);
    t.Saved<Access::None>("IN_WATER_INERT_MIN", &DynamicBonePhysicData::IN_WATER_INERT_MIN);
    t.Saved<Access::None>("IN_WATER_DAMP_MUL", &DynamicBonePhysicData::IN_WATER_DAMP_MUL);
    t.Saved<Access::None>("IN_WATER_INERT_MUL", &DynamicBonePhysicData::IN_WATER_INERT_MUL);
}

void DynamicBoneColliderData::Describe(TypeBuilder<DynamicBoneColliderData>& t)
{
    t.Name("Draxen.DynamicBone.DynamicBoneColliderData").Base<DataAsset>();
    // An index into this list selects the values in the lists below, so removing a bone means
    // removing its value from each of them.
    t.Saved<Access::None>("boneNames", &DynamicBoneColliderData::boneNames);
    t.Saved<Access::None>("enables", &DynamicBoneColliderData::enables);
    t.Saved<Access::None>("colliderTypes", &DynamicBoneColliderData::colliderTypes);
    t.Saved<Access::None>("directions", &DynamicBoneColliderData::directions);
    t.Saved<Access::None>("bounds", &DynamicBoneColliderData::bounds);
    t.Saved<Access::None>("centers", &DynamicBoneColliderData::centers);
    t.Saved<Access::None>("radius", &DynamicBoneColliderData::radius);
    t.Saved<Access::None>("radiuEnds", &DynamicBoneColliderData::radiuEnds);
    t.Saved<Access::None>("heights", &DynamicBoneColliderData::heights);
}

// The element types of the lists are registered along with the two assets that hold or accompany
// them. A new type with a `Describe` here belongs in this list too.
static const Registered<DynamicBoneSinglePhysicSettingData, DynamicBonePhysicSettingData, DynamicBoneColliderSettingData,
                        DynamicBoneLinkCollisionBoneData, DynamicBoneExcludeBonesData, DynamicBoneEnableByClothSettingData,
                        DynamicBoneRideWhiteList, DanceRibbonData, WindData, DynamicBonePhysicData, DynamicBoneColliderData>
    registered;

}
