/*
 * Packs whole textures into square pages and hands out their places by name. Init sets the page
 * size and has to come before the first AddSprite to take effect. AddSprite reserves a place,
 * draws the picture there and records page and uv, which SetRawImage later puts on an image.
 * Dispose gives back the pages and both materials; the destructor does not call it.
 */
#include "ui/framework/dynamic_atlas_packer.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/textures/render_texture.h"
#include "host/render/textures/sprite.h"
#include "host/ui/image.h"
#include "resources/resources_manager.h"
#include "ui/framework/atlas_page.h"

#define STBRP_STATIC
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

namespace Draxen
{

using Manager::LoadSessionKey;

/// One texture and the record of its free areas. Places are pixels from the top left.
class DynamicAtlasPacker::Page
{
public:
    const Ref<RenderTexture> texture;

    // One node for each pixel of the padded width lets stb_rect_pack work with exact widths and
    // not run out of nodes.
    explicit Page(int size) : texture(NewAtlasPage(size, "AtlasRenderTexture")), nodes(static_cast<size_t>(size + Padding))
    {
        // The padding of the last row and column lies outside, so that a picture of the page's size fits.
        stbrp_init_target(&room, size + Padding, size + Padding, nodes.data(), size + Padding);
    }

    // Asks for the padding as well but returns the bare picture area, so the gap lies to its right
    // and below. On a page of 512 a picture of 512 x 512 asks for 514 x 514 and just fits; the
    // next one gets nothing.
    std::optional<Rect> Reserve(int width, int height)
    {
        stbrp_rect place{};
        place.w = width + Padding, place.h = height + Padding;
        if (!stbrp_pack_rects(&room, &place, 1)) return std::nullopt;
        return Rect{static_cast<float>(place.x), static_cast<float>(place.y), static_cast<float>(width),
                    static_cast<float>(height)};
    }

private:
    static constexpr int Padding = 2;

    // The context points into itself and into nodes, so a Page must not be copied or moved; that
    // is why pages are held by unique_ptr.
    stbrp_context room;
    std::vector<stbrp_node> nodes;
};

DynamicAtlasPacker::DynamicAtlasPacker(std::string_view name)
    : material(AppFacade::resManager->LoadAsset<Material>("Shader/Materials/UIInventoryIcon.mat", LoadSessionKey::InvalidKey)),
      drawMaterial(AppFacade::resManager->LoadAsset<Material>("Shader/Materials/UIBlit.mat", LoadSessionKey::InvalidKey))
{
    if (material) material->DisableKeyword("_LINERA_TO_GAMMA");
}

DynamicAtlasPacker::~DynamicAtlasPacker() = default;

void DynamicAtlasPacker::Init(int renderTextureSize)
{
    // The uv of new pictures is divided by textureSize whichever page they land on, so the size
    // must stay the same while there are pages.
    if (!pages.empty()) return;
    if (renderTextureSize < 1 || renderTextureSize > DeviceCaps::current().maxTextureSize)
        throw std::out_of_range(Format("an atlas page can't have the size {0}", renderTextureSize));
    textureSize = renderTextureSize;
}

void DynamicAtlasPacker::AddSprite(std::string_view name, const Sprite& sprite)
{
    // A known name keeps its first picture.
    if (CheckImageInAtlas(name)) return;
    Texture2D& picture = *sprite.texture;
    // The loop below relies on this check: a picture too large for an empty page would make it add
    // pages without end.
    if (picture.width() > textureSize || picture.height() > textureSize)
        return GameLog::Error("图片{0}尺寸超过了设置尺寸{1}", name, textureSize);

    for (size_t i = 0;; ++i) {  // an empty page takes it at the latest
        if (i == pages.size()) pages.push_back(std::make_unique<Page>(textureSize));
        Page& page = *pages[i];
        const std::optional<Rect> area = page.Reserve(picture.width(), picture.height());
        if (!area) continue;
        DrawIntoPage(*page.texture, *area, &picture, {0, 0, 1, 1}, drawMaterial.Get());
        const float size = static_cast<float>(textureSize);
        // Places count from the top and uv from the bottom. On a page of 512, a picture of 128 x
        // 64 in the top left corner gets x 0, y (512 - 64) / 512 = 0.875, width 0.25 and height
        // 0.125.
        const Rect uv{area->x / size, (size - area->yMax()) / size, area->width / size, area->height / size};
        sprites[std::string(name)] = {page.texture, uv, sprite.border};
        return;
    }
}

void DynamicAtlasPacker::SetRawImage(std::string_view name, RawImage& rawImage) const
{
    const auto found = sprites.find(name);
    // An unknown name leaves the image as it was.
    if (found == sprites.end()) return GameLog::Error("图片{0}不存在动态图集中", name);
    rawImage.SetTexture(found->second.renderTexture.Get());
    rawImage.SetUvRect(found->second.uvRect);
    rawImage.SetMaterial(material.Get());
}

void DynamicAtlasPacker::Dispose()
{
    sprites.clear();
    // Pages go back even when the resource manager is already gone; just the materials need it.
    for (const auto& page : std::exchange(pages, {})) RenderTexture::ReleaseTemporary(page->texture.Get());
    if (!AppFacade::resManager) return;
    AppFacade::resManager->UnloadAsset(material, LoadSessionKey::InvalidKey);
    AppFacade::resManager->UnloadAsset(drawMaterial, LoadSessionKey::InvalidKey);
}

void DynamicAtlasPacker::Describe(TypeBuilder<DynamicAtlasPacker>& t)
{
    t.Name("UI.DynamicAtlasPacker.DynamicAtlasPacker").Base<Shared>();
    t.Constructor<std::string_view>();
    t.Method("Init", &DynamicAtlasPacker::Init);
    t.Method("CheckImageInAtlas", &DynamicAtlasPacker::CheckImageInAtlas);
    t.Method("AddSprite", &DynamicAtlasPacker::AddSprite);
    t.Method("SetRawImage", &DynamicAtlasPacker::SetRawImage);
    t.Method("Dispose", &DynamicAtlasPacker::Dispose);
}

static const Registered<DynamicAtlasPacker> registered;

}
