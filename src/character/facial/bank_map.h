#pragma once

#include "character/facial/fbank.h"
#include "character/facial/play_data.h"
#include "host/object/data_asset.h"
#include "host/object/name_map.h"

#include <map>
#include <span>

namespace Draxen::FacialAnimation
{

/// A clip's bytes, and the bank of the asked map that they came from.
struct BankBlob {
    FBank* bank;
    std::string bytes;
};

using ClipLengths = std::map<std::string, int64_t>;  // in bytes, by the clip's key

/// Says in which bank, and where in it, the clips of one category lie.
class BankMapBase : public DataAsset
{
public:
    Category category = Category::None;
    std::vector<FBank> banks;

    /// Copies of the map assets, with their patches merged in. The caller destroys them.
    static std::map<Category, Ref<BankMapBase>> LoadAllRefMap();

    virtual void Reinit() {}
    /// Appends a map of the same category. Where both have a clip or a dialogue, this map's wins.
    void Merge(const BankMapBase& other);
    virtual std::optional<BankBlob> TryGetValue(std::string_view path) { return {}; }
    virtual ClipLengths GetBanksDataLength() { return {}; }

    static void Describe(TypeBuilder<BankMapBase>& t);

protected:
    void OnEnable() override { Reinit(); }
    /// Runs before the other map's banks are appended.
    virtual void AppendAddresses(const BankMapBase& other) {}
    int MergedBankId(const BankMapBase& other, int bankId) const;
    FBank* OpenBank(int bankId);  // null when there is none or it can't be read
    std::optional<BankBlob> Read(int bankId, int index);
    void ListClip(ClipLengths& lengths, const std::string& key, int bankId, int index);

private:
    bool HasBank(int bankId) const { return bankId >= 0 && bankId < std::ssize(banks); }
};

/// Finds clips by name.
class BankMap : public BankMapBase
{
public:
    struct AddressInfo {
        int bankID = 0;
        int index = 0;  // negative: no data

        static void Describe(TypeBuilder<AddressInfo>& t);
    };

    std::vector<std::string> keys;
    std::vector<AddressInfo> addressArray;  // one for each key

    void Reinit() override;
    std::optional<BankBlob> TryGetValue(std::string_view path) override;
    ClipLengths GetBanksDataLength() override;

    static void Describe(TypeBuilder<BankMap>& t);

private:
    void AppendAddresses(const BankMapBase& other) override;

    NameMap<AddressInfo> addresses;
};

/// Finds the clips of dialogue lines.
class DialogueBankMap : public BankMapBase
{
public:
    struct DialogueSet {
        uint16_t index = 0;
        std::string extrn;  // empty, or with its leading "_"
        int bankID = 0;
        int bankIndex = 0;  // negative: the line has no clip of its own

        bool Matches(uint16_t line, std::string_view extension) const { return index == line && extrn == extension; }
        static void Describe(TypeBuilder<DialogueSet>& t);
    };
    struct DialogueGroup {
        uint32_t id = 0;
        std::vector<DialogueSet> dialogue;

        static void Describe(TypeBuilder<DialogueGroup>& t);
    };

    uint32_t fallbackId = 0;
    uint16_t fallbackIndex = 0;
    std::string fallbackExtern;
    std::vector<DialogueGroup> dialogueGroup;

    void Reinit() override;
    std::optional<BankBlob> TryGetValue(std::string_view path) override;  // "12_3" or "12_3_x"
    std::optional<BankBlob> TryGetValue(uint32_t id, uint16_t index, std::string_view extension);
    bool InBankMap(uint32_t id, uint16_t index, std::string_view extension) const;
    /// Whether the line is listed without a clip. An empty extension stands for any.
    bool IsRetarget(uint32_t id, uint16_t index, std::string_view extension) const;
    ClipLengths GetBanksDataLength() override;

    static void Describe(TypeBuilder<DialogueBankMap>& t);

private:
    void AppendAddresses(const BankMapBase& other) override;
    std::span<const DialogueSet> LinesOf(uint32_t id) const;

    std::unordered_map<uint32_t, size_t> groupById;
};

}
