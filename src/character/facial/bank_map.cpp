/*
 * Looks up facial animation clips by name or by dialogue line and reads their bytes from banks.
 * Loading takes the assets of each category in turn, copies the first one found and merges the
 * later ones into it as patches. An address is a bank number plus an index within that bank, so a
 * merge has to renumber the patch's banks. The lookup tables are derived from the saved arrays by
 * Reinit, which has to run after those arrays change. Both kinds of map share the bank access of
 * the base class.
 */
#include "character/facial/bank_map.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

#include <algorithm>
#include <utility>

namespace Draxen::FacialAnimation
{

std::map<Category, Ref<BankMapBase>> BankMapBase::LoadAllRefMap()
{
    using enum Category;
    std::map<Category, Ref<BankMapBase>> maps;
    if (!AppFacade::resManager) return maps;
    for (const Category family : {Dialogue_CV, Dialogue_Text, Mocap_Cutscene, GAME_FACIAL, CLOSE_SHOT, Dialogue_CV_EN}) {
        for (const std::string& assetName : CategoryMethods::GetAssetNames(family)) {
            const std::string path = "Configs/" + assetName + ".asset";
            if (!Manager::ResourcesManager::IsAssetExists(path)) continue;
            const Ref<BankMapBase> asset = AppFacade::resManager->LoadAsset<BankMapBase>(path, -1);
            if (!asset) continue;
            // Indexing creates the entry, so it is done only once an asset has loaded; a category
            // without assets gets no key. The first asset is copied because Merge alters the map
            // it is called on.
            if (Ref<BankMapBase>& map = maps[family])
                map->Merge(*asset);
            else
                map = Instantiate(asset.Get());
        }
    }
    return maps;
}

void BankMapBase::Merge(const BankMapBase& other)
{
    if (other.category != category) return;
    // Must come before the banks are appended: MergedBankId uses the present number of banks as
    // the offset for the patch's.
    AppendAddresses(other);
    banks.insert(banks.end(), other.banks.begin(), other.banks.end());
    Reinit();
}

int BankMapBase::MergedBankId(const BankMapBase& other, int bankId) const
{
    // With 3 banks here, the other map's bank 1 becomes 4. An invalid id has to stay invalid, as
    // adding the offset to -1 would give 2, a real bank of this map.
    return other.HasBank(bankId) ? static_cast<int>(banks.size()) + bankId : -1;
}

FBank* BankMapBase::OpenBank(int bankId)
{
    if (!HasBank(bankId)) return nullptr;
    // The returned pointer leads into the vector, so a later Merge may leave it dangling, along
    // with the one in a BankBlob.
    FBank& bank = banks[static_cast<size_t>(bankId)];
    return bank.TryInit() ? &bank : nullptr;
}

std::optional<BankBlob> BankMapBase::Read(int bankId, int index)
{
    FBank* bank = OpenBank(bankId);
    auto bytes = bank ? bank->ReadData(index) : std::nullopt;
    if (!bytes) return {};
    return BankBlob{bank, std::move(*bytes)};
}

void BankMapBase::ListClip(ClipLengths& lengths, const std::string& key, int bankId, int index)
{
    // A clip without data is listed with length 0, whereas one that can't be read is left out.
    // Lengths come from reading the whole clip, so listing a map is costly.
    if (index < 0)
        lengths.emplace(key, 0);
    else if (const auto blob = Read(bankId, index))
        lengths.emplace(key, std::ssize(blob->bytes));
}

// ---- Clips by name

void BankMap::Reinit()
{
    // Gives keys without an address an invalid one and cuts off surplus addresses, so that the
    // loop can index both arrays alike.
    addressArray.resize(keys.size(), {-1, -1});
    addresses.clear();
    addresses.reserve(keys.size());
    // emplace keeps the first entry of a key. Patches are appended behind, so this map's own clip
    // wins.
    for (size_t i = 0; i < keys.size(); ++i) addresses.emplace(keys[i], addressArray[i]);
}

void BankMap::AppendAddresses(const BankMapBase& other)
{
    const auto* patch = dynamic_cast<const BankMap*>(&other);
    if (!patch) return;
    // Relies on Reinit having made both arrays equally long in both maps; otherwise the appended
    // addresses would pair up with the wrong keys.
    keys.insert(keys.end(), patch->keys.begin(), patch->keys.end());
    for (const AddressInfo& address : patch->addressArray)
        addressArray.push_back({MergedBankId(other, address.bankID), address.index});
}

std::optional<BankBlob> BankMap::TryGetValue(std::string_view path)
{
    const auto found = addresses.find(path);
    return found == addresses.end() ? std::nullopt : Read(found->second.bankID, found->second.index);
}

ClipLengths BankMap::GetBanksDataLength()
{
    ClipLengths lengths;
    for (const auto& [key, address] : addresses) ListClip(lengths, key, address.bankID, address.index);
    return lengths;
}

// ---- Clips of dialogue lines

void DialogueBankMap::Reinit()
{
    groupById.clear();
    // The first group with an id wins as a whole: lines that a later group adds under the same id
    // aren't found. Positions are stored rather than pointers, as the vector may move when it
    // grows.
    for (size_t i = 0; i < dialogueGroup.size(); ++i) groupById.emplace(dialogueGroup[i].id, i);
}

void DialogueBankMap::AppendAddresses(const BankMapBase& other)
{
    const auto* patch = dynamic_cast<const DialogueBankMap*>(&other);
    if (!patch) return;
    // Copied by value because the bank ids are rewritten and the patch must stay as it is.
    for (DialogueGroup group : patch->dialogueGroup) {
        for (DialogueSet& line : group.dialogue) line.bankID = MergedBankId(other, line.bankID);
        dialogueGroup.push_back(std::move(group));
    }
}

std::span<const DialogueBankMap::DialogueSet> DialogueBankMap::LinesOf(uint32_t id) const
{
    const auto found = groupById.find(id);
    if (found == groupById.end()) return {};
    // The span views the group's own storage and is valid only until dialogueGroup changes.
    return dialogueGroup[found->second].dialogue;
}

std::optional<BankBlob> DialogueBankMap::TryGetValue(std::string_view path)
{
    const std::vector<std::string> parts = Split(path, '_');
    if (parts.size() != 2 && parts.size() != 3) return {};
    // "12_3_x" gives id 12, index 3 and extension "_x"; "12_3" gives an empty extension. A part
    // that isn't a number becomes -1, which the unsigned range check refuses, as it does an index
    // of 70000.
    const int64_t id = ParseLong(parts[0]).value_or(-1), index = ParseLong(parts[1]).value_or(-1);
    if (!std::in_range<uint32_t>(id) || !std::in_range<uint16_t>(index)) return {};
    return TryGetValue(static_cast<uint32_t>(id), static_cast<uint16_t>(index), parts.size() == 3 ? "_" + parts[2] : "");
}

std::optional<BankBlob> DialogueBankMap::TryGetValue(uint32_t id, uint16_t index, std::string_view extension)
{
    for (const DialogueSet& line : LinesOf(id)) {
        // Duplicates without a clip, or whose bank won't open, are passed over. Once a bank opens,
        // its answer is final, even if the read fails.
        if (line.Matches(index, extension) && line.bankIndex >= 0 && OpenBank(line.bankID))
            return Read(line.bankID, line.bankIndex);
    }
    return {};
}

bool DialogueBankMap::InBankMap(uint32_t id, uint16_t index, std::string_view extension) const
{
    return std::ranges::any_of(LinesOf(id), [&](const DialogueSet& line) { return line.Matches(index, extension); });
}

bool DialogueBankMap::IsRetarget(uint32_t id, uint16_t index, std::string_view extension) const
{
    return std::ranges::any_of(LinesOf(id), [&](const DialogueSet& line) {
        // Matches isn't used here, because it takes an empty extension literally, as InBankMap
        // does.
        return line.index == index && (extension.empty() || line.extrn == extension) && line.bankIndex < 0;
    });
}

ClipLengths DialogueBankMap::GetBanksDataLength()
{
    ClipLengths lengths;
    for (const auto& [id, group] : groupById) {
        // Builds keys in the form that TryGetValue takes apart. The extension brings its own "_",
        // so the format puts none before it. Going through groupById leaves out groups hidden by
        // an earlier one with the same id.
        for (const DialogueSet& line : dialogueGroup[group].dialogue)
            ListClip(lengths, Format("{0}_{1}{2}", id, line.index, line.extrn), line.bankID, line.bankIndex);
    }
    return lengths;
}

// ---- Descriptions

void BankMapBase::Describe(TypeBuilder<BankMapBase>& t)
{
    t.Name("Draxen.FacialAnimation.BankMapBase").Base<DataAsset>();
    t.Saved("category", &BankMapBase::category);
    t.Saved("banks", &BankMapBase::banks);
}

void BankMap::AddressInfo::Describe(TypeBuilder<AddressInfo>& t)
{
    t.Name("Draxen.FacialAnimation.BankMap.AddressInfo");
    t.Saved("bankID", &AddressInfo::bankID);
    t.Saved("index", &AddressInfo::index);
}

void BankMap::Describe(TypeBuilder<BankMap>& t)
{
    // The addresses table isn't saved, since Reinit rebuilds it from these two arrays.
    t.Name("Draxen.FacialAnimation.BankMap").Base<BankMapBase>();
    t.Saved("keys", &BankMap::keys);
    t.Saved("addressArray", &BankMap::addressArray);
}

void DialogueBankMap::DialogueSet::Describe(TypeBuilder<DialogueSet>& t)
{
    t.Name("Draxen.FacialAnimation.DialogueBankMap.DialogueSet");
    t.Saved("index", &DialogueSet::index);
    t.Saved("extrn", &DialogueSet::extrn);
    t.Saved("bankID", &DialogueSet::bankID);
    t.Saved("bankIndex", &DialogueSet::bankIndex);
}

void DialogueBankMap::DialogueGroup::Describe(TypeBuilder<DialogueGroup>& t)
{
    t.Name("Draxen.FacialAnimation.DialogueBankMap.DialogueGroup");
    t.Saved("id", &DialogueGroup::id);
    t.Saved("dialogue", &DialogueGroup::dialogue);
}

void DialogueBankMap::Describe(TypeBuilder<DialogueBankMap>& t)
{
    t.Name("Draxen.FacialAnimation.DialogueBankMap").Base<BankMapBase>();
    t.Saved("fallbackId", &DialogueBankMap::fallbackId);
    t.Saved("fallbackIndex", &DialogueBankMap::fallbackIndex);
    t.Saved("fallbackExtern", &DialogueBankMap::fallbackExtern);
    t.Saved("dialogueGroup", &DialogueBankMap::dialogueGroup);
}

static const Registered<BankMapBase, BankMap::AddressInfo, BankMap, DialogueBankMap::DialogueSet, DialogueBankMap::DialogueGroup,
                        DialogueBankMap>
    registered;

}
