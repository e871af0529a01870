/*
 * Answers lookups in the authored character tables and describes their saved fields. `OnEnable`
 * turns the lists into dictionaries, and the bone and head getters read only through these, so
 * they find nothing before it has run and do not notice later additions. The bone dictionaries
 * store positions in the lists, which ties each one to the list it was built from.
 */
#include "character/appearance/character_data.h"

#include "core/text.h"
#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

using BoneData = CharacterData::PrefabSkeletonData;
using BoneIndex = std::unordered_map<uint32_t, size_t>;

// The last decimal digit holds the HD flag: model 123 gives 1230, or 1231 for HD. Keys stay
// distinct for ids up to 429496729; beyond that the product wraps around.
uint32_t KeyOf(int modelId, bool isLodHD = false)
{
    return uint32_t(modelId) * 10 + isLodHD;
}

BoneIndex IndexOf(const std::vector<BoneData>& list, bool hasLodHD)
{
    BoneIndex index;
    // Assignment lets a later duplicate replace an earlier one. With `hasLodHD` false the entry's
    // own flag is ignored, so it is still found by the ordinary key.
    for (size_t i = 0; i < list.size(); ++i) index[KeyOf(list[i].modelId, hasLodHD && list[i].isLodHD)] = i;
    return index;
}

const BoneData* Find(const std::vector<BoneData>& list, const BoneIndex& index, uint32_t key)
{
    const auto found = index.find(key);
    // `at` checks the position, so a list that has shrunk since indexing throws instead of being
    // read past its end.
    return found == index.end() ? nullptr : &list.at(found->second);
}

}

std::string CharacterData::FacialTexConfig::GetTexPath(int physiqueID, int hairID, std::string& assetName) const
{
    // Physique 20001 with hair 5 gives `20001_5_hair_AO.tga`, and the bundle
    // `character/20001/models/hair/5/textures.nm` if the list holds exactly that name.
    assetName = Format("{0}_{1}_hair_AO.tga", physiqueID, hairID);
    if (std::ranges::find(facialDiffuseTex, assetName) == facialDiffuseTex.end()) return {};
    return Format("character/{0}/models/hair/{1}/textures.nm", physiqueID, hairID);
}

void CharacterData::AdditionBoneByPhysiqueIdData::Initialize()
{
    hairDic = IndexOf(hairConfigList, true);
    bodyDic = IndexOf(bodyConfigList, false);
    beardDic = IndexOf(beardConfigList, false);
}

const BoneData* CharacterData::AdditionBoneByPhysiqueIdData::GetHairSkeletonData(int modelID, bool islodhd) const
{
    const BoneData* bones = Find(hairConfigList, hairDic, KeyOf(modelID, islodhd));
    // For an HD request this tries the ordinary entry; for an ordinary one it repeats the failed
    // search and returns null.
    return bones ? bones : Find(hairConfigList, hairDic, KeyOf(modelID));
}

const BoneData* CharacterData::AdditionBoneByPhysiqueIdData::GetBodySkeletonData(int modelID) const
{
    return Find(bodyConfigList, bodyDic, KeyOf(modelID));
}

const BoneData* CharacterData::AdditionBoneByPhysiqueIdData::GetBeardSkeletonData(int modelID) const
{
    return Find(beardConfigList, beardDic, KeyOf(modelID));
}

void CharacterData::OnEnable()
{
    // Cleared first so that a second call does not keep skeletons which have left the array.
    headOffsetDict.clear();
    for (const CharacterHeadOffset& head : headDataArray) headOffsetDict.emplace(head.skeleton, head.heightIndex);
    for (AdditionBoneByPhysiqueIdData& bones : additionBoneConfig) bones.Initialize();
}

Vector3 CharacterData::GetHeadOffset(std::string_view key) const
{
    const auto found = headOffsetDict.find(key);
    if (key.empty() || found == headOffsetDict.end()) return {};
    const int index = found->second;
    // The index is authored data and may not fit the array: with three heights, 0 to 2 are
    // accepted and anything else gives zero. `std::ssize` keeps the comparison signed.
    return index >= 0 && index < std::ssize(heightIndexArray) ? heightIndexArray[index] : Vector3::Zero;
}

void CharacterData::CharacterHeadOffset::Describe(TypeBuilder<CharacterHeadOffset>& t)
{
    // The text names are separate from the C++ ones, so renaming a member leaves its registered
    // name as it was.
    t.Name("Draxen.Game.CharacterData.CharacterHeadOffset");
    t.Saved("skeleton", &CharacterHeadOffset::skeleton);
    t.Saved("heightIndex", &CharacterHeadOffset::heightIndex);
}

void CharacterData::CharacterFaceCustomData::Describe(TypeBuilder<CharacterFaceCustomData>& t)
{
    t.Name("Draxen.Game.CharacterData.CharacterFaceCustomData");
    t.Saved("physicque", &CharacterFaceCustomData::physicque);
    t.Saved("subModelID", &CharacterFaceCustomData::subModelID);
}

void CharacterData::FacialTexConfig::Describe(TypeBuilder<FacialTexConfig>& t)
{
    t.Name("Draxen.Game.CharacterData.FacialTexConfig");
    t.Saved("facialDiffuseTex", &FacialTexConfig::facialDiffuseTex);
}

void CharacterData::PrefabSkeletonData::Describe(TypeBuilder<PrefabSkeletonData>& t)
{
    t.Name("Draxen.Game.CharacterData.PrefabSkeletonData");
    t.Saved("isLodHD", &PrefabSkeletonData::isLodHD);
    t.Saved("modelId", &PrefabSkeletonData::modelId);
    t.Saved("parentName", &PrefabSkeletonData::parentName);
    t.Saved("tranName", &PrefabSkeletonData::tranName);
    t.Saved("localPos", &PrefabSkeletonData::localPos);
    t.Saved("localRotate", &PrefabSkeletonData::localRotate);
    t.Saved("localScale", &PrefabSkeletonData::localScale);
}

void CharacterData::AdditionBoneByPhysiqueIdData::Describe(TypeBuilder<AdditionBoneByPhysiqueIdData>& t)
{
    // The three dictionaries are not described, since `Initialize` rebuilds them from these lists.
    t.Name("Draxen.Game.CharacterData.AdditionBoneByPhysiqueIdData");
    t.Saved("physiqueId", &AdditionBoneByPhysiqueIdData::physiqueId);
    t.Saved("hairConfigList", &AdditionBoneByPhysiqueIdData::hairConfigList);
    t.Saved("bodyConfigList", &AdditionBoneByPhysiqueIdData::bodyConfigList);
    t.Saved("beardConfigList", &AdditionBoneByPhysiqueIdData::beardConfigList);
}

void CharacterData::Describe(TypeBuilder<CharacterData>& t)
{
    t.Name("Draxen.Game.CharacterData").Base<DataAsset>();
    // `headOffsetDict` is missing here on purpose of design: it is derived from `headDataArray` in
    // `OnEnable`.
    t.Saved("heightIndexArray", &CharacterData::heightIndexArray);
    t.Saved("headDataArray", &CharacterData::headDataArray);
    t.Saved("faceCustomDataArray", &CharacterData::faceCustomDataArray);
    t.Saved("facialTexConfig", &CharacterData::facialTexConfig);
    t.Saved("additionBoneConfig", &CharacterData::additionBoneConfig);
    t.Saved("rimConfigs", &CharacterData::rimConfigs);
}

// Lists the nested types along with the class that holds them; a new type with its own `Describe`
// has to be added here as well.
static const Registered<CharacterData::CharacterHeadOffset, CharacterData::CharacterFaceCustomData,
                        CharacterData::FacialTexConfig, CharacterData::PrefabSkeletonData,
                        CharacterData::AdditionBoneByPhysiqueIdData, CharacterData>
    registered;

}
