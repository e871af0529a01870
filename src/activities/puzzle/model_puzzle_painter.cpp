/*
 * Paints strokes into a small mask texture that the mesh's material shows, and estimates how much
 * of it is covered. Init must come first: it borrows the texture, looks for the material and, once
 * that is found, clears the mask and the check. A stroke then runs from BeginPaint through
 * UpdatePaint to StampAt and Paint, which draws one square and marks the check points near it. The
 * stroke's progress is kept between calls in lastPoint and paintInterval.
 */
#include "activities/puzzle/model_puzzle_painter.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/immediate.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"

namespace Draxen::GUIs
{

void ModelPuzzlePainter::Init()
{
    // A later call keeps the texture it has, but looks up the material again.
    if (!renderTexture) {
        renderTexture = RenderTexture::GetTemporary(maskSize, maskSize, 0, RenderTextureFormat::R8, true);
        renderTexture->name = Format("ModelPuzzleRT {0}", maskSize);
        renderTexture->wrapMode = TextureWrap::Clamp;
    }
    const auto& materials = gameObject().GetComponent<MeshRenderer>()->sharedMaterials();
    const auto showsMask = std::ranges::find_if(materials, [](const Ref<Material>& material) {
        return material && material->shader() && material->shader()->NameContains("CharacterModelPuzzle");
    });
    // As long as modelMaterial is null, CheckFillPrecent counts nothing and the fill stays at 0.
    if (showsMask == materials.end()) return;

    modelMaterial = *showsMask;
    modelMaterial->SetTexture("_MaskTex"_id, renderTexture.Get());
    maskTilingOffset = modelMaterial->GetVector("_MaskTilingOffset"_id);
    ResetPainter();
}

// Takes the mask off only if the material still holds this one, since another painter may have set
// its own there.
void ModelPuzzlePainter::OnDestroy()
{
    // The material is shared, and the pool will lend the mask to somebody else.
    if (modelMaterial && modelMaterial->GetTexture("_MaskTex"_id).Get() == renderTexture.Get())
        modelMaterial->SetTexture("_MaskTex"_id, nullptr);
    ReturnToPool(renderTexture);
    UnloadMaterial();
}

void ModelPuzzlePainter::ResetPainter()
{
    renderTexture->Clear(Color::Clear);
    fillCheckResult.reset();
    SetMaskAlpha(1);
}

void ModelPuzzlePainter::SetMaskAlpha(float alpha)
{
    if (modelMaterial) modelMaterial->SetFloat("_MaskAlpha"_id, alpha);
}

// Five points make steps of 0.2, so 4 of them give 0.8.
float ModelPuzzlePainter::fillPrecent() const
{
    return static_cast<float>(fillCheckResult.count()) / static_cast<float>(fillCheckResult.size());
}

// Flips v, because Paint measures from the top left. With a tiling of 1 and no offset, (0.25,
// 0.25) becomes (0.25, 0.75), which is pixel (16, 48) of a mask of 64.
Vector2 ModelPuzzlePainter::TexcoordRemapping(Vector2 texcoord) const
{
    return {texcoord.x * maskTilingOffset.x + maskTilingOffset.z, 1 - (texcoord.y * maskTilingOffset.y + maskTilingOffset.w)};
}

void ModelPuzzlePainter::BeginPaint(Vector2 texcoord)
{
    StampAt(ToPixel(texcoord));
    isPainting = true;
}

void ModelPuzzlePainter::UpdatePaint(Vector2 texcoord)
{
    const Vector2 target = ToPixel(texcoord);
    // An infinite distance could keep the loop below running for ever, and a NaN would stay in
    // lastPoint.
    if (!isPainting || !std::isfinite(Vector2::Distance(lastPoint, target))) return;
    // StampAt moves lastPoint and renews paintInterval, which is how the loop advances. With an
    // interval of 10 and a target 25 away it stamps at 10 and 20; the 5 left over shorten the next
    // interval to 5, so spacing holds across calls.
    while (Vector2::Distance(lastPoint, target) >= paintInterval)
        StampAt(lastPoint + (target - lastPoint).Normalized() * paintInterval);
    paintInterval -= Vector2::Distance(lastPoint, target);
    lastPoint = target;
}

void ModelPuzzlePainter::StampAt(Vector2 centre)
{
    const auto side = static_cast<float>(brushSize);
    Paint({centre.x - side / 2, centre.y - side / 2, side, side});
    lastPoint = centre;
    // The lower limit keeps the step above zero, without which the loop in UpdatePaint would never
    // come nearer to its target.
    paintInterval = std::max(brushInterval, MIN_BRUSH_INTERVAL);
}

void ModelPuzzlePainter::Paint(const Rect& drawRect)
{
    const PixelSpace mask(*renderTexture);
    Graphics::DrawTexture(drawRect, Texture2D::white().Get(), {0, 0, 1, 1}, GetOrLoadBrushMaterial().Get());
    CheckFillPrecent(drawRect);
}

void ModelPuzzlePainter::CheckFillPrecent(const Rect& drawRect)
{
    if (!modelMaterial) return;
    // The reach is 0.8 of the brush's side, squared to spare a root: a side of 30 gives 576, or 24
    // pixels from the stamp's centre.
    const float squaredReach = static_cast<float>(brushSize) * static_cast<float>(brushSize) * 0.64f;
    for (size_t i = 0; i < fillCheckResult.size(); ++i) {
        if ((drawRect.center() - fillCheckPoint[i] * static_cast<float>(maskSize)).SquaredLength() < squaredReach)
            fillCheckResult.set(i);
    }
}

Ref<Material> ModelPuzzlePainter::GetOrLoadBrushMaterial()
{
    return SharedAssets::LoadOnce(brushMaterial, brushMaterialPath);
}

void ModelPuzzlePainter::UnloadMaterial()
{
    SharedAssets::Unload(std::exchange(brushMaterial, nullptr));
}

void ModelPuzzlePainter::Describe(TypeBuilder<ModelPuzzlePainter>& t)
{
    t.Name("Draxen.GUIs.ModelPuzzlePainter").Base<Component>();
    // maskSize has to stay as it was when Init made the texture, since ToPixel and
    // CheckFillPrecent go on using it.
    t.Saved<Access::None>("maskSize", &ModelPuzzlePainter::maskSize);
    t.Saved<Access::None>("brushSize", &ModelPuzzlePainter::brushSize);
    t.Saved<Access::None>("brushInterval", &ModelPuzzlePainter::brushInterval);
}

static const Registered<ModelPuzzlePainter> registered;

}
