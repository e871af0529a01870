/*
 * Checks how an entity and the model it wears keep in step: poses, flight and ride events,
 * trailing weapons and the controllers that addons and weapons bring along. In the fighter tests
 * the entity moves an agent transform, the model hangs below it, and the entity's id in the model
 * links the two. A test edits the shared record, applies it with Change and reads clips, positions
 * or notes taken by callbacks. Controller counts cover the whole manager, so they are compared
 * with an earlier count. The last two tests do without a fighter and watch allocations and a
 * restart.
 */
#include "character/animation/controller/playable_controller.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "entities/player/entity_player.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/passes.h"
#include "support/allocations.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Entites;

namespace
{

constexpr int Horse = 40001, Wings = 40002, Zither = 50001;

/// A fighter who wears the sample's person, and whom the test moves itself.
class FighterTest : public ModelTest
{
protected:
    // The order matters: the agent must exist before the model is hung on it, and the fighter
    // needs his proxy before his id is copied into the model. Both directions are linked,
    // modelView from the fighter and entityId from the model.
    void SetUp() override
    {
        ModelTest::SetUp();
        const auto shell = GameObject::Create("shell");
        fighter = Make<EntityPlayer>(shell.Get());
        Transform& agent = GameObject::Create("agent")->transform();
        agent.SetParent(&shell->transform());
        fighter->SetPositionAgent(&agent);
        fighter->SetProxy(77, record.Get());
        fighter->moveSpeed = 6;

        model = fighter->modelView = NewModel();
        model->entityId = fighter->id;
        model->modelRoot->SetParent(&agent);
        fighter->modelRoot = model->modelRoot;
    }
    // Applies the record as it stands now and waits for the loads. Edits to the record have no
    // effect on the model until this or ChangeModel is called.
    void Change()
    {
        model->ChangeModel(record.Get());
        Settle(model);
    }
    static int Controllers() { return AppFacade::playableManager->controllerCount(); }

    // The handle is constant, but the record behind it is changed freely. It is made with the
    // fixture, before SetUp runs, which passes it to the proxy.
    const Record record = Person();
    Held<EntityPlayer> fighter;
    Ref<ModelView> model;
};

}

TEST_ALONE(FighterTest, WingsUnfoldAndThenLetHimMove)
{
    std::string notes;
    // Both callbacks write to one string, so the final comparison checks the order and number of
    // the events as well as their values.
    fighter->actionChangeFlyMode = [&](bool on) { notes += on ? "up " : "down "; };
    fighter->eventVehicleTaskFinished = [&](bool isSingle) { notes += isSingle ? "single " : "none "; };
    Change();
    fighter->flyForbidMove = true;
    RideFlyInfo& wings = record->rideFlyInfo.emplace();
    wings.modelId = Wings, wings.modelScale = 2, wings.isWing = true;
    wings.hangData.emplace().attachHp = "HP_back";
    fighter->ChangeSwimState(true, true, false, 0);  // he is still on his way into the water
    Change();

    const auto node = model->GetFlyRideTransform();
    // The wings start almost invisibly small, although their record asks for a scale of 2. They
    // are still unfolding at 0.9 s, when he may not move, and are done by 1.4 s.
    EXPECT_EQ(node->localScale().x, 0.001f);
    Play(0.9);
    // While the wings grow, their own HP_back must stay on that of the body, or they would drift
    // off his back.
    EXPECT_EQ(node->Find("HP_back")->position(), model->skeletonView->GetBone("HP_back")->position());
    EXPECT_TRUE(fighter->flyForbidMove);
    Play(0.5);
    EXPECT_FALSE(fighter->flyForbidMove);
    EXPECT_EQ(model->animatorView()->GetCurStateClipName(0), "10004_hover");
    fighter->ChangeSwimState(false, false, false, 0);
    model->ChangeRideFly(nullptr);
    Settle(model);
    EXPECT_EQ(notes, "up single down none ");

    RideFlyInfo stack;
    stack.hangData.emplace().attachHp = "HP_ride";
    stack.stackRideInfo.emplace().infoList = {{Horse, 0, 1}};
    for (const bool isForStack : {false, true}) {
        Change();
        auto next = isForStack ? std::make_unique<RideFlyInfo>(stack) : nullptr;
        // On landing, the callback destroys the very info that was passed to ChangeRideFly and
        // starts another ride from inside that call. So ChangeRideFly must not read its argument
        // after the event, nor overwrite the newer request.
        fighter->actionChangeFlyMode = [&](bool on) {
            if (on) return;
            next = nullptr;
            model->ChangeRideFly(&stack);
        };
        model->ChangeRideFly(next.get());
        Settle(model);
        EXPECT_TRUE(model->isInRide) << "he mounts as soon as he has landed";
    }

    // Neither missing hang data nor empty hang data gives the wings a place. The flag is set
    // beforehand and must be cleared by the change itself, as no time is played for unfolding.
    for (const bool isPlaceless : {true, false}) {
        fighter->flyForbidMove = true;
        wings.hangData = isPlaceless ? std::optional<HangData>() : HangData();
        Change();
        EXPECT_FALSE(fighter->flyForbidMove) << "wings without a place can't hold him";
    }
}

TEST_ALONE(FighterTest, ASwimmerSitsDownOnEveryMountAndTheDeadOnceTheyAreRevived)
{
    const auto pose = [&] {
        Play(0.2f);
        return model->animatorView()->GetCurStateClipName(0);
    };
    const auto mount = [&](float scale, const char* seat) {
        RideFlyInfo& horse = record->rideFlyInfo.emplace();
        horse.modelId = Horse, horse.modelScale = scale;
        horse.hangData.emplace().attachHp = "HP_ride";
        horse.hangData->anim = seat;
        Change();
    };
    Change();
    fighter->ChangeSwimState(true, true, false, 0);
    // He is still swimming throughout both rounds, so sitting down must win over swimming with a
    // second mount of another size, too.
    for (const float scale : {1.0f, 2.0f}) {
        mount(scale, "");
        EXPECT_EQ(pose(), "10004_ride");
        record->rideFlyInfo.reset();
        Change();
    }
    model->shaderView->entity = fighter;
    model->shaderView->LowUpdateTick(0);
    // The hair is replaced between two ticks: the first has seen him in the water with the old
    // hair, and the second sees him out of it with the new. The change back must therefore reach a
    // renderer that the first tick never met.
    record->modelInfo->hair = 2;
    Change();
    fighter->ChangeSwimState(false, false, false, 0);
    model->shaderView->LowUpdateTick(0);
    EXPECT_EQ(model->hairPartModel->skinnedMeshRenderer->sharedMaterial()->renderQueue(), 3000)
        << "new hair as he leaves the water isn't drawn as under water";

    fighter->ChangeDivingState(true, true);
    mount(1, "");
    EXPECT_EQ(pose(), "10004_ride") << "a diver, too";
    // Here the dive begins when he already sits on the mount, whereas above he was diving before
    // it came. Both orders must end in the riding pose.
    fighter->ChangeDivingState(false, false);
    fighter->ChangeDivingState(true, true);
    EXPECT_EQ(pose(), "10004_ride") << "and he dives with it";
    record->rideFlyInfo.reset();
    Change();
    EXPECT_EQ(pose(), model->animatorView()->GetClipNameByState("dive_idle"));
    fighter->ChangeDivingState(false, false);
    fighter->PlayAnimation("idle_p", 0, 0);

    fighter->UpdateEntityDeadState(true, 0, 0);
    fighter->ChangeRideState(true);
    // The mount arrives while he is dead, so its pose has to be kept for later. It asks for
    // dive_idle instead of the usual seat, which lets the check after his revival tell this
    // mount's pose from the ordinary one.
    mount(1, "dive_idle");
    EXPECT_EQ(pose(), "10004_die") << "the dead stay as they lie";
    fighter->UpdateEntityDeadState(false, 0, 0);
    fighter->OnAliveAction();
    EXPECT_EQ(pose(), model->animatorView()->GetClipNameByState("dive_idle")) << "the pose of that mount";
    fighter->ChangeRideState(false);
}

TEST_ALONE(FighterTest, HeSitsAndStandsInTheVeryFrameInWhichHeGetsOnAndOff)
{
    std::string poses;
    // The clip is read inside the event, with no time played in between. A pose that changed a
    // frame later would put the previous clip into the string.
    fighter->actionChangeRideMode = [&](bool) { poses += model->animatorView()->GetCurStateClipName(0).value_or("none") + ' '; };
    for (int i = 0; i < 2; ++i) {
        RideFlyInfo& horse = record->rideFlyInfo.emplace();
        horse.modelId = Horse;
        horse.hangData.emplace().attachHp = "HP_ride";
        Change();
        record->rideFlyInfo.reset();
        Change();
    }
    EXPECT_EQ(poses, "10004_ride 10004_idle 10004_ride 10004_idle ");

    // The states are set directly, without any model to ride or fly with, so ending them must
    // bring back the idle pose on its own.
    for (const auto change : {&MovableEntity::ChangeRideState, &MovableEntity::ChangeFlyState}) {
        (fighter.Get()->*change)(true);
        model->animatorView()->UpdateParamValues();  // as a new body does
        Play(0.2f);
        EXPECT_NE(model->animatorView()->GetCurStateClipName(0), "10004_idle");
        (fighter.Get()->*change)(false);
        Play(0.2f);
        EXPECT_EQ(model->animatorView()->GetCurStateClipName(0), "10004_idle") << "also without a mount or wings";
    }

    // The flight reaches the animator and ends again while he is dead. Death hides that ending, so
    // his revival must not bring back the flying pose.
    fighter->UpdateEntityDeadState(true, 0, 0);
    fighter->ChangeFlyState(true);
    model->animatorView()->UpdateParamValues();
    fighter->ChangeFlyState(false);
    fighter->UpdateEntityDeadState(false, 0, 0);
    fighter->OnAliveAction();
    Play(0.2f);
    EXPECT_EQ(model->animatorView()->GetCurStateClipName(0), "10004_idle") << "revived after a flight that ended meanwhile";

    fighter->ChangeFlyState(true);
    model->animatorView()->UpdateParamValues();
    // Swimming begins before the flight ends, so the end of the flight can't show at once. Leaving
    // the water must not uncover the old flying pose.
    fighter->ChangeSwimState(true, false, false, 0);
    fighter->ChangeFlyState(false);
    fighter->ChangeSwimState(false, false, false, 0);
    Play(0.2f);
    EXPECT_EQ(model->animatorView()->GetCurStateClipName(0), "10004_idle") << "he has landed in water and comes out of it";

    RideFlyInfo& wings = record->rideFlyInfo.emplace();
    wings.modelId = Wings, wings.isWing = true;
    wings.hangData.emplace().attachHp = "HP_back";
    fighter->ChangeFlyState(true);
    Change();
    Play(2);
    fighter->ChangeFlyState(false);
    // Riding is announced before the wings are taken off, but the record then holds no mount.
    // Ending the ride state has to lead to idle although no ride was ever loaded.
    fighter->ChangeRideState(true);
    record->rideFlyInfo.reset();
    Change();
    fighter->ChangeRideState(false);
    Play(0.2f);
    EXPECT_EQ(model->animatorView()->GetCurStateClipName(0), "10004_idle") << "he was to ride on, but no mount came";
}

TEST_ALONE(FighterTest, AFormerEntitysModelSpeaksToNoNewerOneWithItsId)
{
    const auto shell = GameObject::Create("newer");
    const auto newer = Make<CombatEntity>(shell.Get());
    newer->SetPositionAgent(&shell->transform());
    // Now two entities share the id that the model carries. The model belongs to the fighter, so a
    // search by id alone could send its events to the wrong one.
    newer->SetProxy(fighter->id, record.Get());
    int changes = 0;
    // Both callbacks share one counter, so either event would spoil the expected zero. The check
    // for the wings' transform proves that there was something to report.
    newer->actionChangeFlyMode = newer->eventVehicleTaskFinished = [&](bool) { ++changes; };
    RideFlyInfo& wings = record->rideFlyInfo.emplace();
    wings.modelId = Wings, wings.isWing = true;
    wings.hangData.emplace().attachHp = "HP_back";
    Change();
    EXPECT_TRUE(model->GetFlyRideTransform());
    EXPECT_EQ(changes, 0);
}

TEST_ALONE(FighterTest, EachAddonEndsItsOwnControllerAndTheEntityNamesTheLatest)
{
    AddonItemInfo addon;
    addon.modelId = Zither, addon.folder = 1, addon.hasAni = true;
    addon.hangData.emplace();
    addon.hangData->attachHp = addon.hangData->hangHp = "HP_back";
    record->addonInfo = {addon, addon};
    // The skip is requested before an addon exists. Loading the addons uses it up, so it can't
    // affect later ones.
    fighter->SkipInteractiveAddonStart();
    EXPECT_TRUE(fighter->addonSkip);
    Change();
    EXPECT_FALSE(fighter->addonSkip);
    const int controllers = Controllers();
    model->ChangeAddonState(1, true, false);
    EXPECT_EQ(Controllers(), controllers);
    const Held<DZ::Animations::PlayableController> latest(fighter->addonController.Get());
    fighter->PlayInteractiveAddonOuterClip("", "50001_idle", false, true);
    Play(0.3);
    // Of the 0.3 s played, more than 0.2 must show on the clip, which leaves room for its start.
    // After the pause the time must stay exactly equal.
    EXPECT_GT(latest->GetOutClipTime(), 0.2);
    fighter->PauseAnim();
    const double pausedAt = latest->GetOutClipTime();
    Play(0.3);
    EXPECT_EQ(latest->GetOutClipTime(), pausedAt);
    fighter->ResumeAnim();

    // A single blank entry ends one controller, and it must not be the one that the entity names.
    // Clearing the list then ends the other, and the entity must name none.
    record->addonInfo = {{}};
    Change();
    EXPECT_EQ(Controllers(), controllers - 1);
    EXPECT_EQ(fighter->addonController.Get(), latest.Get());
    record->addonInfo.clear();
    Change();
    EXPECT_EQ(Controllers(), controllers - 2);
    EXPECT_FALSE(fighter->addonController);
}

TEST_ALONE(FighterTest, AWholeModelChangesOnlyItsController)
{
    const Record whole = Whole();
    model->ChangeModel(whole.Get());
    Settle(model);
    // The skeleton's root is kept for comparison: a new animator may add a controller, but must
    // not replace the body.
    const auto body = model->skeletonView->skeletonRoot;
    const int controllers = Controllers();
    whole->animFolder = Physique;
    whole->animatorName = "10004_ani";
    fighter->ChangeAnimator(whole.Get());
    Settle(model);
    EXPECT_EQ(model->skeletonView->skeletonRoot, body);
    EXPECT_EQ(Controllers(), controllers + 1);
    // A record for another model has to be refused before a load is queued, which is why the queue
    // is checked without a Settle.
    fighter->ChangeAnimator(Whole(Zither).Get());  // not his model
    EXPECT_TRUE(model->queue->IsIdle());
}

TEST_ALONE(FighterTest, ANewControllerTakesOverWeaponPostureAndListeners)
{
    WeaponItemInfo& zither = record->weaponsInfo.emplace_back();
    zither.modelId = Zither, zither.folder = 1;
    zither.hangData.emplace().hangHp = "HP_back";
    zither.hangData->animator = "50001/ani/50001_ani";
    Change();
    ASSERT_TRUE(AppFacade::lookatManager->CreateLookatView(model.Get()));
    const Ref<Game::AnimatorView> former = model->animatorView();
    const auto weapon = former->GetPlayableControllerByType(Game::ANIMATOR_TYPE::WEAPON1);
    ASSERT_TRUE(weapon);
    // He floats before the new controller exists, so the new view must take this state over from
    // the entity or the former view. No later call would tell it.
    fighter->ChangeFloatingState(true);

    record->playableMode = 2;
    record->animClipInfo = {"idle_p", "", "10004_bow"};
    Change();
    const Ref<Game::AnimatorView> view = model->animatorView();
    // A Ref doesn't keep its target alive, so this proves that the old view is gone. Otherwise the
    // checks below might pass on the former controller without any takeover.
    ASSERT_FALSE(former);
    EXPECT_EQ(view->GetPlayableControllerByType(Game::ANIMATOR_TYPE::WEAPON1), weapon);
    EXPECT_TRUE(fighter->CheckFloatingState());
    EXPECT_TRUE(view->forbidAnim()) << "or he would sit down in the air";
    EXPECT_EQ(view->playableController->GetGoalState(0), "fly_idle");
    EXPECT_FALSE(view->playableController->OnChangeClipCallBack.empty());

    record->playableMode = 0, record->animClipInfo.clear();
    Change();
    EXPECT_FALSE(model->animatorView()->playableController->HasReplaceInfo()) << "a plain look has the ordinary clips";
}

TEST_ALONE(FighterTest, AFloatingWeaponMovesAlsoWhenItIsWornAgain)
{
    const Record armed = Person();
    WeaponItemInfo& orb = armed->weaponsInfo.emplace_back();
    orb.modelId = Horse, orb.folder = 1, orb.secondAnim = "character/40001/ani/40001_ani.bytes";
    orb.hangData.emplace().hangOnRoot = 1;
    Dressed(armed);  // his weapon keeps the pool
    // The weapon is put on, taken off and put on again. The last round is the one of interest,
    // since the weapon may then come from the pool instead of a fresh load.
    for (const Record& worn : {armed, record, armed}) {
        model->ChangeModel(worn.Get());
        Settle(model);
        Play(0.5);
    }
    const auto horse = model->GetWeaponTransform(0)->Find("horse");
    const Vector3 before = horse->localPosition();
    Play(0.3);
    EXPECT_NE(horse->localPosition(), before);
}

TEST_ALONE(FighterTest, AFloatingWeaponTrailsUnlessItIsAttachedAndTakesItsControllerAlong)
{
    Change();
    const int controllers = Controllers();
    WeaponItemInfo& orb = record->weaponsInfo.emplace_back();
    orb.modelId = Horse, orb.folder = 1, orb.secondAnim = "character/40001/ani/40001_ani.bytes";
    orb.hangData.emplace().hangOnRoot = 1;
    orb.hangData->hangHp = "HP_back";
    Change();
    const auto node = model->GetWeaponTransform(0);
    // Moves the owner to the given x at once, lets the time pass and returns where the weapon is
    // then. An unchanged result means that the weapon stayed behind.
    const auto placeAfter = [&](float ownerX, double seconds) {
        fighter->positionAgent->SetPosition({ownerX, 0, 0});
        Play(seconds);
        return node->position().x;
    };
    // At a distance of 1 the weapon stays for a whole second. At 2 it still waits through the
    // first 0.3 s, then arrives within two more seconds.
    EXPECT_EQ(placeAfter(1, 1), 0);
    EXPECT_EQ(Controllers(), controllers + 1);
    EXPECT_EQ(placeAfter(2, 0.3), 0);
    EXPECT_NEAR(placeAfter(2, 2), 2, 0.02);
    // The owner climbs 0.03 in each frame. The first 21 frames aren't checked, because the weapon
    // needs time to catch up; after that its rise per frame must match his.
    for (int frame = 0; frame < 60; ++frame) {
        const float before = node->position().y;
        fighter->positionAgent->SetPosition({2, static_cast<float>(frame) * 0.03f, 0});
        Play(FRAME);
        if (frame > 20) EXPECT_NEAR(node->position().y - before, 0.03f, 1e-4) << "it climbs as steadily as he does";
    }
    // The owner is suddenly 18 away, and the weapon must be with him after one frame instead of
    // trailing across the gap.
    EXPECT_EQ(placeAfter(20, FRAME), 20);

    std::string heard;
    fighter->actionSecondWeaponChanged = [&](bool isShown, Vector3 place) { heard += Format("{0} {1} ", isShown, place.x); };
    // The place is relative to the owner: 20 + 3 gives 23. It takes effect when the weapon is
    // shown again, so hiding still reports 20 and showing reports 23.
    fighter->modelView->RestoreSecondWeaponPosition({3, 1, 0});
    for (const bool visible : {false, true}) fighter->SetWeaponVisible(0, visible);
    EXPECT_EQ(node->position(), (Vector3{23, 1, 0})) << "it appears where the scripts want it";
    EXPECT_EQ(heard, "False 20 True 23 ");

    EXPECT_LT(placeAfter(20, 0.6), 23) << "it is on its way back";
    // On its bone the weapon follows at once: the owner steps to 21 and it is there one frame
    // later, even after he was hidden and shown.
    model->SetSecondaryWeaponAttachStatus(0, true);
    for (const bool visible : {false, true}) fighter->SetModelVisible(visible);
    EXPECT_EQ(placeAfter(21, FRAME), 21) << "he is shown again with it on its bone";
    model->ChangeWeaponState(0, true);
    EXPECT_NEAR(placeAfter(23, 2), 23, 0.02) << "it has no bone while it is drawn";
    // It goes back to the bone before it is detached, so it starts from exactly 23. The owner's
    // step to 25 then leaves it there for the first 0.3 s.
    model->ChangeWeaponState(0, false);
    model->SetSecondaryWeaponAttachStatus(0, false);
    EXPECT_EQ(placeAfter(25, 0.3), 23) << "it sets out after the delay, as ever";

    record->weaponsInfo.clear();
    Change();
    EXPECT_EQ(Controllers(), controllers);
}

TEST_ALONE(ModelTest, AnIdleModelAllocatesNothing)
{
    Dressed();
    Play(FRAME);
    // Counts the allocations of one update and one late update. The count is read while the
    // counting object still lives.
    const auto idleFrame = [] {
        const Allocations allocations;
        Passes::Run(Passes::Update);
        Passes::Run(Passes::LateUpdate);
        return allocations.count();
    };
    // One model sets the measure, so a frame may have a fixed cost. Twenty more models must not
    // raise it, and the frame played before each count keeps first-time work out.
    const size_t withOne = idleFrame();
    for (int i = 0; i < 20; ++i) Dressed();
    Play(FRAME);
    EXPECT_LE(idleFrame(), withOne);
}

TEST_ALONE(ModelTest, ARestartInTheMiddleOfALoadLeavesTheNextModelWhole)
{
    const int controllers = AppFacade::playableManager->controllerCount();
    const Record rider = Person(2, 2);
    rider->rideFlyInfo.emplace().modelId = Horse;
    rider->rideFlyInfo->hangData.emplace().attachHp = "HP_ride";
    std::vector<Ref<ModelView>> loading;
    // The loads start two frames apart, so the restart meets the twelve models at different
    // stages.
    for (int i = 0; i < 12; ++i) {
        loading.emplace_back(NewModel(false))->ChangeModel(rider.Get());
        Play(FRAME * 2);
    }
    // The global marks the script state from before the restart. Waiting for it to vanish keeps
    // the old state's dz.me from being taken for the new one.
    Run("hasRunBefore = true Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not hasRunBefore and dz and dz.me"));

    // The restart brings a person of its own, who has to go before the controllers can be compared
    // with the count from the start.
    Run("dz.me:remove()");
    for (const auto& model : loading) EXPECT_FALSE(model);
    EXPECT_EQ(AppFacade::playableManager->controllerCount(), controllers);
    EXPECT_TRUE(Dressed(rider)->isInRide);
}
