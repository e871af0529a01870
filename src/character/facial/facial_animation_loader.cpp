/*
 * Finds facial clips by name or by dialogue line in the bank map of their category and decodes
 * them into PlayData. Each successful load passes through NoteUse, which queues the clip's bank
 * and closes banks that have dropped out of the last eight uses. The single instance loads the
 * maps when it is made; InitRefMap swaps them for new ones, and Forget gives everything up until
 * the next call of instance.
 */
#include "character/facial/facial_animation_loader.h"

#include "core/game_log.h"

#include <algorithm>

namespace Draxen::FacialAnimation
{

FacialAnimationLoader& FacialAnimationLoader::instance()
{
    if (!m_Instance) m_Instance.reset(new FacialAnimationLoader);
    return *m_Instance;
}

void FacialAnimationLoader::Forget()
{
    // The loader has no destructor that closes banks or destroys maps, so this has to come before
    // the pointer is dropped.
    if (m_Instance) m_Instance->Replace({});
    m_Instance = nullptr;
}

void FacialAnimationLoader::InitRefMap()
{
    Replace(BankMapBase::LoadAllRefMap());
}

void FacialAnimationLoader::Replace(std::map<Category, Ref<BankMapBase>> maps)
{
    // The queue points to banks of the old maps, so it is emptied before those maps are destroyed.
    RefreshQuaue();
    for (const auto& [category, map] : std::exchange(bankMaps, std::move(maps))) {
        if (map) DestroyNow(map.Get());
    }
}

void FacialAnimationLoader::RefreshQuaue()
{
    // A bank stands in the queue once for each use, so Close can reach the same bank several
    // times.
    for (FBank* bank : recentBanks) bank->Close();
    recentBanks.clear();
}

Ref<BankMapBase> FacialAnimationLoader::GetBankMap(Category category) const
{
    const auto found = bankMaps.find(category);
    return found == bankMaps.end() ? nullptr : found->second;
}

// This lookup does not count as a use, so it leaves the queue as it was.
FBank* FacialAnimationLoader::TryGetBank(Category category, std::string_view path) const
{
    const auto map = GetBankMap(category);
    const auto blob = map ? map->TryGetValue(path) : std::nullopt;
    return blob ? blob->bank : nullptr;
}

std::optional<std::string> FacialAnimationLoader::NoteUse(std::optional<BankBlob> blob)
{
    if (!blob) return {};
    recentBanks.push_back(blob->bank);
    if (recentBanks.size() > cacheSize) {
        FBank* oldest = recentBanks.front();
        recentBanks.pop_front();
        // A bank stays open while a later use is still queued: after A, B, A and six others, the
        // first A leaves but A is not closed.
        if (std::ranges::find(recentBanks, oldest) == recentBanks.end()) oldest->Close();
    }
    return std::move(blob->bytes);
}

PlayData FacialAnimationLoader::LoadAnimData(std::string_view name, Category category)
{
    // The switch covers only this entry; LoadAnimDataFromBank and the dialogue methods read
    // regardless of it.
    return readBank ? LoadAnimDataFromBank(name, category) : PlayData();
}

PlayData FacialAnimationLoader::LoadAnimDataFromBank(std::string_view name, Category category)
{
    const auto bytes = LoadRawDataFromBank(name, category);
    return bytes ? PlayData::Decode(name, category, *bytes) : PlayData();
}

std::optional<std::string> FacialAnimationLoader::LoadRawDataFromBank(std::string_view name, Category category)
{
    const auto map = GetBankMap(category);
    if (name.empty() || !map) return {};
    auto bytes = NoteUse(map->TryGetValue(name));
    // A missing clip returns silently, while one that was found with no bytes is logged and then
    // treated as missing.
    if (!bytes || !bytes->empty()) return bytes;
    GameLog::Warn("Load animation {0} file failed.", name);
    return {};
}

std::optional<PlayData> FacialAnimationLoader::LoadDialogueCVData(uint32_t id, uint16_t index, std::string_view extension)
{
    // The clip without an extension is preferred. An empty extension also rules out the fallback
    // in this first try, so the fallback cannot hide a clip found by the second.
    auto bytes = LoadDialogueData(Category::Dialogue_CV, id, index, {});
    if (!bytes) bytes = LoadDialogueData(Category::Dialogue_CV, id, index, extension);
    if (!bytes) return {};
    return PlayData::Decode({}, Category::Dialogue_CV, *bytes);
}

std::optional<PlayData> FacialAnimationLoader::LoadDialogueTextData(uint32_t id, uint16_t index, std::string_view extension)
{
    const auto bytes = LoadDialogueData(Category::Dialogue_Text, id, index, extension);
    if (!bytes) return {};
    return PlayData::Decode({}, Category::Dialogue_Text, *bytes);
}

std::optional<std::string> FacialAnimationLoader::LoadDialogueData(Category category, uint32_t id, uint16_t index,
                                                                   std::string_view extension)
{
    auto* map = dynamic_cast<DialogueBankMap*>(GetBankMap(category).Get());
    if (!map) return {};
    // Text lines ignore id and index: they get the shared fallback clip, or nothing when that is
    // switched off.
    if (category == Category::Dialogue_Text)
        return loadDefaultTextData ? LoadFallbackDialogueData(*map, extension) : std::nullopt;
    if (auto bytes = NoteUse(map->TryGetValue(id, index, extension))) return bytes;
    return loadDefaultCVData && !extension.empty() ? LoadFallbackDialogueData(*map, extension) : std::nullopt;
}

std::optional<std::string> FacialAnimationLoader::LoadFallbackDialogueData(DialogueBankMap& map, std::string_view extension)
{
    if (extension.empty()) extension = map.fallbackExtern;
    return NoteUse(map.TryGetValue(map.fallbackId, map.fallbackIndex, extension));
}

std::map<std::string, ClipLengths> FacialAnimationLoader::GetAnimationInSubBanks(Category category) const
{
    std::map<std::string, ClipLengths> listing;
    if (const auto map = GetBankMap(category)) listing[map->name] = map->GetBanksDataLength();
    return listing;
}

std::vector<FacialAnimationStruct> FacialAnimationLoader::GetAllAnimation() const
{
    std::vector<FacialAnimationStruct> listing;
    for (const auto& [category, map] : bankMaps) {
        for (const auto& [key, length] : map->GetBanksDataLength()) listing.push_back({map->category, key, length});
    }
    return listing;
}

}
