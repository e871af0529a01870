#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/name_map.h"
#include "host/object/object.h"

#include <memory>
#include <vector>

namespace Draxen
{

/// Copies single pictures into shared square pages, so that many of them are drawn from few textures.
class DynamicAtlasPacker : public Shared
{
public:
    explicit DynamicAtlasPacker(std::string_view name);
    ~DynamicAtlasPacker() override;

    void Init(int renderTextureSize);  // the side of the pages; ignored once there is one
    bool CheckImageInAtlas(std::string_view name) const { return sprites.contains(name); }
    void AddSprite(std::string_view name, const Sprite& sprite);  // its whole texture
    void SetRawImage(std::string_view name, RawImage& rawImage) const;
    void Dispose();

    static void Describe(TypeBuilder<DynamicAtlasPacker>& t);

private:
    class Page;
    struct ImageInfo {
        Ref<RenderTexture> renderTexture;
        Rect uvRect;
        Vector4 border;
    };

    int textureSize = 512;
    NameMap<ImageInfo> sprites;
    std::vector<std::unique_ptr<Page>> pages;
    Ref<Material> material, drawMaterial;
};

}
