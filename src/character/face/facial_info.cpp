/*
 * Blends two customised faces into one and copies a face without its merge data.
 * `FacialInfo::Lerp` starts from a default face, mixes colours and numbers directly, sends HSV
 * vectors through `LerpHSVA` so that hues wrap, and hands the keyed maps to `LerpMap`, which calls
 * the blend of the entry's type. Things that can't be mixed, such as texture paths and the decal,
 * switch from one face to the other at one half. Mismatched faces are logged and blended as far as
 * they match. The makeup kinds are also described and registered here.
 */
#include "character/face/facial_info.h"

#include "core/game_log.h"
#include "host/object/describe.h"

namespace Draxen::Game
{

namespace
{

float WrapHue(float hue)
{
    return hue - std::floor(hue);
}

template <class K>
TextValue Shown(const K& key)
{
    // A scoped enum doesn't convert to a number by itself, so the log gets its integer value.
    if constexpr (std::is_enum_v<K>)
        return static_cast<int>(key);
    else
        return key;
}

template <class K, class V, class Blend>
OrderedMap<K, V> LerpMap(std::string_view what, const OrderedMap<K, V>& a, const OrderedMap<K, V>& b, float f, Blend blend)
{
    OrderedMap<K, V> result;
    // One map empty and the other not counts as a single mismatch: one message and an empty
    // result, not a message for each key.
    if (a.IsEmpty() != b.IsEmpty()) {
        GameLog::DevError("融合的脸一个有{0}数据，另一个没有", what);
        return result;
    }
    // Walks `a`, so the result has the order of `a`, which matters for bones. A key found only in
    // `a` is logged and dropped; one found only in `b` is dropped without a message.
    for (const auto& [key, value] : a) {
        if (const V* other = b.Find(key))
            result.Add(key, blend(value, *other, f));
        else
            GameLog::DevError("融合的脸一个有{0}:{1}，另一个没有", what, Shown(key));
    }
    return result;
}

}

FacialBone FacialBone::Lerp(const FacialBone& a, const FacialBone& b, float f)
{
    // A mismatch is only reported. The result still takes its id and types from `a`, and only the
    // value is blended.
    if (a.boneID != b.boneID) GameLog::DevError("融合的脸有boneID对不上");
    return {a.boneID, a.type, a.leftRightType, Vector3::Lerp(a.value, b.value, f)};
}

FacialTexture FacialTexture::Lerp(const FacialTexture& a, const FacialTexture& b, float f)
{
    if (a.maskType != b.maskType) GameLog::DevError("融合的脸有FacialTexture maskType对不上");
    // Paths can't be mixed, so both come from the same face; at exactly 0.5 that is `b`.
    const FacialTexture& nearer = f < 0.5f ? a : b;
    return {nearer.path, nearer.path2, a.maskType};
}

FacialSpark FacialSpark::Lerp(const FacialSpark& a, const FacialSpark& b, float f)
{
    // A clear right colour stands for "same as the main one". Without this, a face with one colour
    // would fade its right side towards clear when blended with a two-coloured face.
    const auto rightColor = [](const FacialSpark& s) {
        return s.sparkRightColor == Color::Clear ? s.sparkColor : s.sparkRightColor;
    };
    const auto rightPara = [](const FacialSpark& s) { return s.haveRight ? s.sparkRightPara : s.sparkPara; };
    // One face with right parameters is enough for the result to have them. The other face then
    // contributes its main parameters, and if neither has any, the right ones stay zero.
    const bool haveRight = a.haveRight || b.haveRight;
    return {.sparkColor = Color::Lerp(a.sparkColor, b.sparkColor, f),
            .sparkRightColor = Color::Lerp(rightColor(a), rightColor(b), f),
            .sparkPara = Vector3::Lerp(a.sparkPara, b.sparkPara, f),
            .sparkRightPara = haveRight ? Vector3::Lerp(rightPara(a), rightPara(b), f) : Vector3::Zero,
            .haveRight = haveRight};
}

Vector4 FacialInfo::LerpHSVA(const Vector4& hsva1, const Vector4& hsva2, float f)
{
    const float from = WrapHue(hsva1.x);
    float to = WrapHue(hsva2.x);
    // Moves the target by a whole turn when it is half a turn or more away. From 0.9 to 0.1 the
    // target becomes 1.1, so half-way is 1.0, which wraps to 0 and not to the opposite hue 0.5.
    if (to >= from + 0.5f)
        to -= 1;
    else if (to <= from - 0.5f)
        to += 1;
    Vector4 result = Vector4::Lerp(hsva1, hsva2, f);
    // Replaces the hue that the plain blend above computed without wrapping; the other three
    // components stay.
    result.x = WrapHue(Mathx::Lerp(from, to, f));
    return result;
}

FacialInfo FacialInfo::Lerp(const FacialInfo& a, const FacialInfo& b, float f)
{
    using Info = FacialInfo;
    Info result;
    // The loops go over member pointers. A new field must be added to the list of its kind, or the
    // blended face keeps the field's default.
    for (const auto color :
         {&Info::pupilColor, &Info::pupilRightColor, &Info::blusherColor, &Info::eyelineColor, &Info::eyelineRightColor})
        result.*color = Color::Lerp(a.*color, b.*color, f);
    for (const auto hsva : {&Info::eyebrowHSV, &Info::eyemakeupHSV, &Info::eyemakeupRightHSV, &Info::beardHSV, &Info::lipHSV})
        result.*hsva = LerpHSVA(a.*hsva, b.*hsva, f);
    for (const auto number : {&Info::eyeIrisSize, &Info::eyeDialtSize, &Info::eyeRightIrisSize, &Info::eyeRightDialtSize,
                              &Info::eyeballLightIntensity, &Info::lipNormalAddIntensity, &Info::lipSmoothness,
                              &Info::lipCubeIntensity, &Info::faceShapeAlbedoIntensity, &Info::faceShapeNormalIntensity})
        result.*number = Mathx::Lerp(a.*number, b.*number, f);

    // Taken whole, since a decal has paths and may be missing in either face.
    result.facialDecalData = f < 0.5f ? a.facialDecalData : b.facialDecalData;
    result.blendShapeWeightDic = LerpMap("blendshape", a.blendShapeWeightDic, b.blendShapeWeightDic, f, Mathx::Lerp);
    result.sparkDic = LerpMap("spark", a.sparkDic, b.sparkDic, f, FacialSpark::Lerp);
    result.boneDic = LerpMap("bone", a.boneDic, b.boneDic, f, FacialBone::Lerp);
    result.textureDic = LerpMap("texture", a.textureDic, b.textureDic, f, FacialTexture::Lerp);
    return result;
}

FacialInfo FacialInfo::DeepClone() const
{
    // Copies everything first and then empties the five merge members, so a new ordinary field is
    // copied without further work, while a new merge field must be cleared here.
    FacialInfo copy = *this;
    copy.mergeTextureDic.Clear();
    copy.mergeFacialDecals.clear();
    copy.mergeEyebrowTexPaths.clear();
    copy.mergeEyelashTexPaths.clear();
    copy.mergeEyebrowHSVs.clear();
    return copy;
}

void Describe(TypeBuilder<MAKE_UP_TYPE>& t)
{
    using enum MAKE_UP_TYPE;
    t.Name("Draxen.Game.FacialView.MAKE_UP_TYPE");
    t.Constant("DEFAULT", DEFAULT);
    t.Constant("EYEMAKEUP", EYEMAKEUP);
    t.Constant("BLUSHER", BLUSHER);
    t.Constant("EYEBROW", EYEBROW);
    t.Constant("FACE_IMAGE", FACE_IMAGE);
    t.Constant("PUPIL", PUPIL);
    t.Constant("LIPSTICK", LIPSTICK);
    t.Constant("BEARD", BEARD);
    t.Constant("HAIR", HAIR);
    t.Constant("EYELASH", EYELASH);
    t.Constant("FACE_DECAL", FACE_DECAL);
    t.Constant("EYELID", EYELID);
    t.Constant("EYE_LINE", EYE_LINE);
    t.Constant("SKIN_COLOR", SKIN_COLOR);
    t.Constant("MOUTH_NORMAL", MOUTH_NORMAL);
    t.Constant("MOUTH_ADD", MOUTH_ADD);
    t.Constant("FACE_SHAPE", FACE_SHAPE);
}

static const Registered<MAKE_UP_TYPE> registered;

}
