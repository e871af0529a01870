/*
 * Copies sprites into the cells of shared render textures, and later points raw images at the
 * right cell. `AddSprite` gets a page from `PageWithRoom`, draws into its next free cell and
 * records texture and uv rectangle under the icon's name; `SetSprite` only reads that record.
 * Cells are given out in order and none is freed before `OnDestroy`, which releases the pages.
 */
#include "ui/text/ui_image_atlas.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/render/textures/sprite.h"
#include "host/ui/image.h"
#include "render/shared_assets.h"
#include "ui/framework/atlas_page.h"

namespace Draxen
{

UIImageAtlas::Page* UIImageAtlas::PageWithRoom()
{
    // Only the last page can have room, since a new one is added only when it is full. At 512 and
    // 64 a page has 8 columns, so 64 cells.
    if (!pages.empty() && pages.back().used < pages.back().columns * pages.back().columns) return &pages.back();
    if (iconSize < 1 || renderTextureSize > DeviceCaps::current().maxTextureSize)
        throw std::out_of_range(Format("an atlas can't have pages of {0} with cells of {1}", renderTextureSize, iconSize));
    if (iconSize > renderTextureSize) return nullptr;
    pages.push_back({NewAtlasPage(renderTextureSize, "UIImageAtlas"), iconSize, renderTextureSize / iconSize});
    return &pages.back();
}

void UIImageAtlas::AddSprite(std::string_view iconName, const Sprite* sprite)
{
    static Ref<Material> drawMaterial;
    // A null sprite or a known name takes no cell, so the first sprite under a name stays.
    Page* const page = sprite && !icons.contains(iconName) ? PageWithRoom() : nullptr;
    if (!page) return;
    const float side = static_cast<float>(page->cellSide), size = static_cast<float>(page->texture->width());
    const float x = side * static_cast<float>(page->used % page->columns),
                y = side * static_cast<float>(page->used / page->columns);
    const Vector2 pixel{1 / sprite->rect.width, 1 / sprite->rect.height};  // one is left out on each side
    DrawIntoPage(*page->texture, {x + 1, y + 1, side - 2, side - 2}, sprite->texture.Get(),
                 {pixel.x, pixel.y, 1 - 2 * pixel.x, 1 - 2 * pixel.y},
                 SharedAssets::LoadOnce(drawMaterial, "Shader/Materials/UIBlit.mat").Get());
    ++page->used;
    // Drawing counts y from the top, uv from the bottom. With cells of 64 on a page of 512, the
    // tenth icon has x = y = 64, so its v starts at (512 - 64 - 64) / 512 = 0.75.
    icons[std::string(iconName)] = {page->texture, {x / size, (size - y - side) / size, side / size, side / size}};
}

bool UIImageAtlas::SetSprite(std::string_view iconName, RawImage& image) const
{
    static Ref<Material> material;
    const auto found = icons.find(iconName);
    if (found == icons.end()) return false;
    if (SharedAssets::LoadOnce(material, "Shader/Materials/UIInventoryIcon.mat")) material->DisableKeyword("_LINERA_TO_GAMMA");
    image.SetTexture(found->second.texture.Get());
    image.SetUvRect(found->second.uvRect);
    image.SetMaterial(material.Get());
    return true;
}

void UIImageAtlas::OnDestroy()
{
    icons.clear();
    for (const Page& page : std::exchange(pages, {})) RenderTexture::ReleaseTemporary(page.texture.Get());
}

void UIImageAtlas::Describe(TypeBuilder<UIImageAtlas>& t)
{
    t.Name("UIImageAtlas").Base<Component>();
    t.Saved<Access::None>("renderTextureSize", &UIImageAtlas::renderTextureSize);
    t.Saved<Access::None>("iconSize", &UIImageAtlas::iconSize);
    t.Method("AddSprite", &UIImageAtlas::AddSprite);
    t.Method("SetSprite", &UIImageAtlas::SetSprite);
}

static const Registered<UIImageAtlas> registered;

}
