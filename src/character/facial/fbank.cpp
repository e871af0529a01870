/*
 * Finds one clip's bytes in a bank file. ReadData opens the bank through TryInit when needed,
 * looks up the index in the table at the file's start, and copies the blob out of the bytes held
 * in memory. A failed read leaves those bytes empty, which counts as closed, so the next call
 * tries again.
 */
#include "character/facial/fbank.h"

#include "app/app_facade.h"
#include "core/binary.h"
#include "core/guarded.h"
#include "host/device/whole_file.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "resources/resources_manager.h"

namespace Draxen::FacialAnimation
{

using Manager::ResourcesManager;

static constexpr size_t EntrySize = sizeof(uint64_t) + sizeof(uint32_t);

static std::string ReadFileData(const std::string& relativePath)
{
    if (const auto& resources = AppFacade::resManager; resources && resources->IsGamePlayResCollectEnable)
        resources->CollectGamePlayRes(relativePath);

    std::string path;
    const auto method = ResourcesManager::GetAssetsExtraFilePath(relativePath, path);
    if (method == ResourcesManager::LoadMethod::File) return ReadWholeFile(path).value_or("");
    if (method != ResourcesManager::LoadMethod::WWW) return {};

    const auto fetch = Make<HttpFetch>(path);
    fetch->Send();
    fetch->FinishNow();  // a file inside the application
    return fetch->error.empty() ? std::move(fetch->data) : std::string();
}

bool FBank::TryInit()
{
    if (!isOpen()) Guarded("FBank: ", [&] { rawData = ReadFileData(path + std::string(EXT_FBANK)); });
    return isOpen();
}

std::optional<std::string> FBank::ReadData(int index)
{
    // The file size bounds the index, so a whole entry can be read: 120 bytes admit 0 to 9.
    if (!TryInit() || index < 0 || static_cast<size_t>(index) >= rawData.size() / EntrySize) return {};
    BinaryReader entry(std::string_view(rawData).substr(static_cast<size_t>(index) * EntrySize));
    const auto offset = entry.Read<uint64_t>();
    const auto length = entry.Read<uint32_t>();
    const bool isUnused = offset == 0 && length == 0;
    // Subtracting after the offset check avoids the overflow that offset + length could have: with
    // 100 bytes, offset 90 and length 20 fail because 20 > 10.
    if (isUnused || offset > rawData.size() || length > rawData.size() - offset) return {};
    return rawData.substr(offset, length);
}

void FBank::Describe(TypeBuilder<FBank>& t)
{
    t.Name("Draxen.FacialAnimation.FBank");
    t.Saved("path", &FBank::path);
}

static const Registered<FBank> registered;

}
