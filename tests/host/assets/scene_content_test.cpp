/*
 * Loads scenes out of open bundles, alone and on top of another scene, and checks which settings
 * they bring. A broken scene follows, which must leave the loaded ones as they were. The order
 * matters, as each step builds on the scenes loaded before it.
 */
#include "host/assets/asset_bundle.h"
#include "host/device/whole_file.h"
#include "host/render/light.h"
#include "host/render/render_settings.h"
#include "host/scene/scenes.h"
#include "support/run_folder.h"

using namespace host;

TEST(SceneContent, ComesFromOpenBundles)
{
    const RunFolder folder;
    ReplaceFile(folder.path + "/town", R"({"name": "level/town/town.scene", "assets": [{"id": 1, "type": "Scene",
        "names": ["level/town/town.scene"], "settings": {"fog": true, "fogEnd": 120, "sun": 3}, "objects": [
            {"id": 2, "name": "sun", "components": [{"id": 3, "type": "Light"}]},
            {"id": 4, "name": "harbour"}, {"id": 5, "name": "boat", "parent": 4}]}]})");
    AssetBundle::SetAssetBundleRootPath("bundles/", folder.path + "/");
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("town");
    EXPECT_TRUE(bundle->LoadAllAssets(TypeOf<Object>()).empty());

    // The file name without folder, extension or case is enough, and the scene takes the name it
    // was asked by.
    Scenes::LoadNow("Town");
    EXPECT_EQ(Scenes::active().name, "Town");
    EXPECT_TRUE(GameObject::Find("harbour/boat"));
    EXPECT_TRUE(RenderSettings::fog);
    EXPECT_FLOAT_EQ(RenderSettings::fogEnd, 120);
    EXPECT_EQ(RenderSettings::sun, GameObject::Find("sun")->GetComponent<Light>());

    // The bundle says true, so a setting wrongly applied by the additive load would show.
    RenderSettings::fog = false;
    Scenes::LoadNow("level/town/town.scene", true);
    EXPECT_EQ(Scenes::count(), 2);
    EXPECT_FALSE(RenderSettings::fog);  // the first scene's surroundings stay

    // Parent 9 doesn't exist. The wall comes before that mistake and must not be left behind.
    ReplaceFile(folder.path + "/ruin", R"({"name": "ruin", "assets": [{"id": 1, "type": "Scene", "names": ["ruin"], "objects": [
        {"id": 2, "name": "wall"}, {"id": 3, "name": "roof", "parent": 9}]}]})");
    const Ref<AssetBundle> ruin = AssetBundle::LoadFromFile("ruin");
    for (const bool additive : {false, true}) EXPECT_THROW(Scenes::LoadNow("ruin", additive), JsonError);
    EXPECT_TRUE(GameObject::Find("harbour/boat") && !GameObject::Find("wall"));
    EXPECT_EQ(Scenes::count(), 2);
    ruin->Unload(true);
    bundle->Unload(true);
    Scenes::UnloadAll();
    FreeEnded();
}
