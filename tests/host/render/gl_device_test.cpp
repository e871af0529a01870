/*
 * Drives the drawing device through blits, command buffers, a camera and background decoding, then
 * reads single pixels back to judge the outcome. A typical case records into the shared commands
 * with Begin and a draw, hands them to Graphics::Execute and compares At with a colour. Shader
 * globals, Graphics::invertCulling and the scale of ScalableBuffers outlive a case, so a case that
 * changes one resets it before it ends. Cases about skinning, changing meshes and large uploads
 * also call device.EndFrame, because what they check depends on where one frame stops and the next
 * begins.
 */
#include "drawing_test.h"

#include "host/jobs/workers.h"
#include "host/object/json.h"
#include "host/object/json_fields.h"
#include "host/render/camera.h"
#include "host/render/device/shader_values.h"
#include "host/render/drawing/frame_renderer.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/decoded_ahead.h"
#include "host/scene/game_object.h"

#include <atomic>
#include <future>

using namespace host;

TEST_F(Drawing, EitherSideSeesWhatTheOtherWrote)
{
    // Two by two texels with point filtering give four flat quarters, so a corner pixel shows
    // exactly one texel, with no blending at the borders.
    const Ref<Texture2D> picture = New<Texture2D>(2, 2, TextureFormat::ARGB32, false);
    picture->filterMode = FilterMode::Point;
    picture->SetPixels32(std::vector<Color32>{Red, Green, Blue, White});  // from the bottom left
    Graphics::Blit(picture.Get(), target.Get());
    EXPECT_EQ(At(0, 0), Red);
    EXPECT_EQ(At(7, 0), Green);
    EXPECT_EQ(At(0, 7), Blue);

    // Writes to the target's pixels in main memory after the device has drawn into it. The next
    // blit must load that change first, and the neighbour at (1, 0) must still be red, which
    // proves that the rest of the drawn picture was fetched before the write and not lost.
    target->pixels().Set(0, 0, Color::Black);
    const Ref<RenderTexture> copy = New<RenderTexture>(Side, Side, 0);
    Graphics::Blit(target.Get(), copy.Get());
    EXPECT_EQ(Color32(copy->Pixels()->Get(0, 0)), Black);
    EXPECT_EQ(Color32(copy->Pixels()->Get(1, 0)), Red);

    picture->SetPixel(1, 1, Color::Black);  // only that one is loaded again
    Graphics::Blit(picture.Get(), target.Get());
    EXPECT_EQ(At(7, 7), Black);
    EXPECT_EQ(At(0, 7), Blue);

    // The new width counts once the old storage is released; the next blit then makes storage of
    // the new size. Pixel 15 is the last of the doubled row, so green there shows that the picture
    // fills all of it.
    target->Release();
    target->description.width = 2 * Side;
    Graphics::Blit(picture.Get(), target.Get());
    EXPECT_EQ(target->Pixels()->width, 2 * Side);
    EXPECT_EQ(At(15, 0), Green);
}

TEST_F(Drawing, MirroredModelsShowTheirFront)
{
    // Both materials are drawn at the same place and differ in which side they cull. Green
    // survives where the front faces the viewer, red where the back does.
    const Ref<Material> front = Flat(Color::Green, {{"_Cull", 2}}), back = Flat(Color::Red, {{"_Cull", 1}});
    for (const float side : {1, -1}) {
        for (const bool isViewMirrored : {false, true}) {
            Begin(Color::Black);
            commands->SetViewProjection(Matrix4::Scale({isViewMirrored ? -1.f : 1.f, 1, 1}),
                                        Matrix4::Orthographic(-1, 1, -1, 1, -1, 1));
            for (const Ref<Material>& material : {front, back})
                commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), Matrix4::Scale({side, 1, 1}), material.Get());
            // Mirroring the view or the model reverses the winding of the triangles, and doing
            // both restores it. The flag is raised for the view alone, so the device has to notice
            // a mirrored model from its matrix. It is lowered again at once because it is shared
            // by everything drawn later.
            Graphics::invertCulling = isViewMirrored;
            Graphics::Execute(*commands);
            Graphics::invertCulling = false;
            EXPECT_EQ(At(4, 4), Green) << side << isViewMirrored;
        }
    }
}

TEST_F(Drawing, APictureIsFetchedWhileTheNextIsDrawn)
{
    Begin(Color::Red);
    Graphics::Execute(*commands);
    // The fetch is asked for while the target is red and collected after it has turned blue. It
    // must deliver the picture as it was at the time of asking, without keeping the later drawing
    // from showing in At.
    const auto latest = device.FetchLater(*target);
    Begin(Color::Blue);
    Graphics::Execute(*commands);
    EXPECT_EQ(Color32(latest().Get(3, 5)), Red);
    EXPECT_EQ(At(3, 5), Blue);
}

TEST_F(Drawing, PicturesOfContentAreDecodedAhead)
{
    const Ref<Texture2D> source = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    source->SetPixels32(std::vector<Color32>{Red, {0, 0, 255, 64}});
    const std::vector<std::byte> png = source->EncodeToPng();
    // The bytes are shared so that their use count can tell who still holds them. Each blob pairs
    // this owner with a view of the same bytes.
    const auto file = std::make_shared<std::string>(reinterpret_cast<const char*>(png.data()), png.size());
    // The first round reads the picture without waiting for the workers, the second after they
    // have finished. Both must give the same pixels.
    for (const bool isDecoded : {false, true}) {
        const Ref<Texture2D> picture = New<Texture2D>(), unseen = New<Texture2D>();
        for (const Ref<Texture2D>& loaded : {picture, unseen}) {
            loaded->SetBlob({file, *file});
            ObjectTable::Created(*loaded);
        }
        if (isDecoded) Workers::Finish();
        EXPECT_EQ(picture->GetPixels32(), source->GetPixels32());
        // This one is never read, and in the first round its decoding may still be under way when
        // it is destroyed. Finishing the workers afterwards lets any such job run out.
        DestroyNow(unseen.Get());
        Workers::Finish();
    }
    FreeEnded();
    // One use is the test's own pointer, so neither a texture, a job nor a stored result still
    // holds the file.
    EXPECT_EQ(file.use_count(), 1);
}

TEST_F(Drawing, PicturesDecodedAheadHoldUpNothingAndMakeRoom)
{
    std::promise<void> others;
    const std::shared_future<void> areDone = others.get_future().share();
    std::atomic<int> decoded = 0;
    std::vector<Blob> files;
    for (int i = 0; i < 5; ++i) {
        // Each decoding waits for a job that is queued after all five. If decodings could occupy
        // every worker, that job would not get its turn and the waits would run out after five
        // seconds. Each result takes a quarter of MostBytes, so five come to 5/4 of the limit and
        // cannot all be kept.
        files.push_back(DecodedAhead::Begin({}, [&, areDone](auto) {
            EXPECT_EQ(areDone.wait_for(std::chrono::seconds(5)), std::future_status::ready);
            ++decoded;
            return DecodedImage{1, 1, 4, std::vector<std::byte>(DecodedAhead::MostBytes / 4)};
        }));
    }
    Workers::Run([&] { others.set_value(); });
    // Must come before the end of the scope, since the jobs refer to the promise and the counter
    // that live here.
    Workers::Finish();
    EXPECT_EQ(decoded, 5);
    // A result that was dropped to make room is decoded again on Take, so each file still yields
    // its pixels and the count rises from five to six.
    for (const Blob& file : files) EXPECT_FALSE(DecodedAhead::Take(file).pixels.empty());
    EXPECT_EQ(decoded, 6);  // one had gone for the last
}

TEST_F(Drawing, BlocksOfContentAreDecodedAhead)
{
    const auto file = std::make_shared<std::string>();
    const auto add = [&](char green) {  // a block of a single colour
        // One block is 10 + 2 + 4 = 16 bytes. The lengths are spelled out because the text
        // contains zero bytes, at which a plain append would stop.
        file->append("\xFC\xFD\xFF\xFF\xFF\xFF\xFF\xFF\0\0", 10).append(2, green).append("\0\0\xFF\xFF", 4);
    };
    // An 8 by 4 picture needs two blocks of 4 by 4 pixels, and its smaller levels of 4 by 2, 2 by
    // 1 and 1 by 1 take one each: five in all. Only the right half of the largest level is green.
    for (const char green : {'\0', '\xFF', '\0', '\0', '\0'}) add(green);
    const Ref<Texture2D> picture = New<Texture2D>();
    picture->SetBlob({file, *file});
    JsonFields::Read(Json::Parse(R"({"rawWidth": 8, "rawHeight": 4, "rawFormat": 12, "rawMips": true})"), TypeOf<Texture2D>(),
                     picture.Get());
    ObjectTable::Created(*picture);
    EXPECT_GT(file.use_count(), 1);
    Workers::Finish();
    Graphics::Blit(picture.Get(), target.Get());
    // Once the picture has been drawn, the device has its own copy and the texture has let go of
    // the file. The reads below therefore cannot lean on the shared bytes.
    EXPECT_EQ(file.use_count(), 1);
    EXPECT_EQ(At(0, 0), Black);
    EXPECT_EQ(At(7, 7), Green);
    EXPECT_EQ(Color32(picture->GetPixel(7, 0)), Green);  // unpacked anew
    // Moves the first block to the end, so the green one comes first and covers the left half. The
    // length stays at 80 bytes, as the size and levels require.
    const std::string turned = file->substr(16) + file->substr(0, 16);
    picture->LoadRawData(std::as_bytes(std::span(turned)));
    EXPECT_EQ(Color32(picture->GetPixel(0, 0)), Green);
}

TEST_F(Drawing, MaterialsSayHowPixelsJoin)
{
    struct Case {
        std::initializer_list<std::pair<const char*, float>> state;
        Color32 expected;  // of half transparent red on blue
    };
    // The second case weighs red by its alpha and blue by the rest: red 0.5 gives 128, blue 0.5
    // gives 127, and alpha 0.5 * 0.5 + 1 * 0.5 = 0.75 gives 191. In the third both are added in
    // full, and alpha stops at 255 instead of reaching 1.5. In the last two the blue ground stays
    // untouched.
    for (const Case& c :
         {Case{{}, {255, 0, 0, 128}}, Case{{{"_SrcBlend", 5}, {"_DstBlend", 10}}, {128, 0, 127, 191}},
          Case{{{"_SrcBlend", 1}, {"_DstBlend", 1}}, {255, 0, 255, 255}}, Case{{{"_ColorMask", 4}}, {0, 0, 255, 255}},
          Case{{{"_ZTest", 5}}, {0, 0, 255, 255}}}) {  // behind everything: nowhere
        Begin(Color::Blue);
        DrawSquare(Flat({1, 0, 0, 0.5f}, c.state), {}, 2);
        Graphics::Execute(*commands);
        const Color32 seen = At(4, 4);
        // A tolerance of one allows for a half being rounded either way.
        for (const auto part : {&Color32::r, &Color32::g, &Color32::b, &Color32::a}) EXPECT_NEAR(seen.*part, c.expected.*part, 1);
    }

    Begin(Color::Black);
    // The first square leaves no colour, only its mark in the stencil over the left middle. The
    // second covers the whole picture but passes only where that mark is, so (1, 0), below the
    // first square, stays black.
    DrawSquare(Flat(Color::White, {{"_Stencil", 1}, {"_StencilOp", 2}, {"_ColorMask", 0}}), {-0.5f, 0, 0}, 1);
    DrawSquare(Flat(Color::Green, {{"_Stencil", 1}, {"_StencilComp", 3}}), {}, 2);
    Graphics::Execute(*commands);
    EXPECT_EQ(At(1, 4), Green);  // within the mask
    EXPECT_EQ(At(6, 4), Black);
    EXPECT_EQ(At(1, 0), Black);
}

TEST_F(Drawing, APictureIsPaintedOntoItself)
{
    Begin(Color::White);
    Graphics::Execute(*commands);
    const Ref<Material> reddish = New<Material>(Shader::Find("Unlit/Texture").Get());
    reddish->SetColor("_Color", {1, 0, 0, 1});
    // Source and destination are the same texture, which a device can't reliably read while
    // writing it. White times the red tint must give pure red.
    Graphics::Blit(target.Get(), target.Get(), reddish.Get());
    EXPECT_EQ(At(4, 4), Red);
}

TEST_F(Drawing, TheSameViewIsDrawnAgainForItsCoverage)
{
    const Ref<Material> veil = New<Material>(Shader::Find("Effect/Universal Effect").Get());
    veil->SetColor("_TintColor", {0, 0.5f, 0, 0.5f});
    const auto draw = [&] {
        Begin(Color::Black);
        DrawSquare(veil, {}, 1);
        Graphics::Execute(*commands);
        return At(4, 4);
    };
    EXPECT_EQ(draw(), Green);
    // The same square is drawn into a fresh target, now with its coverage as the output instead of
    // its colour. Covered pixels turn white and the corner, where nothing lies, stays black.
    target = New<RenderTexture>(Side, Side, 24);
    ShaderGlobals::SetFloat("_OutputAlpha", 1);
    EXPECT_EQ(draw(), White);
    EXPECT_EQ(At(0, 0), Black);
    ShaderGlobals::SetFloat("_OutputAlpha", 0);
}

TEST_F(Drawing, SkinsFollowBonesAndShapes)
{
    const Ref<GameObject> body = GameObject::Create("body"), bone = GameObject::Create("bone");
    const Ref<Mesh> skin = New<Mesh>(*Mesh::Primitive(Primitive::Quad));
    // Each vertex hangs with full weight on the one bone, and the bind pose is the identity, so
    // the quad goes exactly where the bone goes.
    skin->boneWeights.assign(static_cast<size_t>(skin->vertexCount()), {.weight = {1}});
    skin->bindPoses = {Matrix4::Identity};
    // The shape's single frame stands at weight 100 and lifts each vertex by one unit. At that
    // weight a quad centred at y = -0.5 ends up at 0.5, in the upper half.
    skin->blendShapes = {{"up", {{100, std::vector<Vector3>(static_cast<size_t>(skin->vertexCount()), {0, 1, 0}), {}, {}}}}};
    const Ref<SkinnedMeshRenderer> renderer = body->AddComponent<SkinnedMeshRenderer>();
    renderer->sharedMesh = skin;
    renderer->bones = {&bone->transform()};
    const Ref<Material> green = Flat(Color::Green);
    const auto draw = [&](const Ref<Material>& material) {
        Begin(Color::Black);
        commands->DrawRenderer(renderer.Get(), material.Get());
        Graphics::Execute(*commands);
        // Ends the frame after each draw, so that the movement measured further down runs from one
        // draw to the next.
        device.EndFrame();
    };

    bone->transform().SetPosition({-0.5f, -0.5f, 0});
    draw(green);
    EXPECT_EQ(At(1, 1), Green);
    EXPECT_EQ(At(1, 6), Black);
    renderer->SetBlendShapeWeight(0, 100);
    draw(green);
    EXPECT_EQ(At(1, 1), Black);
    EXPECT_EQ(At(1, 6), Green);
    bone->transform().SetPosition({0.5f, -0.5f, 0});
    draw(green);
    EXPECT_EQ(At(6, 6), Green);
    EXPECT_EQ(At(1, 6), Black);

    // Draws once at the left to give the motion pass a previous position. The bone then moves by 1
    // in a view 2 wide, which is 0.5 of the picture, or about 128.
    bone->transform().SetPosition({-0.5f, -0.5f, 0});
    draw(green);
    const Ref<Material> motion = New<Material>(Shader::Find("Hidden/MotionVectors").Get());
    motion->SetMatrix("_LastWorldToClip", Matrix4::Orthographic(-1, 1, -1, 1, -1, 1));
    bone->transform().SetPosition({0.5f, -0.5f, 0});
    draw(motion);
    EXPECT_NEAR(At(6, 6).r, 128, 1) << "half of the picture, since the last frame";
    DestroyNow(body.Get()), DestroyNow(bone.Get());
}

TEST_F(Drawing, ACameraThatAsksForItHasTheDepthOfItsOwnPicture)
{
    const Ref<MeshRenderer> wall = GameObject::Create("wall")->AddComponent<MeshRenderer>();  // before the left half
    wall->gameObject().AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Quad);
    wall->transform().SetPosition({-1, 0, 5}), wall->transform().SetLocalScale(Vector3::One * 2);
    wall->SetSharedMaterials(std::array{Flat(Color::Red)});
    const Ref<Camera> camera = GameObject::Create("camera")->AddComponent<Camera>();
    camera->orthographic = true, camera->orthographicSize = 1;
    // The background has the colour of the wall, so the two can be told apart by depth alone.
    camera->clearFlags = CameraClear::SolidColor, camera->backgroundColor = Color::Red;
    const Ref<Material> name = New<Material>(ContentShader("UI/TopLogo").Get());
    // The device's own depth test is out of play here, so whether the name shows depends on the
    // depth texture that its shader reads. It lies at 8, behind the wall at 5.
    name->SetFloat("_ZTest", 0);
    DrawSquare(name, {0, 0, 8}, 2);
    camera->AddCommandBuffer(CameraEvent::AfterImageEffects, commands);

    ShaderGlobals::SetTexture("_CameraDepthTexture", Texture2D::black().Get());  // another camera's: all is near
    for (const int samples : {1, 4}) {
        target = New<RenderTexture>(RenderTextureDesc{.width = Side, .height = Side, .depthBits = 24, .samples = samples});
        camera->SetTargetTexture(target.Get());
        // Without its own depth the camera sees the black texture, and the name is hidden
        // everywhere. With it, the name shows on the right, where there is no wall, and stays
        // hidden on the left. Several samples must not change that.
        for (const bool asks : {false, true}) {
            camera->depthTextureMode = asks ? DepthTexture : 0;
            camera->Render();
            EXPECT_EQ(At(1, 4), Red);
            EXPECT_EQ(At(6, 4).g, asks ? 255 : 0) << samples;
            EXPECT_EQ(ShaderGlobals::GetTexture("_CameraDepthTexture"), Texture2D::black()) << "it is that one's again";
        }
    }
    ShaderGlobals::SetTexture("_CameraDepthTexture", nullptr);
}

TEST_F(Drawing, ALowerResolutionCountsFromTheNextFrameOn)
{
    const Ref<RenderTexture> scene = New<RenderTexture>(RenderTextureDesc{.width = Side, .height = Side, .dynamicScale = true});
    Begin(Color::Red);
    commands->Blit(target, scene);
    Graphics::Execute(*commands);
    // The new scale must not touch a texture that already holds a picture; it counts once a frame
    // has been rendered. The loop then checks the height at half scale and ends at full scale,
    // which leaves the setting as later cases expect it.
    ScalableBuffers::Resize(0.5f, 0.5f);
    Graphics::Blit(scene.Get(), target.Get());
    EXPECT_EQ(At(0, 0), Red) << "what has been drawn is still read";
    for (const float scale : {0.5f, 1.0f}) {
        ScalableBuffers::Resize(scale, scale);
        FrameRenderer::RenderFrame();
        EXPECT_EQ(GlTexture::Updated(*scene)->size().y, Side * scale);
    }
}

TEST_F(Drawing, AMeshMayChangeInEveryFrameAndThenRest)
{
    const Ref<Mesh> mesh = New<Mesh>(*Mesh::Primitive(Primitive::Quad));
    const std::vector<Vector3> corners(mesh->vertices().begin(), mesh->vertices().end());
    for (int frame = 0; frame < 10; ++frame) {
        // Frames 0 to 3 alternate between left and right, and frame 4 moves right for the last
        // time. From frame 5 on the mesh is left alone and must stay there, whatever storage the
        // changes went through.
        const bool isRight = frame >= 4 || frame % 2;
        if (frame < 5) {
            // Starts from the original corners each time, so the shifts don't add up.
            std::vector<Vector3> moved = corners;
            for (Vector3& corner : moved) corner.x += isRight ? 0.5f : -0.5f;
            mesh->SetVertices(moved);
        }
        Begin(Color::Black);
        commands->DrawMesh(mesh.Get(), Matrix4::Identity, Flat(Color::Green).Get());
        Graphics::Execute(*commands);
        EXPECT_EQ(At(6, 4), isRight ? Green : Black) << frame;
        EXPECT_EQ(At(1, 4), isRight ? Black : Green) << frame;
        device.EndFrame();
    }
}

TEST_F(Drawing, AFrameMayPassAsMuchAsItLikes)
{
    const Ref<Mesh> large = New<Mesh>();
    const Ref<Material> red = Flat(Color::Red), green = Flat(Color::Green);
    for (int frame = 0; frame < 3; ++frame) {
        Begin(Color::Black);
        DrawSquare(red, {-0.5f, 0, 0}, 1);
        Graphics::Execute(*commands);
        for (int i = 0; i < 150; ++i) {
            // At three floats a vertex this is 144,000 bytes, and 150 rounds pass about 21.6
            // million in one frame. All vertices share one point, so the triangle has no area and
            // draws nothing, while the changing depth makes the data differ each time.
            large->SetVertices(std::vector<Vector3>(12000, {0, 0, static_cast<float>(i)}));
            large->SetTriangles(std::vector<int>{0, 1, 2});
            commands->Clear();
            commands->SetRenderTarget(target);
            commands->DrawMesh(large.Get(), Matrix4::Identity, green.Get());
            Graphics::Execute(*commands);
        }
        commands->Clear();
        commands->SetRenderTarget(target);
        // Clearing the commands dropped the view that Begin had set. The left square was drawn
        // before the flood of data and the right one after it; both must be there at the end.
        commands->SetViewProjection(Matrix4::Identity, Matrix4::Orthographic(-1, 1, -1, 1, -1, 1));
        DrawSquare(red, {0.5f, 0, 0}, 1);
        Graphics::Execute(*commands);
        EXPECT_EQ(At(1, 4), Red);
        EXPECT_EQ(At(6, 4), Red);
        device.EndFrame();
    }
}

TEST_F(Drawing, AProgramThatTheDeviceRefusesIsReplaced)
{
    GlPrograms programs;
    // The body names something undeclared, so the vertex program can't compile.
    const GlFamily wrong{.name = "wrong", .text = "#ifdef VERTEX\nvoid main() { nothing }\n#endif"};
    const ShaderValues values;
    const GlProgram& plain = programs.Choose(wrong, GlForm::Mesh, values);
    EXPECT_NE(plain.name, 0);
    // The same address shows that the replacement is kept. With a single complaint after two
    // calls, the broken text isn't tried and reported each time.
    EXPECT_EQ(&programs.Choose(wrong, GlForm::Mesh, values), &plain);
    EXPECT_EQ(log.Take("programs/wrong.glsl"), 1);
}

/// Drivers forgive much that others refuse, so the language's own compiler reads the programs.

TEST_F(Drawing, EdgesAreSmoothWhereAPixelHasSeveralSamples)
{
    target = New<RenderTexture>(RenderTextureDesc{.width = Side, .height = Side, .depthBits = 24, .samples = 4});
    Begin(Color::Black);
    const Matrix4 turned = Matrix4::Rotate(Quaternion::Euler({0, 0, 30}));
    commands->DrawMesh(Mesh::Primitive(Primitive::Quad).Get(), turned, Flat(Color::White).Get());
    Graphics::Execute(*commands);
    int between = 0;
    // Counts the pixels that are neither 0 nor 255, since both leave no remainder. With one sample
    // a pixel would be fully white or black; with four, an edge that covers two of them gives a
    // grey near 128.
    for (int i = 0; i < Side * Side; ++i) between += At(i % Side, i / Side).r % 255 != 0;
    EXPECT_GT(between, 4);
    EXPECT_EQ(At(4, 4), White);
    EXPECT_EQ(At(0, 0), Black);
}
