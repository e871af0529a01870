/*
 * Keeps file paths with their MD5 texts and turns them into bytes and back. `Read` and `ReadBytes`
 * both take the number of entries from `ReadCount` and then call `ReadEntry`, so what is accepted
 * into `entries` is decided in one place. `Write` stores what `ToBytes` builds. `Set` raises
 * `isDirty`; `Write` and `Clear` lower it, while reading leaves it alone.
 */
#include "update/index/md5_index.h"

#include "core/game_log.h"
#include "host/device/whole_file.h"
#include "host/object/finally.h"
#include "update/dz_util.h"

#include <limits>

namespace Draxen::Update
{

int32_t ReadCount(BinaryReader& reader)
{
    const auto count = reader.Read<int32_t>();
    if (count < 0) throw std::out_of_range("a count is negative");
    return count;
}

void Md5Index::ReadEntry(SharedTextReader& reader, EmptySums emptySums)
{
    // Both texts are read before the path is judged, so that a skipped entry still leaves the
    // reader at the start of the next.
    const std::string_view path = reader.Take(reader.Read<uint16_t>());
    const std::string_view md5 = reader.ReadString();
    if (!DzUtil::IsPathBelowFolder(path))
        GameLog::Warn("FileIndex skips the path {0}", path);
    else if (!md5.empty() || emptySums == EmptySums::Keep)
        entries.Set(reader.Keep(path), reader.Keep(md5));
}

void Md5Index::ReadBytes(std::string bytes)
{
    SharedTextReader reader(std::move(bytes));
    for (int32_t left = ReadCount(reader); left > 0; --left) ReadEntry(reader, EmptySums::Keep);
}

Routine Md5Index::Read(std::string filePath, EmptySums emptySums)
{
    isBeingRead = true;
    const Finally ended([this] { isBeingRead = false; });
    readError.clear();
    try {
        std::optional<std::string> bytes = ReadWholeFile(filePath);
        if (!bytes) throw std::runtime_error("there is no " + filePath);
        SharedTextReader reader(*std::move(bytes));
        for (int32_t i = 0, count = ReadCount(reader); i < count; ++i) {
            ReadEntry(reader, emptySums);
            // With 12000 entries it waits after the indices 0, 5000 and 10000, and `entries` is
            // partly filled meanwhile.
            if (i % EntriesPerFrame == 0) co_await NextFrame{};
        }
    } catch (const std::exception& error) {
        readError = error.what();
    }
}

std::string Md5Index::ToBytes(EmptySums emptySums) const
{
    BinaryWriter writer;
    int32_t count = 0;
    // Holds the place of the count: the true number is known after the loop, which may skip
    // entries, and then overwrites these first four bytes.
    writer.Write(count);
    for (const auto& [path, md5] : entries) {
        if (md5.empty() && emptySums == EmptySums::Skip) continue;
        const std::string_view text = path;
        // The length has 16 bits: without this check a path of 65536 bytes would be written with
        // the length 0.
        if (text.size() > std::numeric_limits<uint16_t>::max()) throw std::length_error("a path is too long");
        writer.Write(static_cast<uint16_t>(text.size()));
        writer.Write(text);
        writer.WriteString(md5);
        ++count;
    }
    std::memcpy(writer.bytes.data(), &count, sizeof count);
    return std::move(writer.bytes);
}

void Md5Index::Write(const std::string& filePath, EmptySums emptySums)
{
    ReplaceFileDurably(filePath, ToBytes(emptySums));
    isDirty = false;
}

void Md5Index::Set(const SharedText& path, SharedText md5)
{
    entries.Set(path, std::move(md5));
    isDirty = true;
}

void Md5Index::Clear()
{
    entries.Clear();
    isLoaded = isDirty = false;
}

}
