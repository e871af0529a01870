/*
 * Renders small frames through a camera pipeline and checks the outcome from the recorded draw
 * lines, the command buffers attached at camera events, and the global shader textures and
 * keywords. The pipeline tests share a fixture that owns the camera's target and grab components;
 * their steps build on each other, since quality settings, keywords and components carry over from
 * one expectation to the next. The top view test advances its manager directly instead of
 * rendering frames, and the last two tests work without the fixture, judging cut regions and log
 * output.
 */
#include "effects/components/effect_level_setting.h"
#include "host/render/materials/shader_globals.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/environment/passes/uv_noise_manager.h"
#include "render/pipeline/batch_combiner.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/pipeline/mow_manager.h"
#include "render/pipeline/scene_render_target.h"
#include "render/pipeline/top_view_mask_manager.h"
#include "render/utility/add_post_part.h"
#include "support/render_test.h"
#include "ui/effects/scene_ui_object.h"
#include "weather/weather_context.h"

using namespace Draxen;
using GraphicUtility::AddPostPart;

// Member initialisers run before the constructor body, so both components already sit on the
// camera when the body sizes the target. The 64x32 given there is the base for the smaller sizes
// expected below, such as 32x16.
class PipelineTest : public RenderTest
{
protected:
    PipelineTest() { targets->ApplySceneRT(64, 32, true, {0, 0, 64, 32}); }

    Ref<RenderPipeline::SceneRenderTarget> targets = camera->gameObject().AddComponent<RenderPipeline::SceneRenderTarget>();
    Ref<CommandBuf::GrabCommandBuffer> grab = camera->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
};

TEST_ALONE(PipelineTest, ShadersGetACopyOfTheDepthOnlyWhereNeeded)
{
    // Renders first and looks afterwards, so every call reflects the settings made just before it.
    // An empty string stands for no depth texture being published at all.
    const auto depthAfterAFrame = [&] {
        Frame();
        const Ref<Texture> depth = ShaderGlobals::GetTexture("_CameraDepthTexture");
        return depth ? depth->name : "";
    };
    EXPECT_EQ(depthAfterAFrame(), "DepthTarget 64x32");
    targets->SetFallbackDepthResolveForced(2);
    EXPECT_EQ(depthAfterAFrame(), "FallbackDepthTarget 64x32");
    EXPECT_TRUE(ValuesOf("Custom/RenderDepth").Keyword("DYNAMIC_RESOLUTION"));
    // The argument is not the sample count: 2 leads to the MSAA_4X keyword.
    targets->ApplyMSAA(2);
    EXPECT_TRUE((Frame(), ValuesOf("CustomResolve").Keyword("MSAA_4X")));
    targets->SetFallbackDepthResolveForced(0);
    EXPECT_EQ(depthAfterAFrame(), "DepthTarget 64x32");

    targets->DepthSamplingCheck();  // the best water
    EXPECT_EQ(depthAfterAFrame(), "FallbackDepthTarget 64x32");
    // Both settings are lowered before the next check, which then finds no need for depth: no
    // texture is published and the disabling keyword goes on.
    quality->current->sceneMat.waterMatLevel = Quality::WaterMatLevel::LV_4_BLEND;
    quality->current->resolutionShadow.lowShadowQuality = Quality::LowShadowQuality::PLANE;
    targets->DepthSamplingCheck();
    EXPECT_EQ(depthAfterAFrame(), "");
    EXPECT_TRUE(ShaderGlobals::IsKeywordEnabled("_DEPTH_RESOLVE_DISABLED"));

    DeviceCaps::current().deviceName = "Mali-G78";
    targets->ApplySceneRT();
    EXPECT_NE(targets->GetDepthTargetForShaders(), targets->GetDepthTarget());
    EXPECT_EQ(RenderTexture::lentCount(), 2);

    // The sampling flag and the keyword are global and outlive the camera that changed them. A new
    // target on a new camera has to bring both back, or depth would stay off after a restart.
    DestroyNow(&camera->gameObject());
    const Ref<Camera> next = GameObject::Create("The camera after a restart")->AddComponent<Camera>();
    next->gameObject().AddComponent<RenderPipeline::SceneRenderTarget>()->ApplySceneRT(64, 32, true, {0, 0, 64, 32});
    EXPECT_TRUE(HizDepthDrawer::enableDepthSampling && !ShaderGlobals::IsKeywordEnabled("_DEPTH_RESOLVE_DISABLED"));
}

TEST_ALONE(PipelineTest, OffscreenWorkFollowsTheDepthCopy)
{
    const Held<RendererWithOrder> smoke = Make<RendererWithOrder>();
    // Negative z is behind the camera, so the list set next is what brings this renderer to the
    // offscreen work.
    smoke->renderer = Cube({0, 0, -9});
    OffscreenRenderManager::GetInstance().activeOffscreenRendererList = {smoke};
    grab->SetActive(0);
    grab->SetOffscreenParticleEnable(true);
    Frame();
    EXPECT_EQ(ShaderGlobals::GetTexture("_GrabWater")->width(), 1);
    targets->SetFallbackDepthResolveForced(1);
    // The order of the buffers matters as well as their presence: the depth copy comes first
    // because the offscreen passes after it work with that depth.
    Frame();
    EXPECT_EQ(BuffersAt(CameraEvent::AfterSkybox),
              (Lines{"Depth Resolve Fallback Commandbuffer", "Pre Off-screen Command Buffer",
                     "Grab and Off-screen Command Buffer", "Off-screen Back Command Buffer"}));
    EXPECT_EQ(grab->commandBufferState(), CommandBuf::CommandBufferState::GRAB_AND_OFFSCREEN);
    EXPECT_EQ(LinesWith("> _OffscreenTex").size(), 3u) << "of its passes only the one that shows it";
    EXPECT_EQ(LinesWith("OffscreenRTBlit"),
              (Lines{"OffscreenRTBlit 1:  > _OffscreenTex 32x16", "OffscreenRTBlit 0:  > RenderTarget 64x32 64x32"}));

    targets->SetEnableDepthSampling(false);
    Frame();
    EXPECT_EQ(ValuesOf("OffscreenRTBlit").Texture("_CameraDepthTexture"), targets->GetDepthTargetForShaders())
        << "else what is drawn there stands before everything";

    grab->SetOffscreenParticleEnable(false);
    // The comma operator renders the frame before the lines are searched; the search would
    // otherwise see the previous frame.
    EXPECT_TRUE(LinesWith((Frame(), "Offscreen")).empty());
    grab->SetRayMarchingCloudEnable(true);
    // Clouds alone use a quarter of each side, 64x32 to 16x8, where particles used half, 32x16.
    EXPECT_EQ(LinesWith((Frame(), "OffscreenRTBlit 1")), Lines{"OffscreenRTBlit 1:  > _OffscreenTex 16x8"});
}

TEST_ALONE(PipelineTest, PostPartsAreDrawnIntoTheirMask)
{
    const Ref<Renderer> heat = Cube({0, 0, 9});
    heat->sharedMaterial()->SetShader(Shader::Find("Effect/DepthEdgeFresnelLow").Get());
    const auto part = heat->gameObject().AddComponent<AddPostPart>();
    EXPECT_TRUE(Frame().empty()) << "neither in the scene nor, at this quality, in the mask";

    auto& settings = quality->current->postProcess;
    settings.uvnoiseLevel = Quality::UVNoiseQualityLevel::OneDeepClip;
    grab->EnableGrab();
    EXPECT_EQ(Frame(), Lines{"DepthEdgeFresnelLow 0:  > _UVNoiseTex 32x16"});
    EXPECT_TRUE(ValuesOf("FresnelLow").Keyword("_DEEPCLIPON") && ValuesOf("FresnelLow").Keyword("UV_NOISE"));

    using enum EffectLevel::Level;
    const auto levels = heat->gameObject().AddComponent<EffectLevel::EffectLevelSetting>();
    levels->units = {{.target = &heat->gameObject(), .targetType = EffectLevel::EffectUnit::EffectUnitType::Particle}};
    levels->Show(Low);
    EXPECT_TRUE(Frame().empty()) << "its effect's level hides it from the mask too";
    levels->Show(High);
    EXPECT_EQ(Frame(), Lines{"DepthEdgeFresnelLow 0:  > _UVNoiseTex 32x16"}) << "and shows it only there";
    const auto beforePanel = GameObject::Create("before a panel")->AddComponent<SceneUI::SceneUIObject>();
    beforePanel->SetCamera(camera.Get());
    const Ref<Renderer> smoke = Cube({0, 0, 9});
    // Left out of the ordinary scene, the smoke can reach the render target only through the
    // panel. The heat is handed to the same panel but must stay in its mask.
    smoke->LeaveOut(Renderer::DrawnApart, true);
    beforePanel->SetUIObjects({&heat->gameObject(), &smoke->gameObject()});
    beforePanel->StartRendereringInUI();
    EXPECT_EQ((Frame(), LinesWith("> RenderTarget")),
              (Lines{"SceneUIClearDepth 0:  > RenderTarget 64x32 64x32", "Standard 0:  > RenderTarget 64x32 64x32"}))
        << "a panel draws only the smoke again";
    DestroyNow(&beforePanel->gameObject());
    DestroyNow(&smoke->gameObject());
    heat->transform().SetPosition({0, 0, -9});
    // The level is switched off and on while the renderer is out of view, so its place in the mask
    // must survive without being drawn in between.
    levels->Show(Low);
    Frame();
    levels->Show(High);
    Frame();
    heat->transform().SetPosition({0, 0, 9});
    EXPECT_EQ(Frame(), Lines{"DepthEdgeFresnelLow 0:  > _UVNoiseTex 32x16"}) << "it came back behind the camera";
    for (const bool on : {false, true}) {
        heat->SetEnabled(on);  // as effects do that begin with a delay
        EXPECT_EQ(Frame().size(), on ? 1u : 0u);
    }
    // Clears only the bit of layer 0, which is enough to hide the cube; the mask has to respect
    // the camera's layers like the scene does.
    camera->cullingMask = ~1;
    EXPECT_TRUE(Frame().empty()) << "it belongs to somebody who is hidden, or shown to another camera";
    camera->cullingMask = ~0;

    settings.clearcolorLevel = Quality::ClearColorQualityLevel::DeepClip;
    part->postType = AddPostPart::POST_TYPE::CLEAR_COLOR;
    // The new type takes effect through this call, which moves the part to the other mask. That
    // one is three quarters of each side: 64x32 gives 48x24.
    part->refreshPostType();
    EXPECT_EQ(Frame(), Lines{"DepthEdgeFresnel 0:  > _ClearAndFresnelTex 48x24"});
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("UV_NOISE"));
    part->ResetNoiseMaterialShader();
    EXPECT_EQ(heat->sharedMaterial()->shader()->name, AddPostPart::UV_NOISE_SHADER);
    part->ResetClearColorMaterialShader();
    EXPECT_EQ(heat->sharedMaterial()->shader()->name, AddPostPart::CLEAR_COLOR_SHADER);
    DestroyNow(&heat->gameObject());
    Frame();
    EXPECT_EQ(BuffersAt(CameraEvent::BeforeForwardAlpha), Lines{"Set SRT Command Buffer"});

    // One part and two cameras with grab components must give two mask draws, one per camera.
    GameObject::Create("stage")->AddComponent<Camera>()->gameObject().AddComponent<CommandBuf::GrabCommandBuffer>();
    Frame();
    Cube({0, 0, 9})->gameObject().AddComponent<AddPostPart>();
    Frame();
    EXPECT_EQ(LinesWith("> _UVNoiseTex").size(), 2u) << "for each camera";
}

TEST_ALONE(PipelineTest, TheTopViewIsDrawnInBatchesWhileItRains)
{
    WriteTexture("Shader/Textures/Noise/perlin_01.png");
    ScopedManager<Manager::TopViewMaskManager> mask{AppFacade::topViewMaskManager};
    const auto drawnRoofs = [&] {
        // Starts a fresh record, so the count covers a single update.
        device.Begin();
        mask.Update(FRAME);
        return LinesWith("StaticShadowDepth").size();
    };
    std::vector<Ref<Renderer>> roofs;
    for (int i = 0; i < 7; ++i) roofs.push_back(Cube({}));
    // Refused, because neither quality nor rendering has been set up yet.
    EXPECT_FALSE(mask->AddRenderer(roofs[0].Get()));
    mask->SetQuality(2, true, true);
    mask->EnableTopViewRendering();
    for (int i = 0; i < 6; ++i) EXPECT_TRUE(mask->AddRenderer(&roofs[i]->gameObject()));
    roofs[0]->SetEnabled(false);
    DestroyNow(roofs[1].Get());
    EXPECT_EQ(drawnRoofs(), 0u);

    Weather::WeatherContext::rainAmount = 1;
    // Six roofs were added and one destroyed, leaving five, drawn two per update: 2, 2, 1. The
    // disabled roof is among them and must still be disabled afterwards.
    for (const size_t count : {2, 2, 1}) EXPECT_EQ(drawnRoofs(), count);
    EXPECT_EQ(ShaderGlobals::GetTexture("_TopViewTex")->name, "Top View Blur RT 512x512");
    EXPECT_FALSE(roofs[0]->enabled());
    mask->AddRenderer(roofs[6].Get());
    // Adding a roof restarts the whole drawing: six roofs take three updates, and the fourth draws
    // nothing. Removing one restarts it likewise.
    for (const size_t count : {2, 2, 2, 0}) EXPECT_EQ(drawnRoofs(), count);
    EXPECT_TRUE(mask->RemoveRenderer(roofs[6].Get()));
    for (const size_t count : {2, 2, 1, 0}) EXPECT_EQ(drawnRoofs(), count);
    roofs[5]->gameObject().SetActive(false);
    EXPECT_TRUE(mask->RemoveRenderer(&roofs[5]->gameObject()));
    for (const size_t count : {2, 2, 0}) EXPECT_EQ(drawnRoofs(), count) << "it was put away first";

    mask->SetQuality(2, false, true);
    EXPECT_EQ(ShaderGlobals::GetTexture("_TopViewTex")->name, "Top View RT 512x512");

    mask->DisableTopViewRendering();
    EXPECT_FALSE(ShaderGlobals::IsKeywordEnabled("_TOP_VIEW_MASK"));
    EXPECT_FALSE(mask->RemoveRenderer(roofs[6].Get()));
}

TEST(MowTest, TheChangedRegionCoversOldAndNewCuts)
{
    CleanLog log;
    ScopedManager<Manager::MowManager> mow{AppFacade::mowManager};
    // Two ids with one position are rejected as a whole, so removing id 1 afterwards leaves no
    // changed region.
    mow->AddCutInfos({1, 2}, {{}}, {1, 1});
    EXPECT_EQ(log.Take("2 ids, but 1 positions"), 1);
    mow->RemoveCutInfo(1);
    EXPECT_FALSE(mow->changedRegion());

    mow->AddCutInfo(1, {}, 1);
    // Reusing id 1 moves the cut. The old box spans x from -1 to 1 and the new one from 8 to 12
    // with 2 to each side in y and z, so their union is (-1, -2, -2) to (12, 2, 2). The NAN cut
    // adds nothing to it.
    mow->AddCutInfo(1, {10, 0, 0}, 2);
    mow->AddCutInfo(2, {NAN, 0, 0}, 1);
    EXPECT_EQ(log.Take("Grass can't be cut"), 1);
    mow.Update(1);  // there is no grass to tell yet
    EXPECT_EQ(mow->changedRegion(), Bounds::MinMax({-1, -2, -2}, {12, 2, 2}));
    EXPECT_EQ(mow->cutsInfo().Count(), 1);
    mow->Destroy();
    EXPECT_EQ(mow->cutsInfo().Count(), 0) << "the next session has its own";
}

TEST(BatchCombinerTest, ReportsEachProblemOnce)
{
    using Messages = BatchCombiner::BatchCombinerLogMessage;
    CleanLog log;
    // The repeat is swallowed until the memory is cleared, so three calls in total give two log
    // entries.
    for (int i = 0; i < 2; ++i) Messages::LogMessage(Messages::LogType::TEXTURE_LAYER_NAME_INCONSISTENT, {"roof", "tiles"});
    Messages::ClearLogMessage();
    Messages::LogMessage(Messages::LogType::TEXTURE_LAYER_NAME_INCONSISTENT, {"roof", "tiles"});
    EXPECT_EQ(log.Take("BatchCombiner: roof有texture命名和layer不符合, texture: tiles"), 2);
    Messages::LogMessage(static_cast<Messages::LogType>(28));
    EXPECT_EQ(log.Take("wrong parameters list"), 1);

    BatchCombiner::BatchCombinerTimer::StartTimer();
    // The first call ends the timer and logs the duration; the second finds none running and logs
    // a complaint instead.
    for (int i = 0; i < 2; ++i) BatchCombiner::BatchCombinerTimer::EndTimer("merge");
    EXPECT_EQ(log.Count(LogType::Message, "BatchCombiner merge: "), 1);
    EXPECT_EQ(log.Take("Timer"), 1);
}
