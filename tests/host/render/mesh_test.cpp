/*
 * Checks meshes filled by calls, read from JSON or built as plain shapes, and then the renderer
 * that bends them over bones. Triangles are held against the vertices they point at, so bad
 * indices are logged and left out while the good data stays. The skinning tests follow a vertex
 * through blend shape, self scale, bone and the renderer's own space, with numbers small enough to
 * redo by hand.
 */
#include "host/render/mesh.h"
#include "host/assets/instantiate.h"
#include "host/object/json.h"
#include "host/object/json_fields.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "support/captured_log.h"

using namespace host;

TEST(Mesh, RefusesTrianglesBeyondItsVertices)
{
    const CapturedLog log;
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(std::vector<Vector3>{{0, 0, 0}, {2, 0, 0}, {0, 4, 0}});
    mesh->SetTriangles(std::vector<int>{0, 1, 2});
    // The corners span 0 to 2 in x and 0 to 4 in y, hence the centre (1, 2, 0). Nobody set the
    // bounds by hand.
    EXPECT_EQ(mesh->bounds.center, Vector3(1, 2, 0));
    // With three vertices the highest index is 2, so 3 is refused. Two vertices are refused as
    // well, because the triangle already set still needs index 2. Both calls log one error and
    // change nothing.
    mesh->SetTriangles(std::vector<int>{0, 1, 3});
    mesh->SetVertices(std::vector<Vector3>(2));
    EXPECT_EQ(log.Count(LogType::Error), 2);
    EXPECT_EQ(mesh->vertexCount(), 3);
    EXPECT_EQ(mesh->AllTriangles(), (std::vector<int>{0, 1, 2}));
}

TEST(Mesh, ComesWithContent)
{
    const Ref<Mesh> mesh = New<Mesh>();
    // The empty first channel holds the place of channel 0, so the coordinates belong to channel
    // 1. Their two numbers are widened to a Vector4 with zeros.
    const Json content =
        Json::Parse(R"({"vertices": [[0, 0, 0], [2, 0, 0], [0, 4, 0]], "channels": [{}, {"uvs": [[0, 0], [1, 0], [0, 1]]}],
        "subMeshes": [{"indices": [0, 1, 2]}, {"indices": [0, 2, 1]}],
        "boneWeights": [{"weights": [0.5, 0.5], "bones": [1, 2]}], "bindPoses": [{"position": [1, 2, 3, 1]}]})");
    JsonFields::Read(content, TypeOf<Mesh>(), mesh.Get());
    ObjectTable::Created(*mesh);
    EXPECT_EQ(mesh->subMeshCount(), 2);
    EXPECT_EQ(mesh->bounds.center, Vector3(1, 2, 0));
    EXPECT_TRUE(mesh->uvs(0).empty());
    EXPECT_EQ(mesh->uvs(1)[2], Vector4(0, 1, 0, 0));
    EXPECT_EQ(mesh->boneWeights[0].bone[1], 2);
    EXPECT_EQ(mesh->bindPoses[0].position(), Vector3(1, 2, 3));

    const CapturedLog log;
    // Three sub-meshes over the vertices read before: a sound one, one with a negative index, and
    // one whose largest int plus a base vertex of 1 would overflow an int. A check that adds in
    // int could let the last one pass. The two bad ones cost an error each.
    const Json damaged = Json::Parse(R"({"subMeshes": [{"indices": [0, 1, 2]}, {"indices": [0, -1, 2]},
        {"indices": [0, 2147483647, 2], "baseVertex": 1}]})");
    JsonFields::Read(damaged, TypeOf<Mesh>(), mesh.Get());
    ObjectTable::Created(*mesh);
    EXPECT_EQ(log.Count(LogType::Error), 2);
    EXPECT_EQ(mesh->AllTriangles(), (std::vector<int>{0, 1, 2})) << "the sound part stays";
}

TEST(Mesh, PlainShapesLookOutwards)
{
    for (const Primitive kind :
         {Primitive::Sphere, Primitive::Capsule, Primitive::Cylinder, Primitive::Cube, Primitive::Plane, Primitive::Quad}) {
        const Ref<Mesh> mesh = Mesh::Primitive(kind);
        // Asking twice for a kind gives the very same mesh, so whoever changes one changes it for
        // others too.
        EXPECT_EQ(mesh, Mesh::Primitive(kind));
        const auto vertices = mesh->vertices();
        const std::vector<int> triangles = mesh->AllTriangles();
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const Vector3 a = vertices[static_cast<size_t>(triangles[i])], b = vertices[static_cast<size_t>(triangles[i + 1])],
                          c = vertices[static_cast<size_t>(triangles[i + 2])];
            // The winding of the corners decides which way this normal points.
            const Vector3 normal = Vector3::Cross(b - a, c - a);
            // The first four shapes enclose the origin, so an outward normal agrees with the
            // direction of the triangle's middle; the small tolerance lets triangles without area
            // pass. Plane and Quad are flat, so they are held against a fixed direction. The
            // comparison relies on the solid shapes coming before them in the enum.
            if (kind <= Primitive::Cube)
                EXPECT_GE(Vector3::Dot(normal, a + b + c), -1e-5f) << mesh->name << ' ' << i;
            else
                EXPECT_GT(Vector3::Dot(normal, kind == Primitive::Plane ? Vector3::Up : Vector3::Back), 0) << mesh->name;
        }
    }
}

TEST(SkinnedMesh, ReachesAsFarAsItsSkinOnTheBones)
{
    const Ref<GameObject> head = GameObject::Create("head"), object = GameObject::Create("face");
    const Ref<Mesh> skin = New<Mesh>();
    skin->SetVertices(std::vector<Vector3>{{-0.1f, 1.5f, 0}, {0.1f, 1.9f, 0}});
    // The skin's middle is at height 1.7. The bind pose lowers it to 0.1 relative to the bone, and
    // the bone at (5, 1.6, 0) lifts it to (5, 1.7, 0). The renderer's own object was never moved,
    // so the 5 can only come from the bone.
    skin->bindPoses = {Matrix4::Translate({0, -1.6f, 0})};
    const Ref<SkinnedMeshRenderer> renderer = object->AddComponent<SkinnedMeshRenderer>();
    renderer->sharedMesh = skin;
    renderer->bones = {&head->transform()};
    renderer->rootBone = &head->transform();
    head->transform().SetPosition({5, 1.6f, 0});
    EXPECT_EQ(renderer->bounds().center, Vector3(5, 1.7f, 0));
    DestroyNow(object.Get());
    DestroyNow(head.Get());
    DestroyNow(skin.Get(), true);
}

TEST(SkinnedMesh, BakesShapesBonesAndSelfScale)
{
    const Ref<GameObject> body = GameObject::Create("body"), bone = GameObject::Create("bone");
    body->transform().SetPosition({10, 0, 0});
    // With false the bone keeps its local position of zero and moves along with the body.
    // Otherwise it would stay at the world's origin, and the first vertex would bake to -9 instead
    // of 1.
    bone->transform().SetParent(&body->transform(), false);

    const Ref<Mesh> skin = New<Mesh>();
    skin->SetVertices(std::vector<Vector3>{{1, 0, 0}, {0, 1, 0}});
    skin->bindPoses = {Matrix4::Identity};
    skin->boneWeights = {{{1}, {0}}, {{1}, {0}}};
    // Two frames: at weight 50 the first vertex has moved by 1 in z, at 100 by 4. Weight 25 is
    // halfway to the first frame and gives 0.5; 75 is halfway between the frames and gives 2.5.
    skin->blendShapes = {{"Smile", {{50, {{0, 0, 1}, {}}, {}, {}}, {100, {{0, 0, 4}, {}}, {}, {}}}}};
    const Ref<SkinnedMeshRenderer> renderer = body->AddComponent<SkinnedMeshRenderer>();
    renderer->sharedMesh = skin;
    renderer->bones = {&bone->transform()};

    const Ref<Mesh> baked = New<Mesh>();
    // Bakes into the same mesh again and again, so a bake must replace what the last one left.
    const auto first = [&] {
        renderer->BakeMesh(*baked);
        return baked->vertices()[0];
    };
    EXPECT_EQ(first(), Vector3(1, 0, 0));
    renderer->SetBlendShapeWeight(skin->FindBlendShape("Smile"), 25);
    EXPECT_EQ(first(), Vector3(1, 0, 0.5f));
    renderer->SetBlendShapeWeight(0, 75);
    EXPECT_EQ(first(), Vector3(1, 0, 2.5f));
    renderer->SetBlendShapeWeight(0, 0);

    // The quarter turn takes (1, 0, 0) to (0, 1, 0), and the bone's height of 5 makes it 6.
    bone->transform().SetLocalPosition({0, 5, 0});
    bone->transform().SetLocalEulerAngles({0, 0, 90});
    EXPECT_EQ(first(), Vector3(0, 6, 0));
    // Without useSelfScale the scale is stored but has no effect. With it the vertex is stretched
    // to 3 before the bone turns it, which gives 3 + 5 = 8. The instantiated copy must bring both
    // the scale and the switch along.
    renderer->SetSelfScale(0, {3, 1, 1});
    EXPECT_EQ(first(), Vector3(0, 6, 0));
    renderer->useSelfScale = true;
    EXPECT_EQ(first(), Vector3(0, 8, 0));
    const Ref<GameObject> copy = Instantiate(body.Get());
    copy->GetComponent<SkinnedMeshRenderer>()->BakeMesh(*baked);
    EXPECT_EQ(baked->vertices()[0], Vector3(0, 8, 0));
    renderer->bones.clear();
    body->transform().SetLocalScale({2, 1, 1});
    EXPECT_EQ(first(), Vector3(2, 0, 0));  // without bones it stands like any mesh
    renderer->bones = {&bone->transform()};

    const Ref<GameObject> other = GameObject::Create("other"), otherBone = GameObject::Create("bone");
    otherBone->transform().SetParent(&other->transform());
    // The other skeleton has a bone of the same name to bind to. The second call finds nothing
    // left to change and says so with false.
    EXPECT_TRUE(renderer->RebindBones(other->transform()));
    EXPECT_FALSE(renderer->RebindBones(other->transform()));
    EXPECT_EQ(renderer->bones[0], Ref<Transform>(&otherBone->transform()));
    for (const Ref<GameObject>& object : {body, copy, other}) DestroyNow(object.Get());
    FreeEnded();
}
