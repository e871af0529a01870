#include "update/patches/res_index.h"

#include "core/binary.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "update/dz_util.h"
#include "update/index/md5_index.h"

#include <fstream>

namespace Draxen::Update
{

namespace
{

constexpr uint16_t FormatV3 = 3;

Held<ResIndex> ReadEntry(BinaryReader& reader)
{
    auto entry = Make<ResIndex>();
    entry->version = reader.ReadString();
    entry->absRelPath = reader.Take(reader.Read<uint16_t>());
    entry->md5 = reader.ReadString();
    entry->resType = reader.ReadString();
    entry->index = reader.Read<int32_t>();
    entry->offset = reader.Read<int32_t>();
    entry->size = reader.Read<int32_t>();
    const bool isVersionPlain = entry->version.find('/') == std::string::npos;  // it becomes part of a file's name
    if (!isVersionPlain || !DzUtil::IsPathBelowFolder(entry->absRelPath))
        throw std::runtime_error("an entry leaves its folder: " + entry->absRelPath);
    return entry;
}

}

void ResIndex::ExtractFrom(const std::string& dataFile, const std::string& target) const
{
    if (offset + size > Utility::FileUtil::GetFileSize(dataFile))
        throw std::out_of_range(absRelPath + " lies beyond its data file");
    std::string bytes(static_cast<size_t>(size), '\0');
    std::ifstream data(dataFile, std::ios::binary);
    if (!data.seekg(offset).read(bytes.data(), size)) throw std::runtime_error("can't read " + dataFile);
    if (!NoCase::Equal(DZ::Utils::Utils::GetMD5(bytes), md5)) throw std::runtime_error(absRelPath + " is damaged in " + dataFile);
    ReplaceFile(target, bytes);
}

void ResIndexTable::Add(Held<ResIndex> entry)
{
    if (entry->size < 0 || (entry->size > 0 && entry->offset < 0)) throw std::out_of_range("the range of " + entry->absRelPath);
    entries.Set(entry->absRelPath, entry);
}

Routine ResIndexTable::ReadOverFrames(std::string filePath)
{
    readError.clear();
    try {
        const std::string bytes = ReadWholeFile(filePath).value_or("");
        BinaryReader reader(bytes);
        for (int32_t i = 0, count = ReadCount(reader); i < count; ++i) {
            Add(ReadEntry(reader));
            if (i % Md5Index::EntriesPerFrame == 0) co_await NextFrame{};
        }
    } catch (const std::exception& error) {
        readError = error.what();
    }
}

void ResIndexTable::ReadV1(std::string_view bytes)
{
    BinaryReader reader(bytes);
    for (int32_t left = ReadCount(reader); left > 0; --left) Add(ReadEntry(reader));
}

std::vector<ResOpItem> ResIndexTable::ReadV3(std::string_view bytes)
{
    BinaryReader file(bytes);
    if (const auto format = file.Read<uint16_t>(); format != FormatV3)
        throw std::runtime_error(Format("ProcessPatchResIndexNew error, invalid patch res index format {0}", int{format}));
    const std::string body = Utility::PUtil::UnCompressBytes(file.Take(ReadCount(file)));

    std::vector<ResOpItem> operations;
    BinaryReader reader(body);
    for (int32_t left = ReadCount(reader); left > 0; --left) {
        const auto op = reader.Read<uint8_t>();
        const Held<ResIndex> entry = ReadEntry(reader);
        if (op == ResOpItem::Normal)
            Add(entry);
        else
            operations.push_back({op, entry->version, entry->absRelPath});
    }
    return operations;
}

void ResIndexTable::Clear()
{
    entries.Clear();
    version.clear();
    readError = "it was cleared meanwhile";  // for a read that is under way
}

}
