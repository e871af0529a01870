/*
 * Checks a map that is walked in the order its keys were added, and that may be changed by the
 * very loop that walks it.
 */
#include "core/containers/ordered_map.h"

#include <gtest/gtest.h>

using namespace host;

using Numbers = std::vector<int>;

template <class Map>
static Numbers Keys(const Map& map)
{
    Numbers keys;
    for (const auto& [key, value] : map) keys.push_back(key);
    return keys;
}

TEST(OrderedMap, KeepsTheOrderOfAddingThroughRemovals)
{
    OrderedMap<int, std::string> map{{9, "nine"}, {2, "two"}, {7, "seven"}, {4, "four"}, {5, "five"}};
    // A new value for a known key keeps the key's place, while a key that was removed and added
    // again goes to the end: 2, 5, 9.
    map.Set(2, "second");
    EXPECT_THROW(map.Add(7, "again"), std::invalid_argument);
    EXPECT_FALSE(map.TryAdd(7, "again"));
    for (int key : {9, 7, 4}) EXPECT_TRUE(map.Remove(key));
    EXPECT_FALSE(map.Remove(9));
    map[9] = "back";

    const auto copy = map;
    EXPECT_EQ(Keys(copy), (Numbers{2, 5, 9}));
    EXPECT_EQ(map.Get(2) + map.Get(5) + map.Get(9) + map.Get(7, "-"), "secondfiveback-");
}

TEST(OrderedMap, MayChangeWhileItIsWalked)
{
    OrderedMap<int, std::shared_ptr<int>> map;
    for (int key : {1, 2, 3}) map.Add(key, std::make_shared<int>(key));
    const std::weak_ptr<int> first = map.Get(1);

    Numbers seen;
    for (auto& [key, value] : map) {
        if (key == 1) {
            map.Remove(1);
            map.Remove(2);
            EXPECT_EQ(Keys(map), Numbers{3});
            // The 490 additions force the storage to grow during the walk, and the reference to
            // value must outlast that.
            for (int added = 10; added < 500; ++added) map.Add(added, std::make_shared<int>(added));
        }
        if (key == 10) map.Clear();
        // The entry may be gone already, removed at 1 or cleared at 10, but its value must stay
        // readable until the walk moves on.
        seen.push_back(*value);
    }
    EXPECT_EQ(seen, (Numbers{1, 3, 10}));
    EXPECT_TRUE(map.IsEmpty());
    // Removed entries are kept no longer than the walk needs them.
    EXPECT_TRUE(first.expired());
}
