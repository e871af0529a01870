#pragma once

#include "character/render/effects/model_effect.h"

namespace Draxen::Game
{

/// Draws a whole model as a phantom. It does not fade.
class GhostEffect final : public ModelEffect
{
public:
    /// A material is tinted by the kind of its own shader. Ghost copies all have the ghost shader, so they take `body`.
    struct Colors {
        Color eye = Color::White, eyelash = Color::White, skin = Color::White, body = Color::White, hair = Color::White;
    };
    Colors color;

    static Ref<Material> GetGhostMaterial();                  // blank, from the pool
    static Ref<Material> GetGhostMaterial(Material* source);  // lashes and the eyes' wetness stay as they are
    static void RecycleGhostMaterial(Ref<Material>& material);
    static void RecycleGhostMaterials(Materials& materials);  // empties the list

    void ApplyToMaterial(const Materials& materials) const override;

private:
    const Color& ColorOf(ShaderKind kind) const;
};

}
