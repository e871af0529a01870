#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/object/object.h"

#include <array>

namespace Draxen::Face
{

/// Bakes the makeup of a player's face into two render textures, albedo and normal map, which replace the skin's own.
class FacialMergeTexView : public Shared
{
public:
    static constexpr std::string_view ALBEDO_TEX_NAME = "FacialDiffuseTex", NORMAL_TEX_NAME = "FacialNormalTex";
    static constexpr std::string_view SHADER_LOW_MODE_KEYWORD = "_LOW_MODE", SHADER_LEFT_RIGHT_KEYWORD = "_LEFT_RIGHT_ON",
                                      SHADER_BEARD_KEYWORD = "_BEARD_ON", SHADER_MERGE_TWO_FACE = "_MERGE_TWO_FACE";

    std::array<Ref<RenderTexture>, 2> RTs;  // albedo and normal map
    /// Makeup is written here, a mask and its colours for each layer; none while it loads. Properties that end in 2 belong to
    /// the second face.
    Ref<Material> layers;

    bool isInit() const { return load == Load::Done; }  // the material, the base textures and the targets are there
    bool Holds(std::string_view path) const { return path == albedo.path || path == normal.path; }  // of the base textures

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

private:
    struct BaseTexture {
        std::string path;  // empty unless it is held or on its way
        Ref<Texture2D> texture;
    };

    void LoadMaterial(bool isForceSync);
    void OnMaterialLoaded(Ref<Object> asset);
    void OnBaseTextureLoaded(int holder, const std::string& path, Ref<Object> asset);
    void FinishLoadIfComplete();
    void RefreshTextureAlphaIfNone();  // switches off the layers that have no mask

    int instanceID = 0, curPhysicID = 0, curModelID = 0;
    int textureSize = 2048;
    bool isHighQuality = false, isNeedNormal = true;
    enum class Load { None, Running, Done } load = Load::None;
    int64_t materialAsyncTaskId = 0;
    Ref<Material> loadMat;  // the asset that `layers` is a copy of
    BaseTexture albedo, normal;
    Event<> initCallBack;
};

}
