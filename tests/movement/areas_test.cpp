/*
 * Feeds the area manager layers of areas as flat lists and records what it reports about a walker.
 * The callbacks write +id for an entry, -id for an exit and x for the end of a layer into events,
 * so one string comparison checks both the reports and their order. Some tests move the walker and
 * let CommonUpdate cast, others ask GetCastedAreaId about a point.
 */
#include "host/physics/primitive_colliders.h"
#include "movement/areas/area_manager.h"
#include "movement/areas/shapes.h"
#include "script/lua_jit_arr_access.h"
#include "support/entity_test.h"

using namespace host;
using Draxen::Manager::AreaManager;

namespace
{

class AreasTest : public EntityTest
{
protected:
    AreasTest()
    {
        areas->RegisterCallback([this](int, int, int area) { Note("+" + std::to_string(area)); },
                                [this](int, int, int area) { Note("-" + std::to_string(area)); },
                                [this](int, int) { Note("x"); });
    }

    void Note(const std::string& event)
    {
        // afterEvent runs while the manager is still inside its callback, which lets a test call
        // the manager again from there.
        events += event;
        afterEvent();
    }
    void Create(const std::string& slots)
    {
        // share gives a table to fill and the access object handed to the manager. areaSlots is a
        // global of the script, so the table outlives this chunk until the next Create lets go of
        // it.
        const Value array = lua->DoString("local values, access = {" + slots +
                                          "} access, areaSlots = nil areaSlots, access = share(#values) "
                                          "for i, v in ipairs(values) do areaSlots[i] = v end return access");
        areas->CreateAreas(static_cast<LuaCSMemory::LuaJitArrAccess*>(array.As<Held<Draxen::LuaArrAccess>>().Get()));
    }
    /// Layer 1 with two circles of radius 3, at x 20 and 24.
    void CreateCircles(int additive)
    {
        // The list starts with the number of layers; a layer starts with its number of areas, its
        // id and the additive flag, and an area with its kind, id and position.
        Create("1, 2,1," + std::to_string(additive) + ", 1,1, 20,0,20, 0,3, 1,2, 24,0,20, 0,3");
        areas->RegisterListener(1, 7);
    }
    std::string MoveTo(float x)
    {
        walker->SetAgentPos({x, 0, 20});
        areas->CommonUpdate();
        return std::exchange(events, {});
    }

    std::string events;
    Callback<void()> afterEvent;
    ScopedManager<AreaManager> areas{AppFacade::areaManager};
    Held<Entity> walker = Spawn<Entity>(7);
};

}

TEST(Polygon, CountsItsOutlineAndNotItsNotch)
{
    Draxen::Area::Polygon notched({}, {{2, 2}, {4, 2}, {4, 4}, {6, 4}, {6, 0}, {0, 0}, {0, 4}, {2, 4}});
    // The notch is the square from (2, 2) to (4, 4). Points on the outline count, as (3, 2) does,
    // and height is ignored, but (3, 4) in the notch's open top is outside.
    for (const Vector3 inside : {Vector3{1, 0, 2}, {3, 0, 2}, {5, 9, 2}, {6, 0, 4}, {3, 0, 1}})
        EXPECT_TRUE(notched.OverlapPoint(inside)) << inside.x << " " << inside.z;
    for (const Vector3 outside : {Vector3{3, 0, 3}, {3, 0, 4}, {7, 0, 2}})
        EXPECT_FALSE(notched.OverlapPoint(outside)) << outside.z;
}

TEST_F(AreasTest, AnAdditiveLayerReportsEveryArea)
{
    CreateCircles(1);
    EXPECT_EQ(MoveTo(22), "+1+2");
    EXPECT_EQ(MoveTo(22), "");
    EXPECT_EQ(MoveTo(25), "-1");
    areas->RemoveAllAreaLayer();
    EXPECT_EQ(events, "-2x");
}

TEST_F(AreasTest, AnExclusiveLayerReportsOneAtATime)
{
    CreateCircles(0);
    EXPECT_EQ(MoveTo(22), "+1");
    EXPECT_EQ(MoveTo(25), "-1+2");
    areas->ClearAll();
    EXPECT_EQ(events, "-2");
}

TEST_F(AreasTest, AnExitThatAForcedCastReportedIsNotRepeatedWithTheLayersEnd)
{
    CreateCircles(0);
    EXPECT_EQ(MoveTo(20), "+1");
    walker->SetAgentPos({90, 0, 20});
    areas->ForceCastLayer(1, 7);
    EXPECT_EQ(std::exchange(events, {}), "-1");
    areas->RemoveAllAreaLayer();
    EXPECT_EQ(events, "x");
}

TEST_F(AreasTest, ACallbackMayClearEverything)
{
    CreateCircles(1);
    afterEvent = [this] { areas->ClearAll(); };
    // ClearAll reports the exit from 1 at once, and that report calls ClearAll again. Area 2 holds
    // the point too, but must not be entered after that.
    EXPECT_EQ(MoveTo(22), "+1-1");
    EXPECT_EQ(areas->GetCastedAreaId(1, {}), AreaManager::NO_LAYER);
}

TEST_F(AreasTest, ReadsEveryKindOfRecordAndNoHalfLayer)
{
    Create(
        "1, 5,1,0, 3,9,0,0,0, 2,1,0,10,0,3,3, 0,0,4,0,0,4, 4,2,10,0,0,1, 5,3,20,0,0,2, 0,45,0, 4,1,1, '',0,"
        "5,4,30,0,0,4, 0,0,0, 2,1,2, '',0");
    // Area 1 spans heights 10 to 13 with a little slack, so 9.995 counts and 9.9 doesn't. Area 3
    // is 4 long and turned by 45 degrees, which puts (21, -1) on it and (21, 1) beside it. Area 4
    // is round: 0.9 on both axes is 1.27 from its centre, beyond its radius of 1.
    const std::pair<Vector3, int> cases[] = {{{1, 13, 1}, 1},  {{1, 9.9f, 1}, -2}, {{1, 9.995f, 1}, 1}, {{10, 0.9f, 0}, 2},
                                             {{21, 0, -1}, 3}, {{21, 0, 1}, -2},   {{30.8f, 0, 0}, 4},  {{30.9f, 0, 0.9f}, -2}};
    for (const auto& [point, id] : cases) EXPECT_EQ(areas->GetCastedAreaId(1, point), id) << point.x << " " << point.y;

    // The first list promises 200 areas and ends within one, the second promises -1. Both must
    // throw and leave no layer 2 behind.
    EXPECT_THROW(Create("1, 200,2,0, 4,1,0,0,0,5"), std::exception);
    EXPECT_THROW(Create("1, -1,2,0"), std::exception);
    EXPECT_EQ(areas->GetCastedAreaId(2, {}), AreaManager::NO_LAYER);
}

TEST_F(AreasTest, AForcedCastReportsAtOnceAndAnEndedWatchItsExits)
{
    CreateCircles(1);
    walker->SetAgentPos({22, 0, 20});
    areas->ForceCastLayer(1, 7);
    EXPECT_EQ(std::exchange(events, {}), "+1+2");
    EXPECT_EQ(MoveTo(22), "");
    areas->UnregisterListener(1, 7);
    EXPECT_EQ(std::exchange(events, {}), "-1-2");
    EXPECT_EQ(MoveTo(25), "");
    areas->RegisterListnerAllLayer(7, 3);
    EXPECT_EQ(MoveTo(25), "+2");
    EXPECT_THROW(areas->RegisterListnerAllLayer(7, INT32_MAX), std::exception);
}

TEST_F(AreasTest, AnAreaTakesTheColliderOfItsSceneOnceThatIsThere)
{
    // The outer point still lies within the record's bounds of 38 to 42, so only the rock's own
    // collider can exclude it.
    const Vector3 inside{40.4f, 3, -20.4f}, outside{41.5f, 3, -20};
    Create("1, 1,1,0, 5,3,0,0,0, 3, 0,0,0, 1,1,1, '/rock',1, 38,1,-22, 42,5,-18");
    EXPECT_EQ(areas->GetCastedAreaId(1, inside), AreaManager::NO_AREA);
    const Ref<GameObject> root = GameObject::Create("root");
    const auto rock = AddNode("rock", root->transform(), {40, 3, -20})->gameObject().AddComponent<BoxCollider>();
    areas->GetCastedAreaId(1, inside);  // finds it
    EXPECT_EQ(areas->GetCastedAreaId(1, inside), 3);
    EXPECT_EQ(areas->GetCastedAreaId(1, outside), AreaManager::NO_AREA);
    EXPECT_FALSE(rock->enabled());
    DestroyNow(root.Get());
}
