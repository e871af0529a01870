/*
 * Shows pictures and moving emoji in a label by laying child images over quads that its text
 * reserves. Convert rewrites the sprite tags and collects `sprites`; Fill then pairs the quad tags
 * of the final text with pooled images in the same order, and Place moves these onto the quads
 * once the mesh has its vertices. Animate steps the frames that Fill loaded, and Release gives the
 * sprites back.
 */
#include "ui/text/inline_sprites.h"

#include "app/app_facade.h"
#include "host/render/materials/material.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "host/ui/vertex_stream.h"
#include "render/property_id.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"

namespace Draxen
{

using Utility::UIUtil;

static constexpr float SecondsPerFrame = 0.1f;

int InlineSprites::OwnerId()
{
    return ownerId = label.transform().Id();
}

std::u16string InlineSprites::Convert(std::u16string_view text, bool emojiTakeFontSize)
{
    const auto findEmoji = [&](const std::string& name) -> std::optional<SpriteInfo> {
        const Ref<Sprite> sprite = UIUtil::GetAtlasSprite(OwnerId(), name, SpriteInfo::EmojiAtlas);
        if (!sprite) return {};
        const float size = emojiTakeFontSize ? static_cast<float>(label.fontSize()) : sprite->rect.height;
        // The width is a factor of the size, which Fill multiplies back: a sprite of 48 by 32 at
        // its own size gets 32 and 1.5, and so an image 48 wide.
        return SpriteInfo{std::string(SpriteInfo::EmojiAtlas), name, size, size > 0 ? sprite->rect.width / size : 0};
    };
    return ConvertSpriteTags(text, label.fontSize(), findEmoji, sprites);
}

// The index may be at most the pool's size, since a new image goes to the end; Fill asks for 0, 1,
// 2 and so on.
Ref<Image> InlineSprites::PooledImage(size_t index)
{
    if (index < pool.size()) return pool[index];
    const Ref<GameObject> object = GameObject::Create("Image");
    object->layer = label.gameObject().layer;
    object->AddComponent<RectTransform>()->SetParent(&label.transform(), false);
    object->transform().SetLocalScale({});  // until it is placed
    const Ref<Image> image = pool.emplace_back(object->AddComponent<Image>());
    image->raycastTarget = false;
    return image;
}

Ref<Sprite> InlineSprites::Load(const SpriteInfo& info, std::vector<Ref<Sprite>>& frames)
{
    if (info.atlas == SpriteInfo::EmojiAtlas) frames = UIUtil::GetAtlasSpriteList(OwnerId(), info.icon, info.atlas);
    if (!frames.empty()) return frames.front();
    const auto load = info.atlas.ends_with("atlas") ? &UIUtil::GetAtlasSprite : &UIUtil::GetImageSprite;
    return load(OwnerId(), info.icon, info.atlas);
}

void InlineSprites::Fill(std::u16string_view output)
{
    slots.clear();
    std::erase_if(pool, [this](const Ref<Image>& image) {
        const bool isLeftBehind = image && !image->transform().IsChildOf(label.transform());  // by a label that a pool took back
        if (isLeftBehind) DestroyNow(&image->gameObject());
        return !image;
    });
    if (pool.empty() && !sprites.empty()) label.gameObject().Collect(pool);  // a copied label brings its images along
    for (const int place : FindQuadTags(output, sprites.size())) {
        const SpriteInfo& info = sprites[slots.size()];
        Slot slot;
        slot.image = PooledImage(slots.size());
        // With four vertices for each character, the tag at place 5 owns vertices 20 to 23.
        slot.lastVertex = 4 * place + 3;
        slot.image->SetSprite(Load(info, slot.frames).Get());
        slot.image->rectTransform().SetSizeDelta({info.size * info.width, info.size});
        slots.push_back(std::move(slot));
    }
}

void InlineSprites::Place(VertexStream& mesh)
{
    const std::span<const QuadRange> quads = label.generator().quads();
    for (size_t i = 0; i < slots.size(); ++i) {
        // Trimmed text has no fixed four vertices per character, so the generator's quads tell the
        // place. A slot without a quad gets the vertex count, which the test below takes as cut
        // off.
        const int last = !TextGenerator::trimVertices ? slots[i].lastVertex
                         : i < quads.size()           ? quads[i].endVertex
                                                      : mesh.count();
        if (!slots[i].image) continue;
        RectTransform& rect = slots[i].image->rectTransform();
        const bool isCutOff = last >= mesh.count() - 4;  // the last four close the text
        rect.SetLocalScale(isCutOff ? Vector3::Zero : Vector3::One);
        if (isCutOff) continue;
        if (label.material()->FindFloat("_RollOffset"_id)) slots[i].image->SetMaterial(label.material().Get());
        UiVertex corner = mesh.At(last);
        // Half the width to the right of the quad's last corner and a quarter of the height up: an
        // image of 40 by 40 at (100, 0) goes to (120, 10).
        rect.SetLocalPosition({corner.position.x + rect.sizeDelta().x / 2, corner.position.y + rect.sizeDelta().y / 4, 0});
        // All four vertices end at the position of the quad's first, so it has no area and the tag
        // itself draws nothing.
        corner.position = mesh.At(last - 3).position;
        mesh.At(last) = mesh.At(last - 1) = mesh.At(last - 2) = corner;
    }
    Hide(slots.size());
}

void InlineSprites::Hide(size_t first)
{
    for (size_t i = first; i < pool.size(); ++i) {
        if (pool[i]) pool[i]->transform().SetLocalScale({});
    }
}

void InlineSprites::Animate(float deltaTime)
{
    frameTime += deltaTime;
    if (frameTime < SecondsPerFrame) return;
    // Starting again from 0 drops the surplus: a delay of 0.35 seconds moves the emoji by one
    // frame, not three.
    frameTime = 0;
    for (Slot& slot : slots) {
        if (!slot.image || slot.frames.empty()) continue;
        slot.frame = (slot.frame + 1) % slot.frames.size();
        slot.image->SetSprite(slot.frames[slot.frame].Get());
    }
}

void InlineSprites::Release()
{
    // The id is cleared first, so the destructor gives nothing back twice after an earlier
    // Release.
    if (const int owner = std::exchange(ownerId, 0); owner != 0 && AppFacade::uiManager)
        AppFacade::uiManager->RemoveAssetRef(owner);
}

}
