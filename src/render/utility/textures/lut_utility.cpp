/*
 * Recolours a texture by drawing it through a look-up table shader into a new render texture of
 * the same size. The overload that takes a path loads the table, hands it to the other overload
 * and gives the table back afterwards.
 */
#include "render/utility/textures/lut_utility.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "render/utility/texture_baking.h"
#include "resources/resources_manager.h"

namespace Draxen::GraphicUtility
{

Ref<Texture> LutUtility::GetColorGradingTexture(Texture* src, std::string_view lutPath)
{
    Ref<Texture2D> table = AppFacade::resManager->LoadAsset<Texture2D>(lutPath, -1);
    const Ref<Texture> graded = GetColorGradingTexture(src, table.Get());
    // A table that failed to load is passed on as null, and then `src` itself comes back. A caller
    // must compare the result with `src` before destroying it.
    if (table) AppFacade::resManager->UnloadAsset(table, -1);
    return graded;
}

Ref<Texture> LutUtility::GetColorGradingTexture(Texture* src, Texture2D* lutTexture)
{
    if (!src || !lutTexture) return src;
    const Ref<RenderTexture> graded = New<RenderTexture>(src->width(), src->height(), 0, RenderTextureFormat::ARGB32, true);
    const Ref<Material> material = New<Material>(FindShader(LUT_SHADER_NAME).Get());
    material->SetTexture("_LutTexture", lutTexture);
    const ActiveTargetScope scope;
    Graphics::Blit(src, graded.Get(), material.Get());
    // The material serves this one blit, so it is destroyed here and not left to the caller.
    DestroyLater(material.Get());
    return graded;
}

void LutUtility::Describe(TypeBuilder<LutUtility>& t)
{
    t.Name("Draxen.GraphicUtility.LutUtility");
    t.Method("GetColorGradingTexture", Overload<Ref<Texture>(Texture*, std::string_view)>(&GetColorGradingTexture));
    t.Method("GetColorGradingTexture", Overload<Ref<Texture>(Texture*, Texture2D*)>(&GetColorGradingTexture));
}

static const Registered<LutUtility> registered;

}
