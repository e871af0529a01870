#pragma once

#include "character/render/effects/model_effect.h"

namespace Draxen::Game
{

/// Makes a model's parts see-through, by way of transparent copies of their materials. Their alpha is 1 - `progress`.
class TransparentEffect final : public ModelEffect
{
public:
    bool colorTint = false;  // `color` replaces the materials' own
    Color color = Color::White;

    static Ref<Material> GetTransparentMaterial(const Material* material);  // from the pool; null for null
    static void ReleaseMaterials(Materials& materials);                     // empties the list

    void Destroy() override;
    void ApplyToMaterial(const Materials& materials) const override;
};

}
