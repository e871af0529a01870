/*
 * Builds the description of an entity's look from the shared arrays, copies it between entities
 * and exposes it to scripts. A script fills an array and then calls the matching method, which
 * reads whatever the array holds at that moment, so the two must alternate for lists such as
 * weapons and decorations. Single items are refilled in place or dropped, while list items are
 * appended until the list is cleared.
 */
#include "entities/records/view_info_entity.h"

#include "core/putil.h"
#include "core/text.h"
#include "entities/records/slots.h"
#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Entites
{

namespace
{

// An item that exists is filled in place, not replaced, so what its Inflate skips survives: an
// instrument keeps its add-ons until ClearInstrumentAddon is called.
template <class Item>
void InflateOrDrop(Rare<Item>& item, bool present, bool hang)
{
    if (present)
        InflateItem(item ? *item : item.emplace(), hang);
    else
        item.reset();
}

/// A copy of an entity's decorations, which scripts can count and give to another entity.
struct DecorationList : Shared {
    explicit DecorationList(std::vector<DecorationItemInfo> items) : items(std::move(items)) {}

    std::vector<DecorationItemInfo> items;

    static void Describe(TypeBuilder<DecorationList>& t)
    {
        t.Name("Draxen.Entites.DecorationList").Base<Shared>();
        t.Property("Count", [](const DecorationList& list) { return static_cast<int>(list.items.size()); }, nullptr);
    }
};

}

void ViewInfoEntity::Inflate()
{
    const Slots& slots = *Arrays().viewInfoAcc;
    modelId = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    folderId = slots.GetInt(3);
    animFolder = slots.GetInt(4);
    animatorName = slots.GetString(5);
    playableMode = slots.GetInt(6);
}

void ViewInfoEntity::DeepCopy(const ViewInfoEntity* src)
{
    // The check comes before the first assignment, so a null source changes nothing.
    if (!src) throw MissingObject("there is no appearance to copy");
    modelId = src->modelId;
    modelSubId = src->modelSubId;
    folderId = src->folderId;
    animFolder = src->animFolder;
    animatorName = src->animatorName;
    playableMode = src->playableMode;

    // Copies into this entity's own ModelInfo, made if needed, instead of pointing at the
    // source's. The records that CopyTo leaves out stay as they were in an existing one.
    InflateModelInfo(src->modelInfo != nullptr, false);
    if (modelInfo) src->modelInfo->CopyTo(*modelInfo);
    // Not an assignment, which would take the source's sway too.
    RideFlyInfo::DeepCopy(rideFlyInfo, src->rideFlyInfo);
    vehicleInfo = src->vehicleInfo;
    instrumentInfo = src->instrumentInfo;
    foxEarInfo = src->foxEarInfo;
    foxTailInfo = src->foxTailInfo;
    weaponsInfo = src->weaponsInfo;
    addonInfo = src->addonInfo;
    decorationInfo = src->decorationInfo;
    // An empty list doesn't overwrite: the clips set earlier stay, which is why Clear empties them
    // itself.
    if (!src->animClipInfo.empty()) animClipInfo = src->animClipInfo;
}

void ViewInfoEntity::Clear()
{
    // Copying a default object brings each copied field back to its initial value, so folderId
    // becomes 1, not 0, and the items and lists are emptied.
    const ViewInfoEntity blank;
    DeepCopy(&blank);
    ClearAnimClipInfo();
}

void ViewInfoEntity::SetAnimClipInfo()
{
    const Held<LuaCSMemory::LuaArrAccess>& slots = Utility::PUtil::luaArrAccess;
    // Without a shared array the count is 0, which clears the clips.
    const int count = slots ? slots->GetInt(1) : 0;
    if (count < 0) throw std::out_of_range(Format("SetAnimClipInfo: the count of clips is {0}", count));

    // The names are gathered apart and moved in at the end, so a read that throws leaves the old
    // clips. With a count of 2 they come from slots 2 and 3.
    std::vector<std::string> clips;
    for (int i = 0; i < count; ++i) clips.push_back(slots->GetString(2 + i));
    animClipInfo = std::move(clips);
}

void ViewInfoEntity::InflateModelInfo(bool model, bool fromLua)
{
    if (!model) {
        modelInfo = nullptr;
        return;
    }
    // An existing object is reused, so its optional records outlive a new Inflate and have to be
    // cleared one by one.
    if (!modelInfo) modelInfo = Make<ModelInfo>();
    if (fromLua) modelInfo->Inflate();
}

void ViewInfoEntity::InflateVehicleInfo(bool vehicle, bool hang)
{
    InflateOrDrop(vehicleInfo, vehicle, hang);
}

void ViewInfoEntity::InflateRideFlyInfo(bool rideFly, bool hang)
{
    InflateOrDrop(rideFlyInfo, rideFly, hang);
}

void ViewInfoEntity::InflateInstrumentInfo(bool instrument, bool hang)
{
    InflateOrDrop(instrumentInfo, instrument, hang);
}

void ViewInfoEntity::InflateFoxEarInfo(bool foxEar, bool hang)
{
    InflateOrDrop(foxEarInfo, foxEar, hang);
}

void ViewInfoEntity::InflateFoxTailInfo(bool foxtail, bool hang)
{
    InflateOrDrop(foxTailInfo, foxtail, hang);
}

void ViewInfoEntity::ReuseVehicleInfo(const ViewInfoEntity* other)
{
    if (other)
        vehicleInfo = other->vehicleInfo;
    else
        vehicleInfo.reset();
}

// The riders come from the other entity but an existing sway stays when that entity has a stack;
// ReuseVehicleInfo takes the whole record.
void ViewInfoEntity::ReuseRideFlyInfo(const ViewInfoEntity* other)
{
    if (other)
        RideFlyInfo::DeepCopy(rideFlyInfo, other->rideFlyInfo);
    else
        rideFlyInfo.reset();
}

void ViewInfoEntity::ClearFoxInfo()
{
    foxEarInfo.reset();
    foxTailInfo.reset();
}

// Does nothing without an instrument, so InflateInstrumentInfo has to come first.
void ViewInfoEntity::AddInstrumentAddon(bool hang)
{
    if (instrumentInfo) instrumentInfo->AddAddonInfo(hang);
}

void ViewInfoEntity::ClearInstrumentAddon()
{
    if (instrumentInfo) instrumentInfo->ClearAddonInfo();
}

void ViewInfoEntity::AddToWeaponsInfo(bool hang)
{
    AppendItem(weaponsInfo, hang);
}

void ViewInfoEntity::DeepCloneCutsceneWeapon(const ViewInfoEntity* other, int index)
{
    // A missing source, a negative index or a source without weapons leaves the current weapons
    // alone. An index past the end throws: with two weapons only 0 and 1 are valid.
    if (!other || index < 0 || other->weaponsInfo.empty()) return;
    if (index >= std::ssize(other->weaponsInfo))
        throw std::out_of_range(Format("DeepCloneCutsceneWeapon: there is no weapon {0}", index));

    // A copy, so that the source's weapon keeps its hangOnRoot, and so that the weapon outlives
    // the list when other is this entity.
    WeaponItemInfo weapon = other->weaponsInfo[index];
    if (weapon.hangData) weapon.hangData->hangOnRoot = 1;
    weaponsInfo = {std::move(weapon), {}};  // the second place is empty
}

void ViewInfoEntity::AddToAddonInfo(bool hang)
{
    AppendItem(addonInfo, hang);
}

void ViewInfoEntity::AddToDecorationInfo(bool hang)
{
    AppendItem(decorationInfo, hang);
}

bool ViewInfoEntity::ContainsDecoration(int appearanceId) const
{
    return std::ranges::count(decorationInfo, appearanceId, &DecorationItemInfo::appearanceId) > 0;
}

void ViewInfoEntity::AddDecorationColorByType()
{
    ForDecorationsOfType(&DecorationItemInfo::SetDecorationColor);
}

void ViewInfoEntity::clearDecorationColorByType()
{
    ForDecorationsOfType(&DecorationItemInfo::ClearDecorationColor);
}

void ViewInfoEntity::ForDecorationsOfType(void (DecorationItemInfo::*change)())
{
    if (decorationInfo.empty()) return;
    // The colour's array must hold the wanted type before the call. It is read once, so the
    // decorations are all compared with the same value.
    const int type = Arrays().decorationColorAcc->GetInt(DecorationColor::TypeSlot);
    for (DecorationItemInfo& decoration : decorationInfo)
        if (decoration.type == type) (decoration.*change)();
}

void ViewInfoEntity::Describe(TypeBuilder<ViewInfoEntity>& t)
{
    t.Name("Draxen.Entites.ViewInfoEntity").Base<Shared>();
    t.Constructor<>();
    t.Field("modelId", &ViewInfoEntity::modelId);
    t.Field("modelSubId", &ViewInfoEntity::modelSubId);
    t.Field("folderId", &ViewInfoEntity::folderId);
    t.Field("animFolder", &ViewInfoEntity::animFolder);
    t.Field("animatorName", &ViewInfoEntity::animatorName);
    t.Field("playableMode", &ViewInfoEntity::playableMode);
    t.Field("hasNpcModelPart", &ViewInfoEntity::hasNpcModelPart);
    t.Field("loadInCharacter", &ViewInfoEntity::loadInCharacter);
    t.Field("modelInfo", &ViewInfoEntity::modelInfo);
    // Each read makes a new list from the current decorations, so a script holds a snapshot that
    // later additions don't change. Assigning null empties the decorations.
    t.Property(
        "decorationInfo", [](const ViewInfoEntity& info) { return Make<DecorationList>(info.decorationInfo); },
        [](ViewInfoEntity& info, const DecorationList* list) {
            info.decorationInfo = list ? list->items : std::vector<DecorationItemInfo>();
        });

    t.Method("Inflate", &ViewInfoEntity::Inflate);
    t.Method("DeepCopy", &ViewInfoEntity::DeepCopy);
    t.Method("Clear", &ViewInfoEntity::Clear);
    t.Method("SetAnimClipInfo", &ViewInfoEntity::SetAnimClipInfo);
    t.Method("InflateModelInfo", &ViewInfoEntity::InflateModelInfo);
    t.Method("InflateVehicleInfo", &ViewInfoEntity::InflateVehicleInfo);
    t.Method("InflateRideFlyInfo", &ViewInfoEntity::InflateRideFlyInfo);
    t.Method("InflateInstrumentInfo", &ViewInfoEntity::InflateInstrumentInfo);
    t.Method("InflateFoxEarInfo", &ViewInfoEntity::InflateFoxEarInfo);
    t.Method("InflateFoxTailInfo", &ViewInfoEntity::InflateFoxTailInfo);
    t.Method("ReuseVehicleInfo", &ViewInfoEntity::ReuseVehicleInfo);
    t.Method("ReuseRideFlyInfo", &ViewInfoEntity::ReuseRideFlyInfo);
    t.Method("GetRideFlyModelId", &ViewInfoEntity::GetRideFlyModelId);
    t.Method("ClearRideFlyInfo", &ViewInfoEntity::ClearRideFlyInfo);
    t.Method("ClearFoxInfo", &ViewInfoEntity::ClearFoxInfo);
    t.Method("AddInstrumentAddon", &ViewInfoEntity::AddInstrumentAddon);
    t.Method("ClearInstrumentAddon", &ViewInfoEntity::ClearInstrumentAddon);
    t.Method("AddToWeaponsInfo", &ViewInfoEntity::AddToWeaponsInfo);
    t.Method("ClearWeaponsInfo", &ViewInfoEntity::ClearWeaponsInfo);
    t.Method("DeepCloneCutsceneWeapon", &ViewInfoEntity::DeepCloneCutsceneWeapon);
    t.Method("AddToAddonInfo", &ViewInfoEntity::AddToAddonInfo);
    t.Method("ClearAddonInfo", &ViewInfoEntity::ClearAddonInfo);
    t.Method("AddToDecorationInfo", &ViewInfoEntity::AddToDecorationInfo);
    t.Method("ClearDecorationInfo", &ViewInfoEntity::ClearDecorationInfo);
    t.Method("ContainsDecoration", &ViewInfoEntity::ContainsDecoration);
    t.Method("AddDecorationColorByType", &ViewInfoEntity::AddDecorationColorByType);
    t.Method("clearDecorationColorByType", &ViewInfoEntity::clearDecorationColorByType);
}

// DecorationList is registered here because its unnamed namespace hides it from other files.
static const Registered<ViewInfoEntity, DecorationList> registered;

}
