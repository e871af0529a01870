/*
 * Checks how a model behaves while something carries it or hangs on it: which bones move, what is
 * drawn, what hangs under what, and how many controllers remain. A test fills a person's record
 * with a ride, vehicle or addon, hands it to the model, lets time pass with Play and then inspects
 * transforms. Direct calls such as ChangeRideFly are followed by Settle wherever a finished load
 * is needed, and the checks made without it look at the state in between. Several tests change one
 * model repeatedly, so later steps depend on what earlier ones left behind.
 */
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/model/attachment_test.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "effects/components/scene/move_physics.h"
#include "host/physics/dynamic_bone.h"

TEST_ALONE(AttachmentTest, BodyAndMountAreAnimatedApart)
{
    const Record rider = Person();
    rider->rideFlyInfo = Ride(Horse);
    const auto model = NewModel();
    Change(model, rider);
    const auto pelvis = model->skeletonView->GetBoneInMainRoot("Bip001 Pelvis"),
               horse = model->GetFlyRideTransform()->Find("horse");
    // Tells for rider and horse whether each moved during 0.3 s, so {false, true} is a still rider
    // on a moving horse. It compares local heights, because in world space a rider would also move
    // when his mount merely carries him.
    const auto movers = [&] {
        const float before[] = {pelvis->localPosition().y, horse->localPosition().y};
        Play(0.3);
        return std::pair(pelvis->localPosition().y != before[0], horse->localPosition().y != before[1]);
    };
    ShowToScripts(model);
    Run("model:SetAnimSpeed(0)");
    // A frame passes after the change of speed, before the first sample, so that a last step at
    // the old speed isn't taken for movement.
    Play(FRAME);
    EXPECT_EQ(movers(), std::pair(false, true));
    Run("model:SetAnimSpeed(1)");
    model->SetVehicleAnimSpeed(0, ANIM_TYPE::HORSE);
    Play(FRAME);
    EXPECT_EQ(movers(), std::pair(true, false));
    model->SetVehicleAnimSpeed(1, ANIM_TYPE::HORSE);
    model->PlayVehicleAnim("idle", ANIM_TYPE::HORSE);
    EXPECT_EQ(movers(), std::pair(true, true));
}

TEST_ALONE(AttachmentTest, ASkirtSwingsUnlessItsWearerIsCarried)
{
    const Record rider = Person();
    rider->rideFlyInfo = Ride(Horse);
    const auto model = NewModel();
    Change(model, rider);
    const auto skirt = model->skeletonView->GetBone("Bip001 Pelvis")->gameObject().AddComponent<DynamicBoneBuiltin>();
    // Reports whether the component is enabled, not whether a bone moved. Settle comes first
    // because a ride still loading hasn't yet had its effect on the skirt.
    const auto swings = [&] {
        Settle(model);
        Play(1);
        return skirt->enabled();
    };
    model->AddDyanmicBoneByType(skirt.Get(), DynamicBone::DYNAMIC_BONE_TYPE::LOWER_BODY);
    EXPECT_EQ(model->dynamicBoneView->GetTotalDynamicBoneCount(), 1);
    EXPECT_FALSE(swings());
    // He has no vehicle, so ending one must not free the skirt while the horse still carries him.
    // The skirt may swing once ChangeRideFly ends that ride, too.
    model->ChangeVehicle(nullptr);
    EXPECT_FALSE(swings());
    model->ChangeRideFly(nullptr);
    EXPECT_TRUE(swings());

    // Being switched off by quality is a condition of its own. The same ChangeRideFly(nullptr)
    // that freed the skirt above must now leave it off.
    model->SetDynamicBoneActiveWithQuality(false, DynamicBone::DYNAMIC_BONE_TYPE::LOWER_BODY);  // as on a bench
    model->ChangeRideFly(nullptr);                                                              // with other clothes
    model->ChangeVehicle(nullptr);
    EXPECT_FALSE(swings());
}

TEST_ALONE(AttachmentTest, WhatHangsOnAMountGoesAndComesWithIt)
{
    const Record record = Person();
    record->addonInfo = {AnimatedAddon("HP_saddlebag")};
    // The addon hangs on the mount's HP_saddlebag. HP_back matters at the end of the test, when
    // ChangeAddonState moves the addon to the rider.
    record->addonInfo[0].hangData->attachHp = "HP_back";
    const auto model = NewModel();
    for (const bool isRiding : {true, false, true}) {
        record->rideFlyInfo = isRiding ? std::optional(Ride(Horse)) : std::nullopt;
        // A new layer in each round shows whether the addon was really updated. From a start of 5
        // the rounds use 6, 7 and 8: the addon must be on 6, must not be on 7 while its mount is
        // away, and must be on 8 when the mount returns.
        ++model->modelRoot->gameObject().layer;  // such as one that the camera draws again
        Change(model, record);
        Play(0.2);
        EXPECT_EQ(IsDrawn(model->GetAddonTrans(0)), isRiding);
        EXPECT_EQ(model->GetAddonTrans(0)->gameObject().layer == model->modelRootLayer(), isRiding);
        EXPECT_EQ(ParentOf(model->GetAddonTrans(0)) == "HP_saddlebag", isRiding);
        // From the second round on, a search by name could find this child of the addon instead of
        // the mount's bone. Hanging the addon there would put it beneath its own child.
        const auto anchor = GameObject::Create("HP_saddlebag");  // its own, by which it hangs on the bone of that name
        anchor->transform().SetParent(model->GetAddonTrans(0).Get(), false);
        model->skeletonView->RegisterSkeleton(model->GetAddonTrans(0).Get());
    }
    // No Settle or Play follows, so the addon has to be hidden by the time this call returns.
    model->rideFlyModel->DestroyAllModel();
    EXPECT_FALSE(IsDrawn(model->GetAddonTrans(0))) << "also before the next mount has loaded";
    ++model->modelRoot->gameObject().layer;
    model->ChangeAddonState(0, true, false);
    EXPECT_EQ(model->GetAddonTrans(0)->gameObject().layer, model->modelRootLayer()) << "he takes it on his back";
}

TEST_ALONE(AttachmentTest, AnAddonStaysAsScriptsLeftItWhateverIsRidden)
{
    const Record onFoot = Person();
    onFoot->addonInfo = {AnimatedAddon("HP_saddlebag"), AnimatedAddon("HP_back")};
    const Record riding = Person();
    // With equal addon lists the two records differ in the mount alone, so the changes below give
    // no reason to load the addons anew.
    riding->addonInfo = onFoot->addonInfo;
    riding->rideFlyInfo = Ride(Horse);
    const auto model = NewModel();
    Change(model, riding);
    Play(0.2);
    model->addonModel->SetAddonVisible(0, false);
    model->GetAddonTrans(1)->SetParent(model->modelRoot.Get(), false);
    for (const Record& record : {onFoot, riding}) {
        Change(model, record);
        // Showing the whole model must not override the hiding of the single addon.
        model->SetModelVisible(true);
        Play(0.2);
        EXPECT_FALSE(IsDrawn(model->GetAddonTrans(0)));
        EXPECT_TRUE(IsDrawn(model->GetAddonTrans(1)));
        EXPECT_EQ(ParentOf(model->GetAddonTrans(1)), "ModelRoot");
    }
    model->addonModel->SetAddonVisible(0, true);
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(0)));
}

TEST_ALONE(AttachmentTest, AMountMayHideItsRider)
{
    const Record record = Person();
    record->rideFlyInfo = Ride(Horse);
    record->rideFlyInfo->hideOwnerModel = true;
    const auto model = NewModel();
    Change(model, record);
    const Ref<Transform> body = &model->bodyPartModel->modelObj->transform();
    EXPECT_FALSE(IsDrawn(body));
    EXPECT_TRUE(IsDrawn(model->GetFlyRideTransform()));
    Change(model, Person());
    EXPECT_TRUE(IsDrawn(body));

    const Transform& skeleton = *model->skeletonView->skeletonRoot;
    // With the flag cleared, the script call below is the sole reason for hiding him. It is
    // checked on the skeleton, whereas the flag was checked on the body's model.
    record->rideFlyInfo->hideOwnerModel = false;
    Change(model, record);
    ShowToScripts(model);
    Run("model:SetHorsePlayerModelVisible(false)");
    EXPECT_FALSE(skeleton.gameObject().activeInHierarchy());
    EXPECT_TRUE(IsDrawn(model->GetFlyRideTransform()));
    Change(model, Person());
    EXPECT_TRUE(skeleton.gameObject().activeInHierarchy());
}

TEST_ALONE(AttachmentTest, AMountHidesWithoutItsRiderAndTakesHimBackFromAnAddon)
{
    const Record record = Person();
    record->rideFlyInfo = Ride(Horse);
    record->addonInfo = {AnimatedAddon("HP_saddlebag"), AnimatedAddon("HP_back")};
    const auto model = NewModel();
    Change(model, record);
    Play(0.2);
    // The addon on HP_saddlebag vanishes with the mount that bears it, while the one on HP_back
    // stays with the rider.
    model->SetRideFlyVisible(false);
    EXPECT_FALSE(IsDrawn(model->GetAddonTrans(0)));
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(1)));
    model->SetModelVisible(true);
    EXPECT_FALSE(IsDrawn(model->GetFlyRideTransform()));
    EXPECT_TRUE(IsDrawn(&model->bodyPartModel->modelObj->transform()));
    // The addons are hidden while the mount is hidden as well. Showing the mount lifts one of the
    // two reasons, so they stay away until the addon model is shown, too.
    model->addonModel->SetModelVisible(false);
    model->SetRideFlyVisible(true);
    EXPECT_TRUE(IsDrawn(model->GetFlyRideTransform()));
    EXPECT_FALSE(IsDrawn(model->GetAddonTrans(0)) || IsDrawn(model->GetAddonTrans(1))) << "as scripts left them";
    model->addonModel->SetModelVisible(true);
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(0)));

    model->SetRideFlyVisible(false);
    // The hidden state belongs to the model and not to one mount, so it has to outlast both the
    // removal and the loading of the next.
    model->ChangeRideFly(nullptr);
    Settle(model);
    model->ChangeRideFly(&*record->rideFlyInfo);
    Settle(model);
    Play(0.2);
    EXPECT_FALSE(IsDrawn(model->GetFlyRideTransform())) << "the next mount is hidden, too";
    model->SetRideFlyVisible(true);
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(0))) << "and shows with all that it carries";
    model->ChangeRideFly(nullptr);
    Settle(model);
    model->ChangeRideFly(&*record->rideFlyInfo);
    // This comes before Settle on purpose: the request has to reach a mount that is still loading.
    model->SetRideFlyVisible(false);
    Settle(model);
    EXPECT_FALSE(IsDrawn(model->GetFlyRideTransform())) << "hidden while it was loading";
    RideFlyInfo wings = Ride(Wings);
    wings.hangData->anim = "idle";  // they carry him
    model->ChangeRideFly(&wings);
    Settle(model);
    EXPECT_FALSE(IsDrawn(model->GetFlyRideTransform()));
    EXPECT_TRUE(IsDrawn(model->GetAddonTrans(1))) << "on his own back";
    model->ChangeRideFly(&*record->rideFlyInfo);
    Settle(model);
    model->SetRideFlyVisible(true);

    const Transform& rider = *model->physiqueModel->rider();
    const Ref<Transform> saddle = rider.parent();
    // This addon carries the body by HP_player, so it takes the rider out of the saddle. When it
    // goes, he must return to that same saddle and not to the model's root.
    HangData& hang = *record->addonInfo.emplace_back(AnimatedAddon("")).hangData;
    hang.hangOnRoot = 1, hang.reverseHangBone = "HP_player";
    Change(model, record);
    EXPECT_TRUE(rider.parent() && rider.parent() != saddle.Get());
    record->addonInfo.clear();
    Change(model, record);
    EXPECT_EQ(Ref(rider.parent()), saddle);
}

TEST_ALONE(AttachmentTest, AStackOvertakesEarlierRidesAndIsPlacedOnlyWhole)
{
    const auto model = Dressed();
    const int controllers = Controllers();
    const RideFlyInfo wings = Ride(Wings), stack = Stack(), broken = Stack(40099);
    // Four requests follow each other without a Settle, so later ones overtake loads in progress.
    // The last one counts: no wings may remain, and the controllers grow by two, one for each
    // mount of the stack.
    for (const RideFlyInfo* ride : {&wings, &stack, static_cast<const RideFlyInfo*>(nullptr), &stack}) model->ChangeRideFly(ride);
    Settle(model);

    const auto sway = model->gameObject().GetComponent<MovePhysics>();
    ASSERT_EQ(sway->targetobjs.size(), 2u);
    EXPECT_EQ(&sway->targetobjs[0]->transform(), model->GetFlyRideTransform().Get());
    EXPECT_EQ(sway->offsetList[0], (Vector3{0, 2, 0}));
    EXPECT_EQ(sway->hangingPointList[1], model->GetFlyRideTransform()->Find("HP_saddlebag"));
    EXPECT_TRUE(model->skeletonView->skeletonRoot->IsChildOf(sway->targetobjs[1]->transform()));
    EXPECT_GT(sway->targetobjs[1]->transform().position().y, 2.5f) << "it stands on the other at once";
    EXPECT_EQ(CountNamed(*model, "wings"), 0);
    EXPECT_EQ(Controllers(), controllers + 2);
    for (const bool visible : {false, true}) {
        model->SetRideFlyVisible(visible);
        for (const Ref<GameObject>& ride : sway->targetobjs) EXPECT_EQ(IsDrawn(&ride->transform()), visible);
    }
    const Transform& upper = sway->targetobjs[1]->transform();
    // The sway gets 25 s to come to rest before the reference is taken, and again after the ride,
    // so that a passing swing isn't mistaken for a lasting turn.
    Play(25);
    const Quaternion atRest = upper.localRotation();
    // Eight headings from 0 to 315 degrees, each held for 30 frames of 0.2 units, make a closed
    // path with sides of 6 units. Turning errors that add up would show in the final angle.
    for (int turn = 0; turn < 8; ++turn) {
        model->modelRoot->SetLocalRotation(Quaternion::Euler(0, static_cast<float>(turn) * 45, 0));
        for (int frame = 0; frame < 30; ++frame) {
            model->modelRoot->SetPosition(model->modelRoot->position() + model->modelRoot->forward() * 0.2f);
            Play(FRAME);
        }
    }
    Play(25);
    EXPECT_LT(Quaternion::Angle(upper.localRotation(), atRest), 1) << "it looks ahead after a ride in circles, too";

    // One model of this stack fails to load, so the other mustn't be placed alone. The rider ends
    // on foot, with the controllers back at their first count.
    model->ChangeRideFly(&broken);
    Settle(model);
    log.Take("40099");
    EXPECT_FALSE(model->isInRide || sway->enabled());
    EXPECT_EQ(ParentOf(model->skeletonView->skeletonRoot), "ModelRoot");
    EXPECT_EQ(Controllers(), controllers);
}

TEST_ALONE(AttachmentTest, AddonsWingsAndVehiclesCarryTheBodyAndGiveItBack)
{
    const Record onAddon = Person(), onWings = Person(), onVehicle = Person();
    HangData& hang = *onAddon->addonInfo.emplace_back(AnimatedAddon("")).hangData;
    hang.hangOnRoot = 1, hang.reverseHangBone = "HP_player", hang.reverseHangOffset = {0, 1, 0};
    onWings->rideFlyInfo = Ride(Wings);
    onWings->rideFlyInfo->hangData->anim = "idle";
    // The carrier is scaled by 2, yet the body's world scale must stay at one, so the carrier's
    // size must not pass on to him.
    onWings->rideFlyInfo->modelScale = 2;
    onVehicle->vehicleInfo = Hung<VehicleInfo>(Zither, "HP_head1", "HP_player");
    onVehicle->vehicleInfo->reverse = true;

    const auto model = Dressed();
    const Transform& body = *model->skeletonView->skeletonRoot;
    // The body goes straight from one carrier to the next, so each change has to release the old
    // one and take up the new. The plain person at the end shows that it returns to the origin.
    const std::pair<Record, Vector3> cases[] = {
        {onAddon, {0, 1, -0.5f}}, {onWings, {0, 0, 0.1f}}, {onVehicle, {0, -1.9f, -0.5f}}, {Person(), Vector3::Zero}};
    for (const auto& [record, position] : cases) {
        Change(model, record);
        EXPECT_EQ(body.position(), position);
        EXPECT_EQ(body.worldScale(), Vector3::One);
    }
    EXPECT_EQ(model->modelRoot->childCount(), 1);
}
