#pragma once

#include "character/render/drawers/late_depth_pass.h"
#include "character/render/materials.h"

namespace Draxen::Game
{

/// Gives the transparent materials of one renderer of a character a place in the depth texture.
class TransparentDepthDrawer
{
public:
    explicit TransparentDepthDrawer(Renderer* renderer);

    static bool MaterialNeedDepth(const Material* material);
    static Ref<Material> depthMaterial();  // for shaders without a depth pass
    static void ClearAllMaterials();

    void RefreshMaterials(const Materials& materials);

    bool highLod = true;  // otherwise nothing is drawn

private:
    bool RefreshCommandBuffer(const Materials& materials);

    LateDepthPass pass{"TransparentDepthCommandBuffer "};
    Ref<Renderer> renderer;
};

}
