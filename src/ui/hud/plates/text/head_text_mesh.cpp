/*
 * Sorts the changes to a head text by how much they cost. Text, shadow, outline, gradient and font
 * go through Rebuild, which lays everything out anew. Colour, fill and alpha index rewrite only
 * their vertex streams through Refresh, and a plain alpha goes to the `AlphaTable` without
 * touching the mesh. Awake must have set `inited` before a mesh is built, and in play DoStart must
 * run before the text counts. The `last` fields hold what was applied, so that values an animation
 * writes directly are noticed.
 */
#include "ui/hud/plates/text/head_text_mesh.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/alpha_table.h"
#include "ui/hud/plates/text/head_alpha_group.h"
#include "ui/hud/plates/text/head_image_mesh.h"
#include "ui/hud/plates/text/head_text_assets.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/text/even_gradient.h"

namespace Draxen::TopLogos
{

// ---- Life

void HeadTextMesh::Awake()
{
    meshRenderer = HeadImageMesh::EnsureUnlitRenderer(gameObject());
    meshRenderer->SetSharedMaterial(HeadTextAssets::Instance().fontMaterial(topmost_).Get());
    ApplySortingOrder();
    lastColorAlpha = color_.a;
    inited = dirty = true;
}

void HeadTextMesh::DoStart()
{
    // The flag comes first: text() returns nothing until it is set, so a rebuild before it would
    // lay out an empty text.
    startCalled_ = true;
    Rebuild();
}

// Only notes the work, so several marks cost one rebuild at the next update. Without Wake the
// registry could skip its pass and the text would stay as it was.
void HeadTextMesh::MarkDirty()
{
    dirty = true;
    TopLogoManager::textMeshSet.Wake();
}

void HeadTextMesh::OnEnable()
{
    running_ = true;
    OnParentChanged();  // neither of this nor of its size is it told while it is hidden
    OnRectDimensionsChanged();
    // A text registered just now has to wait for DoStart; one that is merely enabled again gets
    // false and stays started. Outside play `startCalled_` keeps its initial true, so the text
    // counts at once.
    if (Application::playing && TopLogoManager::textMeshSet.RegisterTextMesh(*this)) startCalled_ = false;
    ShowImageMeshes();  // the text may have changed meanwhile
}

void HeadTextMesh::OnDestroy()
{
    // Cleared first, so that a call arriving during the teardown finds Rebuild, Refresh and the
    // search for a group switched off.
    inited = false;
    SetAlphaGroup(nullptr);
    TopLogoManager::textMeshSet.UnregisterTextMesh(*this);
    DestroyOwned(textMesh);
    if (AppFacade::uiManager) AppFacade::uiManager->RemoveAssetRef(transform().Id());
}

void HeadTextMesh::OnRectDimensionsChanged()
{
    // ApplyOffsetData resizes the rectangle during a rebuild; without this check that would start
    // another rebuild inside the first.
    if (rebuilding) return;
    if (!Application::playing)
        Rebuild();
    else if (forceExtend)
        MarkDirty();
}

void HeadTextMesh::OnParentChanged()
{
    if (inited && !cached) SetAlphaGroup(HeadAlphaGroup::Above(transform()));
}

void HeadTextMesh::OnAnimationApplied()
{
    // Takes up one change per call. If fill and alpha both moved, the fill goes first; `lastAlpha`
    // still differs, so the next call handles the alpha. Of the colour only its alpha is compared.
    if (fillAmount_ != lastFillAmount)
        OnFillAmountChanged();
    else if (alpha_ != lastAlpha)
        OnAlphaChanged();
    else if (color_.a != lastColorAlpha)
        OnColorChanged();
}

void HeadTextMesh::OnTextureUnloaded(const Ref<Texture>& texture)
{
    HeadTextAssets::Instance().OnTextureUnloaded(texture);
}

// ---- Text

void HeadTextMesh::SetText(std::string_view text)
{
    if (text == text_) return;
    text_ = text;
    Rebuild();
}

void HeadTextMesh::SetShadow(bool shadow)
{
    if (std::exchange(shadow_, shadow) != shadow) Rebuild();
}

void HeadTextMesh::SetOutline(bool outline)
{
    if (std::exchange(outline_, outline) != outline) Rebuild();
}

void HeadTextMesh::SetEnableGradient(bool enable)
{
    if (std::exchange(enableGradient, enable) && !enable) Rebuild();
}

void HeadTextMesh::SetGradientColors(const std::vector<Color>& colors)
{
    effectGradient = EvenGradient(colors);
    Rebuild();
}

void HeadTextMesh::SetFont(Font* font)
{
    if (!HeadTextAssets::Instance().SetFont(font)) return;
    // The font is shared, so the registered texts are marked for their next update, while this one
    // doesn't wait.
    TopLogoManager::textMeshSet.MarkAllDirty();
    Rebuild();
}

// ---- Colour, fill and alpha

void HeadTextMesh::ChangeColor(Color& field, const Color& color)
{
    if (field == color) return;
    field = color;
    OnColorChanged();
}

void HeadTextMesh::OnColorChanged()
{
    // While cached, `lastColorAlpha` stays behind too, so a later animation step still sees the
    // difference and writes the colours.
    if (!inited || cached) return;
    lastColorAlpha = color_.a;
    Refresh(HeadMeshInfo::Colors);
}

void HeadTextMesh::SetFillAmount(float amount)
{
    if (std::exchange(fillAmount_, amount) != amount) OnFillAmountChanged();
}

void HeadTextMesh::SetFillAmountType(FillAmountType type)
{
    if (std::exchange(fillAmountType_, type) != type) OnFillAmountChanged();
}

void HeadTextMesh::OnFillAmountChanged()
{
    if (!inited) return;
    lastFillAmount = fillAmount_;
    Refresh(HeadMeshInfo::Shape);
}

void HeadTextMesh::SetAlphaIndex(int index)
{
    // The index is stored in any case. Two things must then follow it: the vertices carry the new
    // index, and the table holds this text's alpha at that place.
    if (std::exchange(alphaIndex_, index) == index || cached) return;
    Refresh(HeadMeshInfo::AlphaIndices);
    OnAlphaChanged();
}

void HeadTextMesh::SetAlpha(float alpha)
{
    if (std::exchange(alpha_, alpha) != alpha) OnAlphaChanged();
}

void HeadTextMesh::SetGroupAlpha(float alpha)
{
    if (std::exchange(groupAlpha_, alpha) != alpha) OnAlphaChanged();
}

void HeadTextMesh::SetAlphaGroup(const Ref<HeadAlphaGroup>& group)
{
    if (group == alphaGroup) return;
    if (alphaGroup) alphaGroup->UnregisterTextMesh(*this);
    alphaGroup = group;
    if (group) group->RegisterTextMesh(*this);
}

// Writes the product of both alphas to the table: 0.5 from the group and 0.5 of its own give 0.25.
// While cached nothing is written and `lastAlpha` stays behind, so a later animation step can
// catch up.
void HeadTextMesh::OnAlphaChanged()
{
    if (cached) return;
    AlphaTable::Instance().UpdateAlpha(alphaIndex_, realAlpha());
    lastAlpha = alpha_;
}

// ---- Order of drawing

void HeadTextMesh::SetSortingOrder(int order)
{
    if (std::exchange(sortingOrder_, order) != order && inited) ApplySortingOrder();
}

void HeadTextMesh::ApplySortingOrder()
{
    meshRenderer->sortingOrder = sortingOrder_;
    // `order` sets the depth, `sortingOrder_` only the renderer above. With an `order` of 2 the
    // text stands at z -1 and its images sort at 3.
    transform().SetLocalPosition(transform().localPosition().XY().WithZ(static_cast<float>(order) * -0.5f));
    for (const Ref<HeadImageMesh>& image : imageMeshList) image->SetSortingOrder(order + 1);
}

void HeadTextMesh::SetTopmost(bool topmost)
{
    topmost_ = topmost;
    if (!inited) return;
    // A disabled text isn't updated, so its rebuild after the next enabling picks the material by
    // `topmost_`.
    if (!running_) return MarkDirty();
    meshRenderer->SetSharedMaterial(HeadTextAssets::Instance().fontMaterial(topmost_).Get());
    // With no stream chosen, the images change their material and keep their vertices.
    SetImageMeshes(0);
}

void HeadTextMesh::Describe(TypeBuilder<HeadTextMesh>& t)
{
    t.Name("Draxen.TopLogos.HeadTextMesh").Base<UiComponent>();
    t.Property("text", [](const HeadTextMesh& mesh) { return std::string(mesh.text()); }, &HeadTextMesh::SetText);
    t.Method("SetEnableGradient", &HeadTextMesh::SetEnableGradient);
    t.Method("SetGradientColors", &HeadTextMesh::SetGradientColors);
    t.Method<Access::None>("OnShelved", [](HeadTextMesh& mesh) {
        // The list is emptied before its objects are destroyed. Items and image data must go with
        // it, since an item's `meshIndex` points into both lists.
        for (const Ref<HeadImageMesh>& image : std::exchange(mesh.imageMeshList, {})) DestroyNow(&image->gameObject());
        mesh.info.clear();
        mesh.imageInfo.clear();
        mesh.MarkDirty();  // in a restart the font has gone before
    });

    t.Saved<Access::None>("_text", &HeadTextMesh::text_);
    t.Saved<Access::None>("order", &HeadTextMesh::order);
    t.Saved<Access::None>("_sortingOrder", &HeadTextMesh::sortingOrder_);
    t.Saved<Access::None>("_topmost", &HeadTextMesh::topmost_);
    t.Saved<Access::None>("_fontSize", &HeadTextLayout::fontSize);
    t.Saved<Access::None>("_fontStyle", &HeadTextLayout::fontStyle);
    t.Saved<Access::None>("_lineSpcing", &HeadTextLayout::lineSpcing);
    t.Saved<Access::None>("_richText", &HeadTextLayout::richText);
    t.Saved<Access::None>("_alignment", &HeadTextLayout::alignment);
    t.Saved<Access::None>("_autoBreak", &HeadTextLayout::autoBreak);
    t.Saved<Access::None>("_autoBreakWidth", &HeadTextLayout::autoBreakWidth);
    t.Saved<Access::None>("_forceMinWidth", &HeadTextLayout::forceMinWidth);
    t.Saved<Access::None>("_forceMinHeight", &HeadTextLayout::forceMinHeight);
    t.Saved<Access::None>("_forceExtend", &HeadTextLayout::forceExtend);
    t.Saved<Access::None>("_perferSize", &HeadTextLayout::perferSize);
    t.Saved<Access::None>("_color", &HeadTextMesh::color_);
    t.Saved<Access::None>("_alpha", &HeadTextMesh::alpha_);
    t.Saved<Access::None>("_shadow", &HeadTextMesh::shadow_);
    t.Saved<Access::None>("_shadowOffset", &HeadTextMesh::shadowOffset);
    t.Saved<Access::None>("_shadowColor", &HeadTextMesh::shadowColor_);
    t.Saved<Access::None>("_outline", &HeadTextMesh::outline_);
    t.Saved<Access::None>("_outlineColor", &HeadTextMesh::outlineColor_);
    t.Saved<Access::None>("enableGradient", &HeadTextMesh::enableGradient);
    t.Saved<Access::None>("effectGradient", &HeadTextMesh::effectGradient);
    t.Saved<Access::None>("_fillAmountType", &HeadTextMesh::fillAmountType_);
    t.Saved<Access::None>("_fillAmount", &HeadTextMesh::fillAmount_);
}

static const Registered<HeadTextMesh> registered;

}
