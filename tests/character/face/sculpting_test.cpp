/*
 * Checks that sculpting records reach the bones and blend shapes of a face, and that they live
 * alongside facial animation, eye movement and a change of face. Records are collected by
 * SetBoneWithBoneID and change nothing until ApplyBoneChange carries them over, after which the
 * tests read the bones' local transforms. Bones are looked up by name again after a change of
 * face, since the new face may bring its own. The last test needs no model and reads the eyes'
 * summed rotation straight from the records.
 */
#include "face_test.h"

#include "character/animation/ik/ilookat_view.h"
#include "character/animation/lookat_manager.h"
#include "character/face/sculpting/facial_adjust_view.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/face/sculpting/facial_data.h"
#include "core/text.h"
#include "resources/resources_manager.h"
#include "script/lua_arr_access.h"

#include <map>

using namespace Draxen;
using namespace Draxen::Game;

TEST_ALONE(FaceTest, RecordsMoveTurnAndScaleTheBonesAndTheHandlesGoAfterwards)
{
    Create();
    int changes = 0;
    const Callback<void()> count = [&] { ++changes; };
    face->RegisterFaceBoneChange(count);
    // The same callback is registered twice on purpose; it must be called once for a change.
    face->RegisterFaceBoneChange(count);

    // The last argument is the side: 0 for both, 1 for the left and 2 for the right. A move is
    // divided by 10000 and its axes change places: 100, 200 and 300 become 0.01 along the bone's
    // y, 0.02 along z and 0.03 along x, with y mirrored on the left.
    face->SetBoneWithBoneID(Cheeks, Move, {100, 200, 300}, 0);
    face->SetBoneWithBoneID(Cheeks, Turn, {0, 25, 0}, 0);
    // For a scale, 50 adds one whole size: 50 gives 2, 0 leaves 1 and -25 gives 0.5. Here the axes
    // keep their places.
    face->SetBoneWithBoneID(Nose, Scale, {50, 0, -25}, 1);
    face->SetBoneWithBoneID(Nose, Move, {0, 100, 0}, 1);
    // No avatar has this number, so the record must be passed over without disturbing the others.
    face->SetBoneWithBoneID(4711, Move, {1, 2, 3}, 0);
    face->ApplyBoneChange();
    EXPECT_EQ(Bone("Bn_Cheek_L")->localPosition(), (Vector3{0.11f, -0.07f, 0.02f}));
    EXPECT_EQ(Bone("Bn_Cheek_R")->localPosition(), (Vector3{0.11f, 0.07f, 0.02f}));
    const Quaternion atRest = Quaternion::Euler(0, 90, 90);
    // A turn counts 0.8 degrees for each unit, so 25 becomes 20. It is multiplied in front of the
    // rest rotation and has the opposite sign on the other side.
    EXPECT_EQ(Bone("Bn_Cheek_L")->localRotation(), Quaternion::Euler(0, 0, 20) * atRest);
    EXPECT_EQ(Bone("Bn_Cheek_R")->localRotation(), Quaternion::Euler(0, 0, -20) * atRest);
    EXPECT_EQ(Bone("Bn_Nose")->localScale(), (Vector3{2, 1, 0.5f}));
    EXPECT_EQ(Bone("Bn_Nose")->localPosition(), (Vector3{0.13f, 0, 0.03f})) << "between the handle and the tip that follows it";
    // The handles exist only while a shape is worked out and have to be gone after it is applied,
    // while the eyes' rotation nodes stay in use.
    EXPECT_FALSE(Bone("PtCon_Nose"));
    EXPECT_FALSE(Bone("PtCon_Eyeball_L"));
    EXPECT_TRUE(Bone("Eyeball_Rotate_L"));

    // A record equal to the former one is no change, so the count stays at the one from the first
    // apply.
    face->SetBoneWithBoneID(Cheeks, Move, {100, 200, 300}, 0);
    face->ApplyBoneChange();
    EXPECT_EQ(changes, 1);

    // An empty record for the right alone brings that cheek back to its rest at 0.08, 0.06 and 0,
    // while the left keeps what the record for both sides gave it.
    face->SetBoneWithBoneID(Cheeks, Move, {}, 2);
    face->ApplyBoneChange();
    EXPECT_EQ(Bone("Bn_Cheek_L")->localPosition(), (Vector3{0.11f, -0.07f, 0.02f}));
    EXPECT_EQ(Bone("Bn_Cheek_R")->localPosition(), (Vector3{0.08f, 0.06f, 0}));

    model->InitFacialView(64, false, false);
    face->ApplyBoneChange();
    EXPECT_FALSE(Bone("PtCon_Nose")) << "the handles of a second set-up go too";
    const auto isRig = [](const Transform* node) { return node->NameEquals("PtCon_Head_Center"); };
    // The second set-up must not leave another rig beside the first under the head.
    EXPECT_EQ(std::ranges::count_if(Bone("Bip001 Head")->children(), isRig), 1);
}

TEST_ALONE(FaceTest, BadCountsAndBrokenFaceDataChangeNothing)
{
    Create();
    const auto unpinned = Make<LuaCSMemory::LuaArrAccess>();
    // A negative count, one element too many and the largest integer are all refused before
    // anything is read, so no record may have been stored when the exception arrives.
    for (const int count : {-1, 1, INT_MAX})
        EXPECT_THROW(face->SetAllBoneWithBoneIDKey(unpinned.Get(), unpinned.Get(), count), std::out_of_range);
    EXPECT_TRUE(face->facialInfo.boneDic.IsEmpty());

    const auto data = CharacterUtil::GetFacialData(Physique, Customisable);
    // Each entry is broken in its own way: weights that add up to zero, no weights at all, a
    // source id that doesn't exist, and a list of factors that is too short.
    data->facialConstraintArray[0].posWeight = data->facialConstraintArray[0].rotateWeight = {1, -1};
    data->facialConstraintArray[1].posWeight = {};
    data->facialConstraintArray[2].posConstrantIDArray = {999990};
    data->facialExpressionArray[0].mulFloat = {1};
    // The view is taken down so that the next apply builds it from the changed data. The positions
    // are read after that, as the state the broken constraints must leave alone.
    face->facialAdjustView->DestroyView();
    const Vector3 nose = Bone("Bn_Nose")->localPosition(), cheek = Bone("Bn_Cheek_L")->localPosition();
    face->SetBoneWithBoneID(Nose, Move, {100, 0, 0}, 0);
    face->SetBoneWithBoneID(Cheeks, Move, {100, 0, 0}, 0);
    face->ApplyBoneChange();
    EXPECT_EQ(Bone("Bn_Nose")->localPosition(), nose);
    EXPECT_EQ(Bone("Bn_Cheek_L")->localPosition(), cheek);

    // A target that can't be found is worse than a bad weight: the whole set-up is given up,
    // logged once, and its rig removed, so even the valid scale of the nose isn't applied.
    data->facialAvatarArray[1].r_target = "Dimple";
    face->SetBoneWithBoneID(Nose, Scale, {50, 50, 50}, 0);
    face->ApplyBoneChange();
    EXPECT_EQ(log.Take("找不到对应的transform: Dimple"), 1);
    EXPECT_FALSE(face->facialAdjustView->isInit);
    EXPECT_FALSE(Bone("PtCon_Head_Center"));
    EXPECT_EQ(Bone("Bn_Nose")->localScale(), Vector3::One);
}

TEST_ALONE(FaceTest, FacialAnimationBlendsASculptedBoneAwayAndBack)
{
    using enum FacialConstraintView::UPDATE_STATE;
    Create();
    model->CreateFacialConstraintView();
    // The move of 200 puts the cheek at a z of 0.02, and 0 is its place without sculpting; the
    // checks below follow it between these two.
    face->SetBoneWithBoneID(Cheeks, Move, {0, 200, 0}, 0);
    face->ApplyBoneChange();
    const Ref<Transform> cheek = Bone("Bn_Cheek_L");

    model->SetFacialAnimationConstraintActive(true);
    Play(0.1);
    EXPECT_GT(cheek->localPosition().z, 0.001f);
    EXPECT_LT(cheek->localPosition().z, 0.02f);
    Play(1);
    EXPECT_EQ(model->facialConstraintView->updateState, CONSTRAINT_FINISH);
    EXPECT_NEAR(cheek->localPosition().z, 0, 2e-5f);

    // Without an animation to wait for, switching off restores the sculpted place within the call;
    // no frame is played before the check.
    model->SetFacialAnimationConstraintActive(false);
    EXPECT_EQ(model->facialConstraintView->updateState, ORIGIN_FINISH);
    EXPECT_NEAR(cheek->localPosition().z, 0.02f, 1e-6f);

    model->SetFacialAnimationConstraintActive(true);
    Play(1);
    ShowToScripts(model);
    Run("model:PlayGameFacial('smile', true)");
    Play(5);
    EXPECT_EQ(model->facialConstraintView->updateState, CONSTRAINT_FINISH) << "as long as the smile repeats";
    // The constraint is never switched off by hand here. The end of the animation alone has to
    // start the way back, which takes several frames.
    Run("model:StopGameFacial()");
    Play(0.1);
    EXPECT_GT(cheek->localPosition().z, 0.001f) << "it returns while the face relaxes";
    Play(1);
    EXPECT_EQ(model->facialConstraintView->updateState, ORIGIN_FINISH);

    model->SetFacialAnimationConstraintActive(true);
    Play(0.1);
    // The reset comes in the middle of the blend, and the next frames must not carry the blend on.
    model->facialConstraintView->ResetAllConstraint();
    Play(0.1);
    EXPECT_NEAR(cheek->localPosition().z, 0.02f, 1e-6f);
}

TEST_ALONE(FaceTest, OnlySculptShapesAreWrittenAndTheyGoWithTheFace)
{
    Create();
    const auto renderer = model->GetFacePartSkinnedMeshRenderer();
    // The 30 is written past the sculpting code. The smile isn't a sculpting shape, so the later
    // 80 must not overwrite it, whereas hiding the ears does write shape 1.
    renderer->SetBlendShapeWeight(0, 30);
    face->SetBlendShapeController("Smile", 80);
    model->SetHumanEarVisible(false);
    EXPECT_EQ(renderer->GetBlendShapeWeight(0), 30);
    EXPECT_EQ(renderer->GetBlendShapeWeight(1), 100);

    std::map<int, float> heard;
    face->RegisterBlendShapeChange([&](int shape, float weight) { heard[shape] = weight; });
    std::vector<BlendShape>& shapes = renderer->sharedMesh->blendShapes;  // as if by another level of detail
    // Swapping the entries moves the ear's shape to index 0. The refresh has to write 100 there
    // and 0 to index 1, or a foreign shape would keep the weight.
    std::swap(shapes[0], shapes[1]);
    face->RefreshBlendShapeController(renderer.Get());
    EXPECT_EQ(heard, (std::map<int, float>{{0, 100}, {1, 0}})) << "found by its name, and its former place is free";
    std::swap(shapes[0], shapes[1]);
    face->RefreshBlendShapeController(renderer.Get());
    face->SetFace(nullptr, 0);
    EXPECT_EQ(renderer->GetBlendShapeWeight(1), 0);
}

/// A face lays the controls of the skeleton anew, or brings its own where the skeleton has none.
TEST_ALONE(FaceTest, EyesLookAndWanderWithTheControlsOfTheLatestFace)
{
    // The loaded prefabs are changed in place, so this has to be done before a model is dressed
    // with them.
    const auto load = [](std::string_view part) {
        return AppFacade::resManager->LoadAsset<GameObject>(Format("Character/10004/prefabs/10004_{0}.prefab", part), -1);
    };
    const auto addControl = [](Transform& parent, std::string_view name, float roll) -> Transform& {
        Transform& control = GameObject::Create(name)->transform();
        control.SetParent(&parent, false);
        control.SetLocalEulerAngles({0, 0, roll});
        return control;
    };
    const auto wear = [&](int faceId) {
        model->ChangeModel(WithFace(faceId).Get());
        Settle(model);
    };
    const auto roll = [&] { return Bone("Avatar_Eye_Eyeball_L")->localEulerAngles().z; };
    // The customisable face gets controls with a rest of 110 degrees, so that it can be told from
    // the other face by the roll alone.
    const Ref<Transform> head = load("10000_face")->transform().Find("Bip001 Head/Bn_Head_Center");
    for (const char* side : {"L", "R"}) addControl(*head, Format("Avatar_Eye_Eyeball_{0}", side), 110);
    const auto look = [&] { AppFacade::lookatManager->LoadConfig(model.Get(), "zovi/Lookat_10004"); };

    model = Dressed(WithFace(1));
    look();
    AppFacade::lookatManager->SetLookatEyeballRandomEnable(model.Get(), true);
    Play(2);
    EXPECT_NEAR(roll(), 96, 0.1);
    wear(Customisable);
    Play(FRAME);
    // The new rest of 110 plus the 6 degrees of the wandering gaze; a rest kept from the former
    // face would show a different sum.
    EXPECT_NEAR(roll(), 116, 0.1);
    model->InitFacialView(64, false, false);
    model->facialView->SetBoneWithBoneID(Nose, Scale, {50, 0, -25}, 1);
    model->facialView->ApplyBoneChange();
    AppFacade::lookatManager->SetLookatEyeballRandomEnable(model.Get(), false);
    EXPECT_NEAR(roll(), 110, 0.1) << "a shape that leaves the eyes alone doesn't take their present turn for their rest";
    Remove(model);

    std::vector<Ref<Transform>> bones;
    load("skeleton")->Collect(bones, true);
    for (const Ref<Transform>& bone : bones) {
        // Renaming hides the controls from the search by name, so from here on the skeleton offers
        // none and the faces have to bring them.
        if (bone->NameContains("Avatar_Eye") || bone->NameContains("Eyeball_Rotate")) bone->gameObject().name = "unused";
    }
    for (const char* face : {"1_face", "10000_face"}) {
        for (const char* side : {"L", "R"}) {
            const std::string name = Format("Avatar_Eye_Eyeball_{0}", side);
            const Ref<Transform> own = load(face)->transform().Indexed(name);
            // A control that the face has already, such as the one added above, is used again,
            // because two nodes of one name would make the lookup ambiguous.
            Transform& eye = own ? *own : addControl(load(face)->transform(), name, 0);
            addControl(addControl(eye, Format("Eyeball_Rotate_{0}", side), 0), "aim", 0);
        }
    }
    model = Dressed(WithFace(1));
    look();
    const Ref<GameObject> target = GameObject::Create("target");
    target->transform().SetPosition(model->transform().TransformPoint({1, 1.7f, 3}));
    // The target is set once before the faces are changed, so each new face has to be connected to
    // it without another call.
    model->lookAtView->SetLookAtTarget(&target->transform(), 1);
    for (const int faceId : {Customisable, 1}) {
        wear(faceId);
        Play(1);
        EXPECT_NE(Bone("Eyeball_Rotate_L")->localRotation(), Quaternion::Identity) << faceId;
    }
}

TEST(FacialView, AddsUpTheEyesRotations)
{
    const auto face = Make<FacialView>();
    face->SetBoneWithBoneID(10035, 2, {10, 20, 30}, 0);
    face->SetBoneWithBoneID(10035, 2, {1, 1, 1}, 1);  // hidden by the record for both sides
    face->SetBoneWithBoneID(10014, 2, {5, 5, 5}, 2);
    Vector3 left, right;
    face->GetEyeBallRotateOffset(left, right);
    // Each unit counts 0.8 degrees and x is negated, so 10, 20 and 30 become -8, 16 and 24. The
    // right eye has y and z mirrored too, -8, -16 and -24, and the second id adds 4, -4 and -4 to
    // that.
    EXPECT_EQ(left, (Vector3{-8, 16, 24}));
    EXPECT_EQ(right, (Vector3{-4, -20, -28}));
}
