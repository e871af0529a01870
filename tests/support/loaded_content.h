/*
 * Sets up the bundle and resource managers on the object of a RunningScripts, with a clock that
 * follows frames, and takes them down again. A test writes its bundles with Write, starts loads
 * through the managers and moves them on with Frames.
 */
#pragma once

#include "host/device/whole_file.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/bundles/load_utils.h"
#include "resources/resources_manager.h"
#include "support/running_scripts.h"

/// Loads assets from bundles that a test writes.
class LoadedContent
{
public:
    LoadedContent()
    {
        host::TimeSource::UseFrames(host::Clock::UnixEpoch);  // a load takes some frames, whatever the machine does
        Draxen::AppFacade::resManager = res;
        Draxen::Load::LoadUtils::InitBundleRootPath();
        // Write builds its path from the root that the line above has set up, so the two can't
        // change places.
        Write("bundles", R"("type": "BundleManifest", "bundles": [])");
        res->InitResourcesManager();
        res->InitAssetManager();
    }
    ~LoadedContent()
    {
        // The manager is destroyed while the facade still leads to it. The machine's clock comes
        // back last.
        res->Destroy();
        Draxen::AppFacade::resManager = nullptr;
        host::TimeSource::UseMachine();
    }

    /// A bundle with one asset, which is named like it unless `name` says otherwise.
    static void Write(const std::string& bundle, const std::string& asset, const std::string& name = {})
    {
        const std::string path = Draxen::Load::LoadUtils::FileBundleRootPath + bundle;
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        // The asset is pasted in as bare JSON members, without braces of its own. For bundle "a/b"
        // the names are ["a/b"], and the folder "a" has been made above.
        host::ReplaceFile(path, R"({"name": ")" + bundle + R"(", "assets": [{"id": 1, "names": [")" +
                                    (name.empty() ? bundle : name) + R"("], )" + asset + "}]}");
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            host::FrameLoop::Step(0.02f);
            bundles->CommonUpdate();
            res->CommonUpdate();
        }
    }

    // Declared first because the holder comes from it. Members go in reverse order, so it also
    // outlives the references below.
    RunningScripts run;
    host::Ref<host::GameObject> holder = run.holder;
    host::Ref<Draxen::Load::AssetBundles::AssetBundleManager> bundles =
        holder->AddComponent<Draxen::Load::AssetBundles::AssetBundleManager>();
    host::Ref<Draxen::Manager::ResourcesManager> res = holder->AddComponent<Draxen::Manager::ResourcesManager>();
};
