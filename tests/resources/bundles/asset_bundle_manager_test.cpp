/*
 * Drives the bundle manager with small bundle files in a run folder: a test writes them, starts
 * the manager with a list of dependencies, asks for loads and steps the frames by hand. It then
 * compares the location of bundles and the callbacks noted in `events`. A queued bundle goes from
 * AsyncRequest through AsyncLoading to Loaded, and once released through UnloadQueue and Cache to
 * None. The manager's state is static, so the fixture has to unload everything and put changed
 * limits back before the next test.
 */
#include "resources/bundles/asset_bundle_manager.h"

#include "core/engine/asset_bundle_ex.h"
#include "core/field_notes.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/object/data_asset.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/bundles/load_utils.h"
#include "support/captured_log.h"
#include "support/random_seed.h"
#include "support/run_folder.h"
#include "update/dz_manager.h"

#include <deque>
#include <map>

using namespace Draxen;
using Load::LoadUtils;
using Load::AssetBundles::AssetBundleManager;
using Location = AssetBundleManager::AssetBundleLocation;

namespace
{

/// A folder of bundles, each with a text named like it, and frames for their manager.
struct AssetBundleManagerTest : testing::Test {
    RunFolder folder;
    CapturedLog log;
    Ref<AssetBundleManager> manager = GameObject::Create("managers")->AddComponent<AssetBundleManager>();
    // What happened, in order: "a/a! " comes from OnAssetLoaded, "a " from a load's own callback,
    // and "a- " from a callback that got no asset.
    std::string events;
    FieldNotes limits;

    AssetBundleManagerTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);  // a request then takes one frame
        LoadUtils::InitBundleRootPath();
        std::filesystem::create_directories(LoadUtils::PatchBundleRootPath);
        // Tests change the manager's static limits freely; their values are noted here and put
        // back by the destructor.
        limits.AddStatics(typeOf<AssetBundleManager>, FieldNotes::Which::ScriptsWrite);
    }
    ~AssetBundleManagerTest() override
    {
        // Unloading comes before PutBack(), because it sets the cache limit itself.
        AssetBundleManager::UnloadAllAssetBundles();
        limits.PutBack();
        // One test switches this on. It belongs to a singleton and would change what later tests
        // log for a missing file.
        Update::DzManager::Instance().AllResPackInstalled = false;
        DestroyNow(&manager->gameObject());
        FreeEnded();
        TimeSource::UseMachine();
    }

    static std::string PathOf(const std::string& name) { return LoadUtils::FileBundleRootPath + name; }
    static void Write(const std::string& name, uint32_t attributes = 0)
    {
        const std::string text = R"({"name": "NAME", "assets": [{"id": 1, "type": "TextAsset", "names": ["NAME"]}]})";
        ReplaceFile(PathOf(name), BundleFile::Write(Json::Parse(Replace(text, "NAME", name)), {}, attributes));
    }
    /// Such as "a: b c, b: d": a needs b and c, b needs d.
    void Start(std::string_view dependencies = "")
    {
        std::string bundles;
        // "a: b c" becomes an entry named a with the dependencies "b", "c". A part without a colon
        // is skipped, so an empty argument gives a manifest without entries.
        for (const std::string& each : Split(dependencies, ',')) {
            const std::vector<std::string> parts = Split(Trim(each), ':');
            if (parts.size() < 2) continue;
            const std::string needed = Replace(Trim(parts[1]), " ", R"(", ")");
            bundles += bundles.empty() ? "" : ", ";
            bundles += R"({"name": ")" + parts[0] + R"(", "dependencies": [")" + needed + R"("]})";
        }
        const std::string manifest =
            R"({"assets": [{"id": 1, "type": "BundleManifest", "names": ["manifest"], "bundles": [ALL]}]})";
        // The manifest must be written before InitializeSync(), which reads it.
        ReplaceFile(PathOf("bundles"), Replace(manifest, "ALL", bundles));
        AssetBundleManager::IsBundleExists = [](std::string_view name) { return LoadUtils::IsBundleExists(name); };
        AssetBundleManager::OnAssetLoaded = [this](std::string_view bundle, std::string_view asset, Ref<Object>) {
            events += Format("{0}/{1}! ", bundle, asset);
        };
        AssetBundleManager::InitializeSync();
        // A failing ASSERT leaves this function but not the test that called it. The bundle that
        // held the manifest must be closed again by now.
        ASSERT_TRUE(AssetBundleManager::IsReady());
        ASSERT_EQ(AssetBundleManager::GetAssetBundleLocation("bundles"), Location::None);
    }

    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            // The frame goes first, so that a request started by the last update can finish before
            // the manager looks at it.
            FrameLoop::Step(0.02f);
            manager->CommonUpdate();
        }
    }
    int64_t LoadAsync(const std::string& name, int sessionKey = -1, bool force = false)
    {
        return AssetBundleManager::LoadAssetAsync(name, "", TypeOf<TextAsset>(), Noting(name), sessionKey, force);
    }
    Load::AssetBundles::LoadAssetCallback Noting(const std::string& name)
    {
        return [this, name](Ref<Object> asset) { events += name + (asset ? " " : "- "); };
    }
    // A load within the call has no callback, so it leaves just the "name/name! " of OnAssetLoaded
    // in the events.
    static Ref<Object> LoadSync(const std::string& name, int sessionKey = -1, bool force = false)
    {
        return AssetBundleManager::LoadAssetSync(name, "", TypeOf<TextAsset>(), sessionKey, force);
    }
    static Location At(std::string_view name) { return AssetBundleManager::GetAssetBundleLocation(name); }
};

}

TEST_F(AssetBundleManagerTest, OpensABundleWithAllThatItNeeds)
{
    for (const char* name : {"hall", "wood", "bark"}) Write(name);
    // The three need each other in a circle. Loading must not follow it forever, and releasing
    // must still bring all of them down to zero.
    Start("hall: wood, wood: bark, bark: hall");
    // Both spellings mean one bundle, though the events keep the spelling that was asked for.
    LoadAsync("Hall", 7);
    LoadAsync("hall", 7);
    AssetBundleManager::LoadLevelAsync("hall", "Hall_01", true,
                                       [this](std::string_view level) { events += std::string(level) + " "; });
    EXPECT_EQ(At("bark"), Location::AsyncRequest);
    EXPECT_FALSE(AssetBundleManager::IsAssetBundleValidForLoadAsset("hall", false));
    Frames(1);
    EXPECT_EQ(At("hall"), Location::AsyncLoading);
    Frames(4);
    // One session hears of an asset once.
    EXPECT_EQ(events, "Hall_01 Hall/Hall! Hall hall ");
    EXPECT_TRUE(AssetBundleManager::IsAssetBundleValidForLoadAsset("HALL", true));
    EXPECT_EQ(At("bark"), Location::Loaded);

    // The level held the bundle through the frames above, while the asset loads let go by
    // themselves. Releasing it frees the whole circle: first into the queue, then closed after
    // five updates.
    AssetBundleManager::UnloadAssetBundle("hall", true);  // the level's
    for (const char* name : {"hall", "wood", "bark"}) EXPECT_EQ(At(name), Location::UnloadQueue) << name;
    Frames(5);
    for (const char* name : {"hall", "wood", "bark"}) EXPECT_EQ(At(name), Location::None) << name;

    // Loading for session 7 has already registered the asset, so registering again reports false.
    // The next line takes it out again, and session 8 never had one.
    EXPECT_FALSE(AssetBundleManager::TryRegisterSession(7, LoadSync("hall", 7).Id()));
    EXPECT_TRUE(AssetBundleManager::UnRegisterSession(7, LoadSync("hall", 7).Id()));
    EXPECT_FALSE(AssetBundleManager::UnRegisterSession(8, 1));
    events.clear();
    // Session 7 was just unregistered, so this load is reported anew. Loads without a session are
    // reported each time, which makes three events.
    LoadSync("hall", 7);
    LoadSync("hall");
    LoadSync("hall");
    EXPECT_EQ(events, "hall/hall! hall/hall! hall/hall! ");
}

TEST_F(AssetBundleManagerTest, ReleasedBundlesComeBackWithoutTheirFiles)
{
    for (const char* name : {"a", "b", "c", "d"}) Write(name);
    Start("a: d");
    const Ref<Object> asset = LoadSync("a");
    for (const char* name : {"b", "c"}) LoadSync(name);
    // From here on a bundle can come only from what is still open; opening a file again would
    // fail.
    for (const char* name : {"a", "b", "c", "d"}) std::filesystem::remove(PathOf(name));

    Frames(4);
    EXPECT_EQ(At("a"), Location::UnloadQueue);
    // Loading again starts the wait in the queue afresh. One frame later b has had its five
    // updates and moves to the cache, while a has had one and still waits.
    EXPECT_EQ(LoadSync("a"), asset);
    Frames(1);
    EXPECT_EQ(At("a"), Location::UnloadQueue);
    EXPECT_EQ(At("b"), Location::Cache);
    // A cached bundle is back in use within the call, before any frame has passed.
    LoadAsync("b");
    EXPECT_EQ(At("b"), Location::Loaded);
    Frames(10);
    EXPECT_EQ(events, "a/a! b/b! c/c! a/a! b/b! b ");

    // Those released longest ago go first, a few in each update.
    AssetBundleManager::MaxAssetBundleCache = 1;
    AssetBundleManager::UnloadCountPerFrame = 2;
    // The cache holds c, a, d and b, in order of release. With room for one and two closings per
    // update, the first update takes c and a; the second takes just d, since b fits the limit.
    Frames(1);
    for (const char* name : {"c", "a"}) EXPECT_EQ(At(name), Location::None) << name;
    for (const char* name : {"d", "b"}) EXPECT_EQ(At(name), Location::Cache) << name;
    Frames(1);
    EXPECT_EQ(At("d"), Location::None);
    AssetBundleManager::ClearCache();
    EXPECT_EQ(At("b"), Location::None);
    EXPECT_TRUE(asset);  // closing a bundle takes nothing away
}

TEST_F(AssetBundleManagerTest, ABundleInUseIsNotClosedByOthers)
{
    for (const char* name : {"a", "b"}) Write(name);
    Start("a: b");
    LoadAsync("a");
    LoadAsync("b");
    Frames(2);
    ASSERT_EQ(At("b"), Location::Loaded);
    AssetBundleManager::UnloadAssetBundleImmediately("b");  // nobody's references but those of the two loads
    EXPECT_EQ(At("b"), Location::Loaded);
    // Both loads finish undisturbed, and their own references then run out, which sends b to the
    // queue.
    Frames(3);
    EXPECT_EQ(events, "a/a! a b/b! b ");
    EXPECT_EQ(At("b"), Location::UnloadQueue);
    // Nobody holds b any more. The surplus release must not upset its count, and the immediate one
    // closes it without waiting for its turn in the queue.
    AssetBundleManager::UnloadAssetBundle("b", true);
    AssetBundleManager::UnloadAssetBundleImmediately("b");
    EXPECT_EQ(At("b"), Location::None);
}

TEST_F(AssetBundleManagerTest, TextureBundlesStayOpen)
{
    Write("stream", AssetBundleManager::TextureStreaming);
    Write("textures", AssetBundleManager::TextureBundle);
    Write("mip");
    // An ordinary bundle without attributes. It stays open below merely because stream, which
    // needs it, does.
    Start("stream: mip");
    for (int round = 0; round < 2; ++round) {
        for (const char* name : {"stream", "textures"}) LoadSync(name, -1, true);
        // Six frames are more than the five an ordinary bundle waits in the queue, and the loads
        // ask for a forced release too. The second round shows that repeated loads change nothing.
        Frames(6);
        for (const char* name : {"stream", "textures", "mip"}) EXPECT_EQ(At(name), Location::Loaded) << name;
    }
    // The switch takes effect with the next load: textures then goes to the queue like others.
    // Closing stream at once takes mip along, as nobody else needs it.
    AssetBundleManager::cacheTexureBundle = false;
    for (const char* name : {"stream", "textures"}) LoadSync(name, -1, true);
    EXPECT_EQ(At("textures"), Location::UnloadQueue);
    AssetBundleManager::UnloadAssetBundleImmediately("stream");
    EXPECT_EQ(At("stream"), Location::None);
    EXPECT_EQ(At("mip"), Location::None);
}

TEST_F(AssetBundleManagerTest, AnImmediateReleaseEndsOneLoadAndClosesAfterTheLast)
{
    for (const char* name : {"a", "b"}) Write(name);
    Start("a: b");
    // Each level load holds its own reference, which no number of frames takes away. The first
    // immediate release leaves one, the second closes a and its dependency within the call.
    for (int i = 0; i < 2; ++i) AssetBundleManager::LoadLevelAsync("a", "a", false, nullptr);
    Frames(8);
    AssetBundleManager::UnloadAssetBundleImmediately("a");
    for (const char* name : {"a", "b"}) EXPECT_EQ(At(name), Location::Loaded) << name;
    AssetBundleManager::UnloadAssetBundleImmediately("a");
    for (const char* name : {"a", "b"}) EXPECT_EQ(At(name), Location::None) << name;
}

TEST_F(AssetBundleManagerTest, GivesUpAfterFiveAttempts)
{
    for (const char* name : {"a", "c"}) Write(name);
    ReplaceFile(PathOf("broken"), "no bundle");
    // One dependency has no file and the other has a file that is no bundle. Such failures don't
    // fail a itself, but it has to wait until both are settled.
    Start("a: missing broken, broken: c");
    LoadAsync("a");
    LoadAsync("broken");
    Frames(5);
    EXPECT_EQ(At("missing"), Location::Error);
    EXPECT_EQ(events, "");  // a waits for the other one
    Frames(5);
    EXPECT_EQ(events, "broken- a/a! a ");
    // One line per attempt at reading the broken file. When it gives up it also lets go of c,
    // which nobody else needs.
    EXPECT_EQ(log.Count(LogType::Error, "Failed to read data"), 5);
    EXPECT_EQ(At("c"), Location::UnloadQueue);

    // Without another look at the file.
    LoadAsync("broken");
    EXPECT_FALSE(LoadSync("broken"));
    Frames(1);
    EXPECT_EQ(events, "broken- a/a! a broken- ");
    EXPECT_EQ(log.Count(LogType::Error, "Failed to read data"), 5);

    // Loads that wait when it is tried again get it, with all that it needs.
    LoadAsync("broken");
    Write("broken");
    AssetBundleManager::ClearLocalLoadingErrors();
    EXPECT_EQ(At("missing"), Location::None);
    EXPECT_EQ(At("c"), Location::Loaded);
    events.clear();
    Frames(5);
    EXPECT_EQ(events, "broken/broken! broken ");

    // While packages are missing, a missing bundle is no error.
    EXPECT_FALSE(LoadSync("missing"));
    Update::DzManager::Instance().AllResPackInstalled = true;
    EXPECT_FALSE(LoadSync("absent"));
    EXPECT_EQ(log.Count(LogType::Error, "loading bundle file not exists missing"), 0);
    EXPECT_EQ(log.Count(LogType::Error, "loading bundle file not exists absent"), 1);
}

TEST_F(AssetBundleManagerTest, ALoadWithinTheCallFinishesOneThatIsOnItsWay)
{
    for (const char* name : {"a", "b", "c", "d"}) Write(name);
    Start("a: b, d: b");
    LoadAsync("a");
    Frames(1);
    // With the switch off, a load within the call fails for a bundle that is on its way. d still
    // succeeds although it needs b, which is being opened, and neither a nor b is disturbed.
    AssetBundleManager::EnableSyncOverAsync = false;
    EXPECT_FALSE(LoadSync("a"));
    EXPECT_TRUE(LoadSync("d"));
    for (const char* name : {"a", "b"}) EXPECT_EQ(At(name), Location::AsyncLoading) << name;
    AssetBundleManager::EnableSyncOverAsync = true;
    // Now the call finishes the pending opening of both a and b before it returns.
    EXPECT_TRUE(LoadSync("a"));
    EXPECT_EQ(At("b"), Location::Loaded);

    // From inside a callback, with a load of the same bundle before it and one behind it.
    LoadAsync("c");
    // The callback loads c while c is already queued, queues it once more and then throws. The
    // exception is caught and logged as a warning, so the loads behind it are still served: "c
    // now" comes first, then a and the two queued loads of c.
    AssetBundleManager::LoadLevelAsync("a", "level", false, [this](std::string_view) {
        LoadAsync("c");
        events += LoadSync("c") ? "c now " : "none ";
        throw std::runtime_error("careless");
    });
    Frames(6);
    EXPECT_EQ(events, "d/d! a/a! c/c! c now a/a! a c/c! c c/c! c ");
    EXPECT_EQ(log.Count(LogType::Warning, "FireCallback std::runtime_error: careless"), 1);
    // The level's reference is the last one on a. Released without force, a and the b it needs end
    // in the cache instead of being closed.
    AssetBundleManager::UnloadAssetBundle("a", false);
    Frames(5);
    for (const char* name : {"a", "b", "c"}) EXPECT_EQ(At(name), Location::Cache) << name;
}

TEST_F(AssetBundleManagerTest, CancelledAssetsAreReleasedWithoutHarmToOthers)
{
    for (const char* name : {"a", "b"}) Write(name);
    Start();
    AssetBundleManager::OnAssetAsyncLoadCancel = [this](Ref<Object> asset) {
        events += "released ";
        AssetBundleEx::UnloadAsset(asset.Get());
    };
    // Two loads share the asset of a and one of them is cancelled; the load of b is cancelled with
    // nobody else waiting.
    const int64_t first = LoadAsync("a"), alone = LoadAsync("b");
    Ref<Object> texture;
    AssetBundleManager::LoadAssetAsync("a", "", TypeOf<TextAsset>(), [&](Ref<Object> asset) { texture = asset; }, -1, false);
    for (const int64_t id : {first, alone}) AssetBundleManager::CancelAssetAsyncTask(id);
    Frames(10);
    // Cancelled loads don't call back. Their assets are handed to the cancel hook, which unloads
    // them, and yet the other load of a must receive a living asset.
    EXPECT_EQ(events, "released released a/a! ");
    EXPECT_TRUE(texture);
    EXPECT_EQ(At("a"), Location::Cache);
}

TEST_F(AssetBundleManagerTest, LimitsWhatIsOnItsWay)
{
    for (const char* name : {"a", "b", "c"}) Write(name);
    Start();
    // Two files may be opened at a time, so c has to wait for the next update. Assets are fetched
    // one by one: a is done after the fourth frame and b after the fifth.
    AssetBundleManager::MaxBundleLoadingRequest = 2;
    AssetBundleManager::MaxAssetLoadingRequest = 1;
    for (const char* name : {"a", "b", "c"}) LoadAsync(name);
    Frames(1);
    EXPECT_EQ(At("b"), Location::AsyncLoading);
    EXPECT_EQ(At("c"), Location::AsyncRequest);
    Frames(1);
    EXPECT_EQ(At("c"), Location::AsyncLoading);
    Frames(2);
    EXPECT_EQ(events, "a/a! a ");
    Frames(1);
    EXPECT_EQ(events, "a/a! a b/b! b ");
}

TEST_F(AssetBundleManagerTest, TellsWhatIsMissing)
{
    for (const char* name : {"a", "b", "c"}) Write(name);
    Start("a: b c missing");
    // One opening at a time catches the bundles in different places: after two frames a is open, b
    // is on its way and c still queues.
    AssetBundleManager::MaxBundleLoadingRequest = 1;
    LoadAsync("a", 5);
    Frames(2);
    ASSERT_EQ(At("a"), Location::Loaded);
    // a itself is open, but it counts as usable only together with what it needs. Each dependency
    // that is not there gets its own line in the log, and asking for c directly names it without
    // an "item".
    EXPECT_FALSE(AssetBundleManager::IsAssetBundleValidForLoadAsset("a", true));
    EXPECT_EQ(log.Count(LogType::Error, "assetBundle location error a item b location AsyncLoading"), 1);
    EXPECT_EQ(log.Count(LogType::Error, "assetBundle location error a item c location AsyncRequest"), 1);
    EXPECT_FALSE(AssetBundleManager::IsAssetBundleValidForLoadAsset("c", true));
    EXPECT_EQ(log.Count(LogType::Error, "assetBundle location error c location AsyncRequest"), 1);
    Frames(8);
    LoadSync("c");

    // The report is written to the working directory, so that is moved into the run folder and
    // away again at the end, before the folder goes.
    std::filesystem::current_path(folder.path);
    AssetBundleManager::DebugBundleInfo();
    // The clock began at the epoch, and ten frames of 0.02 s don't fill a second, so the time in
    // the name is still all zeros.
    const std::string info = ReadWholeFile("bundleInfo_19700101000000.txt").value_or("");
    EXPECT_NE(info.find("UnloadBucket\na\nb\nc\n\n\nLoadingErrors\nmissing\n"), std::string::npos) << info;
    AssetBundleManager::GetAssetBundleMissingLogWriter() << "missing\n";
    AssetBundleManager::UnInitialize();
    const std::filesystem::directory_iterator logs(HostPaths::persistentDataPath() + "/Log/ab_missing");
    EXPECT_EQ(ReadWholeFile(logs->path()), "missing\n");
    std::filesystem::current_path("/");
}

TEST_F(AssetBundleManagerTest, UnloadingEverythingLeavesNothingBehind)
{
    for (const char* name : {"a", "b"}) Write(name);
    Start();
    const Ref<Object> asset = LoadSync("a");
    // Closing the bundle leaves the asset alive, so it can be compared with the one loaded after
    // the restart.
    AssetBundleManager::UnloadAssetBundleImmediately("a");
    LoadAsync("b");
    Frames(1);
    ASSERT_EQ(At("b"), Location::AsyncLoading);
    AssetBundleManager::MaxAssetBundleCache = 0;
    // The load of b is cut off while its file is being opened. The frames that follow let that
    // request end with nobody waiting for it.
    AssetBundleManager::UnloadAllAssetBundles();
    EXPECT_EQ(AssetBundleManager::MaxAssetBundleCache, 500);
    EXPECT_FALSE(AssetBundleManager::IsReady());
    Frames(3);

    // The next start may bring other content.
    Start("a: b");
    EXPECT_EQ(AssetBundleManager::GetAllDependencies("a"), std::vector<std::string>{"b"});
    EXPECT_TRUE(LoadSync("b"));  // the file that was on its way is open for nobody
    // The bundle was opened anew, so this is another object, unlike a load from a bundle that
    // stayed open.
    EXPECT_NE(LoadSync("a"), asset);
    // There is no "b " here: the load that was cut off never calls back, not even after the
    // restart.
    EXPECT_EQ(events, "a/a! b/b! a/a! ");
}

TEST_F(AssetBundleManagerTest, EveryCountEndsAtZero)
{
    // Random calls in random order, some from inside callbacks, must neither close a bundle that
    // is in use nor leave one open at the end.
    std::mt19937 random(RandomSeed());
    const auto below = [&random](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };

    const std::vector<std::string> names = {"a", "b", "c", "d", "e", "f", "broken", "missing"};
    for (const std::string& name : names) {
        if (name != "missing") Write(name);
    }
    ReplaceFile(PathOf("broken"), "no bundle");
    // Two circles, a with b and d through e and f, plus the broken and the missing bundle, so that
    // counts are shared along many paths.
    Start("a: b c d missing, b: a e, c: d broken, d: e, e: f, f: d, broken: f");
    AssetBundleManager::OnAssetAsyncLoadCancel = [](Ref<Object> asset) { AssetBundleEx::UnloadAsset(asset.Get()); };
    AssetBundleManager::OnAssetLoaded = nullptr;
    AssetBundleManager::MaxAssetBundleCache = 2;
    AssetBundleManager::MaxBundleLoadingRequest = 3;

    struct Load {
        int64_t id;
        int calls;
        bool isCancelled;
    };
    // Callbacks keep a reference to their entry while more are added. A deque leaves its elements
    // in place when it grows at the end; a vector would move them.
    std::deque<Load> loads;
    std::vector<std::string> levels;
    // A std::function, because callbacks call it again by name.
    const std::function<void()> act = [&] {
        const std::string& name = names[below(8)];
        switch (below(9)) {
            case 0: LoadSync(name, -1, below(2)); break;
            case 1:
                // An immediate release would take away the reference of a level in the list, so
                // names held by one are left out.
                if (!std::ranges::count(levels, name)) AssetBundleManager::UnloadAssetBundleImmediately(name);
                break;
            case 2: AssetBundleManager::ClearLocalLoadingErrors(); break;
            case 3: AssetBundleManager::ClearCache(); break;
            case 4:
                AssetBundleManager::LoadLevelAsync(name, name, false,
                                                   [&](std::string_view level) { levels.emplace_back(level); });
                break;
            case 5:
                if (levels.empty()) break;
                // Each entry stands for one reference, so one release goes with one removal.
                // Whether it is forced is left to chance.
                AssetBundleManager::UnloadAssetBundle(levels.back(), below(2));
                levels.pop_back();
                break;
            case 6:
                if (loads.empty()) break;
                AssetBundleManager::CancelAssetAsyncTask(loads.back().id);
                // The load may have been answered before it is cancelled, so its calls are not
                // counted at the end.
                loads.back().isCancelled = true;
                break;
            default: {
                Load& load = loads.emplace_back();
                const auto callback = [&](Ref<Object>) {
                    ++load.calls;
                    // One callback in three acts again, so the manager is also changed while it is
                    // handing out results.
                    if (below(3) == 0) act();
                };
                load.id = AssetBundleManager::LoadAssetAsync(name, "", TypeOf<TextAsset>(), callback, -1, below(2));
            }
        }
    };
    for (int i = 0; i < 3000; ++i) {
        act();
        if (below(3) == 0) Frames(1);
        for (const std::string& level : levels) {
            // Whatever was released in this step, a level that has arrived must still have its
            // bundle. The two that can never open are left out.
            if (level != "broken" && level != "missing") ASSERT_EQ(At(level), Location::Loaded) << level << " is still in use";
        }
    }
    // Time for the queues to run dry, including loads that callbacks add on the way. After that, a
    // load that was not cancelled must have been answered exactly once.
    for (int i = 0; i < 100; ++i) Frames(1);
    for (const Load& load : loads) {
        if (!load.isCancelled) ASSERT_EQ(load.calls, 1) << load.id;
    }
    // The levels hold the last references. Six frames take their bundles through the queue into
    // the cache, which is then emptied.
    for (const std::string& level : levels) AssetBundleManager::UnloadAssetBundle(level, false);
    Frames(6);
    AssetBundleManager::ClearCache();
    AssetBundleManager::ClearLocalLoadingErrors();  // asks again for those that somebody counts on
    for (const std::string& name : names) {
        EXPECT_EQ(At(name), Location::None) << name;
        if (below(2) || name == "missing" || name == "broken") continue;
        // A bundle file can't be opened a second time while it is open, so success shows that the
        // manager has closed its own. Chance picks which ones are tried.
        EXPECT_TRUE(AssetBundle::LoadFromFile(name)) << name << " is still open";
    }
}

TEST_F(AssetBundleManagerTest, GivesEverythingOfABundle)
{
    Write("a");
    Start();
    EXPECT_EQ(AssetBundleManager::LoadAllAssetSync("a", TypeOf<TextAsset>(), false).size(), 1u);
    EXPECT_TRUE(AssetBundleManager::LoadAllAssetSync("missing", TypeOf<TextAsset>(), false).empty());
    std::map<std::string, size_t> counts;
    // The name is copied into the callback, which runs in the frames below, when the loop variable
    // is gone.
    for (const std::string name : {"a", "missing"}) {
        const auto count = [&counts, name](const std::vector<Ref<Object>>& assets) { counts[name] = assets.size(); };
        AssetBundleManager::LoadAllAssetAsync(name, TypeOf<TextAsset>(), count, true);
    }
    Frames(8);
    // The map starts empty, so the entry with 0 proves that the callback also ran for the bundle
    // without a file, and got an empty list.
    EXPECT_EQ(counts, (std::map<std::string, size_t>{{"a", 1}, {"missing", 0}}));
}
