/*
 * Reads and writes the container of a JSON description and its blobs. Parse looks at the first
 * character that isn't white space: "{" means a plain description, whose "@name" texts are
 * replaced by blob numbers while the files are loaded, and anything else must be the binary form.
 * In both forms the blobs are views into strings that the BundleFile itself owns, so they last
 * only as long as it does.
 */
#include "host/assets/bundle_file.h"

#include "host/device/whole_file.h"

namespace host
{

static_assert(std::endian::native == std::endian::little, "bundles are read in place");

namespace
{

constexpr std::string_view Magic = "KWB1";
constexpr size_t HeadSize = 16, Alignment = 16;

template <class T>
T ReadAt(std::string_view bytes, size_t offset)
{
    T value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}
template <class T>
void Append(std::string& bytes, T value)
{
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

/// The same with the number of a blob for each "@name", the file beside the bundle that becomes it.
Json LoadLoose(const Json& json, const BundleFile::Folders& folders, std::vector<std::string>& loose)
{
    if (json.kind() == Json::Kind::Text && json.AsText().starts_with('@')) {
        const std::string name = json.AsText().substr(1);
        if (name.empty() || name.starts_with('/') || name.find("..") != std::string::npos)
            throw JsonError("\"" + name + "\" leaves the bundle's folder");
        std::optional<std::string> content;
        for (auto folder = folders.begin(); !content && folder != folders.end(); ++folder)
            content = ReadWholeFile(*folder / name);
        if (!content) throw JsonError("\"" + name + "\" is missing beside the bundle");
        loose.push_back(std::move(*content));
        // The number is the place in `loose`: the first "@name" gives 0, the second 1. A name that
        // occurs twice is read twice and gets two numbers.
        return static_cast<int32_t>(loose.size() - 1);
    }
    if (json.kind() == Json::Kind::List) {
        Json list = Json::List();
        for (const Json& item : json.Items()) list.Add(LoadLoose(item, folders, loose));
        return list;
    }
    if (json.kind() == Json::Kind::Object) {
        std::vector<Json::Member> members;
        for (const auto& [name, value] : json.Members()) members.push_back({name, LoadLoose(value, folders, loose)});
        return Json::Object(std::move(members));
    }
    return json;
}

}

std::unique_ptr<BundleFile> BundleFile::Parse(std::string bytes, const Folders& folders)
{
    auto file = std::make_unique<BundleFile>();
    file->bytes = std::move(bytes);
    // The view is taken after the move, from the member and not from the parameter, because the
    // binary blobs keep pointing into it.
    const std::string_view all = file->bytes;
    const size_t first = all.find_first_not_of(" \t\r\n");
    if (first != all.npos && all[first] == '{') {
        const Json description = LoadLoose(Json::Parse(all), folders, file->loose);
        file->description = JsonTable::Parse(description.Write());
        // Views are made only when `loose` is complete, since a growing vector may move its
        // strings.
        file->blobs.assign(file->loose.begin(), file->loose.end());
        file->bytes.clear();
        return file;
    }

    if (all.size() < HeadSize || !all.starts_with(Magic)) throw JsonError("no bundle");
    file->attributes = ReadAt<uint32_t>(all, 4);
    const size_t length = ReadAt<uint32_t>(all, 8), count = ReadAt<uint32_t>(all, 12);
    const size_t table = HeadSize + count * 16;
    // Compared by subtraction, so that a huge length can't overflow a sum; `table` must be checked
    // before it is subtracted. With 100 bytes and 2 blobs the table ends at 48, which leaves at
    // most 52 for the description.
    if (count > all.size() / 16 || table > all.size() || length > all.size() - table) throw JsonError("the bundle is cut off");
    for (size_t i = 0; i < count; ++i) {
        const auto offset = ReadAt<uint64_t>(all, HeadSize + i * 16), size = ReadAt<uint64_t>(all, HeadSize + i * 16 + 8);
        if (offset > all.size() || size > all.size() - offset) throw JsonError("the bundle is cut off");
        file->blobs.push_back(all.substr(offset, size));
    }
    file->description = JsonTable::Parse(all.substr(table, length));
    return file;
}

std::string BundleFile::Write(const Json& description, const std::vector<std::string>& blobs, uint32_t attributes)
{
    const std::string text = description.Write();
    std::string bytes(Magic);
    Append<uint32_t>(bytes, attributes);
    Append<uint32_t>(bytes, static_cast<uint32_t>(text.size()));
    Append<uint32_t>(bytes, static_cast<uint32_t>(blobs.size()));
    // Rounds up to a multiple of 16: 52 becomes 64, and 64 stays.
    const auto aligned = [](uint64_t offset) { return (offset + Alignment - 1) / Alignment * Alignment; };
    // The offsets are worked out before the blobs are written, so this sum must match the padding
    // below. With one blob and a text of 20 bytes it is 16 + 16 + 20 = 52, and the blob is
    // announced at 64.
    uint64_t offset = HeadSize + blobs.size() * 16 + text.size();
    for (const std::string& blob : blobs) {
        offset = aligned(offset);
        Append<uint64_t>(bytes, offset);
        Append<uint64_t>(bytes, blob.size());
        offset += blob.size();
    }
    bytes += text;
    for (const std::string& blob : blobs) {
        // Pads with zero bytes up to the offset that the table gives.
        bytes.resize(aligned(bytes.size()));
        bytes += blob;
    }
    return bytes;
}

std::string_view BundleFile::Blob(int64_t index) const
{
    if (index < 0 || index >= static_cast<int64_t>(blobs.size()))
        throw JsonError("the bundle has no blob " + std::to_string(index));
    return blobs[index];
}

}
