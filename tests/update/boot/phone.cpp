/*
 * Builds five small versions of a game once, publishes them as sites, and gives each test its own
 * server folder and phone folder to start the game with. Releases does the building on first use;
 * the PhoneTest constructor then copies the sites and installs 1.0.0. Start runs one session in a
 * forked child, so a later start sees what an earlier one left on disk and nothing of its memory.
 * StartAndUpdate and ExpectNothingNew build on Start, while Install, Configure, SetPreference and
 * FlipByteOf change the disk between starts.
 */
#include "phone.h"

#include "core/file_util.h"
#include "core/text.h"
#include "core/utils.h"
#include "disk_faults.h"
#include "host/assets/installation.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "resources/pack/package_builder.h"
#include "update/publish/site_builder.h"

#include <sys/wait.h>
#include <unistd.h>

using namespace Draxen;
using Update::DzManager;
using Utility::FileUtil;
namespace fs = std::filesystem;

namespace
{

std::string Sample(std::string_view name)
{
    return Format("{0}/{1}", getenv("GAME_APPLICATION"), name);
}

std::string ConfigSource()
{
    return Format("{0}/app/update.json", getenv("GAME_SOURCES"));
}

using Files = std::map<std::string, std::string>;

/// The versions and their sites, made once for all tests.
struct Releases {
    RunFolder folder;
    std::map<std::string, Pack::GameBuild> builds;

    Releases();
    static const Releases& Get()
    {
        // Built by the first call, which the PhoneTest constructor makes in the parent, so that
        // children forked later find it ready in their copy of the memory.
        static const Releases releases;
        return releases;
    }

private:
    void MakeBuild(const std::string& version, const std::map<std::string, Files>& filesByType, const std::string& engine);
    void Publish(const std::string& site, const std::vector<std::string>& versions);
};

Releases::Releases()
{
    // Resource type, then path, then content. The one map is edited from version to version, and
    // each MakeBuild writes out its state at that moment, so the order of edits and calls below
    // defines the versions.
    std::map<std::string, Files> files = {
        {"base", {{"bundles/a", "first a"}, {"bundles/b", "first b"}, {"bundles/old", "old"}, {"AssetsExtra/map", "first map"}}},
        {"ext_0",
         {{"bundles/ride", "first ride"},
          {"bundles/stall", "the stall"},
          {"bundles/lantern", "first lantern"},
          {"AssetsExtra/lamp", "first lamp"},
          {"AssetsExtra/fair/tune", "first tune"},
          {"bundles/character/10004/models/body/7/coat", "coat"}}},
        {"ext_0_1", {{"bundles/tent", "tent"}}}};
    files["base"]["bundles/bridge"] = "bridge";
    MakeBuild("1.0.0", files, "first engine");

    files["base"]["bundles/a"] = "second a";
    files["base"]["bundles/passing"] = "only in the second";
    files["base"]["AssetsExtra/map"] = "second map";
    files["ext_0"]["bundles/ride"] = "second ride";
    files["base"].erase("bundles/bridge");
    // The move also changes the content, so 1.0.1 differs from 1.0.0 in both the owner and the
    // bytes of these two files.
    for (const char* path : {"bundles/lantern", "AssetsExtra/lamp"}) {
        files["ext_0"].erase(path);
        files["base"][path] = "second light";
    }
    MakeBuild("1.0.1", files, "first engine");

    // Moved back with the bytes of 1.0.1: between 1.0.1 and 1.0.2 only the owner changes, while
    // from 1.0.0 to 1.0.2 only the content does.
    for (const char* path : {"bundles/lantern", "AssetsExtra/lamp"}) {
        files["base"].erase(path);
        files["ext_0"][path] = "second light";
    }
    files["base"].erase("bundles/passing");
    files["base"].erase("bundles/old");
    files["base"]["bundles/bridge"] = "bridge";
    files["base"]["bundles/b"] = "third b";
    files["base"]["AssetsExtra/map"] = "third map";
    files["ext_0"]["AssetsExtra/fair/tune"] = "third tune";
    MakeBuild("1.0.2", files, "first engine");

    files["base"]["bundles/a"] = "fourth a";
    MakeBuild("1.1.0", files, "fourth engine");
    MakeBuild("2.0.0", files, "fifth engine");

    std::vector<std::string> versions;
    // The map is sorted by text, which is also the order of these versions as long as their
    // numbers have one digit. The list grows with each round, so site 1.0.0 gets one version,
    // 1.0.1 gets two, and 2.0.0 gets all five.
    for (const auto& [version, build] : builds) {
        versions.push_back(version);
        Publish(version, versions);
    }
    Publish("1.0.1+", {"1.0.0", "1.0.1", "1.0.2"});
    Publish("1.0.2+", {"1.0.0", "1.0.1", "1.0.2", "1.1.0"});
}

void Releases::MakeBuild(const std::string& version, const std::map<std::string, Files>& filesByType, const std::string& engine)
{
    const std::string build = folder.path + "/builds/" + version;
    FileUtil::WriteText(build + "/binary_files/lib/engine.so", engine);
    FileUtil::WriteText(
        build + "/version.json",
        Json::Object({{"version", version}, {"branch_name", "trunk"}, {"build_number", "1"}, {"res_pack_version", version}})
            .Write());
    // Copying a file onto an existing folder puts it inside under its own name, so the writes
    // above have to create the build folder first.
    for (const char* name : {"build_settings.json", "builtin", "builtin_res_type.json", "engine_version.txt", "update.json"})
        fs::copy(Sample(name), build);

    for (const auto& [resType, files] : filesByType) {
        const std::string sources = Format("{0}/sources/{1}/{2}/", folder.path, version, resType);
        Update::Md5Index index;
        std::string looseFiles;
        for (const auto& [path, content] : files) {
            // Only a loose file changes here: "AssetsExtra/fair/tune" becomes "fair/tune" and goes
            // straight into the build, while "bundles/a" stays as it is and goes to the sources to
            // be packed. The index keeps the full path, the file list the shortened one.
            const std::string line = Replace(path, DzManager::ASSETS_EXTRA_DIR, "");
            FileUtil::WriteText(line == path ? sources + path : build + "/" + line, content);
            index.Set(path, DZ::Utils::Utils::GetMD5(content));
            if (line != path) looseFiles += line + "\n";
        }
        Pack::PackageBuilder::Build(resType, build, {sources + "bundles"});
        index.Write(Format("{0}/index/{1}_file_index.txt", build, resType), Update::Md5Index::EmptySums::Keep);
        ReplaceFile(Format("{0}/index/{1}_file_list.txt", build, resType), looseFiles);
    }
    // Comes last, as the GameBuild is constructed from the folder and all its files have to be
    // there.
    builds.emplace(version, build);
}

void Releases::Publish(const std::string& site, const std::vector<std::string>& versions)
{
    std::vector<std::string> folders;
    // Throws for a version that MakeBuild has not made yet.
    for (const std::string& version : versions) folders.push_back(builds.at(version).folder);
    Pack::SiteBuilder::Publish(folder.path + "/sites/" + site, folders, site.ends_with('+'));
}

}

PhoneTest::PhoneTest()
{
    host::Type::All();  // once, for all starts
    // A copy for each test, so that Configure can replace a site's configuration without changing
    // it for other tests. The folder is also the root of the test's server.
    fs::copy(Releases::Get().folder.path + "/sites", folder.path, fs::copy_options::recursive);
    Install("1.0.0");
}

const Pack::GameBuild& PhoneTest::Build(const std::string& version)
{
    return Releases::Get().builds.at(version);
}

void PhoneTest::Install(const std::string& version, bool withBase)
{
    // Has to come first, because the assets path below follows from the phone in use.
    HostPaths::Use(phone);
    Installation::Install(Build(version).folder);
    const std::string assets = HostPaths::streamingAssetsPath();
    // Takes the files of "ext_0" that lie beside its package out of the application, so that a
    // phone doesn't have them before the pack is installed.
    for (const auto& [path, bytes] : Build(version).BesidePackage("ext_0")) fs::remove(assets + "/" + path);
    if (withBase) return;
    fs::remove(assets + "/res_base_0.dz");
    ReplaceFile(assets + "/builtin_res_type.json", R"({"res_types": []})");
}

void PhoneTest::Configure(const std::string& site, const std::string& key, const Json& value)
{
    const std::string scratch = folder.path + "/config-" + site, source = scratch + "/source.json";
    // True only at the first call for a site. Later calls find source.json from the call before
    // and add to it, so several keys can be set one after another.
    if (fs::create_directory(scratch)) fs::copy(Sample("build_settings.json"), scratch);
    // The argument of value_or is evaluated in any case, so the file under GAME_SOURCES has to be
    // readable at later calls, too.
    ReplaceFile(source, Json::Parse(ReadWholeFile(source).value_or(*ReadWholeFile(ConfigSource()))).Set(key, value).Write());
    Pack::SiteBuilder::WriteConfig(source, scratch);
    fs::rename(scratch + "/update.json", folder.path + "/" + site + "/update_android_trunk.json");
}

bool PhoneTest::Start(const std::string& site, const Body& body)
{
    // Text still in the buffers would be copied by the fork and printed twice.
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        // The child inherits the failures that the parent already has. Without this, one failed
        // check would make each later start of the test count as failed.
        const bool hadFailed = HasFailure();
        try {
            Session session(phone, server.Url(""), site);
            body(session);
        } catch (const std::exception& error) {
            ADD_FAILURE() << error.what();
        }
        std::fflush(stdout);
        // Leaves without running the destructors of the test and of static objects, which still
        // belong to the parent. It doesn't flush either, hence the line above.
        _exit(HasFailure() && !hadFailed);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A body that fails is reported here but still returns true. False stands only for the exit
    // code with which DiskFaults ends a process.
    const bool isKilled = WIFEXITED(status) && WEXITSTATUS(status) == DiskFaults::KilledExitCode;
    EXPECT_TRUE(status == 0 || isKilled) << "a start against " << site << " has failed";
    return !isKilled;
}

void PhoneTest::Share(const std::function<void(int first, int step)>& body)
{
    constexpr int Workers = 3;
    const std::string prepared = phone;
    std::fflush(nullptr);
    std::vector<pid_t> workers;
    for (int worker = 0; worker < Workers; ++worker) {
        // The parent goes on to fork the next worker; what follows in the loop is run by the child
        // alone.
        if (workers.emplace_back(fork()) != 0) continue;
        // Sandbox, Start and the preferences all go by this member, so the worker's cases now use
        // its own copy. The server and its folder stay shared, and a file written there needs a
        // name of its own for each worker.
        phone = Format("{0}-{1}", prepared, worker);
        fs::copy(prepared, phone, fs::copy_options::recursive);
        // With three workers, worker 1 takes the cases 1, 4, 7 and so on, if the body counts up
        // from first by step.
        body(worker, Workers);
        std::fflush(stdout);
        _exit(HasFailure());
    }
    for (const pid_t worker : workers) {
        int status = 0;
        waitpid(worker, &status, 0);
        EXPECT_EQ(status, 0);
    }
}

void PhoneTest::Update(Session& session, const Pack::GameBuild& build, const ResTypes& resTypes)
{
    ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
    for (const std::string& resType : resTypes) {
        // Goes in the order given, so a caller lists "ext_0" before "ext_0_1".
        if (!DzManager::IsResPackExists(resType)) session.Play(Session::Packs().StartInstallResPack(resType));
    }
    session.ExpectCurrent(build, resTypes);
}

void PhoneTest::StartAndUpdate(const std::string& site, const ResTypes& resTypes)
{
    // A site such as "1.0.1+" is held against build 1.0.1, the version it brings a phone to, not
    // the one it announces.
    Start(site, [&](Session& session) { Update(session, Build(Replace(site, "+", "")), resTypes); });
}

void PhoneTest::ExpectNothingNew(const std::string& site, const ResTypes& resTypes)
{
    Start(site, [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        // Holds if each request had ".json" in its name, so any package or data file fetched fails
        // it, and the names are printed.
        EXPECT_EQ(session.CountRequests(".json"), std::ssize(session.requests)) << Join(session.requests, " ");
        EXPECT_EQ(session.boxes, std::vector<std::string>());
        session.ExpectCurrent(Build(Replace(site, "+", "")), resTypes);
    });
}

std::string PhoneTest::Sandbox(std::string_view name) const
{
    return Format("{0}/sdcard/Android/data/{1}/files/{2}", phone, HostPaths::applicationId(), name);
}

void PhoneTest::SetPreference(std::string_view key, Json value) const
{
    const std::string path = phone + "/app/preferences.json";
    // Reads, changes and writes the whole file, so other keys are kept; a missing file starts as
    // an empty object.
    ReplaceFile(path, Json::Parse(ReadWholeFile(path).value_or("{}")).Set(key, std::move(value)).Write());
}

Json PhoneTest::Preference(std::string_view key) const
{
    const Json preferences = Json::Parse(ReadWholeFile(phone + "/app/preferences.json").value_or("{}"));
    const Json* value = preferences.Find(key);
    // A missing file and a missing key both give an empty value.
    return value ? *value : Json();
}

void PhoneTest::FlipByteOf(const std::string& path, std::string_view content)
{
    std::string bytes = ReadWholeFile(path).value();
    // Flips the lowest bit of the first byte, so "bundles/a" becomes "cundles/a" and the size
    // stays. If the content isn't found, at() throws, and no test goes on with an undamaged file.
    bytes.at(bytes.find(content)) ^= 1;
    ReplaceFile(path, bytes);
}
