/*
 * Gives the attachment loaders shared access to the wearer, the runtime materials and the bone
 * chains of their model. All of it goes through `modelView`, so Initialize must be called before
 * anything else.
 */
#include "character/model/attachments/attachment_loader.h"

#include "character/animation/physics/dynamic_bone_type.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_utility.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"

namespace Draxen::Game
{

Ref<Entites::CombatEntity> AttachmentLoader::entity() const
{
    return Utility::EntityUtility::GetWearer(*modelView).As<Entites::CombatEntity>();
}

std::vector<Ref<Material>> AttachmentLoader::MaterialsOf(const Ref<Renderer>& renderer) const
{
    if (!renderer) return {};
    auto materials = modelView->shaderView->GetRuntimeMaterials(renderer.Get());
    // Callers may therefore use each material and its shader without checking, as the dyeing of
    // decorations does.
    std::erase_if(materials, [](const Ref<Material>& material) { return !material || !material->shader(); });
    return materials;
}

std::vector<Ref<Material>> AttachmentLoader::MaterialsOf(const ModelPiece& piece) const
{
    std::vector<Ref<Material>> materials;
    // Materials are gathered renderer by renderer; one that two renderers share would be listed
    // twice.
    for (const Ref<Renderer>& renderer : piece.renderers()) std::ranges::copy(MaterialsOf(renderer), back_inserter(materials));
    return materials;
}

void AttachmentLoader::RefreshChains() const
{
    modelView->DelayUpdateDynamicBoneState(DynamicBone::DYNAMIC_BONE_TYPE::ADDON);
}

}
