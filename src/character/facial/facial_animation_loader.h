#pragma once

#include "character/facial/bank_map.h"

#include <deque>
#include <memory>

namespace Draxen::FacialAnimation
{

struct FacialAnimationStruct {
    Category category;
    std::string name;
    int64_t length;  // bytes
};

/// The one source of facial clips. It keeps the bank maps, and the files of the banks that were used last.
class FacialAnimationLoader
{
public:
    static constexpr size_t cacheSize = 8;
    static inline bool readBank = true;
    static inline bool loadDefaultCVData = true, loadDefaultTextData = true;  // whether lines may use the fallback clip

    static FacialAnimationLoader& instance();
    static void Forget();  // the restart may bring an update
    static void TryInit() { instance(); }

    void InitRefMap();
    void RefreshQuaue();
    Ref<BankMapBase> GetBankMap(Category category) const;
    FBank* TryGetBank(Category category, std::string_view path) const;  // valid until the maps are reloaded

    // A clip that is missing or broken gives an invalid record.
    PlayData LoadAnimData(std::string_view name, Category category);
    PlayData LoadAnimDataFromBank(std::string_view name, Category category);
    std::optional<std::string> LoadRawDataFromBank(std::string_view name, Category category);

    // None when no bytes were found; a record that is returned may still be invalid.
    std::optional<PlayData> LoadDialogueCVData(uint32_t id, uint16_t index, std::string_view extension);
    std::optional<PlayData> LoadDialogueTextData(uint32_t id, uint16_t index, std::string_view extension);

    // Listings for tools.
    std::map<std::string, ClipLengths> GetAnimationInSubBanks(Category category) const;
    std::vector<FacialAnimationStruct> GetAllAnimation() const;

private:
    FacialAnimationLoader() { InitRefMap(); }
    void Replace(std::map<Category, Ref<BankMapBase>> maps);

    std::optional<std::string> LoadDialogueData(Category category, uint32_t id, uint16_t index, std::string_view extension);
    std::optional<std::string> LoadFallbackDialogueData(DialogueBankMap& map, std::string_view extension);
    std::optional<std::string> NoteUse(std::optional<BankBlob> blob);

    static inline std::unique_ptr<FacialAnimationLoader> m_Instance;

    std::map<Category, Ref<BankMapBase>> bankMaps;
    std::deque<FBank*> recentBanks;  // of `bankMaps`, oldest first, once for each use
};

}
