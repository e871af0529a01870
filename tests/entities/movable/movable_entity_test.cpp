/*
 * Checks how a movable entity changes state, takes its position from the logic, shows modes such
 * as flying and swimming, handles its body and finds the ground. The fixture spawns one entity,
 * and the tests either call it directly or write the block of world data that it reads and have it
 * update. Time passes only in Play, so several calls can be made within one frame. A motor that
 * counts its stops takes the place of the real one where the state machine is tested.
 */
#include "app/const/entities.h"
#include "app/const/physics.h"
#include "entities/kinds/creatures/entity_pet.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/player/main_player_config.h"
#include "entities/records/effect_item_info.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "movement/motor/motor_view.h"
#include "script/lua_table.h"
#include "support/allocations.h"
#include "support/effect_description.h"
#include "support/entity_test.h"

using namespace Draxen;
using Entites::ENTITY_STATE;
using enum ENTITY_STATE;

namespace
{

/// Asks for `IDLE` whenever it is stopped.
class CountingMotor : public Game::MotorView
{
public:
    void StopNavigation(bool, bool, bool) override
    {
        // Counted before the throw, so a stop that fails is counted too.
        ++stops;
        if (fails) throw std::runtime_error("a script failed");
        // This asks for a state in the middle of a state change, which the entity has to withstand
        // without stopping the navigation a second time.
        if (entity->NaviAgentActive()) entity->ChangeState(IDLE);
    }

    int stops = 0;
    bool fails = false;
};

class MovableEntityTest : public EntityTest
{
protected:
    Held<CountingMotor> CountStops()
    {
        const auto motor = Make<CountingMotor>();
        entity->SetMotorView(motor.Get());
        motor->Init(entity.Get());
        return motor;
    }

    /// As the logic would, with a position in world units.
    void WriteBlock(Entity& target, Vector3 position, Entites::ActorRenderData flags)
    {
        // This fills x, y and z of the flags with the position in the logic's units. `flags` is a
        // copy, so the caller's table of cases stays as it is.
        voxels->ChangePos2VoxelPos(position, flags.x, flags.y, flags.z);
        *target.clientWorldDataPtr = flags;
        // Reads the block at once, so that a test needn't play a frame in which other things would
        // move the entity.
        target.UpdateClientWorldData();
    }

    const Held<MovableEntity> entity = Spawn(10000);
};

}

// ---- States

TEST_F(MovableEntityTest, StatesRefuseWhatTheyMust)
{
    // Rows and columns: INIT, IDLE, LOCKED, STICK_MOVE, CLICK_MOVE, NAVI_MOVE, SKILL, CHASE, DEAD
    const std::string_view allowed[] = {"+++++++++", "+++++++++", "+++---+-+", "++++-++++", "+++++++++",
                                        "+++++++++", "+++++++++", "+++++++++", "-+------+"};
    CountStops();
    // Some rows read out: LOCKED refuses the four ways of moving but lets SKILL and DEAD through,
    // STICK_MOVE refuses only CLICK_MOVE, and DEAD leaves only for IDLE.
    for (int from = 0; from < 9; ++from) {
        for (int to = 0; to < 9; ++to) {
            // IDLE can be reached from every state, DEAD and LOCKED included, so each pair starts
            // from the same place.
            entity->ChangeState(IDLE);
            ASSERT_TRUE(entity->ChangeState(ENTITY_STATE(from)));
            EXPECT_FALSE(entity->ChangeState(NONE));
            const bool isAllowed = allowed[from][to] == '+';
            EXPECT_EQ(entity->ChangeState(ENTITY_STATE(to)), isAllowed) << from << " to " << to;
            EXPECT_EQ(entity->entityState(), ENTITY_STATE(isAllowed ? to : from)) << from << " to " << to;
        }
    }
}

TEST_F(MovableEntityTest, LeavingAStateStopsTheNavigationOnce)
{
    const auto motor = CountStops();
    // The number is how many stops the change may cause. From CHASE to NAVI_MOVE the navigation
    // goes on, while from CHASE to DEAD it is stopped once, although the motor asks for IDLE
    // during that stop.
    const std::tuple<ENTITY_STATE, ENTITY_STATE, int> cases[] = {
        {CHASE, NAVI_MOVE, 0}, {CHASE, DEAD, 1}, {CLICK_MOVE, CHASE, 1}, {NAVI_MOVE, IDLE, 0},
        {NAVI_MOVE, DEAD, 1},  {IDLE, SKILL, 1}, {SKILL, SKILL, 0},
    };
    for (const auto& [from, to, stops] : cases) {
        entity->ChangeState(IDLE);
        entity->ChangeState(from);
        // Reaching the first state may itself have stopped the motor, and that must not count.
        motor->stops = 0;
        entity->ChangeState(to);
        EXPECT_EQ(motor->stops, stops) << int(from) << " to " << int(to);
    }

    motor->stops = 0;
    // Locking what is already locked must not stop the navigation again.
    entity->LockMove(true);
    entity->LockMove(true);
    EXPECT_EQ(motor->stops, 1);
    entity->LockMove(false);
    EXPECT_TRUE(entity->Idle());

    entity->ChangeState(CHASE);
    motor->fails = true;
    // The error reaches the caller, but it must not leave the entity stuck in a half-finished
    // change: the next request has to work as usual.
    EXPECT_THROW(entity->ChangeState(DEAD), std::runtime_error);
    motor->fails = false;
    EXPECT_TRUE(entity->ChangeState(IDLE));
}

// ---- Positions

TEST_F(MovableEntityTest, TheLogicsFlagsDecideWhetherItIsPlaced)
{
    quality->current = Make<Quality::CustomDetailQuality>();
    quality->current->effect.lowDeviceMode = true;  // no smoothing without a model
    // A set_pos_flag of 1 to 3 places the entity. So does force_pos, except in a knockback. A
    // running skill keeps the position to itself unless y_dir is 9.
    const std::pair<Entites::ActorRenderData, bool> cases[] = {
        {{.set_pos_flag = 1}, true},
        {{.set_pos_flag = 2}, true},
        {{.set_pos_flag = 3}, true},
        {{.force_pos = 2}, true},
        {{.force_pos = 2, .last_doing_type = GameConst::DOING_KNOCKBACK}, false},
        {{.doing_skill_flag = 1}, false},
        {{.doing_skill_flag = 1, .y_dir = 9}, true},
    };
    Vector3 target{20, 0, 20};
    for (const auto& [flags, isPlaced] : cases) {
        // Each case gets a new x, 21 up to 27, so a write that was ignored can't pass for one that
        // was taken.
        target.x += 1;
        WriteBlock(*entity, target, flags);
        EXPECT_EQ(entity->GetPositionVec3() == target, isPlaced) << target.x;
        // The flag is used up by the update, whether or not the entity was placed, so that the
        // same order isn't carried out twice.
        EXPECT_EQ(entity->clientWorldData.set_pos_flag, 0);
    }

    // Without a voxel space the block can't be turned into a position. The entity stays where the
    // last case put it, and the flag remains set.
    voxels->OnLeaveSpace();
    WriteBlock(*entity, {1, 0, 1}, {.set_pos_flag = 2});
    EXPECT_EQ(entity->GetPositionVec3(), target);
    EXPECT_EQ(entity->clientWorldData.set_pos_flag, 2);
}

TEST_F(MovableEntityTest, ARiderHandsItsPositionsToTheVehicle)
{
    const auto cart = Spawn<Entites::EntityVehicle>(1);
    cart->copyVehicle = true;
    entity->hasVehicleEnt = true;
    entity->vehicleEntityId = 1;
    entity->ForbidPosSync(true);
    // The block belongs to the rider, whose own position is locked, so the cart moves and the
    // rider stays. A dir of 64 comes out as 90 degrees, a quarter of 256.
    WriteBlock(*entity, {30, 0, 30}, {.dir = 64, .set_pos_flag = 2});
    EXPECT_EQ(entity->GetPositionVec3(), Vector3(20, 0, 20));
    EXPECT_EQ(cart->GetPositionVec3(), Vector3(30, 0, 30));
    EXPECT_NEAR(cart->serverPos.w, 90, 0.01);
}

TEST_F(MovableEntityTest, AnAttachedEntityFollowsInPlaceOfTheLogic)
{
    const auto leader = Spawn(1, {20, 0, 31});
    leader->SetMoveSpeed(2);
    entity->SetAttachActor(true, 1, 1);
    entity->ForbidPosSync(false);  // as a vehicle does that lets it go
    // The logic puts it far away, but while it is attached this must have no effect.
    lua->DoString("world.Place(10000, 5, 0, 5, 0)");
    Play(0.2f);
    // The leader's speed is 2, so it catches up at 4: from z 20 it gets 4 * 0.2 = 0.8 further. It
    // ends at z 30, one unit from the leader at 31.
    EXPECT_NEAR(entity->GetPositionVec3().z, 20.8, 0.001);  // at double speed
    Play(3);
    EXPECT_EQ(entity->GetPositionVec3(), Vector3(20, 0, 30));

    leader->FaceTo(90);
    // The leader now faces along x. The offsets 1 and 2 are 1 to his right and 2 ahead of him: x
    // 20 + 2 = 22 and z 31 - 1 = 30.
    entity->SetAttachActorEx(true, 1, 1, 2);
    Play(2);
    EXPECT_NEAR(Vector3::Distance(entity->GetPositionVec3(), {22, 0, 30}), 0, 0.001);
    EXPECT_EQ(entity->positionAgent->rotation(), leader->positionAgent->rotation());

    // Following runs in every frame for many entities, so neither the update nor the reading of
    // the block may allocate memory.
    const Allocations allocations;
    entity->CommonUpdate();
    entity->UpdateClientWorldData();
    EXPECT_EQ(allocations.count(), 0u);

    // The follower has to live through a frame without its leader. Once it is detached, the
    // logic's position counts again.
    leader->OnDestroyEntity();
    Play();
    entity->SetAttachActor(false, 1, 1);
    lua->DoString("world.Place(10000, 6, 0, 6, 0)");
    Play(0.2f);
    EXPECT_EQ(entity->GetPositionVec3(), Vector3(6, 0, 6));
}

// ---- Modes

TEST_F(MovableEntityTest, LandingLevelsAllButGroundsOnlyOthers)
{
    const auto player = Spawn<EntityMainPlayer>(1);
    for (MovableEntity* flier : std::initializer_list<MovableEntity*>{entity.Get(), player.Get()}) {
        flier->ChangeFlyState(true);
        flier->ChangeBoostState(true);
        flier->SetAgentPositionAndRotation({20, 3, 20}, Quaternion::Euler(30, 90, 10));
        // In flight the height asked for is given back as it is, and the ground at 0 is ignored.
        EXPECT_EQ(flier->GetPositionHeight(20, 3, 20, 50), 3);
        flier->ChangeFlyState(false);
        EXPECT_FALSE(flier->isFlyBoost);
        // Pitch 30 and roll 10 are taken away, the heading of 90 stays.
        EXPECT_EQ(flier->positionAgent->rotation(), Quaternion::Euler(0, 90, 0));
    }
    EXPECT_EQ(entity->GetPositionVec3().y, 0);
    EXPECT_TRUE(entity->OnSand());
    // The main player keeps his height when he stops flying; other entities are set on the ground
    // at once.
    EXPECT_EQ(player->GetPositionVec3().y, 3);
}

TEST_F(MovableEntityTest, WaterLocksTheAnimationsUntilItIsLeft)
{
    entity->ChangeSwimState(true, false, false, 0);
    GiveModel(*entity);
    const auto animator = GiveAnimator(*entity, {"idle_p", "wave", "swim_idle", "dive_start", "dive_idle"});
    // Plays a frame before it looks, because an animation that was asked for shows in the animator
    // only after an update.
    const auto plays = [&](const char* state) { return Play(), animator->CurrentState(0).nameHash == NameHash(state); };
    entity->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(plays("swim_idle")) << "he was in the water before he had a body";
    entity->ChangeSwimState(false, false, false, 0);

    entity->ChangeSwimState(true, false, false, 0);
    EXPECT_TRUE(plays("swim_idle"));
    // The forced animation gets past the lock without lifting it: the ordinary request that
    // follows is still refused.
    entity->ForcePlayAnimation(NameHash("idle_p"), 0, 0);
    EXPECT_TRUE(plays("idle_p"));
    entity->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(plays("idle_p"));

    // Sprinting belongs to the dive, so it is refused while the entity only swims.
    EXPECT_FALSE(entity->SetDivingSprint(true));
    for (const bool jumpPrepare : {false, true}) {
        // With the jump prepared the dive skips its opening animation and goes straight to the
        // idle one.
        entity->ChangeDivingState(true, jumpPrepare);
        EXPECT_TRUE(plays(jumpPrepare ? "dive_idle" : "dive_start"));
        EXPECT_TRUE(entity->SetDivingSprint(true)) << "surfacing ends a sprint";
        entity->ChangeDivingState(false, false);
        EXPECT_TRUE(plays("swim_idle")) << "who comes up from a dive swims on";
    }

    entity->ChangeSwimState(false, false, false, 0);
    entity->PlayAnimation("wave", 0, 0);
    EXPECT_TRUE(plays("wave"));

    entity->modelView->isInRide = true;
    entity->ChangeSwimState(true, false, false, 0);
    EXPECT_TRUE(plays("wave")) << "who rides into the water keeps his seat";
    entity->ChangeSwimState(false, false, false, 0);
    entity->modelView->isInRide = false;
    entity->ChangeDivingState(true, true);
    entity->ChangeSwimState(true, false, false, 0);
    EXPECT_TRUE(plays("swim_idle")) << "who comes up from a dive swims";
}

TEST_F(MovableEntityTest, AFallIsShownUnlessItRidesOrHasJustFloated)
{
    entity->SetFreeFall(true);
    EXPECT_FALSE(entity->isFreeFall()) << "without an animator view";

    GiveModel(*entity);
    const auto animator = GiveAnimator(*entity, {"idle_p", "jump_p_loop"});
    // Puts the last floating back by the given time and starts the fall anew. After 0.1 seconds
    // the fall isn't shown yet, after 0.3 it is, so the limit lies between the two.
    const auto showsFall = [&](float sinceFloating) {
        entity->SetFreeFall(false);
        entity->changeFloatingTime = Time::time - sinceFloating;
        entity->SetFreeFall(true);
        Play();
        return animator->CurrentState(0).nameHash == NameHash("jump_p_loop");
    };
    EXPECT_FALSE(showsFall(0.1f));
    entity->ChangeRideState(true);
    EXPECT_FALSE(showsFall(0.3f));
    // Riding only suppresses the animation; the entity still counts as falling.
    EXPECT_TRUE(entity->isFreeFall());
    entity->ChangeRideState(false);
    EXPECT_TRUE(showsFall(0.3f));

    entity->ChangeFlyState(true);
    EXPECT_FALSE(entity->isFreeFall());
}

TEST_F(MovableEntityTest, DismountingEndsTheRideBoost)
{
    entity->ChangeRideState(true);
    entity->ChangeRideBoostState(true);
    entity->ChangeRideState(false);
    EXPECT_FALSE(entity->isRideBoost);
}

// ---- The body

TEST_F(MovableEntityTest, TheHeadNodeReturnsToItsDefaultHeight)
{
    GiveModel(*entity);
    Expose("entity", entity);
    lua->DoString("entity.getRideToplogoOffset = function() return 3 end");
    const auto height = [&] { return entity->headNode()->localPosition().y; };

    entity->ChangeSwimState(true, false, false, 0.4f);
    // The default height is 1.8, and swimming takes the given 0.4 off it.
    EXPECT_FLOAT_EQ(height(), 1.4f);
    // Neither call may take the lowered 1.4 for the new default, or the node would stay low after
    // the swim.
    entity->CheckOnFlyChange(false);
    entity->InitDefaultHeadHeight();
    EXPECT_FLOAT_EQ(height(), 1.4f);
    entity->ChangeSwimState(false, false, false, 0);
    EXPECT_FLOAT_EQ(height(), 1.8f);
    entity->CheckOnRideChange(false);
    // This height comes from the script function above. The call with false asks the script, the
    // call with true returns to the default.
    EXPECT_EQ(height(), 3);
    entity->CheckOnRideChange(true);
    EXPECT_FLOAT_EQ(height(), 1.8f);

    // Unloading forgets the remembered default, so the height of the next body, 0.9, is taken up
    // afresh.
    entity->OnBodyUnloaded();
    entity->headNode()->SetLocalPosition({0, 0.9f, 0});
    entity->CheckOnRideChange(false);
    entity->CheckOnRideChange(true);
    EXPECT_FLOAT_EQ(height(), 0.9f) << "that of his new body";

    const auto player = Spawn<EntityMainPlayer>(1);
    GiveModel(*player);
    // Only with physique 10000 does the main player's node follow SetHeadNodeHeight. The other two
    // stand for bodies that aren't his own, and their 0.9 must not become the default that the
    // reset uses.
    for (const int physique : {9999, 20000, 10000}) {
        player->modelView->physiqueId = physique;
        player->headNode()->SetLocalPosition({0, physique == 10000 ? 1.8f : 0.9f, 0});
        player->InitDefaultHeadHeight();
        player->SetHeadNodeHeight(5);
        EXPECT_EQ(player->headNode()->localPosition().y == 5, physique == 10000);
    }
    player->ResetHeadNode();
    EXPECT_EQ(player->headNode()->localPosition().y, 1.8f) << "that of his own body, whatever he was before";

    const auto pet = Spawn<Entites::EntityPet>(2);  // its bodies have no such node
    pet->CreateHeadNode();
    pet->SetHeadNodeHeight(1.5f);
    pet->ChangeSwimState(true, false, false, 0.4f);
    const float afloat = pet->headNode()->localPosition().y;
    pet->OnBodyUnloaded();
    pet->OnAnimatorLoaded();
    // The new animator must not bring the node back up while the pet is still swimming.
    EXPECT_EQ(pet->headNode()->localPosition().y, afloat);
}

TEST_F(MovableEntityTest, ScalingTheModelTwiceScalesItsOwnHeadNodeOnce)
{
    entity->CreateModelRoot();
    entity->CreateHeadNode();
    entity->SetHeadNodeHeight(1.5f);
    entity->UpdateModelScale({2, 2, 2});
    // The second call with the same scale must change nothing: 1.5 * 2 = 3, and not 6.
    entity->UpdateModelScale({2, 2, 2});
    EXPECT_EQ(entity->headNode()->localPosition().y, 3);
    entity->UpdateModelScale(Vector3::One);
    EXPECT_EQ(entity->headNode()->localPosition().y, 1.5f);
}

TEST_F(MovableEntityTest, AHitShakesTheSkeletonAlongTheAttackersAxes)
{
    GiveModel(*entity);
    const auto attacker = Spawn<EntityMainPlayer>(1);
    attacker->FaceTo(90);
    attacker->config = attacker->gameObject->AddComponent<Entites::MainPlayerConfig>();
    // Both curves rise evenly from 0 to 1 in one second, so halfway through they give 0.5.
    attacker->config->hitYCurve3 = attacker->config->knockDownHitCurve = AnimationCurve::Linear(0, 0, 1, 1);
    entity->skeletonView()->skeletonRoot->parent()->SetLocalPosition({0, 1, 0});  // in a saddle
    const auto isDisplacedBy = [&](Vector3 expected) {
        return Vector3::Distance(entity->skeletonView()->skeletonRoot->localPosition(), expected) < 0.01f;
    };

    entity->StartDamageShake(1, 3, 2, 1, false);
    Play(0.5f);
    // Curve 3 gives 0.5, times the strength of 2 is 1, along the way the attacker faces, which is
    // x at 90 degrees. The offset is measured below the raised parent, so the saddle doesn't show
    // in it.
    EXPECT_TRUE(isDisplacedBy({1, 0, 0}));
    Play(0.6f);
    EXPECT_TRUE(isDisplacedBy(Vector3::Zero));

    entity->StartDamageShake(1, 5, 2, 1, false);  // no such curve
    Play(0.5f);
    EXPECT_TRUE(isDisplacedBy(Vector3::Zero));

    entity->StartDamageShake(1, 1, 2, 1, true);
    Play(0.5f);
    // A knock-down uses its own curve and goes upwards; its 0.5 is not multiplied by the strength.
    EXPECT_TRUE(isDisplacedBy({0, 0.5f, 0}));
    entity->StartDamageShake(1, 3, 2, 0, false);  // ends at once
    // A duration of 0 must end cleanly in the first update, with the skeleton back in its place.
    entity->CommonUpdate();
    EXPECT_TRUE(isDisplacedBy(Vector3::Zero));
}

TEST_F(MovableEntityTest, ATiltEndsByItselfOrWhenRestored)
{
    entity->CreateModelRoot();
    const auto tilt = [&] { return Quaternion::Angle(entity->modelRoot->localRotation(), Quaternion::Identity); };
    entity->StartKnockFlyEuler(60, 0, 0);
    Play(1);
    entity->RestoreKnockFlyEuler(0.4f);
    Play(0.2f);
    // Half of the 0.4 seconds has passed, so half of the 60 degrees is left.
    EXPECT_NEAR(tilt(), 30, 0.1);
    Play(0.3f);
    EXPECT_EQ(tilt(), 0);

    entity->StartKnockFlyEuler(60, 0, 0);
    Play(2.9f);
    // Without a call to restore it, the tilt still stands after 2.9 seconds and is gone at 3.1.
    EXPECT_NEAR(tilt(), 60, 0.1);
    Play(0.2f);
    EXPECT_EQ(tilt(), 0);
}

TEST_F(MovableEntityTest, FootstepsAreAskedOnceForAllEntities)
{
    // No script answers yet. This empty result must not be remembered, or the function set below
    // would never be asked.
    EXPECT_TRUE(entity->GetFootStepInfo("dust").empty());
    Expose("entity", entity);
    lua->DoString(R"(
        asked = 0
        entity.getFootStepInfo = function()
            asked = asked + 1
            return {Draxen.Entites.EffectItemInfo.New(), Draxen.Entites.EffectItemInfo.New()}
        end)");
    EXPECT_EQ(entity->GetFootStepInfo("dust").size(), 2u);
    EXPECT_EQ(Spawn(1)->GetFootStepInfo("dust").size(), 2u);
    // The second entity has no function of its own. It gets the answer that the first one fetched,
    // so the result is shared between entities.
    EXPECT_EQ(lua->DoString("return asked").As<int>(), 1);
}

TEST(Footsteps, AreForgottenWithTheirScripts)
{
    const Ref<GameObject> shell = GameObject::Create("shell");
    const auto entity = Make<Entites::MovableEntity>(shell.Get());
    // The second round returns two items where the first returned one, so a result that outlived
    // its scripts would show by its size.
    for (const size_t count : {1, 2}) {
        const auto lua = Make<LuaState>();
        // The function refers to this round's `lua` and `count`, so it must not be called once the
        // round is over; the next round replaces it.
        entity->getFootStepInfo = [&](std::string_view) {
            const auto table = lua->DoString("return {}").As<Held<LuaTable>>();
            const auto print = EffectDescription("print").Set(Entites::EffectMemId::bone, "foot").info;
            for (size_t i = 1; i <= count; ++i) table->RawSet(int(i), Value::Of(print));
            return table;
        };
        LuaBinder::Bind(*lua);
        EXPECT_EQ(entity->GetFootStepInfo("dust").size(), count);
        EXPECT_EQ(entity->GetFootStepInfo("dust")[0]->bone, "foot");
        // Closing the scripts has to clear the shared result, because its items came out of their
        // tables.
        lua->Dispose();
    }
    DestroyNow(shell.Get());
}

// ---- The ground

TEST_F(MovableEntityTest, OthersBelieveTheVoxelsAndTheMainPlayerWeighsThem)
{
    EXPECT_EQ(entity->GetMapHeight(20, 9, 20, 3, false), 0);
    EXPECT_EQ(entity->GetPositionMaterial(20, 0, 20), PhysxDef::SAND);
    EXPECT_TRUE(entity->CheckMapSwim(50, 0, 20));
    EXPECT_FALSE(entity->CheckMapSwim(20, 0, 20));

    const auto player = Spawn<EntityMainPlayer>(1);
    // Asked near the voxel ground at 0, the player gets that ground: 0.4 gives 0. From further off
    // he keeps the height he asked for, as with 0.6 or -1.5.
    for (const auto& [asked, expected] : {std::pair{-0.3f, 0.0f}, {0.4f, 0.0f}, {0.6f, 0.6f}, {-1.5f, -1.5f}})
        EXPECT_EQ(player->GetMapHeight(20, asked, 20, 10, false), expected) << asked;

    const Ref<Transform> floor = AddNode("floor", *entity->transform);
    floor->gameObject().AddComponent<BoxCollider>()->SetSize({9, 2, 9});
    struct Case {
        float collider, player, expected;
    };
    // A collider close to the voxels wins over them, as at 0.5 and -0.4. One that lies 3 below is
    // believed only by a player who is already down there, at -2.8, and not from -0.5. One that
    // lies 1 below gives way to the voxels even when he stands at its height.
    for (const Case& c : {Case{0.5f, 0, 0.5f}, {-0.4f, 0, -0.4f}, {-1, -1, 0}, {-3, -0.5f, 0}, {-3, -2.8f, -3}}) {
        // The box is 2 high, so its centre goes 1 below the surface that the case asks for.
        floor->SetPosition({20, c.collider - 1, 20});
        // The physics scene must learn of the move first, or the query would still meet the box in
        // its old place.
        CollisionScene::SyncPlacements();
        player->SetAgentPos({20, c.player, 20});
        EXPECT_NEAR(player->GetMapHeight(20, 0, 20, 10, false), c.expected, 0.001) << c.collider << " " << c.player;
    }

    // The floor at -3 and the player at -2.8 are left from the last case, which gave -3. Running
    // on water turns the answer back to the surface at 0.
    player->clientWorldData = {.doing_type = GameConst::DOING_RUN, .stand_on_water = 1};
    EXPECT_EQ(player->GetMapHeight(20, 0, 20, 10, false), 0);
}
