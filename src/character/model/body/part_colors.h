#pragma once

#include "character/model/names.h"
#include "core/containers/rare.h"
#include "entities/records/body_records.h"
#include "entities/records/colorful_color.h"
#include "entities/records/effect_color.h"
#include "host/object/object.h"
#include "host/render/materials/property_values.h"

#include <optional>

namespace Draxen::GraphicUtility
{
class DyeColorSwift;
}

namespace Draxen::Game
{

class EffectData;

/// The colours of one body part. They are stored apart from applying them, so that they outlast the part's reloads. Applying
/// does nothing to a part that a newer request will replace.
class PartColors : public Shared
{
public:
    explicit PartColors(Ref<AvatarPartModelLoader> part) : part(part) {}

    // ---- The body
    void SetBodyDecalColor(const std::optional<Entites::BodyDecal>& decal, const std::optional<Entites::BodyColor>& color,
                           const std::optional<Entites::BodyParams>& params,
                           const std::optional<Entites::ColorfulColor>& colorful);
    void ApplyBodyDecalColor();
    void ReleaseDecalTextures();

    // ---- Colours that cycle
    Ref<GraphicUtility::DyeColorSwift> dyeColorSwift() const;  // added to the part's object when first needed; null without one
    void SetBodyColorSwift(bool colorSwiftEnable);
    void ApplyBodyColorSwift(int index, bool enable, float speed, std::vector<Color> colorList, int dyeArea, int lerpType);

    // ---- The part's effect materials, and the model's effects whose names begin with one of the stored names
    void SetEffectColor(const std::optional<Entites::EffectColor>& color, const std::optional<Entites::NameList>& particleNames);
    void ApplyEffectColor();
    void OnCanGetEffectTrans(EffectData* effect);
    static void SetEffectDyeColor(Material* mat, const Entites::EffectColor& color);

    // ---- The beard
    void SetBeardColor(const Vector4& color);
    void ApplyBeardColor();

private:
    void TakeOffEffectColor();
    void ApplyDecal(const std::vector<Ref<Material>>& materials);

    const Ref<AvatarPartModelLoader> part;
    Rare<Entites::BodyDecal> bodyDecal;
    Rare<Entites::BodyColor> bodyColor;
    Rare<Entites::BodyParams> bodyParams;
    std::optional<Entites::ColorfulColor> bodyColorfulColor;
    std::optional<Entites::EffectColor> effectColor;
    std::vector<std::string> effectParticleNames;
    std::vector<std::pair<Ref<Material>, PropertyValues>> dyedEffects;  // the materials of the model's effects, and how they were
    Vector4 beardColor{0, 0, 0, 1};
    std::string heldDecalPath, heldDecalNormalPath;
};

}
