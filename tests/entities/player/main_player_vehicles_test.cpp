/*
 * Drives the main player through boarding, changing and leaving vehicles in the sample game, and
 * checks that the camera, the two models and his position end where they belong. The steps are
 * mostly script calls through Run; Play lets game time pass, and the expectations then read the
 * C++ objects those scripts have changed. While he sits, the vehicle's model can hang below his
 * modelRoot and his own skeleton below that model, so each way out has to undo both links. Several
 * calls often share one Run, so that the later one meets the earlier one before any frame has
 * passed.
 */
#include "player_in_game_fixture.h"

#include "app/const/layer_define.h"
#include "camera/view/camera_hit_check.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/main_player_config.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"

// A sprint or dodge may begin on foot and end aboard. Its end must then keep the height that the
// vehicle asked for, and not bring back the one from before the sprint. The same is checked for a
// seat height, a vehicle without a height, flight and water.
TEST_ALONE(PlayerInGameTest, TheCameraKeepsTheHeightOfAVehicleWhenASprintOrDodgeEndsAboard)
{
    // The height is relative to the player, so moving him doesn't disturb it. The three seconds
    // let the camera settle before it is read.
    const auto height = [&] {
        Play(3);
        return CameraManager::worldCamera()->transform().position().y - me->GetPositionVec3().y;
    };
    const float onFoot = height();
    Run("me:SetVehicleStatus(true, 0, 2.5)");
    const float aboard = height();
    EXPECT_GT(aboard, onFoot + 0.5f);
    // Three starts and two ends give six pairs. In each he gets off, starts on foot and boards
    // again before the end arrives, all within one Run.
    for (const char* start : {"me:StartSprint()", "me:SprintJump()", "me:DodgeJump()"}) {
        for (const char* end : {"me:StopDodge()", "me:OnDodgeEnd(false)"}) {
            Run(Format("me:SetVehicleStatus(false, 0, 0) {0} me:SetVehicleStatus(true, 0, 2.5) {1}", start, end));
            EXPECT_NEAR(height(), aboard, 0.01f) << start << end;
        }
    }
    Run("me:SetVehicleStatus(false, 0, 0) me:DodgeJump()");
    Play(0.2);
    Run("me:StopDodge()");
    EXPECT_NEAR(height(), onFoot, 0.01f);

    // The same six pairs with a seated camera height. It is set again after the start, so the end
    // meets a height that is newer than the move it finishes.
    Run("Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0.8)");
    const float seated = height();
    for (const char* start : {"me:StartSprint()", "me:SprintJump()", "me:DodgeJump()"}) {
        for (const char* end : {"me:StopDodge()", "me:OnDodgeEnd(false)"}) {
            Run(Format("{0} Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0.8) {1}", start, end));
            EXPECT_NEAR(height(), seated, 0.01f) << start << end;
        }
    }
    Run("Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0)");
    // The dodge gets a camera height of its own, 0.6, and the vehicle a height of 0. The end must
    // lead back to the height on foot and leave neither the 0.6 nor a vehicle height behind.
    me->dodgeTargetY = 0.6f;
    Run("me:DodgeJump() me:SetVehicleStatus(true, 0, 0) me:StopDodge()");
    EXPECT_NEAR(height(), onFoot, 0.01f) << "a vehicle without a height of its own";

    Run("me:SetVehicleStatus(false, 0, 0) dz.me:onSetFlyState(true)");
    const float aloft = height();
    Run("me:DodgeJump() me:StopDodge()");
    EXPECT_NEAR(height(), aloft, 0.01f);
    Run("dz.me:onSetFlyState(false)");
    // The result is not needed, only the three seconds in it: the camera has to come down from the
    // flight before the swim is measured.
    height();
    Run("me:DodgeJump() me:ChangeSwimState(true, false, true, 1) me:StopDodge()");
    Play(0.3);
    // Read 0.3 seconds after the dive began and compared with the height three seconds later. The
    // camera must still be above its final height, so it may not drop too low first and rise
    // again.
    const float sinking = CameraManager::worldCamera()->transform().position().y - me->GetPositionVec3().y;
    EXPECT_GT(sinking, height()) << "no deeper than the water asks for";
}

// With true as the fifth argument of VehicleLoadPlayer the cart's model moves below the player's
// modelRoot and his skeleton below that model. Whatever happens in between, leaving must return
// the model to the cart and the skeleton to the player.
TEST_ALONE(PlayerInGameTest, AVehicleThatHangsOnThePlayerAlwaysGetsItsModelBack)
{
    Run("cart = bring('Vehicle', 20001, Vector3(2, 0, -18))");
    Play(1);
    const auto cart = AppFacade::entityManager->GetEntity(20001);
    // Both roots are kept here because their parents change throughout the test, and the checks
    // compare where these same two nodes hang.
    const Ref<Transform> model = cart->skeletonView()->skeletonRoot, body = me->skeletonView()->skeletonRoot;
    Run(Format("cart:ChangeVehicleLayer({0})", LayerDefine::LAYER_MAIN_PLAYER));
    const auto board = [&](const char* seat) {
        Run(Format("cart:VehicleLoadPlayer(me, '', '{0}', Vector3(0, 0, 0), true, false, false)", seat));
    };
    const auto leave = [&] {
        // He is hidden first, while the model may still hang on him. The layer check below then
        // shows that the model doesn't stay hidden after it has left him.
        Game::CameraHitCheck::HideMainPlayer();
        Run("cart:VehicleUnloadPlayer(me.id, me, false)");
        Play(0.2);
        EXPECT_EQ(model->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER) << "it shows again, also without him";
        EXPECT_EQ(model->parent(), cart->modelRoot.Get());
        EXPECT_EQ(body->parent(), me->modelRoot.Get());
        EXPECT_FALSE(me->hasVehicleEnt);
    };

    // With an unknown bone the model still moves over to the player, but he isn't seated. The
    // unload must bring the model home in that case too.
    for (const auto& [seat, seated] : {std::pair{"Bip001 Head", true}, {"no such bone", false}}) {
        board(seat);
        Play(0.2);
        EXPECT_EQ(model->parent(), me->modelRoot.Get());
        // The whole conjunction is compared with seated: for the known bone both parts must hold,
        // for the unknown one it is enough that they don't hold together.
        EXPECT_EQ(body->IsChildOf(*model) && me->hasVehicleEnt, seated);
        leave();
    }

    // He is loaded four times without an unload, changing between the two ways of sitting, once
    // with half a second between the calls and once with no time at all. A height that added up
    // from call to call would lift him past the limit of 2.
    for (const double seconds : {0.5, 0.0}) {
        for (const char* withPlayer : {"true", "false", "true", "false"}) {
            Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)", withPlayer));
            Play(seconds);
        }
        Play(0.5);
        EXPECT_LT(me->GetPositionVec3().y, 2) << "he stays on the cart, however he sits there";
        leave();
    }

    for (const char* withPlayer : {"true", "false"}) {
        // The first call seats him on the cart, the second has him pull it, both by the head bone.
        // If both links stayed, each would lift the other in every update and his height would
        // grow.
        for (const char* pulls : {"false", "true"})
            Run(Format("cart:VehicleLoadPlayer(me, 'Bip001 Head', 'Bip001 Head', Vector3(0, 0, 0), {0}, {1}, false)", withPlayer,
                       pulls));
        Play(0.2);
        EXPECT_LT(me->GetPositionVec3().y, 2) << "they don't carry each other";
        leave();
    }

    Run("wagon = bring('Vehicle', 20002, Vector3(-4, 0, -15))");
    for (const bool hangs : {true, false}) {
        Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)",
                   hangs ? "true" : "false"));
        // He boards the wagon before the cart lets go of him, so the cart's unload comes late. It
        // may take back its own model but not touch his new seat, which is at the wagon's x of -4.
        Run(R"(wagon:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), true, false, false)
               cart:VehicleUnloadPlayer(me.id, me, true))");
        Play(0.2);
        EXPECT_EQ(model->parent(), cart->modelRoot.Get());
        EXPECT_EQ(me->vehicleEntityId, 20002u) << "he has changed from one to the other";
        EXPECT_FALSE(me->IsForbidPosSync()) << "that one moves with him";
        EXPECT_NEAR(me->GetPositionVec3().x, -4, 0.1f);
        Run("wagon:VehicleUnloadPlayer(me.id, me, false)");
        leave();
    }

    // Here he sits in the cart and then starts to pull the wagon. Leaving the cart must free his
    // walking animation while the wagon stays his vehicle.
    Run(R"(cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), false, false, false)
           wagon:VehicleLoadPlayer(me, 'Bip001 Head', '', Vector3(0, 0, 0), true, true, false)
           cart:VehicleUnloadPlayer(me.id, me, false))");
    Play(0.2);
    EXPECT_TRUE(me->hasVehicleEnt && !me->vehicleForbidMoveAnim) << "he takes the wagon along on foot";
    me->SetAgentPos({1, 0, -20});  // as the logic does after his update
    // Only the late update runs after the move, so it alone has to bring the wagon to his new
    // position.
    AppFacade::entityManager->CommonLateUpdate();
    EXPECT_EQ(AppFacade::entityManager->GetEntity(20002)->GetPositionVec3(), me->GetPositionVec3());
    Run("wagon:VehicleUnloadPlayer(me.id, me, false)");

    Run("dz.me:setRide(true)");
    Play(0.2);
    // On a mount his skeleton hangs below the mount, not below his modelRoot. Leaving the cart
    // must return it to this parent.
    const Ref<Transform> saddle = body->parent();
    board("Bip001 Head");
    Play(0.2);
    Run("cart:VehicleUnloadPlayer(me.id, me, false)");
    EXPECT_EQ(body->parent(), saddle.Get());
    board("Bip001 Head");
    // The mount goes, comes and goes while he sits in the cart. Each change moves his skeleton,
    // and the last must leave it in the cart's model.
    for (const char* mounted : {"false", "true", "false"}) {
        Run(Format("dz.me:setRide({0})", mounted));
        Play(0.2);
    }
    EXPECT_TRUE(body->IsChildOf(*model)) << "he has dismounted in the cart";
    leave();

    me->modelView->forceSyncLoad = false;
    Run("dz.me:dress {hair = 2}");  // the boarding waits behind this load
    board("Bip001 Head");
    // He leaves while the boarding is still waiting. The checks in leave then fail if the boarding
    // is carried out after all once the load is done.
    leave();

    TransformEx::ChangeLayersRecursively(*model, LayerDefine::LAYER_HIDE_ENTITY);  // it stands at the lens
    board("Bip001 Head");
    Play(1);
    EXPECT_EQ(model->gameObject().layer, cart->gameObject->layer) << "he sees what he rides";
    Run("dz.me:remove()");
    Play(0.1);
    // The player is gone, and the model hung below him. It must have been moved back before his
    // objects were destroyed, or there would be nothing left to check.
    ASSERT_TRUE(model);
    EXPECT_EQ(model->parent(), cart->modelRoot.Get());
}

// The seat he asks for first doesn't exist yet, so that request stays open while he sits down on
// the second one. When the first seat appears, the old request must not fetch him.
TEST_ALONE(PlayerInGameTest, WhoSitsDownElsewhereStaysThereWhenHisFirstSeatIsLoaded)
{
    const auto addSeat = [](const char* place) {
        Run(
            Format("local seat = Host.GameObject.Create('seat') seat.transform.position = Vector3({0}) "
                   "seat:AddComponent('Draxen.StaticVehicle')",
                   place));
    };
    addSeat("3.5, 0, -18");
    Run("me:PlayOuterAction('', '10004_wave', true, true, 0, false) me:LoadStaticVehicle(1.5, 0, -22, '', '', true)");
    Run("me:LoadStaticVehicle(3.5, 0, -18, '', '', true)");
    // Only now is there a seat at the place of the first request.
    addSeat("1.5, 0, -22");
    Play(2.5);
    EXPECT_EQ(Lua<Vector3>("me.positionAgent.position"), Vector3(3.5f, 0, -18));
}

// The cart is destroyed with the rider aboard, for both ways of sitting. With true his skeleton
// hangs inside the cart's model and would be destroyed with it if it weren't moved out first.
TEST_ALONE(PlayerInGameTest, AVehicleThatIsRemovedLetsItsRidersGo)
{
    for (const bool withPlayer : {true, false}) {
        Run("cart = bring('Vehicle', 20001, Vector3(2, 0, -18))");
        Play(1);
        const Ref<Transform> body = me->skeletonView()->skeletonRoot;
        Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)",
                   withPlayer ? "true" : "false"));
        Play(0.2);
        Run("cart:OnDestroyEntity()");
        Play(0.2);
        ASSERT_TRUE(body) << withPlayer;
        EXPECT_EQ(body->parent(), me->modelRoot.Get());
        EXPECT_FALSE(me->hasVehicleEnt || me->vehicleForbidMoveAnim || me->IsForbidPosSync());
    }
}

// The vehicle comes from his own view record and not from a vehicle entity. A hit shakes his body
// by its local position, which also holds the seat, so the shake has to add to the seat and then
// give it back exactly.
TEST_ALONE(PlayerInGameTest, WhoIsHitInAVehicleOfHisOwnRecordKeepsHisSeat)
{
    me->viewInfo->vehicleInfo = Entites::VehicleInfo{
        .modelId = 60003, .reverse = true, .hangData = Entites::HangData{.attachHp = "Bip001 Pelvis", .hangHp = "HP_seat"}};
    me->ChangeVehicle(me->viewInfo.Get());
    Play(0.5);
    const Transform& body = *me->skeletonView()->skeletonRoot;
    const Vector3 seat = body.localPosition();
    EXPECT_LT(seat.y, -0.8f) << "his hips are on it";

    // The curve is 1 from start to end, so the body is raised by the same amount whenever it is
    // looked at: 0.1 seconds into the shake it is 1 above the seat.
    me->config->knockDownHitCurve = AnimationCurve::Linear(0, 1, 1, 1);
    me->StartDamageShake(0, 1, 1, 0.3f, true);
    Play(0.1);
    EXPECT_NEAR(body.localPosition().y, seat.y + 1, 0.01f);
    Play(0.3);
    EXPECT_EQ(body.localPosition(), seat);
}
