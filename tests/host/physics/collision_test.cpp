/*
 * Checks ray casts, swept shapes, overlap tests and closest points of a collision scene against
 * distances worked out by hand. The scene is reached through static calls and shared by the tests,
 * so the fixture keeps the objects it creates and destroys them at the end; settings and surface
 * names that a test changes must be put back too. Colliders are placed first and then added, which
 * makes them count at once, while later moves wait for a sync. Mesh colliders are also compared
 * with boxes of the same form.
 */
#include "host/physics/collision_scene.h"
#include "host/physics/mesh_collider.h"
#include "host/physics/physics_settings.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

class CollisionTest : public testing::Test
{
protected:
    ~CollisionTest() override
    {
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        FreeEnded();
    }

    // The transform is set before the component is added, so the collider enters the scene where
    // it belongs. Moved afterwards, it would still be hit at the old place until the next sync.
    template <class T>
    Ref<T> Add(Vector3 position, Quaternion rotation = {}, Vector3 scale = Vector3::One)
    {
        const Ref<GameObject> object = GameObject::Create("collider");
        objects.push_back(object);
        object->transform().SetPositionAndRotation(position, rotation);
        object->transform().SetLocalScale(scale);
        return object->AddComponent<T>();
    }
    Ref<GameObject> AddPrimitive(Primitive kind)
    {
        objects.push_back(GameObject::CreatePrimitive(kind));
        return objects.back();
    }

    std::vector<Ref<GameObject>> objects;
    // Reused by the casts of a test. A cast that misses resets it, so read it before the next
    // query or copy it.
    RayHit hit;
};

const Vector3 Forward = Vector3::Forward;

TEST_F(CollisionTest, RaysMeetEveryShapeWhereItsSurfaceIs)
{
    // With a radius of 0.5 and a largest scale of 4 the ball reaches 2 out, so the ray stops at 10
    // - 2 = 8.
    const Ref<SphereCollider> sphere = Add<SphereCollider>({0, 0, 10}, {}, {1, 4, 2});
    const Ref<BoxCollider> box = Add<BoxCollider>({100, 0, 10}, Quaternion::Euler(0, 45, 0), {2, 1, 2});
    // Height 4 times the y scale of 2 gives 8, so the capsule reaches 4 up and down. The radius is
    // 0.5 times the larger side scale of 3, which is 1.5. At y 3.9 the ray is 1.4 above the centre
    // of the round end and meets it sqrt(2.25 - 1.96) = 0.538516 before the axis.
    const Ref<CapsuleCollider> capsule = Add<CapsuleCollider>({200, 0, 10}, {}, {1, 2, 3});
    capsule->SetHeight(4);
    const Ref<MeshCollider> quad = Add<MeshCollider>({300, 0, 10}, {}, {2, 2, 1});
    quad->SetMesh(Mesh::Primitive(Primitive::Quad).Get());
    const Ref<MeshCollider> cube = Add<MeshCollider>({400, 0, 10}, Quaternion::Euler(0, 45, 0), {2, 1, 2});
    cube->SetMesh(Mesh::Primitive(Primitive::Cube).Get());
    cube->SetConvex(true);

    // An empty normal marks a case whose normal is not compared, such as a ray that runs straight
    // into an edge, where two faces would be equally right.
    const struct {
        Ref<Collider> collider;
        Vector3 from, normal;
        float distance;
    } cases[] = {
        {sphere, {0, 0, 0}, -Forward, 8},               // the largest scale counts for a ball
        {box, {100, 0, 0}, {}, 10 - std::sqrt(2.0f)},   // its edge
        {capsule, {200, 2.5f, 0}, -Forward, 8.5f},      // the straight part reaches 4 - 1.5 up
        {capsule, {200, 3.9f, 0}, {}, 10 - 0.538516f},  // its round end
        {quad, {300.9f, 0.9f, 0}, -Forward, 10},
        {cube, {400, 0, 0}, {}, 10 - std::sqrt(2.0f)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.from.x);
        ASSERT_TRUE(CollisionScene::CastRay(Ray(c.from, Forward), hit));
        EXPECT_EQ(hit.collider, c.collider);
        EXPECT_NEAR(hit.distance, c.distance, 1e-3f);
        EXPECT_EQ(hit.point, c.from + Forward * hit.distance);
        if (c.normal.SquaredLength() > 0) EXPECT_EQ(hit.normal, c.normal);
        // The same ray is cast with a limit just beyond and just before the surface. The miss
        // comes last on purpose: the two checks after it need the hit to have been emptied.
        EXPECT_TRUE(CollisionScene::CastRay(Ray(c.from, Forward), hit, c.distance + 1e-3f));
        EXPECT_FALSE(CollisionScene::CastRay(Ray(c.from, Forward), hit, c.distance - 1e-2f));
        EXPECT_FALSE(hit.collider);
        EXPECT_EQ(hit.distance, 0);
    }
    // The quad spans 299 to 301 and -1 to 1, so this ray passes exactly through its corner, which
    // belongs to the surface.
    EXPECT_TRUE(CollisionScene::CastRay(Ray({301, 1, 0}, Forward), hit)) << "a corner";
    EXPECT_FALSE(CollisionScene::CastRay(Ray({200, 4.1f, 0}, Forward), hit));
    EXPECT_FALSE(CollisionScene::CastRay(Ray({300, 0, 20}, -Forward), hit)) << "the back of a mesh";
    EXPECT_FALSE(CollisionScene::CastRay(Ray({100, 0, 10}, Forward), hit)) << "from inside a solid shape";
    EXPECT_FALSE(CollisionScene::CastRay(Ray({400, 0, 10}, Forward), hit));
    EXPECT_FALSE(CollisionScene::CastRay(Ray({0, 0, 0}, {}), hit)) << "no direction";
}

TEST_F(CollisionTest, MovesCountAtTheNextSyncAndFieldsAtOnce)
{
    const Ref<CapsuleCollider> capsule = Add<CapsuleCollider>({});
    Transform& transform = capsule->transform();
    const Ray down({0, 10, 0}, Vector3::Down), downAside({5, 10, 0}, Vector3::Down);
    // The move has not been synced, so rays and bounds still answer for the origin, while
    // ClosestPoint works with the transform as it is now.
    transform.SetPosition({5, 0, 0});
    EXPECT_TRUE(CollisionScene::CastRay(down, hit));
    EXPECT_EQ(capsule->bounds().center, Vector3::Zero);
    EXPECT_EQ(capsule->ClosestPoint({5, 0.1f, 0}), (Vector3{5, 0.1f, 0})) << "there it already stands";

    // With automatic simulation off, frames no longer carry moves into the scene, and
    // SyncPlacements has to do it. The setting is static and is switched on again below, which
    // also lets the frames after it bring the capsule back.
    PhysicsSettings::autoSimulation = false;
    FrameLoop::RunFor(0.1f);
    EXPECT_TRUE(CollisionScene::CastRay(down, hit));
    CollisionScene::SyncPlacements();
    EXPECT_FALSE(CollisionScene::CastRay(down, hit));
    EXPECT_TRUE(CollisionScene::CastRay(downAside, hit));
    PhysicsSettings::autoSimulation = true;
    transform.SetPosition({});
    FrameLoop::RunFor(0.1f);
    EXPECT_TRUE(CollisionScene::CastRay(down, hit));

    const Ray beside({0.4f, 10, 0}, Vector3::Down);
    EXPECT_TRUE(CollisionScene::CastRay(beside, hit));
    // Changes to the collider's own fields need no sync: a ray 0.4 beside the axis hits at the
    // first radius, misses at 0.2 right after the call, and one at 2.9 hits once the radius is 3.
    capsule->SetRadius(0.2f);
    EXPECT_FALSE(CollisionScene::CastRay(beside, hit));
    capsule->SetRadius(3);
    EXPECT_TRUE(CollisionScene::CastRay(Ray({2.9f, 10, 0}, Vector3::Down), hit));

    capsule->SetEnabled(false);
    EXPECT_FALSE(CollisionScene::CastRay(down, hit));
    capsule->SetEnabled(true);
    capsule->gameObject().SetActive(false);
    EXPECT_FALSE(CollisionScene::CastRay(down, hit));
    // An inactive collider is out of reach for rays but still answers for its form: the nearest
    // point to x 10 on a radius of 3 is x 3.
    EXPECT_EQ(capsule->ClosestPoint({10, 0, 0}), (Vector3{3, 0, 0}));
    capsule->gameObject().SetActive(true);
    // The comma makes the cast run before hit is copied. The copy keeps a reference that turns
    // empty when the object is destroyed, so stored hits have to be tested before use.
    const RayHit kept = (CollisionScene::CastRay(down, hit), hit);
    EXPECT_TRUE(kept.collider);
    DestroyNow(&capsule->gameObject());
    EXPECT_FALSE(kept.collider);
    EXPECT_FALSE(CollisionScene::CastRay(down, hit));
}

TEST_F(CollisionTest, LayersAndTriggersAreFilteredAsTheyAreNow)
{
    const Ref<BoxCollider> near = Add<BoxCollider>({0, 0, 5}), far = Add<BoxCollider>({0, 0, 10});
    const Ray ray({}, Forward);
    // Layers are set without a sync or a new registration, so a cast has to read them when it
    // runs. The mask has one bit per layer: 1 << 10 picks the near box alone, and its complement
    // leaves it out.
    near->gameObject().layer = 10;
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit, 100, 1 << 10));
    EXPECT_EQ(hit.collider, near);
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit, 100, ~(1u << 10)));
    EXPECT_EQ(hit.collider, far);
    near->gameObject().layer = 2;
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit));
    EXPECT_EQ(hit.collider, far) << "rays leave out layer 2 unless told otherwise";

    near->gameObject().layer = 0;
    near->trigger = true;
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit));
    EXPECT_EQ(hit.collider, near);
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit, 100, ~0u, TriggerRule::Ignore));
    EXPECT_EQ(hit.collider, far);

    constexpr std::string_view Surfaces[] = {"default", "grass", "stone"};
    const auto before = CollisionScene::surfaces;
    // The surface is named before the list is registered, so the id in the hit must come from the
    // list in force at the cast, where stone has index 2. The earlier list is put back because it
    // is static.
    far->SetSurface("stone");
    CollisionScene::RegisterSurfaces(Surfaces);
    EXPECT_TRUE(CollisionScene::CastRay(ray, hit, 100, ~0u, TriggerRule::Ignore));
    EXPECT_EQ(hit.materialId, 2);
    CollisionScene::RegisterSurfaces(before);
}

TEST_F(CollisionTest, ManyHitsComeNearestFirstAndEqualOnesAsCreated)
{
    std::vector<Ref<Collider>> boxes;
    // Five boxes share each distance, and the distance falls as i grows: the first five stand at z
    // 40 and the last five, 35 to 39, at z 5.
    for (int i = 0; i < 40; ++i) boxes.push_back(Add<BoxCollider>({0, 0, 5.0f * static_cast<float>(8 - i / 5)}));
    RayHit hits[12];
    ASSERT_EQ(CollisionScene::CastRay(Ray({}, Forward), hits), 12);
    // There is room for 12 of 40 hits, so the nearest must be chosen. Expected are 35 to 39, then
    // 30 to 34, then 25 and 26: groups run backwards, but within a group the order of creation
    // holds. For i = 7 the index is 35 - 5 + 2 = 32.
    for (int i = 0; i < 12; ++i) EXPECT_EQ(hits[i].collider, boxes[static_cast<size_t>(35 - i / 5 * 5 + i % 5)]) << i;
    // The second group stands at z 10 with its front at 9.5, exactly the limit, so a hit at the
    // limit counts and two groups of five are found.
    EXPECT_EQ(CollisionScene::CastRay(Ray({}, Forward), hits, 9.5f), 10);
    ASSERT_TRUE(CollisionScene::CastRay(Ray({}, Forward), hit));
    EXPECT_EQ(hit.collider, boxes[35]);
}

TEST_F(CollisionTest, SweptShapesStopAtTheSurfaceAndPassWhatTheyStartIn)
{
    const Ref<BoxCollider> wall = Add<BoxCollider>({0, 0, 10}, {}, {4, 4, 2});
    // This ball surrounds the start of the sweep, so the cast has to pass it and go on to the
    // wall. The front of the wall is at 9, and a radius of 0.5 stops the centre at 8.5.
    const Ref<SphereCollider> around = Add<SphereCollider>({});
    const Ray ray({0.25f, 0, 0}, Forward);
    ASSERT_TRUE(CollisionScene::CastSphere(ray, 0.5f, hit, 100));
    EXPECT_EQ(hit.collider, wall);
    EXPECT_NEAR(hit.distance, 8.5f, 1e-4f);
    EXPECT_EQ(hit.point, (Vector3{0.25f, 0, 9}));
    EXPECT_EQ(hit.normal, -Forward);
    EXPECT_FALSE(CollisionScene::CastSphere(ray, 0.5f, hit, 8.4f));

    // past an edge, closer than the radius
    ASSERT_TRUE(CollisionScene::CastSphere(Ray({2.3f, 0, 0}, Forward), 0.5f, hit, 100));
    // The centre passes 0.3 outside the edge at x 2. The ball touches it sqrt(0.25 - 0.09) = 0.4
    // before the front, at 9 - 0.4 = 8.6. At x 2.51 the gap is larger than the radius, so it slips
    // by.
    EXPECT_NEAR(hit.distance, 8.6f, 1e-4f);
    EXPECT_EQ(hit.point, (Vector3{2, 0, 9}));
    EXPECT_FALSE(CollisionScene::CastSphere(Ray({2.51f, 0, 0}, Forward), 0.5f, hit, 100));

    // a standing capsule meets a beam at half its height, and a ball at its side
    DestroyNow(&around->gameObject());
    DestroyNow(&wall->gameObject());
    const Ref<BoxCollider> beam = Add<BoxCollider>({0, 1, 5}, {}, {10, 0.1f, 0.1f});
    ASSERT_TRUE(CollisionScene::CastCapsule({0, 0.5f, 0}, {0, 1.5f, 0}, 0.5f, Forward * 3, hit, 100));
    EXPECT_EQ(hit.collider, beam);
    // The direction has length 3, yet the distance is in units of the world: the beam's front at
    // 4.95 less the radius of 0.5. The beam meets the straight part, so testing the two round ends
    // alone would miss it.
    EXPECT_NEAR(hit.distance, 4.45f, 1e-4f);
    const Ref<SphereCollider> ball = Add<SphereCollider>({0.6f, 1.2f, 3});
    ASSERT_TRUE(CollisionScene::CastCapsule({0, 0.5f, 0}, {0, 1.5f, 0}, 0.5f, Forward, hit, 100));
    EXPECT_EQ(hit.collider, ball);
    // Two radii of 0.5 touch at a distance of 1. With 0.6 sideways, 0.8 remains along the way, so
    // the sweep stops at 2.2. Equal radii put the contact halfway, at x 0.3.
    EXPECT_NEAR(hit.distance, 3 - 0.8f, 1e-4f);
    EXPECT_NEAR(hit.point.x, 0.3f, 1e-4f);

    // The top of the beam is at 1.05, which leaves 0.45 to the centre of the ball, between the two
    // radii tried.
    EXPECT_TRUE(CollisionScene::TouchesSphere({0, 1.5f, 5}, 0.46f, ~0u));
    EXPECT_FALSE(CollisionScene::TouchesSphere({0, 1.5f, 5}, 0.44f, ~0u));
    EXPECT_TRUE(CollisionScene::TouchesCapsule({0, 0, 5}, {0, 3, 5}, 0.1f, ~0u));
    EXPECT_FALSE(CollisionScene::TouchesCapsule({0, 0, 6}, {0, 3, 6}, 0.1f, ~0u));
}

/// From these points the search for the way out meets an edge, which two triangles share.
TEST_F(CollisionTest, AMeshHoldsWhatIsBelowAnEdge)
{
    const Ref<MeshCollider> ball = Add<MeshCollider>({});
    // The mesh is closed but not convex, and the points lie less than 0.2 from its centre. A point
    // inside is its own closest point; an answer on the surface would mean that it was judged to
    // be outside.
    ball->SetMesh(Mesh::Primitive(Primitive::Sphere).Get());
    for (const Vector3 point : {Vector3{0.0647411942f, -0.0462037772f, -0.00121423602f},
                                {0.0978882611f, 0.16680643f, 0.00930479169f},
                                {-0.00138263404f, 0.116695702f, -0.13698642f}})
        EXPECT_EQ(ball->ClosestPoint(point), point);
}

/// Every kind of query against a mesh agrees with the same shape as a box, from random sides.
TEST_F(CollisionTest, AMeshAndABoxAnswerAlike)
{
    const Quaternion turn = Quaternion::Euler(20, 50, 10);
    const Ref<BoxCollider> box = Add<BoxCollider>({}, turn, {1, 2, 3});
    const Ref<MeshCollider> mesh = Add<MeshCollider>({}, turn, {-1, 2, 3});  // mirrored, which a cube doesn't show
    mesh->SetMesh(Mesh::Primitive(Primitive::Cube).Get());
    // Both solids fill the same space, so separate layers are what lets a query address one of
    // them.
    box->gameObject().layer = 8;
    mesh->gameObject().layer = 9;
    uint32_t state = 1;
    // A small generator with a fixed start, so a failing round can be repeated. The state wraps at
    // 32 bits; dropping the low 8 leaves 24, which a float holds exactly, and the result runs from
    // -1 up to but not including 1. The vectors are filled in braces, which fixes the order of the
    // calls.
    const auto random = [&] { return static_cast<float>((state = state * 1664525 + 1013904223) >> 8) / 16777216.0f * 2 - 1; };
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        const Vector3 from = Vector3{random(), random(), random()}.Normalized() * 8;
        // Aims from 8 units away at a random point within 2 of the centre on each axis, which
        // mixes hits with near misses.
        const Vector3 direction = Vector3{random(), random(), random()} * 2 - from;
        const Vector3 up = Vector3{random(), random(), random()};
        RayHit other;
        // Each query writes to its own hit, so the order in which the two arguments are evaluated
        // doesn't matter. When both miss, both distances are 0 and agree. The assertions leave
        // just this lambda, and the loop goes on.
        const auto compare = [&](const char* query, bool first, bool second) {
            ASSERT_EQ(first, second) << query << i;
            ASSERT_NEAR(hit.distance, other.distance, 2e-3f) << query << i;
            hits += first;
        };
        compare("ray ", CollisionScene::CastRay(Ray(from, direction), hit, 100, 1 << 8),
                CollisionScene::CastRay(Ray(from, direction), other, 100, 1 << 9));
        compare("sphere ", CollisionScene::CastSphere(Ray(from, direction), 0.4f, hit, 100, 1 << 8),
                CollisionScene::CastSphere(Ray(from, direction), 0.4f, other, 100, 1 << 9));
        compare("capsule ", CollisionScene::CastCapsule(from, from + up, 0.3f, direction, hit, 100, 1 << 8),
                CollisionScene::CastCapsule(from, from + up, 0.3f, direction, other, 100, 1 << 9));
        // A quarter of 8 is 2, more than the 1.87 from the centre to a corner of the solid, so the
        // point is outside and has one nearest point on the surface.
        const Vector3 near = from * 0.25f;
        EXPECT_NEAR(Vector3::Distance(box->ClosestPoint(near), mesh->ClosestPoint(near)), 0, 1e-4f);
        // where the sweep ends, the shape is about to touch
        if (!CollisionScene::CastCapsule(from, from + up, 0.3f, direction, hit, 100, 1 << 9)) continue;
        // The distance is measured in units, so the direction must be normalized before it is used
        // to find the end. There the gap equals the radius of 0.3, so a slightly thinner capsule
        // is free and a slightly thicker one touches.
        const Vector3 end = from + direction.Normalized() * hit.distance;
        EXPECT_FALSE(CollisionScene::TouchesCapsule(end, end + up, 0.295f, 1 << 9));
        EXPECT_TRUE(CollisionScene::TouchesCapsule(end, end + up, 0.305f, 1 << 9));
    }
    // Agreement would mean little if the queries missed together, so more than 300 of up to 1500
    // comparisons have to be hits.
    EXPECT_GT(hits, 300);
}

/// A rod of 4 by 1 by 1, turned, beside cubes whose bounds overlap its own.
TEST_F(CollisionTest, TouchingShapesAreToldFromThoseWhoseBoundsMeet)
{
    // The turn lays the rod along x = -z, with bounds reaching about 1.77 in x and z. A cube at
    // 1.5, 1.5 overlaps those bounds but is 2.12 off the axis, while half the rod's width and the
    // cube's half diagonal make just 1.21. At 1.5, -1.5 it lies on the rod's end.
    const Ref<BoxCollider> rod = Add<BoxCollider>({}, Quaternion::Euler(0, 45, 0), {4, 1, 1});
    const auto addMesh = [&](Vector3 position, Vector3 scale, bool convex) {
        const Ref<MeshCollider> mesh = Add<MeshCollider>(position, {}, scale);
        mesh->SetMesh(Mesh::Primitive(Primitive::Cube).Get());
        mesh->SetConvex(convex);
        return mesh;
    };
    // A cube on its edge reaches 0.707 down. At height 1.15 that is 0.443, below the rod's top at
    // 0.5; at 1.25 it is 0.543, just above it.
    const Quaternion onEdge = Quaternion::Euler(0, 0, 45);
    const struct {
        Ref<Collider> other;
        bool touches;
    } cases[] = {
        {Add<BoxCollider>({1.5f, 0, 1.5f}), false},
        {Add<BoxCollider>({1.5f, 0, -1.5f}), true},
        {addMesh({1.5f, 0, 1.5f}, Vector3::One, false), false},
        {addMesh({-1.2f, 0, 1.2f}, Vector3::One, true), true},
        {addMesh({}, Vector3::One * 9, true), true},  // all around it
        {addMesh({}, Vector3::One * 9, false), false},
        {Add<BoxCollider>({0, 1.15f, 0}, onEdge), true},  // edge on face
        {Add<BoxCollider>({0, 1.25f, 0}, onEdge), false},
        {Add<SphereCollider>({1.2f, 0, 1.2f}), false},
    };
    // The cases stand in the scene together, so the result may hold several colliders and the one
    // in question is counted. FindTouching has to replace the list's content and name a collider
    // once, or the reused vector would give counts above 1. Asking from both sides checks that
    // touching is mutual.
    std::vector<Collider*> found;
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        CollisionScene::FindTouching(*rod, found);
        EXPECT_EQ(std::count(found.begin(), found.end(), c.other.Get()), c.touches);
        CollisionScene::FindTouching(*c.other, found);
        EXPECT_EQ(std::count(found.begin(), found.end(), rod.Get()), c.touches);
    }
}

TEST_F(CollisionTest, MeshHitsTellBothTextureCoordinatesAndFollowTheMesh)
{
    const Ref<MeshCollider> collider = Add<MeshCollider>({1, 0, 5}, {}, {2, 2, 2});
    const Ref<Mesh> mesh = New<Mesh>();
    const Vector3 corners[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}};
    const Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}}, others[] = {{5, 5}, {5, 7}, {7, 7}, {7, 5}};
    const int triangles[] = {0, 1, 2, 0, 2, 3};
    mesh->SetVertices(corners);
    mesh->SetUvs(0, uvs);
    mesh->SetUvs(1, others);
    mesh->SetSubMeshCount(2);  // the first has no triangles
    mesh->SetTriangles(triangles, 1);
    collider->SetMesh(mesh.Get());
    // Less the position and divided by the scale of 2, the ray meets the mesh at 0.25, 0.5. The
    // first coordinates equal that, and the second run from 5 to 7, so they are 5.5 and 6.
    ASSERT_TRUE(CollisionScene::CastRay(Ray({1.5f, 1, 0}, Forward), hit));
    EXPECT_EQ(hit.uv, (Vector2{0.25f, 0.5f}));
    EXPECT_EQ(hit.uv2, (Vector2{5.5f, 6}));

    const Vector3 tiny[] = {{0, 0, 0}, {0, 0.001f, 0}, {0.001f, 0.001f, 0}, {0.001f, 0, 0}};  // like the parts of a face
    mesh->SetVertices(tiny);
    // The mesh is handed over again after its vertices changed. The square is now 0.002 wide in
    // the world, and its tiny triangles must still be hit and yield a full normal.
    collider->SetMesh(mesh.Get());
    ASSERT_TRUE(CollisionScene::CastRay(Ray({1.0005f, 0.001f, 0}, Forward), hit));
    EXPECT_EQ(hit.normal, Vector3::Back);

    const Vector3 moved[] = {{0, 0, 1}, {0, 1, 1}, {1, 1, 1}, {1, 0, 1}};
    // An empty span removes the second coordinates, so uv2 has to repeat the first. The vertices
    // move to z 1, which the scale doubles, so the hit is at 5 + 2 = 7.
    mesh->SetUvs(1, std::span<const Vector2>());
    mesh->SetVertices(moved);
    collider->SetMesh(mesh.Get());
    ASSERT_TRUE(CollisionScene::CastRay(Ray({1.5f, 1, 0}, Forward), hit));
    EXPECT_EQ(hit.distance, 7);
    EXPECT_EQ(hit.uv2, hit.uv) << "the only ones";
    // The filter is added while the old collider exists, which is then removed alone. A new
    // collider on the same object gets no mesh by hand and has to take the filter's; once that
    // mesh is destroyed, it can't be hit any more.
    collider->gameObject().AddComponent<MeshFilter>()->sharedMesh = mesh;
    DestroyNow(collider.Get());
    EXPECT_FALSE(CollisionScene::CastRay(Ray({1.5f, 1, 0}, Forward), hit));
    objects.back()->AddComponent<MeshCollider>();
    EXPECT_TRUE(CollisionScene::CastRay(Ray({1.5f, 1, 0}, Forward), hit)) << "it takes the mesh that is shown";
    DestroyNow(mesh.Get(), true);
    EXPECT_FALSE(CollisionScene::CastRay(Ray({1.5f, 1, 0}, Forward), hit));
}

TEST_F(CollisionTest, PrimitivesHaveTheirCollider)
{
    // The primitives appear at the same place, so each is deactivated after its check; otherwise
    // it could catch the next ray. The ray runs 0.1 beside the middle, and for the plane it comes
    // from above, since seen from the side that has no surface to meet.
    for (int kind = 0; kind < 6; ++kind) {
        const Ref<GameObject> object = AddPrimitive(static_cast<Primitive>(kind));
        const bool isFlat = kind == 4;  // a plane lies, a quad stands
        ASSERT_TRUE(CollisionScene::CastRay(isFlat ? Ray({0.1f, 5, 0}, Vector3::Down) : Ray({0.1f, 0, -5}, Forward), hit))
            << kind;
        EXPECT_EQ(&hit.collider->gameObject(), object.Get());
        object->SetActive(false);
    }
}

}
