/*
 * Checks physics components by what they compute and what they keep: 2D colliders answer for world
 * points through their transform, a bone chain swings as frames pass, and cloth settings hand out
 * indices for names. The steps of a bone test build on each other, because the chain carries its
 * state from one frame to the next. The collider and bone tests destroy their root objects and
 * then call FreeEnded.
 */
#include "host/assets/instantiate.h"
#include "host/physics/cloth_settings.h"
#include "host/physics/colliders_2d.h"
#include "host/physics/dynamic_bone.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

TEST(Colliders2D, ContainPointsOfTheirPlane)
{
    const Ref<GameObject> object = GameObject::Create("area");
    object->transform().SetPosition({10, 20, 7});
    object->transform().SetLocalScale({2, 3, 1});
    const Ref<CircleCollider2D> circle = object->AddComponent<CircleCollider2D>();
    // The circle ends between 1.4 and 1.6 above its centre, a radius of about 0.5 times the y
    // scale of 3. With the x scale of 2 it would end near 21, and this point would lie outside.
    EXPECT_TRUE(circle->Contains({10, 21.4f})) << "the larger scale counts";
    EXPECT_FALSE(circle->Contains({10, 21.6f}));
    const Ref<PolygonCollider2D> corner = object->AddComponent<PolygonCollider2D>();
    // An L in local units. In these units 11, 25 is 0.5, 1.67 in the upper arm, 13, 22 is 1.5,
    // 0.67 in the lower one and 13, 25 is 1.5, 1.67 in the gap.
    corner->points = {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}};
    EXPECT_TRUE(corner->Contains({11, 25}));
    EXPECT_TRUE(corner->Contains({13, 22}));
    EXPECT_FALSE(corner->Contains({13, 25})) << "the missing quarter";
    EXPECT_FALSE(corner->Contains({9, 22}));
    DestroyNow(object.Get());
    FreeEnded();
}

TEST(DynamicBones, KeepTheValuesOfAPropertyThatHasGone)
{
    const Ref<GameObject> object = GameObject::Create("skirt"), first = GameObject::Create("old"),
                          second = GameObject::Create("new");
    const Ref<DynamicBoneBuiltin> bone = object->AddComponent<DynamicBoneBuiltin>();
    const Ref<DynamicBoneProperty> property = New<DynamicBoneProperty>();
    property->material.damping = 0.7f;
    bone->SetMaterialProperty(property.Get());
    bone->SetMaterialProperty(nullptr);
    DestroyNow(property.Get(), true);
    EXPECT_EQ(bone->damping(), 0.7f);

    Ref<DynamicBoneCollider> thighs[2];
    for (int i = 0; i < 2; ++i) {
        const Ref<GameObject> thigh = GameObject::Create("thigh");
        // One thigh of the same name hangs below each root, so RelocateColliders finds a
        // counterpart to put in place of the old one.
        thigh->transform().SetParent(&(i ? second : first)->transform());
        thighs[i] = thigh->AddComponent<DynamicBoneCollider>();
    }
    bone->AddCollider(thighs[0].Get());
    bone->AddCollider(thighs[0].Get());
    EXPECT_EQ(bone->colliders().size(), 1u);
    bone->RelocateColliders(second->transform());
    ASSERT_EQ(bone->colliders().size(), 1u);
    EXPECT_EQ(bone->colliders()[0], thighs[1]);
    bone->RemoveCollider(thighs[1].Get());
    EXPECT_TRUE(bone->colliders().empty());
    for (const Ref<GameObject>& each : {object, first, second}) DestroyNow(each.Get());
    FreeEnded();
}

TEST(DynamicBones, SwingBehindWhoRunsAndHangStillAfterwards)
{
    const Ref<GameObject> head = GameObject::Create("head"), braid = GameObject::Create("braid"), tip = GameObject::Create("tip");
    Transform& bone = braid->transform();
    bone.SetParent(&head->transform());
    tip->transform().SetParent(&bone);
    tip->transform().SetLocalPosition({0, -0.5f, 0});
    const Ref<DynamicBoneBuiltin> chain = braid->AddComponent<DynamicBoneBuiltin>();
    // The run goes towards positive z, so a negative lean means that the tip trails.
    const auto lean = [&] { return tip->transform().position().z - bone.position().z; };
    const auto run = [&](int frames, float seconds) {
        for (int i = 0; i < frames; ++i) {
            // The speed is 5 units a second whatever the frame length: 0.1 a frame at 0.02
            // seconds, 2 a frame at 0.4. The lean must therefore come out alike.
            head->transform().Translate({0, 0, 5 * seconds});
            FrameLoop::Step(seconds);
        }
    };
    run(60, 0.02f);
    const float behind = lean();
    EXPECT_LT(behind, -0.03f);
    // Taken in mid-swing, with the braid already turned. Nothing moves the copy afterwards, so its
    // braid has to come to rest.
    const Ref<GameObject> copy = Instantiate(head.Get());
    run(5, 0.4f);
    EXPECT_NEAR(copy->transform().Find("braid")->localRotation().x, 0, 0.001f) << "a copy of who runs hangs still, too";
    DestroyNow(copy.Get());
    EXPECT_NEAR(lean(), behind, 0.02f) << "also in slow frames";
    run(300, 1 / 240.0f);
    EXPECT_NEAR(lean(), behind, 0.02f) << "and in fast ones";
    EXPECT_NEAR(Vector3::Distance(tip->transform().position(), bone.position()), 0.5f, 0.001f);

    head->transform().Translate({100, 0, 0});
    FrameLoop::Step(0.02f);
    EXPECT_NEAR(lean(), 0, 0.001f) << "who is put elsewhere drags nothing along";
    run(10, 0.02f);
    chain->SetEnabled(false);
    EXPECT_EQ(bone.localRotation(), Quaternion::Identity);

    const Ref<DynamicBoneCollider> back = head->AddComponent<DynamicBoneCollider>();
    // The hanging tip is 0.4 in front of this centre. A lean of 0.1 puts it about 0.5 away, on the
    // surface of the collider.
    back->center = {0, -0.5f, -0.4f};
    chain->AddCollider(back.Get());
    chain->SetEnabled(true);
    FrameLoop::RunFor(1);
    EXPECT_NEAR(lean(), 0.1f, 0.02f) << "pushed out of the body";
    DestroyNow(head.Get());
    FreeEnded();
}

TEST(ClothSettings, MakeWaveSetsByName)
{
    ClothSettings settings;
    EXPECT_EQ(settings.GetTurbulenceWavesConfigIndexByName("storm", false), -1);
    EXPECT_EQ(settings.GetTurbulenceWavesConfigIndexByName("breeze", true), 0);
    EXPECT_EQ(settings.GetTurbulenceWavesConfigIndexByName("storm", true), 1);
    EXPECT_EQ(settings.GetTurbulenceWavesConfigIndexByName("storm", true), 1);
    // Halfway along the line from 1 to 3 the value is 2.
    settings.SetWindVelocityTemplateCurve(2, AnimationCurve::Linear(0, 1, 1, 3));
    EXPECT_EQ(settings.windVelocityTemplateCurves.at(2).Evaluate(0.5f), 2) << "the third is new";
}

}
