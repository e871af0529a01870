#pragma once

#include "character/appearance/character_names.h"
#include "host/object/callback.h"
#include "host/object/object.h"
#include "resources/names.h"

namespace Draxen::Face
{
class FacialData;
}
namespace Draxen::NPC
{
class NPCRenderData;
}

namespace Draxen::Game
{

class BodyModifyData;
class CharacterData;

/// What all characters share: the rules of their ids, their data assets, a cache of assets per model, and the show mode.
class CharacterUtil : public Shared, public CharacterNames
{
public:
    using Materials = std::span<const Ref<Material>>;

    // ---- Ids and names
    static bool IsPhysicIDPlayer(int physicID) { return physicID < 10200; }
    static bool IsCombineNPC(int modelID) { return modelID >= 20000 && modelID <= LastCombinedNpcId; }
    static bool IsEnableFacialCustom(int physicque, int subModelID);
    static void GetBodyModelIDAndSubID(int& phsyqiueID, int& modelID);  // splits an id that holds its own physique
    static int GetCharacterPhysiqueKey(int physicID, int modelID);
    static std::string GetCharacterPrefabPath(int physicID);
    static int GetModelID(std::string_view prefabName);       // "20001_3_lodhd" gives 20001
    static int GetPrefabSubID(std::string_view prefabName);   // and 3
    static void AddExcludeName(std::string_view prefabName);  // a word that `GetPrefabSubID` ignores
    static void RemoveExcludeName(std::string_view prefabName);
    static void ClearExcludeName();

    static constexpr int LastCombinedNpcId = 30000;

    // ---- Data assets, loaded once and kept. Null when the load fails; the next call tries again.
    static Ref<CharacterData> GetCharacterData();
    static Ref<BodyModifyData> GetBodyModifyData();
    static Ref<Face::FacialData> GetFacialData(int physicID, int modelID);  // only the head 10000 has any
    static void LoadNPCData();
    static int GetPhsyicMapID(int physicID);  // the physique whose data it uses; -1 without one

    // ---- The asset cache. A model instance holds a path once, however often it asks. Null for an empty path or a failed load.
    template <class T>
    static Ref<T> LoadAsset(int instanceId, std::string_view path, bool isTexture)
    {
        return LoadAsset(instanceId, path, TypeOf<T>(), isTexture).template As<T>();
    }
    static Ref<Texture2D> GetTextureByID(int instanceId, std::string_view path);
    static Ref<Cubemap> GetCubemapByID(int instanceId, std::string_view path);
    static Ref<NPC::NPCRenderData> GetNPCRenderDataByPath(int instanceId, std::string_view path);
    /// The callback may run within the call. It never runs for an empty path.
    static void GetTextureByIDAsync(int instanceId, std::string_view path, Load::AssetBundles::LoadAssetCallback callback);
    static void AddAssetToDic(int instanceId, std::string_view path, const Ref<Object>& obj);
    static void RemoveAssetByID(int instanceId, std::string_view path);
    static void RemoveAllCharacterAssetByID(int instanceId);  // also cancels its pending loads
    static void ForceUnloadAsset(Ref<Object> asset, int seasonkey);
    static std::vector<std::string> HeldPaths(int instanceId);  // sorted

    // ---- The show mode of the character display
    static void EnableShowMode();
    static void DisableShowMode();
    static void EnableEyeballSpecialShowMode(bool value);
    static void SetGlobalLightingParams(const Vector4& lightingParams);

    // ---- Materials
    /// A negative light intensity keeps the material's own.
    static void RefreshEyeballMaterial(Materials eyeballMats, Texture* pupilTexture, Texture* pupilTexture2,
                                       const Color& leftPupilColor, const Color& rightPupilColor, float eyeballLightIntensity);
    static void RefreshEyeballIrisDiatMaterial(Materials eyeballMats, float eyeIrisSize, float eyeDialtSize,
                                               float eyeRightIrisSize, float eyeRightDialtSize);
    static Color CalculateSpecColorByMainColor(const Color& mainColor);

    // Each replaces the renderer's mask of excluded materials, which reaches the first 32.
    static void DisableRenderAllMaterial(Renderer* render);
    static void DisableRenderByMaterialName(Renderer* render, std::string_view materialName);
    static void DisableRenderByShaderName(Renderer* render, std::span<const std::string> shaderNames);

    static void Describe(TypeBuilder<CharacterUtil>& t);

private:
    static Ref<Object> LoadAsset(int instanceId, std::string_view path, const Type& type, bool isTexture);
};

}
