/*
 * Runs short Lua chunks inside the running sample game and checks from C++ what they set off:
 * effects, bundles, scene changes, a restart and uploads. A chunk leaves its results in Lua
 * globals, which later chunks, Lua<T>() and the conditions of PlayUntil read back. Work that spans
 * frames is waited for with PlayUntil before its outcome is checked. The upload test swaps in a
 * scripted transport and unpacks the archives found in the captured requests.
 */
#include "core/prefs_util.h"
#include "core/text.h"
#include "effects/manager/scene_effect_manager.h"
#include "host/codecs/zip.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/jobs/workers.h"
#include "host/kits/java.h"
#include "host/net/scripted_transport.h"
#include "host/object/living_objects.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "resources/collect/asset_uploader.h"
#include "resources/iphone_shader_binary_manager.h"
#include "support/sample_game.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Draxen;
using Manager::SceneEffectManager;

TEST_ALONE(SampleGame, ScriptsPlayEffectsThatEndWithARestart)
{
    // Keeps the transform of the previous round for comparison. It is null in the first round, so
    // there the EXPECT_NE passes on any transform that was found; only the second round really
    // compares two.
    Ref<host::Transform> foam;
    for (const char* run : {"first", "second"}) {
        // `data` is local and ends with this chunk, while `effect` is left global so that
        // Lua<int>("effect") can read the id from C++.
        Run(R"(
            local data = Draxen.Manager.SceneEffectItemData.New()
            data.key, data.targetSceneID = "foam", require("game.scene").id
            data.path, data.position = "effect/prefabs/common/ef_underseafoam_02.prefab", Vector3(1, 2, 3)
            effect = Draxen.CommonInterface.PlaySceneEffect(data))");
        const auto shown = SceneEffectManager::Instance().GetEffectTran(Lua<int>("effect"));
        ASSERT_TRUE(shown) << run;
        EXPECT_EQ(shown->position(), Vector3(1, 2, 3));
        EXPECT_NE(shown, foam) << "its template has gone";
        foam = shown;

        // `before` marks the old Lua state. It reads as nil only once a fresh state has replaced
        // that one; without the marker the wait could end at once, on the `dz.me` of the game that
        // is about to go.
        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not before and dz and dz.me")) << run;
    }
}

TEST_ALONE(SampleGame, ScriptsReachBundlesRequestsAndTheSwitchOfShaderBinaries)
{
    // "level" is handed through the load to the callback, so `opened == 'level'` shows both that
    // the callback ran and that it got its own argument.
    Run(R"(
        bundles = Draxen.Load.AssetBundles.AssetBundleManager
        path = "effect/prefabs/common/ef_underseafoam_02.prefab"
        bundles.LoadLevelAsync(path, "level", false, function(level) opened = level end))");
    EXPECT_TRUE(PlayUntil("opened == 'level'"));
    EXPECT_TRUE(Lua<bool>("bundles.IsAssetBundleValidForLoadAsset(path, true)"));
    EXPECT_TRUE(Lua<bool>("bundles.GetAssetBundleLocation(path) == 2 and bundles.GetAllDependencies(path).Count > 0"));
    Run("bundles.UnloadAssetBundleImmediately(path)");
    EXPECT_EQ(Lua<int>("bundles.GetAssetBundleLocation(path)"), 0);

    Run("box = Draxen.AppFacade.asyncManager:StartRequest(Draxen.Load.MessageBoxRequest.New())");
    EXPECT_FALSE(Lua<bool>("box.isDone"));

    EXPECT_TRUE(Manager::IphoneShaderBinaryManager::isEnable());
    Run("Draxen.AppFacade.iphoneShaderBinaryManager:EnableIphoneShaderBinary(false)");
    EXPECT_FALSE(Manager::IphoneShaderBinaryManager::isEnable());
}

TEST_ALONE(SampleGame, WhatOnlyTheLeftSceneShowedIsUnloaded)
{
    const auto isLoaded = [](std::string_view name) {
        // The isAsset test leaves out other living objects that happen to carry the same name as
        // an asset.
        return std::ranges::any_of(LivingObjects(), [&](const auto& each) { return each->isAsset && each->GetName() == name; });
    };
    // The three names must be missing in 102 and present in 101. The second round guards the
    // first: a misspelt name would also count as not loaded, but would then fail in 101.
    for (const auto& [scene, isMeadow] : {std::pair("102", false), std::pair("101", true)}) {
        Run(Format("require('game.scene').change({0})", scene));
        ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
        for (const char* asset : {"house", "Pond", "sand"}) EXPECT_EQ(isLoaded(asset), isMeadow) << asset;
    }
}

TEST_ALONE(SampleGame, ARepairFromTheSettingsStartsTheGameAgain)
{
    Run("Draxen.AppFacade.resManager:ClearLocalData()");
    // Steps at most 30 frames and stops at the first one that quits, so a repair that never quits
    // fails the check below instead of hanging the test.
    for (int frame = 0; frame < 30 && !host::Application::hasQuit(); ++frame) host::FrameLoop::Step(FRAME);
    EXPECT_TRUE(host::Application::hasQuit());
    EXPECT_EQ(host::JavaHost::Count("com.draxen.RebootUtil", "RebootWithName"), 1);
    EXPECT_TRUE(Utility::PrefsUtil::GetBool("REPAIR_CLIENT_FAST", false));
}

/// The sample, built with an address for the records of used assets.
class RecordingGame : public SampleGame
{
public:
    static constexpr bool sharesStart = false;

protected:
    RecordingGame()
    {
        const std::string path = host::HostPaths::streamingAssetsPath() + "/build_settings.json";
        const std::string settings = host::ReadWholeFile(path).value();
        // Splices the new keys in behind the first brace: `{"a": 1}` becomes
        // `{"ASSET_UPLOAD_URL_TEMPLATE": ..., "a": 1}`. The inserted text ends with a comma, so
        // the old settings must hold at least one key.
        host::ReplaceFile(path, R"({"ASSET_UPLOAD_URL_TEMPLATE": "https://files/{0}", "ASSET_UPLOAD_ACCESS_KEY": "key",
            "ASSET_UPLOAD_ACCESS_SECRET": "secret",)" +
                                    settings.substr(settings.find('{') + 1));
    }
};

TEST_ALONE(RecordingGame, ScriptsHandInAtWhichLevelAssetsWereUsed)
{
    using DZ::AssetCollect::AssetResLevelUploader;
    const auto service = std::make_shared<host::ScriptedTransport>();
    host::HttpTransport::Use(service);
    // Runs the calls, waits until nothing is pending, flushes, and lets the workers finish before
    // the requests are read. It returns the unpacked text of all requests captured so far, not
    // only of those that this call caused.
    const auto record = [&](std::string_view calls) {
        Run(calls);
        while (AssetResLevelUploader::Instance().PendingCount() > 0) host::Clock::Sleep(5);
        host::Clock::Sleep(50);
        Run("Draxen.CommonInterface.FlushAssetResLevelUpload('north', 12)");
        host::Workers::Finish();
        std::string text;
        for (const host::HttpRequest& request : service->requests()) {
            // A zip archive starts with "PK", and the last "\r\n--" opens the closing boundary of
            // the multipart body. If "PK" stands at 8 and that boundary at 16, the 8 bytes from 8
            // on are the archive. Requests without an archive are passed over.
            const size_t begin = request.body.find("PK");
            if (begin == request.body.npos) continue;
            const std::string path = host::HostPaths::temporaryCachePath() + "/sent.zip";
            host::ReplaceFile(path, request.body.substr(begin, request.body.rfind("\r\n--") - begin));
            const host::ZipReader zip(path);
            for (const host::ZipReader::Entry& entry : zip.entries()) text += zip.Read(entry.name).value();
        }
        return text;
    };
    Run("Draxen.CommonInterface.ClearAssetResLevelUpload()");
    const std::string text = record(R"(Draxen.CommonInterface.SyncPlayerLv(12)
        Draxen.CommonInterface.LoadAsset("effect/prefabs/common/ef_underseafoam_02.prefab", Host.GameObject, ""))");
    EXPECT_NE(text.find("|north|12\n"), std::string::npos) << text;
    EXPECT_NE(text.find("effect/prefabs/common/ef_underseafoam_02.prefab|12\n"), std::string::npos) << text;
    // With the upload switched off, the second flush must add no archive, so the text gathered
    // over all requests stays the same.
    EXPECT_EQ(record("Draxen.CommonInterface.EnableAssetResLevelUpload(false)"), text);
}
