/*
 * Keeps the record of what the face wears, in facialInfo, and releases textures that the record no
 * longer names. The makeup setters store paths, colours and numbers for ApplyColorAndTextureChange
 * to use; SetNormalDiffuseTexture and SetPupilParams also write to the materials at once. A
 * replaced makeup texture is released immediately if it only fed the merge. If a material shows it
 * directly, it waits in makeup.replacedPaths until ReleaseReplacedTextures runs after the next
 * makeup is in place.
 */
#include "character/face/facial_view.h"

#include "character/appearance/character_util.h"
#include "character/face/facial_merge_tex_view.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"

#include <algorithm>
#include <variant>

namespace Draxen::Game
{

using enum MAKE_UP_TYPE;

namespace
{

/// Materials use these directly, so they stay loaded after the merge.
constexpr std::string_view texCountStrArray[] = {"eyelash", "eyebrow", "eyeball", "decal"};

using ColorField = std::variant<std::monostate, Vector4 FacialInfo::*, Color FacialInfo::*>;

struct KindColor {
    MAKE_UP_TYPE kind;
    ColorField left, right;  // without a right one, the first is for the whole face
};
// Some kinds are stored as HSV vectors and others as colours; Store picks the right form from the
// member pointer's type. Kinds without a row have no colour to set.
constexpr KindColor KindColors[] = {{EYEMAKEUP, &FacialInfo::eyemakeupHSV, &FacialInfo::eyemakeupRightHSV},
                                    {BLUSHER, &FacialInfo::blusherColor, {}},
                                    {EYEBROW, &FacialInfo::eyebrowHSV, {}},
                                    {PUPIL, &FacialInfo::pupilColor, &FacialInfo::pupilRightColor},
                                    {LIPSTICK, &FacialInfo::lipHSV, {}},
                                    {BEARD, &FacialInfo::beardHSV, {}},
                                    {EYE_LINE, &FacialInfo::eyelineColor, &FacialInfo::eyelineRightColor}};

// An empty field matches neither branch and stores nothing, so callers need not check whether a
// right one exists.
void Store(FacialInfo& info, const ColorField& field, const Vector4& value)
{
    if (const auto* hsva = std::get_if<Vector4 FacialInfo::*>(&field)) info.** hsva = value;
    if (const auto* rgba = std::get_if<Color FacialInfo::*>(&field)) info.** rgba = {value.x, value.y, value.z, value.w};
}

// An unknown side counts as the right one.
bool TakesLeft(int leftRightType)
{
    // The middle type passes this test and the one for the right, so a value for the whole face
    // can go to both sides.
    return leftRightType == CharacterUtil::FACIAL_MIDDLE_TYPE || leftRightType == CharacterUtil::FACIAL_LEFT_TYPE;
}
bool TakesRight(int leftRightType)
{
    return leftRightType != CharacterUtil::FACIAL_LEFT_TYPE;
}

}

// ---- Textures

void FacialView::SetMakeUpTexture(std::string_view texturePath, MAKE_UP_TYPE maskType, int leftRightType)
{
    // Creates the entry if the kind is new. Its maskType has to be set as well, because that is
    // what the merger's slot is chosen by.
    FacialTexture& entry = facialInfo.textureDic[maskType];
    entry.maskType = maskType;
    RecordTexture(entry, texturePath, leftRightType);
}

void FacialView::SetMakeUpTextureArray(const std::vector<std::string>& texturePaths, MAKE_UP_TYPE maskType, int leftRightType)
{
    if (!texturePaths.empty()) {
        std::vector<FacialTexture>& faces = facialInfo.mergeTextureDic[maskType];
        // The index is the face: 0 is the first, 1 the second. The list grows but does not shrink,
        // so after two paths an array of one replaces only the first face's.
        if (faces.size() < texturePaths.size()) faces.resize(texturePaths.size(), {{}, {}, maskType});
        for (size_t i = 0; i < texturePaths.size(); ++i) RecordTexture(faces[i], texturePaths[i], leftRightType);
        return;
    }

    std::vector<FacialTexture>* faces = facialInfo.mergeTextureDic.Find(maskType);
    if (!faces) return;
    for (FacialTexture& entry : *faces) (TakesLeft(leftRightType) ? entry.path : entry.path2).clear();
    // The kind goes only when both sides of every face are empty. Removing the last kind also
    // matters to SetMakeUpTextureInner, which takes a non-empty dictionary as a sign that two
    // faces are being merged.
    if (std::ranges::all_of(*faces, [](const FacialTexture& entry) { return entry.path.empty() && entry.path2.empty(); }))
        facialInfo.mergeTextureDic.Remove(maskType);
}

void FacialView::SetNormalDiffuseTexture(std::string_view diffusePath, std::string_view normalPath, MAKE_UP_TYPE maskType)
{
    // The diffuse path goes first and the normal path second, the order in which WriteToFace and
    // WriteToMerger read them.
    FacialTexture& entry = facialInfo.textureDic[maskType];
    entry.maskType = maskType;
    ReplacePath(entry.path, diffusePath);
    ReplacePath(entry.path2, normalPath);
    SetMakeUpTextureInner(maskType);
}

void FacialView::RecordTexture(FacialTexture& entry, std::string_view path, int leftRightType)
{
    // A middle texture covers the whole face, so the right path is emptied: an entry of (a, b)
    // given c becomes (c, empty). A left or right texture leaves the other side alone.
    ReplaceMakeupPath(TakesLeft(leftRightType) ? entry.path : entry.path2, path);
    if (leftRightType == CharacterUtil::FACIAL_MIDDLE_TYPE) ReplaceMakeupPath(entry.path2, {});
}

/// A texture that a material shows directly is released only after the next makeup has replaced it there.
void FacialView::ReplaceMakeupPath(std::string& path, std::string_view newPath)
{
    // The exchange leaves the path empty, so ReplacePath has nothing of the old texture to
    // release. An eyebrow path is parked here, while a lipstick path goes straight to its release.
    if (path != newPath && !IsTexOnlyUseOnce(path)) makeup.replacedPaths.push_back(std::exchange(path, {}));
    ReplacePath(path, newPath);
}

void FacialView::ReplacePath(std::string& path, std::string_view newPath) const
{
    // Setting the same path again must not release a texture that is still recorded.
    if (path == newPath) return;
    ReleaseTexture(path);
    path = newPath;
}

Texture* FacialView::LoadTexture(std::string_view path) const
{
    // Loading and releasing both go by instanceID and path, so the same pair has to be used for
    // each.
    return CharacterUtil::GetTextureByID(instanceID, path).Get();
}

/// The merger releases its own, which may be recorded as the bare face, too.
void FacialView::ReleaseTexture(std::string_view path) const
{
    if (!facialMergeTexView || !facialMergeTexView->Holds(path)) CharacterUtil::RemoveAssetByID(instanceID, path);
}

/// Those of the single face, then those of the merged faces.
std::vector<const FacialTexture*> FacialView::makeupTextures() const
{
    // The pointers lead into the dictionaries and are valid only until one of them changes.
    std::vector<const FacialTexture*> entries;
    for (const auto& [kind, entry] : facialInfo.textureDic) entries.push_back(&entry);
    for (const auto& [kind, faces] : facialInfo.mergeTextureDic) {
        for (const FacialTexture& entry : faces) entries.push_back(&entry);
    }
    return entries;
}

bool FacialView::IsTexOnlyUseOnce(std::string_view path)
{
    // Looks for the words anywhere in the path, folders included, and minds upper and lower case.
    // A path with "eyebrow" in it gives false, one with none of the words gives true, and so does
    // an empty one.
    return std::ranges::none_of(texCountStrArray, [&](std::string_view word) { return path.find(word) != path.npos; });
}

void FacialView::ReleaseMergedTextures()
{
    // The paths stay recorded, so a later apply can load the textures again.
    for (const FacialTexture* entry : makeupTextures()) {
        for (const std::string& path : {entry->path, entry->path2}) {
            if (IsTexOnlyUseOnce(path)) ReleaseTexture(path);
        }
    }
}

std::vector<std::string_view> FacialView::recordedPaths() const
{
    // The views point into facialInfo's own strings, so the list must be used before the record
    // changes. It can hold empty paths and duplicates.
    std::vector<std::string_view> paths;
    const auto addDecal = [&](const std::optional<FacialDecal>& decal) {
        if (decal) paths.insert(paths.end(), {decal->path, decal->normalPath});
    };
    addDecal(facialInfo.facialDecalData);
    std::ranges::for_each(facialInfo.mergeFacialDecals, addDecal);
    for (const FacialTexture* entry : makeupTextures()) paths.insert(paths.end(), {entry->path, entry->path2});
    std::ranges::copy(facialInfo.mergeEyebrowTexPaths, std::back_inserter(paths));
    std::ranges::copy(facialInfo.mergeEyelashTexPaths, std::back_inserter(paths));
    return paths;
}

/// Keeps the pupils' textures while there are eyes: the face can be removed without them.
void FacialView::ReleaseAllTextures()
{
    const FacialTexture* shown = eyeballRenderer ? facialInfo.textureDic.Find(PUPIL) : nullptr;
    for (const std::string_view path : recordedPaths()) {
        if (!shown || (path != shown->path && path != shown->path2)) ReleaseTexture(path);
    }
}

void FacialView::ReleaseReplacedTextures()
{
    const std::vector<std::string_view> recorded = recordedPaths();
    // Empties the list while the loop runs over the old contents. A path that was replaced and
    // then chosen again, as in a, b, a, is recorded once more and must stay loaded.
    for (const std::string& path : std::exchange(makeup.replacedPaths, {})) {
        if (!std::ranges::count(recorded, path)) ReleaseTexture(path);
    }
}

/// Without a merged normal map the skin needs that of the bare face, which was released with the merge's inputs.
void FacialView::RestoreNormalMap()
{
    const FacialTexture* bare = facialInfo.textureDic.Find(DEFAULT);
    Texture* const normal = bare ? LoadTexture(bare->path2) : nullptr;
    // If the texture is missing, the skin keeps the normal map it has.
    if (!normal) return;
    for (const Ref<Material>& skin : skinMaterials()) skin->SetTexture(CharacterUtil::SHADER_BUMP_TEX, normal);
}

// ---- Colours and numbers

void FacialView::SetMakeUpColorByMakeupType(MAKE_UP_TYPE type, const Vector4& color, int leftRightType)
{
    const KindColor* row = std::ranges::find(KindColors, type, &KindColor::kind);
    if (row == std::end(KindColors)) return;
    const bool hasSides = !std::holds_alternative<std::monostate>(row->right);
    // Kinds with a single field ignore the side: a blusher colour sent for the right is stored in
    // blusherColor, and the second Store does nothing. A middle pupil colour goes to both eyes.
    if (!hasSides || TakesLeft(leftRightType)) Store(facialInfo, row->left, color);
    if (TakesRight(leftRightType)) Store(facialInfo, row->right, color);
}

void FacialView::SetSparkColorByMakeupType(MAKE_UP_TYPE type, const Color& sparkColor, int leftRightType)
{
    // WriteSparkle reads only these three kinds. Checking first also keeps the lookup below from
    // creating a record for another kind.
    if (type != EYEMAKEUP && type != BLUSHER && type != LIPSTICK) return;
    FacialSpark& spark = facialInfo.sparkDic[type];
    if (TakesLeft(leftRightType)) spark.sparkColor = sparkColor;
    if (TakesRight(leftRightType)) spark.sparkRightColor = sparkColor;
}

void FacialView::SetSparkParaByMakeupType(MAKE_UP_TYPE type, float size, float intensity, float density, int leftRightType)
{
    FacialSpark& spark = facialInfo.sparkDic[type];
    // A middle call stores the left parameters only and clears haveRight, which makes WriteSparkle
    // copy them to the right eye.
    spark.haveRight = leftRightType != CharacterUtil::FACIAL_MIDDLE_TYPE;
    (TakesLeft(leftRightType) ? spark.sparkPara : spark.sparkRightPara) = {size, intensity, density};
}

void FacialView::SetFaceShapeParams(float faceShapeAlbedoDepth, float faceShapeNormalDepth)
{
    // Recorded only; RefreshFacialCombineView passes both values to the merger's layers.
    facialInfo.faceShapeAlbedoIntensity = faceShapeAlbedoDepth;
    facialInfo.faceShapeNormalIntensity = faceShapeNormalDepth;
}

/// An iris size of 0 has no reciprocal: the iris stays as it is.
void FacialView::SetPupilParams(float eyeIrisSize, float eyeDialtSize, float intensity, int leftRightType)
{
    const auto store = [&](float& iris, float& dilation) {
        // Stored as a reciprocal: a size of 2 becomes 0.5. The dilation is stored unchanged, even
        // when the iris is skipped.
        if (eyeIrisSize != 0) iris = 1 / eyeIrisSize;
        dilation = eyeDialtSize;
    };
    facialInfo.eyeballLightIntensity = intensity;
    if (TakesLeft(leftRightType)) store(facialInfo.eyeIrisSize, facialInfo.eyeDialtSize);
    // Names both types instead of using TakesRight, so an unknown side changes neither eye here.
    // The light intensity above is shared by both eyes and is stored in any case.
    if (leftRightType == CharacterUtil::FACIAL_MIDDLE_TYPE || leftRightType == CharacterUtil::FACIAL_RIGHT_TYPE)
        store(facialInfo.eyeRightIrisSize, facialInfo.eyeRightDialtSize);
    SetEyeballsColorAndTex();
}

}
