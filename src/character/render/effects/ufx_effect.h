#pragma once

#include "character/render/effects/model_effect.h"

namespace Draxen::Game
{

/// Overlays a model's parts with the universal fx layer of their shaders, as a material asset sets it up.
class UfxEffect final : public ModelEffect
{
public:
    bool fadeAlpha = false, fadeCutoff = false;  // what the fade scales
    float fadeInTime = 0, fadeOutTime = 0;
    Ref<Material> source;

    void LoadUfxInfo(Material& material);

    bool UpdateTick(float deltaTime) override;
    void Destroy() override;
    void ApplyToMaterial(const Materials& materials) const override;

private:
    PropertyValues layer;  // as it is written now
    float fullAlpha = 0;
    Vector4 fullColor, fullParams1;
};

}
