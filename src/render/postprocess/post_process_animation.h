#pragma once

#include "host/scene/component.h"
#include "render/postprocess/post_process_animation_adapter.h"

namespace Draxen::PostProcessing
{

class PostProcessVolume;
class Stencil;

/// Lets clips animate effects: copies its fields into a volume in every frame. An effect that isn't active here is left to
/// the volumes below.
class PostProcessAnimation : public Component
{
public:
    bool depthOfFieldActive = false;
    PostProcessAnimationAdapter::DepthOfFieldModel depthOfFieldSettings;
    bool outlineActive = false;
    PostProcessAnimationAdapter::OutlineModel outlineSettings;
    bool waveActive = false;
    PostProcessAnimationAdapter::WaveModel waveSettings;
    bool radialBlurActive = false;
    PostProcessAnimationAdapter::RadialBlurModel radialBlurSettings;
    bool chromaticAbberationActive = false;
    PostProcessAnimationAdapter::ChromaticAberrationModel chromaticAberrationSettings;
    bool userLutActive = false;
    PostProcessAnimationAdapter::LutModel lutSettings;
    bool stencilActive = false;
    PostProcessAnimationAdapter::StencilModel stencilSettings;
    bool bloomActive = false;
    PostProcessAnimationAdapter::BloomModel bloomSettings;
    bool sunShaftsActive = false;
    PostProcessAnimationAdapter::SunShaftsModel sunShaftsSettings;

    static void Describe(TypeBuilder<PostProcessAnimation>& t);

protected:
    void Update() override;      // shows the volume: an effect that appears after it waits for its clips
    void LateUpdate() override;  // after the clips
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<PostProcessVolume> ppv;
    Ref<Stencil> stencil;  // in no volume: it acts on the layer itself
    double nextUpdateTime = -1;
};

}
