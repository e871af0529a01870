/*
 * Records command buffers, runs them and looks at the result in two ways: the recording device
 * lists the draws with the values they used, and textures and buffers are read back for their
 * contents. The tests pin down when something takes effect, at recording, at execution or in a
 * later frame. They also cover what must be given back afterwards, such as temporaries, the active
 * target and global keywords. A test either executes its buffer itself or hangs it on a camera and
 * steps the frame loop.
 */
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device/pixel_programs.h"
#include "host/render/device/recording_device.h"
#include "host/render/graphics.h"
#include "host/render/immediate.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/materials/material.h"
#include "host/render/materials/property_block.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/readback.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

using namespace host;

namespace
{

// The recording device is one for the whole process. The fixture therefore raises its level and
// empties it at the start, and puts both back at the end, so that no test sees the draws of
// another.
class Commands : public testing::Test
{
protected:
    Commands()
    {
        Shader::AddBuiltin(R"([{"name": "Test/Effect", "passes": ["One", "Two"], "properties": {"_Alpha": 1}}])");
        material = New<Material>(Shader::Find("Test/Effect").Get());
        device.Forget();
        // Draws carry their shader values at this level, which the tests read through values.
        device.level = RecordingDevice::Level::Values;
        target = New<RenderTexture>(8, 4, 0);
        target->name = "Target";
    }
    ~Commands() override
    {
        device.level = RecordingDevice::Level::Counts;
        device.Forget();
        DestroyNow(target.Get());
        FreeEnded();
    }

    // Reads one pixel by way of a texture of 1 by 1, with y counted from below. It leaves no
    // active target behind, so a test that goes on drawing into the active one must set it again.
    Color PixelOf(RenderTexture& texture, int x, int y)
    {
        const Ref<Texture2D> read = New<Texture2D>(1, 1, TextureFormat::RGBA32, false);
        RenderTexture::SetActive(&texture);
        read->ReadPixels({static_cast<float>(x), static_cast<float>(y), 1, 1}, 0, 0);
        RenderTexture::SetActive(nullptr);
        return read->GetPixel(0, 0);
    }

    RecordingDevice& device = RecordingDevice::Get();
    Ref<Material> material;
    Ref<RenderTexture> target;
    const Held<CommandBuffer> buffer = Make<CommandBuffer>("Test");
};

}

TEST_F(Commands, ReadReferencesWhenTheyRunAndValuesWhenTheyAreRecorded)
{
    PropertyBlock block;
    block.SetFloat("_Alpha", 0.25f);
    const Ref<Mesh> mesh = New<Mesh>();
    // The block's values are copied here: changing it to 0.75 afterwards does not reach this draw.
    buffer->DrawMesh(mesh.Get(), Matrix4::Translate({1, 2, 3}), material.Get(), 0, 0, &block);
    block.SetFloat("_Alpha", 0.75f);
    buffer->DrawMesh(mesh.Get(), Matrix4::Identity, material.Get(), 0, 1, &block);
    // Names no pass and so stands for each enabled one. With "Two" switched off below, that leaves
    // "One", and the three calls give three draws.
    buffer->DrawMesh(mesh.Get(), Matrix4::Identity, material.Get());
    // The material is held by reference. This value is set after recording and still arrives in
    // the draws.
    material->SetFloat("_Beta", 7);
    material->SetShaderPassEnabled("Two", false);
    Graphics::Execute(*buffer);

    const auto draws = device.Draws({.buffer = "Test"});
    ASSERT_EQ(draws.size(), 3u);
    EXPECT_FLOAT_EQ(draws[0].values.Float("_Alpha"), 0.25f);
    EXPECT_FLOAT_EQ(draws[1].values.Float("_Alpha"), 0.75f);
    EXPECT_FLOAT_EQ(draws[1].values.Float("_Beta"), 7);
    EXPECT_EQ(draws[0].model.position(), Vector3(1, 2, 3));
    EXPECT_EQ(draws[1].passName, "Two");  // asked for by number
    EXPECT_EQ(draws[2].passName, "One");

    // The buffer keeps its commands, but those whose mesh is gone are passed over when it runs.
    DestroyNow(mesh.Get());
    device.Forget();
    Graphics::Execute(*buffer);
    EXPECT_TRUE(device.Draws().empty());
    buffer->Clear();
    EXPECT_TRUE(buffer->IsEmpty());
}

TEST_F(Commands, DrawDisabledRenderersToo)
{
    const Ref<GameObject> object = GameObject::Create("crate");
    object->AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Cube);
    const Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    renderer->SetEnabled(false);
    buffer->DrawRenderer(renderer.Get(), material.Get(), 0, 0);
    // Moved after recording; the draw must use the place where the object is at execution.
    object->transform().SetPosition({0, 9, 0});
    Graphics::Execute(*buffer);
    ASSERT_EQ(device.Draws({.renderer = renderer.Get()}).size(), 1u);
    EXPECT_EQ(device.Draws()[0].model.position(), Vector3(0, 9, 0));
    DestroyNow(object.Get());
}

TEST_F(Commands, TemporariesLiveUntilTheCameraHasFinished)
{
    const Ref<GameObject> object = GameObject::Create("camera");
    const Ref<Camera> camera = object->AddComponent<Camera>();
    const Held<CommandBuffer> later = Make<CommandBuffer>("Later");
    // A width of 0 gives a texture one pixel wide, as is checked below.
    buffer->GetTemporary("_OffscreenTex", {.width = 0, .height = 5}, FilterMode::Point);
    buffer->Blit(nullptr, PropertyKey("_OffscreenTex").id, material.Get(), 0);
    // The other buffer still reads this texture at a later camera event. The release must not take
    // it away before the camera is done.
    buffer->ReleaseTemporary("_OffscreenTex");
    later->GetTemporary("_Other", {.width = 1, .height = 5}, FilterMode::Point);
    later->Blit(PropertyKey("_OffscreenTex").id, PropertyKey("_Other").id, material.Get(), 1);
    camera->AddCommandBuffer(CameraEvent::AfterSkybox, buffer);
    camera->AddCommandBuffer(CameraEvent::BeforeForwardAlpha, later);
    // Compared after the frame: what the buffers borrowed must have gone back by then.
    const int lent = RenderTexture::lentCount();
    FrameLoop::Step(0.02f);

    const auto draws = device.Draws({.pass = "Two"});
    ASSERT_EQ(draws.size(), 1u);
    const Ref<Texture> source = draws[0].values.Texture("_MainTex");
    EXPECT_EQ(source->name, "_OffscreenTex");
    EXPECT_EQ(source->width(), 1);
    EXPECT_EQ(draws[0].target, "_Other");
    EXPECT_EQ(RenderTexture::lentCount(), lent);
    // Same size as the ones just returned, so one of those may come back, and it must not keep its
    // old name.
    const Ref<RenderTexture> again = RenderTexture::GetTemporary({.width = 1, .height = 5});
    EXPECT_EQ(again->name, "TempBuffer");  // whoever had it before
    RenderTexture::ReleaseTemporary(again.Get());
    RenderTexture::ReleaseTemporary(nullptr);
    DestroyNow(object.Get());
}

TEST_F(Commands, PicturesArriveAsTheyAre)
{
    const Ref<Texture2D> source = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    source->SetPixels(std::vector<Color>{Color::Red, Color::Green});
    // With linear filtering pixel 3, at 3.5 of 8, would already mix in more than a third of the
    // green.
    source->filterMode = FilterMode::Point;
    Graphics::Blit(source.Get(), target.Get());
    // Two texels stretch over eight pixels: columns 0 to 3 are red, 4 to 7 green.
    EXPECT_EQ(PixelOf(*target, 3, 3), Color::Red);
    EXPECT_EQ(PixelOf(*target, 4, 0), Color::Green);

    // An icon in a cell, counted from the top, as an atlas draws it.
    RenderTexture::SetActive(target.Get());
    Graphics::Clear(true, true, Color::Clear);
    Immediate::PushMatrix();
    Immediate::LoadPixelMatrix(0, 8, 4, 0);
    // The cell begins at column 1 in the top row, which is row 3 when counted from below. It is
    // two wide and one high, so each texel fills one pixel and the neighbours stay clear.
    Graphics::DrawTexture({1, 0, 2, 1}, source.Get());
    Immediate::PopMatrix();
    EXPECT_EQ(PixelOf(*target, 1, 3), Color::Red);
    EXPECT_EQ(PixelOf(*target, 2, 3), Color::Green);
    EXPECT_EQ(PixelOf(*target, 3, 3), Color::Clear);
    EXPECT_EQ(PixelOf(*target, 1, 2), Color::Clear);

    int arrived = 0;
    // The answer comes with a later frame, not within this call. The callback writes to locals by
    // reference, so the frame must be stepped before the test ends.
    Readback::Request(target.Get(), TextureFormat::RGBA32, 5, [&](const Readback& result) {
        arrived = result.tag;
        EXPECT_FALSE(result.hasError);
        EXPECT_EQ(result.data.size(), 8u * 4 * 4);
        // Row 3, column 1 of rows of 8 pixels with 4 bytes each: byte 100, the red of the icon's
        // left pixel.
        EXPECT_EQ(result.data[(3 * 8 + 1) * 4], std::byte{255});
    });
    EXPECT_EQ(arrived, 0);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(arrived, 5);
}

TEST_F(Commands, ProgramsMakeWhatIsData)
{
    // Gives pass 1, "Two", a function that computes its pixels. Pass 0 has none, and its draws are
    // marked as approximate.
    PixelPrograms::Add("Test/Effect", 1, [](const PixelPrograms::Input& input) {
        const float alpha = input.values.Float("_Alpha");
        // Fills the lowest row alone, which is where the test looks.
        for (int x = 0; x < input.target.width; ++x) input.target.Set(x, 0, {alpha, 0, 0, 1});
    });
    material->SetFloat("_Alpha", 0.5f);
    Graphics::Blit(nullptr, target.Get(), material.Get(), 1);
    EXPECT_NEAR(PixelOf(*target, 7, 0).r, 0.5f, 0.01f);
    Graphics::Blit(nullptr, target.Get(), material.Get(), 0);
    EXPECT_FALSE(device.Draws({.pass = "Two"})[0].approximate);
    EXPECT_TRUE(device.Draws({.pass = "One"})[0].approximate);

    const Ref<ComputeShader> shader = New<ComputeShader>();
    shader->name = "Test/Sum";
    shader->kernels = {{"Sum"}};
    PixelPrograms::Add("Test/Sum", "Sum", [](const ResolvedDispatch& dispatch) {
        const Ref<ComputeBuffer> result = dispatch.values.BufferOf("_Result");
        const int sum = static_cast<int>(dispatch.values.Float("_First") + dispatch.values.Float("_Second"));
        result->SetData(std::vector<int>{sum, dispatch.groups[0]});
    });
    const Held<ComputeBuffer> result = Make<ComputeBuffer>(2, 4);
    shader->SetFloat("_First", 1), shader->SetFloat("_Second", 1);
    // Replaces the 1 set directly on the shader once the buffer runs: 1 + 4 gives the 5 expected
    // below.
    buffer->SetComputeFloat(shader.Get(), "_Second", 4);
    buffer->SetComputeBuffer(shader.Get(), shader->FindKernel("Sum"), "_Result", result.Get());
    // The program writes the first group count behind the sum, hence the 9.
    buffer->Dispatch(shader.Get(), 0, 9, 1, 1);
    std::vector<int> seen;
    buffer->RequestReadback(result.Get(), 1,
                            [&](const Readback& r) { seen.push_back(*reinterpret_cast<const int*>(r.data.data())); });
    Graphics::Execute(*buffer);
    EXPECT_EQ(result->GetData<int>(), (std::vector<int>{5, 9}));
    // The dispatch has already written its result, but the readback callback waits for this call.
    Readback::Pump();
    EXPECT_EQ(seen, std::vector<int>{5});
    EXPECT_NE(device.Dump().find("dispatch Test/Sum Sum 9 1 1"), std::string::npos);
    EXPECT_THROW(shader->FindKernel("Other"), std::invalid_argument);
}

TEST_F(Commands, GlobalsChangeWhenTheBufferRuns)
{
    ShaderGlobals::SetFloat("_Test_Wind", 1);
    buffer->SetGlobalFloat("_Test_Wind", 2);
    buffer->EnableKeyword("TEST_STORM");
    EXPECT_FLOAT_EQ(ShaderGlobals::GetFloat("_Test_Wind"), 1);
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("TEST_STORM"));
    Graphics::Execute(*buffer);
    EXPECT_FLOAT_EQ(ShaderGlobals::GetFloat("_Test_Wind"), 2);
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("TEST_STORM"));
    // Keywords are global and would stay on for the tests that follow.
    ShaderGlobals::DisableKeyword("TEST_STORM");
}

TEST_F(Commands, StrokesShapeTheGround)
{
    const Ref<RenderTexture> before = New<RenderTexture>(8, 8, 0, RenderTextureFormat::RFloat),
                             after = New<RenderTexture>(*before);
    RenderTexture::SetActive(before.Get());
    Graphics::Clear(false, true, {0.25f, 0, 0});
    const Ref<Material> paint = New<Material>(Shader::Find("Hidden/Home/Terrain/PaintHeight").Get());
    paint->SetTexture("_BrushTex", Texture2D::white().Get());
    // Doubles u, so the brush is used up at the middle. Pixel 5 has its centre at 0.6875, which
    // becomes 1.375 and lies outside.
    paint->SetVector("_PCUVToBrushUVScales", {2, 0, 0, 1});  // the left half
    paint->SetVector("_PCUVToMaskUVScales", {1, 0, 0, 1});
    paint->SetVector("_TerrainBorderPCUV", {0.0625f, 0.0625f, 0.9375f, 0.9375f});  // the outermost pixels
    paint->SetInt("_PaintHeightBorder", 1);
    const auto stroke = [&](int pass, Vector4 brush, int x, int y) {
        paint->SetVector("_BrushParams", brush);
        // Each stroke starts from the untouched 0.25 in before, so the strokes do not add up.
        Graphics::Blit(before.Get(), after.Get(), paint.Get(), pass);
        return after->Pixels()->Get(x, y).r;
    };
    paint->SetVector("_HeightLimit", {0, 0.3f, 0, 0});
    EXPECT_FLOAT_EQ(stroke(0, {0.01f}, 1, 4), 0.26f);
    // 0.25 + 0.2 would be 0.45; the height limit holds it at 0.3.
    EXPECT_FLOAT_EQ(stroke(0, {0.2f}, 1, 4), 0.3f);
    EXPECT_FLOAT_EQ(stroke(0, {0.2f}, 5, 4), 0.25f);  // beyond the brush
    EXPECT_FLOAT_EQ(stroke(0, {0.2f}, 0, 4), 0.25f);  // the edge of the terrain
    // One step of 0.1 down from 0.25.
    EXPECT_FLOAT_EQ(stroke(2, {0.1f, 0.1f}, 1, 4), 0.15f);
    // Half of the way from 0.25 to 1. This pass changes the edge pixel too, which pass 0 left
    // alone.
    EXPECT_FLOAT_EQ(stroke(4, {0.5f, 1}, 0, 4), 0.625f);
    RenderTexture::SetActive(nullptr);
    DestroyNow(before.Get()), DestroyNow(after.Get());
}

TEST_F(Commands, PhotosAreLaidOverEachOther)
{
    const Ref<Texture2D> below = New<Texture2D>(4, 4, TextureFormat::RGBA32, false), above = New<Texture2D>(*below);
    below->SetPixels(std::vector<Color>(16, Color::Blue));
    above->SetPixels(std::vector<Color>(16, {1, 0, 0, 0.5f}));
    const Ref<Material> blend = New<Material>(Shader::Find("Velmara Shaders/Util/PhotoBlend").Get());
    blend->SetInt("_Pic_Length", 1);
    blend->SetTexture("_BlendTex1", above.Get());
    // Pixel 6 has its centre at 0.8125, doubled 1.625, so the upper picture no longer covers it.
    blend->SetVector("_BlendTex_ST1", {2, 1, 0, 0});  // the left half
    Graphics::Blit(below.Get(), target.Get(), blend.Get());
    EXPECT_NEAR(PixelOf(*target, 1, 1).r, 0.5f, 0.01f);
    EXPECT_EQ(PixelOf(*target, 6, 1), Color::Blue);
}

TEST_F(Commands, CountsComeFromBuffers)
{
    const Held<ComputeBuffer> arguments = Make<ComputeBuffer>(10, 4, BufferKind::IndirectArguments);
    // Two sets of five integers. The offset of 20 bytes below skips the first, and the second
    // entry of a set is the number of instances: 9, not 7.
    arguments->SetData(std::vector<int>{36, 7, 0, 0, 0, 36, 9, 0, 0, 0});
    const Ref<GameObject> object = GameObject::Create("camera");
    object->AddComponent<Camera>();
    // Large enough to be seen from anywhere, while twice the value still fits into a float.
    const Bounds everywhere{{}, Vector3::One * 1.7e38f};
    Graphics::DrawMeshInstancedIndirect(Mesh::Primitive(Primitive::Cube).Get(), material.Get(), everywhere, arguments.Get(), 20,
                                        {});
    FrameLoop::Step(0.02f);
    DestroyNow(object.Get());
    const auto draws = device.Draws({.mesh = "Cube", .pass = "One"});
    ASSERT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].instances, 9);
}

TEST_F(Commands, EndWhenTheyAreRecordedAnewMeanwhile)
{
    // Static because the callback captures nothing and has to reach the buffer some other way.
    static CommandBuffer* running;
    running = buffer.Get();
    buffer->PluginEvent(
        [](int) {
            // Throws away the list that is being executed. The run must stop there: it may reach
            // neither the old sample nor the nine new ones, which wait for the next execution.
            running->Clear();
            for (int i = 0; i < 9; ++i) running->BeginSample("new");
        },
        1);
    buffer->BeginSample("old");
    Graphics::Execute(*buffer);
    EXPECT_EQ(device.Dump().find("begin"), std::string::npos);
    Graphics::Execute(*buffer);
    EXPECT_NE(device.Dump().find("begin new"), std::string::npos);
}

TEST_F(Commands, AFailureLeavesNothingBehind)
{
    // One integer is too few for a set of draw arguments, so the draw throws after a temporary has
    // been taken and made the target. Both must be undone on the way out.
    const Held<ComputeBuffer> tooShort = Make<ComputeBuffer>(1, 4, BufferKind::IndirectArguments);
    const int lent = RenderTexture::lentCount();
    const Ref<RenderTexture> active = RenderTexture::active();
    buffer->GetTemporary("_Lost", {.width = 3, .height = 5});
    buffer->SetRenderTarget(PropertyKey("_Lost").id);
    buffer->DrawProceduralIndirect(Matrix4::Identity, material.Get(), 0, MeshTopology::Points, tooShort.Get());
    EXPECT_THROW(Graphics::Execute(*buffer), std::out_of_range);
    EXPECT_EQ(RenderTexture::lentCount(), lent);
    EXPECT_EQ(RenderTexture::active(), active);
}
