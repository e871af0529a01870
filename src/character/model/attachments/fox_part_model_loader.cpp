/*
 * Loads a fox part into its slot and keeps its colour, ear shape and glow in step with the wearer.
 * Colour and shape are stored when they are set and applied to the part in slot 0 if there is one;
 * OnAddonModelLoaded applies them again, so they may be set before the part has arrived. Two
 * colour sources compete: a plain fur colour written into the materials, and a colourful one that
 * a DyeColorSwift component drives. Whichever is applied switches the component on or off to
 * match.
 */
#include "character/model/attachments/fox_part_model_loader.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/dyes.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "core/engine/game_object_ex.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/utility/dye_color_swift.h"

namespace Draxen::Game
{

using Entites::FoxPartColor;
using GraphicUtility::DyeColorSwift;

// ---- Loading

void FoxPartModelLoader::InitFoxPartModel(const Entites::FoxPartItemInfo* info, LODType lodType)
{
    if (!info) return PushClearingTasks();
    // A part of the same type and appearance stays until its successor is loaded or found equal;
    // others that have an appearance id are released now.
    DestroyOldDecoration([&](const Task& task) { return task.addonId == info->type && task.appearanceId == info->appearanceId; });
    if (!info->hangData || info->modelId == 0) PushTask(Make<Task>(0));

    const auto task = Make<Task>(info->type);
    task->appearanceId = info->appearanceId;
    if (info->hangData) UpdateDecorationInfo(*task, *info);
    task->SetTemplate(*info, Task::ItemFolder, lodType);
    PushTask(task);
    // The shape is looked up by name in the mesh at hand, so it is applied again through this
    // callback and not only when the model arrives.
    PushLodGroup(info->type, Call(this, &FoxPartModelLoader::ApplyBlendShapeParam));
    SetFoxColor(info->color);
    SetBlendShapeParam(info->blendShapeParam);
}

void FoxPartModelLoader::OnAddonModelLoaded(const Held<Task>& task)
{
    PutOn(task);
    eventLoaded.Raise();
    // A stored colourful colour takes precedence over the plain fur colour.
    if (lastColorfulColor)
        ReapplyColorfulColor();
    else
        ApplyFoxColor();
    ApplyBlendShapeParam();
}

void FoxPartModelLoader::OnUnload(Task& task)
{
    eventUnload.Raise();
    // Only slot 0 owns the dye component. The reference is taken out before it is switched off, so
    // the next part gets a component of its own, and clearing the list lets go of the old
    // materials.
    if (const Ref<DyeColorSwift> swift = task.addonId == 0 ? std::exchange(dyeColorSwift, nullptr) : nullptr) {
        swift->ColorSwiftEnable = false;
        swift->Mat.clear();
    }
    OrnamentModelLoader::OnUnload(task);
}

// ---- Visibility

bool FoxPartModelLoader::isVisibleIgnoreCull() const
{
    return OrnamentModelLoader::isVisibleIgnoreCull() && !CheckHideFromDecoration() && !forceHide;
}

bool FoxPartModelLoader::CheckHideFromDecoration() const
{
    const Held<DecorationModelLoader>& decorations = modelView->decorationModel;
    return decorations && (kind == Kind::Ear ? decorations->HidesFoxEar() : decorations->HidesFoxTail());
}

void FoxPartModelLoader::SetForceHide(bool hide)
{
    forceHide = hide;
    RefreshVisible();
}

// ---- Colours

void FoxPartModelLoader::SetFoxColor(std::optional<FoxPartColor> color)
{
    if (modelView->hairPartModel) FoxPartColor::InflateFromHairColor(color, modelView->hairPartModel->lastHairColor());
    if (lastColor && lastColor->Equals(color)) return;
    // The old dye has to come off here, since ApplyFoxColor does nothing without a colour.
    if (lastColor && !color) TakeOffColor();
    lastColor = color;
    ApplyFoxColor();
}

void FoxPartModelLoader::SetColorFromHair(const std::optional<Entites::HairColor>& color,
                                          const std::optional<Entites::ColorfulColor>& colorful)
{
    if (colorful && colorful->isEnable[0]) {
        lastColorfulColor = colorful;
        ReapplyColorfulColor();
        // Without this, a later return to the same plain colour would count as unchanged in
        // SetFoxColor and never reach the materials.
        lastColor.reset();
        return;
    }
    // The stored value is emptied first, so a part that loads later takes the plain colour.
    if (std::exchange(lastColorfulColor, {})) TakeOffColor();
    std::optional<FoxPartColor> fur;
    FoxPartColor::InflateFromHairColor(fur, color);
    if (fur) SetFoxColor(fur);
}

void FoxPartModelLoader::ApplyFoxColor()
{
    const Held<Task> part = TaskIn(0);
    if (!part || !lastColor) return;
    for (const Ref<Material>& material : MaterialsOf(*part->piece)) {
        if (TakesFurColor(*material->shader())) material->SetVector(CharacterUtil::FOX_MAIN_COLOR, lastColor->mainColor);
    }
    // A plain colour and the component must not both drive the fur.
    if (dyeColorSwift) dyeColorSwift->ColorSwiftEnable = false;
}

void FoxPartModelLoader::TakeOffColor()
{
    if (const Held<Task> part = TaskIn(0)) TakeOffDyes(*modelView, MaterialsOf(*part->piece));
    if (dyeColorSwift) dyeColorSwift->ColorSwiftEnable = false;
}

void FoxPartModelLoader::ReapplyColorfulColor()
{
    const Held<Task> part = TaskIn(0);
    if (!part || !lastColorfulColor || !modelView->hairPartModel) return;
    for (const Ref<Renderer>& renderer : part->piece->renderers()) {
        auto materials = MaterialsOf(renderer);
        // A renderer without materials is passed over before a component is added, so the
        // component lands on one that has something to dye.
        if (materials.empty()) continue;
        if (!dyeColorSwift) dyeColorSwift = ComponentEx::GetOrAddComponent<DyeColorSwift>(*renderer);
        dyeColorSwift->ColorSwiftEnable = true;
        dyeColorSwift->Mat = std::move(materials);
        SetColorfulAreas(*dyeColorSwift, *lastColorfulColor);
    }
}

void FoxPartModelLoader::SetFoxAnimation(float glow)
{
    const Held<Task> part = TaskIn(0);
    if (!part) return;
    for (const Ref<Renderer>& renderer : part->piece->renderers()) {
        if (!renderer.As<SkinnedMeshRenderer>()) continue;
        for (const Ref<Material>& material : MaterialsOf(renderer)) {
            if (material->IsKeywordEnabled(Const::ShaderConfigData::FOX_DYE_KEYWORLD))
                material->SetFloat(CharacterUtil::FOX_GLOW_VALUE, glow);
        }
    }
}

// ---- The shape of the ears

void FoxPartModelLoader::SetBlendShapeParam(float param)
{
    // An unchanged value costs no search through the shapes. The value is kept even when no part
    // is loaded yet.
    if (std::exchange(blendShapeParam, param) != param) ApplyBlendShapeParam();
}

void FoxPartModelLoader::ApplyBlendShapeParam()
{
    const Held<Task> part = TaskIn(0);
    if (!part || kind != Kind::Ear) return;
    const auto skins = ComponentsBelow<SkinnedMeshRenderer>(*part->modelObj, Search::Active);
    // Only the first active skin is shaped. Without a mesh there are no shape names to search, and
    // the stored value waits for the next call.
    if (skins.empty() || !skins[0]->sharedMesh) return;
    const std::vector<BlendShape>& shapes = skins[0]->sharedMesh->blendShapes;
    for (int i = 0; i < std::ssize(shapes); ++i) {
        if (shapes[i].name == BLEND_SHAPE_KEY) skins[0]->SetBlendShapeWeight(i, blendShapeParam);
    }
}

}
