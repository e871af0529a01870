#pragma once

#include "character/appearance/arrival_counter.h"
#include "character/face/facial_info.h"
#include "entities/names.h"
#include "host/object/event.h"
#include "host/object/object.h"

#include <span>

namespace LuaCSMemory
{
class LuaArrAccess;
}
namespace Draxen::Face
{
class FacialAdjustView;
class FacialGridView;
class FacialMergeTexView;
}

namespace Draxen::Game
{

class FacialConstraintView;

/// Shapes and paints the face of one character. Scripts record bones and makeup first, and then apply them.
/// A `leftRightType` is 0 for both sides, 1 for the left and 2 for the right.
class FacialView : public Shared
{
public:
    static constexpr int MaxMergedFaces = 64;

    FacialView();
    ~FacialView() override;

    bool isInitialize = false, isNeedInitialize = false;
    bool isDefaultMakeup = false, isDefaultBone = false;  // show the plain face, whatever is recorded
    bool isFaceAsyncReady = false;                        // the recorded makeup has been merged
    int combineTextureSize = 0;
    FacialInfo facialInfo;
    Held<Face::FacialAdjustView> facialAdjustView;
    Held<Face::FacialMergeTexView> facialMergeTexView;  // null after `OnDestroyView`

    // ---- Life, in the order in which the model view calls
    void SetConstraintView(FacialConstraintView* view);
    void SetInitializeData(bool facialMode, bool highFacial, bool defaultMakeup, bool defaultBone, bool forceSync,
                           int textureSize);
    void Initialize(ShaderView* sv, SkeletonView* skeleton, int physique, int faceModelId, int modelInstanceId);
    void SetFace(SkinnedMeshRenderer* face, int faceModelId);
    void SetEyeballs(SkinnedMeshRenderer* eyeballs);
    void LateUpdate();
    void OnDestroyView();
    static void ClearCacheWhenChangeScene();

    bool IsInitRender(bool isFace) const;  // the face, or else the eyeballs, can be written to
    void SetShowDefaultFace(bool isDefaultFace) { SetShowDefaultMakeupAndBone(isDefaultFace, isDefaultFace); }
    void SetShowDefaultMakeupAndBone(bool defaultMakeup, bool defaultBone);

    // ---- Shape
    static int GetFacialViewBoneID(int boneID, int type, uint16_t side);
    void SetBoneWithBoneID(int boneID, int type, Vector3 value, uint16_t leftRightType);
    /// A bone key and three numbers for each record. A count of 0 forgets all records; one that the arrays can't hold throws.
    void SetAllBoneWithBoneIDKey(const LuaCSMemory::LuaArrAccess* keys, const LuaCSMemory::LuaArrAccess* values, int count);
    void ApplyBoneChange();
    void GetEyeBallRotateOffset(Vector3& left, Vector3& right) const;
    void SetBlendShapeController(std::string_view name, float weight);
    void RefreshBlendShapeController(SkinnedMeshRenderer* face);

    // A listener is held once, however often it is registered.
    void RegisterFaceBoneChange(Callback<void()> callback);
    void UnregisterFaceBoneChange(const Callback<void()>& callback) { OnBoneDataChange.Remove(callback); }
    void RegisterBlendShapeChange(Callback<void(int index, float weight)> callback);
    void UnregisterBlendShapeChange(const Callback<void(int, float)>& callback) { OnBlendShapeChange.Remove(callback); }

    // ---- Picking. Outside the customisation mode only the two operations of dragging answer.
    void InitFacialGrid(SkeletonView* skeleton, int physicID);
    void SetGridActive(bool active, bool isImediate);
    void SetGridValue(int value, Transform* avatarTran);
    int GetGridValue(Vector2 screenPos);
    Ref<Transform> GetAvatarByID(int boneID, int leftRight) const;
    int GetClosetAvatarBoneID(Vector2 screenPos) const;
    int GetDragLeftRightType(Vector2 screenPos);
    Vector3 DragAvatarWithBoneID(int boneID, int leftRight, Vector2 movePos) const;  // the value of a move record

    // ---- Makeup that waits for `ApplyColorAndTextureChange`
    void SetMakeUpTexture(std::string_view texturePath, MAKE_UP_TYPE maskType, int leftRightType);
    void SetMakeUpTextureArray(const std::vector<std::string>& texturePaths, MAKE_UP_TYPE maskType, int leftRightType);
    void SetMakeUpColorByMakeupType(MAKE_UP_TYPE type, const Vector4& color, int leftRightType);
    void SetSparkColorByMakeupType(MAKE_UP_TYPE type, const Color& sparkColor, int leftRightType);
    void SetSparkParaByMakeupType(MAKE_UP_TYPE type, float size, float intensity, float density, int leftRightType);
    void SetFaceShapeParams(float faceShapeAlbedoDepth, float faceShapeNormalDepth);

    void ApplyColorAndTextureChange();  // loads the textures, and merges them when the last has arrived
    void RefreshFacialCombineView();
    void SetFacialTextureCombineSetting(bool isNeedNormal);
    static bool IsTexOnlyUseOnce(std::string_view path);  // it only feeds the merge

    // ---- Makeup that shows at once
    void SetNormalDiffuseTexture(std::string_view diffusePath, std::string_view normalPath, MAKE_UP_TYPE maskType);
    void SetLipParams(float lipsmoothess, float lipCubeIntensity, float lipNormalAddIntensity);
    void SetPupilParams(float eyeIrisSize, float eyeDialtSize, float intensity, int leftRightType);
    void SetPupilIrisByScale(float scale);
    void SetEyeballsColorAndTex();
    void SetSkinColor(const Color& newSkinColor);
    void RefreshSkinColorColor(bool needBlit);
    void SetDecalTexture(std::string_view texturePath, std::string_view normalPath);
    void SetDecalPara(Vector2 pos, float scale, float rotate, const Vector4& color, bool isStaticColor);
    void RefreshDecal();

    // ---- A merge of faces. Switch it on first. An index outside [0, MaxMergedFaces) throws.
    bool facialMergeIncludeDecal = false;
    std::vector<float> facialMergeFactorTarget{1, 0}, facialMergeFactor{1, 0};  // by face; the shader gets the second
    float facialMergeFactorTransitionTime = 0.2f;                               // seconds from 0 to 1

    void SetIsInFacialMerge(bool on);
    void SetTextureMergeWeights(std::vector<float> weights);  // the textures follow with the next application
    void SetFacialMergeDecalTexture(int index, std::string_view texturePath, std::string_view normalPath);
    void SetFacialMergeDecalPara(int index, Vector2 pos, float scale, float rotate, const Vector4& color, bool isStaticColor);
    void ApplyFacialMergeDecal();
    void SetFacialMergeMakeupByMakeupType(int index, MAKE_UP_TYPE type, std::string_view texturePath, const Vector4& color);
    void ApplyFacialMergeMakeup();

    static void Describe(TypeBuilder<FacialView>& t);

private:
    using Materials = std::vector<Ref<Material>>;

    void ClearFaceRenderer();
    void DestroyHelpers();
    std::span<const Ref<Material>> RuntimeMaterials(Renderer* renderer) const;  // may have empty slots; allocates nothing
    bool hasFaceMaterials() const;
    Materials faceMaterials() const;
    Materials skinMaterials() const;

    // Shape
    void InitAdjustView();
    void MoveHandles();
    void RefreshConstraints();

    // Textures
    Texture* LoadTexture(std::string_view path) const;
    void ReleaseTexture(std::string_view path) const;
    void ReplacePath(std::string& path, std::string_view newPath) const;
    void RecordTexture(FacialTexture& entry, std::string_view path, int leftRightType);
    void ReplaceMakeupPath(std::string& path, std::string_view newPath);
    std::vector<const FacialTexture*> makeupTextures() const;
    std::vector<std::string_view> recordedPaths() const;
    void ReleaseAllTextures();
    void ReleaseMergedTextures();
    void ReleaseReplacedTextures();
    void RestoreNormalMap();

    // Applying makeup
    void ApplyDefaultMakeup();
    void OnMakeupTextureArrived(const std::string& path, Ref<Object>);
    void OnFinishMakeupTextureCallBack();
    void SetMakeUpTextureInner(MAKE_UP_TYPE maskType);
    const FacialTexture* FindMergeEntry(MAKE_UP_TYPE maskType, size_t face) const;
    bool HasTexturePath(MAKE_UP_TYPE maskType) const;
    void WriteToFace(MAKE_UP_TYPE maskType, Texture* texture, Texture* texture2);
    void WriteToMerger(MAKE_UP_TYPE kind, Texture* texture, Texture* texture2, const FacialTexture* secondFace);
    void WriteSparkle(Material& skin) const;

    // Decals and merging
    void RecordDecalPaths(FacialDecal& decal, std::string_view texturePath, std::string_view normalPath) const;
    void PlaceDecal();
    void ShowFaceChanges() const;
    bool CheckIsInFacialMerge(std::string_view operation) const;
    void RefreshTextureMergeWeights();
    void UpdateFacialMergeFactor();

    Event<> OnBoneDataChange;
    Event<int, float> OnBlendShapeChange;

    Ref<ShaderView> shaderView;
    Ref<SkeletonView> skeletonView;
    Ref<FacialConstraintView> constrainView;
    Held<Face::FacialGridView> facialGridView;  // from its first use on
    Ref<SkinnedMeshRenderer> faceRenderer, eyeballRenderer;
    int physiqueId = 0, modelId = 0;
    int instanceID = 0;         // of the model, which holds the textures
    bool isFacialMode = false;  // the player is customising: handles and textures stay
    bool isHighFacial = false, isForceSync = false;

    struct {
        bool isBoneChange = false;   // since the last application
        bool isClearAvatar = false;  // the handles have been removed
        OrderedMap<std::string, int> blendShapeIndexDic;
    } shape;

    struct {
        ArrivalCounter textures;
        int isClearMakeupCount = -1;             // late updates until the merge's inputs are released; -1 is idle
        std::vector<std::string> replacedPaths;  // of textures that a material still shows
        Color skinColor = Color::White;
    } makeup;

    struct {
        bool isOn = false;
        std::vector<float> weights{1, 0};
    } merge;
};

}
