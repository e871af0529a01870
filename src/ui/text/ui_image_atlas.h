#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/name_map.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Draws icons into the equal cells of a few textures, which the raw images of a long list then share.
class UIImageAtlas : public Component
{
public:
    void InitAtlasInfo(int pageSide, int cellSide) { renderTextureSize = pageSide, iconSize = cellSide; }  // of later pages
    void AddSprite(std::string_view iconName, const Sprite* sprite);  // it must fill its texture
    bool SetSprite(std::string_view iconName, RawImage& image) const;

    static void Describe(TypeBuilder<UIImageAtlas>& t);

protected:
    void OnDestroy() override;

private:
    struct Page {
        Ref<RenderTexture> texture;
        int cellSide = 0, columns = 0, used = 0;
    };
    struct Icon {
        Ref<RenderTexture> texture;
        Rect uvRect;
    };

    Page* PageWithRoom();  // null when a cell is larger than a page

    int renderTextureSize = 512, iconSize = 64;  // pixels
    std::vector<Page> pages;
    NameMap<Icon> icons;
};

}
