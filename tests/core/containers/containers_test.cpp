/*
 * Pins down the exact behaviour of the list, cache, linked list, reference count and raw buffer
 * types, including buffer sizes and what happens on empty or out of range input. Each test builds
 * its own container and walks it through a sequence in which later numbers depend on the earlier
 * calls, so a step added in the middle shifts the expectations after it. The cache tests start
 * from a shared fixture that logs what the cache drops.
 */
#include "core/containers/better_list.h"
#include "core/containers/lru_cache.h"
#include "core/containers/native_list.h"
#include "core/containers/reference_count.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Draxen;

namespace
{

using Texts = std::vector<std::string>;

// Copies just the first size entries, since the buffer may be longer. Reading the fields directly
// leaves the list as it is and doesn't lean on ToArray or the iterator, which are tested
// themselves.
template <class T>
std::vector<T> Elements(const BetterList<T>& list)
{
    return {list.buffer.begin(), list.buffer.begin() + list.size};
}

BetterList<std::string> ListOf(const Texts& items)
{
    BetterList<std::string> list;
    for (const std::string& item : items) list.Add(item);
    return list;
}

TEST(BetterList, GrowsAndShrinksItsBufferAsCallersExpect)
{
    BetterList<int> list;
    // An empty list answers with a default value or false, and removing by index must pass without
    // an exception.
    EXPECT_EQ(list.Pop(), 0);
    EXPECT_FALSE(list.Remove(0));
    list.RemoveAt(0);

    list.PreAllocate(-5);
    list.PreAllocate(10);
    for (int i = 0; i < 10; ++i) list.Add(i);
    EXPECT_EQ(list.buffer.size(), 10u);
    // The eleventh element outgrows the exact room of 10. Doubling would give 20, but growth goes
    // to at least 32; the 33rd element then doubles that to 64.
    list.Add(10);
    EXPECT_EQ(list.buffer.size(), 32u);
    for (int i = 11; i < 33; ++i) list.Add(i);
    EXPECT_EQ(list.buffer.size(), 64u);

    const int* storage = list.buffer.data();
    // 60 fits into the 64 places, so the storage stays, whereas 100 needs a new one. Either way
    // writing starts over at index 0, which is why the 7 added below is the sole element.
    list.CleanPreWrite(60);
    EXPECT_EQ(list.buffer.data(), storage);
    EXPECT_EQ(list[1], 1);  // the old elements are still there
    list.CleanPreWrite(100);
    EXPECT_EQ(list[1], 0);  // a new buffer begins empty
    list.Add(7);
    EXPECT_EQ(list.ToArray(), std::vector{7});
    list.Release();
    EXPECT_TRUE(list.ToArray().empty());
}

TEST(BetterList, RemovesAndInsertsInOrder)
{
    BetterList<std::string> list = ListOf({"a", "b", "c", "d", "e"});
    EXPECT_TRUE(list.Remove("b"));
    EXPECT_EQ(Elements(list), (Texts{"a", "c", "d", "e"}));
    EXPECT_EQ(list[4], "");  // spare places hold nothing
    list.Insert(1, "x");
    // An index past the end appends instead of leaving a gap.
    list.Insert(70, "y");
    EXPECT_EQ(Elements(list), (Texts{"a", "x", "c", "d", "e", "y"}));
    list.RemoveAt(1, 2);
    EXPECT_EQ(Elements(list), (Texts{"a", "d", "e", "y"}));
    // The count is cut to what is left. Index plus count would overflow an int here, so the limit
    // can't be found by simply adding them.
    list.RemoveAt(2, INT32_MAX);
    EXPECT_EQ(Elements(list), (Texts{"a", "d"}));
    list.Reverse();
    EXPECT_EQ(list.Pop(), "a");
    EXPECT_TRUE(list.Contains("d"));
    EXPECT_FALSE(list.Contains("a"));
}

TEST(BetterList, ClosesTheGapsOfBlankedElements)
{
    // Never given values, because only their addresses are used.
    int a, b, c;
    BetterList<int*> list;
    for (int* item : {&a, &b, &c}) list.Add(item);
    EXPECT_TRUE(list.SetItemNull(&b));
    EXPECT_EQ(list.size, 3);
    list.ClearNullItem();
    EXPECT_EQ(Elements(list), (std::vector{&a, &c}));
    EXPECT_EQ(list[2], nullptr);
}

TEST(BetterList, SortsStablyAndTellsWhetherAnythingMoved)
{
    const auto byLength = [](const std::string& a, const std::string& b) {
        // The sizes are cast before subtracting, as unsigned 1 - 3 would wrap round instead of
        // turning negative.
        return static_cast<int>(a.size()) - static_cast<int>(b.size());
    };
    BetterList<std::string> list = ListOf({"ccc", "a", "bb", "b", "aa", ""});
    EXPECT_TRUE(list.Sort(byLength));
    EXPECT_EQ(Elements(list), (Texts{"", "a", "b", "bb", "aa", "ccc"}));
    EXPECT_FALSE(list.Sort(byLength));
    // The extra argument is handed on to the comparison. A sign of -1 reverses the lengths, yet
    // equal ones keep their order: "bb" stays before "aa".
    EXPECT_TRUE(list.Sort([&](const auto& a, const auto& b, int sign) { return byLength(a, b) * sign; }, -1));
    EXPECT_EQ(Elements(list), (Texts{"ccc", "bb", "aa", "a", "b", ""}));
}

TEST(BetterList, MayChangeWhileItIsWalked)
{
    BetterList<std::string> list = ListOf({"a", "b", "c"});
    Texts seen;
    for (const std::string& element : list) {
        // A copy, because Remove shifts the elements and the reference would then show another
        // one. The walk goes by position: once "a" is gone, "b" moves to index 0 and is skipped,
        // while the "d" added at the last step is still reached.
        const std::string item = element;
        seen.push_back(item);
        if (item == "a") list.Remove("a");
        if (item == "c") list.Add("d");
    }
    EXPECT_EQ(seen, (Texts{"a", "c", "d"}));
}

struct CacheTest : testing::Test {
    Game::LRUCache<std::string, int> cache{2};
    Texts removed;

    void SetUp() override
    {
        // Logs key and value joined, so dropping "b" with 2 reads "b2".
        cache.removeAction = [this](const std::string& key, int value) { removed.push_back(key + std::to_string(value)); };
        cache.Set("a", 1);
        cache.Set("b", 2);
    }
};

TEST_F(CacheTest, ForgetsWhatWasUsedLongestAgo)
{
    int value = 0;
    EXPECT_TRUE(cache.TryGet("a", value));
    EXPECT_EQ(value, 1);
    EXPECT_TRUE(cache.ContainsKey("b"));  // doesn't count as use
    cache.Set("c", 3);
    EXPECT_EQ(removed, Texts{"b2"});

    // Replacing also counts as use, which leaves "c" as the oldest entry when "d" needs room.
    cache.Set("a", 10);  // replaced without a call
    cache.Set("d", 4);
    EXPECT_EQ(removed, (Texts{"b2", "c3"}));
    // Taking an entry out this way doesn't call the action either: the log later gains only "d4",
    // from Clear.
    EXPECT_TRUE(cache.TryGetAndRemove("a", value));
    EXPECT_EQ(value, 10);
    EXPECT_FALSE(cache.TryGet("a", value));
    EXPECT_EQ(value, 0);
    cache.Clear();
    EXPECT_EQ(removed, (Texts{"b2", "c3", "d4"}));
    EXPECT_EQ(cache.Count(), 0);
}

TEST_F(CacheTest, CapacityZeroSwitchesItOff)
{
    EXPECT_EQ((Game::LRUCache<int, int>(-5).Capacity()), 100);
    cache.SetCapacity(0);
    EXPECT_EQ(removed, (Texts{"a1", "b2"}));
    // With no room at all the new entry goes straight to the action and isn't kept.
    cache.Set("c", 3);
    EXPECT_EQ(removed.back(), "c3");
    EXPECT_FALSE(cache.ContainsKey("c"));
    cache.SetCapacity(1);
    cache.Set("c", 3);
    EXPECT_TRUE(cache.ContainsKey("c"));
}

TEST_F(CacheTest, StaysWholeWhenTheActionFails)
{
    cache.removeAction = [](const std::string&, int) { throw std::runtime_error("busy"); };
    // The new entry is already stored when the action throws and the old one stays too, so the
    // count is 3 with a capacity of 2. The next Set makes up for it, dropping "a" and "b" to get
    // from 4 to 2.
    EXPECT_THROW(cache.Set("c", 3), std::runtime_error);
    EXPECT_THROW(cache.Clear(), std::runtime_error);
    EXPECT_EQ(cache.Count(), 3);
    cache.removeAction = nullptr;
    cache.Set("d", 4);
    EXPECT_EQ(cache.Count(), 2);
    EXPECT_TRUE(cache.ContainsKey("c"));
}

TEST(QZLinkedList, ReusesRemovedNodes)
{
    Game::QZLinkedList<std::string> list(2);
    for (const char* item : {"b", "c"}) list.AddLast(item);
    // The address of the first element identifies its node; "d" must later turn up at the same
    // place.
    const std::string* place = &*list.begin();
    EXPECT_TRUE(list.TryRemove("b"));
    EXPECT_FALSE(list.TryRemove("b"));
    list.AddLast("d");
    EXPECT_EQ(&*std::prev(list.end()), place);
    list.AddFirst("a");
    EXPECT_EQ(Texts(list.begin(), list.end()), (Texts{"a", "c", "d"}));
    EXPECT_EQ(list.Capacity(), 3);
    // Shrinking drops elements from the end, so the first one survives.
    list.SetCapacity(1);
    EXPECT_EQ(Texts(list.begin(), list.end()), Texts{"a"});
    list.Clear();
    EXPECT_THROW(list.RemoveFirst(), std::logic_error);
}

TEST(ReferenceCount, CountsUsers)
{
    DZ::Utils::ReferenceCount<std::string> texture("wood");
    texture.IncRef();
    DZ::Utils::ReferenceCount<int> other(5);
    // Takes over the count alone; the object held stays 5.
    other.Copy(texture);
    EXPECT_EQ(other.GetRefCount(), 2);
    EXPECT_EQ(other.refObj(), 5);
    texture.DecRef();
    EXPECT_TRUE(texture.HasRef());
    // From 1 this goes to 0 and then stops there, unlike DecRef, which goes on to -1.
    texture.SaveDecRef();
    texture.SaveDecRef();
    EXPECT_EQ(texture.GetRefCount(), 0);
    texture.DecRef();
    EXPECT_EQ(texture.GetRefCount(), -1);
    EXPECT_FALSE(texture.HasRef());
}

TEST(RawNativeList, GrowsByDoublingAndKeepsItsBuffer)
{
    const int before = NativeMemory::living(Lifetime::Persistent);
    {
        RawNativeList<int> list(Lifetime::Persistent);
        for (int i = 0; i < 17; ++i) list.Add(i);
        EXPECT_EQ(list.data.length(), 32);
        EXPECT_EQ(list[16], 16);
        list.Reserve(100);
        // A smaller request doesn't shrink the buffer.
        list.Reserve(50);
        EXPECT_EQ(list.data.length(), 100);
        // The first flag frees the buffer, the second zeroes it; index 16 can still be read here
        // because the buffer was kept.
        list.Clear(false, true);
        EXPECT_EQ(list[16], 0);
        list.Clear(true, false);
        EXPECT_EQ(NativeMemory::living(Lifetime::Persistent), before);
        list.Dispose();
        list.Add(5);
        EXPECT_EQ(list.data.length(), 16);
    }
    EXPECT_EQ(NativeMemory::living(Lifetime::Persistent), before);
}

TEST(RawNativeList, ThreadsAppendTogether)
{
    RawNativeList<int> list(Lifetime::Job);
    // Room for all 4 * 250 elements is made before the threads start, so no append has to swap the
    // buffer under another thread. The exact length also lets the sort below run over the whole
    // buffer without spare places mixing in.
    list.Reserve(1000);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        threads.emplace_back([&list, t] {
            // Each thread writes its own range, thread 1 for instance 250 to 499, so after sorting
            // a lost or doubled value shows as a mismatch with its index.
            for (int i = 0; i < 250; ++i) list.AddThreadSafe(t * 250 + i);
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(list.size, 1000);
    std::sort(list.data.begin(), list.data.end());
    for (int i = 0; i < 1000; ++i) ASSERT_EQ(list[i], i);
}

TEST(RawManagedList, ChecksIndexesAgainstItsRoom)
{
    RawManagedList<int> list;
    list.Reserve(0);
    list.Add(1);
    EXPECT_EQ(list.data.size(), 16u);
    // Indexes are checked against the 16 places of the buffer, not against the one element added.
    EXPECT_EQ(list[15], 0);
    EXPECT_THROW(list[16], std::out_of_range);
    // Unlike the native list, this one takes a smaller size and drops its contents: the 1 is gone,
    // and six additions double the room from 5 to 10.
    list.Reserve(5);
    EXPECT_EQ(list[0], 0);
    for (int i = 0; i < 6; ++i) list.Add(i);
    EXPECT_EQ(list.data.size(), 10u);
    list.Clear(true, false);
    EXPECT_TRUE(list.data.empty());
}

}
