/*
 * Checks the static helpers that scripts and game code use on scene objects: searching by name,
 * null checks, visibility, primitives, fading, vehicle lookup, darkness, rays, collider bounds,
 * rotations and outlines. Each test builds a small scene and compares the helper's result with the
 * state of the objects or the global shader values. The fixture unloads the scenes after each
 * test, but static pointers such as the world camera and the interface manager have to be reset by
 * the test that sets them.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/render/shader_view.h"
#include "core/engine/raycast_hit_ex.h"
#include "core/putil.h"
#include "host/object/data_asset.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "render/utility/select_outline.h"
#include "ui/framework/ui_manager.h"
#include "world/props/static_vehicle.h"

using namespace Draxen;
using Draxen::Game::ShaderView;
using Draxen::Manager::CameraManager;
using Draxen::Utility::PUtil;

namespace
{

struct SceneHelpers : testing::Test {
    // Runs after each test, also after a failed assertion, so that no object of one test is found
    // by the searches and rays of the next.
    ~SceneHelpers() override
    {
        Scenes::UnloadAll();
        FreeEnded();
    }
};

}

TEST_F(SceneHelpers, ObjectsByName)
{
    const Ref<GameObject> top = GameObject::Create("same"), child = GameObject::Create("child"),
                          last = GameObject::Create("same");
    child->transform().SetParent(&top->transform());
    last->transform().SetParent(&child->transform());
    // The search begins with the given transform itself, so the top wins over the deeper object of
    // the same name. From the child it goes on to the descendants.
    EXPECT_EQ(PUtil::FindByName(top->transform(), "same").Get(), &top->transform());
    EXPECT_EQ(PUtil::FindByName(child->transform(), "same").Get(), &last->transform());
    std::unordered_map<std::string, Ref<Transform>> dict;
    PUtil::GetChildrenDict(top->transform(), dict);
    // Three objects share two names, and the deeper one holds the doubled key.
    EXPECT_EQ(dict.size(), 2u);
    EXPECT_EQ(dict["same"].Get(), &last->transform());
}

TEST_F(SceneHelpers, EndedComponentsCountAsAssets)
{
    const Ref<GameObject> object = GameObject::Create("object");
    // The same check is asked about a component, a game object and an asset, each held as a plain
    // Object. Once they are destroyed, the component's reference still counts as present, while
    // the other two count as null.
    const Ref<Object> component = object->AddComponent<MeshRenderer>(), untouched = object, text = New<TextAsset>();
    EXPECT_TRUE(PUtil::IsAssetObjectNull(nullptr));
    EXPECT_FALSE(PUtil::IsAssetObjectNull(untouched));
    DestroyNow(object.Get());
    DestroyNow(text.Get());
    EXPECT_FALSE(PUtil::IsAssetObjectNull(component));
    EXPECT_TRUE(PUtil::IsAssetObjectNull(untouched));
    EXPECT_TRUE(PUtil::IsAssetObjectNull(text));
}

TEST_F(SceneHelpers, TheVisualFieldEndsAtItsEdges)
{
    const Ref<Camera> camera = GameObject::Create("eye")->AddComponent<Camera>();
    // A new camera stands at the origin and looks along positive z. The points lie ahead of it,
    // behind it and far to its side; without a camera nothing is visible.
    EXPECT_TRUE(PUtil::InVisualField({0, 0, 5}, camera.Get()));
    EXPECT_FALSE(PUtil::InVisualField({0, 0, -5}, camera.Get()));
    EXPECT_FALSE(PUtil::InVisualField({100, 0, 5}, camera.Get()));
    EXPECT_FALSE(PUtil::InVisualField({0, 0, 5}, nullptr));
}

TEST_F(SceneHelpers, PrimitivesShowTheirShape)
{
    // Kind 3 is the cube. A number beyond the known kinds, such as 6, throws instead of giving an
    // empty object.
    const Ref<GameObject> cube = PUtil::CreatePrimitiveGameObject(3);
    EXPECT_EQ(cube->name, "Cube");
    EXPECT_EQ(cube->GetComponent<MeshRenderer>()->bounds(), Bounds::Of({}, Vector3::One));
    EXPECT_THROW(PUtil::CreatePrimitiveGameObject(6), std::invalid_argument);
}

TEST_F(SceneHelpers, FadingRenderersWriteTheirOwnVectors)
{
    const Ref<GameObject> object = GameObject::Create("tree");
    const Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    renderer->worldTransformParams = {1, 2, 3, 4};
    // This mask replaces the second and fourth components and fills them from the front of the
    // given vector: 2 becomes 7 and 4 becomes 8, while 9 and 10 go unused.
    PUtil::SetCrossFadeEffect(*object, true, 0b1010'0000, {7, 8, 9, 10});
    EXPECT_EQ(renderer->worldTransformParams, Vector4(1, 7, 3, 8));
    EXPECT_TRUE(renderer->IsKeywordEnabled("_ALPHATEST_FADE_ON"));
    object->SetActive(false);  // it has faded out, and comes back later
    // The renderer has to be found on an inactive object too, or the keyword would still be on
    // when the object returns.
    PUtil::SetCrossFadeEffect(*object, false, 0, {});
    EXPECT_FALSE(renderer->IsKeywordEnabled("_ALPHATEST_FADE_ON"));
}

TEST_F(SceneHelpers, StaticVehiclesAreFoundWhereTheyStand)
{
    const Ref<GameObject> boat = GameObject::Create("boat");
    boat->transform().SetPosition({12.34f, -3.2f, 100});
    const Ref<StaticVehicle> vehicle = boat->AddComponent<StaticVehicle>();
    // The code counts in tenths: 12.34 gives 123 and 100 gives 1000. A negative coordinate gets
    // 100000 added to its size, so -3.2 gives 100032.
    EXPECT_EQ(StaticVehicle::GetPosCode(12.34f, -3.2f, 100), 123ull * 10'000'000'000'000 + 100032ull * 10'000'000 + 1000);
    EXPECT_EQ(PUtil::GetStaticVehicle(12.34f, -3.2f, 100).Get(), &boat->transform());

    const Ref<StaticVehicle> finer = GameObject::Create("boat, from close by")->AddComponent<StaticVehicle>();
    // It is moved while disabled and enabled at its final place, just as the boat was placed
    // before it got its component.
    finer->SetEnabled(false);
    finer->transform().SetPosition(boat->transform().position());
    finer->SetEnabled(true);
    // Both vehicles share one position code now. Disabling the first must not take away the entry
    // of the second.
    vehicle->SetEnabled(false);
    EXPECT_EQ(PUtil::GetStaticVehicle(12.34f, -3.2f, 100).Get(), &finer->transform());
    finer->SetEnabled(false);
    EXPECT_FALSE(PUtil::GetStaticVehicle(12.34f, -3.2f, 100));
    // Cut to tenths this is 159, but rounded to 16.00 first it would be 160, so a lookup has to
    // allow for the neighbouring tenth.
    boat->transform().SetPosition({12, 0, -15.9974f});
    vehicle->SetEnabled(true);
    EXPECT_TRUE(PUtil::GetStaticVehicle(12, 0, -15.9974f)) << "in the tenth beside that of its rounded place";
}

TEST_F(SceneHelpers, TheStrongestReasonDarkensTheWorld)
{
    const auto darkness = [] { return ShaderGlobals::GetFloat("_DarkCharacterScale"); };
    // The two calls read their number in opposite directions: 0.25 here gives 1 - 0.25 = 0.75 in
    // the shader, while the timeline's 0.25 arrives as 0.25.
    PUtil::ChangeGlobalDarkWorldValue(0.25f);
    EXPECT_FLOAT_EQ(darkness(), 0.75f);
    PUtil::ChangeGlobalDarkWorldValueTimeline(0.25f);
    EXPECT_FLOAT_EQ(darkness(), 0.25f);
    PUtil::EnableGlobalDarkWorld(true, true);  // a cutscene goes first
    EXPECT_FLOAT_EQ(darkness(), 0.25f);
    // The timeline has to let go before the ordinary request counts; the same call two lines above
    // changed nothing.
    PUtil::EnableGlobalDarkWorldTimeline(false);
    PUtil::EnableGlobalDarkWorld(true, true);
    EXPECT_FLOAT_EQ(darkness(), 1);
    // 1 - 0.99999994 is about 0.00000006, which the comparison wouldn't accept as 0. A value this
    // close to 1 therefore counts as 1, and it also releases the priority, which is static and
    // would reach into later tests.
    PUtil::ChangeGlobalDarkWorldValue(0.99999994f);
    EXPECT_FLOAT_EQ(darkness(), 0);
    EXPECT_EQ(ShaderView::currentDarkWorldPriority, ShaderView::NONE);
}

TEST_F(SceneHelpers, RaysTellWhatStandsBetweenTwoPoints)
{
    // The cube is one unit wide around the origin, so its near face is at z = -0.5. A ray that
    // ends at -1 stops short of it.
    const Ref<GameObject> wall = GameObject::CreatePrimitive(Primitive::Cube);
    const Vector3 before{0, 0, -5}, behind{0, 0, 5};
    EXPECT_TRUE(PUtil::RaycastCheck(before, behind));
    EXPECT_FALSE(PUtil::RaycastCheck(before, {0, 0, -1})) << "it lies beyond the second point";
    wall->layer = 11;
    EXPECT_FALSE(PUtil::RaycastCheck(before, behind)) << "the layer doesn't block movement";
    // The last argument picks the layer to look at, so the same wall is found on 11 and missed on
    // 10.
    EXPECT_EQ(PUtil::RaycastCheckAndGetGo(before, behind, 11), wall);
    EXPECT_FALSE(PUtil::RaycastCheckAndGetGo(before, behind, 10));

    // A hit that struck nothing gives defaults instead of failing: layer 0, an empty name and no
    // match even for the default tag.
    RayHit hit;
    EXPECT_EQ(RaycastHitEx::GetLayer(hit), 0);
    EXPECT_EQ(RaycastHitEx::GetTargetName(hit), "");
    EXPECT_FALSE(RaycastHitEx::CompareTag(hit, "Untagged"));
    ASSERT_TRUE(CollisionScene::CastRay(Ray(before, behind), hit));
    RaycastHitEx::SetLayer(hit, 12);
    EXPECT_EQ(RaycastHitEx::GetLayer(hit), 12);
    EXPECT_EQ(RaycastHitEx::GetTargetName(hit), "Cube");
    EXPECT_TRUE(RaycastHitEx::CompareTag(hit, "Untagged"));
}

TEST_F(SceneHelpers, CollidersOnTheInterface)
{
    const Ref<GameObject> root = GameObject::Create("UICanvasMulRatio"), uiCanvas = GameObject::Create("UICanvas");
    uiCanvas->transform().SetParent(&root->transform());
    const Ref<Canvas> canvas = uiCanvas->AddComponent<Canvas>();
    canvas->worldCamera = GameObject::Create("ui camera")->AddComponent<Camera>();
    canvas->worldCamera->orthographic = true;
    uiCanvas->rectTransform()->SetSizeDelta({1000, 500});
    const Ref<Camera> camera = GameObject::Create("eye")->AddComponent<Camera>();
    camera->transform().SetPositionAndRotation({0, 10, 0}, Quaternion::Euler(90, 0, 0));  // down, with z upwards
    camera->orthographic = true;
    // The view is 20 units high and, with an aspect of 2, 40 wide. On a canvas of 1000 by 500 one
    // world unit is thus 25 canvas units in both directions.
    camera->orthographicSize = 10;
    camera->SetAspect(2);
    CameraManager::SetWorldCamera(camera.Get());
    const Held<Manager::UIManager> uiManager = Make<Manager::UIManager>();
    AppFacade::uiManager = uiManager;

    const Ref<GameObject> object = GameObject::Create("object");
    // Without a collider both helpers give zeros.
    EXPECT_EQ(PUtil::GetMeshColliderBound(*object).extents, Vector3::Zero);
    EXPECT_EQ(PUtil::GetMeshColliderBoundInUIPos(*object, 1)[3], Vector2::Zero);
    object->AddComponent<BoxCollider>()->SetSize({2, 2, 6});
    EXPECT_EQ(PUtil::GetMeshColliderBound(*object).extents, (Vector3{1, 1, 3}));
    const auto places = PUtil::GetMeshColliderBoundInUIPos(*object, 1);
    // The argument 1 widens the box by a unit on each side: (1 + 1) * 25 = 50 across and (3 + 1) *
    // 25 = 100 up, as z points upwards in this view. The order is upper left, upper right, lower
    // left, lower right.
    const Vector2 expected[] = {{-50, 100}, {50, 100}, {-50, -100}, {50, -100}};
    for (size_t i = 0; i < 4; ++i) EXPECT_LT(Vector2::Distance(places[i], expected[i]), 0.01f) << i;

    AppFacade::uiManager = nullptr;
    CameraManager::SetWorldCamera(nullptr);
}

TEST_F(SceneHelpers, TurnAndOutlineObjectsForTheScripts)
{
    const Ref<GameObject> object = GameObject::Create("statue");
    Transform& place = object->transform();
    // The angle turns around the vertical axis: 90 degrees take forward to the right, 180 to the
    // back.
    PUtil::SetTransPosAndRot(&place, 1, 2, 3, 90);
    EXPECT_EQ(place.position(), Vector3(1, 2, 3));
    EXPECT_LT(Vector3::Distance(place.forward(), Vector3::Right), 0.001f);
    PUtil::SetTransRot(&place, 180);
    EXPECT_LT(Vector3::Distance(place.forward(), -Vector3::Forward), 0.001f);
    PUtil::SetTransRotXYZ(&place, 90, 0, 0);
    EXPECT_LT(Vector3::Distance(place.forward(), -Vector3::Up), 0.001f);
    // A missing transform has to be tolerated; there is nothing to compare, the call must just
    // return.
    PUtil::SetTransRot(nullptr, 180);
    // Both turns are around the vertical axis, so 30 and 60 add up to 90.
    const Quaternion turned = PUtil::QuaternionAddAngle(PUtil::EulerToQuaternion(0, 30, 0), {0, 60, 0});
    EXPECT_NEAR(PUtil::QuaternionToEuler(turned).y, 90, 0.01);

    PUtil::SetSelectOutline(*object, true);
    PUtil::SetSelectOutlineColor(*object, Color::Red);
    PUtil::SetSelectOutlineWidth(*object, 2);
    PUtil::SetSelectOutlineGroup(*object, 7);
    const auto outline = object->GetComponent<Utility::SelectOutline>();
    EXPECT_TRUE(outline->enabled());
    EXPECT_EQ(outline->outlineColor, Color::Red);
    // One product checks two fields: width 2 times group 7.
    EXPECT_EQ(outline->outlineWidth * static_cast<float>(outline->outlineGroup), 14);
    PUtil::SetSelectOutline(*object, false);
    EXPECT_FALSE(outline->enabled());

    EXPECT_TRUE(PUtil::AddComponent(*object, "Host.MeshRenderer").As<MeshRenderer>());
    // An unknown type name throws, so a misspelt name in a script can't pass for a missing
    // component.
    EXPECT_THROW(PUtil::AddComponent(*object, "Host.Nothing"), std::invalid_argument);
}
