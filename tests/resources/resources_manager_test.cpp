/*
 * Loads, shares and unloads assets through the resources manager and checks after each step what
 * is still alive. The fixture writes small bundles whose parts refer to one another, along with a
 * manifest of their dependencies, and Frames drives the loop and both managers. A Ref just watches
 * an object and turns false when it is destroyed, which is how the tests see what an unload took
 * with it. The later random test mixes these operations under fixed seeds, compares the counts
 * with its own record of uses, and expects memory, caches and bundles to be empty at the end.
 */
#include "resources/resources_manager.h"
#include "resources/caches/preload_manager.h"

#include "app/const/game_config.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/object/data_asset.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/sprite.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "host/ui/sprite_atlas.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/bundles/load_utils.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/instance_cache.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "resources/requests/level_request.h"
#include "support/captured_log.h"
#include "support/running_scripts.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "update/dz_manager.h"
#include "weather/effects/lens_flare.h"

#include <deque>
#include <random>

using namespace Draxen;
using Load::LoadUtils;
using Load::AssetBundles::AssetBundleManager;
using Manager::LoadSessionKey;
using Manager::ResourcesManager;
using Manager::UISpriteAtlasManager;

namespace
{

/// A gate and a door with the same lock, and an interface with pictures.
struct ResourcesManagerTest : testing::Test {
    // Members are made in this order and destroyed in reverse: the folder is there before the
    // managers and outlives them, and the holder exists before components are added to it.
    RunFolder folder;
    CapturedLog log;
    Ref<GameObject> holder = GameObject::Create("GameManager");
    Ref<AssetBundleManager> bundles = holder->AddComponent<AssetBundleManager>();
    Ref<ResourcesManager> res = holder->AddComponent<ResourcesManager>();

    ResourcesManagerTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        AppFacade::resManager = res;
        AppFacade::gameManager = holder->AddComponent<Manager::GameManager>();
        // Has to come before the first Write, as PathOf builds on the root path set here.
        LoadUtils::InitBundleRootPath();

        Write("wood", R"("type": "Texture2D", "blob": 0, "rawWidth": 2, "rawHeight": 2)");
        Write("bark", R"("type": "Texture2D", "blob": 0, "rawWidth": 2, "rawHeight": 2)");
        Write("oak",
              R"("type": "Material", "textures": [{"name": "_MainTex", "value": "wood"}, {"name": "_Bark", "value": "bark"}])");
        Write("board", R"("type": "Mesh")");
        Write("notes", R"("type": "TextAsset")");
        // The two components that lock, gate and the scenes' trees share. Through them each of
        // these uses the mesh, the material and, by way of the material, both textures.
        const std::string drawn =
            R"({"type": "MeshFilter", "fields": {"sharedMesh": "board"}}, {"type": "MeshRenderer", "fields": {"materials": ["oak"]}})";
        WriteTemplate("lock", drawn);
        WriteTemplate("gate", drawn + R"(, {"type": "UIPrefabInPrefab", "fields": {"prefab": "lock"}})");
        WriteTemplate("door", R"({"type": "UIPlayEffect", "fields": {"effectPrefab": "lock"}})");

        Write("star", R"("type": "Sprite", "texture": "wood")");
        // Write puts one pair of braces around this text, so the text closes the first object
        // itself, adds three more and leaves the last one open. The numbers in sprites and
        // textures are the ids of those objects.
        Write("gui/atlas/icons", R"("type": "SpriteAtlas", "sprites": [2, 3], "textures": [4]},
            {"id": 2, "type": "Sprite", "name": "key", "names": ["key"], "atlas": "icons"},
            {"id": 3, "type": "Sprite", "name": "coin", "names": ["coin"], "atlas": "icons"},
            {"id": 4, "type": "Texture2D", "names": ["page"], "blob": 0, "rawWidth": 2, "rawHeight": 2)",
              "GUI/atlas/icons/icons.spriteatlasv2");
        // The part after the # picks one asset of a bundle that has several.
        WriteTemplate("panel", R"({"type": "Image", "fields": {"sprite": "gui/atlas/icons#key"}},
                                  {"type": "Image", "fields": {"sprite": "star"}})");
        // Gate also uses oak and board itself but lists just lock, through which both are reached.
        // Hen and egg depend on each other. Those two, glare and sun are written by the tests that
        // need them.
        ReplaceFile(PathOf("bundles"), R"({"assets": [{"id": 1, "type": "BundleManifest", "names": ["manifest"], "bundles": [
            {"name": "oak", "dependencies": ["wood", "bark"]}, {"name": "star", "dependencies": ["wood"]},
            {"name": "lock", "dependencies": ["oak", "board"]}, {"name": "gate", "dependencies": ["lock"]},
            {"name": "door", "dependencies": ["lock"]}, {"name": "glare", "dependencies": ["bark"]},
            {"name": "sun", "dependencies": ["glare", "lock", "oak"]}, {"name": "hen", "dependencies": ["egg"]},
            {"name": "egg", "dependencies": ["hen"]}, {"name": "panel", "dependencies": ["star", "gui/atlas/icons"]},
            {"name": "level/yard/yard.scene", "dependencies": ["lock"]},
            {"name": "level/park/park.scene", "dependencies": ["lock"]}]}]})");
        for (const std::string level : {"yard", "park"}) {
            Write("level/" + level + "/" + level + ".scene",
                  R"("type": "Scene", "objects": [{"name": "tree", "components": [)" + drawn +
                      R"(, {"type": "UIPlayEffect", "fields": {"effectPrefab": "lock"}}]}])",
                  level);
        }
        res->InitResourcesManager();
        res->InitAssetManager();
    }
    ~ResourcesManagerTest() override
    {
        // Comes before the holder is destroyed, so that the manager gives up its assets while the
        // bundle manager is still there.
        res->Destroy();
        UISpriteAtlasManager::TryResetInstance();
        DestroyNow(holder.Get());
        AppFacade::resManager = nullptr;
        AppFacade::gameManager = nullptr;
        FreeEnded();
        TimeSource::UseMachine();
    }

    static std::string PathOf(const std::string& name) { return LoadUtils::FileBundleRootPath + name; }
    // Writes a bundle whose first asset has id 1. Without an asset name the asset is called like
    // its bundle, which is what loading by a single name relies on.
    static void Write(const std::string& name, std::string_view asset, std::string_view assetName = {})
    {
        const std::string main(assetName.empty() ? name : assetName);
        const std::string text =
            R"({"name": ")" + name + R"(", "assets": [{"id": 1, "names": [")" + main + R"("], )" + std::string(asset) + "}]}";
        std::filesystem::create_directories(std::filesystem::path(PathOf(name)).parent_path());
        // The one blob has 16 bytes, enough for 2 x 2 pixels of four bytes. Textures name it as
        // blob 0; the other bundles carry it unused.
        ReplaceFile(PathOf(name), BundleFile::Write(Json::Parse(text), {std::string(16, 'x')}));
    }
    static void WriteTemplate(const std::string& name, const std::string& components)
    {
        Write(name,
              R"("type": "Template", "objects": [{"id": 2, "name": ")" + name + R"(", "components": [)" + components + "]}]");
    }

    // The order within a frame is fixed: the loop first, then the bundles, then the resources that
    // are made from them.
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i) {
            FrameLoop::Step(0.02f);
            bundles->CommonUpdate();
            res->CommonUpdate();
        }
    }
    template <class T>
    Ref<T> Load(std::string_view name, int sessionKey = -1)
    {
        return res->LoadAsset<T>(name, sessionKey);
    }
    // Takes the reference by value. The manager empties the copy even while others use the asset,
    // and the caller's own reference goes on showing whether the object lives.
    template <class T>
    void Unload(Ref<T> asset, int sessionKey = -1)
    {
        res->UnloadAsset(asset, sessionKey);
        EXPECT_FALSE(asset);
    }
    /// Of one that is alive; -1 when it isn't counted.
    int Users(const Ref<Object>& asset) const
    {
        int users = 0;
        // An asset is counted in one of these caches at most, so the first that knows it has the
        // answer. Zero is a real answer too: kept, but used by nobody.
        for (const auto& cache :
             {res->prefabCache, res->meshCache, res->materialCache, res->textureCache, res->atlasSpriteCache}) {
            if (cache->TryGetAssetRefCount(asset, users)) return users;
        }
        return -1;
    }
};

}

TEST_F(ResourcesManagerTest, ASessionHoldsAnAssetOnce)
{
    const auto oak = Load<Material>("oak");
    const Ref<Texture> wood = oak->mainTexture();
    ASSERT_TRUE(wood);
    EXPECT_EQ(Load<Material>("oak"), oak);
    EXPECT_EQ(Users(oak), 2);
    // Two loads under key 7 add one use, while each load without a key adds one: two and one make
    // three. The lookup below with the same key adds none.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Load<Material>("oak", 7), oak);
    EXPECT_EQ(res->TryGetFromCache("oak", "oak", TypeOf<Material>(), 7), oak);
    EXPECT_FALSE(res->TryGetFromCache("Oak", "oak", TypeOf<Material>(), 7));  // here the case matters
    EXPECT_EQ(Users(oak), 3);

    Unload(oak, 7);
    Unload(oak);
    EXPECT_EQ(Users(oak), 1);
    EXPECT_EQ(log.Count(LogType::Warning, "LoadSessionKey"), 0);
    // No load used key 8. The manager warns but still takes off the last use, so oak goes, and
    // wood with it.
    Unload(oak, 8);
    EXPECT_EQ(log.Count(LogType::Warning, "不匹配，卸载Key 8 asset oak"), 1);
    EXPECT_FALSE(oak || wood);

    // It comes back whole.
    EXPECT_TRUE(Load<Material>("oak")->mainTexture());

    // A text asset stays in memory after its only user has given it back.
    const auto notes = Load<TextAsset>("notes");
    Unload(notes);
    EXPECT_TRUE(notes);
}

TEST_F(ResourcesManagerTest, AnswersWhatIsMissing)
{
    EXPECT_FALSE(Load<Material>("nothing"));
    // The bundle is there, but what it holds is a material.
    EXPECT_FALSE(Load<Mesh>("oak"));
    EXPECT_FALSE(res->LoadAsset<Material>("", -1));
    EXPECT_FALSE(res->LoadUIAsset<Material>("nobody", "", false));
    EXPECT_EQ(log.Count(LogType::Warning, "RequestAsset error nothing nothing"), 1);
    // Four requests have failed by now, three of them with this warning.
    EXPECT_EQ(log.Count(LogType::Warning, "RequestAsset error "), 3);
    // The path is cut behind the folder "textures" to get the bundle, and the last part is the
    // asset. In the second path no folder comes before "textures", so nothing is cut and the whole
    // path becomes the bundle's name.
    EXPECT_FALSE(res->LoadStreamingTexture("a/textures/b/c.png", -1));
    EXPECT_EQ(log.Count(LogType::Warning, "RequestAsset error a/textures.nm c.png"), 1);
    EXPECT_FALSE(res->LoadStreamingTexture("textures/c.png", -1));
    EXPECT_EQ(log.Count(LogType::Warning, "RequestAsset error textures/c.png.nm c.png"), 1);
    EXPECT_FALSE(res->GetShaderByName("UI/Default"));  // the application has it, but no content that is loaded

    EXPECT_TRUE(ResourcesManager::IsBundleExists("OAK"));
    std::filesystem::remove(PathOf("oak"));
    // The answer given before the file was removed is remembered until the cache is invalidated.
    // IsAssetExists doesn't rely on it.
    EXPECT_TRUE(ResourcesManager::IsBundleExists("oak"));
    EXPECT_FALSE(ResourcesManager::IsAssetExists("oak"));
    ResourcesManager::InvalidateBundleExistCache();
    EXPECT_FALSE(ResourcesManager::IsBundleExists("oak"));

    // A destroyed manager takes no orders: the task number is set to 0, no callback runs, and a
    // reference handed in for unloading stays as it is. The fixture destroys it once more at the
    // end, so a second call has to do no harm.
    res->Destroy();
    int64_t task = 5;
    Ref<Object> nothing = holder;
    res->LoadAssetAsync("wood", TypeOf<Texture2D>(), task, [](Ref<Object>) { FAIL(); }, -1);
    EXPECT_EQ(task, 0);
    EXPECT_FALSE(Load<Texture2D>("wood"));
    res->UnloadAsset(nothing, -1);
    EXPECT_TRUE(nothing);
}

TEST_F(ResourcesManagerTest, ATemplateTakesWithItWhatItAloneUses)
{
    auto gate = Load<GameObject>("gate"), door = Load<GameObject>("door");
    const Ref<Mesh> board = gate->GetComponent<MeshFilter>()->sharedMesh;
    const Ref<Material> oak = gate->GetComponent<Renderer>()->sharedMaterial();
    const Ref<Texture> wood = oak->mainTexture();
    const auto lock = Load<GameObject>("lock");
    // One use each by gate, by door and by the load above. The two unloads that follow leave the
    // door's.
    EXPECT_EQ(Users(lock), 3);
    Unload(lock);
    Unload(gate);
    EXPECT_FALSE(gate);
    EXPECT_TRUE(lock && oak && wood && board);  // the door has the lock
    // A use of its own, apart from the one through oak. Oak can then go with the door while wood
    // stays.
    const auto ownWood = Load<Texture2D>("wood");
    Unload(door);
    EXPECT_FALSE(door || lock || oak);
    EXPECT_TRUE(wood);
    EXPECT_EQ(Users(board), 0);  // meshes wait for their next user
    // Removes what the caches keep without a user, here the mesh with its count of zero.
    res->ClearUnusedAssets();
    EXPECT_FALSE(board);
    Unload(ownWood);
    EXPECT_FALSE(wood);

    gate = Load<GameObject>("gate");
    EXPECT_TRUE(gate->GetComponent<Renderer>()->sharedMaterial()->mainTexture());
    Unload(gate);
}

/// In whatever field, and by way of assets that are never unloaded.
TEST_F(ResourcesManagerTest, WhatAnAssetRefersToLivesAsLongAsIt)
{
    Write("glare", R"("type": "Draxen.Weather.FlareAsset", "fields": {"FlareTexture": "bark"})");
    // Three ways to refer to something: a texture through an asset of the scripts, a template in a
    // field and a material in a picture. None of them is a renderer's own list.
    WriteTemplate("sun", R"({"type": "Draxen.Weather.LensFlare", "fields": {"flare": "glare"}},
                            {"type": "ManualCrossFade", "fields": {"prefabRootFrom": "lock"}},
                            {"type": "Image", "fields": {"material": "oak"}})");
    // In the second round the flare is still in memory, but its texture was destroyed at the end
    // of the first. Loading sun again has to give it a new one.
    for (int round = 0; round < 2; ++round) {
        const auto sun = Load<GameObject>("sun");
        ASSERT_TRUE(sun);
        const Ref<GameObject> lock = Load<GameObject>("lock");
        const Ref<Material> oak = Load<Material>("oak");
        const Ref<Texture> bark = Load<Texture2D>("bark");
        EXPECT_EQ(sun->GetComponent<Weather::LensFlare>()->flare->FlareTexture, bark);
        Unload(lock);
        Unload(oak);
        Unload(bark);
        EXPECT_TRUE(lock && oak && bark);
        Unload(sun);
        EXPECT_FALSE(sun || lock || oak);
        EXPECT_TRUE(bark) << "the flare stays in memory, and others may use it";
        res->ClearUnusedAssets();
        EXPECT_FALSE(bark);
    }
    // Assets that are never unloaded count each load, even under one session key. Three loads and
    // one unload leave two uses, so the texture has to stay; with a counted asset that single
    // unload would have ended the session's hold.
    for (int user = 0; user < 2; ++user) Load<Weather::FlareAsset>("glare", 3);
    const auto glare = Load<Weather::FlareAsset>("glare", 3);
    Unload(glare, 3);
    res->ClearUnusedAssets();
    EXPECT_TRUE(glare->FlareTexture) << "the second user's";
}

TEST_F(ResourcesManagerTest, TemplatesMayReferToOneAnother)
{
    // Each keeps the other in use, so plain counts would never fall to zero. Loading has to stop
    // at the template already begun, and unloading one has to free both.
    WriteTemplate("hen", R"({"type": "UIPlayEffect", "fields": {"effectPrefab": "egg"}})");
    WriteTemplate("egg", R"({"type": "UIPlayEffect", "fields": {"effectPrefab": "hen"}})");
    const auto hen = Load<GameObject>("hen");
    const Ref<GameObject> egg = hen->GetComponent<GUIs::UIPlayEffect>()->effectPrefab;
    EXPECT_EQ(egg->GetComponent<GUIs::UIPlayEffect>()->effectPrefab, hen);
    Unload(hen);
    EXPECT_FALSE(hen || egg);
}

TEST_F(ResourcesManagerTest, LoadsOverSeveralFrames)
{
    std::string events;
    const auto noting = [&](const char* name) {
        // Notes the name of each answer in the order of arrival, with a dash when there was no
        // asset.
        return [&events, name](Ref<Object> asset) { events += Format("{0}{1} ", name, asset ? "" : "-"); };
    };
    int64_t first = 0, second = 0, third = 0;
    res->LoadAssetAsync("wood", TypeOf<Texture2D>(), first, noting("cancelled"), -1);
    res->CancelAssetAsyncTask(first);
    res->LoadAssetAsync("wood", TypeOf<Texture2D>(), second, noting("wood"), -1);
    res->LoadAssetAsync("nothing", TypeOf<Texture2D>(), third, noting("nothing"), -1);
    EXPECT_TRUE(first && second && third);
    Frames(20);
    // What doesn't exist is answered first, although it was asked for last. The cancelled request
    // gets no answer at all.
    EXPECT_EQ(events, "nothing- wood ");
    const Ref<Object> wood = res->TryGetFromCache("wood", "wood", TypeOf<Texture>(), -1);
    ASSERT_TRUE(wood);
    // One use from the finished request and one from the lookup, which counts like a load when no
    // session key is given. The request below adds the third, hence three unloads.
    EXPECT_EQ(Users(wood), 2);

    res->LoadAssetAsync("wood", "wood", TypeOf<Texture2D>(), second, noting("at once"), -1);
    // An asset in the cache is handed over within the call, so there is no task left to cancel and
    // its number is 0.
    EXPECT_EQ(second, 0);
    EXPECT_EQ(events, "nothing- wood at once ");
    for (int i = 0; i < 3; ++i) Unload(wood);
    EXPECT_FALSE(wood);
}

TEST_F(ResourcesManagerTest, AnAtlasGoesWithItsLastSprite)
{
    UISpriteAtlasManager& atlases = UISpriteAtlasManager::Instance();
    // The name of the atlas may be written in either case. Both sprites share one page, which is
    // what the test watches.
    const auto key = res->LoadAtlasSprite("icons", "key"), coin = res->LoadAtlasSprite("ICONS", "coin");
    const Ref<Texture> page = key->texture;
    ASSERT_TRUE(page);
    EXPECT_EQ(coin->texture, page);
    EXPECT_FALSE(res->LoadAtlasSprite("icons", "crown"));
    EXPECT_FALSE(res->LoadAtlasSprite("nowhere", "key"));

    Unload(key);
    Frames(1);
    // Giving back the last sprite doesn't free the page at once; that happens in a later frame.
    // The request in between takes the sprite again in time, so the page survives the next frame
    // and goes after the unload that follows it.
    Unload(coin);
    int64_t task = 5;
    res->LoadAtlasSpriteAsync("icons", "coin", task, [&](Ref<Sprite> sprite) { EXPECT_EQ(sprite, coin); });
    EXPECT_EQ(task, 0);
    Frames(1);
    EXPECT_TRUE(page);
    Unload(coin);
    Frames(1);
    EXPECT_FALSE(page);

    // A panel with a sprite of it brings it back, once one is shown.
    const auto panel = Load<GameObject>("panel");
    const Ref<GameObject> shown = ResourcesManager::ResInstantiate(panel);
    std::vector<Ref<Image>> images;
    shown->Collect(images);
    ASSERT_EQ(images.size(), 2u);
    for (const auto& image : images) EXPECT_TRUE(image->sprite()->texture);
    Frames(2);
    // This is the sprite from the beginning. It outlived its page and lost just the texture, which
    // the panel has now brought back for it as well.
    EXPECT_TRUE(key->texture);
    atlases.CheckAllAtlasInfo();
    EXPECT_EQ(log.Count(LogType::Warning, "validCount mismatch"), 0);
    const Ref<Sprite> star = images[1]->sprite();
    DestroyNow(shown.Get());
    Unload(panel);
    Frames(1);
    EXPECT_FALSE(key->texture || star->texture);

    // Nor does it stay for somebody who has changed his mind.
    const auto before = Texture::totalMemory();
    res->LoadAtlasSpriteAsync("icons", "key", task, [](Ref<Sprite>) { FAIL(); });
    res->CancelAssetAsyncTask(task);
    Frames(8);
    EXPECT_EQ(Texture::totalMemory(), before);
    EXPECT_TRUE(Load<Sprite>("star")->texture);
}

TEST_F(ResourcesManagerTest, WhatScenesShowStaysAsLongAsSomethingShowsIt)
{
    const auto enter = [&](const std::string& name) {
        res->LoadLevel(name, false);
        Frames(20);
        return GameObject::Find("tree");
    };
    const auto isWhole = [](GameObject& shown) {
        const auto filter = shown.GetComponent<MeshFilter>();
        const auto material = shown.GetComponent<Renderer>()->sharedMaterial();
        return filter->sharedMesh && material && material->mainTexture();
    };
    // The scenes below replace one another. Without this, the managers' own object would end with
    // the first of them.
    Scenes::KeepAcrossLoads(holder.Get());
    const Ref<GameObject> inYard = enter("yard");
    ASSERT_TRUE(inYard);
    const Ref<GameObject> lock = inYard->GetComponent<GUIs::UIPlayEffect>()->effectPrefab;
    const Ref<Material> oak = inYard->GetComponent<Renderer>()->sharedMaterial();
    // Gate uses the same mesh, material and lock as the tree. Its unload may take off its own uses
    // and nothing that the scene shows.
    Unload(Load<GameObject>("gate"));
    EXPECT_TRUE(isWhole(*inYard));

    // The next scene shows the same, also by a template that it refers to.
    const Ref<GameObject> inPark = enter("park");
    ASSERT_TRUE(inPark && !inYard);
    // Lock is no object of the scene. It has to stay whole just because a component of the tree
    // refers to it.
    EXPECT_TRUE(isWhole(*inPark) && isWhole(*lock));

    // So does a copy that is kept, until it ends.
    const Ref<GameObject> copy = ResourcesManager::ResInstantiate(inPark);
    Scenes::KeepAcrossLoads(copy.Get());
    Scenes::Unload(*Scenes::ByName("park"));
    EXPECT_TRUE(!inPark && isWhole(*copy));
    DestroyNow(copy.Get());
    // The assets aren't expected to go right after the copy. Unloading a scene, here an empty one,
    // gives the manager the occasion to let go of what nothing shows.
    Scenes::Unload(*Scenes::Create("meadow"));
    EXPECT_FALSE(oak || lock);
    EXPECT_TRUE(isWhole(*Load<GameObject>("gate")));
}

TEST_F(ResourcesManagerTest, MaterialsMadeAtRunTimeKeepTheirTextures)
{
    const auto oak = Load<Material>("oak");
    const Ref<Material> water = New<Material>(*oak);
    const Ref<Texture> wood = water->mainTexture();
    // Registering counts a use of each texture for the new material. Without it wood would go with
    // oak, since the copy refers to the texture but nobody counts it.
    res->RegisterMaterial(water.Get());
    Unload(oak);
    EXPECT_TRUE(wood);
    res->UnRegisterMaterial(water.Get());
    EXPECT_FALSE(wood);
    EXPECT_TRUE(water);  // its maker destroys it
    DestroyNow(water.Get());
}

TEST_F(ResourcesManagerTest, LoadsLevels)
{
    Scenes::AddBuiltIn("Yard", [](Scene&, std::vector<GameObject*>& roots) { roots.push_back(GameObject::Blank("tree")); });
    // Replaces the scene in the bundle by a text, so the success below can come from the built-in
    // scene alone.
    Write("level/yard/yard.scene", R"("type": "TextAsset")");
    EXPECT_FALSE(res->LoadLevel("", false));
    EXPECT_EQ(log.Count(LogType::Error, "LoadLevel: levelName is null!"), 1);

    const Held<Load::LevelRequest> yard = res->LoadLevel("Yard", true), nowhere = res->LoadLevel("OldYard", true);
    // The name is that of the latest request, even though the earlier one is still loading and
    // this one will fail.
    EXPECT_EQ(res->sceneName, "OldYard");
    EXPECT_EQ(yard->progress(), 0.5f);
    Frames(20);
    EXPECT_EQ(yard->state, Load::LevelRequest::RequestState::SUCCESS);
    EXPECT_EQ(yard->progress(), 1);
    EXPECT_TRUE(Scenes::ByName("Yard"));
    EXPECT_EQ(nowhere->state, Load::LevelRequest::RequestState::ERROR);
    // A bundle opened in search of the scene must not stay loaded.
    EXPECT_EQ(AssetBundleManager::GetAssetBundleLocation("level/yard/yard.scene"), AssetBundleManager::AssetBundleLocation::None);

    // Another scene of that name is no success.
    Scenes::Create("OldYard");
    const Held<Load::LevelRequest> again = res->LoadLevel("OldYard", false);
    Frames(5);
    EXPECT_EQ(again->state, Load::LevelRequest::RequestState::ERROR);
    // Both scenes are still there: the failed load was meant to replace them, but nothing came
    // that could.
    for (const char* name : {"Yard", "OldYard"}) Scenes::Unload(*Scenes::ByName(name));
}

TEST(ResourcesManagerQueueTest, TheSettingsChooseOneForEachInstance)
{
    struct Queue : Game::InstantiateQueue {
        // Keeps the latest task alive and answers with a running number. Nothing is instantiated,
        // so the calls below can do without a template.
        int Push(Task& task, TaskDict&, int&) override { return last = &task, ++pushed; }
        void OnUpdate() override {}
        Held<Task> last;
        int pushed = 0;
    };
    RunningScripts scripts;
    scripts.Start();
    const auto res = scripts.holder->AddComponent<ResourcesManager>();
    const Held<Queue> multiFrame = Make<Queue>(), async = Make<Queue>();
    res->queueMultiFrame = multiFrame, res->queueAsync = async;
    // The function answers true for one key and false for all others.
    scripts.scripts->DoString("onMessage(22, 3, function(key) return key == 47211 end)");

    res->ResInstantiateAsync(nullptr, scripts.holder, nullptr);
    EXPECT_EQ(async->pushed, 1);
    // Either switch alone is enough to turn an instance away from the async queue: first this
    // flag, then the setting. That makes two for the multi-frame queue and one for the other.
    Game::InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = false;  // while loading is sped up
    res->ResInstantiateAsync(nullptr, scripts.holder, nullptr);
    Game::InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = true;
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_ASYNC_INSTANTIATE, false);
    res->ResInstantiateAsync(nullptr, scripts.holder, nullptr);
    EXPECT_EQ(multiFrame->pushed, 2);
    EXPECT_EQ(async->pushed, 1);
}

namespace
{

/// Assets, sprites of an atlas, copies and levels are asked for, given up and given back in any order, also in the callbacks of
/// one another, and the game restarts in the middle. Each request gets its one answer, what somebody uses or a scene shows stays
/// whole, and in the end nothing is left.
class LoadingAtRandom : public ResourcesManagerTest
{
protected:
    using Instances = Load::InstanceCache;
    // One use that has to be given back with the same key. Copies are kept with it, as they have
    // to end before the asset is unloaded.
    struct Use {
        Ref<Object> asset;
        int sessionKey;
        std::vector<Ref<GameObject>> copies;
    };
    // The id is written by the manager. A cancelled task must have no answers at the end, and each
    // other task exactly one.
    struct Task {
        int64_t id = 0;
        int answers = 0;
        bool isCancelled = false;
    };

    LoadingAtRandom()
    {
        // This file exists but can't be read as a bundle, in contrast to "nothing", which has no
        // file.
        ReplaceFile(PathOf("broken"), "no bundle");
        Scenes::KeepAcrossLoads(holder.Get());
        Begin();
    }
    ~LoadingAtRandom() override { End(); }

    void Begin()
    {
        // The base constructor has initialised the manager already, so these calls also have to
        // work without a Destroy in between.
        res->InitResourcesManager();
        res->InitAssetManager();
        Instances::Instance().Setup(4, &holder->transform());
        // The limit counts from the memory in use now. At 16 bytes a texture, one unused texture
        // fits into the 24 and a second doesn't, so textures are thrown out during the run.
        res->textureCache->SetMaxCacheSize(static_cast<int64_t>(Texture::totalMemory()) + 24);  // one and a half
        res->meshCache->SetMaxCacheSize(1);
    }
    // Ends everything in the middle of its work. Uses and items aren't given back one by one; the
    // copies are destroyed and the manager has to settle the rest in Destroy.
    void End()
    {
        AssetBundleManager::CancelLevels();
        Scenes::Unload(*Scenes::Create("start"));
        // A level may be loaded several times beside itself, so one unload for each name isn't
        // enough.
        for (const char* name : {"yard", "park"}) {
            while (const Ref<Scene> scene = Scenes::ByName(name)) Scenes::Unload(*scene);
        }
        for (const Use& use : std::exchange(uses, {})) {
            for (const Ref<GameObject>& copy : use.copies) DestroyNow(copy.Get());
        }
        for (const auto& item : std::exchange(items, {})) DestroyNow(item->targetObj.Get());
        res->Destroy();
        Instances::TryResetInstance();
        UISpriteAtlasManager::TryResetInstance();
        Manager::PreloadManager::TryResetInstance();
        // The callbacks refer to these tasks, so the list is emptied after the manager that could
        // still call them is gone.
        tasks.clear();
        levels.clear();
        for (int i = 0; i < 2; ++i) FrameLoop::Step(0.02f);  // a scene may be on its way
    }
    void Restart()
    {
        End();
        Begin();
    }

    // The count must not be zero. Act therefore looks whether a list is empty before it picks from
    // it.
    int Below(size_t count) { return static_cast<int>(random() % count); }
    bool OneIn(size_t many) { return Below(many) == 0; }
    template <class T>
    auto& Any(T& list)
    {
        return list[static_cast<size_t>(Below(std::size(list)))];
    }

    // Keeps the same account as the manager: each load without a key is a use of its own, while a
    // key holds an asset once. Oak taken twice under key 7 is one entry and gets one unload; under
    // -1 it is two entries and gets two.
    void Take(const Ref<Object>& asset, int sessionKey)
    {
        const auto isHeld = [&](const Use& use) { return use.asset == asset && use.sessionKey == sessionKey; };
        if (asset && (sessionKey == -1 || std::ranges::none_of(uses, isHeld))) uses.push_back({asset, sessionKey});
    }
    auto Awaiting(Task& task, int sessionKey)
    {
        return [this, &task, sessionKey](Ref<Object> asset) {
            // Counted before anything else happens, since the action below may want to cancel the
            // newest task and must see that it has had its answer.
            ++task.answers;
            Take(asset, sessionKey);
            if (OneIn(3)) Act();
        };
    }
    void GiveBack(size_t number)
    {
        // Copied and taken off the list first, so the list doesn't name an asset that is being
        // given back.
        Use use = uses[number];
        uses.erase(uses.begin() + static_cast<int>(number));
        for (const Ref<GameObject>& copy : use.copies) DestroyNow(copy.Get());
        // The flag is drawn by lot here and in the loads of Act, as the counts have to come out
        // right with either value.
        res->UnloadAsset(use.asset, OneIn(2), use.sessionKey);
    }

    // Does one of sixteen equally likely things. Loads have five of the numbers and giving back
    // has two, so uses pile up; a draw that finds nothing to work on does nothing.
    void Act()
    {
        static const struct {
            const char* name;
            const Type& type;
        } assets[] = {{"wood", TypeOf<Texture2D>()},  {"bark", TypeOf<Texture2D>()},  {"oak", TypeOf<Material>()},
                      {"board", TypeOf<Mesh>()},      {"lock", TypeOf<GameObject>()}, {"gate", TypeOf<GameObject>()},
                      {"door", TypeOf<GameObject>()}, {"star", TypeOf<Sprite>()},     {"panel", TypeOf<GameObject>()},
                      {"notes", TypeOf<TextAsset>()}, {"broken", TypeOf<Mesh>()},     {"nothing", TypeOf<Mesh>()}};
        static constexpr const char* sprites[] = {"key", "coin", "crown"};  // of which there are two
        static constexpr const char* scenes[] = {"yard", "park", "nowhere"};
        const auto& [name, type] = Any(assets);
        // Stands for no session or one of two. With so few keys the same asset often meets the
        // same key again.
        const int sessionKey = std::array{-1, 3, 7}[static_cast<size_t>(Below(3))];
        switch (Below(16)) {
            case 0:
            case 1: Take(res->LoadAsset(name, type, "", sessionKey, OneIn(2)), sessionKey); break;
            case 2:
            case 3:
            case 4: {
                Task& task = tasks.emplace_back();
                // The answer may come within this call, and with it further actions that add tasks
                // of their own. The reference stays good because the list is a deque.
                res->LoadAssetAsync(name, type, task.id, Awaiting(task, sessionKey), sessionKey, OneIn(2));
                break;
            }
            case 5: Take(res->LoadAtlasSprite("icons", Any(sprites)), -1); break;
            case 6: {
                Task& task = tasks.emplace_back();
                res->LoadAtlasSpriteAsync("icons", Any(sprites), task.id, Awaiting(task, -1));
                break;
            }
            case 7:
                // Just the newest task is cancelled, and not after its answer. It may have been
                // cancelled before, so a second cancel has to do no harm.
                if (tasks.empty() || tasks.back().answers) break;
                res->CancelAssetAsyncTask(tasks.back().id);
                tasks.back().isCancelled = true;
                break;
            case 8:
                // A new level is asked for when all earlier ones are done. With an empty list that
                // holds as well, which lets the first one start.
                if (std::ranges::all_of(levels, &Load::LevelRequest::isDone))
                    levels.push_back(res->LoadLevel(Any(scenes), OneIn(2)));
                break;
            case 9:
                // At least one scene has to remain. The name drawn may belong to none that is
                // loaded.
                if (Scenes::count() > 1) res->UnloadSceneByName(Any(scenes));
                break;
            case 10:
                if (const auto item = Instances::Instance().Get(OneIn(2) ? "lock" : "door")) items.push_back(item);
                break;
            case 11:
                if (items.empty()) break;
                Instances::Instance().Return(items.back(), Instances::ReturnOption::Deactive);
                items.pop_back();
                break;
            case 12:
                if (uses.empty()) break;
                // Lock has a mesh and a material, so its copies show at once when one of these was
                // freed too early.
                if (Use& use = Any(uses); use.asset && use.asset->GetName() == "lock")
                    use.copies.push_back(ResourcesManager::ResInstantiate(use.asset.As<GameObject>()));
                break;
            case 13:
                // One chance in 16 for this case and one in 8 here make such a sweep happen about
                // once in 128 actions.
                if (OneIn(8)) OneIn(2) ? res->ClearUnusedAssets() : res->OnBackToLogin();
                break;
            default:
                if (!uses.empty()) GiveBack(static_cast<size_t>(Below(uses.size())));
        }
    }

    static bool HasTextures(const Ref<Material>& material)
    {
        // Oak has two textures. The second is in a property of its own and would go unnoticed if
        // just the main one were checked.
        return material && material->mainTexture() && material->GetTexture("_Bark");
    }
    // Follows what can be lost: a material's textures, a sprite's texture, and for an object the
    // template of its effect, its material and its mesh. For door this leads on to lock, which has
    // no effect itself, so the recursion ends there.
    static bool IsWhole(const Ref<Object>& asset)
    {
        if (const auto material = asset.As<Material>()) return HasTextures(material);
        if (const auto sprite = asset.As<Sprite>()) return static_cast<bool>(sprite->texture);
        const auto object = asset.As<GameObject>();
        const auto effect = object ? object->GetComponent<GUIs::UIPlayEffect>() : nullptr;
        if (effect && !IsWhole(effect->effectPrefab)) return false;
        const auto renderer = object ? object->GetComponent<Renderer>() : nullptr;
        // Text, meshes and objects without a renderer just have to be alive. An empty reference
        // also ends here and counts as not whole.
        if (!renderer) return static_cast<bool>(asset);
        return HasTextures(renderer->sharedMaterial()) && object->GetComponent<MeshFilter>()->sharedMesh;
    }
    void ExpectAllWhole() const
    {
        // A failed assertion leaves just this function, which is why the loops of the test ask for
        // failures themselves.
        for (const Use& use : uses) ASSERT_TRUE(IsWhole(use.asset));
        Scenes::VisitRoots([](GameObject& root) {  // trees of the levels, and copies
            EXPECT_TRUE(IsWhole(&root)) << root.name;
            return HasFailure();
        });
    }

    // First lets all requests finish, then gives back what is held in the ordinary way, and
    // expects the caches, the textures and the bundles to be empty. Restart would hide a wrong
    // count, so this comes before it.
    void ExpectNothingLeft()
    {
        Frames(60);
        for (const Task& task : tasks) ASSERT_EQ(task.answers, task.isCancelled ? 0 : 1);
        for (const auto& level : levels) ASSERT_TRUE(level->isDone());
        while (!uses.empty()) GiveBack(0);
        for (const auto& item : std::exchange(items, {})) Instances::Instance().Return(item, Instances::ReturnOption::None);
        res->OnBackToLogin();
        for (const char* name : {"yard", "park"}) {
            while (const Ref<Scene> scene = Scenes::ByName(name)) Scenes::Unload(*scene);
        }
        // One more unload after the levels are gone, so that what they showed can be let go.
        Scenes::Unload(*Scenes::Create("start"));
        Frames(6);
        res->ClearUnusedAssets();
        AssetBundleManager::ClearCache();
        Frames(1);
        // The qualified name asks the base class's version, even where a cache has one of its own.
        for (const auto& cache : {res->prefabCache, res->meshCache, res->materialCache, res->textureCache, res->atlasSpriteCache})
            EXPECT_EQ(cache->AssetCacheBase::currentCacheSize(), 0);
        // Covers textures outside the caches too, such as the page of the atlas.
        EXPECT_EQ(Texture::totalMemory(), 0);
        using Location = AssetBundleManager::AssetBundleLocation;
        for (const char* name : {"wood", "oak", "lock", "door", "panel", "gui/atlas/icons", "level/yard/yard.scene"})
            EXPECT_EQ(AssetBundleManager::GetAssetBundleLocation(name), Location::None) << name;
    }

    std::mt19937 random;
    std::vector<Use> uses;
    // A deque, because callbacks and the manager hold references to its elements, and adding at
    // its end doesn't move them. A vector would.
    std::deque<Task> tasks;
    std::vector<Held<Load::LevelRequest>> levels;
    std::vector<Held<Load::InstanceItem>> items;
};

}

TEST_F(LoadingAtRandom, EveryCountEndsAtZero)
{
    size_t living = 0;
    for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed) {
        // Names the seed in a failure, and with it the run to repeat.
        SCOPED_TRACE(seed);
        random.seed(seed);
        for (int step = 0; step < 400 && !HasFailure(); ++step) {
            Act();
            // About three actions fall into one frame on average, so requests, cancels and unloads
            // meet before the managers are updated.
            if (OneIn(3)) Frames(1);
            ExpectAllWhole();
            // With 400 steps this happens a little more than once for each seed.
            if (OneIn(300)) Restart();
        }
        ExpectNothingLeft();
        Restart();
        // Counted after a restart, when the state is the same each time. The scenes are taken off,
        // as their number may differ between runs. Seed 1 isn't compared, seed 2 sets the measure,
        // and seeds 3 to 20 have to match it.
        const size_t now = ObjectTable::living() - static_cast<size_t>(Scenes::count());
        if (seed == 2) living = now;  // from then on the descriptions of all classes are there
        if (seed > 2) EXPECT_EQ(now, living);
    }
}

TEST_F(ResourcesManagerTest, PreparesWhatTheScriptsExpectToNeed)
{
    Manager::PreloadManager& preloaded = Manager::PreloadManager::Instance();
    res->Preload("lock", true, 2);
    const Ref<GameObject> lock = preloaded.TryGetInstance("lock", false);
    ASSERT_TRUE(lock);
    DestroyNow(lock.Get());
    // The copy is already destroyed and the manager is told by name alone that it is no longer in
    // use. After that, removing the preload frees the template too.
    preloaded.ReturnInstance("lock");
    res->RemovePreload("lock");
    EXPECT_FALSE(preloaded.TryGetPrefab("lock"));

    // The limit is static and shared by all tests, so it is read first and has to be back at that
    // value in the end.
    const int limit = AssetBundleManager::MaxAssetLoadingRequest;
    res->SpeedUpAsyncLoad(true);
    EXPECT_EQ(AssetBundleManager::MaxAssetLoadingRequest, 2000);
    res->SpeedUpAsyncLoad(false);
    EXPECT_EQ(AssetBundleManager::MaxAssetLoadingRequest, limit);
}
