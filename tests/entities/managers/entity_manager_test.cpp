/*
 * Runs entities, their triggers, movement filters, fishing rods and mechanisms through changes
 * that happen while a manager walks its lists. Callbacks destroy, remove or register things in the
 * middle of a pass, and two entities may share an id for a while. The tests then check that
 * nothing is skipped, served twice or lost along with a former owner. They drive single updates
 * directly or let time pass with Play and FrameLoop::Step.
 */
#include "entities/managers/mechanism_manager.h"
#include "entities/triggers.h"
#include "support/allocations.h"
#include "support/entity_test.h"
#include "world/mechanisms/dungeon_mechanism.h"

using namespace Draxen;
using namespace host;

using EntityManagerTest = EntityTest;

// The first update enters 1 to 10, the second 11 and 12, where the handler destroys 3, 12 and 20
// and the pass ends. The third resumes at 13. In the end 24 were entered, all but 20, and exits
// are reported for 3 and 12 alone, since 20 had never been entered.
TEST_F(EntityManagerTest, TestsTenTriggersAFrameAndLosesNoneWhenOwnersGo)
{
    const auto me = Spawn<EntityMainPlayer>(100);
    std::vector<uint32_t> entered, left;
    for (uint32_t id = 1; id <= 25; ++id) Spawn<Entity>(id)->CreateSphereTrigger(7, 1, 0);
    me->actionTriggerExit = [&](uint32_t id, int) { left.push_back(id); };
    me->actionTriggerEnter = [&](uint32_t id, int) {
        entered.push_back(id);
        if (id != 12) return;
        for (const uint32_t gone : {3, 12, 20}) entities->GetEntity(gone)->OnDestroyEntity();
    };

    entities->UpdateTrigger();
    EXPECT_EQ(entered.size(), 10u);
    entities->UpdateTrigger();
    EXPECT_EQ(entered.size(), 12u);
    entities->UpdateTrigger();
    EXPECT_EQ(entered[12], 13u);
    entities->UpdateTrigger();
    EXPECT_EQ(entered.size(), 24u);
    EXPECT_EQ(left, (std::vector<uint32_t>{3, 12}));
    EXPECT_EQ(entities->GetTriggerCount(), 22);
    // The callbacks refer to locals of this test, while the player lives on until the fixture
    // ends.
    me->actionTriggerEnter = me->actionTriggerExit = nullptr;
}

TEST_F(EntityManagerTest, ANewMainPlayerEntersTheTriggersAroundHim)
{
    Spawn<Entity>(1)->CreateSphereTrigger(7, 1, 0);
    for (const uint32_t id : {100, 101}) {
        const auto me = Spawn<EntityMainPlayer>(id);
        int entered = 0;
        me->actionTriggerEnter = [&](uint32_t, int) { ++entered; };
        entities->UpdateTrigger();
        EXPECT_EQ(entered, 1) << id;
        // The trigger outlives the first player, and the next one must enter it anew: what he had
        // entered may not count for his successor.
        me->OnDestroyEntity();
    }
}

TEST_F(EntityManagerTest, AnEntityThatTakesAnIdOverLosesNothingWithTheFormerOne)
{
    const auto former = Spawn(10001), entity = Spawn(1);
    filters->AddFilter(10001);
    // The entity moves from id 1 to 10001, which the former one still bears. From here on the
    // filter and the lookup by that id must serve the new owner.
    entity->SetProxy(10001, Make<Entites::ViewInfoEntity>().Get());
    EXPECT_FALSE(entities->GetEntity(1));
    entity->CreateSphereTrigger(7, 1, 0);
    filters->AddFilterData(entity.Get(), {24, 0, 20}, 0, 0);
    Play(0.04f);
    EXPECT_GT(entity->GetPositionVec3().x, 20.1f);
    EXPECT_EQ(former->GetPositionVec3().x, 20);

    // The former owner's end must not clear what is filed under the shared id: the entity, its
    // trigger and its filter all have to go on working.
    former->OnDestroyEntity();
    EXPECT_EQ(entities->GetEntity(10001).Get(), entity.Get());
    EXPECT_EQ(entities->GetTriggerCount(), 1);
    lua->DoString("world.Place(10001, 30, 0, 8, 90)");
    Play(0.2f);
    EXPECT_NEAR(entity->GetPositionVec3().x, 30, 0.2f);
}

TEST_F(EntityManagerTest, AnEntityKeepsItsRoutinesWhenOneWithItsIdEnds)
{
    const auto former = Spawn(1), entity = Spawn(1);
    entity->SetAgentEulerAngles(Vector3{80, 0, 0});
    entity->DoSpaceNaviRotRevert();
    // If routines were stopped by id alone, this would also end the turn back to level, and the
    // entity would stay tilted.
    former->OnDestroyEntity();
    Play(3);
    EXPECT_NEAR(entity->positionAgent->eulerAngles().x, 0, 1);
}

TEST_F(EntityManagerTest, FindsAnEntityByItsAgentAndItsColliders)
{
    const auto entity = Spawn<Entity>(1);
    GameObject& collider = AddNode("collider", *entity->transform)->gameObject();
    // No entity has id 2, so this collider finds nobody, but that must not keep it from being
    // registered for entity 1 afterwards.
    entities->RegisterAdditionalCollider(2, &collider);
    EXPECT_FALSE(entities->GetEntityByInstanceId(collider.Id()));
    entities->RegisterAdditionalCollider(1, &collider);

    const int ids[] = {collider.Id(), entity->positionAgent->gameObject().Id()};
    for (const int id : ids) EXPECT_EQ(entities->GetEntityByInstanceId(id).Get(), entity.Get());
    entity->OnDestroyEntity();
    for (const int id : ids) EXPECT_FALSE(entities->GetEntityByInstanceId(id));
}

TEST_F(EntityManagerTest, FilterGlidesTheShortWayRoundWithoutAllocating)
{
    const auto entity = Spawn(10001);
    entity->clientWorldData.dir = 248;  // 348.75 degrees
    filters->AddFilter(entity->id);
    const Vector3 start = entity->GetVoxelViewPosition().XYZ();
    // From 348.75 to 28.75 the short way is 40 degrees up through 360. After 0.04 seconds half is
    // done: 4 of the 8 in x, and 368.75, which is 8.75. The long way would pass through 188.75.
    filters->AddFilterData(entity.Get(), start + Vector3{8, 0, 0}, 28.75f, 0);

    FrameLoop::Step(0.04f);
    {
        const Allocations allocations;
        filters->CommonUpdate();
        EXPECT_EQ(allocations.count(), 0u);
    }
    EXPECT_NEAR(entity->GetPositionVec4().x, start.x + 4, 0.11f);
    EXPECT_NEAR(entity->GetPositionVec4().w, 8.75f, 0.6f);

    FrameLoop::Step(0.05f);  // on arrival the logic's block counts
    filters->CommonUpdate();
    EXPECT_NEAR(entity->GetPositionVec4().x, start.x, 0.001f);
}

namespace
{

/// Notes how its legs are to move while its upper body plays a skill.
struct Fencer : Entites::MovableEntity {
    using MovableEntity::MovableEntity;

    void SetMaskMoveAnim(float type) override { legs = type; }
    void SetMaskMoveStop() override { legs = -1; }

    float legs = -1;
};

}

TEST_F(EntityManagerTest, AFilterMovesTheLegsTheWayTheBodyGoes)
{
    const auto fencer = Spawn<Fencer>(10001);
    filters->AddFilter(fencer->id);
    const Vector3 start = fencer->GetVoxelViewPosition().XYZ();
    // The numbers follow the direction of travel, 2 for a quarter turn: back is 0, right 2,
    // forward 4, left 6.
    for (const auto& [step, legs] :
         {std::pair{Vector3::Forward, 4.0f}, {Vector3::Right, 2.0f}, {Vector3::Left, 6.0f}, {Vector3::Back, 0.0f}}) {
        filters->AddFilterData(fencer.Get(), start + step, 0, 0);
        FrameLoop::Step(0.04f);
        filters->CommonUpdate();
        EXPECT_EQ(fencer->legs, -1) << "without a skill";
        fencer->inMaskSkillAnim = true;
        FrameLoop::Step(0.02f);
        filters->CommonUpdate();
        EXPECT_NEAR(fencer->legs, legs, 0.01f);
        filters->ClearFilterData(fencer->id);
        EXPECT_EQ(fencer->legs, -1);
        fencer->inMaskSkillAnim = false;
        // The next direction is measured from the same start, so the body has to be put back
        // first.
        fencer->SetAgentPos(start);
    }
}

namespace
{

struct Rod : Shared {
    bool LateUpdate()
    {
        onUpdate();
        // True asks for another update: the first call returns true, the second false, and the rod
        // is done after two.
        return ++updates < 2;
    }

    int updates = 0;
    Callback<void()> onUpdate;
};

}

TEST_F(EntityManagerTest, UpdatesEachRodOnceAFrameUntilItIsDone)
{
    const Held<Rod> rods[] = {Make<Rod>(), Make<Rod>(), Make<Rod>()};
    for (const int i : {0, 1, 2, 2}) entities->AddFishRodComp(rods[i].Get());
    // Rod 0 removes rod 1 before its turn, so 1 is never updated, and rod 2 must not be skipped as
    // the list shrinks. Rod 2 was added twice but still counts once a frame.
    rods[0]->onUpdate = [&] { entities->RemoveFishRodComp(rods[1].Get()); };

    entities->CommonUpdate();
    EXPECT_EQ(rods[2]->updates, 1);
    for (int frame = 0; frame < 3; ++frame) entities->CommonUpdate();
    const int expected[] = {2, 0, 2};
    for (int i = 0; i < 3; ++i) EXPECT_EQ(rods[i]->updates, expected[i]) << i;
}

namespace
{

struct Door : Game::DungeonMechanism {
    void DoEvent(int state, LuaTable*, bool isInit) override
    {
        heard += Format("{0}{1} ", isInit ? "init" : "state", state);
        onEvent();
    }
    void SetInverse(bool) override { heard += "inverse "; }

    std::string heard;
    Callback<void()> onEvent;
};

}

TEST(MechanismManagerTest, ReplaysStatesAndSurvivesChangesOfItsList)
{
    const auto manager = Make<Manager::MechanismManager>();
    const auto scene = GameObject::Create("doors");
    Ref<Door> doors[5];
    for (auto& door : doors) door = scene->AddComponent<Door>();
    for (int i = 0; i < 3; ++i) manager->RegisterMechanism(doors[i].Get());
    doors[0]->onEvent = [&] {
        manager->UnregisterMechanism(doors[0].Get());
        manager->UnregisterMechanism(doors[2].Get());
        manager->RegisterMechanism(doors[3].Get());
    };

    manager->OnInverseChanged(0, true);
    manager->OnStateChanged(0, 3, nullptr, false);
    manager->Destroy();
    manager->RegisterMechanism(doors[4].Get());

    // Door 0 changes the list while state 3 is being passed on. Door 2 is out before its turn and
    // misses it, and door 3 gets the remembered inverse and state replayed as init, without
    // hearing the state a second time. Door 4 registers after Destroy, when nothing is remembered.
    const char* const expected[] = {"inverse state3 ", "inverse state3 ", "inverse ", "inverse init3 ", ""};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(doors[i]->heard, expected[i]) << i;
    DestroyNow(scene.Get());
}
