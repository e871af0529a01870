/*
 * Searches for a flyable way run on small scenes built here, and the points they leave are
 * checked. A search works in slices: Advance is called until it returns true, and way then holds
 * the points from start to goal, or nothing if there is none. The last test asks VoxelWorld for
 * two ways at once.
 */
#include "host/logic/space_search.h"

#include "host/logic/voxel_world.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

/// A high wall across a field of 64 units, with one gap in it.
std::shared_ptr<VoxelScene> Walled(bool hasGap = true)
{
    std::vector<VoxelShape> shapes{{3200, 3200, 6400, 6400, 0, 0, {1000}, 1, 1}, {3200, 3200, 200, 6400, 0, 0, {65000}, 1, 1}};
    if (hasGap) {
        shapes.pop_back();
        // The two pieces cover z 0 to 2000 and 2400 to 6400, which leaves a gap 400 wide.
        shapes.push_back({3200, 1000, 200, 2000, 0, 0, {65000}, 1, 1});
        shapes.push_back({3200, 4400, 200, 4000, 0, 0, {65000}, 1, 1});
    }
    return std::make_shared<VoxelScene>(Vector3{}, 128, 128, std::move(shapes));
}

}

TEST(SpaceSearch, FindsTheWayThroughAGap)
{
    const auto scene = Walled();
    SpaceSearch search(scene, {1000, 1300, 1000}, {5000, 1700, 1100}, true, 20000);
    int rounds = 0;
    while (!search.Advance(100)) ++rounds;
    EXPECT_GT(rounds, 0);
    // The straight line meets the wall near z 1050, away from the gap, so a way needs at least one
    // bend between its ends.
    ASSERT_GE(search.way.size(), 3u);
    EXPECT_LE(search.way.size(), 6u);
    EXPECT_EQ(search.way.front().x, 1000);
    EXPECT_EQ(search.way.back().y, 1700);
    for (size_t i = 1; i < search.way.size(); ++i) EXPECT_TRUE(scene->Fly(search.way[i - 1], search.way[i]).free);
}

TEST(SpaceSearch, GivesUpWhereThereIsNoWay)
{
    SpaceSearch walled(Walled(false), {1000, 1300, 1000}, {5000, 1700, 1100}, true, 3000);
    EXPECT_TRUE(walled.Advance(5000));
    EXPECT_TRUE(walled.way.empty());
    EXPECT_LE(walled.searched.size(), 3000u);
    SpaceSearch buried(Walled(), {1000, 1300, 1000}, {1200, 900, 1100}, true, 3000);
    EXPECT_TRUE(buried.Advance(1));
    EXPECT_TRUE(buried.way.empty());
    SpaceSearch outside(Walled(), {6300, 1300, 1000}, {6440, 1300, 1000}, true, 3000);
    EXPECT_TRUE(outside.Advance(100));
    EXPECT_TRUE(outside.way.empty()) << "nobody gets beyond the scene's edge";
    SpaceSearch near(Walled(), {1000, 1000, 1000}, {1040, 1000, 1000}, true, 3000);
    EXPECT_TRUE(near.Advance(5));
    EXPECT_EQ(near.way.size(), 2u);
}

TEST(SpaceSearch, LeadsToEveryPlaceOnASlope)
{
    const auto slope = std::make_shared<VoxelScene>(Vector3{}, 128, 128,
                                                    std::vector<VoxelShape>{{3200, 3200, 6400, 6400, 90, 0, {1000, 2600}, 1, 1}});
    // The ground rises 1600 over 6400, so x / 4 puts each goal on the surface: 1750 at x 3000. All
    // goals lie within one column.
    for (int x = 3000; x < 3050; x += 7) {
        SpaceSearch search(slope, {1000, 3000, 1000}, {x, 1000 + x / 4, 3000}, true, 20000);
        EXPECT_TRUE(search.Advance(20000));
        EXPECT_FALSE(search.way.empty()) << x;
    }
}

TEST(VoxelWorld, KeepsTheWaysOfTwoSearchesApart)
{
    VoxelWorld world;
    bool success = true;
    EXPECT_FALSE(world.StartSearch({}, {}, true));
    EXPECT_TRUE(world.HasSearchEnded(success));
    EXPECT_FALSE(success);

    world.Enter("field");
    ASSERT_TRUE(world.StartSearch({1000, 5100, 1000}, {6000, 5100, 1000}, true));
    EXPECT_FALSE(world.HasSearchEnded(success));
    for (int i = 0; i < 100; ++i) world.Search();
    // This way overwrites world.way while the other search is pending; HasSearchEnded must then
    // put back the one that leads to x 6000.
    EXPECT_TRUE(world.FindWay({500, 5100, 500}, {900, 5200, 500}, true));
    EXPECT_EQ(world.way.back().x, 900);
    EXPECT_TRUE(world.HasSearchEnded(success));
    EXPECT_TRUE(success);
    EXPECT_EQ(world.way.back().x, 6000);
}
