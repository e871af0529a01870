#pragma once

#include "character/model/body/avatar_part_model_loader.h"
#include "entities/records/addon_records.h"
#include "entities/records/colorful_color.h"
#include "entities/records/hair_color.h"

namespace Draxen::Game
{

/// The loader of the hair, with the hair's dyes and the line at which a hat cuts it. Both outlast its reloads.
class HairPartModelLoader : public AvatarPartModelLoader
{
public:
    /// Without a balayage the last one stays.
    void SetHairColor(const std::optional<Entites::HairColor>& color, const std::optional<Entites::ColorfulColor>& colorful,
                      const std::optional<Entites::HairBalayageColor>& balayage);
    void ApplyHairColor();
    void SetHairHatLine(const Entites::HairInfo& hatLine);
    void SetForceHideHairDress(bool forceHide);
    void ApplyForceHideHairDress();

    const std::optional<Entites::HairColor>& lastHairColor() const { return hairColor; }

private:
    bool HasHatLine() const { return hairInfo.hairHeightCut > 0 || hairInfo.hairRotateDir != Vector3::Zero; }
    void DyeHair(Material& material) const;
    void ApplyHatLine(Material& material) const;
    void ApplyBalayage(Material& material) const;
    void DyeOrnament(Material& material) const;
    void ApplyColorfulDye(std::vector<Ref<Material>> hairMaterials);

    std::optional<Entites::HairColor> hairColor;
    std::optional<Entites::ColorfulColor> hairColorfulColor;
    std::optional<Entites::HairBalayageColor> hairBalayageColor;
    Entites::HairInfo hairInfo;
    bool forceHideHairDress = false;
};

}
