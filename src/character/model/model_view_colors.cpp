/*
 * Pushes colours and render switches from the model to its hair, fur, body, face and addon parts
 * and to the shader view. The hair, fur, skin and body effect setters share one order: the parts
 * get their values first, then RefreshTransparentMaterials() closes the change, so a new setter of
 * this kind needs that last call too. The two-variant outfit calls all pass through changeCloth(),
 * which finds and caches the component. Loaders and outfits that are absent are skipped, but
 * shaderView is used without a check and has to exist before these calls.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/appearance/character_util.h"
#include "character/face/facial_view.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_colors.h"
#include "character/model/dyes.h"
#include "character/model/model_nodes.h"
#include "character/physique/character_component_manager.h"
#include "character/render/effects/change_cloth.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "entities/records/view_info_entity.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::Game
{

using namespace Entites;

// The record type needs a default constructor and an Inflate() that fills it without arguments,
// which is why the callers below take no colour parameter.
template <class Record>
static Record FromScripts()
{
    Record record;
    record.Inflate();
    return record;
}

// ---- Hair and fur

void ModelView::SetHairColor(const ViewInfoEntity* viewInfo)
{
    // A null view info collapses into a null model info, so one test covers both. Without a hair
    // colour the model keeps the colours it already has.
    const ModelInfo* info = viewInfo ? viewInfo->modelInfo.Get() : nullptr;
    if (!info || !info->hairColor) return;
    if (hairPartModel) hairPartModel->SetHairColor(info->hairColor, info->hairColorfulColor, info->hairBalayageColor);
    SetFurColorFromHair(*info);
    shaderView->RefreshTransparentMaterials();
}

// Ears and tail are handed the main and colorful colours, but not the balayage colour, which goes
// to the hair part alone. The ride model gets no colour here and is only told to apply its fox
// colour.
void ModelView::SetFurColorFromHair(const ModelInfo& info)
{
    if (foxEarModel) foxEarModel->SetColorFromHair(info.hairColor, info.hairColorfulColor);
    if (foxTailModel) foxTailModel->SetColorFromHair(info.hairColor, info.hairColorfulColor);
    if (rideFlyModel) rideFlyModel->ApplyFoxColor();
}

void ModelView::RefreshHair()
{
    if (hairPartModel) hairPartModel->ApplyHairColor();
}

void ModelView::ChangeFoxColor()
{
    const auto color = FromScripts<FoxPartColor>();
    if (foxEarModel) foxEarModel->SetFoxColor(color);
    if (foxTailModel) foxTailModel->SetFoxColor(color);
    if (rideFlyModel) rideFlyModel->SetFoxColor(color);
    shaderView->RefreshTransparentMaterials();
}

void ModelView::ChangeAddonFoxColor()
{
    // Inflated before the addon test, so the record is consumed even when there is no addon to
    // colour.
    std::optional color = FromScripts<FoxPartColor>();
    if (!addonModel) return;
    // The optional goes in together with the last colour given to the hair, so the hair has a say
    // in the result. Without a hair part the inflated record is used as it is.
    if (hairPartModel) FoxPartColor::InflateFromHairColor(color, hairPartModel->lastHairColor());

    for (const Ref<Material>& material : addonModel->GetAllMaterials()) {
        // The shader decides which addon materials are fur; the others keep their colours. Of the
        // record only mainColor is written.
        if (TakesFurColor(*material->shader())) material->SetVector(CharacterUtil::FOX_MAIN_COLOR, color->mainColor);
    }
    shaderView->RefreshTransparentMaterials();
}

// ---- Skin and body

void ModelView::SetSkinColor(const ViewInfoEntity* viewInfo)
{
    const ModelInfo* info = viewInfo ? viewInfo->modelInfo.Get() : nullptr;
    if (!info || !info->skinInfo) return;
    // Colour and specular intensity travel together to the shader view, whereas the marker is set
    // only here and not when RefreshSkinColor() repeats a colour.
    SetSkinColorInner(info->skinInfo->skinColor, info->skinInfo->skinSpecIntensity);
    shaderView->SetSkinColorMarker();
}

void ModelView::SetSkinColorInner(const Color& color, float specIntensity)
{
    shaderView->SetSkinColor(GetFacePartSkinnedMeshRenderer().Get(), GetBodyPartSkinnedMeshRenderer().Get(), color,
                             specIntensity);
    // The facial view takes the colour without the specular intensity. If it does not exist yet,
    // it gets the colour later, when InitFacialView() calls RefreshSkinColor().
    if (facialView) facialView->SetSkinColor(color);
    shaderView->RefreshTransparentMaterials();
}

// Applies the colour held by shaderView once more, for parts that arrived after it was set.
void ModelView::RefreshSkinColor()
{
    SetSkinColorInner(shaderView->skinColor, shaderView->skinSpecIntensity);
}

void ModelView::ChangeBodyEffectColor()
{
    // A renderer found here also stands for a loaded bodyPartModel, which is dereferenced below
    // without its own test. Returning here also leaves both records uninflated.
    if (!GetBodyPartSkinnedMeshRenderer()) return;
    bodyPartModel->colors->SetEffectColor(FromScripts<EffectColor>(), FromScripts<NameList>());
    bodyPartModel->colors->ApplyEffectColor();
    shaderView->RefreshTransparentMaterials();
}

void ModelView::SetBodyColorSwift(bool enable)
{
    if (bodyPartModel) bodyPartModel->colors->SetBodyColorSwift(enable);
}

void ModelView::ApplyBodySwift(int index, bool enable, float speed, std::vector<Color> colorList, int dyeArea, int lerpType)
{
    // The list is taken by value and moved on, so the body part receives it without a second copy.
    if (bodyPartModel) bodyPartModel->colors->ApplyBodyColorSwift(index, enable, speed, std::move(colorList), dyeArea, lerpType);
}

// ---- Render switches

void ModelView::SetSSSStencilPassEnabled(bool enabled)
{
    shaderView->SetSSSStencilPassEnabled(GetFacePartSkinnedMeshRendererInAllType().Get(),
                                         GetBodyPartSkinnedMeshRendererInAllType().Get(), enabled);
}

void ModelView::SetSSSComponentEnabled(bool enabled)
{
    shaderView->SetSSSComponentEnabled(enabled);
    // Only enabling registers the model, under its instance id; disabling reaches the shader view
    // alone. The manager may be absent, and then the switch still takes effect on the shader view.
    if (enabled && AppFacade::characterComponentManager) AppFacade::characterComponentManager->RegistSSSModel(instanceId());
}

void ModelView::DebugTransParentsDepth(bool value)
{
    shaderView->debugtransparentDepth = value;
}

void ModelView::SetEntityUpdateWhenOffscreen()
{
    // One-way: nothing here sets the flag back, and parts whose renderer is loaded later are not
    // reached by this call.
    for (const AvatarPartModelLoader* part : partLoaders()) {
        if (part && part->skinnedMeshRenderer) part->skinnedMeshRenderer->updateWhenOffscreen = true;
    }
}

// ---- Outfits with two variants

Ref<ChangeCloth> ModelView::changeCloth()
{
    // That of a replaced part lives until the end of the frame, but has left the model.
    if (!modelRoot) return nullptr;
    // The cached component counts only while it still hangs below modelRoot. Otherwise the whole
    // model is searched again and the first hit is kept; with no hit the cache is emptied, so the
    // next call searches anew.
    if (changeCloth_ && changeCloth_->transform().IsChildOf(*modelRoot)) return changeCloth_;
    const auto found = ComponentsBelow<ChangeCloth>(modelRoot->gameObject(), Search::All);
    changeCloth_ = found.empty() ? nullptr : found.front();
    // The back reference is set on each newly found component, before a caller gets to use it.
    if (changeCloth_) changeCloth_->modelView = this;
    return changeCloth_;
}

void ModelView::ChangeFashionColor(bool defaultColor, float duration)
{
    const Ref<ChangeCloth> outfit = changeCloth();
    if (!outfit) return;
    // The colour change needs the outfit's renderer to be known to the shader view. If it is not,
    // the call is logged and dropped, not queued, so the caller has to repeat it later.
    if (shaderView->FindRenderer(outfit->gameObject().GetComponent<SkinnedMeshRenderer>().Get()))
        outfit->ChangeFashionColor(defaultColor, duration);
    else
        GameLog::DevError("ChangeFashionColor was called before the materials were copied");
}

void ModelView::SetClothTexture(std::string_view url1, std::string_view url2, std::string_view url3, bool clothNumber)
{
    if (const auto outfit = changeCloth()) outfit->SetClothTexture(url1, url2, url3, clothNumber);
}

void ModelView::SetChangeClothProp(const Color& color, float edgeLength, float tiling, float duration)
{
    if (const auto outfit = changeCloth()) outfit->SetChangeClothProp(color, edgeLength, tiling, duration);
}

void ModelView::SetAnim(const AnimationCurve& curve)
{
    if (const auto outfit = changeCloth()) outfit->SetAnim(curve);
}

void ModelView::TurnOffChangeCloth()
{
    if (const auto outfit = changeCloth()) outfit->TurnOffChangeCloth();
}

}
