#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/object/object.h"
#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"

#include <array>

namespace Draxen::Face
{

/// Bakes the makeup of a player's face into two render textures, albedo and normal map, which replace the skin's own.
class FacialMergeTexView : public Shared
{
public:
    static constexpr std::string_view ALBEDO_TEX_NAME = "FacialDiffuseTex", NORMAL_TEX_NAME = "FacialNormalTex";
    static constexpr std::string_view SHADER_LOW_MODE_KEYWORD = "_LOW_MODE", SHADER_LEFT_RIGHT_KEYWORD = "_LEFT_RIGHT_ON",
                                      SHADER_BEARD_KEYWORD = "_BEARD_ON", SHADER_MOUTH_NORMAL_ADD_KEYWORD = "_MOUTH_NORMAL_ADD",
                                      SHADER_MERGE_TWO_FACE = "_MERGE_TWO_FACE", SHADER_NPC_KEYWORD = "_NPC_ON",
                                      SHADER_DECAL_KEYWORD = "_DECAL_ON", SHADER_WRINKLE_KEYWORD = "_WRINKLE_ON";

    /// What was last written to the merge material. It outlasts that material, for inspecting a finished face.
    struct MaterialParamsCache {
        PropertyValues values;
        Keywords keywords;

        void ApplyToMaterial(Material* material) const;
    };

    bool isInit = false;                    // the material, the base textures and the targets are there
    std::array<Ref<RenderTexture>, 2> RTs;  // albedo and normal map
    MaterialParamsCache paramCache;

    // ---- Life
    /// Loads what a face needs, unless that face is loading or ready already. `isZOVI` is the customisation mode.
    void Init(int instanceId, int physicID, int modelID, int textureSize, bool isZOVI, bool isHighQuality, bool isForceSync);
    void RegistInitCallback(Callback<void()> callback);  // runs each time the view becomes ready; held once
    void SetIsNeedNormal(bool needNormal);
    bool GetIsNeedNormal() const { return isNeedNormal; }
    void InitRT(bool needNormal);
    void DestroyRT();
    void UnloadUnuseResource();  // releases the inputs and ends a load; the targets keep the last merge
    void DestroyView();

    // ---- Merging. All refuse until the view is ready.
    bool BlitAndSet(Material& target);
    void BlitDiffuseAndSet(Material& target);
    void BlitNormalAndSet(Material& target);
    void BlitDiffuse();
    bool CheckMaterialValid() const;
    void RefreshTextureAlphaIfNone();  // switches off the layers that have no mask

    // ---- The layers. Nothing is written before the material is there. A "merge target" is the second face's texture.
    void SetTexture(int physicID, int modelID, Texture* albedoTex, Texture* normalTex);
    void SetAlbedoTexture(Texture* texture);
    void SetDiffuse(Texture* texture) { SetAlbedoTexture(texture); }
    void SetMainColor(const Color& color);
    Color GetMainColor() const;

    void SetEyeIrisMaskTex(Texture* texture);
    void SetEyeIrisColor(const Color& color);
    void SetEyeMakeUpTexture(Texture* texture);
    void SetEyeMakeUpRightTexture(Texture* texture);
    void SetEyeMakeUpTextureMergeTarget(Texture* texture);
    void SetEyeMakeUpRightTextureMergeTarget(Texture* texture);
    void SetEyeMakeUpHSV(const Vector4& HSV, const Vector4& HSVRight);
    void SetEyeLineTex(Texture* texture);
    void SetEyeLineRightTex(Texture* texture);
    void SetEyeLineTexMergeTarget(Texture* texture);
    void SetEyeLineRightTexMergeTarget(Texture* texture);
    void SetEyeLineColor(const Color& eyeLineColor, const Color& eyeLineRightColor);
    void SetEyeLidNormalTex(Texture* texture);  // these two wait until the view is ready
    void SetEyeLidNormalTexMergeTarget(Texture* texture);

    void SetBlusherMakeUpTexture(Texture* texture);  // or a beard
    void SetBlusherMakeUpTextureMergeTarget(Texture* texture);
    void SetBlusherColor(const Color& color);
    void SetBeardHSV(const Vector4& hsv);

    void SetLipMakeUpTexture(Texture* texture);
    void SetLipMakeUpTextureMergeTarget(Texture* texture);
    void SetLipHSV(const Vector4& hsv);
    void SetLipNormalTexture(Texture* texture);
    void SetLipNormalTextureMergeTarget(Texture* texture);
    void SetLipNormalDepth(float depth);
    void SetLipNormalAddTexture(Texture* texture);  // null switches the layer off, and so does a depth of 0
    void SetLipNormalAddTextureMergeTarget(Texture* texture);
    void SetLipNormalAddDepth(float depth);

    void SetFaceShapeTexture(Texture* albedoMask, Texture* normalMask);
    void SetFaceShapeTextureMergeTarget(Texture* albedoMask, Texture* normalMask);
    void SetFaceShapeTextureDepth(float albedoDepth, float normalDepth);
    void SetDecalTex(Texture* texture);  // also switches the NPC mode
    void SetMergeFactor(float f);

    void EnableNPC(bool on) { Switch(SHADER_NPC_KEYWORD, on); }
    void EnableDecal(bool on) { Switch(SHADER_DECAL_KEYWORD, on); }
    void EnableBeard(bool on) { Switch(SHADER_BEARD_KEYWORD, on); }
    void SetLeftRightEnable(bool on) { Switch(SHADER_LEFT_RIGHT_KEYWORD, on); }
    void SetMergeTwoFaceEnable(bool on) { Switch(SHADER_MERGE_TWO_FACE, on); }

private:
    struct BaseTexture {
        std::string path;  // empty unless it is held or on its way
        Ref<Texture2D> texture;
    };

    void LoadMaterial(bool isForceSync);
    void OnMaterialLoaded(Ref<Object> asset);
    void OnBaseTextureLoaded(int holder, const std::string& path, Ref<Object> asset);
    void FinishLoadIfComplete();
    void WriteBaseTextures();

    // Each writes to the material and to `paramCache`.
    void Switch(std::string_view keyword, bool on);
    void Write(PropertyKey property, Texture* texture);
    void Write(PropertyKey property, const Vector4& vector);
    void Write(PropertyKey property, const Color& color);
    void Write(PropertyKey property, float number);

    int instanceID = 0, curPhysicID = 0, curModelID = 0;
    int textureSize = 2048;
    bool isHighQuality = false, isNeedNormal = true;
    bool isBeginAysn = false;  // a load is under way
    int64_t materialAsyncTaskId = 0;
    Ref<Material> loadMat, renderMat;  // the asset, and this view's copy
    BaseTexture albedo, normal;
    Event<> initCallBack;
};

}
