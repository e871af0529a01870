/*
 * Checks skin scattering in two ways: the blur kernel as plain numbers, the rest through the draws
 * recorded while a view plays. Apart from the stage test, the view tests give the camera a grab
 * buffer, switch scattering on through the view and pick a mode, then look draws up by command
 * buffer name. The mode and the on flag are static in SeparableSSS and results are read from
 * ShaderGlobals, so state is not tied to one view or camera.
 */
#include "app/const/layer_define.h"
#include "character/face/separable_sss.h"
#include "character/physique/character_component_manager.h"
#include "host/render/materials/shader_globals.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/post_process_layer.h"
#include "shader_view_fixture.h"

using Face::SeparableSSS;

TEST(SeparableSSS, TheKernelKeepsTheLightAndPutsTheCentreFirst)
{
    std::vector<Vector4> kernel, full;
    SeparableSSS::CalculateKernel(kernel, 21, {1, 0.5f, 0.1f}, {4, 0.3f, 0.3f});
    SeparableSSS::CalculateKernel(full, 21, Vector3::One, {4, 0.3f, 0.3f});
    ASSERT_EQ(kernel.size(), 21u);
    EXPECT_NEAR(kernel[0].w, 0, 1e-6f);
    // With the centre moved to the front, the outermost sample follows at index 1. The offsets fit
    // a quadratic spacing over -3 to 3: 21 samples lie 0.3 apart, and one step from the centre
    // gives 3 * (0.3 / 3)^2 = 0.03, found at index 11.
    EXPECT_NEAR(kernel[1].w, -3, 1e-5f);
    EXPECT_NEAR(kernel[11].w, 0.03f, 1e-5f);
    // Strength blends each channel between the untouched centre and the full kernel, so green at
    // 0.5 keeps half of 1 and takes half of the full weight.
    EXPECT_FLOAT_EQ(kernel[0].y, 0.5f + 0.5f * full[0].y);
    Vector3 sum;
    // Each colour channel must add up to one, or the blur would brighten, darken or tint the skin.
    for (const Vector4& sample : kernel) sum = sum + sample.XYZ();
    EXPECT_LT(Vector3::Distance(sum, Vector3::One), 1e-5f);
}

TEST_ALONE(ShaderViewTest, ScatteringAndItsMaskComeAndGoTogether)
{
    ShaderGlobals::EnableKeyword("_SHOW_MODE");
    Renderer* face = Wear(ModelPart::Head, {Shared("Eyelash"), Shared("CharacterSkin")});
    face->gameObject().layer = LayerDefine::LAYER_MAIN_PLAYER;
    view->SetRendererLod(face, LODLevel::LODLevel1);  // a photographer may begin from afar
    Wear(ModelPart::Body, {Shared("CharacterSkin")})->gameObject().layer = LayerDefine::LAYER_NPC;
    view->SetSSSComponentEnabled(true);
    EXPECT_FALSE(SeparableSSS::SSSon) << "the camera cannot grab";
    camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    Play(FRAME);

    for (const auto mode : {Quality::SSSQualityLevel::Half, Quality::SSSQualityLevel::Full}) {
        // Taken before scattering is switched on, so that the comparison at the end of the round
        // shows every borrowed texture was given back.
        const int lent = RenderTexture::lentCount();
        const bool isFull = mode == Quality::SSSQualityLevel::Full;
        view->SetSSSComponentEnabled(true);
        AppFacade::characterComponentManager->RegistSSSModel(1);
        SeparableSSS::SetMode(mode);
        const auto passes = Drawn(isFull ? "Separable Subsurface Scatter Full" : "Separable Subsurface Scatter Half");
        // Full mode draws twice and ends with pass 1, while half mode makes do with a single draw
        // of pass 2.
        ASSERT_EQ(passes.size(), isFull ? 2u : 1u);
        EXPECT_EQ(passes.back().pass, isFull ? 1 : 2);
        EXPECT_EQ(passes.back().values.Float("_SSSScale"), 3.8f);
        auto skin = Drawn("SSSMaskCommandBuffer ");
        std::erase_if(skin, [](const DrawRecord& draw) { return draw.rendererName != "skin"; });  // the sample's player
        ASSERT_EQ(skin.size(), 1u);
        EXPECT_EQ(skin[0].passName, "SSSMaskPass");
        EXPECT_EQ(ShaderGlobals::GetTexture("_SSS_Mask")->width(), camera->pixelWidth());

        AppFacade::characterComponentManager->UnregistSSSModel(1);
        Play(FRAME);
        // Counts can't cancel each other out, so a sum of zero means that both the mask and the
        // scatter buffers have left.
        EXPECT_EQ(Attached("SSSMask") + Attached("Separable"), 0u);
        EXPECT_EQ(RenderTexture::lentCount(), lent);
    }
}

TEST_ALONE(ShaderViewTest, ScatteringDrawsWhereItIsToldToAndFollowsItsLight)
{
    ShaderGlobals::EnableKeyword("_SHOW_MODE");
    const auto lamp = GameObject::Create("Lamp");
    // A quarter turn about x points the lamp straight down; the shader receives the opposite
    // direction, towards the light, hence the expected Up.
    lamp->transform().SetRotation(Quaternion::Euler(90, 0, 0));
    lamp->AddComponent<Face::CharacterSSSLight>();
    camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    view->SetSSSComponentEnabled(true);
    const auto picture = New<RenderTexture>(8, 8, 0, RenderTextureFormat::ARGB32, true);
    const auto depth = New<RenderTexture>(8, 8, 24, RenderTextureFormat::Depth, true);
    picture->name = "picture";
    // The component is fetched from the camera, so scattering must have been switched on before
    // this line.
    camera->gameObject().GetComponent<SeparableSSS>()->SetCustomRenderTargets(picture.Get(), depth.Get());
    SeparableSSS::SetMode(Quality::SSSQualityLevel::Half);
    EXPECT_EQ(Drawn("Separable Subsurface Scatter Half").at(0).target, "picture");
    Play(0.1);
    EXPECT_EQ(ShaderGlobals::GetVector("_SSSLightDir").XYZ(), Vector3::Up);

    DestroyNow(&camera->gameObject());
    camera = GameObject::Create("Next")->AddComponent<Camera>();
    camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    Manager::CameraManager::SetWorldCamera(camera.Get());
    view->SetSSSComponentEnabled(true);
    EXPECT_TRUE(camera->gameObject().GetComponent<SeparableSSS>()) << "the former camera took its own along";
    Play(FRAME);
    EXPECT_EQ(Attached("SSSMask"), 1u);
}

/// On the display stage, where each frame draws it again.
TEST_ALONE(ShaderViewTest, TheMaskOfTheStageDrawsEachSkinOnce)
{
    ShaderGlobals::EnableKeyword("_SHOW_MODE");
    NewSkin({Shared("CharacterSkin")}, "guest")->gameObject().layer = LayerDefine::LAYER_MAIN_PLAYER;
    // Two views beside the fixture's own, held until the test ends; three views together must
    // still yield one mask draw for the guest.
    const std::array<Held<ShaderView>, 2> others{NewView(), NewView()};
    ShaderView::isInPlayer = true;
    Play(FRAME);
    auto skins = Drawn("SSSMaskCommandBuffer ");
    std::erase_if(skins, [](const DrawRecord& draw) { return draw.rendererName != "guest"; });
    EXPECT_EQ(skins.size(), 1u);
}

TEST_ALONE(ShaderViewTest, TheMaskHasTheSizeAndSamplesOfTheScene)
{
    const auto layer = camera->gameObject().AddComponent<PostProcessing::PostProcessLayer>();
    layer->antialiasingMode = PostProcessing::Antialiasing::MSAA_4X;
    const auto scene = camera->gameObject().AddComponent<RenderPipeline::SceneRenderTarget>();
    camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    view->SetSSSComponentEnabled(true);
    SeparableSSS::SetMode(Quality::SSSQualityLevel::Half);
    Play(FRAME);  // without targets yet
    // The second width proves that the mask is made anew when the scene's size changes, not kept
    // from the first round.
    for (const int width : {320, 640}) {
        scene->ApplySceneRT(width, 180, true, {0, 0, 1, 1});
        Play(0.1);
        const auto mask = ShaderGlobals::GetTexture("_SSS_Mask").As<RenderTexture>();
        EXPECT_EQ(mask->name, "SSS mask renderTexture " + std::to_string(width) + " X 180");
        EXPECT_EQ(std::pair(mask->format(), mask->samples()), std::pair(RenderTextureFormat::RG16, 4));
        EXPECT_EQ(Drawn("Separable Subsurface Scatter Half").at(0).target, scene->GetColorTarget()->name);
    }
}
