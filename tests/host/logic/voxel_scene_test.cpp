/*
 * Small scenes are laid out of boxes and slopes, and the columns that come of them are checked, as
 * are walks, flights, dives and rays through them. A scene cuts its shapes into columns 50 units
 * wide, each a list of spans from the bottom up, so a body blocks whole columns even where it is
 * thinner. Shapes are laid in the order given, which decides who gets a layer that several claim.
 * Traces tell whether the way was free and the last place reached, and the expected numbers follow
 * from the column borders.
 */
#include "host/logic/voxel_scene.h"

#include <gtest/gtest.h>
#include <ctime>

using namespace host;

namespace
{

constexpr int Ground = 1, Water = 3, AirWall = 6;

// The one height makes the top flat. Places are centres, so Box(500, ...) with a width of 100
// reaches from x 450 to 550.
VoxelShape Box(float x, float z, float width, float depth, float bottom, float top, int word = Ground)
{
    return {x, z, width, depth, 0, bottom, {top}, 1, word};
}

/// 40 x 40 columns of ground up to 1000, with what a test adds.
VoxelScene Field(std::vector<VoxelShape> more = {})
{
    // The ground has to come first: a solid shape laid later takes the layers it shares with
    // earlier ones, so at the end it would bury what the test adds.
    more.insert(more.begin(), Box(1000, 1000, 2000, 2000, 0, 1000));
    return VoxelScene({0, 0, 0}, 40, 40, std::move(more));
}

std::string Text(VoxelPoint p)
{
    return std::to_string(p.x) + "," + std::to_string(p.y) + "," + std::to_string(p.z);
}

}

TEST(VoxelScene, FillsColumnsWithoutOverlaps)
{
    // A bridge over a pond, its pillar in the water.
    const VoxelScene scene = Field({Box(1000, 1000, 500, 500, 0, 700), Box(1000, 1000, 100, 100, 300, 1100, 8),
                                    Box(1000, 1000, 500, 500, 700, 1000, 0), Box(1000, 1000, 500, 500, 0, 900, Water)});
    // Writes a column as "bottom-top:word" for each span, from the lowest up, so that a gap, an
    // overlap or a wrong order shows in one comparison.
    const auto word = [&](int x, int z) {
        std::string text;
        for (const ColumnSpan& span : scene.Column(x, z)) {
            text +=
                std::to_string(span.minLayer) + "-" + std::to_string(span.maxLayer) + ":" + std::to_string(span.customData) + " ";
        }
        return text;
    };
    EXPECT_EQ(word(0, 0), "0-1000:1 ");
    // The pillar takes 300 to 1100 from the ground, and the box of word 0 then takes 700 to 1000
    // from the pillar. The water comes last and gets nothing, as it fills just the room that solid
    // shapes and word 0 leave.
    EXPECT_EQ(word(20, 20), "0-300:1 300-700:8 700-1000:0 1000-1100:8 ");
    EXPECT_TRUE(scene.Column(40, 0).empty());
    EXPECT_TRUE(scene.Column(0, -1).empty());
}

TEST(VoxelScene, WalkersClimbStepsAndStopAtWalls)
{
    // By x, there is a step at 450 to 550, a wall at 950 to 1050, a beam at 1450 to 1550 that ends
    // at z 1000, and an air wall at 1650 to 1750. The beam leaves 100 units above the ground,
    // which is too low for a walker.
    const VoxelScene scene = Field({Box(500, 1000, 100, 2000, 0, 1050), Box(1000, 1000, 100, 2000, 0, 1101),
                                    Box(1500, 500, 100, 1000, 1100, 1300), Box(1700, 1000, 100, 2000, 1000, 3000, AirWall)});
    struct {
        VoxelPoint from;
        int toX, toZ;
        bool free;
        // Where a walker is stopped, this is the last unit before the blocked column. From x 500
        // to 1200 the wall's column begins at 950, so he ends at 949, and z has gone 449 / 700 of
        // its 50 units: 132.
        const char* last;
    } const cases[] = {
        {{100, 1000, 100}, 500, 100, true, "500,1050,100"},      // a step of 50 up
        {{500, 1050, 100}, 700, 100, true, "700,1000,100"},      // and down
        {{500, 1050, 100}, 1200, 150, false, "949,1000,132"},    // 101 up
        {{1200, 1000, 100}, 500, 100, false, "1050,1000,100"},   // the same wall from behind
        {{1200, 1000, 100}, 1600, 100, false, "1449,1000,100"},  // a beam at the height of the head
        {{1200, 1000, 1500}, 1600, 1500, true, "1600,1000,1500"},
        {{1600, 1000, 1500}, 1800, 1500, false, "1649,1000,1500"},  // an air wall
        {{900, 1500, 100}, 1200, 100, true, "1200,1500,100"},       // in the air above the wall
        {{100, 1000, 100}, -100, 100, false, "0,1000,100"},         // the border of the scene
        {{900, 990, 100}, 920, 100, true, "920,1000,100"},          // feet sunk into the ground
    };
    for (const auto& c : cases) {
        const VoxelTrace trace = scene.Walk(c.from, c.toX, c.toZ);
        EXPECT_EQ(trace.free, c.free) << Text(c.from);
        EXPECT_EQ(Text(trace.last), c.last) << Text(c.from);
    }
    // Pushing on against the wall stays there.
    EXPECT_EQ(Text(scene.Walk({949, 1000, 132}, 1200, 132).last), "949,1000,132");

    // It reaches from 990 to 1010 and so fills the columns on both sides of 1000. Walkers stop at
    // 949 and 1050, well before the wall itself.
    const VoxelScene parted = Field({Box(1000, 1000, 20, 2000, 0, 1300)});  // a thin wall between two columns
    EXPECT_EQ(Text(parted.Walk({900, 1000, 100}, 1100, 100).last), "949,1000,100") << "nobody reaches through it";
    EXPECT_EQ(Text(parted.Walk({1100, 1000, 100}, 900, 100).last), "1050,1000,100");
}

TEST(VoxelScene, TurnedPostsStandInTheWay)
{
    for (const float degrees : {0.0f, 30.0f, 45.0f, 60.0f}) {
        VoxelShape post = Box(1000, 1000, 40, 40, 1000, 1200);
        post.degrees = degrees;
        const VoxelScene scene = Field({post});
        int filled = 0;
        // The post stands on the corner where four columns meet. A column it fills has a second
        // span on top of the ground, and at least two of the four must have one at each angle.
        for (const int x : {19, 20}) filled += (scene.Column(x, 19).size() > 1) + (scene.Column(x, 20).size() > 1);
        EXPECT_GE(filled, 2) << degrees;
    }
    // The posts end at 950 and begin again at 1050, right on column borders, so the two columns
    // between them must stay empty.
    const VoxelScene gate = Field({Box(940, 1000, 20, 20, 1000, 1200), Box(1060, 1000, 20, 20, 1000, 1200)});
    EXPECT_EQ(gate.Column(20, 20).size(), 1u) << "a metre between them is enough to pass";
}

TEST(VoxelScene, RaysHitTheFirstBodyOfTheirLayers)
{
    // The air wall stands nearer to the start, at 650 to 750, but a ray that asks for ground
    // passes it and hits the body at 950. The word 0x81 counts as ground too and comes back whole
    // in the span.
    const VoxelScene scene = Field({Box(1000, 1000, 100, 100, 1000, 1500, 0x81), Box(700, 1000, 100, 100, 1000, 1500, AirWall)});
    const int layers = VoxelLayers::Ground;
    const auto ray = [&](VoxelPoint from, VoxelPoint to) { return scene.Raycast(from, to, layers); };

    VoxelTrace trace = ray({100, 1200, 1000}, {1900, 1200, 1000});
    EXPECT_FALSE(trace.free);
    EXPECT_EQ(Text(trace.point), "950,1200,1000");
    EXPECT_EQ(Text(trace.normal), "-1,0,0");
    EXPECT_EQ(trace.span.customData, 0x81);
    EXPECT_EQ(Text(ray({1900, 1200, 1000}, {100, 1200, 1000}).point), "1050,1200,1000");

    // The ray falls 2000 while x grows by 100, so it meets the ground at 1000 halfway, at x 150. A
    // normal gives a direction and not a unit length: 100 here, 1 on the side of a box.
    trace = ray({100, 2000, 100}, {200, 0, 100});
    EXPECT_EQ(Text(trace.point), "150,1000,100");
    EXPECT_EQ(Text(trace.normal), "0,100,0");

    EXPECT_TRUE(ray({100, 1000, 100}, {900, 1000, 100}).free);  // along the ground
    EXPECT_TRUE(ray({100, 1200, 100}, {1900, 1200, 100}).free);
    // The largest int as a goal shows whether the differences along a ray overflow.
    EXPECT_TRUE(ray({100, 1200, 100}, {2147483647, 1200, 100}).free);
    EXPECT_FALSE(ray({100, 500, 100}, {200, 500, 100}).free);  // from inside
    EXPECT_EQ(Text(scene.Raycast({100, 1200, 1000}, {1900, 1200, 1000}, VoxelLayers::AirWall).point), "650,1200,1000");
}

TEST(VoxelScene, SlopesLean)
{
    VoxelShape ramp{1000, 1000, 1000, 1000, 90, 1000, {1000, 1500}, 1, Ground};
    const VoxelScene scene = Field({ramp});
    const VoxelTrace hit = scene.Raycast({1000, 2000, 1000}, {1000, 0, 1000}, VoxelLayers::Ground);
    // The surface is at 1250 here, but it climbs 25 within one column, hence the tolerance.
    EXPECT_NEAR(hit.point.y, 1250, 25);
    EXPECT_EQ(std::abs(hit.normal.x), 50);  // 50 in 100: it rises along x once turned
    EXPECT_EQ(hit.normal.z, 0);
    EXPECT_TRUE(scene.Walk({300, 1000, 1000}, 1450, 1000).free);
    // From this side the ramp ends in a sheer face 500 high at x 1500. From the other it rises 25
    // a column, which a walker can climb.
    EXPECT_FALSE(scene.Walk({1700, 1000, 1000}, 1450, 1000).free);
    // The starts are spread over one column, as its steps could catch a flyer at some places and
    // not at others. At x 700 the surface is 1100, and 200 further on it is 1200, so rising by 100
    // keeps to it and flying level runs into it.
    for (int x = 700; x <= 750; x += 5) {
        const int surface = 1000 + (x - 500) / 2;
        EXPECT_TRUE(scene.Fly({x, surface, 1000}, {x + 200, surface + 100, 1000}).free) << "up along the slope from " << x;
        EXPECT_FALSE(scene.Fly({x, surface, 1000}, {x + 200, surface, 1000}).free) << "and not into it";
    }
    const VoxelScene gentle = Field({{1000, 1000, 1000, 1000, 90, 1000, {1000, 1040}, 1, Ground}});
    int held = 0;
    // This slope rises 1 in 25, so whole numbers round the path down to as much as a unit below
    // the true surface. Each start that is blocked adds one to held.
    for (int x = 600; x < 1100; ++x)
        held += !gentle.Fly({x, 1000 + (x - 500) / 25, 1000}, {x + 100, 1000 + (x - 400) / 25, 1000}).free;
    EXPECT_EQ(held, 0) << "also where it rises by 2 degrees";
    // The surface is 1028 at the start and rises to 1033, while the goal lies below it at 1000.
    EXPECT_GE(gentle.Fly({1200, 1028, 1000}, {1330, 1000, 1000}).last.y, 1028) << "he comes down onto it, not into it";
}

TEST(VoxelScene, FlyersAndDiversKeepToTheirRoom)
{
    // A lake with its surface at 900 over a bed at 400, and a beam in it.
    const VoxelScene lake({0, 0, 0}, 40, 40,
                          {Box(1000, 1000, 2000, 2000, 0, 400), Box(300, 1000, 600, 2000, 0, 1000),
                           Box(1000, 1000, 2000, 2000, 0, 900, Water), Box(1500, 1000, 100, 2000, 600, 1200)});
    // Water stops a flyer from above, at its surface, but lets him out from below.
    EXPECT_FALSE(lake.Fly({800, 1500, 800}, {800, 500, 800}).free);
    EXPECT_EQ(lake.Fly({800, 1500, 800}, {800, 500, 800}).last.y, 900);
    EXPECT_TRUE(lake.Fly({800, 700, 800}, {800, 1500, 800}).free);  // out of the water
    EXPECT_TRUE(lake.Fly({800, 395, 800}, {800, 1500, 800}).free) << "also with feet a little below its bed";
    EXPECT_FALSE(lake.Fly({800, 1100, 800}, {1900, 1100, 800}).free);
    const VoxelScene parted = Field({Box(1000, 1000, 20, 2000, 0, 1300)});  // its columns reach from 950 to 1050
    // The wall begins at 990, yet its column is filled from 950, so x 960 already counts as
    // inside.
    EXPECT_TRUE(parted.Fly({960, 1000, 100}, {700, 1000, 100}).free) << "whoever is put close to a wall flies away";
    EXPECT_TRUE(parted.Fly({960, 1000, 100}, {960, 1500, 100}).free) << "or up";
    EXPECT_FALSE(parted.Fly({960, 1000, 100}, {1200, 1000, 100}).free) << "but not through it";
    // With the ground laid after the wall, the ground takes the layers up to 1000 and the wall is
    // left above them. Feet at 995 are then in the ground, beneath the wall.
    const VoxelScene sloping({0, 0, 0}, 40, 40, {Box(1000, 1000, 20, 2000, 0, 1300), Box(1000, 1000, 2000, 2000, 0, 1000)});
    EXPECT_TRUE(sloping.Fly({960, 995, 100}, {960, 1500, 100}).free) << "also with feet a little below the wall";

    EXPECT_TRUE(lake.Dive({800, 900, 800}, {1200, 450, 800}).free);
    EXPECT_TRUE(lake.Dive({1400, 500, 800}, {1700, 500, 800}).free);  // below the beam
    EXPECT_EQ(lake.Dive({800, 395, 800}, {800, 1100, 800}).last.y, 900) << "also with feet a little below its bed";
    // He rises 400 over 100 units of x and meets the surface at 900 halfway, at x 850. The span
    // tells what held him: water if it was the surface, ground if it was the shore.
    const VoxelTrace up = lake.Dive({800, 700, 800}, {900, 1100, 800});
    EXPECT_FALSE(up.free);
    EXPECT_EQ(up.span.layer(), Water);
    EXPECT_EQ(Text(up.last), "850,900,800");
    EXPECT_EQ(lake.Dive({800, 700, 800}, {300, 700, 800}).span.layer(), Ground);  // the shore

    // The surface at 900 is 600 below the first place and 1100 below the second, which is beyond
    // the reach of 1000.
    EXPECT_EQ(lake.WaterNear({800, 1500, 800}, 1000)->minLayer, 400);
    EXPECT_EQ(lake.WaterNear({800, 2000, 800}, 1000), nullptr);
    EXPECT_EQ(lake.Ceiling({1500, 500, 800}), 600);
}

TEST(VoxelScene, BoxesAndTerrainComeAndGo)
{
    VoxelScene scene = Field({Box(700, 1000, 100, 100, 850, 900, Water), Box(300, 1500, 400, 400, 1300, 1320)});
    scene.SetBox(7, {1000, 1000, 400, 100, 45, 1000, {1500}, 1, Ground});
    // The box covers one of the two places with its top at 1500, and the other shows the ground at
    // 1000. The sum is the same whichever way it turns.
    EXPECT_EQ(scene.Below({1100, 2000, 900})->maxLayer + scene.Below({1100, 2000, 1100})->maxLayer, 2500);  // turned
    scene.SetTerrain(1, {1000, 1000, 1000, 1000, 0, 0, {600, 600, 800, 800}, 2, Ground});
    // The heights go from 600 to 800 along z, which makes 700 in the middle. Terrain replaces the
    // ground in its area, also where it is lower.
    EXPECT_NEAR(scene.Below({1300, 2000, 1000})->maxLayer, 700, 10);  // lower than the ground was
    EXPECT_EQ(scene.Below({100, 2000, 1000})->maxLayer, 1000);
    const auto pond = scene.Column(14, 20);
    ASSERT_EQ(pond.size(), 2u);
    EXPECT_EQ(pond[1].minLayer, pond[0].maxLayer) << "water fills what was dug below its underside";
    EXPECT_EQ(pond[1].maxLayer, 900);
    scene.SetTerrain(2, {300, 1500, 200, 200, 0, 0, {1020}, 1, Ground});
    EXPECT_EQ(scene.Below({300, 2000, 1500})->maxLayer, 1320) << "a bed below a roof";
    EXPECT_TRUE(scene.RemoveBox(7));
    EXPECT_FALSE(scene.RemoveBox(7));
    // The terrain shows again once the box is gone, not the ground of 1000 that it replaced.
    EXPECT_LT(scene.Below({1100, 2000, 900})->maxLayer, 1000);
}

TEST(VoxelScene, ThousandsOfBoxesComeAndGoInTurn)
{
    constexpr int Count = 2000, Across = 400;
    const auto box = [](int id) {  // each overlaps its neighbours
        // Boxes stand 440 apart and are 600 by 500, so they overlap. Each top differs by id, which
        // shows which box won a column.
        return VoxelShape{float(id % 45 * 440), float(id / 45 * 440), 600, 500, float(id * 7), 1000, {1100.0f + id}, 1, Ground};
    };
    const auto field = [] { return VoxelScene({0, 0, 0}, Across, Across, {Box(10000, 10000, 20000, 20000, 0, 1000)}); };
    VoxelScene scene = field(), expected = field();
    const std::clock_t start = std::clock();
    for (int id = 0; id < Count; ++id) scene.SetBox(id, box(id));
    EXPECT_LT(std::clock() - start, 10 * CLOCKS_PER_SEC);  // a hundredth of that, unless each lays all others anew

    for (int id = 0; id < Count; ++id) {
        if (id % 3 == 0) scene.RemoveBox(id);
        if (id % 3 == 1) scene.SetBox(id, box(id + 1));
        // The same boxes as are left in scene, laid once and in order of id. Removing or replacing
        // a box must leave no trace, nor change which of its neighbours lies on top.
        if (id % 3) expected.SetBox(id, box(id % 3 == 1 ? id + 1 : id));
    }
    int different = 0;
    for (int i = 0; i < Across * Across; ++i) {
        const auto now = scene.Column(i % Across, i / Across), wanted = expected.Column(i % Across, i / Across);
        different += !std::ranges::equal(now, wanted, [](const ColumnSpan& a, const ColumnSpan& b) {
            return a.minLayer == b.minLayer && a.maxLayer == b.maxLayer && a.customData == b.customData;
        });
    }
    EXPECT_EQ(different, 0);
}

TEST(VoxelScene, FindsFreeRoomNearby)
{
    const VoxelScene scene = Field({Box(1000, 1000, 300, 300, 1000, 9000)});
    EXPECT_EQ(Text(*scene.FindRoom({200, 1010, 200}, 0, 100, false)), "200,1010,200");
    EXPECT_EQ(Text(*scene.FindRoom({200, 1010, 200}, 50, 100, false)), "200,1050,200");
    const auto beside = scene.FindRoom({1000, 1010, 1000}, 0, 100, false);
    ASSERT_TRUE(beside);
    // The block ends at 1150 and the next column has its centre at 1175; on the other side it is
    // 825, just as far.
    EXPECT_EQ(std::max(std::abs(beside->x - 1000), std::abs(beside->z - 1000)), 175);
    EXPECT_FALSE(scene.FindRoom({200, 100, 200}, 0, 100, false));  // deep in the ground
}

TEST(VoxelScene, TellsWhatLiesAround)
{
    const VoxelScene scene =
        Field({Box(725, 925, 50, 50, 0, 1001), Box(725, 725, 50, 50, 0, 1002), Box(1225, 775, 50, 50, 0, 1003)});
    // The square ring at a distance of 5 columns has 8 * 5 = 40 places. It starts at (-5, 0),
    // reaches the corner (-5, -5) at 5 and (5, -5) at 15. The place 999 lies in column 19, so x
    // 725 in column 14 is 5 to the left.
    ColumnSpan spans[40];
    scene.Around({999, 1000, 999}, 5, spans);
    EXPECT_EQ(spans[0].maxLayer, 1000);
    EXPECT_EQ(spans[1].maxLayer, 1001);   // (-5, -1)
    EXPECT_EQ(spans[5].maxLayer, 1002);   // (-5, -5)
    EXPECT_EQ(spans[16].maxLayer, 1003);  // (5, -4)
}
