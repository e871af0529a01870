/*
 * Chains of dynamic bones are hung on a body and given their properties from written asset files,
 * then the view's switches are tried on them: link collision, dance, added colliders, change of
 * outfit and water. The fixture loads the outfit in its constructor, so a test begins with the
 * properties applied. Much of what is checked is the way back, since a chain must return to its
 * former values when a state ends.
 */
#include "character/animation/physics/dynamic_bone_view.h"
#include "character/model/skeleton_view.h"
#include "host/physics/dynamic_bone.h"
#include "host/scene/game_object.h"
#include "support/loaded_content.h"

#include <gtest/gtest.h>

using namespace Draxen;
using DynamicBone::DYNAMIC_BONE_TYPE;
using DynamicBone::DynamicBoneView;

namespace
{

/// A skirt of two panels and a ribbon, in an outfit that links no panels by itself.
struct Skirt : testing::Test {
    LoadedContent content;
    // Declared ahead of the chains because AddChain parents its nodes to it, and members are
    // initialised in the order of their declaration.
    Transform& body = GameObject::Create("Bip001")->transform();
    Ref<DynamicBoneBuiltin> left = AddChain("Pelvis_L"), right = AddChain("Pelvis_R"), ribbon = AddChain("Ribbon");
    Held<Game::SkeletonView> skeleton = Make<Game::SkeletonView>(&body);
    Held<DynamicBoneView> view = Make<DynamicBoneView>();

    Skirt()
    {
        // Only Pelvis_L and Ribbon get the "silk" properties; Pelvis_R has no row. Pelvis_M is
        // named as a link although no such chain exists, which the view has to tolerate. The dance
        // row concerns the ribbon alone.
        content.Write("adapter/prefabs/character/dynamicbonephysicsettingdata.asset",
                      R"("type": "Draxen.DynamicBone.DynamicBonePhysicData",
            "dynamicBoneSettingArray": [{"physicID": 10004, "modelID": 2, "propertyArray": [
                {"materialPropertyInGame": "silk", "boneNames": ["Pelvis_L", "Ribbon"], "endLength": [0.5]}]}],
            "dynamicBoneEnableArray": [{"physiqueID": 10004, "clothModelID": 2, "dynamicBones": ["Pelvis_L", "Pelvis_R", "Ribbon"],
                "linkCollisions": [{"targetBoneName": "Pelvis_L", "linkBoneNames": ["Pelvis_R", "Pelvis_M"]},
                                   {"targetBoneName": "Pelvis_R", "linkBoneNames": ["Pelvis_L"]}]}],
            "danceRibbonDataArray": [{"physiqueId": 10004, "targetBoneNames": ["Ribbon"], "propertyNames": ["dance"]}])");
        // The file names must match the property names in the asset above. Doubled braces are how
        // Format writes a literal one, so the first file ends in {"damping": 0.25}.
        for (const auto& [name, damping] : {std::pair("silk", "0.25"), {"dance", "0.75"}})
            content.Write(Format("adapter/dynamic_bone_mat/{0}.dynamicboneprop", name),
                          Format(R"("type": "Host.DynamicBoneProperty", "material": {{"damping": {0}}})", damping));
        skeleton->Init(&body);
        view->Initialize(&body, {left, right, ribbon}, {});
        view->SetBodyTransform(&body);
        view->LoadDynamicBoneProperty(10004, 2, 0, skeleton.Get());
    }
    // The chains hang below the body and go with it, including those a test adds through AddChain.
    // This runs before the members are destroyed.
    ~Skirt() override { DestroyNow(&body.gameObject()); }

    Ref<DynamicBoneBuiltin> AddChain(std::string_view name)
    {
        const auto node = GameObject::Create(name);
        node->transform().SetParent(&body);
        return node->AddComponent<DynamicBoneBuiltin>();
    }
};

}

TEST_F(Skirt, ADanceLinksItsPanelsAndLoosensItsRibbon)
{
    view->SetHighCollision(true);
    for (int update = 0; update < 5; ++update) view->LateUpdate();
    // High collision and five updates link nothing by themselves; the lists fill only when link
    // collision is enabled, and then at once, without another update.
    EXPECT_TRUE(left->linkCollisionList.empty());
    view->SetEnableLinkCollision(true);
    EXPECT_EQ(left->linkCollisionList, std::vector{right});
    EXPECT_EQ(right->linkCollisionList, std::vector{left});
    // The ribbon is neither target nor link in the asset, so its own flag stays off.
    EXPECT_TRUE(left->linkCollisionEnable && !ribbon->linkCollisionEnable);

    EXPECT_EQ(ribbon->damping(), 0.25f);
    view->SetInDance(true);
    EXPECT_EQ(ribbon->damping(), 0.75f);
    // Pelvis_L wears the same silk as the ribbon but isn't named for the dance, so it keeps 0.25.
    EXPECT_EQ(left->damping(), 0.25f);
    view->SetInDance(false);
    EXPECT_EQ(ribbon->damping(), 0.25f);
}

TEST_F(Skirt, ItsAddonsRestOnASeatUntilTheyLeaveIt)
{
    const auto tail = AddChain("Tail");
    const auto seat = GameObject::Create("Seat");
    const auto cushion = seat->AddComponent<DynamicBoneCollider>();
    view->AddDynamicBoneToDic(tail.Get(), DYNAMIC_BONE_TYPE::ADDON);
    // The same seat is added twice and must be listed once, so that the single removal below is
    // enough to clear it.
    for (int sitting = 0; sitting < 2; ++sitting) view->AddCollider(&seat->transform(), {DYNAMIC_BONE_TYPE::ADDON});
    EXPECT_EQ(tail->colliders(), std::vector{cushion});
    // The panels weren't registered as ADDON, the only type the seat was added for.
    EXPECT_TRUE(left->colliders().empty());
    view->RemoveCollider(&seat->transform(), {DYNAMIC_BONE_TYPE::ADDON});
    EXPECT_TRUE(tail->colliders().empty());
    // The seat isn't a child of the body, so the fixture's destructor wouldn't reach it.
    DestroyNow(seat.Get());
}

TEST_F(Skirt, ItsChainsAreAsAuthoredForTheNextOutfitAndTheNextWearer)
{
    EXPECT_EQ(left->endLength, 0.5f);
    // No row exists for model 3, so the silk values have to be undone: damping goes from 0.25 back
    // to 0.1 and endLength from 0.5 to 0.
    view->LoadDynamicBoneProperty(10004, 3, 0, skeleton.Get());
    EXPECT_EQ(left->damping(), 0.1f);
    EXPECT_EQ(left->endLength, 0);
    view->LoadDynamicBoneProperty(10004, 2, 0, skeleton.Get());
    EXPECT_EQ(left->damping(), 0.25f);

    const auto hair = AddChain("Hair");
    hair->SetInert(0.1f);
    view->AddDynamicBoneToDic(hair.Get(), DYNAMIC_BONE_TYPE::HAIR);
    view->SetInWater(true, false);
    EXPECT_FLOAT_EQ(hair->inert(), 0.5f);
    view->SetInWater(false, false);
    EXPECT_EQ(hair->inert(), 0.1f);
    // The view is destroyed while still in water, so DestroyView itself must undo both the water's
    // 0.5 on the hair and the outfit's silk on the panel.
    view->SetInWater(true, false);
    view->DestroyView();
    EXPECT_EQ(hair->inert(), 0.1f);
    EXPECT_EQ(left->damping(), 0.1f);
}
