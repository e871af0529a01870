#pragma once

#include "entities/records/body_records.h"
#include "entities/records/colorful_color.h"
#include "entities/records/effect_color.h"
#include "entities/records/hair_color.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::Entites
{

/// A character assembled from parts: the parts' models, and the records that dress them.
class ModelInfo : public Shared
{
public:
    int physique = 0;  // the body type, which is the model id of the assembled body
    int modelSubId = 0;
    int body = 0, face = 0, hair = 0, eyeball = 0;
    std::string bodyEffect, hairEffect;
    bool forceHideFoxEar = false;

    std::optional<SkinInfo> skinInfo;
    std::optional<HairColor> hairColor;
    std::optional<BodyDecal> bodyDecal;
    std::optional<BodyColor> bodyColor;
    std::optional<BodyParams> bodyParams;
    std::optional<ColorfulColor> bodyColorfulColor;

    // `CopyTo` and `DeepClone` leave these out.
    std::optional<HairBalayageColor> hairBalayageColor;
    std::optional<ColorfulColor> hairColorfulColor;
    std::optional<EffectColor> bodyEffectColor, hairEffectColor;
    std::optional<NameList> bodyEffectParticleNames, hairEffectParticleNames;
    std::optional<NpcMakeUp> npcMakeUp;

    void Inflate();        // not the records
    void Deflate() const;  // the six model ids
    void CopyTo(ModelInfo& dest) const;
    Held<ModelInfo> DeepClone() const;

    // Both make a missing record with its defaults, also when they read nothing.
    void InflateHairColor(uint64_t mask);
    void InflateSkinInfo(bool fromLua);

    static void Describe(TypeBuilder<ModelInfo>& t);
};

}
