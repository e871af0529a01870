/*
 * Checks the object pools through small classes that count or note the calls they get. Objects go
 * out through Get and come back through Recycle or Return, and the tests compare identities to see
 * which one is handed out next. The pools differ in what they do with too many objects, with one
 * returned twice, and in how they file them: in one heap, by key or by class.
 */
#include "core/containers/object_pools.h"
#include "core/containers/keyed_object_pools.h"
#include "host/object/describe.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>

using namespace Draxen;

namespace
{

struct Lantern : Shared, Game::IRecycle {
    int recycled = 0;
    void Recycle() override { ++recycled; }
    static void Describe(TypeBuilder<Lantern>& t) { t.Name("Test.Lantern").Base<Shared>(); }
};
struct TallLantern : Lantern {
    static void Describe(TypeBuilder<TallLantern>& t) { t.Name("Test.TallLantern").Base<Lantern>(); }
};
struct Ticket : Game::ISafeRecycle {
    void Recycle() override {}
};
struct Sound : Shared, Audio::IAudioDataRecycle {
    int reused = 0;
    void Recycle() override {}
    void OnReUse() override { ++reused; }
};
struct Label : Shared, TopLogos::ITopLogoRecycle {
    // Shared by all labels, because the test keeps no handle to the ones it gives away and
    // couldn't ask them afterwards.
    inline static std::string calls;
    void Recycle() override { calls += 'r'; }
    void Unload() override { calls += 'u'; }
};
// Built before the tests run. The keyed pool files an object under its described name when no key
// is given, so "Test.Lantern" must be known by then.
const Registered<Lantern, TallLantern> registered;

TEST(RecycleObjectPool, HandsOutTheLastReturnedFirst)
{
    Game::RecycleObjectPool<Lantern> pool;
    const auto a = pool.Get(), b = pool.Get();
    EXPECT_EQ(a->recycled, 0);
    pool.Recycle(a);
    pool.Recycle(b);
    pool.Recycle(nullptr);
    EXPECT_EQ(a->recycled, 1);
    // Last in, first out: a went back before b, so b leaves first.
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(pool.Get(), a);
    pool.Recycle(a);
    pool.Recycle(a);  // nobody notices
    EXPECT_EQ(pool.GetPoolSize(), 2);
    pool.Clear();
    EXPECT_NE(pool.Get(), a);
}

TEST(LimitRecyleObjectPool, DropsWhatIsTooMuch)
{
    // The pool starts with five objects although it keeps at most two returned ones. Being over
    // the limit doesn't shrink it; it just takes nothing back.
    Game::LimitRecyleObjectPool<Lantern> pool(0, 2, 5);
    const auto late = Make<Lantern>();
    pool.SetMaxSize(0);  // ignored
    pool.Recycle(late);
    EXPECT_EQ(pool.GetPoolSize(), 5);
    // A dropped object isn't told to recycle.
    EXPECT_EQ(late->recycled, 0);
    // Four of the five leave, so one remains: late makes it two, and the next one returned is
    // dropped.
    for (int i = 0; i < 4; ++i) pool.Get();
    pool.Recycle(late);
    pool.Recycle(Make<Lantern>());
    EXPECT_EQ(pool.GetPoolSize(), 2);
    EXPECT_EQ(pool.Get(), late);
}

TEST(LimitSafeRecyleObjectPool, RefusesWhatIsPooledOrWasDropped)
{
    const CapturedLog log;
    const auto refused = [] {
        return CapturedLog::Count(LogType::Warning, "Try to recyle an object where the object was already pooled");
    };
    Game::LimitSafeRecyleObjectPool<Ticket> pool(0, 1);
    const auto kept = pool.Get(), dropped = pool.Get();
    pool.Recycle(kept);
    EXPECT_EQ(refused(), 0);
    pool.Recycle(kept);
    EXPECT_EQ(refused(), 1);
    // The pool is full, so this one is dropped without a warning, yet it counts as returned from
    // now on.
    pool.Recycle(dropped);
    EXPECT_EQ(refused(), 1);
    EXPECT_EQ(pool.GetPoolSize(), 1);
    EXPECT_EQ(pool.Get(), kept);
    // Refused although the pool is empty by now, since it was given back once and not handed out
    // since.
    pool.Recycle(dropped);
    EXPECT_EQ(refused(), 2);
    // Get made kept returnable again, so this return passes.
    pool.Recycle(kept);
    EXPECT_EQ(pool.GetPoolSize(), 1);
}

TEST(ObjectPools, SoundsAndLabelsHearOfTheirUse)
{
    Audio::AudioDataRecycleObjectPool<Sound> sounds;
    const auto sound = sounds.Get();
    EXPECT_EQ(sound->reused, 0);
    sounds.Recycle(sound);
    EXPECT_EQ(sounds.Get()->reused, 1);

    TopLogos::TopLogoRecycleObjectPool<Label> labels;
    labels.Recycle(Make<Label>());
    labels.Recycle(Make<Label>());
    labels.Clear();
    // Each label hears Recycle when it is returned and Unload when the pool is cleared.
    EXPECT_EQ(Label::calls, "rruu");
    EXPECT_EQ(labels.GetPoolSize(), 0);
}

TEST(GenericRecyleObjectPool, KeepsObjectsByKeyInOrder)
{
    const CapturedLog log;
    Game::GenericRecyleObjectPool pool;
    const auto a = pool.Get<Lantern>(), b = pool.Get<Lantern>();
    // GetUnique answers with a both while it is out and while it waits, and doesn't take it: the
    // later Get still finds it.
    EXPECT_EQ(pool.GetUnique<Lantern>(), a);
    pool.Return(a);
    pool.Return(b);
    pool.Return("Test.Lantern", a);  // waits there already
    EXPECT_EQ(a->recycled, 1);
    EXPECT_EQ(pool.GetUnique<Lantern>(), a);
    EXPECT_EQ(pool.Get<Lantern>(), a);
    EXPECT_EQ(pool.Get<TallLantern>("Test.Lantern"), nullptr);  // another class
    EXPECT_NE(pool.Get<Lantern>("other"), b);

    pool.Return("other", nullptr);
    EXPECT_EQ(CapturedLog::Count(LogType::Warning, "ObjectPool.Return Try to return null object of other"), 1);
}

TEST(TypeRecycleObjectPools, FilesObjectsUnderTheirOwnClass)
{
    Game::TypeRecycleObjectPools pools;
    const Held<Lantern> tall = Make<TallLantern>();
    // The handle says Lantern, but the object's own class decides the place, so Get<Lantern> can't
    // find it.
    pools.Recyle(tall);
    pools.Recyle(nullptr);
    EXPECT_EQ(tall->recycled, 1);
    EXPECT_NE(pools.Get<Lantern>(), tall);
    EXPECT_EQ(pools.Get<TallLantern>(), tall);
    EXPECT_NE(pools.Get<TallLantern>(), tall);
}

}
