/*
 * Reads the server's listings into tables and cuts listed files out of downloaded data files. Both
 * formats go through ReadEntry, which checks an entry and keeps its raw bytes under its path;
 * ListedFile::Of decodes those bytes again when they are needed. Damaged input throws, except in
 * ReadOverFrames, which stores the message in readError.
 */
#include "update/patches/res_index.h"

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

static constexpr uint16_t FormatV3 = 3;

// The order of the reads is the file format. The text fields are views into the reader's bytes and
// must not outlive them.
ListedFile ListedFile::Read(BinaryReader& reader)
{
    ListedFile file;
    file.version = reader.ReadString();
    file.absRelPath = reader.Take(reader.Read<uint16_t>());
    file.md5 = reader.ReadString();
    file.resType = reader.ReadString();
    file.index = reader.Read<int32_t>();
    file.offset = reader.Read<int32_t>();
    file.size = reader.Read<int32_t>();
    return file;
}

ListedFile ListedFile::Of(std::string_view entry)
{
    BinaryReader reader(entry);
    return Read(reader);
}

// The last three fields are inherited, and an initialiser list can't name those, so the body
// assigns them.
ResIndex::ResIndex(const ListedFile& file)
    : version(file.version), absRelPath(file.absRelPath), resType(file.resType), index(file.index)
{
    md5 = file.md5;
    offset = file.offset;
    size = file.size;
}

void ResIndex::ExtractFrom(const std::string& dataFile, const std::string& target) const
{
    // Checked before the buffer is allocated: offset 900 with size 200 in a 1000-byte file ends at
    // 1100 and throws. The sum is compared before the target is replaced, so damaged bytes don't
    // overwrite it.
    if (offset + size > Utility::FileUtil::GetFileSize(dataFile))
        throw std::out_of_range(absRelPath + " lies beyond its data file");
    std::string bytes(static_cast<size_t>(size), '\0');
    std::ifstream data(dataFile, std::ios::binary);
    if (!data.seekg(offset).read(bytes.data(), size)) throw std::runtime_error("can't read " + dataFile);
    if (!NoCase::Equal(DZ::Utils::Utils::GetMD5(bytes), md5)) throw std::runtime_error(absRelPath + " is damaged in " + dataFile);
    ReplaceFile(target, bytes);
}

// An entry that isn't kept has its path checked all the same, since ReadV3 passes it on as an
// operation. `before` marks where the entry starts, so that its whole raw text can be stored.
ListedFile ResIndexTable::ReadEntry(SharedTextReader& reader, bool isKept)
{
    const size_t before = reader.remaining();
    const ListedFile file = ListedFile::Read(reader);
    const bool isVersionPlain = file.version.find('/') == file.version.npos;  // it becomes part of a file's name
    if (!isVersionPlain || !DzUtil::IsPathBelowFolder(file.absRelPath))
        throw std::runtime_error(Format("an entry leaves its folder: {0}", file.absRelPath));
    if (!isKept) return file;
    if (file.size < 0 || (file.size > 0 && file.offset < 0)) throw std::out_of_range(Format("the range of {0}", file.absRelPath));
    entries.Set(reader.Keep(file.absRelPath), reader.KeepSince(before));
    return file;
}

// Entries read before an error stay in the table, so the caller has to look at readError before
// using it.
Routine ResIndexTable::ReadOverFrames(std::string filePath)
{
    readError.clear();
    try {
        SharedTextReader reader(ReadWholeFile(filePath).value_or(""));
        for (int32_t i = 0, count = ReadCount(reader); i < count; ++i) {
            ReadEntry(reader, true);
            if (i % Md5Index::EntriesPerFrame == 0) co_await NextFrame{};
        }
    } catch (const std::exception& error) {
        readError = error.what();
    }
}

// Adds to what is there; LoadPatchResIndex clears the table beforehand.
void ResIndexTable::ReadV1(std::string bytes)
{
    SharedTextReader reader(std::move(bytes));
    for (int32_t left = ReadCount(reader); left > 0; --left) ReadEntry(reader, true);
}

// The outer layer holds the format number, a length and the compressed bytes. Inside, a count is
// followed by entries with an operation byte in front. Normal ones go into the table, the others
// are returned as copies, because the views end with the reader.
std::vector<ResOpItem> ResIndexTable::ReadV3(std::string_view bytes)
{
    BinaryReader file(bytes);
    if (const auto format = file.Read<uint16_t>(); format != FormatV3)
        throw std::runtime_error(Format("ProcessPatchResIndexNew error, invalid patch res index format {0}", int{format}));
    SharedTextReader reader(Utility::PUtil::UnCompressBytes(file.Take(ReadCount(file))));

    std::vector<ResOpItem> operations;
    for (int32_t left = ReadCount(reader); left > 0; --left) {
        const auto op = reader.Read<uint8_t>();
        const ListedFile entry = ReadEntry(reader, op == ResOpItem::Normal);
        if (op != ResOpItem::Normal) operations.push_back({op, std::string(entry.version), std::string(entry.absRelPath)});
    }
    return operations;
}

void ResIndexTable::Clear()
{
    entries.Clear();
    version.clear();
}

}
