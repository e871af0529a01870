/*
 * Turns a row of builds into the files of a download site. `Publish` hands the builds one after
 * another to a single `Site`, whose state grows with each: `current` knows where the content of
 * every path was published, and `base` is the copy of it taken at the latest base version. For
 * each build the new contents are gathered first, then come the packs of a base version, the data
 * files and the indexes. The lists are written once at the end, from what all builds have left in
 * `patches` and `packs`.
 */
#include "update/publish/site_builder.h"

#include "core/binary.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/codecs/compression.h"
#include "host/codecs/zip.h"
#include "host/device/whole_file.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version.h"
#include "update/dynamic_download_patch_manager.h"
#include "update/dz_types.h"
#include "update/dz_util.h"
#include "update/packs/res_list_info.h"
#include "update/patches/res_index.h"
#include "update/publish/game_build.h"

#include <filesystem>

namespace Draxen::Pack
{

namespace fs = std::filesystem;
using namespace Update;
using DZ::Utils::Utils;

namespace
{

// Tested before a file is appended, so a data file may end above it and no content is ever split.
// With 31 MB held, a file of 10 MB still goes in and makes 41 MB; the one after it opens the next
// data file.
constexpr size_t DataFileSize = 32 << 20;  // from here on the next one begins

/// Where the present content of a file was first published.
struct Entry {
    // The version is that of the build whose data files hold the content, which may be older than
    // the build being listed.
    std::string version, md5, resType;
    // The number of the data file within that version, the first byte in it, and the length.
    int32_t index = 0, offset = 0, size = 0;
};
using Entries = std::map<std::string, Entry>;  // by path

int32_t SizeOf(std::string_view bytes)
{
    // The lists store sizes and offsets as signed 32-bit numbers, and a larger one would turn
    // negative in the cast.
    if (bytes.size() > INT32_MAX) throw std::length_error("a file is too large for the lists");
    return static_cast<int32_t>(bytes.size());
}

/// For file names, where the lists call it a timestamp.
int32_t StampOf(std::string_view content)
{
    // Seven hexadecimal digits are 28 bits, at most 268435455, so `stoi` can't overflow. A sum
    // that begins with 00000ff gives 255. Equal content gives an equal stamp.
    return std::stoi(Utils::GetMD5(content).substr(0, 7), nullptr, 16);
}

/// The third format could also have operations on files.
std::string IndexBody(const Entries& entries, bool isV3)
{
    // The map yields its entries sorted by path, so equal entries give equal bytes. The stamp and
    // the checksums of the indexes rest on that.
    BinaryWriter body;
    body.Write(static_cast<int32_t>(entries.size()));
    for (const auto& [path, entry] : entries) {
        if (isV3) body.Write(uint8_t{ResOpItem::Normal});
        body.WriteString(entry.version);
        // The path has a 16-bit length of its own and then its bare bytes; the other texts go
        // through `WriteString`.
        body.Write(static_cast<uint16_t>(path.size()));
        body.Write(std::string_view(path));
        body.WriteString(entry.md5);
        body.WriteString(entry.resType);
        for (const int32_t number : {entry.index, entry.offset, entry.size}) body.Write(number);
    }
    return body.bytes;
}

std::string IndexV3(const Entries& entries)
{
    // Only the body is compressed. The head stays readable before it and holds the format number
    // and the length of the compressed bytes, not of the body.
    const std::string packed = Compression::ToZlib(IndexBody(entries, true));
    BinaryWriter head;
    head.Write(uint16_t{3});
    head.Write(SizeOf(packed));
    return head.bytes + packed;
}

Json SettingsOf(const std::string& application)
{
    // A folder without this file is read as one with an empty object.
    return Json::Parse(ReadWholeFile(application + "/build_settings.json").value_or("{}"));
}

/// An installed application reads by its own keys whatever it fetches.
std::string KeysOf(const GameBuild& build)
{
    const Json settings = SettingsOf(build.folder);
    std::string keys;
    // The line break keeps the keys apart: "ab" and "c" would otherwise compare equal to "a" and
    // "bc".
    for (const char* name : {"AES_KEY", "AES_IV", "AES_LUA_KEY", "AES_LUA_IV"}) keys += settings.Text(name) + "\n";
    return keys;
}

// Lives for one publication. `Add` needs rising versions and must have run for the offered build
// before `WriteLists`, which looks that build's version up.
class Site
{
public:
    explicit Site(std::string folder) : folder(std::move(folder)) {}

    // All checks of a build come before its first file is written. What earlier builds have
    // written by then stays.
    void Add(const GameBuild& build)
    {
        const std::optional<Version> version = Version::Create(build.info.version);
        const bool isFirst = patches.version_list.empty();
        if (!version) throw std::runtime_error(build.folder + "/version.json: \"version\" takes three numbers, such as 1.0.0");
        // An equal version is refused as well: after 1.0.1 comes 1.0.2 or higher.
        if (!isFirst && Version::Compare(build.info.version, patches.latest_version_info.version) <= 0)
            throw std::runtime_error(build.folder + " has no version above that of the build before it");
        // The first build names the files of the whole publication.
        if (isFirst) line = Format("{0}_{1}", Utility::PUtil::GetPlatformName(), build.info.branch_name);
        if (isFirst) keys = KeysOf(build);
        if (KeysOf(build) != keys) throw std::runtime_error(build.folder + " has other AES keys than the build before it");

        VersionItem item{.version = build.info.version};
        // Has to come before the stamp, which covers the places of the new contents, too.
        const std::vector<std::string> dataFiles = TakeChanges(build);
        item.timestamp = StampOf(IndexBody(current, false));
        // Of 1.0.3, 1.0.4 and 1.1.0 the first and the last become base versions, and 1.0.4 is a
        // patch to 1.0.3.
        if (isFirst || version->Patch() == 0) {
            base = current;
            AddPacks(build, item.timestamp);
        }
        // After `AddPacks`, so a base version finds itself here. `WriteIndexes` recognizes it by
        // the two versions being equal.
        item.base_version = packs.version_list.back().version;
        // A base version has data files besides its packs. For the first build they hold every
        // file, since nothing was known before.
        for (const std::string& data : dataFiles) {
            const auto index = static_cast<int32_t>(item.patch_datas.size());
            item.patch_datas.push_back({index, Utils::GetMD5(data), SizeOf(data)});
            Write(Format("patch_{0}_{1}_{2}_{3}.data", line, item.version, index, item.timestamp), data);
        }
        WriteIndexes(item);
        // The next build is compared with this.
        patches.latest_version_info.version = item.version;
        patches.version_list.push_back(std::move(item));
    }

    /// The version file comes last: it sends clients to all the rest.
    void WriteLists(const GameBuild& offered, const std::string& nextVersion)
    {
        WriteDynamicBundles(offered);
        const std::string list = Format("patch_list_{0}.json", line);
        // Read before the new list takes its place. Versions that only the old list names are
        // reported, but don't stop the publication.
        const auto before = ParseRecord<PatchListInfo>(ReadWholeFile(folder + "/" + list).value_or(""));
        for (const VersionItem& item : before.value_or(PatchListInfo()).version_list) {
            if (std::ranges::count(patches.version_list, item.version, &VersionItem::version) == 0)
                DZ::Utils::GameLog::Warn("who has installed {0} can't play on: name that application, too", item.version);
        }
        Write(list, JsonFields::Write(patches).Write(true));
        Write(Format("res_list_{0}.json", line), JsonFields::Write(packs).Write(true));
        Write(Format("update_{0}.json", line), offered.Read(UpdateConfig::UPDATE_FILE_NAME));

        VersionInfo info = offered.info;
        info.next_version = nextVersion;
        // Not simply the latest pack version: with 1.0.0, 1.0.1 and an announced 1.1.0, the
        // offered 1.0.1 needs the packs of 1.0.0. The search can't miss, as the offered build has
        // been added.
        info.res_pack_version = std::ranges::find(patches.version_list, info.version, &VersionItem::version)->base_version;
        // Unless the build sets a limit itself, the oldest version published here is still
        // accepted.
        if (info.min_version.empty()) info.min_version = patches.version_list.front().version;
        Write(Format("version_{0}.json", line), JsonFields::Write(info).Write(true));
    }

private:
    void Write(const std::string& name, std::string_view bytes) const
    {
        const fs::path path = folder + "/" + name;
        // A name may contain a folder, as those of the dynamic bundles do.
        fs::create_directories(path.parent_path());
        ReplaceFile(path, bytes);
    }

    /// Returns the data files with the contents that are new.
    std::vector<std::string> TakeChanges(const GameBuild& build)
    {
        // Paths that are gone must be forgotten first. One that returns in a later build is then
        // new and gets published again.
        std::erase_if(current, [&](const auto& known) { return !build.files.contains(known.first); });
        std::vector<std::string> dataFiles;
        for (const auto& [path, file] : build.files) {
            // An unknown path gets an empty entry here, whose empty checksum differs from that of
            // the file.
            Entry& entry = current[path];
            // A file that only moves to another type is published again, too, though its bytes are
            // the same.
            if (entry.md5 == file.md5 && entry.resType == file.resType) continue;
            if (dataFiles.empty() || dataFiles.back().size() >= DataFileSize) dataFiles.emplace_back();
            const auto index = static_cast<int32_t>(dataFiles.size() - 1);
            // The offset is the length before the file is appended. Files of 100 and 50 bytes get
            // the offsets 0 and 100.
            entry = {build.info.version, file.md5, file.resType, index, SizeOf(dataFiles.back()), SizeOf(file.bytes)};
            dataFiles.back() += file.bytes;
        }
        return dataFiles;
    }

    /// A file that is gone moves to a type that nobody installs, so clients forget it and fetch it anew should it come back.
    Entries ChangesSinceBase(const std::string& version) const
    {
        // Take a, b and c, all from 1.0.0. If b changed in 1.0.1 and c is gone in 1.0.2, the
        // result for 1.0.2 has b with 1.0.1 and c as removed, but not a. Files that the base lacks
        // stay in, as the loop only visits those of the base. Comparing versions is enough, since
        // each change gives an entry the version of its build.
        Entries changes = current;
        for (const auto& [path, entry] : base) {
            const auto now = changes.find(path);
            if (now == changes.end())
                changes[path] = {.version = version, .resType = "removed"};
            else if (now->second.version == entry.version)
                changes.erase(now);
        }
        return changes;
    }

    // Also fills in the checksums and sizes of the item, so it has to run before the item joins
    // the list.
    void WriteIndexes(VersionItem& item) const
    {
        const std::string release = Format("{0}_{1}_{2}", line, item.version, item.timestamp);
        // A base version lists everything, a patch only what differs from its base.
        const Entries listed = item.version == item.base_version ? current : ChangesSinceBase(item.version);
        // Both formats hold the same entries. Checksums and sizes are those of the stored bytes,
        // for the third format with its head and compressed.
        const std::string v1 = IndexBody(listed, false), v3 = IndexV3(listed);
        Write(Format("res_index_{0}.txt", release), v1);
        Write(Format("res_index_v3_{0}.dat", release), v3);
        item.md5 = Utils::GetMD5(v1);
        item.size = SizeOf(v1);
        item.md5_v3 = Utils::GetMD5(v3);
        item.size_v3 = SizeOf(v3);

        // Even an empty one: an application of this version asks for it at its first start.
        Entries binaries = current;
        // Taken from `current`, so this index is complete for a patch as well.
        std::erase_if(binaries, [](const auto& known) { return !ResType::IsBinary(known.second.resType); });
        const std::string binaryIndex = IndexBody(binaries, false);
        Write(Format("binary_index_{0}.txt", release), binaryIndex);
        item.binary = Make<BinaryVersion>();
        item.binary->md5 = Utils::GetMD5(binaryIndex);
        item.binary->size = SizeOf(binaryIndex);
    }

    void AddPacks(const GameBuild& build, int32_t stamp)
    {
        // The reference stays valid because nothing else is appended to this list until the method
        // ends.
        ResVersionItem& version = packs.version_list.emplace_back(ResVersionItem{build.info.version});
        for (const std::string& resType : build.resTypes) {
            const auto name = [&](int32_t index, const char* fileType) {
                return Format("res_{0}_{1}_{2}_{3}_{4}.{5}", line, version.version, resType, index, stamp, fileType);
            };
            const auto list = [&](int32_t index, const char* fileType, std::string_view bytes) {
                version.res_pack_files.push_back({Utils::GetMD5(bytes), SizeOf(bytes), resType, fileType, index, stamp});
            };
            // Parts count from 0 within each type, in the order that `PartsOf` gives.
            int32_t index = 0;
            for (const std::string& part : build.PartsOf(resType)) {
                const std::string bytes = build.Read(part);
                Write(name(index, FileType::DZ_FILE), bytes);
                list(index++, FileType::DZ_FILE, bytes);
            }
            // The archive has number 0 like the first part; the file type tells their names apart.
            const std::string archive = folder + "/" + name(0, FileType::ZIP_FILE);
            WriteZip(archive, build.BesidePackage(resType));
            // Read back from the disk, since the checksum needs the finished archive. A failed
            // read throws.
            list(0, FileType::ZIP_FILE, ReadWholeFile(archive).value());
        }
    }

    void WriteDynamicBundles(const GameBuild& build) const
    {
        Json list = Json::Object();
        for (const auto& [path, bytes] : build.ReadFolder("dynamic")) {
            const std::string name = NoCase::Lower(path);
            // The stamp covers this bundle alone, so one that hasn't changed keeps its name from
            // build to build.
            Write("dynamic/" + DzUtil::FormatDynamicPatchFileName(name, StampOf(bytes)), bytes);
            list.Set(name, Json::Object({{"md5", Utils::GetMD5(bytes)}, {"size", SizeOf(bytes)}, {"timestamp", StampOf(bytes)}}));
        }
        Write(Manager::DynamicDownloadPatchManager::PatchListFileName(), list.Write(true));
    }

    const std::string folder;
    std::string line;  // platform and branch
    // Those of the first build, which all later ones must match.
    std::string keys;
    // The state after the latest build, and the same as of the latest base version.
    Entries current, base;
    // Has an item for every build, while `packs` has one for each base version only.
    PatchListInfo patches;
    ResListInfo packs;
};

}

void SiteBuilder::Publish(const std::string& folder, const std::vector<std::string>& builds, bool announcesLast)
{
    // The announced build doesn't count as one to offer, so there must be another before it.
    if (builds.size() < (announcesLast ? 2 : 1)) throw std::invalid_argument("there is no build to offer");
    fs::create_directories(folder);
    Site site(folder);
    std::optional<GameBuild> offered;
    // The flag counts as 1: of three builds with an announcement, the loop adds the first two.
    // `emplace` drops the previous build, so the last one added remains as the offered one.
    for (size_t i = 0; i + announcesLast < builds.size(); ++i) site.Add(offered.emplace(builds[i]));

    std::string nextVersion;
    if (announcesLast) {
        const GameBuild next(builds.back());
        site.Add(next);
        nextVersion = next.info.version;
    }
    // The announced build is on the site with all its files by now, but the version file names it
    // only as the next.
    site.WriteLists(*offered, nextVersion);
}

void SiteBuilder::WriteConfig(const std::string& source, const std::string& applicationFolder)
{
    const std::string text = ReadWholeFile(source).value_or("");
    // Parsed only as a check. What gets enciphered is the text itself, so fields that the record
    // doesn't know are kept.
    if (!ParseRecord<UpdaterConfig>(text))
        throw std::runtime_error(source + " holds no configuration. Was the library's folder packed, too?");
    const Json settings = SettingsOf(applicationFolder);
    const std::string key = settings.Text("AES_KEY"), iv = settings.Text("AES_IV");
    // AES works on blocks of 16 bytes, which is also the length of its shortest key.
    if (key.size() != 16 || iv.size() != 16)
        throw std::runtime_error("build_settings.json: AES_KEY and AES_IV need 16 characters each");
    ReplaceFile(applicationFolder + "/" + UpdateConfig::UPDATE_FILE_NAME, Utility::FileUtil::AESEncrypt(text, key, iv));
}

}
