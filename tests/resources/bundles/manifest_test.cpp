/*
 * Takes the bundle manifest from generation to lookup. Generate writes a plain bundles.mbin and a
 * compressed bundles.cmbin; a test ships the latter loose or packed, calls Load and asks
 * GetAllDeps for names. Load unpacks the shipped file to a deployed one, which it keeps while the
 * shipped content stays the same. The manifest and the mounted file systems are static, so the
 * fixture clears both after each test.
 */
#include "core/binary.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "resources/bundles/asset_bundle_manifest_util.h"
#include "resources/bundles/load_utils.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;
using Draxen::Load::LoadUtils;
using Draxen::Load::AssetBundles::AssetBundleManifestUtil;
using Names = std::vector<std::string>;

namespace
{

struct ManifestTest : testing::Test {
    RunFolder folder;
    CapturedLog log;
    // Where Load puts the unpacked manifest; its write time shows whether it was unpacked again.
    const std::string deployed = AssetBundleManifestUtil::GetBinFilePath();

    ManifestTest()
    {
        // The root has to be initialised first, because the next line passes on DzBundleRootPath.
        LoadUtils::InitBundleRootPath();
        KwolFileUtil::SetAssetBundleRootPath(LoadUtils::DzBundleRootPath);
        std::filesystem::create_directories(LoadUtils::PatchBundleRootPath);
    }
    ~ManifestTest() override
    {
        KwolFileUtil::ClearFileSystem();
        AssetBundleManifestUtil::Clear();
    }

    /// Writes the files of a version and answers the shipped one.
    std::string Generate(const std::map<std::string, Names>& dependencies)
    {
        AssetBundleManifestUtil::GenerateManifest(folder.path, dependencies);
        return *ReadWholeFile(folder.path + "/bundles.cmbin");
    }
    static void ShipLoose(std::string_view bytes) { ReplaceFile(LoadUtils::FileBundleRootPath + "bundles.cmbin", bytes); }
    /// A shipped file around any content.
    static std::string Compressed(std::string_view bin)
    {
        // The digest is that of the uncompressed bytes, so it is right even for nonsense content.
        // That lets a damaged manifest get past the digest and fail only when it is parsed.
        BinaryWriter file;
        file.WriteString(DZ::Utils::Utils::GetMD5(bin));
        file.Write(Compression::ToZlib(bin));
        return file.bytes;
    }
};

}

TEST_F(ManifestTest, KnowsAllDependenciesLevelByLevel)
{
    // The graph has a cycle, a to b to c to a. From a, the first level is b, e, the second c, d,
    // and the third adds only f, since a is the start and c is already known.
    ShipLoose(Generate({{"a", {"b", "e"}}, {"b", {"c", "d"}}, {"c", {"a", "f"}}, {"d", {"c"}}, {"none", {}}}));
    AssetBundleManifestUtil::Load();
    ASSERT_TRUE(AssetBundleManifestUtil::IsReady());

    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("A"), Names({"b", "e", "c", "d", "f"}));
    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("c"), Names({"a", "f", "b", "e", "d"}));
    for (const char* without : {"none", "f", "unknown", ""}) EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps(without), Names());

    AssetBundleManifestUtil::Clear();
    EXPECT_FALSE(AssetBundleManifestUtil::IsReady());
}

TEST_F(ManifestTest, WritesWhatEarlierVersionsRead)
{
    const std::string shipped = Generate({{"b", {"z", "a"}}, {"a", {"é"}}});
    const std::string bin = *ReadWholeFile(folder.path + "/bundles.mbin");
    const auto number = [](int32_t n) { return std::string(reinterpret_cast<const char*>(&n), sizeof n); };
    // Names are numbered as they first turn up while walking the sorted map: a 0, é 1, b 2, z 3.
    // Each is stored as number, length in bytes, text. Then come two records of bundle, count and
    // dependencies: 0 has one, 1; and 2 has two, 0 and 3, although they were given as z, a.
    EXPECT_EQ(bin, number(4) + number(0) + "\1a" + number(1) + "\2é" + number(2) + "\1b" + number(3) + "\1z" +  // names
                       number(2) + number(0) + number(1) + number(1) + number(2) + number(2) + number(0) + number(3));
    // The length byte 0x20 and 32 hex digits make 33 bytes; the zlib stream starts right after
    // them.
    EXPECT_EQ(shipped.substr(0, 33), "\x20" + DZ::Utils::Utils::GetMD5(bin));
    EXPECT_EQ(Compression::FromZlib(shipped.substr(33)), bin);
}

TEST_F(ManifestTest, UnpacksEachVersionOnce)
{
    const std::string source = folder.path + "/bundles.cmbin";
    const int id = KwolFileUtil::AddFileSystemV2(folder.path + "/res_", PackageMode::READ_WRITE);
    Generate({{"a", {"old"}}});
    KwolFileUtil::AddFile(id, "bundles/bundles.cmbin", CompressType::NONE, source);
    AssetBundleManifestUtil::Load();
    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("a"), Names({"old"}));

    // An hour is taken off so that a second unpacking would show in the write time, however coarse
    // the clock.
    const auto before = std::filesystem::last_write_time(deployed) - std::chrono::hours(1);
    std::filesystem::last_write_time(deployed, before);
    AssetBundleManifestUtil::Load();
    EXPECT_EQ(std::filesystem::last_write_time(deployed), before);

    Generate({{"a", {"new"}}});
    KwolFileUtil::AddFile(id, "bundles/bundles.cmbin", CompressType::NONE, source);
    AssetBundleManifestUtil::Load();
    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("a"), Names({"new"}));

    // The packed file with "new" is still there, but the loose one goes before it.
    ShipLoose(Generate({{"a", {"patched"}}}));
    AssetBundleManifestUtil::Load();
    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("a"), Names({"patched"}));
}

TEST_F(ManifestTest, ADamagedFileIsReportedAndReplacedByTheNextOne)
{
    const std::string good = Generate({{"a", {"b"}}, {"b", {}}});
    const std::string bin = *ReadWholeFile(folder.path + "/bundles.mbin");
    std::string wrongDigest = good, wrongStream = good, hugeCount = bin, unknownIndex = bin;
    // Byte 0 is the length, so byte 5 is a digit of the digest.
    wrongDigest[5] ^= 1;
    wrongStream[wrongStream.size() / 2 + 16] ^= 0x55;
    // The highest byte of the little-endian name count: 2 becomes 0x7F000002, far more names than
    // the file can hold.
    hugeCount[3] = 0x7F;
    unknownIndex.back() = 1;  // a count of dependencies that aren't there

    AssetBundleManifestUtil::Load();
    EXPECT_EQ(log.Count(LogType::Error, "TryDeployManifest error, cmbin not exists bundles.cmbin"), 1);
    int failures = 1;
    // In order: nothing at all, a digest one character short, a digest without a stream, then
    // damage to the stream, the digest and the content. Cutting at 20 bytes ends inside the first
    // record, as names and record count take 18. Each file must add exactly one error.
    for (const std::string& damaged : {std::string(), good.substr(0, 32), good.substr(0, 33), wrongStream, wrongDigest,
                                       Compressed(hugeCount), Compressed(unknownIndex), Compressed(bin.substr(0, 20))}) {
        ShipLoose(damaged);
        AssetBundleManifestUtil::Load();
        EXPECT_FALSE(AssetBundleManifestUtil::IsReady()) << failures;
        EXPECT_EQ(log.Count(LogType::Error), ++failures);
    }
    // wrongStream carries the same digest as this file, so a failed attempt must not count as
    // having deployed that digest.
    ShipLoose(good);
    AssetBundleManifestUtil::Load();
    EXPECT_EQ(AssetBundleManifestUtil::GetAllDeps("a"), Names({"b"}));
    EXPECT_EQ(log.Count(LogType::Error), failures);
}
