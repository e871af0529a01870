/*
 * Checks which transform an effect hangs on, where it ends up, and what becomes of it when its
 * parent, the model or a worn piece changes. The EffectGame tests start effects on a live
 * character through its generator, then move bones or targets and step the game or call
 * CommonUpdate before comparing transforms. OnChangeModelBegin and OnChangeModelEnd come as a pair
 * around a change of body: the first takes effects off the bones, the second hangs them back. The
 * ModelTest case builds its own generator for a dressed model and swaps the worn pieces through
 * the model instead.
 */
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "resources/resources_manager.h"
#include "support/allocations.h"
#include "support/effect_game.h"
#include "support/model_test.h"

using namespace Draxen;

namespace
{

// Marks a single effect, so that Reports can count how often its end was announced.
constexpr int GUID = 9000;

// Compares by distance, not by component, so rounding in the transform chain is tolerated. A NaN
// coordinate makes the comparison false and therefore fails the check.
testing::AssertionResult IsAt(Vector3 actual, Vector3 expected)
{
    if (Vector3::Distance(actual, expected) < 0.001f) return testing::AssertionSuccess();
    return testing::AssertionFailure() << Format("{0} is not {1}", actual, expected);
}

}

// Starts one effect per listed mount on the same character, so that parents, followed positions
// and model changes are checked side by side.
TEST_ALONE(EffectGame, MountsByType)
{
    const Ref<Transform> hand = me->GetBone("HP_hand_right"), agent = me->positionAgent, root = generator->positionRoot;
    // Mounts that take over a position or height without turning hang on positionRoot, those that
    // also turn hang on positionAgent. FollowBonePosition sits beside the hand, under the hand's
    // parent, so it doesn't inherit the hand's own movement and relies on CommonUpdate to be
    // placed.
    const std::pair<Mount, Ref<Transform>> parents[] = {
        {Mount::Local, root->parent()},
        {Mount::FollowBone, hand},
        {Mount::FollowPosition, root},
        {Mount::FollowPositionAndRotation, agent},
        {Mount::World, AppFacade::effectManager->worldEffectRoot},
        {Mount::Camera, &Manager::CameraManager::worldCamera()->transform()},
        {Mount::FollowBoneHeight, root},
        {Mount::Link, root->parent()},
        {Mount::FollowCenter, root},
        {Mount::FollowTail, root->parent()},
        {Mount::FollowRotationAndBoneHeight, agent},
        {Mount::FollowBonePosition, hand->parent()},
    };
    std::map<Mount, Ref<Transform>> instances;
    for (const auto& [mount, parent] : parents) {
        const auto effect =
            Start(EffectDescription("meadow/spark", mount).Set(Slot::bone, "HP_hand_right").Set(Slot::positionY, 1));
        EXPECT_EQ(effect->effectTrans->parent(), parent.Get()) << static_cast<int>(mount);
        instances[mount] = effect->effectTrans;
    }

    // The first update may still allocate while things settle; only the second is measured, and it
    // must not allocate at all.
    generator->CommonUpdate();
    const Allocations allocations;
    generator->CommonUpdate();
    EXPECT_EQ(allocations.count(), 0u);
    const Vector3 feet = agent->position();
    EXPECT_TRUE(IsAt(instances[Mount::World]->position(), {0, 1, 0}));
    // Here x and z come from the character and y from the hand, plus the positionY of 1.
    // FollowBonePosition below is expected exactly on the hand, without that 1.
    EXPECT_TRUE(IsAt(instances[Mount::FollowBoneHeight]->position(), {feet.x, hand->position().y + 1, feet.z}));
    EXPECT_TRUE(IsAt(instances[Mount::FollowCenter]->position(), {feet.x, me->GetLockedCenterHeight() + 1, feet.z}));
    EXPECT_TRUE(IsAt(instances[Mount::FollowBonePosition]->position(), hand->position()));

    // While the body is being exchanged its bones can't be relied on, so the bone effect waits,
    // inactive, under positionAgent. The Local one hangs on no bone and stays visible.
    generator->OnChangeModelBegin();
    EXPECT_EQ(instances[Mount::FollowBone]->parent(), agent.Get());
    EXPECT_FALSE(instances[Mount::FollowBone]->gameObject().activeSelf());
    EXPECT_TRUE(instances[Mount::Local]->gameObject().activeSelf());
    // Hiding in the middle of the change gives the effect two independent reasons to be inactive.
    // The end of the change restores the parent but lifts only its own reason; ShowAllEffects
    // lifts the other.
    generator->HideAllEffects();
    generator->OnChangeModelEnd();
    EXPECT_EQ(instances[Mount::FollowBone]->parent(), hand.Get());
    EXPECT_EQ(instances[Mount::FollowBonePosition]->parent(), hand->parent());
    EXPECT_FALSE(instances[Mount::FollowBone]->gameObject().activeSelf()) << "both reasons must be gone";
    generator->ShowAllEffects();
    EXPECT_TRUE(instances[Mount::FollowBone]->gameObject().activeSelf());
}

TEST_ALONE(EffectGame, StretchesALinkAndEndsItWithItsTarget)
{
    const Vector3 feet = me->positionAgent->position();
    Transform& target = GameObject::Create("target")->transform();
    target.SetPosition(feet + Vector3{0, 0, 10});
    EffectDescription link("meadow/ribbon", Mount::Link);
    link.Set(Slot::positionZ, 2).Set(Slot::linkLength, 4).Set(Slot::linkChangeLength, 5).Set(Slot::duration, 60);
    link.info->linkEndTrans = &target;
    const auto effect = Start(link);
    // The target is 10 away and positionZ leaves out the first 2, so the link spans 2 to 10: its
    // middle is at 6 and its length 8, which over a linkLength of 4 gives a z scale of 2.
    EXPECT_TRUE(IsAt(effect->effectTrans->position(), feet + Vector3{0, 0, 6}));
    EXPECT_TRUE(IsAt(effect->effectTrans->localScale(), {1, 1, 2}));
    EXPECT_FALSE(effect->effectTrans->Find("2")->gameObject().activeSelf());

    // At distance 1 the offset of 2 would reach past the target. The expected 0.95 is the middle
    // of a short link from 0.9 to 1. The distance is now also below the linkChangeLength of 5,
    // which switches child "2" on.
    target.SetPosition(feet + Vector3{1, 0, 0});
    Play(FRAME);
    EXPECT_TRUE(IsAt(effect->effectTrans->position(), feet + Vector3{0.95f, 0, 0}));
    EXPECT_TRUE(effect->effectTrans->Find("2")->gameObject().activeSelf());
    // The target is 3 up and 4 ahead. Parallel with the floor the height is dropped, so the link
    // spans 2 to 4 and its middle is at 3 with y unchanged.
    target.SetPosition(feet + Vector3{0, 3, 4});
    const auto onFloor = Start(link.Set(Slot::linkParallelWithFloor, 1), "on the floor");
    EXPECT_TRUE(IsAt(onFloor->effectTrans->position(), feet + Vector3{0, 0, 3}));
    // The duration of 60 is far from over, so only the loss of the target can have ended both
    // links by the next frame.
    DestroyNow(&target.gameObject());
    Play(FRAME);
    EXPECT_TRUE(effect->hasEnded() && onFloor->hasEnded());
}

TEST_ALONE(EffectGame, FitsTheScreenAlsoThroughAnotherLens)
{
    const auto frost = Start(EffectDescription("meadow/frost", Mount::Camera).Set(Slot::screenAutoAdjust, 1));
    const float height = frost->effectTrans->localScale().y;
    // A wider field of view shows more of the scene at the same distance, so an effect that fills
    // the screen has to grow with it, not just keep the size it started with.
    Run("require('game.camera').setView {fov = 65}");
    Play(0.5);
    EXPECT_GT(frost->effectTrans->localScale().y, height * 1.3f);
}

TEST_ALONE(EffectGame, AnEffectEndsWithWhatItHangsOn)
{
    const auto seat = GameObject::Create("seat");
    EffectDescription aura("meadow/frost", Mount::FollowBone);
    aura.info->useRideTrans = true;
    // No bone is named: with useRideTrans set, the given transform takes the bone's place as
    // parent.
    aura.info->rideTrans = &seat->transform();
    const auto effect = Start(aura.Set(Slot::effectGuid, GUID));
    ASSERT_EQ(effect->effectTrans->parent(), &seat->transform());
    // The effect's object goes down with its parent. The generator has to notice this on the next
    // frame, drop its entry and report the end exactly once.
    DestroyNow(seat.Get());
    Play(FRAME);
    EXPECT_TRUE(generator->IsEmpty());
    EXPECT_EQ(Reports(GUID), 1);

    // A restart unloads what the scripts have loaded through the manager, and no panel does.
    const auto load = [] { return AppFacade::effectManager->LoadMaterial("effect/materials/glow.mat"); };
    const Ref<Material> glow = load();
    auto ofPanel = AppFacade::resManager->LoadUIAsset<Material>("effect/materials/glow.mat", {}, false);
    // The panel gives back the same material that the manager has loaded; this must not take it
    // from the manager's holder.
    AppFacade::resManager->UnloadAsset(ofPanel, true, Manager::LoadSessionKey::UI);
    EXPECT_TRUE(glow);
    AppFacade::effectManager->Destroy();
    // With the material really gone, the next load has to get through without leaning on the
    // instance handed out before.
    DestroyNow(glow.Get(), true);
    load();
}

TEST_ALONE(EffectGame, ADroppedEffectStaysWhereItIs)
{
    const Ref<Transform> hand = me->GetBone("HP_hand_right");
    EffectDescription inWorld("meadow/frost", Mount::FollowBone);
    const auto trail = Start(inWorld.Set(Slot::bone, "HP_hand_right").Set(Slot::keepWorldPos, 1));
    // The hand moves before the position is noted. Otherwise an effect begun anew at the bone
    // would land on the same spot and the check couldn't tell.
    hand->SetPosition(hand->position() + Vector3::Up);
    const Vector3 there = trail->effectTrans->position();
    generator->OnChangeModelBegin();
    generator->OnChangeModelEnd();
    EXPECT_TRUE(IsAt(trail->effectTrans->position(), there)) << "a change of model doesn't begin it anew";

    for (const Mount mount : {Mount::FollowBone, Mount::FollowBonePosition, Mount::FollowBoneHeight}) {
        const auto effect = Start(EffectDescription("meadow/frost", mount).Set(Slot::bone, "HP_hand_right"));
        // Once dropped, the effect must ignore the bone in both ways it could follow: through its
        // parent, and through CommonUpdate or a model change. Hence the hand is moved and all
        // three calls are made before comparing.
        generator->DropEffectById(effect->effectId);
        const Vector3 place = effect->effectTrans->position();
        hand->SetPosition(hand->position() + Vector3::Up);
        generator->CommonUpdate();
        generator->OnChangeModelBegin();
        generator->OnChangeModelEnd();
        EXPECT_TRUE(IsAt(effect->effectTrans->position(), place)) << static_cast<int>(mount);
        EXPECT_EQ(effect->effectTrans->parent(), generator->positionRoot->parent());
    }
    EffectDescription wound("meadow/frost", Mount::FollowBone);
    const auto turned = Start(wound.Set(Slot::bone, "HP_hand_right").Set(Slot::hitRandomRotate, 30));
    // The turn belongs to the start of the effect. Applied again when it is hung back, it would
    // give 60 instead of 30.
    generator->OnChangeModelBegin();
    generator->OnChangeModelEnd();
    EXPECT_NEAR(turned->effectTrans->localEulerAngles().y, 30, 0.1f) << "once, also on the next body";
    turned->effectTrans->SetLocalEulerAngles({0, 45, 0});
    generator->OnChangeModelBegin();
    generator->OnChangeModelEnd();
    EXPECT_NEAR(turned->effectTrans->localEulerAngles().y, 45, 0.1f) << "the scripts have turned it";

    // Facing the source is different from the turn above: it is worked out again on a model
    // change, so the 45 degrees set by hand are lost.
    const auto aimed = Start(wound.Set(Slot::faceToSource, 1));
    const Quaternion towardsSource = aimed->effectTrans->rotation();
    aimed->effectTrans->SetLocalEulerAngles({0, 45, 0});
    generator->OnChangeModelBegin();
    generator->OnChangeModelEnd();
    EXPECT_LT(Quaternion::Angle(aimed->effectTrans->rotation(), towardsSource), 0.1f);

    const auto late = Start(EffectDescription("meadow/frost", Mount::FollowPosition).Set(Slot::delay, 0.1), "late");
    // The drop comes before the delay of 0.1 has passed. It must be remembered, so that the effect
    // begins detached and not under positionRoot.
    generator->DropEffect("late");
    Play(0.2);
    EXPECT_EQ(late->effectTrans->parent(), generator->positionRoot->parent());
}

TEST_ALONE(EffectGame, AnEffectThatComesBeforeTheModelFindsItsBoneLater)
{
    Run("rawset(_G, 'nell', require('game.actors').Actor('Nell', Vector4(0, 0, -13, 180), 1))");
    ASSERT_TRUE(PlayUntil("nell.entity ~= nil"));
    const auto nell = AppFacade::entityManager->GetEntity(Lua<uint32_t>("nell.entity.id"));
    // Makes sure the effect really is asked for before the bone exists; otherwise the test would
    // pass without any late lookup.
    ASSERT_FALSE(nell->GetBone("villager"));
    const auto effects = nell->GetEffectGenerator();
    EffectDescription frost("meadow/frost", Mount::FollowBone);
    const int id = effects->PlayEffect("early", frost.Set(Slot::bone, "villager"), true, true);
    ASSERT_TRUE(PlayUntil("nell.entity:GetBone('villager')"));
    Play(0.5);
    EXPECT_EQ(effects->GetEffectTransform(id)->parent(), nell->GetBone("villager").Get());
}

TEST_ALONE(ModelTest, AnEffectFindsItsBoneOnWhatIsWorn)
{
    constexpr int HatId = 11, FirstWeapon = 1000;
    const Record record = Person();
    // Generic because the worn pieces are of different types that share these fields. The 150
    // degrees turn the piece itself, so an effect's rotation relative to it shows whether that
    // angle wrongly gets in.
    const auto hung = [](auto& item, int modelId, std::string bone) {
        item.modelId = modelId;
        item.hangData.emplace();
        item.hangData->hangHp = item.hangData->attachHp = std::move(bone);
        item.hangData->eulerAngle = {0, 0, 150};
    };
    hung(record->addonInfo.emplace_back(), 50001, "HP_back");
    record->addonInfo[0].folder = 1;
    hung(record->weaponsInfo.emplace_back(), 5001, "HP_back");
    hung(record->rideFlyInfo.emplace(), 40001, "HP_ride");
    Entites::DecorationItemInfo& hat = record->decorationInfo.emplace_back();
    hung(hat, 6001, "Bip001 Head");
    hat.type = 1, hat.appearanceId = HatId;
    const Ref<ModelView> model = Dressed(record);
    Settle(model);

    const auto generator = AppFacade::effectManager->CreateGenerator(-1);
    // No entity owns this generator, so the model and skeleton it searches for bones are set by
    // hand before effects are played.
    generator->modelView = model;
    generator->skeletonView = model->skeletonView;
    generator->Setup(&model->transform(), &model->transform());
    using enum Entites::EffectMemId::Slot;
    // The order is shared with the nodes in expectOnBones and with the index list further down.
    // The last case expects the weapon's own transform rather than a child of it.
    const struct {
        Entites::EffectMemId::Slot slot;
        int value;
        const char* boneName;
    } cases[] = {{addonAppendEffect, 1, "zither"},
                 {flyRideAppendEffect, 1, "HP_saddlebag"},
                 {appearanceId, HatId, "hat"},
                 {appearanceId, FirstWeapon, ""}};
    std::vector<Ref<Transform>> instances;
    for (const auto& [slot, value, boneName] : cases) {
        EffectDescription glow("meadow/frost", Game::EffectMountType::FollowBone);
        glow.Set(slot, value).Set(bone, boneName).Set(needAdjustYDir, 1).Set(yDir, 30);
        instances.push_back(generator->GetEffectTransform(generator->PlayEffect(boneName, glow, true, true)));
    }
    // Looks the nodes up afresh on every call, since changing pieces can replace them. The effect
    // instances must stay the same ones throughout; yDir 30 is expected as 30 degrees about the
    // local x axis.
    const auto expectOnBones = [&] {
        const Ref<Transform> nodes[] = {model->GetAddonTrans(0)->Find("zither"),
                                        model->GetFlyRideTransform()->Find("HP_saddlebag"),
                                        model->GetDecorationTransform(HatId)->Find("hat"), model->GetWeaponTransform(0)};
        for (size_t i = 0; i < std::size(nodes); ++i) {
            ASSERT_TRUE(instances[i]) << i;
            ASSERT_TRUE(nodes[i]) << i;
            EXPECT_EQ(instances[i]->parent(), nodes[i].Get()) << i;
            EXPECT_LT(Quaternion::Angle(instances[i]->localRotation(), Quaternion::Euler(30, 0, 0)), 0.1f) << i;
        }
    };
    expectOnBones();

    // What is worn is taken off and put on again.
    model->effectGeneratorId = -1;
    model->ChangeModel(Person().Get());
    Settle(model);
    // With nothing left to hang on, the effects wait under the model instead of being destroyed
    // with the pieces.
    for (const Ref<Transform>& instance : instances) EXPECT_EQ(instance->parent(), &model->transform());
    model->ChangeModel(record.Get());
    Settle(model);
    expectOnBones();

    // Pieces are changed alone, and the next weapon takes its time to load.
    EffectDescription glow("meadow/frost", Game::EffectMountType::FollowBonePosition);
    const int onWeapon = generator->PlayEffect("on the weapon", glow.Set(appearanceId, FirstWeapon), true, true);
    model->transform().SetPosition({5, 0, 0});
    model->ChangeAddon(nullptr);
    model->ChangeRideFly(nullptr);
    model->ChangeWeapon(nullptr);
    Settle(model);
    // Index 2 is the hat, which isn't taken off here.
    for (const size_t taken : {0, 1, 3}) EXPECT_EQ(instances[taken]->parent(), &model->transform()) << taken;
    generator->CommonUpdate();
    EXPECT_TRUE(IsAt(generator->GetEffectTransform(onWeapon)->position(), {5, 0, 0})) << "not with the weapon in its pool";
    model->ChangeAddon(&record->addonInfo);
    model->ChangeRideFly(&*record->rideFlyInfo);
    model->ChangeWeapon(&record->weaponsInfo);
    Settle(model);
    expectOnBones();
    // From here the new weapon arrives later than the call, so its effect has to wait under the
    // model and move over once loading is done.
    model->forceSyncLoad = false;
    record->weaponsInfo[0].modelId = Villager, record->weaponsInfo[0].folder = 1;
    model->ChangeWeapon(&record->weaponsInfo);
    Settle(model);
    expectOnBones();
    // The effects are released before the model, as they still hang on its pieces.
    AppFacade::effectManager->OnOwnerDestroy(-1, true);
    Remove(model);
}
