/*
 * Gives a test a camera with a post-process layer, scene targets and a global volume, ready to
 * draw at 64 by 32. The member initializers at the end of the class add the components first, then
 * the constructor sets the device's abilities, writes the textures and sizes the targets. A test
 * turns on single effects through Use, or all of them through UseEveryEffect.
 */
#pragma once

#include "host/render/light.h"
#include "host/render/render_settings.h"
#include "render/pipeline/grab_command_buffer.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/effects/all_effects.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_quality.h"
#include "support/render_test.h"

using namespace Draxen;
using namespace Draxen::PostProcessing;

/// The camera draws through scene targets and a layer, under one empty volume.
class LayerTest : public RenderTest
{
protected:
    LayerTest()
    {
        // Full abilities are set for every test anew, so that what an earlier test has set there
        // doesn't carry over.
        DeviceCaps::current() = DeviceCaps::Full();
        RenderTexture::display().name = "display";
        for (const auto path : {PostProcessResources::SMAA_AREA_TEXTURE, PostProcessResources::SMAA_SEARCH_TEXTURE,
                                PostProcessResources::SCENE_UNDERWATER_TEXTURE})
            WriteTexture(path);
        SetSize(64, 32);
    }

    // Call this rather than Resize alone, or the scene targets keep their old size. The name is
    // given after ApplySceneRT, to whichever color target that leaves in place.
    void SetSize(int width, int height)
    {
        Resize(width, height);
        targets->ApplySceneRT(width, height, true, RectOf(ToVector({width, height})));
        targets->GetColorTarget()->name = "scene";
    }
    // Gets the settings of type T from the volume's profile and adds them if they are absent, so
    // it also serves to adjust what UseEveryEffect has added.
    template <class T>
    T& Use()
    {
        return *volume->profile()->GetOrAddSettings<T>();
    }

    static void WriteKernels()
    {
        using R = PostProcessResources;
        const std::pair<std::string_view, Lines> shaders[] = {
            {R::depthOfFieldKernelCS, {"KParametricBlurKernel"}},
            {R::depthOfFieldCoCCS, {"KMainPhysical", "KMainManual"}},
            {R::depthOfFieldCoCReprojectCS, {"KMain"}},
            {R::depthOfFieldDilateCS, {"KMain"}},
            {R::depthOfFieldMipCS, {"KMainCoC"}},
            {R::depthOfFieldMipSafeCS, {"KMain"}},
            {R::depthOfFieldPrefilterCS, {"KMainNearFarFullRes", "KMainNearFullRes", "KMainFarFullRes"}},
            {R::depthOfFieldTileMaxCS, {"KClear", "KMainNearFar", "KMainNear", "KMainFar"}},
            {R::depthOfFieldGatherCS, {"KMainFarTiles", "KMainNearTiles"}},
            {R::depthOfFieldCombineCS, {"KMainPreCombineFar", "KMainNearFarFullRes", "KMainNearFullRes", "KMainFarFullRes"}}};
        // The separator closes one object and opens the next: KMainPhysical and KMainManual become
        // [{"name": "KMainPhysical"}, {"name": "KMainManual"}]. An empty list would still give one
        // object, with an empty name.
        for (const auto& [path, kernels] : shaders)
            Write(std::string(path),
                  R"("type": "Host.ComputeShader", "kernels": [{"name": ")" + Join(kernels, R"("}, {"name": ")") + R"("}])");
    }

    static void PutSunInView()
    {
        RenderSettings::sun = GameObject::Create("sun")->AddComponent<Light>();
        RenderSettings::sun->transform().SetForward(Vector3::Back);
    }

    /// With all that they need to draw something.
    void UseEveryEffect()
    {
        WriteKernels();
        PutSunInView();
        PostProcessQuality::ScreenSpaceGI::ssgiLevel = ssgiQualityLevel::PC;
        // The settings of all effect types go in first. The overrides below then supply what
        // single effects need beyond that, such as textures, a blur radius or an object on the
        // screen.
        for (const Type* type : RuntimeUtilities::GetAllEffectTypes()) volume->profile()->AddSettings(*type);
        Use<Lut>().userLut.Override(Texture2D::white());
        Use<Blindness>().maskTex.Override(Texture2D::white());
        Use<CinematicDOF>().farBlurRadius.Override(4000);
        Use<CinematicDOF>().texture.Override(Texture2D::white());
        Use<HBAO>().temporalEnabled.Override(true);
        Use<Bloom>().autoExposureIntensity.Override(1);
        Use<ScreenCrush>().screenEffectObjRoot.Override(&Cube({0, 0, -9})->transform());
    }

    // These run in the order of declaration and before the constructor's body, whose SetSize
    // already needs the targets. The camera comes from the base class and so exists by then.
    Ref<PostProcessLayer> layer = camera->gameObject().AddComponent<PostProcessLayer>();
    Ref<RenderPipeline::SceneRenderTarget> targets = camera->gameObject().AddComponent<RenderPipeline::SceneRenderTarget>();
    Ref<PostProcessVolume> volume = PostProcessManager::instance().QuickVolume(PostProcessPriority::GLOBAL);
};
