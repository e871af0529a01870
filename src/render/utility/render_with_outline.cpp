/*
 * Draws an outline by appending one extra material slot for each slot the renderer has, all with
 * one shared material and each bound to the sub-mesh of its original. Show first runs OnDisable to
 * take out earlier outline slots, then looks for the renderer afresh. The material is made on
 * first use and kept until OnDestroy, so colour and offset outlast disabling.
 */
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
        // The reference must be set before the two setters below: both come back through outline()
        // and would otherwise recurse without end.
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
    if (!render && IsActiveAndEnabled()) Show();  // the model has only come since
}

void RenderWithOutline::Show()
{
    // Without this, a second Show would count the old outline slots as the model's own and outline
    // them again.
    OnDisable();
    render = gameObject().InChildren<Renderer>();
    if (!render) render = gameObject().InChildren<Renderer>(true);  // the model is hidden just now
    if (!render) return;

    std::vector<Ref<Material>> materials = render->sharedMaterials();
    for (int slot = 0, count = render->materialCount(); slot < count; ++slot) {
        // With two materials, slots 2 and 3 are added and bound to the sub-meshes of slots 0 and
        // 1.
        render->BindMaterialSubset(count + slot, render->SubMeshOf(slot));
        materials.push_back(&outline());
    }
    render->SetSharedMaterials(materials);
}

/// Its slots are bound to their parts, unlike outlines of the model's own. The renderer may have made copies of it.
void RenderWithOutline::OnDisable()
{
    if (!render) return;
    std::vector<Ref<Material>> materials = render->sharedMaterials();
    // Runs from the back so that erasing a slot does not shift those still to be visited.
    for (int slot = render->materialCount(); slot-- > 0;) {
        const auto material = materials.begin() + slot;
        if (render->MaterialSubset(slot) < 0 || !*material || (*material)->shader() != outline().shader()) continue;
        materials.erase(material);
        render->UnbindMaterialSubset(slot);
    }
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
