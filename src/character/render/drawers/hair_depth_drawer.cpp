/*
 * Records the pre-depth draws of one renderer's hair and fur, and puts them on the cameras that
 * are about to render it. The recorded draws stay until the next refresh, while the attachments
 * are renewed: each update takes the buffer off its cameras, and the render callback puts it back
 * on.
 */
#include "character/render/drawers/hair_depth_drawer.h"

#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

// Shared by all drawers, so a shader is searched once however many objects use it.
static PassCache preDepthPasses("PreDepth");

Ref<HairDepthDrawer> HairDepthDrawer::CreateHairDepthDrawer(Renderer* renderer)
{
    if (!renderer) return nullptr;
    // An object keeps a single drawer; a further call leaves the mask of the existing one as it
    // is.
    if (const auto existing = renderer->gameObject().GetComponent<HairDepthDrawer>()) return existing;
    const auto drawer = renderer->gameObject().AddComponent<HairDepthDrawer>();
    drawer->InitHairDressMask(*renderer);
    return drawer;
}

HairDepthDrawer::PreDepthType HairDepthDrawer::MaterialNeedDepth(const Material* material)
{
    switch (KindOf(material)) {
        case ShaderKind::Hair: return PreDepthType::HAIR;
        case ShaderKind::Fur: return PreDepthType::FUR;
        default: return PreDepthType::NONE;
    }
}

bool HairDepthDrawer::IsHair(const Material* material)
{
    return KindOf(material) == ShaderKind::Hair;
}

void HairDepthDrawer::InitHairDressMask(const Renderer& hair)
{
    // With hair shaders in slots 0 and 2 and another shader in slot 1, only the bit of slot 1 is
    // set. Slots without a material or shader set none.
    uint32_t mask = 0;
    const Materials& materials = hair.sharedMaterials();
    for (size_t slot = 0; slot < materials.size(); ++slot) {
        const Ref<Shader> shader = materials[slot] ? materials[slot]->shader() : nullptr;
        if (shader && !shader->NameContains("Hair")) mask |= SlotBit(slot);
    }
    hairDressMask = static_cast<int>(mask);
}

void HairDepthDrawer::SetHairDepthDrawOn(bool enabled)
{
    hairDepthDrawOn = enabled;
    RefreshMaterials();
}

void HairDepthDrawer::RefreshMaterials()
{
    if (!renderer) return;
    // Cleared before the search, so a refresh that finds nothing to draw also removes the old
    // draws.
    commands.Clear();
    const Materials& materials = shaderView ? shaderView->GetRendererMaterials(renderer.Get()) : renderer->sharedMaterials();
    for (size_t slot = 0; slot < materials.size(); ++slot) {
        if (renderer->excludedMaterialMask & SlotBit(slot)) continue;
        Material* material = materials[slot].Get();
        if (!material || material->renderQueue() <= LastOpaqueQueue) continue;  // it has been drawn by then
        const PreDepthType type = MaterialNeedDepth(material);
        // The buffer is created only here, so a renderer without such materials never gets one,
        // and the render callback then attaches nothing.
        if (type == PreDepthType::FUR || (type == PreDepthType::HAIR && hairDepthDrawOn))
            commands.buffer().DrawRenderer(renderer.Get(), material, static_cast<int>(slot), preDepthPasses.Find(*material));
    }
}

void HairDepthDrawer::OnEnable()
{
    renderer = gameObject().GetComponent<Renderer>();
    // A mask that has already been computed is kept.
    if (hairDressMask == -1 && renderer) InitHairDressMask(*renderer);
    RefreshMaterials();
}

void HairDepthDrawer::OnWillRenderObject()
{
    if (commands.hasBuffer()) commands.AttachTo(Camera::Current().Get());
}

void HairDepthDrawer::Describe(TypeBuilder<HairDepthDrawer>& t)
{
    t.Name("Draxen.Game.HairDepthDrawer").Base<Component>();
}

static const Registered<HairDepthDrawer> registered;

}
