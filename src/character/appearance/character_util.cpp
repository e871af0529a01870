/*
 * Takes model ids and prefab names apart and loads the data assets that characters share. Ids are
 * packed as decimal digits, so they are joined by multiplication and split by division and
 * remainder. The data getters go through LoadOnce, which fills a file-level reference on the first
 * load that succeeds and hands out the same one afterwards. The excluded words are one list for
 * all callers, and GetPrefabSubID applies it on each call.
 */
#include "character/appearance/character_util.h"

#include "app/app_facade.h"
#include "character/appearance/character_data.h"
#include "character/appearance/npc_data.h"
#include "character/face/sculpting/facial_data.h"
#include "character/physique/body_modify_data.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

namespace
{

constexpr int SculptedHeadId = 10000;

// Kept in the order of adding, which is also the order in which GetPrefabSubID cuts the words out.
std::vector<std::string> prefabExcludeNameList;
Ref<CharacterData> characterData;
Ref<BodyModifyData> bodyModifyData;
Ref<NPC::NPCData> npcData;
std::unordered_map<int, Ref<Face::FacialData>> faceDataDic;  // by physique key

template <class T>
const Ref<T>& LoadOnce(Ref<T>& kept, std::string_view path)
{
    if (!kept && AppFacade::resManager) kept = AppFacade::resManager->LoadAsset<T>(path, Manager::LoadSessionKey::InvalidKey);
    return kept;
}

}

// ---- Ids and names

bool CharacterUtil::IsEnableFacialCustom(int physicque, int subModelID)
{
    const Ref<CharacterData> data = GetCharacterData();
    // Both numbers must match within the same entry. Without the character data the answer is
    // false.
    return data && std::ranges::any_of(data->faceCustomDataArray, [&](const auto& face) {
               return face.physicque == physicque && face.subModelID == subModelID;
           });
}

void CharacterUtil::GetBodyModelIDAndSubID(int& phsyqiueID, int& modelID)
{
    // An id up to the threshold is a plain model id, and both arguments stay as they are. Above
    // it, the physique is taken first, because the remainder below overwrites the digits it comes
    // from.
    if (modelID <= NPC_RES_THRESHOLD) return;
    phsyqiueID = modelID / NPC_MODELID_MUL;
    modelID %= NPC_MODELID_MUL;
}

int CharacterUtil::GetCharacterPhysiqueKey(int physicID, int modelID)
{
    // Physique 10001 with model 10000 gives 1000110000. From physique 21475 on, the product passes
    // the range of int, so the sum is done unsigned, where wrapping is defined.
    return static_cast<int>(uint32_t(physicID) * 100000 + uint32_t(modelID));  // wraps
}

std::string CharacterUtil::GetCharacterPrefabPath(int physicID)
{
    return Format("Character/{0}/prefabs/", physicID);
}

int CharacterUtil::GetModelID(std::string_view prefabName)
{
    const size_t end = prefabName.find(UNDER_SCORE_KEY);
    return end == std::string_view::npos ? 0 : ParseInt(prefabName.substr(0, end)).value_or(0);
}

int CharacterUtil::GetPrefabSubID(std::string_view prefabName)
{
    // The suffixes have to go before parsing, since all the text after the first underscore is
    // handed to ParseInt: a name cut down to "20001_3" leaves "3".
    std::string name = Replace(Replace(prefabName, LODHD_MODEL_KEY, ""), EFFECT_MODEL_KEY, "");
    for (const std::string& word : prefabExcludeNameList) {
        if (!word.empty()) name = Replace(name, word, "");
    }
    const size_t start = name.find(UNDER_SCORE_KEY);
    // A skeleton prefab has the sub id 0 even if a number follows its underscore.
    if (start == std::string::npos || name.find(SKELETON_MODEL_KEY) != std::string::npos) return 0;
    return ParseInt(name.substr(start + 1)).value_or(0);
}

void CharacterUtil::AddExcludeName(std::string_view prefabName)
{
    prefabExcludeNameList.emplace_back(prefabName);
}

void CharacterUtil::RemoveExcludeName(std::string_view prefabName)
{
    const auto found = std::ranges::find(prefabExcludeNameList, prefabName);
    // Erases one entry only, so a word added twice is ignored until it has been removed twice.
    if (found != prefabExcludeNameList.end()) prefabExcludeNameList.erase(found);
}

void CharacterUtil::ClearExcludeName()
{
    prefabExcludeNameList.clear();
}

// ---- Data assets

Ref<CharacterData> CharacterUtil::GetCharacterData()
{
    return LoadOnce(characterData, "Adapter/Prefabs/Character/CharacterData.asset");
}

Ref<BodyModifyData> CharacterUtil::GetBodyModifyData()
{
    if (!LoadOnce(bodyModifyData, "Adapter/Prefabs/Character/BodyModifyData.asset")) GameLog::Error("没有胖瘦数据");
    return bodyModifyData;
}

Ref<Face::FacialData> CharacterUtil::GetFacialData(int physicID, int modelID)
{
    if (modelID != SculptedHeadId) return nullptr;
    // The lookup creates a null entry for a new key, and LoadOnce fills it through this reference.
    Ref<Face::FacialData>& data = faceDataDic[GetCharacterPhysiqueKey(physicID, modelID)];
    if (!data && !LoadOnce(data, Format("{0}{1}_{2}_FacialData.asset", CHARACTER_DATA_FOLDER, physicID, modelID)))
        GameLog::Warn("没有该捏脸数据{0}", physicID);
    return data;
}

void CharacterUtil::LoadNPCData()
{
    LoadOnce(npcData, "Adapter/Prefabs/NPCData.asset");
}

int CharacterUtil::GetPhsyicMapID(int physicID)
{
    LoadNPCData();
    if (!npcData) return -1;
    for (const auto& range : npcData->physicMapperArray) {
        // Both ends belong to the range. Where ranges overlap, the first in the array wins.
        if (range.minPhsyicID <= physicID && physicID <= range.maxPhsyicID) return range.realPhysicID;
    }
    return -1;
}

void CharacterUtil::Describe(TypeBuilder<CharacterUtil>& t)
{
    t.Name("Draxen.Game.CharacterUtil").Base<Shared>();
    t.Constructor<>();
    t.Method("EnableEyeballSpecialShowMode", &CharacterUtil::EnableEyeballSpecialShowMode);
    t.Method("EnableShowMode", &CharacterUtil::EnableShowMode);
    t.Method("DisableShowMode", &CharacterUtil::DisableShowMode);
    t.Method("SetGlobalLightingParams", &CharacterUtil::SetGlobalLightingParams);
    t.Method("GetPhsyicMapID", &CharacterUtil::GetPhsyicMapID);
}

static const Registered<CharacterUtil> registered;

}
