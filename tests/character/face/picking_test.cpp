/*
 * Checks how a point on the screen is turned into a part of the face, how the picked part is
 * shown, and how the creation stick turns a finger or keys into a direction. The face tests share
 * a fixture that sets up a model and its own camera; a point in the head's space goes through
 * OnFace into the world and through OnScreen onto the screen, and that pixel is handed to the
 * picking code. Frames are played between a change and its check wherever an effect fades or
 * follows the model. The stick's test needs no face and builds a small panel on the UI canvas
 * instead.
 */
#include "face_test.h"

#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "character/face/picking/create_face_touch.h"
#include "character/face/picking/facial_touch.h"
#include "character/face/picking/skinned_mesh_ray_cast_view.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

/// A camera looks at the face from a metre in front of it, high above everything else.
class PickingTest : public FaceTest
{
protected:
    // The scale goes on before the camera is placed, because OnFace asks the head bone for a world
    // position and that moves with the scale. The camera stands one unit along world forward from
    // the middle of the face and is turned by 180 degrees about y to look back at it.
    void Create(bool isCustomising = true, float height = 1)
    {
        FaceTest::Create(true, isCustomising);
        model->transform().SetPosition({0, 500, 0});
        model->transform().SetLocalScale(Vector3::One * height);
        AppFacade::cameraManager->SetCameraViewEnable(false);
        camera = GameObject::Create("Mirror")->AddComponent<Camera>();
        camera->transform().SetPositionAndRotation(OnFace(0, 0) + Vector3::Forward, Quaternion::Euler(0, 180, 0));
        Manager::CameraManager::SetWorldCamera(camera.Get());
    }
    // The point is given in the head bone's space, so the same x and y name the same spot on a
    // model of another height: at a height of 1.1, an x of 0.05 lies 0.055 from the middle in the
    // world.
    Vector3 OnFace(float x, float y) const { return Bone("Bip001 Head")->TransformPoint({x, y, 0.1f}); }
    Vector2 OnScreen(Vector3 point) const { return ScreenPlaces::FromWorld(*camera, point).XY(); }
    static void UseHighQuality(bool on)
    {
        // A quality object that is already set is kept; only a missing one is created, since the
        // flag is written through this pointer.
        if (!AppFacade::qualityManager->current) AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
        AppFacade::qualityManager->current->charMeshTex.zoviHighQualityCollision = on;
    }

    Ref<Camera> camera;
};

}

TEST_ALONE(PickingTest, TheMaskTellsThePartAndTheGridFadesAndGoes)
{
    Create(true, 1.1f);
    UseHighQuality(true);
    face->SetGridActive(true, true);
    // A value is the part's number times ten plus its side: 71 and 72 are the two sides of part 7,
    // and a part without sides ends in 0. No part under the point gives -1.
    EXPECT_EQ(face->GetGridValue(OnScreen(OnFace(-0.06f, 0))), 71);
    EXPECT_EQ(face->GetGridValue(OnScreen(OnFace(0.06f, 0))), 72);
    EXPECT_EQ(face->GetGridValue(OnScreen(OnFace(0.05f, 0.05f))), -1) << "no part there";
    EXPECT_EQ(face->GetGridValue(OnScreen(OnFace(0.3f, 0))), -1);
    const Ref<Transform> touched = model->skeletonView->skeletonRoot->Find("SkinMeshRayCastGO");
    // The copy is shifted by the distance between the two points, so the spot that answered 71 on
    // the original now lies under the point that missed. It must still miss, because only the
    // view's own collider counts as a hit.
    Instantiate(touched.Get(), touched->parent(), false)->SetPosition(touched->position() + OnFace(0.3f, 0) - OnFace(-0.06f, 0));
    EXPECT_EQ(face->GetGridValue(OnScreen(OnFace(0.3f, 0))), -1) << "another collider is there";

    const Ref<Transform> grid = model->skeletonView->skeletonRoot->Find("FacialTouchFlow");
    const Ref<Material> lines = grid->gameObject().GetComponent<MeshRenderer>()->sharedMaterial();
    face->SetGridValue(51, face->GetAvatarByID(Nose, 0).Get());
    // The first two numbers enclose 0.2 with 0.001 on either side. The third starts at 0.5 and has
    // to fall once frames are played, while the flow's first number grows.
    EXPECT_EQ(lines->GetVector("_FacialTouchParams"), (Vector4{0.199f, 0.201f, 0.5f, 0}));
    Play(0.5);
    const Ref<Renderer> skin = model->GetFacePartSkinnedMeshRenderer(), drawn = grid->gameObject().GetComponent<MeshRenderer>();
    // The grid is drawn by a renderer of its own, so it has to sit where the skin is, or the lines
    // would float beside the face.
    EXPECT_LT(Vector3::Distance(drawn->bounds().center, skin->bounds().center), 0.01f);
    EXPECT_LT(lines->GetVector("_FacialTouchParams").z, 0.5f);
    EXPECT_GT(lines->GetVector("_FacialTouchFlowParams").x, 0.05f);
    EXPECT_EQ(lines->GetVector("_FacialTouchPos").XYZ(), Bone("PtCon_Nose")->position());

    // Hiding comes first, so that the second round proves the grid returns as well. One frame is
    // allowed for it to take over the model's visibility.
    for (const bool visible : {false, true}) {
        model->SetModelVisible(visible);
        Play(FRAME);
        EXPECT_EQ(drawn->enabled(), visible);
    }
    // Switching off starts a fade: the object is still active after 0.5 seconds and has to be
    // inactive after 1.1.
    face->SetGridActive(false, false);
    Play(0.5);
    EXPECT_TRUE(grid->gameObject().activeSelf());
    Play(0.6);
    EXPECT_FALSE(grid->gameObject().activeSelf());

    // The id is read before the model goes, because the skeleton root can't be asked for it
    // afterwards. Under this id no asset path may be left held.
    const int holder = model->skeletonView->skeletonRoot.Id();
    Remove(model);
    EXPECT_FALSE(grid || lines);
    EXPECT_TRUE(CharacterUtil::HeldPaths(holder).empty());
}

TEST_ALONE(PickingTest, CollidersTellThePartAndHandlesAreDragged)
{
    Create();
    UseHighQuality(false);
    face->SetGridActive(true, true);
    // The parts are looked up in the spawned touch object at every call, and the position of a
    // part's node serves as the point to be picked.
    const auto pointOf = [&](const char* part) {
        return OnScreen(model->skeletonView->headBnRoot->Find("10004_10000_facial_touch(Clone)")->Find(part)->position());
    };
    EXPECT_EQ(face->GetGridValue(pointOf("7_l")), 71);
    EXPECT_EQ(face->GetGridValue(pointOf("7_r")), 72);
    EXPECT_EQ(face->GetGridValue(pointOf("5")), 50);
    face->SetGridValue(7, nullptr);
    // Dragging needs only the side, which comes back as 1 for the left and 2 for the right, the
    // same digits that end the grid values 71 and 72.
    EXPECT_EQ(face->GetDragLeftRightType(pointOf("7_l")), 1);
    EXPECT_EQ(face->GetDragLeftRightType(pointOf("7_r")), 2);

    const Vector2 cheek = camera->WorldToScreenPoint(face->GetAvatarByID(Cheeks, 2)->position()).XY();
    // The id is composed like a grid value, ten times the avatar's number plus the side. A hundred
    // pixels away no handle is close enough, and the answer is 0.
    EXPECT_EQ(face->GetClosetAvatarBoneID(cheek), Cheeks * 10 + 2);
    EXPECT_EQ(face->GetClosetAvatarBoneID(cheek + Vector2{0, -100}), 0);
    EXPECT_FALSE(face->GetAvatarByID(4711, 0));
    // The drag comes back larger by five thirds: 3000 becomes 5000 and 600 becomes 1000. For side
    // 2 the x is mirrored, so that one movement of the finger shapes both sides alike.
    EXPECT_LT(Vector3::Distance(face->DragAvatarWithBoneID(Cheeks, 0, {3000, 600}), {5000, 1000, 0}), 2);
    EXPECT_LT(Vector3::Distance(face->DragAvatarWithBoneID(Cheeks, 2, {3000, 600}), {-5000, 1000, 0}), 2);
}

TEST_ALONE(PickingTest, ARayFindsItsPlaceOnTheSkinButNotOnFilteredMaterials)
{
    Create(false);
    const auto renderer = model->GetFacePartSkinnedMeshRenderer();
    const auto view = Make<SkinnedMeshRayCastView>();
    const Vector2 point = camera->WorldToScreenPoint(OnFace(0.05f, 0)).XY();
    // Each cast starts from a fresh view, because the filters are handed over in Init. The
    // placements are synchronised so that the new collider can be hit where it now stands. On an
    // even frame one more is played, since only an odd frame casts anew and an even one would
    // return the former answer.
    const auto cast = [&](std::vector<std::string> filters) {
        view->DestroyView();
        EXPECT_TRUE(view->Init(&model->transform(), renderer.Get(), "10004_10000_face_lodhd", 30, filters));
        view->CommonUpdate();
        CollisionScene::SyncPlacements();
        if (Time::frameCount % 2 == 0) Play(FRAME);
        return view->GetRaycastUV(point, false, camera.Get(), false);
    };
    EXPECT_EQ(cast({"FaceSkin"}), SkinnedMeshRayCastView::NoHit);
    EXPECT_LT(Vector2::Distance(cast({}), {0.25f, 0.5f}), 0.01f);
    // The hit is remembered in the view and projected back through the same camera, so it has to
    // land within half a pixel of the point that was cast.
    EXPECT_LT(Vector2::Distance(view->GetLastRayCastPointScreenPos(camera.Get(), false), point), 0.5f);
    Play(FRAME);
    EXPECT_NE(view->GetRaycastUV({}, false, camera.Get(), false), SkinnedMeshRayCastView::NoHit) << "an even frame repeats";

    // The object is destroyed behind the view's back, without DestroyView. Init must notice that
    // and build another one instead of relying on its old reference.
    DestroyNow(&model->transform().Find("SkinMeshRayCastGO")->gameObject());
    EXPECT_TRUE(view->Init(&model->transform(), renderer.Get(), "10004_10000_face", 30, {}));
    EXPECT_TRUE(model->transform().Find("SkinMeshRayCastGO")) << "the former one went with its model";
    // An update rate of 0 is refused with a log entry, which is taken here.
    EXPECT_FALSE(view->Init(&model->transform(), renderer.Get(), "10004_10000_face", 0, {}));
    EXPECT_EQ(log.Take("update rate 0"), 1);
    view->DestroyView();
    EXPECT_FALSE(model->transform().Find("SkinMeshRayCastGO"));
}

TEST_ALONE(PickingTest, ATouchedPartGlowsOnTheFaceItself)
{
    Create(false);
    const auto touch = GameObject::Create("Parts")->AddComponent<FacialTouch>();
    // The object's name carries the part's number and its name, separated by a hash sign; RayCast
    // returns the whole of it, while SelectPart takes the two separately.
    const auto cheek = GameObject::Create("3#cheek");
    cheek->layer = 7;
    cheek->transform().SetParent(&touch->transform());
    cheek->transform().SetPosition(OnFace(0.05f, 0));
    cheek->transform().SetLocalScale(Vector3::One * 0.05f);
    cheek->AddComponent<MeshCollider>()->SetMesh(Mesh::Primitive(Primitive::Cube).Get());
    // The mask has to contain the bit of layer 7, on which the cube was put, or the ray would pass
    // through it.
    touch->castLayer = 1 << 7;
    touch->loopCurve = AnimationCurve::Linear(0, 0, 1, 1);
    const Ref<Material> skin = FaceMaterial();
    touch->SetFaceMaterial(skin.Get());
    Play(0.1);

    EXPECT_EQ(touch->RayCast(camera->WorldToScreenPoint(OnFace(0.05f, 0)).XY()), "3#cheek");
    touch->SelectPart(3, "cheek", true);
    // Part 3 is marked as the fourth of 32 equal bands: 3 / 32 is 0.09375 and 4 / 32 is 0.125. The
    // glow in the third number starts at 0.
    EXPECT_EQ(skin->GetVector("_FacialTouchParams"), (Vector4{0.09375f, 0.125f, 0, 0}));
    EXPECT_LT(Vector3::Distance(skin->GetVector("_FacialTouchPos").XYZ(), OnFace(0.05f, 0)), 1e-3f);
    // The curve rises from 0 to 1 within a second and repeats, so 1.5 seconds end halfway through
    // its second pass.
    Play(1.5);
    EXPECT_NEAR(skin->GetVector("_FacialTouchParams").z, 0.5f, 0.1f);

    touch->ShowAllParts();
    EXPECT_TRUE(skin->IsKeywordEnabled("_FACIALTOUCHMASK_ON"));
    // Showing all parts is a short hint that switches its keyword off by itself, whereas a
    // selection keeps glowing until it is taken back or the component is disabled.
    Play(1.2);
    EXPECT_FALSE(skin->IsKeywordEnabled("_FACIALTOUCHMASK_ON"));
    touch->SelectPart(FacialTouch::AllParts, "", false);
    touch->SetEnabled(false);
    EXPECT_FALSE(skin->IsKeywordEnabled("_FACIALTOUCHMASK_ON"));

    touch->SetEnabled(true);
    touch->SelectPart(3, "cheek", true);
    // Setting the same material again must not end the selection. Only a different one clears the
    // keyword on the material that is left.
    touch->SetFaceMaterial(skin.Get());
    EXPECT_TRUE(skin->IsKeywordEnabled("_FACIALTOUCHMASK_ON"));
    touch->SetFaceMaterial(New<Material>(*skin).Get());
    EXPECT_FALSE(skin->IsKeywordEnabled("_FACIALTOUCHMASK_ON")) << "another face is touched now";
}

TEST_ALONE(SampleGame, TheCreationStickFollowsTheFingerAndTheKeys)
{
    const auto add = [](const char* name, Transform* parent) {
        const auto object = GameObject::Create(name);
        object->AddComponent<RectTransform>()->SetSizeDelta({300, 300});
        object->transform().SetParent(parent, false);
        return object;
    };
    const auto panel = add("Panel", &AppFacade::uiManager->uiRootCanvas()->transform());
    // The panel is enlarged so that layout units and drawn pixels differ; the reported values must
    // not depend on this factor.
    panel->transform().SetLocalScale({1.5f, 1.5f, 1});
    const auto root = add("Stick", &panel->transform());
    add("MoveArea", &root->transform())->AddComponent<Image>();
    add("CenterPoint", &root->transform());
    const auto halfway = add("Halfway", &root->transform());
    halfway->transform().SetLocalPosition({75, 0, 0});
    const auto stick = root->AddComponent<GUIs::CreateFaceTouch>();
    std::vector<Vector2> values;
    int ends = 0;
    stick->stickRadius = 50;
    stick->actionNavigateChange = [&](Vector2 value) { values.push_back(value); };
    stick->actionEndChange = [&] { ++ends; };

    InputDriver::TouchDown(0, InputDriver::CentreOf(*root) + Vector2{400, 0});
    Play(FRAME);
    // The finger is down beyond the stick's rectangle, so the press is handed to the stick
    // directly, with the id of the finger to follow.
    stick->OnActionPress(0);
    Play(FRAME);
    ASSERT_EQ(values.size(), 1u);
    // The knob stays within the area: half of 300 less the radius of 50 leaves 100 of 150, which
    // is two thirds however far away the finger is.
    EXPECT_LT(Vector2::Distance(values[0], {2 / 3.0f, 0}), 0.01f);
    // TouchMove takes a distance, so the 400 pixels of the press are taken back here. The finger
    // lands on the marker at 75 of 150, which gives 0.5.
    InputDriver::TouchMove(0, InputDriver::CentreOf(*halfway) - InputDriver::CentreOf(*root) - Vector2{400, 0});
    Play(FRAME);
    EXPECT_LT(Vector2::Distance(values.back(), {0.5f, 0}), 0.01f);
    InputDriver::TouchMove(0, {400, 0});
    root->transform().SetLocalScale({2, 2, 1});
    Play(FRAME);
    EXPECT_LT(Vector2::Distance(values.back(), {250 / 300.0f, 0}), 0.01f) << "its radius isn't drawn larger";
    root->transform().SetLocalScale(Vector3::One);
    // A second finger on the stick neither takes over the drag nor ends it when it is lifted.
    InputDriver::TouchDown(1, InputDriver::CentreOf(*root));
    Play(FRAME);
    InputDriver::TouchUp(1);
    Play(FRAME);
    EXPECT_EQ(ends, 0);
    // With the other finger still down the screen isn't free of touches, so the stick has to
    // notice that its own finger is gone.
    InputDriver::TouchDown(1, {10, 10});
    InputDriver::TouchUp(0);  // without a pointer event
    Play(0.2);
    EXPECT_EQ(ends, 1);

    InputDriver::Key(KeyCode::W, true);
    InputDriver::Key(KeyCode::D, true);
    Play(0.5);
    // Two keys together give a diagonal of length 1, not of 1.41.
    EXPECT_EQ(values.back(), (Vector2{1, 1}.Normalized()));
    InputDriver::Reset();
    Play(1);
    // Letting go is reported by a single zero, though a whole second of frames follows.
    EXPECT_EQ(std::ranges::count(values, Vector2::Zero), 1);

    values.clear();
    ScreenKeyboard::Open({});
    InputDriver::Key(KeyCode::W, true);
    Play(0.1);
    EXPECT_TRUE(values.empty()) << "somebody types the character's name";
    ScreenKeyboard::Close();
    InputDriver::Reset();

    int begins = 0;
    stick->actionBeginChange = [&] { ++begins; };
    InputDriver::TouchDown(0, InputDriver::CentreOf(*root));
    Play(0.1);
    InputDriver::TouchUp(0);
    Play(0.1);
    // The earlier drag had already ended once and the keys added no end, so this touch brings the
    // count to 2.
    EXPECT_EQ(std::pair(begins, ends), std::pair(1, 2));
    InputDriver::TouchDown(0, InputDriver::CentreOf(*root));
    Play(0.1);
    // Disabling ends the drag at once, and the finger lifted afterwards must not end it a second
    // time.
    stick->SetEnabled(false);
    stick->SetEnabled(true);
    InputDriver::TouchUp(0);
    Play(0.1);
    EXPECT_EQ(std::pair(begins, ends), std::pair(2, 3));
    InputDriver::Reset();
}
