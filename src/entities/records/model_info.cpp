/*
 * Moves a character's part models between the shared slot array and a ModelInfo, copies them
 * between objects and exposes them to scripts. Inflate reads only the plain fields; the optional
 * records are filled one by one through their own Inflate calls, made on first use and dropped by
 * their Clear methods. DeepClone relies on CopyTo, so a field added to the class reaches clones
 * only if it is added there.
 */
#include "entities/records/model_info.h"

#include "entities/records/slots.h"
#include "host/object/describe.h"

namespace Draxen::Entites
{

void ModelInfo::Inflate()
{
    const Slots& slots = *Arrays().modelInfoAcc;
    physique = slots.GetInt(1);
    modelSubId = slots.GetInt(2);
    body = slots.GetInt(3);
    face = slots.GetInt(4);
    hair = slots.GetInt(5);
    eyeball = slots.GetInt(6);
    bodyEffect = slots.GetString(7);
    forceHideFoxEar = slots.GetBool(8);
    hairEffect = slots.GetString(9);
}

void ModelInfo::Deflate() const
{
    Slots& slots = *Arrays().modelInfoAcc;
    int slot = 1;
    // The list's order is the slot order that Inflate reads: physique goes to slot 1, eyeball to
    // slot 6.
    for (const int model : {physique, modelSubId, body, face, hair, eyeball}) slots.SetInt(slot++, model);
}

// Assigning an absent record also drops the one in dest. The records that are not listed stay as
// dest has them, while a clone, being new, has none of them.
void ModelInfo::CopyTo(ModelInfo& dest) const
{
    dest.physique = physique;
    dest.modelSubId = modelSubId;
    dest.body = body;
    dest.face = face;
    dest.hair = hair;
    dest.eyeball = eyeball;
    dest.bodyEffect = bodyEffect;
    dest.hairEffect = hairEffect;
    dest.forceHideFoxEar = forceHideFoxEar;
    dest.skinInfo = skinInfo;
    dest.hairColor = hairColor;
    dest.bodyDecal = bodyDecal;
    dest.bodyColor = bodyColor;
    dest.bodyParams = bodyParams;
    dest.bodyColorfulColor = bodyColorfulColor;
}

Held<ModelInfo> ModelInfo::DeepClone() const
{
    const Held<ModelInfo> clone = Make<ModelInfo>();
    CopyTo(*clone);
    return clone;
}

void ModelInfo::InflateHairColor(uint64_t mask)
{
    Ensure(hairColor).Inflate(mask);
}

void ModelInfo::InflateSkinInfo(bool fromLua)
{
    SkinInfo& skin = Ensure(skinInfo);
    // Without fromLua an existing record keeps its values.
    if (fromLua) skin.Inflate();
}

// The member pointer is a template argument so that the lambdas can use it without capturing
// anything.
template <auto record>
static void DescribeRecord(TypeBuilder<ModelInfo>& t, const char* inflate, const char* clear)
{
    // A record that exists is refilled in place, so whatever its Inflate skips keeps the earlier
    // value.
    t.Method(inflate, [](ModelInfo& info) { Ensure(info.*record).Inflate(); });
    t.Method(clear, [](ModelInfo& info) { (info.*record).reset(); });
}

// An area can only be added to a record that is there: before the matching Inflate call both
// methods do nothing.
template <auto cycling>
static void DescribeAreas(TypeBuilder<ModelInfo>& t, const char* addOne, const char* clearAll)
{
    t.Method(addOne, [](ModelInfo& info) {
        if (info.*cycling) (info.*cycling)->AddOneAreaColorfulColor();
    });
    t.Method(clearAll, [](ModelInfo& info) {
        if (info.*cycling) (info.*cycling)->ClearAllAreaColor();
    });
}

void ModelInfo::Describe(TypeBuilder<ModelInfo>& t)
{
    t.Name("Draxen.Entites.ModelInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("physique", &ModelInfo::physique);
    t.Field("modelSubId", &ModelInfo::modelSubId);
    t.Field("body", &ModelInfo::body);
    t.Field("face", &ModelInfo::face);
    t.Field("hair", &ModelInfo::hair);
    t.Field("eyeball", &ModelInfo::eyeball);
    t.Method("Deflate", &ModelInfo::Deflate);
    t.Method("DeepClone", &ModelInfo::DeepClone);

    t.Method("InflateHairColor", [](ModelInfo& info, double mask) {
        // 2^64 - 1 arrives as 2^64, which no integer holds: it means all slots.
        if (!(std::abs(mask) < 0x1p63)) return info.InflateHairColor(mask > 0 ? ~0ull : 0);
        // Going through a signed integer lets negative masks keep their bits: -1 becomes all 64
        // ones and -2 all but slot 0. NaN fails the range test above and ends as 0.
        info.InflateHairColor(static_cast<uint64_t>(static_cast<int64_t>(mask)));
    });
    t.Method("ClearHairColor", [](ModelInfo& info) { info.hairColor.reset(); });
    t.Method("InflateSkinInfo", &ModelInfo::InflateSkinInfo);
    t.Method("ClearSkinInfo", [](ModelInfo& info) { info.skinInfo.reset(); });
    DescribeRecord<&ModelInfo::hairBalayageColor>(t, "InflateHairBalayageColor", "ClearHairBalayageColor");
    DescribeRecord<&ModelInfo::bodyDecal>(t, "InflateBodyDecal", "ClearBodyDecal");
    DescribeRecord<&ModelInfo::bodyColor>(t, "InflateBodyColor", "ClearBodyColor");
    DescribeRecord<&ModelInfo::bodyParams>(t, "InflateBodyParam", "ClearBodyParam");
    DescribeRecord<&ModelInfo::npcMakeUp>(t, "InflateNpcMakeup", "ClearNpcMakeup");
    DescribeRecord<&ModelInfo::bodyColorfulColor>(t, "InflateBodyColorfulColor", "ClearBodyColorfulColor");
    DescribeRecord<&ModelInfo::hairColorfulColor>(t, "InflateHairColorfulColor", "ClearHairColorfulColor");
    DescribeRecord<&ModelInfo::bodyEffectColor>(t, "InflateBodyEffectColor", "ClearBodyEffectColor");
    DescribeRecord<&ModelInfo::hairEffectColor>(t, "InflateHairEffectColor", "ClearHairEffectColor");
    DescribeRecord<&ModelInfo::bodyEffectParticleNames>(t, "InflateBodyEffectParticleNames", "ClearBodyEffectParticleNames");
    DescribeRecord<&ModelInfo::hairEffectParticleNames>(t, "InflateHairEffectParticleNames", "ClearHairEffectParticleNames");
    DescribeAreas<&ModelInfo::bodyColorfulColor>(t, "AddOneAreaBodyColorfulColor", "ClearAllAreaBodyColorfulColor");
    DescribeAreas<&ModelInfo::hairColorfulColor>(t, "AddOneAreaHairColorfulColor", "ClearAllAreaHairColorfulColor");
}

static const Registered<ModelInfo> registered;

}
