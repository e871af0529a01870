/*
 * Checks how a character's body shape is put onto its skeleton: bones scaled in the skin, ribbons
 * and added bones shifted in height, a skeleton's proportions laid over the animation, and the
 * blinking copy of the hair that marks a dye area. Some tests work on a dressed model and let
 * frames run with Play, because offsets are applied during a frame; others build bare objects and
 * call the view or component directly. An offset has to go in once per animated place and come out
 * again entirely, since a skeleton is passed on to other models.
 */
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/physique/body_modify_view.h"
#include "character/physique/character_component_manager.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "support/model_test.h"

using namespace Draxen;

TEST_ALONE(ModelTest, ASlimBodyScalesItsSkinAndMovesItsRibbonsOnce)
{
    const auto model = Dressed();
    const auto body = model->GetBodyPartSkinnedMeshRenderer();
    const auto ribbon = model->skeletonView->GetBone("HP_back");
    const Vector3 rest = ribbon->localPosition();
    model->SetBodyFatSlimType(2);
    EXPECT_TRUE(body->useSelfScale);
    // Slot 1 is the bone Bip001 Spine1. Slimness narrows x and z and leaves y, so he doesn't get
    // shorter.
    EXPECT_EQ(body->selfScale(1), (Vector3{0.85f, 1, 0.85f}));
    Play(0.1);
    EXPECT_NEAR(ribbon->localPosition().y, -0.02f, 1e-4f);
    // Stands in for an animation that writes a new place. The offset counts from there, 1 - 0.02 =
    // 0.98, however many frames Play runs; added anew in each frame it would sink further.
    ribbon->SetLocalPosition({0, 1, 0});
    Play(0.1);
    EXPECT_NEAR(ribbon->localPosition().y, 0.98f, 1e-4f);
    model->PutBack();
    EXPECT_EQ(ribbon->localPosition().y, 1) << "or a dance would come back to the pushed place";
    ribbon->SetLocalPosition(rest);

    // Type 3 has no configuration here. That is logged, and the skin keeps the scaling it had.
    model->SetBodyFatSlimType(3);
    EXPECT_GT(log.Take("尚未配置该胖瘦2"), 0);
    EXPECT_TRUE(body->useSelfScale);
    model->SetBodyFatSlimType(1);
    EXPECT_FALSE(body->useSelfScale);
    EXPECT_EQ(ribbon->localPosition().y, 0);
}

TEST_ALONE(ModelTest, ABraidSwingsRoundASlimBodyWhicheverCameFirst)
{
    const auto model = Dressed(Person(1, 1));
    const auto collider = model->skeletonView->GetBone("Bip001 Spine1")->gameObject().AddComponent<DynamicBoneCollider>();
    model->SetBodyFatSlimType(2);
    // The slim type was chosen before this change and isn't set again, so the collider's 0.9 must
    // hold once the new look is on.
    model->ChangeModel(Person(1, 2).Get());
    Play(0.5);
    EXPECT_EQ(collider->radiuScale, 0.9f);
}

TEST_ALONE(ModelTest, AProsthesisIsScaledAndAddedBonesArePushedApartFromRibbons)
{
    const auto body = Dressed()->GetBodyPartSkinnedMeshRenderer();
    const auto limb = GameObject::Create("limb")->AddComponent<SkinnedMeshRenderer>();
    limb->bones = body->bones;
    Transform &ribbon = GameObject::Create("ribbon")->transform(), &added = GameObject::Create("added")->transform();
    const auto view = Make<Game::BodyModifyView>();
    ASSERT_TRUE(view->Init(Physique));
    // The scale is chosen before the limb is handed over, so a limb that comes later must still
    // receive it. It shares the body's bone list, so slot 1 means the same bone in both.
    view->SetBoneScaleByType(1);
    view->SetProsthesisSkinnedMesh({{nullptr, limb}});
    EXPECT_TRUE(limb->useSelfScale);
    EXPECT_EQ(limb->selfScale(1), (Vector3{0.85f, 1, 0.85f}));
    view->SetBoneScale("Bip001 Spine1", {2, 2, 2});
    EXPECT_EQ(limb->selfScale(1), (Vector3{2, 2, 2}));

    view->AddRibbones(&ribbon);
    // One bone added twice and an offset set twice must still give 0.3, not 0.6 or 1.2: setting
    // replaces the former offset, and a bone is moved once.
    for (int i = 0; i < 2; ++i) view->AddAdditionBone(&added);  // by two names
    for (int i = 0; i < 2; ++i) {
        view->SetRibbonOffset(0.1f);
        view->SetAddBoneOffset(0.3f);
    }
    EXPECT_EQ(std::pair(ribbon.localPosition().y, added.localPosition().y), std::pair(0.1f, 0.3f));
    view->DestroyView();
    EXPECT_EQ(std::pair(ribbon.localPosition().y, added.localPosition().y), std::pair(0.0f, 0.0f));
    EXPECT_FALSE(limb->useSelfScale);
}

TEST_ALONE(ModelTest, ASkeletonKeepsItsProportionsAgainstTheAnimation)
{
    constexpr int ShortPhysique = 10005;
    const auto model = NewModel();
    const int id = model->instanceId();
    Transform& root = GameObject::Create("root")->transform();
    Transform& head = GameObject::Create("Bip001 Head")->transform();
    head.SetParent(&root);
    Manager::CharacterComponentManager& components = *AppFacade::characterComponentManager;
    // Registered twice, yet the root sinks by 0.05 and not by 0.1.
    for (int i = 0; i < 2; ++i) components.RegistSkeletonScale(id, ShortPhysique, &root, &root);
    Play(0.1);
    EXPECT_EQ(head.localScale().x, 1.1f);
    EXPECT_FLOAT_EQ(root.localPosition().y, -0.05f);
    root.SetLocalPosition({0, 1, 0});
    Play(0.1);
    EXPECT_FLOAT_EQ(root.localPosition().y, 0.95f);
    // The height put back already contains the offset. Taken for a fresh animated place it would
    // end at -0.1.
    root.SetLocalPosition({3, -0.05f, 0});  // as when a timeline ends
    Play(0.1);
    EXPECT_FLOAT_EQ(root.localPosition().y, -0.05f);
    components.SetSkeletonScaleOffsetEnable(id, false);
    Play(0.1);
    EXPECT_EQ(root.localPosition().y, 0);
    // Offset and bone scale are switched separately: the head returns to its own size while the
    // root stays lowered.
    components.SetSkeletonScaleOffsetEnable(model.Get(), true);
    components.SetSkeletonScaleEnable(model.Get(), false);
    Play(0.1);
    EXPECT_EQ(head.localScale(), Vector3::One);
    EXPECT_FLOAT_EQ(root.localPosition().y, -0.05f);

    components.SetSkeletonScaleEnable(model.Get(), true);
    // No frame is played after this, so the call itself has to restore the skeleton.
    components.UnregistSkeletonScale(id);
    EXPECT_EQ(head.localScale(), Vector3::One) << "another model may wear the skeleton next";
    EXPECT_EQ(root.localPosition().y, 0);
}

TEST(SkeletonScaleComp, TakesNewValuesAndRestoresTheSkeleton)
{
    const Ref<GameObject> root = GameObject::Create("root"), head = GameObject::Create("Bip001 Head");
    head->transform().SetParent(&root->transform());
    root->transform().BuildNameIndex();
    Game::SkeletonScaleComp comp;
    comp.Init(&root->transform(), &root->transform(), 0.5f, std::vector<std::string>{"Bip001 Head"}, std::vector{Vector3::One});
    comp.SetRootOffsetEnable(true);
    comp.SetBoneScaleEnable(true);
    // The short name reaches the bone that Init was given as "Bip001 Head".
    comp.SetBoneScale("Head", {2, 2, 2});
    // Comes on top of the offset from Init: 0.5 + 0.25 = 0.75.
    comp.SetRootOffset(0.25f);
    comp.LateUpdate();
    EXPECT_EQ(head->transform().localScale().x, 2);
    EXPECT_EQ(root->transform().localPosition().y, 0.75f);
    comp.DestroyComp();
    EXPECT_EQ(root->transform().localPosition().y, 0);
    EXPECT_EQ(head->transform().localScale(), Vector3::One);
    DestroyNow(root.Get());
}

TEST_ALONE(ModelTest, ADyeAreaBlinksOnceOnACopyOfTheHair)
{
    const auto model = Dressed();
    Manager::CharacterComponentManager& components = *AppFacade::characterComponentManager;
    // Tells the marking copy from the ordinary hair by a property that only its material has.
    const auto highlights = [&] {
        std::vector<Ref<SkinnedMeshRenderer>> skins;
        model->gameObject().Collect(skins, true);
        std::erase_if(skins, [](const auto& skin) { return !skin->sharedMaterial()->HasProperty("_AreaColor"); });
        return skins;
    };
    model->SetModelVisible(false);
    // Registered twice and while the model is hidden; there must still be one copy, visible once
    // the model is.
    for (int i = 0; i < 2; ++i) components.RegistHairDyeHightLight(model.Get());
    model->SetModelVisible(true);
    components.SetHairDyeHightLightColor(model.Get(), Color::Red);
    components.SetHairDyeHightLightIndex(model.Get(), 3);
    Play(0.4);
    ASSERT_EQ(highlights().size(), 1u);
    const auto copy = highlights()[0];
    const auto material = copy->sharedMaterial();
    // Area 3 runs from 2/8 to 3/8 of the mask.
    EXPECT_EQ(material->GetVector("_DyeMaskRange"), (Vector4{0.25f, 0.375f, 0.02f, 3}));
    EXPECT_EQ(material->GetColor("_AreaColor").WithAlpha(1), Color::Red);
    EXPECT_NEAR(material->GetColor("_AreaColor").a, 0.8f, 0.07f);
    EXPECT_TRUE(copy->IsActiveAndEnabled());
    Play(0.8);
    // After 1.2 seconds in all the blink is over and the copy's renderer is off.
    EXPECT_FALSE(copy->enabled());
    model->hairPartModel->Destroy();
    Play(0.1);
    EXPECT_FALSE(copy || material) << "they go with the hair";
    components.UnregistHairDyeHightLight(model.Get());
}
