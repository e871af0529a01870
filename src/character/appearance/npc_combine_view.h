#pragma once

#include "character/appearance/arrival_counter.h"
#include "character/appearance/npc_render_data.h"
#include "entities/lod_types.h"
#include "entities/names.h"
#include "entities/records/hair_color.h"

#include <span>

namespace Draxen::FacialAnimation
{
class FacialAnimationComponent;
}

namespace Draxen::NPC
{

/// Gives an NPC the look of its record. A combined model has face, body, hair and eyes in one asset and gets all at once; an
/// NPC of loaded parts gets each as it arrives. The assets are held under the model's instance id, and the owner releases them.
class NPCCombineView : public Shared
{
public:
    using Renderers = std::vector<Ref<Renderer>>;
    using Materials = std::span<const Ref<Material>>;

    struct PartMeshes {
        Ref<SkinnedMeshRenderer> head, hair, body, eye, beard;

        bool isComplete() const { return head && hair && body && eye; }
    };

    explicit NPCCombineView(int instanceId) : instanceId(instanceId) {}

    bool isPartLoaderNPC = false;
    bool isNPCNeedDefaultFace = false;    // false while makeup replaces the record's albedo and eyebrows
    bool isNeedRebindNPCAnimator = true;  // kept for the model view

    // ---- The record. Null when it doesn't load.
    static int KeyOf(int modelId, int subId);  // wraps
    static Ref<NPCRenderData> GetNPCData(int instanceId, int npcModelIDAndSubID);
    static Ref<NPCRenderData> GetNPCData(int instanceId, int modelId, int modelSubId);
    Ref<NPCRenderData> GetCurNPCData();
    int GetFaceModelId();

    // ---- Combined models. Their parts are told by the names of the renderers.
    static bool IsCombineNPCRenderer(const Renderers& renderers);
    static bool PreCheckNPC(const Renderers& skinMeshArray) { return GetPartSkinnedMesh(skinMeshArray).isComplete(); }
    static PartMeshes GetPartSkinnedMesh(const Renderers& skinMeshArray);
    /// False for what is no combined model, has no record or is a ghost.
    bool SetNPCRendererAsync(int instanceId, int modelId, int modelSubId, const Renderers& skinMeshArray,
                             Game::ShaderView* shaderView, bool isAsync);
    /// Without a shader view and `isNeedInstantiateMat` it writes to the shared materials, so these must be the caller's copies.
    static bool SetNPCRender(int instanceID, int modelId, int modelSubId, const Renderers& skinMeshArray,
                             Game::ShaderView* shaderView, bool isNeedInstantiateMat, NPCCombineView* combinewView);
    static void UnloadNPCRender(int instanceId, int modelID, int modelSubID, const Renderers& renders, bool isNeedDestroyMat);

    // ---- NPCs of loaded parts. A part that has left its shader view when the textures arrive is left alone.
    void SetPartCombineNPCProperty(int npcModelIDAndSubID, bool needDefaultFace);
    void SetPartCombineNPCIsDefaultFace(bool needDefaultFace) { isNPCNeedDefaultFace = needDefaultFace; }
    void SetNPCFaceMaterialAsync(int instanceID, Game::ShaderView* shaderView, Renderer* face, bool isAsync);
    void SetNPCEyeballMaterialAsync(int instanceId, Game::ShaderView* shaderView, Renderer* eyeballs, bool isAsync);
    void ChangeNPCFaceTexture(Game::ShaderView* shaderView, Renderer* faceRender, std::string albedoPath, std::string eyebrowTex,
                              Vector4 eyebrowHSV);
    void RefreshNPCChangeFaceTexture(Game::ShaderView* shaderView, Renderer* faceRender);
    void RemoveNPCChangeFaceTexture();
    static std::optional<Entites::HairColor> GetHairColorByCurNPCData(const NPCRenderData* npcData);

    // ---- The face's mesh
    static int GetMorpherIndexByNData(const SkinnedMeshRenderer* skinMesh, const NPCRenderData::MopherData& morpherData);
    void UpdateMorpherChannelScale(FacialAnimation::FacialAnimationComponent* component, SkinnedMeshRenderer* headSkinMesh);
    static void UpdateFaceSkinnedMeshRootBone(Game::SkeletonView* skeletonView, SkinnedMeshRenderer* face, LODLevel lodLevel);

    // ---- Materials. They load what is missing within the call.
    static void SetNPCFaceMaterial(int instanceID, Materials headMats, const NPCRenderData& npcData,
                                   const NPCCombineView* combineView, bool isNeedDefaultFace);
    static void SetNPCHairMaterial(int instanceID, Materials hairMats, const NPCRenderData& curRenderData,
                                   Game::ShaderView* shaderView);
    static void SetNPCEyeballMaterial(int instanceID, std::string_view pupilPath, Materials materials,
                                      const NPCRenderData& npcData);
    static void SetNPCBeardMaterial(Materials materials, const NPCRenderData& npcData);

    // ---- Paths
    static std::string GetNPCDataPath(int modelID, int modelSubID);
    static std::string GetNPCAbedoTexPathByName(std::string_view name, int physicID, int baseFaceID);
    static std::string GetNPCNormalTexPathByName(std::string_view normalTexName, int physicID, int baseFaceID);
    static std::string GetNPCNormalDefaultTexPathByName(int physicID, int baseFaceID);
    static std::string GetNPCFaceAlbedoTexPathById(int makeupId, int physicID, int baseFaceId);
    static std::string GetEyeLashTexPathById(int index, int physicID, int baseFaceID);
    static std::string GetEyeBrowTexPathById(int index, int physicID, int baseFaceID);
    static std::string GetEyeBallTexPathById(int index, int physicID, int baseFaceID);
    static std::string GetEyeLashTexPathByNPCData(const NPCRenderData& npcData);
    static std::string GetEyeBrowTexPathByNPCData(const NPCRenderData& npcData);
    static std::string GetEyeBallTexPathNPCData(const NPCRenderData& npcData);
    static std::string GetDecalTex(int resID, std::string_view name);
    static std::string GetDecalTex(int resID, int index);
    static void GetDecalAlbedoNormalTex(int resID, std::string_view albedoName, std::string_view normalName,
                                        std::string& albedoPath, std::string& normalPath);
    static void GetDecalAlbedoNormalTex(int resID, int albedoIndex, int normalIndex, std::string& albedoPath,
                                        std::string& normalPath);

private:
    struct FacePaths {
        std::string albedo, normal, eyeLash, eyebrow;
    };
    struct DecalPaths {
        std::string albedo, normal;
    };
    /// A renderer that waits for textures. Its materials are looked up when they arrive: by then they may be another model's.
    struct WaitingPart {
        Ref<Game::ShaderView> shaderView;
        Ref<Renderer> renderer;

        std::vector<Ref<Material>> materials() const;  // empty once it is unregistered
    };

    struct MakeupTexture {
        std::string path, shown;  // the face keeps the latter until the former has loaded
    };

    static FacePaths FacePathsOf(const NPCRenderData& npc);
    static DecalPaths DecalPathsOf(const NPCRenderData::DecalData& decal);
    static void SetNPCBodyMaterial(int instanceID, Materials bodyMats, const NPCRenderData::NPCBodyColor& body);

    void SetIds(int newModelId, int newSubId);
    void OnFinishLoadNPCTexture(Ref<Object>);
    void OnFinishFaceTextureLoad(Ref<Object>);
    void OnPupilTextureLoaded(const WaitingPart& eyeballs, Ref<Object>);
    void OnNPCFaceTextureLoaded(const WaitingPart& face, Ref<Object>);
    Ref<Texture2D> TakeMakeup(MakeupTexture& wanted) const;
    void WriteFace(const WaitingPart& face);

    int instanceId, modelId = 0, modelSubId = 0;
    Ref<NPCRenderData> curNPCData;
    FacePaths facePaths;
    std::string pupilPath;

    struct {
        Game::ArrivalCounter textures;
        Renderers renderers;
        Ref<Game::ShaderView> shaderView;
        bool hasShaderView = false;
    } combined;

    struct {
        Game::ArrivalCounter textures;
        WaitingPart part;
    } facePart;

    struct {
        Game::ArrivalCounter textures;
        MakeupTexture albedo, eyebrow;
        Vector4 eyebrowHSV;
    } makeup;
};

}
