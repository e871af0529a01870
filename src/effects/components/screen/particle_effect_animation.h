#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "render/postprocess/post_process_animation_adapter.h"

namespace Draxen::PostProcessing
{
class PostProcessVolume;
}

namespace Draxen::ParticleEffect
{

namespace Models = PostProcessing::PostProcessAnimationAdapter;

/// Lets an effect's clips animate the post-processing: copies its fields into a volume in every frame.
class ParticleEffectAnimation : public Component
{
public:
    // These switches count in place of the records' own.
    bool depthOfFieldEnabled = false;
    Models::DepthOfFieldModel depthOfFieldSettings;
    bool outlineEnabled = false;
    Models::OutlineModel outlineSettings;
    bool waveEnabled = false;
    Models::WaveModel waveSettings;
    bool radialBlurEnabled = false;
    Models::RadialBlurModel radialBlurSettings;
    bool chromaticAbberationEnabled = false;
    Models::ChromaticAberrationModel chromaticAberrationSettings;
    bool userLutEnabled = false;
    Models::LutModel lutSettings;
    bool stencilEnabled = false;  // both kept in assets, not applied
    Models::StencilModel stencilSettings;

    Models::BloomModel bloomSettings;
    Models::SunShaftsModel sunShaftsSettings;
    Models::DissolveConvertModel dissolveConvertSettings;
    Models::ColorFilterModel colorFilterSettings;
    float darkWorld = 0;  // 1 is full darkness

    static void Describe(TypeBuilder<ParticleEffectAnimation>& t);

protected:
    void Update() override;      // shows the volume: an effect that appears after it waits for its clips
    void LateUpdate() override;  // after the clips
    void OnDisable() override;
    void OnDestroy() override;

private:
    void ApplyDissolveConvert();

    Ref<PostProcessing::PostProcessVolume> ppv;
    bool dissolveConvertDepthOn = false;  // as the quality last said
    bool darkens = false;                 // others may darken the world while it doesn't
    double nextUpdateTime = -1;
};

}
