#pragma once

#include "character/model/body/part_bones.h"
#include "character/render/model_part.h"
#include "entities/lod_types.h"
#include "host/object/event.h"

namespace Draxen::Game
{

class CreatePartModelTask;
class PartCloth;
class PartColors;

/// Keeps one body part on a model's skeleton. The part is a clone of its template's skinned mesh; the template's instance is
/// only borrowed while it is bound. A newer request or a removal drops the requests that haven't been shown yet.
class AvatarPartModelLoader : public Shared
{
public:
    void Initialize(ModelView* owner);

    /// The key is "body", "face", "hair", "eyeball" or "beard". Model 0 removes the part at once.
    void ChangeModel(bool forceSync, std::string_view key, int physiqueId, int newModelId, std::string_view effect,
                     LODType lodType);
    void Destroy();
    void SetModelVisible(bool visible);
    bool isVisible() const { return isRootVisible; }

    int ModelID() const { return modelId; }  // of the part that is shown
    bool IsModelIdSame(int id) const { return id == lastModelId; }
    bool ShowsLatestRequest() const { return modelId == lastModelId; }

    void OnLODChanged(bool syncLoad);
    void SetForceLodHD(bool force, bool forceSync, std::string_view key);
    bool IsLodHD() const { return forceHD || currentLODLevel == LODLevel::LODLevelHD; }

    const std::vector<Ref<Transform>>& preAddTranList() const { return bones.preAddTranList(); }
    std::vector<Ref<Material>> RuntimeMaterials() const;  // those that exist and have a shader

    Ref<ModelView> modelView;
    Held<PartCloth> cloth;
    Held<PartColors> colors;
    Event<> eventModelObjectChanged;  // a part was created or destroyed
    Event<> eventModelMeshChanged;

    // of the part that is shown
    Ref<GameObject> modelObj;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    std::string assetName, bundlePath;
    ModelPart modelPart = ModelPart::Body;
    LODLevel currentLODLevel = LODLevel::LODLevel0;

private:
    bool IsWanted(const AvatarPartModelLoadTask& task) const;
    bool OnPartModelWillLoad(const Held<AvatarPartModelLoadTask>& task) const;
    void OnPartModelLoaded(const Held<AvatarPartModelLoadTask>& task);
    bool OnPartModelWillCreate(const Held<CreatePartModelTask>& task);
    void OnPartModelCreated(const Held<CreatePartModelTask>& task);
    void CreatePartModelObject(CreatePartModelTask& task);
    void BindToSkeleton(CreatePartModelTask& task, const SkinnedMeshRenderer& sourceSkin);
    void PlayAppearanceEffect(const std::string& effect);
    void DestroyPartObject();

    bool OnLodMeshWillLoad(const Held<LodMeshLoadTask>& task);
    void OnLodMeshLoaded(const Held<LodMeshLoadTask>& task);
    void RefreshSkinnedMeshRenderByLodInfo();

    PartBones bones;
    Ref<LODMeshInfo> lodMeshInfo;
    std::string shownEffect;
    int modelId = 0;

    // The latest request
    int lastModelId = 0;
    std::string lastEffect;
    bool isTakenOff = true;
    unsigned removals = 0;

    bool isRootVisible = true;
    bool forceSyncLoad = false;
    bool forceHD = false;
};

}
