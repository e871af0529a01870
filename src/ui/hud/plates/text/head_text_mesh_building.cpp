/*
 * Turns the stored text into placed items and these into vertices. Rebuild runs the whole path:
 * RebuildTextInfo parses, requests the characters, measures, lays out and aligns, then UpdateMesh
 * fills the text's own mesh and the child meshes of its images. Smaller changes enter at Refresh,
 * which reuses the placed items, and Advance moves sprites with several frames on. An item's
 * `meshIndex` is its position in both `imageInfo` and `imageMeshList`, so the three must stay in
 * step.
 */
#include "host/object/utf16.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_updates.h"
#include "render/owned_resources.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/plates/text/head_image_mesh.h"
#include "ui/hud/plates/text/head_text_assets.h"
#include "ui/hud/plates/text/head_text_markup.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo_manager.h"

#include <algorithm>

namespace Draxen::TopLogos
{

using Utility::UIUtil;

void HeadTextMesh::Rebuild()
{
    const Ref<Material> material = inited ? HeadTextAssets::Instance().fontMaterial(topmost_) : nullptr;
    // Before Awake, or without a font material, it gives up with `dirty` untouched, so a marked
    // text tries again at its next update.
    if (!material) return;
    if (meshRenderer->sharedMaterial() != material) meshRenderer->SetSharedMaterial(material.Get());
    // Cleared before the work, so that a mark set during it survives. `rebuilding` keeps a resized
    // rectangle or a changed font texture from starting a second rebuild, which would replace
    // `info` under the first.
    dirty = false;
    rebuilding = true;
    RebuildTextInfo();
    textOverlay = {shadow_, outline_, shadowOffset};
    if (info.empty()) {
        DestroyOwned(textMesh);
    } else if (!textMesh) {
        textMesh = New<Mesh>();
        textMesh->MarkDynamic();
    }
    gameObject().GetComponent<MeshFilter>()->sharedMesh = textMesh;
    if (textMesh) UpdateMesh(HeadMeshInfo::All);
    meshRenderer->SetEnabled(textMesh && textMesh->vertexCount() > 0);
    rebuilding = false;
    lastFillAmount = fillAmount_;
    fTime = 0;
}

void HeadTextMesh::OnFontTextrueChanged()
{
    if (characters.empty()) return;
    rebuilding ? RequestCharacters() : Rebuild();
}

void HeadTextMesh::Advance()
{
    constexpr float FRAME_SECONDS = 0.1f;

    if (dirty) Rebuild();
    // Time is summed only while there are frames to move. At 0.04 s per update they move on at the
    // third, with 0.12 s; the extra 0.02 s is dropped, and one update moves them by one frame at
    // most.
    if (!containFlashSprite || (fTime += Time::deltaTime) < FRAME_SECONDS) return;
    fTime = 0;
    for (const HeadTextInfo& item : info) {
        if (item.meshIndex == HeadTextInfo::OWN_MESH || item.sprites.size() < 2) continue;
        ++imageInfo[static_cast<size_t>(item.meshIndex)].index;
        SetImageMesh(item, HeadMeshInfo::All);
    }
}

// ---- From the text to placed items

void HeadTextMesh::RebuildTextInfo()
{
    ParseText(ToUtf16(text()), richText, [this](auto atlas, auto name) { return FindFrames(atlas, name); }, info);
    info.shrink_to_fit();
    TakeItems();
    RequestCharacters();
    // The characters must have been requested by now, since measuring reads the font, and the
    // lines need the measured items.
    MeasureItems(info, *this, *HeadTextAssets::Instance().font(), rectTransform().rect().size());
    LayOutLines(info, *this);
    ApplyOffsetData();
    CanvasUpdates::MarkLayout(rectTransform());
}

std::vector<Ref<Sprite>> HeadTextMesh::FindFrames(std::string_view atlas, std::string_view name) const
{
    const int owner = transform().Id();
    // An atlas called `iconatlas` gives a list of sprites, another name a single image at most.
    // Both are asked for under the transform's id, the one OnDestroy passes to RemoveAssetRef.
    if (atlas.ends_with("atlas")) return UIUtil::GetAtlasSpriteList(owner, name, atlas);
    if (const Ref<Sprite> image = UIUtil::GetImageSprite(owner, name, atlas)) return {image};
    return {};
}

/// Notes what the items need of the font, and readies what draws their sprites.
void HeadTextMesh::TakeItems()
{
    characters.clear();
    containFlashSprite = false;
    size_t images = 0;
    for (const HeadTextInfo& item : info) {
        if (item.isText()) {
            characters += item.c;
        } else if (item.meshIndex == HeadTextInfo::OWN_MESH) {
            HeadTextAssets::Instance().SetImgTexture(item.sprites.front()->texture.Get());
        } else {
            containFlashSprite |= item.sprites.size() > 1;
            ++images;
        }
    }
    if (containFlashSprite) TopLogoManager::textMeshSet.Wake();
    // Child meshes are reused and stay in the list: with three made and one needed now,
    // ShowImageMeshes switches the other two off.
    imageInfo.resize(images);
    while (imageMeshList.size() < images) imageMeshList.push_back(AddImageMesh());
    ShowImageMeshes();
}

void HeadTextMesh::ShowImageMeshes() const
{
    for (size_t i = 0; i < imageMeshList.size(); ++i) imageMeshList[i]->SetEnabled(i < imageInfo.size() && enabled());
}

/// All in one request: a second one could push the first out of the font's texture.
void HeadTextMesh::RequestCharacters() const
{
    HeadTextAssets::Instance().font()->Request(characters, fontSize, fontStyle);
}

void HeadTextMesh::ApplyOffsetData()
{
    if (text().empty()) {
        preferredSize = {};
        infoRange = {{}, {}};
        return;
    }
    RectTransform& rect = rectTransform();
    infoRange = RangeOf(info);
    // With `forceExtend` the rectangle gives the size, otherwise the text sizes the rectangle.
    // This has to happen before AlignItems, which places the items in the resulting rectangle.
    preferredSize = AtLeastMinimum(forceExtend ? rect.rect().size() : infoRange.size());
    if (!forceExtend) rect.SetSizeDelta(preferredSize);
    AlignItems(info, infoRange, alignment, rect.rect());
    infoRange = RangeOf(info);  // the gradient runs over the items where they stand now
}

// ---- From the items to meshes

void HeadTextMesh::UpdateMesh(unsigned streams)
{
    const HeadTextLook look{.overlay = textOverlay,
                            .color = color_,
                            .shadowColor = shadowColor_,
                            .outlineColor = outlineColor_,
                            .gradient = enableGradient && streams == HeadMeshInfo::All ? &effectGradient : nullptr,
                            .range = infoRange,
                            .stretchedSize = forceExtend ? std::optional(preferredSize) : std::nullopt,
                            .fillAmountType = fillAmountType_,
                            .fillAmount = fillAmount_,
                            .alphaIndex = alphaIndex_};
    static HeadMeshInfo& vertices = *new HeadMeshInfo;  // the mesh keeps its own
    // One buffer serves all texts, so a stream not written now may still hold another text's
    // vertices. Upload the same `streams` as were written.
    WriteVertices(info, look, streams, vertices, imageInfo);
    vertices.UploadTo(*textMesh, streams);
    SetImageMeshes(streams);
}

void HeadTextMesh::Refresh(unsigned streams)
{
    if (!inited || !textMesh || dirty) return;  // a dirty one is written whole in its next update
    const auto hasLostFrame = [](const HeadTextInfo& item) {
        return std::ranges::any_of(item.sprites, [](const Ref<Sprite>& frame) { return !frame; });
    };
    // A frame whose sprite is gone has to be looked up again, which only a rebuild does.
    std::ranges::any_of(info, hasLostFrame) ? MarkDirty() : UpdateMesh(streams);
}

void HeadTextMesh::SetImageMeshes(unsigned streams)
{
    for (const HeadTextInfo& item : info) {
        if (item.meshIndex != HeadTextInfo::OWN_MESH) SetImageMesh(item, streams);
    }
}

/// Shows the item's current frame: its material in any case, and of its vertices the chosen streams.
void HeadTextMesh::SetImageMesh(const HeadTextInfo& item, unsigned streams)
{
    const auto slot = static_cast<size_t>(item.meshIndex);
    HeadImageInfo& frames = imageInfo[slot];
    // Advance only counts up and the wrap happens here: with three frames, 2 becomes 3 and then 0.
    if (frames.index >= frames.infoList.size()) frames.index = 0;
    const Ref<Sprite>& frame = item.sprites[frames.index];
    // A lost frame leaves the child mesh as it is, with its last picture.
    if (!frame || frames.infoList.empty()) return;

    HeadImageMesh& image = *imageMeshList[slot];
    image.SetMaterial(HeadTextAssets::Instance().GetOrAddImageMaterial(frame->texture.Get(), topmost_).Get());
    frames.infoList[frames.index].UploadTo(image.mesh(), streams);
}

Ref<HeadImageMesh> HeadTextMesh::AddImageMesh() const
{
    const Ref<GameObject> object = GameObject::Create("HeadImageMesh");
    object->layer = gameObject().layer;
    object->transform().SetParent(&transform(), false);
    // One step of `order` further than the text, in depth as in sorting: for an `order` of 2 the
    // image sorts at 3.
    object->transform().SetLocalPosition({0, 0, -0.5f});
    const Ref<HeadImageMesh> image = object->AddComponent<HeadImageMesh>();
    image->SetSortingOrder(order + 1);
    return image;
}

}
