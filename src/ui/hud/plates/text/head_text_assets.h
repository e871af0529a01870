#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <array>
#include <unordered_map>

namespace Draxen::TopLogos
{

/// The font and the materials that all head texts share. Each material has a `topmost` variant without depth test.
/// What can't be loaded is null.
class HeadTextAssets
{
public:
    static HeadTextAssets& Instance();

    Ref<Font> font();
    bool SetFont(Font* font);  // false for null and for the present one
    bool CheckFont(const Font& other) const { return font_.Get() == &other; }
    static void UpdateTextTextureSize(const Texture& texture);

    Ref<Material> fontMaterial(bool topmost);  // of glyphs, and of the sprites in the shared image texture
    Ref<Material> GetOrAddImageMaterial(Texture* texture, bool topmost);
    void SetImgTexture(Texture* texture);

    void OnTextureUnloaded(const Ref<Texture>& texture);
    void ClearAllAssets();  // the font stays

private:
    struct Variant {
        const char *fontMaterialPath, *imageMaterialPath;
        Ref<Material> fontMaterialAsset, fontMaterial, imageMaterial;
        std::unordered_map<int, Ref<Material>> materialDic;  // by the id of their texture
    };

    void ShowFontOn(Material& material);
    void DropFontMaterials();

    Ref<Font> font_;
    Ref<Texture> imgTexture;
    std::array<Variant, 2> variants{{{"Shader/Materials/UI/UIDefault.mat", "Shader/Materials/UI/UIImage.mat"},
                                     {"Shader/Materials/UI/UIDefaultZTestOff.mat", "Shader/Materials/UI/UIImageZTestOff.mat"}}};
};

}
