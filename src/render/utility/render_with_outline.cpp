#include "render/utility/render_with_outline.h"

#include "app/const/shader_const.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/utility/texture_baking.h"

namespace Draxen::Utility
{

using Const::ShaderConst;

Material& RenderWithOutline::outline()
{
    if (!outlineMaterial) {
        outlineMaterial = New<Material>(GraphicUtility::FindShader("Velmara Shaders/SceneProp/Outline").Get());
        outlineMaterial->name = "Outline";
        SetColor({0, 0.45f, 1, 1});
        SetOffset(0.04f);
    }
    return *outlineMaterial;
}

void RenderWithOutline::SetColor(const Color& color)
{
    outline().SetColor(ShaderConst::ID_COLOR, color);
}

void RenderWithOutline::SetOffset(float offset)
{
    outline().SetFloat(ShaderConst::ID_OUTLINE_OFFSET, offset);
}

void RenderWithOutline::OnEnable()
{
    render = gameObject().InChildren<Renderer>();
    if (!render) render = gameObject().InChildren<Renderer>(true);  // the model is hidden just now
    if (!render || render->materialCount() == 0) return;

    std::vector<Ref<Material>> materials = render->sharedMaterials();
    std::erase(materials, Ref<Material>(&outline()));  // a pooled object has got it back already
    materials.push_back(&outline());
    render->SetSharedMaterials(materials);
}

void RenderWithOutline::OnDisable()
{
    if (!render || !outlineMaterial) return;
    std::vector<Ref<Material>> materials = render->sharedMaterials();
    const auto isOutline = [this](const Ref<Material>& material) {
        const Ref<Shader> shader = material ? material->shader() : nullptr;  // of a copy, once the renderer has made its own
        return material == outlineMaterial || (shader && shader == outlineMaterial->shader());
    };
    const auto last = std::find_if(materials.rbegin(), materials.rend(), isOutline);  // those before it are the model's own
    if (last == materials.rend()) return;
    materials.erase(std::next(last).base());
    render->SetSharedMaterials(materials);
}

void RenderWithOutline::OnDestroy()
{
    DestroyLater(outlineMaterial.Get());
}

void RenderWithOutline::Describe(TypeBuilder<RenderWithOutline>& t)
{
    t.Name("Draxen.Utility.RenderWithOutline").Base<Component>();
}

static const Registered<RenderWithOutline> registered;

}
