#include "update/index/md5_index.h"

#include "core/binary.h"
#include "core/game_log.h"
#include "host/device/whole_file.h"
#include "update/dz_util.h"

#include <algorithm>
#include <limits>

namespace Draxen::Update
{

/// One byte for each 16-bit unit, "?" for those outside ASCII.
static std::string ToAscii(const std::string& path)
{
    if (std::ranges::all_of(path, [](unsigned char c) { return c < 0x80; })) return path;
    std::string ascii;
    for (const char16_t unit : ToUtf16(path)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
    return ascii;
}

Routine Md5Index::Read(std::string filePath, EmptySums emptySums)
{
    readError.clear();
    try {
        const std::optional<std::string> bytes = ReadWholeFile(filePath);
        if (!bytes) throw std::runtime_error("there is no " + filePath);
        BinaryReader reader(*bytes);
        const auto count = reader.Read<int32_t>();
        if (count < 0) throw std::out_of_range("the count is negative");
        for (int32_t i = 0; i < count; ++i) {
            const std::string path(reader.Take(reader.Read<uint16_t>()));
            const std::string_view md5 = reader.ReadString();
            if (!DzUtil::IsPathBelowFolder(path))
                GameLog::Warn("FileIndex skips the path {0}", path);
            else if (!md5.empty() || emptySums == EmptySums::Keep)
                entries.Set(path, std::string(md5));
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
    writer.Write(count);
    for (const auto& [path, md5] : entries) {
        if (md5.empty() && emptySums == EmptySums::Skip) continue;
        const std::string ascii = ToAscii(path);
        if (ascii.size() > std::numeric_limits<uint16_t>::max()) throw std::length_error("a path is too long");
        writer.Write(static_cast<uint16_t>(ascii.size()));
        writer.Write(std::string_view(ascii));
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

void Md5Index::Set(const std::string& path, std::string md5)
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
