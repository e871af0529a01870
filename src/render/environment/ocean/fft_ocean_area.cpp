/*
 * Swaps the baked water under an area for an FFTOcean, and back. OnUpdate moves lodStatus_ on by
 * at most one step per tick through TakeOver, or undoes the swap with HandBack when the conditions
 * no longer hold. The baked renderers stay visible until the new ocean reports that it is loaded,
 * so the sea has no hole meanwhile.
 */
#include "render/environment/ocean/fft_ocean_area.h"

#include "app/const/res_const.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/ocean/fft_ocean.h"
#include "render/pipeline/scene_render_target.h"
#include "render/quality/scene_settings.h"

namespace Draxen
{

FFTOceanArea::FFTOceanArea() : depthResolve(RenderPipeline::SceneRenderTarget::ByOceanArea) {}

FFTOceanArea::AreaList* FFTOceanArea::areaList()
{
    static AreaList stack;
    return &stack;
}

void FFTOceanArea::OnEnable()
{
    AreaComponent::OnEnable();
    // Undoes what an earlier enabling left, using the old list of waters, before the list is
    // gathered again. The area's own renderer is then taken out, so it is not switched with the
    // water.
    HandBack();
    gameObject().Collect(waters, true);
    std::erase(waters, gameObject().GetComponent<Renderer>());
    ShowBakedWater(true);
}

void FFTOceanArea::OnDisable()
{
    AreaComponent::OnDisable();
    depthResolve.Withdraw();
}

void FFTOceanArea::OnDestroy()
{
    HandBack();
    AreaComponent::OnDestroy();
}

void FFTOceanArea::OnUpdate()
{
    AreaComponent::OnUpdate();
    if (const auto* quality = SceneQuality()) fftQualityOn = quality->fftOceanOn && noLod;
    // The first tick with the quality on fills in a missing path; TakeOver begins on a later tick.
    if (fftQualityOn && !std::exchange(inited, true)) {
        if (fftOceanPath.empty()) fftOceanPath = ResSceneConst::SCENE_FFTOCEAN_PATH;
    } else if (fftQualityOn && (inRange || noLod)) {
        TakeOver();
    } else if (lodStatus_ != FftLodStatus::close) {
        HandBack();
    }
}

void FFTOceanArea::TakeOver()
{
    switch (lodStatus_) {
        case FftLodStatus::close:
            // A failed creation leaves the status at close, so the next call tries again.
            if (fftOceanPath.empty() || !fftOcean.Create(fftOceanPath, &transform())) break;
            theFFT = fftOcean.object()->InChildren<FFTOcean>();
            if (theFFT) theFFT->setNoLod(noLod);
            lodStatus_ = FftLodStatus::waitloadFFt;
            break;
        case FftLodStatus::waitloadFFt:
            if (theFFT && theFFT->getLoadedStatus()) lodStatus_ = FftLodStatus::setLowClose;
            break;
        case FftLodStatus::setLowClose:
            ShowBakedWater(false);
            if (theFFT) theFFT->SetShown(true);
            depthResolve.Raise(WeatherCamera());
            lodStatus_ = FftLodStatus::on;
            break;
        case FftLodStatus::on:
            if (theFFT && theFFT->getLoadedStatus()) theFFT->SetShown(true);  // it hides whenever its loop starts
            break;
    }
}

void FFTOceanArea::HandBack()
{
    ShowBakedWater(true);
    // The ocean has to be hidden before fftOcean.Destroy, since theFFT lives in that instance.
    // This also runs from the first OnEnable, when nothing has been created yet.
    if (theFFT) theFFT->SetShown(false);
    theFFT = nullptr;
    fftOcean.Destroy();
    depthResolve.Withdraw();
    lodStatus_ = FftLodStatus::close;
}

void FFTOceanArea::ShowBakedWater(bool shown)
{
    for (const Ref<Renderer>& water : waters) {
        if (water) water->SetEnabled(shown);
    }
}

void FFTOceanArea::Describe(TypeBuilder<FFTOceanArea>& t)
{
    t.Name("FFTOceanArea").Base<AreaComponent>();
    t.Saved("noLod", &FFTOceanArea::noLod);
    t.Saved("fftOceanPath", &FFTOceanArea::fftOceanPath);
}

static const Registered<FFTOceanArea> registered;

}
