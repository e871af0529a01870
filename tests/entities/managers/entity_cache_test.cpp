/*
 * Exercises a pool that hands out copies of loaded templates and takes them back. A request is
 * answered through a callback, either within the call or in a later frame, and the fixture's
 * callback collects the answers in delivered, failed ones as null. A returned copy is parked for
 * reuse or destroyed, and the template stays loaded as long as something holds it. The last test
 * mixes these calls at random and then checks that nothing is left over.
 */
#include "core/engine/pooled_copy.h"
#include "entities/managers/entity_cache_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/preload_manager.h"
#include "support/captured_log.h"
#include "support/loaded_content.h"

#include <gtest/gtest.h>

#include <random>

using namespace Draxen;
using Manager::EntityCacheManager;
using Manager::PreloadManager;

namespace
{

const std::string parts[] = {"hair", "body", "face"};

struct EntityCacheTest : testing::Test, LoadedContent {
    CapturedLog log;
    Held<EntityCacheManager> cache = Make<EntityCacheManager>();
    std::vector<Ref<GameObject>> delivered;
    EntityCacheManager::SpawnCallback keep = [this](Ref<GameObject> instance) { delivered.push_back(instance); };

    EntityCacheTest()
    {
        for (const std::string& part : parts)
            Write(part, R"("type": "Template", "objects": [{"id": 2, "name": "it"}, {"id": 3, "name": "bone", "parent": 2}])");
        cache->Init();
    }
    ~EntityCacheTest() override
    {
        // The root is still there after Destroy and has to be removed separately. The preload
        // manager is a singleton, so what it holds would otherwise reach the next test.
        cache->Destroy();
        PreloadManager::TryResetInstance();
        DestroyNow(&cache->entityCacheRoot()->gameObject());
    }

    Ref<GameObject> Spawn(const std::string& part)
    {
        // The last argument asks for an answer within the call, so the newest entry in delivered
        // is already this copy on return.
        cache->SpawnInstance(part, part, keep, true);
        return delivered.back();
    }
    /// Leaves that many parked instances in a pool that an indirect reference keeps.
    void Park(const std::string& part, int count)
    {
        std::vector<Ref<GameObject>> instances;
        // All copies are taken before the first goes back, otherwise the next Spawn would reuse it
        // and the pool would hold just one. The indirect reference comes before the returns
        // because a pool without one destroys its copies after the last return.
        for (int i = 0; i < count; ++i) instances.push_back(Spawn(part));
        cache->IncreaseIndirectRefCount(part);
        for (const auto& instance : instances) cache->Despawn(part, instance);
    }
    bool IsHeld(const std::string& part)
    {
        // A successful lookup takes a reference of its own, which is given back below. Hence only
        // a count above 1 shows another holder.
        Ref<Object> prefab = res->TryGetFromCache(part, part, TypeOf<GameObject>(), -1);
        int users = 0;
        if (prefab) res->prefabCache->TryGetAssetRefCount(prefab, users);
        res->UnloadAsset(prefab, -1);
        return users > 1;
    }
    static int Logged(std::string_view text) { return CapturedLog::Count(LogType::Warning, text); }
};

/// Asks for parts and gives them back at random, also from within its callbacks.
struct Wearer : Shared {
    EntityCacheManager& cache;
    std::mt19937 random;
    std::vector<std::pair<std::string, Ref<GameObject>>> worn;
    std::vector<Ref<GameObject>> everSeen;
    int depth = 0;

    Wearer(EntityCacheManager& cache, unsigned seed) : cache(cache), random(seed) {}

    void Act()
    {
        const std::string part = random() % 8 ? parts[random() % 3] : "missing";
        const auto callback = Call(this, &Wearer::OnSpawned, part);
        // Four cases in ten ask for a copy and four give one back, so the number worn keeps going
        // up and down. One request in eight names a part that does not exist.
        switch (random() % 10) {
            case 0: return cache.SpawnInstance(part, part, callback, true);
            case 1:
            case 2: return cache.SpawnInstance(part, part, callback, false);
            case 3: return OnSpawned(part, cache.TrySpawnInstance(part, part));
            case 4: return cache.CancelSpawn(part, callback);
            case 5: return cache.ClearUnusedCache(false);
            default: return TakeOff();
        }
    }
    void OnSpawned(std::string part, Ref<GameObject> instance)
    {
        if (instance) {
            for (const auto& other : worn) EXPECT_NE(other.second, instance);
            worn.emplace_back(part, instance);
            everSeen.push_back(instance);
        }
        // Answers may set off further actions, nested three deep at most; beyond that a copy is
        // just recorded.
        if (depth > 2) return;
        ++depth;
        Act();
        --depth;
    }
    void TakeOff()
    {
        if (worn.empty()) return;
        std::swap(worn[random() % worn.size()], worn.back());
        // The pair is copied and removed before the call, so worn no longer lists the copy when
        // the cache gets it back. The copy must still be alive: neither clearing nor the limit may
        // destroy one in use.
        const auto [part, instance] = worn.back();
        worn.pop_back();
        EXPECT_TRUE(instance && cache.Despawn(part, instance));
    }
};

}

TEST_F(EntityCacheTest, ServesWaitingRequestsAndKeepsTheTemplateAfterTheLastReturn)
{
    EXPECT_FALSE(cache->TrySpawnInstance("hair", "hair"));
    cache->SpawnInstance("hair", "hair", keep, false);
    cache->SpawnInstance("HAIR", "hair", keep, false);
    EXPECT_TRUE(delivered.empty());
    Frames(10);
    ASSERT_EQ(delivered.size(), 2u);
    EXPECT_FALSE(delivered[0]->activeInHierarchy());

    EXPECT_TRUE(cache->Despawn("hair", delivered[0]));
    // A second return of the same copy is refused; otherwise it could be handed to two users.
    EXPECT_FALSE(cache->Despawn("hair", delivered[0]));
    EXPECT_EQ(cache->TrySpawnInstance("hair", "hair"), delivered[0]);
    for (const auto& instance : delivered) cache->Despawn("hair", instance);
    Frames(1);
    EXPECT_FALSE(delivered[0] || delivered[1]);

    cache->SetPoolClearMode(1);
    cache->ClearUnusedCache(true);
    EXPECT_TRUE(IsHeld("hair"));
    cache->DisableLruCache();
    EXPECT_FALSE(IsHeld("hair"));
}

TEST_F(EntityCacheTest, ASynchronousRequestOvertakesTheLoadAndAFailedLoadAnswersAll)
{
    cache->SpawnInstance("body", "body", keep, false);
    EXPECT_TRUE(Spawn("body"));
    for (int i = 0; i < 2; ++i) cache->SpawnInstance("missing", "missing", keep, false);
    Frames(10);
    EXPECT_EQ(delivered.size(), 4u);
    EXPECT_EQ(std::count(delivered.begin(), delivered.end(), nullptr), 2);
    EXPECT_EQ(Logged("HandleAssetLoadFailed:missing"), 1);
}

TEST_F(EntityCacheTest, TheLimitDestroysOnlyParkedInstances)
{
    Park("hair", 1);
    Park("body", 3);
    cache->Setup(4);
    // With a limit of 4 and four parked copies, one has to go. The body pool holds three, and its
    // last returned copy, delivered[3], is destroyed, while the single hair survives.
    Spawn("face");  // takes the place of one from the fullest pool
    EXPECT_EQ(cache->GetTotalInstanceCount(), 4);
    Frames(1);
    EXPECT_TRUE(delivered[0] && !delivered[3]);

    cache->Setup(0);
    EXPECT_EQ(cache->GetTotalInstanceCount(), 1);
    // The limit is now 0 and one face is in use, yet a request still gets its copy: the limit
    // costs parked copies, not answers.
    EXPECT_TRUE(Spawn("face"));
}

TEST_F(EntityCacheTest, AReusedInstanceHasTheTransformsOfItsTemplate)
{
    const Ref<GameObject> instance = Spawn("hair");
    cache->IncreaseIndirectRefCount("hair");
    PooledCopy::Note(*instance);  // as its wearer does
    const Ref<Transform> bone = instance->transform().Child(0);
    bone->SetLocalPosition({1, 2, 3});
    cache->Despawn("hair", instance);
    EXPECT_EQ(Spawn("hair"), instance);
    EXPECT_EQ(bone->localPosition(), Vector3::Zero);
}

TEST_F(EntityCacheTest, GivesBackWhatThePreloadManagerLent)
{
    PreloadManager::Instance().Preload("face", false, 1);
    const Ref<GameObject> instance = cache->TrySpawnInstance("face", "face");
    ASSERT_TRUE(instance);
    cache->Despawn("face", instance);
    cache->ClearUnusedCache(false);
    PreloadManager::Instance().Remove("face");
    EXPECT_FALSE(IsHeld("face"));
    EXPECT_EQ(CapturedLog::Count(LogType::Error), 0);
}

TEST_F(EntityCacheTest, ADissolvedPoolServesNobody)
{
    res->LoadAsset<GameObject>("body", -1);             // so that the template outlives its pool
    cache->SpawnInstance("body", "body", keep, false);  // its instance is on the way
    cache->SpawnInstance("hair", "hair", keep, false);
    // This callback clears the pools in the middle of a delivery, while both earlier requests are
    // still waiting. Neither may be answered afterwards.
    cache->SpawnInstance("hair", "hair", [&](Ref<GameObject>) { cache->ClearUnusedCache(true); }, true);
    Frames(10);
    EXPECT_TRUE(delivered.empty());
    EXPECT_EQ(Logged("instance和asset不匹配"), 1);
    EXPECT_EQ(Logged("有未清理干净的资源引用"), 1);
}

TEST_F(EntityCacheTest, ARandomRunLeavesNothingBehind)
{
    const unsigned seed = 1 + testing::UnitTest::GetInstance()->random_seed();
    SCOPED_TRACE("seed " + std::to_string(seed));
    cache->Setup(5);
    const Held<Wearer> wearer = Make<Wearer>(*cache, seed);
    for (int step = 0; step < 4000; ++step) {
        wearer->Act();
        if (step % 5 == 0) Frames(1);
    }
    // At this depth OnSpawned records a late copy but starts nothing new, so the run can drain.
    wearer->depth = 3;
    Frames(30);
    while (!wearer->worn.empty()) wearer->TakeOff();
    cache->ClearUnusedCache(false);
    Frames(2);

    EXPECT_GT(wearer->everSeen.size(), 500u);
    // A reference to a destroyed object equals null, so this count proves that every copy ever
    // handed out is gone.
    EXPECT_EQ(std::count(wearer->everSeen.begin(), wearer->everSeen.end(), nullptr), std::ssize(wearer->everSeen));
    EXPECT_EQ(cache->entityCacheRoot()->childCount(), 0);
    for (const std::string& part : parts) EXPECT_FALSE(IsHeld(part)) << part;
    // The spelling matters: failed loads of "missing" are expected and log "Asset" with a capital.
    EXPECT_EQ(Logged("asset"), 0);
}
