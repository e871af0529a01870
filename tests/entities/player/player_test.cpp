/*
 * Checks players on their own entities, without the whole game: how they are tied to partners,
 * mounts, vehicles and seats, and what is left of such a tie when it ends. Most tests spawn a few
 * entities, make one hold another, call the updates by hand and compare positions and flags. The
 * ties meet in shared state, above all the ban on position sync and on the movement animation, so
 * the end of one must not clear what another still needs. Other tests let swimming, diving,
 * flying, floating and death overlap in the same way and look at the pose that remains.
 */
#include "app/const/entities.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "support/entity_test.h"
#include "support/movement_mode.h"
#include "world/props/static_vehicle.h"

using namespace host;
using Draxen::Entites::EntityPlayer;

using PlayerTest = EntityTest;

// Taking a second partner without stopping first must release the former one completely, and the
// leader's late update then carries only the new one.
TEST_F(PlayerTest, ANewPartnerReleasesTheFormerOneAndIsCarriedAlong)
{
    const auto lead = Spawn<EntityPlayer>(1), first = Spawn<EntityPlayer>(2), second = Spawn<EntityPlayer>(3, {30, 0, 30});
    lead->StartDoubleInteractiveAction(first.Get(), true);
    ASSERT_TRUE(first->IsForbidPosSync());

    lead->StartDoubleInteractiveAction(second.Get(), true);
    EXPECT_FALSE(first->IsForbidPosSync());
    EXPECT_FALSE(first->NeedKeepAnimSpeed());
    // The second partner was spawned at (30, 0, 30), so equal positions show that this update has
    // moved him to the leader.
    lead->CommonLateUpdate();
    EXPECT_EQ(second->GetPositionVec3(), lead->GetPositionVec3());

    second->StartDoubleInteractiveAction(lead.Get(), true);
    lead->StartMoveAnim();  // partners that point at each other must not recurse
}

// The leader is destroyed without stopping the action. Nobody else would release the partner, who
// would stay bound to an entity that is gone.
TEST_F(PlayerTest, APartnerIsReleasedWithItsLeader)
{
    const auto lead = Spawn<EntityPlayer>(1), partner = Spawn<EntityPlayer>(2);
    lead->StartDoubleInteractiveAction(partner.Get(), true);
    lead->OnDestroyEntity();
    EXPECT_FALSE(partner->IsForbidPosSync() || partner->inInteractiveAction);
}

// Four ways to hold the player's position, each with its release. In every case the ban is set a
// second time before a single release, which must still clear it. The ban is thus a flag and not a
// count.
TEST_F(PlayerTest, WhoeverLetsGoOfAPositionReleasesIt)
{
    const auto me = Spawn<EntityMainPlayer>(1), leader = Spawn<EntityMainPlayer>(2);
    const auto cart = Spawn<Draxen::Entites::EntityVehicle>(3, {30, 0, 30});
    // The functions refer to the entities above, so one set of them serves all four pairs. Each
    // release must leave the player free, or the next pair would start with a ban that isn't its
    // own.
    const std::pair<std::function<void()>, std::function<void()>> holds[] = {
        {[&] { leader->StartDoubleInteractiveAction(me.Get(), true); }, [&] { leader->StopDoubleInteractiveAction(); }},
        {[&] { me->SetAttachActor(true, 2, 1); }, [&] { me->SetAttachActor(false, 0, 0); }},
        {[&] { me->ChangeBulletTime(true, 0.3f); }, [&] { me->ChangeBulletTime(false, 0); }},
        {[&] { cart->VehicleLoadPlayer(me.Get(), "", "", {}, false, false, false); },
         [&] { cart->VehicleUnloadPlayer(1, me.Get(), false); }},
    };
    for (const auto& [hold, release] : holds) {
        hold();
        EXPECT_TRUE(me->IsForbidPosSync());
        me->ForbidPosSync(true);  // by the scripts, which rely on the release
        release();
        EXPECT_FALSE(me->IsForbidPosSync());
    }
}

// The passenger follows the rider's head bone and gallops along in the animation. Both must end
// with the seat, also when he changes mounts or the rider disappears.
TEST_F(PlayerTest, APassengerSitsOnItsBoneWithItsOffsetUntilItIsUnseated)
{
    const auto rider = Spawn<EntityPlayer>(1), passenger = Spawn<EntityPlayer>(2, {30, 0, 30});
    GiveModel(*rider);
    GiveModel(*passenger);
    passenger->modelView->queue = nullptr;  // nothing loads
    for (const auto& player : {rider, passenger}) {
        const auto animator = GiveAnimator(*player, {"idle_p"});
        // The controller that GiveAnimator has just added is the last in the list. It receives the
        // three switches that gallops reads by name, and is then set on the animator once more.
        for (const char* name : {"moving", "rideMoving", "boost"})
            controllers.back()->parameters.push_back({name, ControllerParameter::Kind::Bool});
        animator->SetController(controllers.back().Get());
    }
    const auto gallops = [&](const char* how) { return passenger->animatorView()->GetBool(how); };
    rider->ChangeRideState(true);
    rider->StartRideMove();
    rider->ChangeRideBoostState(true);
    // He is still walking when he is seated, and the rider already gallops. Taking the seat must
    // stop the walk and take over the gallop that began before it.
    passenger->StartMoveAnim();
    rider->SetMultiplayerHorse(2, "head", 0, 0);
    EXPECT_FALSE(gallops("moving")) << "he has walked up";
    rider->SetMultiplayerHorseOffset(2, {0, 0, -1}, {});
    rider->CommonLateUpdate();
    // The rider stands at (20, 0, 20), his head is 1.8 up and the offset is -1 in z, which gives
    // (20, 1.8, 19).
    EXPECT_EQ(passenger->GetPositionVec3(), Vector3(20, 1.8f, 19));
    EXPECT_TRUE(gallops("rideMoving") && gallops("boost")) << "also who gets on on the way";

    rider->DeleteAllMultiplayerHorse();
    EXPECT_FALSE(gallops("rideMoving") || gallops("boost")) << "he would gallop on his own mount while it stands";
    passenger->clientWorldData.doing_type = Draxen::Const::GameConst::DOING_RUN;  // until the logic stopped him
    passenger->CheckOnRideChange(true);
    EXPECT_FALSE(gallops("moving"));
    // What he does is taken from clientWorldDataPtr. The same DOING_RUN in clientWorldData alone
    // left him standing; with the pointer in place the walk resumes.
    passenger->CreateClientWorldDataPtr();
    passenger->clientWorldDataPtr->doing_type = Draxen::Const::GameConst::DOING_RUN;
    passenger->CheckOnRideChange(true);
    EXPECT_TRUE(gallops("moving")) << "he walks on from his mount";
    rider->SetAgentPos({25, 0, 25});
    rider->CommonLateUpdate();
    // The rider has moved to x = 25. The passenger was let go before that and must not be drawn
    // along.
    EXPECT_NE(passenger->GetPositionVec3().x, 25);

    const auto former = Spawn<EntityPlayer>(3);
    // Both take the same passenger, the rider last. The former mount's later removal must then be
    // ignored, since he no longer belongs to it.
    for (const auto& player : {former, rider}) player->SetMultiplayerHorse(2, "head", 0, 0);
    former->DeleteMultiplayerHorse(2);
    EXPECT_TRUE(passenger->onMultiplayerHorse) << "he has changed mounts";
    rider->OnDestroyEntity();
    EXPECT_FALSE(passenger->onMultiplayerHorse);
}

// The height of the name depends on the seat, the body and the water. Each may change while
// another is in force, so the height has to be worked out from what holds at the moment.
TEST_F(PlayerTest, APassengerWhoLeavesWhileItsModelLoadsStaysOnItsFeet)
{
    const auto rider = Spawn<EntityPlayer>(1), passenger = Spawn<EntityPlayer>(2);
    // Stands for a model that finishes loading: a new body with its physique, then the callback,
    // and after it the height at which the name ends up.
    const auto nameHeightInNewBody = [&] {
        GiveModel(*passenger);
        passenger->modelView->physiqueId = 10004;
        passenger->OnPlayerSkeletonLoaded();
        return passenger->headNode()->localPosition().y;
    };
    for (const bool leaves : {true, false}) {
        // The seat asks for 1.2 before the body is there. If he stays, the new body must take that
        // height; if he has left again, it must use 1.8, the one for standing on his feet.
        rider->SetMultiplayerHorse(2, "head", 1.2f, 0);
        if (leaves) rider->DeleteMultiplayerHorse(2);
        EXPECT_EQ(passenger->onMultiplayerHorse, !leaves);
        EXPECT_EQ(nameHeightInNewBody(), leaves ? 1.8f : 1.2f);
    }
    rider->SetMultiplayerHorse(2, "head", 1.3f, 0);
    passenger->CheckOnRideChange(true);
    EXPECT_EQ(passenger->headNode()->localPosition().y, 1.3f) << "his own mount has left after he got on";
    // On the mount, entering and leaving the water changes nothing, and the name stays at the 1.3
    // of the seat.
    for (const bool swims : {true, false}) {
        passenger->ChangeSwimState(swims, false, false, 0.3f);
        EXPECT_EQ(passenger->headNode()->localPosition().y, 1.3f) << "the mount wades";
    }
    rider->DeleteMultiplayerHorse(2);
    // Off the mount the water counts again, and a body that is loaded while he swims starts with
    // the swimming height of 1.5.
    passenger->ChangeSwimState(true, false, false, 0.3f);
    EXPECT_EQ(nameHeightInNewBody(), 1.5f);
}

// With true as the sixth argument the player carries the vehicle instead of sitting on it. It
// follows his bone in his updates until it is unloaded, and whoever sits on it comes along.
TEST_F(PlayerTest, ACarriedVehicleFollowsItsBearerUntilHePutsItDown)
{
    const auto bearer = Spawn<EntityPlayer>(1);
    const auto sledge = Spawn<Draxen::Entites::EntityVehicle>(2, {30, 0, 30});
    GiveModel(*bearer);
    sledge->VehicleLoadPlayer(bearer.Get(), "head", "", {0, 0, 1}, false, true, false);
    bearer->SetAgentPos({21, 0, 20});
    bearer->CommonUpdate();
    // The bearer is at (21, 0, 20), his head 1.8 higher and the offset 1 in z, which gives (21,
    // 1.8, 21).
    EXPECT_EQ(sledge->GetPositionVec3(), Vector3(21, 1.8f, 21));
    const auto passenger = Spawn<EntityPlayer>(3);
    sledge->VehicleLoadPlayer(passenger.Get(), "", "", {}, false, false, false);
    bearer->SetAgentPos({22, 0, 20});  // as between the server's positions
    // The bearer has moved without an update of his own. The late update must move the sledge
    // before its passenger, or he would be left at the place where it was before.
    AppFacade::entityManager->CommonLateUpdate();
    EXPECT_EQ(sledge->GetPositionVec3(), Vector3(22, 1.8f, 21));
    EXPECT_EQ(passenger->GetPositionVec3(), sledge->GetPositionVec3());

    sledge->VehicleUnloadPlayer(1, bearer.Get(), false);
    bearer->SetAgentPos({25, 0, 20});
    bearer->CommonUpdate();
    // The sledge is put down at the bearer's place of that moment, without the height of his head
    // or the offset. His next move to x = 25 no longer concerns it.
    EXPECT_EQ(sledge->GetPositionVec3(), Vector3(22, 0, 20));

    // He first lifts the sledge and then sits down on it, which ends the carrying. It stays at
    // (25, 0, 20), where he was at that time, while he walks on to x = 40.
    for (const bool carries : {true, false}) sledge->VehicleLoadPlayer(bearer.Get(), "head", "", {}, false, carries, false);
    sledge->VehicleUnloadPlayer(1, bearer.Get(), false);
    bearer->SetAgentPos({40, 0, 20});
    bearer->CommonUpdate();
    EXPECT_EQ(sledge->GetPositionVec3(), Vector3(25, 0, 20)) << "he had sat down on it meanwhile";
}

// The bone that is followed may vanish with an old body and come back in a new one, so it has to
// be looked up again. Both directions are covered: a vehicle on a player's bone and a player on a
// vehicle's bone.
TEST_F(PlayerTest, WhoIsCarriedFollowsANewBodyThatComesLate)
{
    const auto bearer = Spawn<EntityPlayer>(1), rider = Spawn<EntityPlayer>(2);
    const auto sledge = Spawn<Draxen::Entites::EntityVehicle>(3), swing = Spawn<Draxen::Entites::EntityVehicle>(4);
    for (Entity* entity : std::initializer_list<Entity*>{bearer.Get(), swing.Get()}) GiveModel(*entity);
    sledge->VehicleLoadPlayer(bearer.Get(), "head", "", {}, false, true, false);
    swing->VehicleLoadPlayer(rider.Get(), "", "head", {}, false, false, false);
    for (const float height : {0.0f, 3.0f}) {  // no body, then a higher one
        // The first round destroys both skeletons, the second builds new ones whose head is 3 up.
        // The new root has to be stored in skeletonRoot as well, since the bones are searched from
        // there.
        for (const auto& entity : {bearer->skeletonView(), swing->skeletonView()}) {
            if (height == 0)
                DestroyNow(&entity->skeletonRoot->gameObject());
            else
                AddNode("head", *(entity->skeletonRoot = AddNode("Bip001", *entity->transform)), {0, height, 0});
        }
        bearer->CommonUpdate();
        swing->CommonLateUpdate();
        if (height > 0) EXPECT_EQ(sledge->GetPositionVec3().y, height);
        // Without a bone the rider falls back to the height of the swing itself, 0; with the new
        // one he is raised to 3.
        EXPECT_EQ(rider->GetPositionVec3().y, height);
    }
}

// A swing passes its rotation to its riders, except to those for whom SetForbidUpdateRot was
// called with their id. Their position follows in either case.
TEST_F(PlayerTest, ASwingTurnsItsRidersUnlessTheyAreToLookAhead)
{
    const Held<EntityPlayer> rider = Spawn<EntityMainPlayer>(1), guest = Spawn<EntityPlayer>(2);
    const auto swing = Spawn<Draxen::Entites::EntityVehicle>(3, {30, 0, 30});
    GiveModel(*swing);
    swing->isSwing = true;
    for (const auto& passenger : {rider, guest})
        swing->VehicleLoadPlayer(passenger.Get(), "", "head", {0, 1, 0}, false, false, false);
    // Id 2 is the guest, so the turn to 90 reaches only the rider.
    swing->SetForbidUpdateRot(2, true);
    swing->FaceTo(90);
    swing->CommonUpdate();
    EXPECT_NEAR(rider->positionAgent->eulerAngles().y, 90, 0.01f);
    EXPECT_NEAR(guest->positionAgent->eulerAngles().y, 0, 0.01f);
    // The swing's y of 0, its head bone at 1.8 and the offset of 1 add up to 2.8.
    EXPECT_EQ(guest->GetPositionVec3(), Vector3(30, 2.8f, 30));

    // The swing now leans by 20 as well. When the rider gets off only the turn of 90 may remain,
    // or he would walk on at a slant.
    swing->SetAgentRotation(Quaternion::Euler(20, 90, 0));
    swing->CommonUpdate();
    swing->VehicleUnloadPlayer(1, rider.Get(), false);
    EXPECT_LT(Vector3::Distance(rider->positionAgent->eulerAngles(), {0, 90, 0}), 0.1f) << "he stands upright";
    // With true as the last argument the unload also puts him at the swing's own position.
    swing->VehicleUnloadPlayer(1, rider.Get(), true);
    EXPECT_EQ(rider->GetPositionVec3(), Vector3(30, 0, 30));
}

// States may change before there is an animator to show them. Floating needs one and is refused
// without it, while the jump is remembered and must show as soon as the animator arrives.
TEST_F(PlayerTest, ANewBodyLearnsWhatItsCharacterDoes)
{
    const auto player = Spawn<EntityPlayer>(1);
    GiveModel(*player);
    player->ChangeFloatingState(true);  // only with an animator
    player->SetJumpState(true);         // while the body loads
    const auto animator = GiveAnimator(*player, {"idle_p", "die"});
    EXPECT_FALSE(player->CheckFloatingState());

    AnimatorController& controller = *controllers.back();
    // The two added layers are copies of the first, so only their names matter. FindPlaces runs
    // after the names are set and before the animator gets the controller.
    controller.layers.resize(3, controller.layers[0]);
    controller.layers[1].name = Draxen::Game::AnimatorNames::DISENGAGE_IDLE_LAYER;
    controller.layers[2].name = Draxen::Game::AnimatorNames::DISENGAGE_RUN_LAYER;
    controller.FindPlaces();
    animator->SetController(&controller);
    player->animatorView()->InitAnimatorView(false, false, 1, animator.Get());
    // The weights are brought up to date on each call and returned for the standing and the
    // running layer.
    const auto weights = [&] {
        player->animatorView()->SetDisengageLayer();
        return std::pair{animator->LayerWeight(1), animator->LayerWeight(2)};
    };
    const std::pair<float, float> standing{1, 0}, running{0, 1}, neither{0, 0};
    // The jump from before the animator existed is still on, and it uses the running layer. After
    // it he stands; swimming and death take the weight from both layers.
    EXPECT_EQ(weights(), running);
    player->SetJumpState(false);
    EXPECT_EQ(weights(), standing);
    player->UpdateEntitySwimState(true);
    EXPECT_EQ(weights(), neither);
    player->UpdateEntitySwimState(false);
    EXPECT_EQ(weights(), standing);
    player->UpdateEntityDeadState(true, 0, 0);
    EXPECT_EQ(weights(), neither);
}

// Death forbids animation, and reviving allows it again only if no other mode needs the ban.
TEST_F(PlayerTest, TheRevivedMayMoveAgainUnlessTheyFlyOrDive)
{
    const auto player = Spawn<EntityPlayer>(1);
    GiveModel(*player);
    GiveAnimator(*player, {"idle_p", "die", "fly_idle", "dive_idle"});
    for (const auto& [isFly, isInDiving] : {std::pair{false, false}, {true, false}, {false, true}}) {
        player->UpdateEntityDeadState(true, 0, 0);
        EXPECT_TRUE(player->animatorView()->forbidAnim());
        player->UpdateEntityDeadState(false, 0, 0);
        // The mode is set after the end of death but before OnAliveAction, so that call has to
        // look at the modes of the moment and not at those from when he died.
        SetMode(*player, MovementMode::Fly, isFly);
        SetMode(*player, MovementMode::Dive, isInDiving);
        player->OnAliveAction();
        EXPECT_EQ(player->animatorView()->forbidAnim(), isFly || isInDiving);
    }
}

// Every case puts one player through a row of changes and then asks him to wave. If a mode still
// holds him, the wave is refused and the mode's own pose stays; otherwise he waves.
TEST_F(PlayerTest, TheEndOfOneModeKeepsThePoseOfAnother)
{
    using Change = std::function<void(EntityPlayer&)>;
    const Change swim = [](auto& player) { player.ChangeSwimState(true, false, false, 0); };
    // Lifts the ban on animation as the scripts can do, while he is still in the water.
    const Change free = [](auto& player) { player.SetForbidAnim(false); };
    const Change leaveWater = [](auto& player) { player.ChangeSwimState(false, false, false, 0); };
    const Change dive = [](auto& player) { player.ChangeDivingState(true, true); };
    const Change fly = [](auto& player) { player.ChangeFlyState(true), player.EnterEngage(false); };
    const Change showFlight = [](auto& player) { player.ChangeFlyShow(true, ""); };
    const Change floatAWhile = [](auto& player) { player.ChangeFloatingState(true), player.ChangeFloatingState(false); };
    const Change die = [](auto& player) { player.UpdateEntityDeadState(true, 0, 0); };
    const Change revive = [](auto& player) { player.UpdateEntityDeadState(false, 0, 0), player.OnAliveAction(); };
    // A swimmer who dies and is revived returns to swim_idle, as the water bans the wave again. If
    // he was freed before he died, the revival must not renew that ban, and he waves.
    const struct {
        const char* what;
        std::vector<Change> changes;
        const char* pose;  // after he was asked to wave
    } cases[] = {{"a diver has floated", {dive, floatAWhile}, "dive_idle"},
                 {"a flier has floated", {fly, floatAWhile}, "fly_engage"},
                 {"a dead one leaves the water", {swim, die, leaveWater}, "die"},
                 {"a swimmer is revived", {swim, die, revive}, "swim_idle"},
                 {"a swimmer whom the scripts have freed is revived", {swim, free, die, revive}, "wave"},
                 {"a revived swimmer leaves the water", {swim, die, revive, leaveWater}, "wave"},
                 {"one who doesn't fly has shown it", {showFlight, swim, leaveWater}, "wave"}};
    uint32_t id = 1;
    // Each case has a new player with a new id, so no mode is carried from one to the next.
    for (const auto& [what, changes, pose] : cases) {
        const auto player = Spawn<EntityPlayer>(id++);
        GiveModel(*player);
        const auto animator =
            GiveAnimator(*player, {"idle_p", "wave", "die", "swim_idle", "dive_idle", "fly_engage", "fly_show"});
        for (const Change& change : changes) change(*player);
        player->PlayAnimation("wave", 0, 0);
        Play();
        EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash(pose)) << what;
    }
}

// The same vehicle is carried by one player and seats another. When the passenger gets off, he
// alone is freed, and the bearer keeps his hold on it.
TEST_F(PlayerTest, WhoeverSitsOnACarriedVehicleIsFreeOnceHeGetsOff)
{
    const auto bearer = Spawn<EntityPlayer>(1), passenger = Spawn<EntityPlayer>(2);
    const auto litter = Spawn<Draxen::Entites::EntityVehicle>(3, {30, 0, 30});
    litter->VehicleLoadPlayer(bearer.Get(), "", "", {}, false, true, false);
    litter->VehicleLoadPlayer(passenger.Get(), "", "", {}, false, false, false);
    litter->VehicleUnloadPlayer(2, passenger.Get(), false);
    EXPECT_FALSE(passenger->IsForbidPosSync() || passenger->vehicleForbidMoveAnim);
    EXPECT_EQ(litter->GetPositionVec3(), Vector3(30, 0, 30));
    EXPECT_TRUE(bearer->hasVehicleEnt);
}

// The paired action and the cart both hold the rider. The end of the action lifts its own hold,
// but the cart must still carry him along and keep his legs still.
TEST_F(PlayerTest, ARiderStaysSeatedAfterAPairedAction)
{
    const auto partner = Spawn<EntityPlayer>(1), rider = Spawn<EntityPlayer>(2);
    const auto cart = Spawn<Draxen::Entites::EntityVehicle>(3, {30, 0, 30});
    cart->VehicleLoadPlayer(rider.Get(), "", "", {}, false, false, false);
    partner->StartDoubleInteractiveAction(rider.Get(), false);
    partner->StopDoubleInteractiveAction();
    cart->CommonLateUpdate();
    EXPECT_EQ(rider->GetPositionVec3(), cart->GetPositionVec3());
    EXPECT_TRUE(rider->vehicleForbidMoveAnim);
}

// On a vehicle with copyVehicle the player's movement goes to the boat and he stays on its bone. A
// second vehicle that he carries or boards in the meantime must not be mixed up with it.
TEST_F(PlayerTest, TheMainPlayerSitsStillOnAVehicleThatCopiesHisMoves)
{
    const auto me = Spawn<EntityMainPlayer>(1);
    const auto sledge = Spawn<Draxen::Entites::EntityVehicle>(2), boat = Spawn<Draxen::Entites::EntityVehicle>(4, {30, 0, 30});
    GiveModel(*boat);
    sledge->VehicleLoadPlayer(me.Get(), "", "", {}, false, true, false);  // it stays on the shore
    boat->copyVehicle = true;
    boat->VehicleLoadPlayer(me.Get(), "", "head", {}, false, false, false);
    Play(0.2f);
    EXPECT_EQ(boat->GetPositionVec3(), Vector3(30, 0, 30));
    // Time passes but nobody steers, so the boat may not drift; he sits at the head bone, 1.8
    // above it.
    EXPECT_EQ(me->GetPositionVec3(), Vector3(30, 1.8f, 30));

    EntityMainPlayer::logicControl = false;
    // The place is given to him but meant for the boat: it goes to (32, 0, 30) and turns to 90,
    // and he ends 1.8 above it instead of at the height that was set.
    me->SetAgentPositionAndRotation({32, 0, 30, 90});  // as his motor does
    Play(0.2f);
    EXPECT_LT(Vector3::Distance(boat->GetPositionVec3(), {32, 0, 30}), 0.01f);
    EXPECT_LT(Vector3::Distance(me->GetPositionVec3(), {32, 1.8f, 30}), 0.01f);
    EXPECT_NEAR(boat->positionAgent->eulerAngles().y, 90, 0.1f);

    // The boat is lifted without any new movement of his. It must not be drawn back to the height
    // that was last copied.
    boat->SetAgentPosition({32, 3, 30}, false);
    Play(0.2f);
    EXPECT_NEAR(boat->GetPositionVec3().y, 3, 0.01f) << "it hangs until it is driven off";

    const auto raft = Spawn<Draxen::Entites::EntityVehicle>(3, {40, 0, 30});
    // He boards the raft before the boat lets him go. The boat's late unload, even with true at
    // the end, may neither free him nor take him off the raft.
    raft->VehicleLoadPlayer(me.Get(), "", "", {}, false, false, false);
    boat->VehicleUnloadPlayer(1, me.Get(), true);
    Play(0.2f);
    EXPECT_TRUE(me->IsForbidPosSync() && me->vehicleForbidMoveAnim);
    EXPECT_EQ(me->GetPositionVec3(), Vector3(40, 0, 30)) << "he has changed boats";
    EXPECT_NEAR(boat->GetPositionVec3().x, 32, 0.01f);

    raft->VehicleUnloadPlayer(1, me.Get(), false);
    // Now he carries the raft and sits down in the boat. Laying down the raft must end only the
    // carrying, so the boat remains his vehicle with both bans in force.
    raft->VehicleLoadPlayer(me.Get(), "", "", {}, false, true, false);  // he carries it
    boat->VehicleLoadPlayer(me.Get(), "", "", {}, false, false, false);
    raft->VehicleUnloadPlayer(1, me.Get(), false);
    EXPECT_TRUE(me->IsForbidPosSync() && me->vehicleForbidMoveAnim);
    EXPECT_EQ(me->vehicleEntityId, boat->id) << "he drives it on";
}

// The seat is a bone of a scene object that is found by its position. It may be replaced by a
// finer copy while he sits there, and he has to find the copy again at the same place.
TEST_F(PlayerTest, FollowsAStaticVehicleUntilItGetsOff)
{
    const auto player = Spawn<EntityPlayer>(1);
    const auto swing = GameObject::Create("swing");
    swing->transform().SetPosition({22, 0, 22});
    const auto board = AddNode("board", swing->transform(), {0, 1, 0});
    swing->AddComponent<Draxen::StaticVehicle>();

    player->LoadStaticVehicle(22, 0, 22, "board", "", true);
    EXPECT_EQ(player->GetPositionVec3(), Vector3(22, 1, 22));
    board->SetLocalPosition({0, 2, 0});
    player->CommonUpdate();
    // The board alone was raised, from 1 to 2, and his update reads its place anew.
    EXPECT_EQ(player->GetPositionVec3(), Vector3(22, 2, 22));

    const auto finer = GameObject::Create("swing, from close by");
    finer->transform().SetPosition({22, 0, 22});
    const auto finerBoard = AddNode("board", finer->transform(), {0, 1.5f, 0});
    DestroyNow(swing.Get());
    // In this update the old swing is gone and the new one isn't a StaticVehicle yet. He has to
    // keep the request through the gap, so that the following update can seat him at 1.5.
    player->CommonUpdate();
    finer->AddComponent<Draxen::StaticVehicle>();
    player->CommonUpdate();
    EXPECT_EQ(player->GetPositionVec3(), Vector3(22, 1.5f, 22));

    player->UnloadStaticVehicle();
    finerBoard->SetLocalPosition({0, 3, 0});
    player->CommonUpdate();
    // The board is now at 3, so any height below 2.5 shows that he no longer follows it.
    EXPECT_LT(player->GetPositionVec3().y, 2.5f);
    DestroyLater(finer.Get());
}

// The end of a dash is put on the ground, whatever height was asked for, and its fourth value
// passes through. Here y = 9 becomes about 0, while x = 21 and 45 stay.
TEST_F(PlayerTest, ADashKeepsToTheGroundAndRefusesAnEndlessWay)
{
    const auto player = Spawn<EntityPlayer>(1);
    const Vector4 end = player->GetMoveSkillPos({20, 0.5f, 20}, {21, 9, 20, 45});
    EXPECT_FLOAT_EQ(end.x, 21);
    EXPECT_NEAR(end.y, 0, 0.1f);
    EXPECT_EQ(end.w, 45);

    // A target this far away is refused: he stays at the x of the start, 20, and it is logged
    // once.
    EXPECT_EQ(player->GetMoveSkillPos({20, 0, 20}, {1e30f, 0, 20, 0}).x, 20);
    EXPECT_EQ(log.Take("out of range"), 1);
}

// Only one bitten body may exist at a time. A new one replaces the former, and both the end of the
// bite and the end of the player remove the one that is left.
TEST_F(PlayerTest, BitesLeaveNoCopyBehind)
{
    const auto player = Spawn<EntityPlayer>(1);
    const Ref<GameObject> first = GameObject::Create("first"), second = GameObject::Create("second");
    player->OnInstantiateBiteBody(first, "head");
    player->OnInstantiateBiteBody(second, "head");
    // Destruction is only queued until this call, so the references can't be judged before it.
    DestroyPending();
    EXPECT_FALSE(first);
    EXPECT_TRUE(second);

    player->StopBitten();
    DestroyPending();
    EXPECT_FALSE(second);

    const Ref<GameObject> third = GameObject::Create("third");
    player->OnInstantiateBiteBody(third, "head");
    player->OnDestroyEntity();
    DestroyPending();
    EXPECT_FALSE(third);
}
