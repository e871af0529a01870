/*
 * Loads banks and answers lookups in them. Both ways of loading meet in `LoadBank`, which parses
 * the bytes first and then registers the result in the core's `banks`, whose handle goes into
 * `Bank::raw`. Lookups of paths and VCAs consider only banks in state `LOADED`, while events are
 * found through `eventsById`. Output arguments are reset first, so that a failed lookup leaves no
 * old handle behind.
 */
#include "host/assets/bundle_file.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "host/sound/sound_core.h"

#include <filesystem>

namespace host
{

using Core = SoundCore;

SoundResult SoundSystem::LoadBankFile(std::string_view path, bool nonBlocking, Bank& bank)
{
    bank = {};
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    try {
        const std::string file(path);
        std::optional<std::string> bytes = ReadWholeFile(file);
        if (!bytes) return SoundResult::ERR_FILE_NOTFOUND;
        // The file's folder goes along for the parser; a bank from memory has none to offer.
        return LoadBank(std::move(*bytes), std::filesystem::path(file).parent_path().string(), nonBlocking, bank);
    } catch (const std::system_error&) {
        return SoundResult::ERR_FILE_NOTFOUND;
    }
}

SoundResult SoundSystem::LoadBankMemory(std::span<const std::byte> bytes, bool nonBlocking, Bank& bank)
{
    bank = {};
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    // The bytes are copied into a string, so the caller's buffer need not outlive the call.
    return LoadBank({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, {}, nonBlocking, bank);
}

/// The content is read at once; until the next update a non-blocking load only looks unfinished.
SoundResult SoundSystem::LoadBank(std::string bytes, const std::string& folder, bool nonBlocking, Bank& bank)
{
    BankState state;
    try {
        state.content = BankContent::Read(*BundleFile::Parse(std::move(bytes), {folder}));
    } catch (const std::exception& error) {
        Log::Write(LogType::Warning, error.what(), "Sound");
        // The error is kept in the state rather than returned here, so that a non-blocking caller
        // can learn of it through `GetLoadingState`.
        state.loading = LoadingState::ERROR;
    }
    return Core::Run([&](Core& core) {
        // A bank of the same name, whatever the case of its letters, isn't added twice: the caller
        // gets the handle of the present one along with the error. Damaged banks have no content
        // and so never match.
        core.banks.ForEach([&](uint64_t handle, BankState& other) {
            if (state.content && other.content && NoCase::Equal(other.content->name, state.content->name)) bank.raw = handle;
        });
        if (bank.HasHandle()) return SoundResult::ERR_EVENT_ALREADY_LOADED;

        // Has to be noted before `state` is moved away.
        const bool isDamaged = !state.content;
        bank.raw = core.banks.Add(std::move(state));
        // A damaged bank is reported as `OK` here, too. A blocking caller gets `ERR_FORMAT`, but
        // in both cases the bank has been added and its handle is set.
        if (nonBlocking) return SoundResult::OK;
        if (isDamaged) return SoundResult::ERR_FORMAT;
        core.Publish(*core.Find(bank));
        return SoundResult::OK;
    });
}

SoundResult Bank::Unload() const
{
    return Core::Change(*this, [&](Core& core, BankState& bank) {
        // Withdrawn first, because `bank` refers to the entry that `Remove` takes away.
        core.Withdraw(bank);
        core.banks.Remove(raw);
    });
}

SoundResult Bank::GetLoadingState(LoadingState& state) const
{
    // This value stays if the handle leads to no bank.
    state = LoadingState::UNLOADED;
    return Core::Read(*this, [&](Core&, BankState& bank) { state = bank.loading; });
}

SoundResult Bank::GetSampleLoadingState(LoadingState& state) const
{
    return GetLoadingState(state);  // samples come with the bank
}

bool Bank::IsValid() const
{
    return Core::Exists(*this);
}

SoundResult SoundSystem::ParseId(std::string_view text, Guid& id)
{
    id = {};
    // Two braces and 36 characters between them. With exactly 32 digits required, four dashes
    // remain, and their places are not checked.
    if (text.size() != 38 || text.front() != '{' || text.back() != '}') return SoundResult::ERR_INVALID_PARAM;
    size_t digits = 0;
    for (const char c : text.substr(1, 36)) {
        if (c == '-') continue;
        const char lower = NoCase::Lower(c);
        const int value = lower >= '0' && lower <= '9' ? lower - '0' : lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
        if (value < 0 || digits == 32) return SoundResult::ERR_INVALID_PARAM;
        // Two digits fill a byte, the higher one first: "3f" gives 3, then 3 * 16 + 15 = 63.
        id.bytes[digits / 2] = static_cast<uint8_t>(id.bytes[digits / 2] << 4 | value);
        ++digits;
    }
    return digits == 32 ? SoundResult::OK : SoundResult::ERR_INVALID_PARAM;
}

SoundResult SoundSystem::LookupId(std::string_view path, Guid& id)
{
    id = {};
    return Core::Run([&](Core& core) {
        // The id is computed from the path, so it exists for unknown paths as well; the search
        // makes sure that a loaded bank lists it. `pathIds` must be sorted for that.
        const Guid wanted = BankContent::PathId(path);
        const bool isKnown = core.banks.Any([&](const BankState& bank) {
            return bank.loading == LoadingState::LOADED &&
                   std::binary_search(bank.content->pathIds.begin(), bank.content->pathIds.end(), wanted);
        });
        if (!isKnown) return SoundResult::ERR_EVENT_NOTFOUND;
        id = wanted;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetEventById(const Guid& id, EventDescription& event)
{
    event = {};
    return Core::Run([&](Core& core) {
        const auto found = core.eventsById.lower_bound(id);
        // `lower_bound` stops at the first entry not below `id`, which may belong to another one.
        if (found == core.eventsById.end() || found->first != id) return SoundResult::ERR_EVENT_NOTFOUND;
        event.raw = found->second;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetVca(std::string_view path, Vca& vca)
{
    vca = {};
    return Core::Run([&](Core& core) {
        core.banks.ForEach([&](uint64_t handle, BankState& bank) {
            // Comes before the access to `content`, which a damaged bank doesn't have.
            if (bank.loading != LoadingState::LOADED) return;
            const std::vector<std::string>& all = bank.content->vcas;
            // A VCA has no handle of its own: it gets that of the bank that names it, and if
            // several do, the last one visited counts.
            if (std::any_of(all.begin(), all.end(), [&](const std::string& known) { return NoCase::Equal(known, path); }))
                vca.raw = handle;
        });
        return vca.HasHandle() ? SoundResult::OK : SoundResult::ERR_EVENT_NOTFOUND;
    });
}

}
