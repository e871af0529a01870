/*
 * Renders small scenes through the frame loop and checks what the recording device has seen: the
 * order of draws, the values used, the callbacks and the targets. Crates are placed along the view
 * axis of a camera at the origin, so their z is their distance. After a step the device holds the
 * draws of that frame, which is why tests can step repeatedly and compare anew. Other tests follow
 * the lifetime of materials and meshes made for one renderer, and the camera's geometry.
 */
#include "host/assets/instantiate.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/debug_lines.h"
#include "host/render/device/recording_device.h"
#include "host/render/graphics.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/property_block.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "support/allocations.h"

using namespace host;

namespace
{

/// A scene of crates before one camera, and the device that remembers.
class Frame : public testing::Test
{
protected:
    Frame()
    {
        // Solid has two passes, yet a crate appears once in the order: an ordinary frame leaves
        // the PreDepth pass out. The queues put Solid before Glass.
        Shader::AddBuiltin(R"([
            {"name": "Test/Solid", "queue": 2000, "passes": ["FORWARD:ForwardBase", "PreDepth:PreDepth"], "properties": {"_Alpha": 1}},
            {"name": "Test/Glass", "queue": 3000}])");
        solid = New<Material>(Shader::Find("Test/Solid").Get());
        glass = New<Material>(Shader::Find("Test/Glass").Get());
        // The camera's object is the first in the list. EqualRunsGiveEqualDumps relies on that
        // when it removes the others.
        camera = AddTo("World", {})->AddComponent<Camera>();
        device.Forget();
        device.level = RecordingDevice::Level::Values;
    }
    ~Frame() override
    {
        // Some tests have already destroyed objects that are still listed here.
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        device.level = RecordingDevice::Level::Counts;
        device.Forget();
        FreeEnded();
    }

    Ref<GameObject> AddTo(std::string_view name, Vector3 position)
    {
        const Ref<GameObject> object = GameObject::Create(name);
        object->transform().SetPosition(position);
        objects.push_back(object);
        return object;
    }
    Ref<MeshRenderer> Crate(std::string_view name, float z, const Ref<Material>& material)
    {
        const Ref<GameObject> object = AddTo(name, {0, 0, z});
        object->AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Cube);
        const Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
        renderer->SetSharedMaterial(material.Get());
        return renderer;
    }
    std::string Order(const RecordingDevice::Filter& filter = {})
    {
        std::string order;
        // Names are joined in the order of drawing, each followed by a space, so the expected
        // strings end with one too.
        for (const DrawRecord& draw : device.Draws(filter)) order += std::string(draw.rendererName) + ' ';
        return order;
    }

    RecordingDevice& device = RecordingDevice::Get();
    std::vector<Ref<GameObject>> objects;
    Ref<Material> solid, glass;
    Ref<Camera> camera;
};

// Writes each callback into one log shared by the watchers, so that the order between objects
// shows. On a camera it also adds a command buffer in the middle of the frame.
struct Watcher : Component {
    static inline std::string log;
    static inline Ref<Material> material;
    Held<CommandBuffer> buffer;

    void OnPreCull() override { log += "cull "; }
    void OnWillRenderObject() override { log += "object:" + Camera::Current()->name() + ' '; }
    void OnBecameVisible() override { log += "visible "; }
    void OnBecameInvisible() override { log += "hidden "; }
    void OnPostRender() override { log += "done "; }
    void OnPreRender() override
    {
        log += "render ";
        // Without this, another buffer would be added to the camera with each frame.
        if (buffer) return;
        buffer = Make<CommandBuffer>("Late");
        buffer->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Identity, material.Get());
        // Requires a camera on the same object. Its event is still to come in this frame, so the
        // buffer must run without waiting for the next.
        gameObject().GetComponent<Camera>()->AddCommandBuffer(CameraEvent::AfterForwardAlpha, buffer);
    }
};

}

TEST_F(Frame, SortsAsDrawn)
{
    Crate("far", 30, solid), Crate("near", 10, solid), Crate("behind", -10, solid);
    Crate("glass far", 25, glass), Crate("glass near", 5, glass);
    const Ref<MeshRenderer> first = Crate("first", 8, glass);
    first->sortingOrder = -1;
    const Ref<Material> early = New<Material>(*solid);
    early->SetRenderQueue(1000);
    Crate("ground", 40, early);
    Crate("layer", 9, solid)->gameObject().layer = 5;
    camera->cullingMask = ~(1 << 5);
    FrameLoop::Step(0.02f);
    // The queue decides first, which puts the ground in front although it is farthest. Solids go
    // from near to far, glass from far to near, and the lower sorting order of "first" outweighs
    // its distance. What is behind the camera or on the masked layer is missing.
    EXPECT_EQ(Order(), "ground near far first glass far glass near ");
    EXPECT_TRUE(first->isVisible());

    first->SetSortCenter(true, {0, 0, 25}, 7);  // as far as the far one, but after it
    first->sortingOrder = 0;
    FrameLoop::Step(0.02f);
    // The filter takes a part of the shader's name.
    EXPECT_EQ(Order({.shader = "Glass"}), "glass far first glass near ");
}

TEST_F(Frame, TransparentsSortAsTheCameraIsTold)
{
    // By distance this is the farther one: the root of 9 * 9 + 20 * 20 is about 21.9, against 21.
    // By depth along the view it is the nearer one, 20 against 21, so the order turns round.
    Crate("aside", 20, glass)->transform().SetPosition({9, 0, 20});
    Crate("ahead", 21, glass);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(Order(), "aside ahead ");
    camera->transparencySort = TransparencySort::Depth;
    const Ref<Camera> other = AddTo("Other", {0, 0, 30})->AddComponent<Camera>();
    other->CopyFrom(*camera);
    EXPECT_EQ(other->transform().position(), camera->transform().position());
    // The copy stands in the same place with the same settings. Without a display it draws
    // nothing, and the order shows the first camera alone.
    other->targetDisplay = 12;  // there is none
    FrameLoop::Step(0.02f);
    EXPECT_EQ(Order(), "ahead aside ");
}

TEST_F(Frame, CallsBackInOrderAndRunsBuffersOfTheSameFrame)
{
    Watcher::log.clear();
    Watcher::material = glass;
    const Ref<MeshRenderer> crate = Crate("crate", 10, solid);
    crate->gameObject().AddComponent<Watcher>();
    camera->gameObject().AddComponent<Watcher>();
    FrameLoop::Step(0.02f);
    // Culling comes first and tells the crate that it is seen; the camera's own callbacks enclose
    // the rest.
    EXPECT_EQ(Watcher::log, "cull visible object:World render done ");
    EXPECT_EQ(device.Draws({.buffer = "Late", .stage = CameraEvent::AfterForwardAlpha}).size(), 1u);

    Watcher::log.clear();
    crate->transform().SetPosition({0, 0, -10});
    FrameLoop::Step(0.02f);
    // Whether something has vanished is known at the end of the frame, so "hidden" follows "done".
    EXPECT_EQ(Watcher::log, "cull render done hidden ");
    EXPECT_FALSE(crate->isVisible());

    Watcher::log.clear();
    camera->gameObject().SetActive(false);
    camera->Render();
    EXPECT_EQ(Watcher::log, "") << "on request, but the others on its object sleep";
}

TEST_F(Frame, EachBufferBeginsWithTheCamerasTargetAndMatrices)
{
    const Ref<RenderTexture> picture = New<RenderTexture>(64, 32, 24), copy = New<RenderTexture>(8, 8, 0);
    picture->name = "Picture";
    camera->SetTargetTexture(picture.Get());
    const Held<CommandBuffer> aside = Make<CommandBuffer>("Aside"), ahead = Make<CommandBuffer>("Ahead");
    // Leaves other matrices and, with the blit, another target behind. The next buffer at the same
    // event must not inherit them.
    aside->SetViewProjection(Matrix4::Identity, Matrix4::Identity);
    aside->Blit(picture, copy);
    ahead->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Identity, solid.Get(), 0, 0);
    camera->AddCommandBuffer(CameraEvent::AfterSkybox, aside);
    camera->AddCommandBuffer(CameraEvent::AfterSkybox, ahead);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(device.Draws({.target = "Picture", .buffer = "Ahead"}).size(), 1u);
    camera->SetTargetTexture(nullptr);
    DestroyNow(picture.Get());
    DestroyNow(copy.Get());
}

TEST_F(Frame, SlotsChooseTheirPartsAndBlocks)
{
    // A copy, since its parts are changed and the cube is shared.
    const Ref<Mesh> mesh = New<Mesh>(*Mesh::Primitive(Primitive::Cube));
    mesh->SetSubMeshCount(2);
    mesh->SetTriangles(std::vector<int>{0, 1, 2}, 1);
    const Ref<MeshRenderer> crate = Crate("crate", 10, solid);
    crate->gameObject().GetComponent<MeshFilter>()->sharedMesh = mesh;
    const std::vector<Ref<Material>> slots{solid, solid, solid, glass};
    crate->SetSharedMaterials(slots);
    // The last slot shows the first part again instead of what its number would give.
    crate->BindMaterialSubset(3, 0);
    PropertyBlock block;
    block.SetFloat("_Alpha", 0.5f);
    crate->SetPropertyBlock(&block, 1);
    // The same block is used twice with different values, so each call has to copy what it is
    // given.
    block.SetFloat("_Alpha", 0.25f);
    crate->SetPropertyBlock(&block);
    crate->EnableKeyword("_LOD2");

    FrameLoop::Step(0.02f);
    std::string drawn;
    for (const DrawRecord& draw : device.Draws()) drawn += std::to_string(draw.slot) + std::to_string(draw.subMesh) + ' ';
    // Pairs of slot and part. Slot 2 has no part of its own and takes the last one, 1; slot 3 is
    // bound to part 0 and comes last as glass.
    EXPECT_EQ(drawn, "00 11 21 30 ");
    EXPECT_FLOAT_EQ(device.Draws()[0].values.Float("_Alpha"), 0.25f);
    // The block of a slot wins over the one for the whole renderer.
    EXPECT_FLOAT_EQ(device.Draws()[1].values.Float("_Alpha"), 0.5f);
    EXPECT_TRUE(device.Draws()[0].values.Keyword("_LOD2"));

    // The bits stand for parts, not slots. Bit 0 removes slots 0 and 3, and slots 1 and 2 remain.
    crate->excludedMaterialMask = 1;  // the first part, wherever it is drawn
    crate->SetPropertyBlock(nullptr);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(device.Draws().size(), 2u);
    // Slot 2 has lost the renderer's block and falls back to the default; slot 1 would still have
    // its 0.5.
    EXPECT_FLOAT_EQ(device.Draws()[1].values.Float("_Alpha"), 1);  // the shader's own
    const Ref<GameObject> copy = Instantiate(&crate->gameObject());
    EXPECT_EQ(copy->GetComponent<Renderer>()->SubMeshOf(3), 0);
    DestroyNow(copy.Get());
}

TEST_F(Frame, OwnMaterialsAreCopiedOnceAndEndWithTheLastWhoShowsThem)
{
    const Ref<MeshRenderer> crate = Crate("crate", 10, solid);
    solid->name = "Solid";
    EXPECT_EQ(crate->sharedMaterial(), solid);
    // The first call makes a copy for this renderer, and later calls return the same one.
    const Ref<Material> own = crate->material();
    EXPECT_EQ(own->name, "Solid (Instance)");
    EXPECT_EQ(crate->material(), own);
    EXPECT_EQ(crate->materials()[0], own);

    const Ref<Mesh> ownMesh = crate->gameObject().GetComponent<MeshFilter>()->mesh();
    // Shares the crate's own material and mesh without having made them, and so keeps them alive.
    const Ref<GameObject> copy = Instantiate(&crate->gameObject());
    const Ref<MeshRenderer> other = Crate("other", 12, own);
    // A Ref turns false once its object is freed, which takes FreeEnded as well as the
    // destruction.
    const auto end = [](GameObject& object) {
        DestroyNow(&object);
        FreeEnded();
    };
    const Ref<GameObject> brief = Instantiate(&crate->gameObject());
    const Ref<Mesh> briefMesh = brief->GetComponent<MeshFilter>()->mesh();
    end(*brief);
    EXPECT_FALSE(briefMesh) << "only that copy has shown it";
    end(crate->gameObject());
    EXPECT_TRUE(own && ownMesh) << "the copy shows them";
    EXPECT_NE(copy->GetComponent<MeshRenderer>()->material(), own) << "but has made none itself";
    end(*copy);
    EXPECT_TRUE(own && !ownMesh) << "the other one was given the material";
    // The renderer no longer shows the material, but it stays alive until this renderer ends too.
    other->SetSharedMaterial(solid.Get());  // while he glows, for instance
    EXPECT_TRUE(own);
    end(other->gameObject());
    EXPECT_FALSE(own);
    // It was not made by a renderer and so does not end with one.
    EXPECT_TRUE(solid);
}

TEST_F(Frame, ReshapedThingsMayChangeTheirMeshes)
{
    const auto filterOf = [](const Ref<MeshRenderer>& crate) { return crate->gameObject().GetComponent<MeshFilter>(); };
    const Ref<MeshFilter> one = filterOf(Crate("one", 10, solid)), two = filterOf(Crate("two", 12, solid));
    const Ref<Mesh> first = one->mesh(), second = two->mesh();
    // Each filter now shows the mesh that was made for the other. Destroying one of them may free
    // neither: the first is still shown, the second belongs to the survivor.
    one->SetMesh(second.Get());
    two->SetMesh(first.Get());
    DestroyNow(&one->gameObject());
    FreeEnded();
    EXPECT_TRUE(first && second);
    // The call gives the filter a new copy, yet the borrowed mesh has to outlive being replaced,
    // as it is set again below.
    EXPECT_NE(two->mesh(), first) << "it was made for another";
    two->SetMesh(first.Get());
    EXPECT_TRUE(first);
    DestroyNow(&two->gameObject());
    FreeEnded();
    EXPECT_FALSE(first || second);
}

TEST_F(Frame, CamerasNestAndKeepTheirPlace)
{
    struct Mirror : Component {
        Ref<Camera> other;
        void OnPreRender() override { other->Render(); }
    };
    Crate("crate", 10, solid);
    const Ref<Camera> mirror = AddTo("Mirror", {0, 0, 5})->AddComponent<Camera>();
    // Switched off, it takes no part in the frame by itself and draws when the other camera calls
    // it.
    mirror->SetEnabled(false);
    const Ref<RenderTexture> picture = New<RenderTexture>(64, 64, 24);
    picture->name = "Reflection";
    mirror->SetTargetTexture(picture.Get());
    mirror->backgroundColor = Color::Red;
    camera->gameObject().AddComponent<Mirror>()->other = mirror;
    FrameLoop::Step(0.02f);
    EXPECT_EQ(device.Draws({.target = "Reflection"}).size(), 1u);
    // The outer camera goes on after the nested one, and its crate must still land on the display
    // and not in the reflection.
    EXPECT_EQ(device.Draws({.camera = camera.Get(), .target = "Display"}).size(), 1u);
    EXPECT_FALSE(Camera::Current());

    const Ref<Texture2D> read = New<Texture2D>(2, 2, TextureFormat::RGBA32, false);
    RenderTexture::SetActive(picture.Get());
    read->ReadPixels({0, 0, 2, 2}, 0, 0);
    RenderTexture::SetActive(nullptr);
    // The crate is in the middle of the picture, so the corner shows the background.
    EXPECT_EQ(read->GetPixel(1, 1), Color(1, 0, 0, 1));
    DestroyNow(picture.Get());
}

TEST_F(Frame, EqualRunsGiveEqualDumps)
{
    const auto run = [&] {
        Crate("a", 10, solid), Crate("b", 12, glass);
        solid->SetFloat("_Alpha", 0.5f);
        Graphics::DrawMesh(Mesh::Primitive(Primitive::Sphere).Get(), Matrix4::Translate({0, 0, 20}), solid.Get(), {});
        FrameLoop::Step(0.02f);
        // Taken before the scene is cleared. Afterwards the camera alone is left, and the second
        // run starts from the same state as the first.
        const std::string dump = device.Dump();
        while (objects.size() > 1) DestroyNow(objects.back().Get()), objects.pop_back();
        FreeEnded();
        device.Forget();
        return dump;
    };
    const std::string first = run();
    EXPECT_EQ(run(), first);
    EXPECT_NE(first.find("for 'a'"), first.npos);
}

TEST_F(Frame, AStillSceneAllocatesNothing)
{
    // Counting is enough here, without the values that the fixture asks for.
    device.level = RecordingDevice::Level::Counts;
    for (int i = 0; i < 50; ++i) Crate("crate", static_cast<float>(5 + i), i % 2 ? solid : glass);
    const Held<CommandBuffer> buffer = Make<CommandBuffer>("Effects");
    camera->AddCommandBuffer(CameraEvent::BeforeImageEffects, buffer);
    const auto step = [&] {
        buffer->Clear();
        buffer->GetTemporary("_Half", {.width = 640, .height = 360}, FilterMode::Bilinear);
        buffer->Blit(TargetId::CameraTarget, PropertyKey("_Half").id, solid.Get(), 0);
        buffer->SetGlobalVector("_HalfSize", {640, 360, 0, 0});
        buffer->ReleaseTemporary("_Half");
        Graphics::DrawMesh(Mesh::Primitive(Primitive::Sphere).Get(), Matrix4::Translate({0, 0, 20}), solid.Get(), {});
        FrameLoop::Step(0.02f);
    };
    for (int i = 0; i < 20; ++i) step();  // by then the storage has grown and what others left is gone
    // Counts from here on, so the warm-up steps above are left out.
    const Allocations allocations;
    step();
    EXPECT_EQ(allocations.count(), 0u);
    Graphics::DrawMesh(New<Mesh>().Get(), Matrix4::Identity, solid.Get(), {});
    // The counterpart: a new mesh does allocate, which shows that the counter works.
    EXPECT_GT(allocations.count(), 0u);
    // 50 crates, the blit and the sphere.
    EXPECT_EQ(device.lastFrame.draws, 52);
    camera->RemoveCommandBuffer(CameraEvent::BeforeImageEffects, buffer.Get());
}

TEST(DebugLines, GoWhenTheirTimeHasPassed)
{
    // Without a duration the line lasts for one frame. The other has 0.05 seconds: it is there
    // after 0.02 and gone after 0.06.
    DebugLines::Add({}, Vector3::Up, Color::Red);
    DebugLines::Add({}, Vector3::Up, Color::Green, 0.05f, false);
    EXPECT_EQ(DebugLines::Shown().size(), 2u);
    FrameLoop::Step(0.02f);
    ASSERT_EQ(DebugLines::Shown().size(), 1u);
    EXPECT_EQ(DebugLines::Shown()[0].color, Color::Green);
    FrameLoop::RunFor(0.04f);
    EXPECT_TRUE(DebugLines::Shown().empty());

    DebugLines::AddBox(Matrix4::Translate({5, 0, 0}), {{}, {1, 2, 3}}, Color::Red);
    float length = 0;
    for (const DebugLines::Line& line : DebugLines::Shown()) length += Vector3::Distance(line.from, line.to);
    // The bounds hold half sizes, so the edges are 2, 4 and 6 long, four of each: 48 in all.
    EXPECT_FLOAT_EQ(length, 4 * (2 + 4 + 6));
}

TEST_F(Frame, CameraGeometryGoesBothWays)
{
    RenderTexture::SetDisplaySize(800, 600);
    camera->transform().SetPositionAndRotation({1, 2, 3}, Quaternion::Euler(10, 40, 0));
    for (const bool flat : {false, true}) {
        camera->orthographic = flat;
        // To the right of the camera's axis, below it and 12 ahead. On a display of 800 by 600
        // that means x above 400 and y below 300, as y counts from below.
        const Vector3 point = camera->transform().TransformPoint({2, -1, 12});
        const Vector3 screen = camera->WorldToScreenPoint(point);
        // The depth along the view, not the distance, which would be about 12.2.
        EXPECT_NEAR(screen.z, 12, 1e-3f);
        EXPECT_GT(screen.x, 400);
        EXPECT_LT(screen.y, 300);
        EXPECT_LT(Vector3::Distance(camera->ScreenToWorldPoint(screen), point), 0.01f);
        const Ray ray = camera->ScreenPointToRay(screen.XY());
        // The cross product vanishes when the point lies on the ray.
        EXPECT_LT(Vector3::Cross(point - ray.origin, ray.direction).Length(), 0.01f);
        EXPECT_TRUE(Camera::Sees(camera->FrustumPlanes(), Bounds::Of(point, Vector3::One)));
        EXPECT_FALSE(
            Camera::Sees(camera->FrustumPlanes(), Bounds::Of(camera->transform().TransformPoint({0, 0, -5}), Vector3::One)));
    }
    // The display size is global, so it is set back for the tests that follow.
    RenderTexture::SetDisplaySize(1280, 720);
}
