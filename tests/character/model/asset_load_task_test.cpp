/*
 * Checks a task that loads one asset from a bundle, either over several frames as a routine or
 * within the call. The fixture writes three tiny bundles into the run's folder and puts both
 * resource managers on one object. Run starts the task's routine on the bundle manager, and Frames
 * then drives the loop and both managers by hand, since a load moves on only with them. The
 * managers must be initialised first, or the routine ends at once with nothing.
 */
#include "character/model/tasks/asset_load_task.h"

#include "app/app_facade.h"
#include "host/assets/bundle_file.h"
#include "host/device/whole_file.h"
#include "host/object/data_asset.h"
#include "host/object/json.h"
#include "host/render/materials/material.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/bundles/load_utils.h"
#include "resources/resources_manager.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include <filesystem>

using namespace Draxen;
using Game::AssetLoadTask;
using Load::LoadUtils;
using Load::AssetBundles::AssetBundleManager;

namespace
{

// One task serves a whole test and is set up anew for each load, so a result left over from an
// earlier load would show.
struct AssetLoadTaskTest : testing::Test {
    RunFolder folder;
    CapturedLog log;
    Ref<GameObject> holder = GameObject::Create("GameManager");
    Ref<AssetBundleManager> bundles = holder->AddComponent<AssetBundleManager>();
    Ref<Manager::ResourcesManager> res = holder->AddComponent<Manager::ResourcesManager>();
    Held<AssetLoadTask<Material>> task = Make<AssetLoadTask<Material>>();

    AssetLoadTaskTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        AppFacade::resManager = res;
        LoadUtils::InitBundleRootPath();
        std::filesystem::create_directories(LoadUtils::PatchBundleRootPath);
        Write("oak", R"("type": "Material")");
        Write("notes", R"("type": "TextAsset")");
        Write("bundles", R"("type": "BundleManifest", "bundles": [])");
    }
    ~AssetLoadTaskTest() override
    {
        // The task gives back what it holds while the manager still exists, and the shared pointer
        // is cleared after its object is gone.
        task->Recycle();
        res->Destroy();
        DestroyNow(holder.Get());
        AppFacade::resManager = nullptr;
        FreeEnded();
        TimeSource::UseMachine();
    }
    // Makes a bundle with a single asset of the same name. For "oak" the text is {"name": "oak",
    // "assets": [{"id": 1, "names": ["oak"], "type": "Material"}]}.
    static void Write(const std::string& name, const std::string& asset)
    {
        const std::string text =
            R"({"name": ")" + name + R"(", "assets": [{"id": 1, "names": [")" + name + R"("], )" + asset + "}]}";
        ReplaceFile(LoadUtils::FileBundleRootPath + name, BundleFile::Write(Json::Parse(text), {}));
    }
    // The skip must fail here, because it would mean that the asset was at hand already and the
    // routine had nothing to wait for.
    RoutineRef Run(const char* bundle)
    {
        task->SetAssetInfo(bundle, bundle, false);
        EXPECT_FALSE(task->TrySkipRoutine());
        return holder->GetComponent<AssetBundleManager>()->StartRoutine(task->Routine());
    }
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            FrameLoop::Step(0.02f);
            bundles->CommonUpdate();
            res->CommonUpdate();
        }
    }
};

}

TEST_F(AssetLoadTaskTest, EndsWithTheAssetOrWithNone)
{
    EXPECT_TRUE(Run("oak").finished());  // nothing can be loaded yet
    EXPECT_FALSE(task->asset());

    res->InitResourcesManager();
    res->InitAssetManager();
    for (const char* other : {"notes", "missing"}) {  // of another kind, or not there
        const RoutineRef loading = Run(other);
        // A load that fails also takes frames, so the caller has to wait for the end and then look
        // whether there is an asset.
        EXPECT_FALSE(loading.finished());
        Frames(10);
        EXPECT_TRUE(loading.finished()) << other;
        EXPECT_FALSE(task->asset()) << other;
    }

    const RoutineRef loading = Run("oak");
    Frames(10);
    EXPECT_TRUE(loading.finished());
    const Ref<Material> oak = task->asset();
    ASSERT_TRUE(oak);

    const auto second = Make<AssetLoadTask<Material>>();
    second->SetAssetInfo("oak", "oak", false);
    EXPECT_TRUE(second->TrySkipRoutine());  // it is there already
    EXPECT_EQ(second->asset(), oak);
    // Giving up one task must not end the material that the other one got as well.
    second->Destroy();
    EXPECT_TRUE(oak);
}

TEST_F(AssetLoadTaskTest, ADestroyedOneGetsNothing)
{
    res->InitResourcesManager();
    res->InitAssetManager();
    const RoutineRef loading = Run("oak");
    // The routine is stopped while its load is under way. The frames that follow let the load come
    // to its end, and its result must not reach the destroyed task.
    bundles->StopRoutine(loading);
    task->Destroy();
    Frames(10);
    EXPECT_TRUE(task->expired);
    EXPECT_FALSE(task->asset());

    task->SetAssetInfo("oak", "oak", true);
    EXPECT_TRUE(task->TrySkipRoutine());  // within the call
    EXPECT_TRUE(task->asset());
}
