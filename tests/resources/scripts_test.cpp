#include "host/scene/transform.h"
#include "resources/iphone_shader_binary_manager.h"
#include "resources/scene_effect_manager.h"
#include "support/sample_game.h"

#include <gtest/gtest.h>

using namespace Draxen;
using Manager::SceneEffectManager;

TEST_ALONE(SampleGame, ScriptsPlayEffectsThatEndWithARestart)
{
    Ref<host::Transform> foam;
    for (const char* run : {"first", "second"}) {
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

        Run("before = true Draxen.CommonInterface.ChangeToGameClean()");
        ASSERT_TRUE(PlayUntil("not before and dz and dz.me")) << run;
    }
}

TEST_ALONE(SampleGame, ScriptsReachBundlesRequestsAndTheSwitchOfShaderBinaries)
{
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
