/*
 * Exercises the caches that keep copies of templates for reuse: PreloadManager, InstanceCache,
 * EffectCache and SceneEffectManager, with a short check of MeshCache. Tests take copies, give
 * them back, destroy them behind the cache's back and clear, then compare three things: how many
 * copies live, how many items a cache counts, and how often a template is held. A template has to
 * stay loaded while something uses it and be unloaded afterwards. The caches are singletons, so
 * the fixture resets them after each test; the last test mixes the operations at random.
 */
#include "app/const/game_config.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/playback/effect_fade.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "effects/manager/scene_effect_manager.h"
#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "host/scene/scenes.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/effect_cache.h"
#include "resources/caches/instance_cache.h"
#include "resources/caches/preload_manager.h"
#include "support/captured_log.h"
#include "support/effect_description.h"
#include "support/loaded_content.h"
#include "support/random_seed.h"

using namespace Draxen;
using Game::EffectData;
using Load::EffectCache;
using Load::InstanceCache;
using Load::InstanceItem;
using Manager::PreloadManager;
using Manager::SceneEffectManager;
using ReturnOption = InstanceCache::ReturnOption;

namespace
{

/// On every template: counts the copies.
struct Seen : Component {
    // Shared by all tests, hence set to zero in the fixture's constructor.
    inline static int living = 0;
    void Awake() override { ++living; }
    void OnDestroy() override { --living; }
    static void Describe(TypeBuilder<Seen>& t) { t.Name("Tests.Seen").Base<Component>(); }
};
// Makes the type known by name, so that "Tests.Seen" in a written template can be resolved.
const Registered<Seen> registered;

struct InstanceCachesTest : testing::Test, LoadedContent {
    CapturedLog log;
    Held<Manager::EffectManager> effects = Make<Manager::EffectManager>();

    InstanceCachesTest()
    {
        AppFacade::effectManager = effects;
        for (const char* name : {"label", "drop", "lamp"}) WriteTemplate(name);
        Seen::living = 0;
    }
    ~InstanceCachesTest() override
    {
        // This runs before the members and the LoadedContent base are destroyed, so the caches let
        // go of their copies and templates while the resources still exist.
        SceneEffectManager::TryResetInstance();
        InstanceCache::TryResetInstance();
        PreloadManager::TryResetInstance();
        EffectCache::TryResetInstance();
        AppFacade::effectManager = nullptr;
    }

    static void WriteTemplate(const std::string& path, std::string_view more = "")
    {
        // The extra text continues the list of components, so it has to start with a comma.
        Write(path, R"("type": "Template", "objects": [{"id": 2, "name": "it", "components": [{"type": "Tests.Seen"})" +
                        std::string(more) + "]}]");
    }
    /// How often a template is held; -1 when it isn't loaded.
    int Users(const std::string& path)
    {
        // Finding the template takes a hold of its own, which is given back below and left out of
        // the answer: with one real user the count reads 2 and the result is 1.
        const Ref<Object> prefab = res->TryGetFromCache(path, path, TypeOf<GameObject>(), -1);
        int users = -1;
        if (!prefab) return users;
        res->prefabCache->TryGetAssetRefCount(prefab, users);
        Ref<Object> own = prefab;
        res->UnloadAsset(own, -1);
        return users - 1;
    }
};

}

TEST_F(InstanceCachesTest, PreloadsAStockOfCopies)
{
    PreloadManager& preload = PreloadManager::Instance();
    preload.Preload("drop", false, 3);
    EXPECT_EQ(Seen::living, 3);
    EXPECT_EQ(holder->transform().childCount(), 3);
    // The number is a target and not an addition, and case doesn't matter: a stock of 3 shrinks to
    // 1.
    preload.Preload("DROP", false, 1);
    EXPECT_EQ(Seen::living, 1);

    const Ref<GameObject> first = preload.TryGetInstance("drop", false);
    ASSERT_TRUE(first && first->activeInHierarchy());
    // The only copy is out, and false forbids making another.
    EXPECT_FALSE(preload.TryGetInstance("drop", false));
    // Even true doesn't help for a path that was never preloaded.
    EXPECT_FALSE(preload.TryGetInstance("lamp", true));
    const Ref<GameObject> second = preload.TryGetInstance("drop", &holder->transform(), false, true);
    EXPECT_EQ(second->transform().parent(), &holder->transform());

    preload.ReturnInstance("drop", first);
    EXPECT_FALSE(first->activeSelf());
    preload.Remove("drop");  // the stock goes, but one copy is in use
    EXPECT_EQ(Seen::living, 1);
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "gameObjectCount > 0, gameObjectCount 1 prefabRefCount 0 assetPath drop"), 1);
    DestroyNow(second.Get());
    // The copy is already destroyed, so only the path is given, to bring the count of copies in
    // use back to 0. Otherwise the later Remove would report 1 and not 0.
    preload.ReturnInstance("drop");

    Ref<GameObject> prefab = preload.GetPrefab("drop");
    preload.Remove("drop");
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "prefabRefCount > 0, gameObjectCount 0 prefabRefCount 1 assetPath drop"), 1);
    // Clearing leaves a template alone while someone holds it; only ReturnPrefab lets it go.
    preload.Clear();
    EXPECT_TRUE(prefab) << "somebody holds it";
    preload.ReturnPrefab("drop", prefab);
    EXPECT_FALSE(prefab);

    // A stock of 0 creates no copies but makes the path known, so the calls below may create them
    // on demand.
    preload.Preload("drop", false, 0);
    std::vector<Ref<GameObject>> many;
    for (int i = 0; i < 12; ++i) many.push_back(preload.TryGetInstance("drop", true));
    DestroyNow(many.back().Get());
    // Twelve come back, one of them destroyed: that one is reported, and the other eleven fill the
    // stock up to its limit while the rest are destroyed.
    for (const Ref<GameObject>& instance : many) preload.ReturnInstance("drop", instance);
    EXPECT_EQ(Seen::living, PreloadManager::MaxAvailableItemCount);
    // This copy lies in the stock when it is destroyed; the next request has to pass over it and
    // find a living one.
    DestroyNow(many.front().Get());
    EXPECT_TRUE(preload.TryGetInstance("drop", false));
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "PreloadManager.ReturnInstance error, go is null, assetPath drop"), 1);
}

TEST_F(InstanceCachesTest, InstancesComeBackUntilThereAreTooMany)
{
    InstanceCache& cache = InstanceCache::Instance();
    cache.Setup(2, &holder->transform());
    const auto label = cache.Get("label"), drop = cache.Get("drop", &holder->transform(), false);
    ASSERT_TRUE(label && drop);

    cache.Return(label, ReturnOption::Deactive);
    // A second return of the same item changes nothing; in particular it must not be handed out
    // twice.
    cache.Return(label, ReturnOption::None);
    EXPECT_FALSE(label->targetObj->activeSelf());
    EXPECT_EQ(cache.Get("label"), label);
    EXPECT_TRUE(label->targetObj->activeSelf());
    EXPECT_EQ(cache.Count(), 2);

    cache.Return(drop, ReturnOption::None);
    EXPECT_TRUE(drop->targetObj->activeInHierarchy());
    // The lamp is new, the second drop is the idle one, and the third has to be made: four items
    // with a limit of 2.
    const auto lamp = cache.Get("lamp"), second = cache.Get("drop"), third = cache.Get("drop");
    EXPECT_EQ(second, drop);
    cache.Return(label, ReturnOption::None);  // of all templates it was used longest ago
    EXPECT_FALSE(label->targetObj);
    EXPECT_EQ(Users("label"), -1);
    // Three items are left. Using drop again moved it behind the lamp, and only the template
    // unused for longest is considered, so nothing is removed.
    cache.Return(second, ReturnOption::None);  // too many still, but the lamp comes next and is in use
    EXPECT_EQ(cache.Count(), 3);

    // Detaching takes the item out of the cache but leaves its object alive with the caller, so
    // the count falls from 3 to 2 and a further return does nothing.
    cache.Return(third, ReturnOption::DetachGO);
    cache.Return(third, ReturnOption::None);
    EXPECT_TRUE(third->targetObj->activeInHierarchy());
    EXPECT_EQ(cache.Count(), 2);
    // An item whose object is gone isn't kept for reuse, it just leaves the count.
    DestroyNow(lamp->targetObj.Get());
    cache.Return(lamp, ReturnOption::None);
    EXPECT_EQ(cache.Count(), 1);

    EXPECT_FALSE(cache.Get("missing"));
    EXPECT_EQ(CapturedLog::Count(LogType::Error, "InstanceItem.TryGetFromPool load missing failed False"), 1);
}

TEST_F(InstanceCachesTest, ClearingKeepsWhatIsInUse)
{
    InstanceCache& cache = InstanceCache::Instance();
    // A limit of 100 keeps the automatic removal out of this test.
    cache.Setup(100, &holder->transform());
    std::vector<Held<InstanceItem>> labels;
    for (int i = 0; i < 6; ++i) labels.push_back(cache.Get("label"));
    for (int i = 0; i < 5; ++i) cache.Return(labels[i], ReturnOption::None);
    DestroyNow(labels[0]->targetObj.Get());
    // Of five idle items one is destroyed; 2 of the others may stay, and with the one in use that
    // makes 3.
    cache.Clear("label", 2, true);
    EXPECT_EQ(cache.Count(), 3);
    EXPECT_EQ(Seen::living, 3);
    cache.Clear(true);
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "InstanceCache.DeepClear error, go count > 0, label"), 1);
    // All items of a template share one hold on it, and the item in use keeps that hold.
    EXPECT_EQ(Users("label"), 1);
    // Switched off by the user and returned with None, the object must still come back active.
    labels.back()->targetObj->SetActive(false);
    cache.Return(labels.back(), ReturnOption::None);
    EXPECT_EQ(cache.Get("label"), labels.back());
    EXPECT_TRUE(labels.back()->targetObj->activeSelf());
    DestroyNow(labels.back()->targetObj.Get());
    labels.clear();
    // The last item was never returned; once nobody refers to it, collecting it has to lower the
    // count as well.
    FreeEnded();
    EXPECT_EQ(cache.Count(), 0) << "nobody gives it back any more";
    cache.Clear(true);
    EXPECT_EQ(Users("label"), -1);
}

TEST_F(InstanceCachesTest, BringsEffectsToTheirGenerators)
{
    EffectCache& cache = EffectCache::Instance();
    cache.Setup(100, &holder->transform());
    WriteTemplate("effect/prefabs/fire.prefab", R"(, {"type": "EffectLevelSetting"})");
    WriteTemplate("effect/prefabs_lod/rain.prefab");
    for (const int owner : {1, 2, 3}) effects->CreateGenerator(owner);
    std::vector<Held<EffectData>> data;
    // Eight are more than needed: those that stay without an item are used below to return
    // nothing.
    for (int i = 0; i < 8; ++i) data.emplace_back(Make<EffectData>())->effectInfo = EffectDescription("fire").info;

    run.Start();
    run.scripts->DoString("onMessage(22, 3, function(key) return false end)");
    EXPECT_FALSE(res->useRealAsyncLoad());
    // Both rounds have to leave the cache empty, so the second starts like the first.
    for (const bool isAsync : {false, true}) {
        AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_ASYNC_INSTANTIATE, isAsync);
        EXPECT_FALSE(cache.TryGet("fire", false));
        cache.GetNew("fire", data[0], 1);
        cache.GetNew("fire", data[1], 2);
        cache.GetNew("fire", data[2], 3);
        // The owner goes while its effect is still being made, so data[2] must stay empty.
        effects->OnOwnerDestroy(3, true);
        EXPECT_FALSE(cache.TryGet("fire", true)) << "on its way";
        // Clearing now must not drop the requests under way; the first two still arrive.
        cache.Clear(true);
        Frames(8);
        ASSERT_TRUE(data[0]->effectItem && data[1]->effectItem) << isAsync;
        EXPECT_FALSE(data[2]->effectItem);
        EXPECT_TRUE(data[0]->effectItem->setting);
        // With asynchronous creation the copy for the lost owner is made all the same and stays
        // idle in the cache, hence 3. Otherwise it isn't made.
        EXPECT_EQ(cache.Count(), isAsync ? 3 : 2);

        // The item is taken out of its data first, so that the loop below doesn't return it a
        // second time.
        const auto idle = std::exchange(data[0]->effectItem, nullptr);
        cache.Return(idle);
        EXPECT_FALSE(idle->targetObj->activeSelf());
        // The idle copies are one in the plain round and two in the asynchronous one; after them
        // nothing may be left.
        for (int i = 0; i < (isAsync ? 2 : 1); ++i) data[3 + i]->effectItem = cache.TryGet("fire", false);
        EXPECT_FALSE(cache.TryGet("fire", false));
        // Several entries are empty, so Return also has to accept null.
        for (const Held<EffectData>& each : data) cache.Return(std::exchange(each->effectItem, nullptr));
        // Owner 3 lost its generator above and needs one for the next round.
        effects->CreateGenerator(3);
        cache.Clear(true);
        Frames(1);
        EXPECT_EQ(Users("effect/prefabs/fire.prefab"), -1);
        EXPECT_EQ(Seen::living, 0);
    }

    const auto rain = cache.TryGet("prefabs_lod/rain", true);
    ASSERT_TRUE(rain);
    cache.Return(rain);
    // The name with its folder and the bare name lead to the same item.
    EXPECT_EQ(cache.TryGet("rain", false), rain);
    // With a limit of 0 a returned item isn't kept at all.
    cache.Setup(0, &holder->transform());
    cache.Return(rain);
    Frames(1);
    EXPECT_EQ(Seen::living, 0);

    cache.GetNew("missing", data[0], 1);
    // Forty frames leave time for repeated attempts, yet the failure may be logged only once.
    Frames(40);
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "LoadPrefabAsync Error effect/prefabs/missing.prefab"), 1);
}

TEST_F(InstanceCachesTest, EffectsEndWithTheirScene)
{
    WriteTemplate("smoke", R"(, {"type": "EffectFade", "fields": {"duration": 0.1}})");
    WriteTemplate("fire", R"(, {"type": "EffectLevelSetting"})");
    SceneEffectManager& manager = SceneEffectManager::Instance();
    const auto play = [&](const char* key, int scene, const char* path) {
        const auto data = Make<Manager::SceneEffectItemData>();
        data->SetData(key, scene, path);
        data->SetTransform({1, 2, 3}, {0, 90, 0});
        return manager.PlayEffect(data.Get());
    };
    // No scene has been announced yet, so an effect for scene 6 is refused.
    EXPECT_EQ(play("a", 6, "fire"), -1);
    manager.OnSceneWillChange(6);
    EXPECT_EQ(play("a", 6, "fire"), 1);
    // A key that is already playing answers its number and ignores the other path; no smoke is
    // created.
    EXPECT_EQ(play("a", 6, "smoke"), 1);
    EXPECT_EQ(play("b", 6, "FIRE"), 2);
    // An empty key is refused and uses up no number, as the next effect gets 3.
    EXPECT_EQ(play("", 6, "fire"), -1);
    // Two effects are made from fire, but together they hold the template once.
    EXPECT_EQ(Users("fire"), 1);
    EXPECT_EQ(manager.GetEffectTran(1)->position(), Vector3(1, 2, 3));
    EXPECT_NEAR(manager.GetEffectTran(1)->eulerAngles().y, 90, 0.01f);
    manager.SetEffectLevel(2);
    EXPECT_EQ(manager.GetEffectTran(1)->gameObject().GetComponent<EffectLevel::EffectLevelSetting>()->currentEffectLevel,
              EffectLevel::EffectLevelSetting::EffectLevel::Low);

    EXPECT_EQ(manager.StopEffect(1), 1);
    EXPECT_EQ(manager.StopEffect(1), -1);
    EXPECT_EQ(Users("fire"), 1);
    EXPECT_EQ(play("c", 6, "smoke"), 3);
    EXPECT_EQ(manager.StopEffect(3), 3);
    // One fire is left, and the smoke lives on while it fades; its template is released only when
    // the fade has ended.
    EXPECT_EQ(Seen::living, 2) << "it fades away";
    Frames(20);
    EXPECT_EQ(Seen::living, 1);
    EXPECT_EQ(Users("smoke"), -1);

    EXPECT_EQ(play("hidden", 6, "smoke"), 4);
    // An inactive object can't run its fade, so stopping has to remove it at once, without a frame
    // passing.
    manager.GetEffectTran(4)->gameObject().SetActive(false);
    manager.StopEffect(4);
    EXPECT_EQ(Users("smoke"), -1) << "nothing is left to fade";

    // A number is given even when the template can't be loaded; there is just no transform behind
    // it.
    EXPECT_EQ(play("d", 6, "missing"), 5);
    EXPECT_FALSE(manager.GetEffectTran(5));
    // Announcing the current scene again ends nothing; only the change to 7 does.
    manager.OnSceneWillChange(6);
    EXPECT_EQ(Seen::living, 1);
    manager.OnSceneWillChange(7);
    EXPECT_EQ(Seen::living, 0);
    EXPECT_EQ(Users("fire"), -1);

    EXPECT_EQ(play("a", 7, "smoke"), 6);
    // Resetting the manager doesn't wait for a fade: the smoke is gone at once.
    SceneEffectManager::TryResetInstance();
    EXPECT_EQ(Seen::living, 0);
    EXPECT_EQ(Users("smoke"), -1);
}

/// Whatever is taken, given back, forgotten, destroyed and cleared: templates stay while they are used, and no longer.
TEST_F(InstanceCachesTest, AnAssetThatIsDestroyedWhileCountedIsReported)
{
    const auto cache = Make<Load::MeshCache>();
    const Ref<Mesh> mesh = New<Mesh>();
    cache->Register(holder, mesh);
    // Destroyed directly, without telling the cache, so the following calls meet a dead asset.
    // Each problem is reported once, and the size still has to return to 0.
    DestroyNow(mesh.Get());
    cache->UnRegisterAll(holder, false);
    cache->TryShrinkCache(true);
    for (const char* error : {"AssetRefCounter.RemoveRef error, invalid params", "AssetCacheBase.TryShrinkCache asset is null ",
                              "AssetRefCounter.Remove error, asset is null"})
        EXPECT_EQ(log.Count(LogType::Warning, error), 1) << error;
    EXPECT_EQ(cache->currentCacheSize(), 0);
}

TEST_F(InstanceCachesTest, EveryCountEndsAtZero)
{
    std::mt19937 random(RandomSeed());
    // Gives 0 to count - 1; a count of 0 would divide by zero.
    const auto below = [&random](size_t count) { return random() % count; };

    InstanceCache& cache = InstanceCache::Instance();
    PreloadManager& preload = PreloadManager::Instance();
    const std::string paths[] = {"label", "drop", "lamp"};
    std::vector<std::pair<std::string, Held<InstanceItem>>> items;
    std::vector<std::pair<std::string, Ref<GameObject>>> prefabs;
    for (int step = 0; step < 4000; ++step) {
        const std::string& path = paths[below(3)];
        // One more than the size is allowed, which keeps the draw valid for an empty list; an
        // index equal to the size means that there is nothing to pick.
        const size_t item = below(items.size() + 1), prefab = below(prefabs.size() + 1);
        // Cases 0 to 9 come up once in 12 draws each and the default twice, so items pile up
        // between the removals.
        switch (below(12)) {
            case 0: cache.Setup(static_cast<int>(below(6)), &holder->transform()); break;
            case 1: cache.Clear(below(2) == 0); break;
            case 2: cache.Clear(path, static_cast<int>(below(3)), below(2) == 0); break;
            case 3: preload.Preload(path, false, static_cast<int>(below(3))); break;
            case 4: preload.Remove(path); break;
            case 5:
                if (below(10) == 0) preload.Clear();
                break;
            case 6: prefabs.emplace_back(path, below(2) ? preload.GetPrefab(path) : preload.TryGetPrefab(path)); break;
            case 7:
                if (prefab == prefabs.size()) break;
                preload.ReturnPrefab(prefabs[prefab].first, prefabs[prefab].second);
                prefabs.erase(prefabs.begin() + static_cast<int>(prefab));
                break;
            case 8:
                if (item == items.size()) break;
                // The draws combine freely: the object may be destroyed first, and the item
                // returned once, twice or not at all. When it isn't returned, erasing it leaves
                // the cleaning up to FreeEnded.
                if (below(2)) DestroyNow(items[item].second->targetObj.Get());
                if (below(4)) cache.Return(items[item].second, below(2) ? ReturnOption::None : ReturnOption::Deactive);
                if (below(2) && items[item].second->targetObj) cache.Return(items[item].second, ReturnOption::Deactive);
                items.erase(items.begin() + static_cast<int>(item));
                break;
            case 9: FreeEnded(); break;
            default: items.emplace_back(path, cache.Get(path));
        }
        // Whatever the step did, a template with an item still out must have a holder.
        for (const auto& [used, held] : items) ASSERT_GT(Users(used), 0) << "step " << step << " " << used;
        // An empty reference with id 0 never had a template, as TryGetPrefab may find none. An
        // empty one with an id was unloaded while it was held.
        for (const auto& [used, held] : prefabs) ASSERT_TRUE(held || held.Id() == 0) << "step " << step << " " << used;
    }
    for (const auto& [path, item] : items) cache.Return(item, ReturnOption::None);
    for (const auto& [path, prefab] : prefabs) preload.ReturnPrefab(path, prefab);
    // The items have to be let go and collected before the clearing, otherwise forgotten ones
    // could still count as in use.
    items.clear();
    FreeEnded();
    cache.Clear(true);
    EXPECT_EQ(cache.Count(), 0);
    for (const std::string& path : paths) {
        // The preload stock may hold the template as well, so it has to go before the template can
        // be expected to be unloaded.
        preload.Remove(path);
        EXPECT_EQ(Users(path), -1) << path;
    }
}
