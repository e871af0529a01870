#pragma once

#include "character/animation/names.h"
#include "character/model/model_nodes.h"
#include "character/model/names.h"
#include "character/render/model_part.h"
#include "entities/lod_types.h"
#include "host/animation/playable.h"

namespace Draxen::Game
{

/// A pooled instance while a model wears it. Its loader takes the steps that it needs; `Release` ends all that were taken, and
/// `PooledCopy` then puts the instance back as it came. `PrefabLoadTask::Wear` makes one, and destroying that task releases it.
class ModelPiece : public Shared
{
public:
    /// Which renderers get the motion vectors of frame-rate conversion.
    enum class Motion { Unchanged, Skinned, All, AllButParticles };  // particles then get none at all

    ModelPiece(ModelView& wearer, GameObject& instance);

    Transform& transform() const { return object->transform(); }
    void Release();

    void TakeModelLayer();
    void RegisterSkeleton();                                   // the model finds its bones by name, so others may hang on them
    void BindSkinToWearer();                                   // its first skin follows the wearer's bones of the same names
    Ref<Transform> FindHangBone(std::string_view name) const;  // a bone of the model, but none within this piece

    // ---- Renderers
    void RegisterRenderers(ModelPart part, Search search, Motion motion);
    void RegisterRenderer(const Ref<Renderer>& renderer, ModelPart part);
    void SetRenderersEnabled(bool enabled);
    const std::vector<Ref<Renderer>>& renderers() const { return renderers_; }

    // ---- Dynamic bones, which join the model's add-on group
    bool AddChains(Search search);  // false when it has none
    void AddColliders();

    // ---- Level of detail. A mesh that arrives after the release is unloaded.
    void FindLodMeshes(Search search, bool filterCloth);
    bool AddLodLoads(GroupTask& group, LODLevel level, bool forceSync);  // false when the group stays empty
    void PushLodLoads(LODLevel level, bool forceSync);                   // to the end of the model's queue
    Callback<void(Ref<Renderer>)> onLodMeshLoaded;                       // null for one that was destroyed meanwhile

    // ---- Its controller. A new one ends the last. Null without an animator or without data at that path.
    Ref<DZ::Animations::PlayableController> StartController(std::string_view ctrlPath, Animator* animator);
    Ref<DZ::Animations::PlayableController> controller() const;
    void EndController();
    void ForwardAnimatorEvents(Animator& animator);  // to the wearer and its entity

    /// Puts the wearer's body under a node of this piece and returns the body's node. Null when either is missing.
    Ref<Transform> SeatRider(Transform* seat, float scale = 1, Vector3 position = {}, Vector3 angles = {});
    void UnseatRider();  // unless another piece carries him by now

    const Ref<GameObject> object;

private:
    void OnLodMeshLoaded(const Held<LodMeshLoadTask>& task);
    void ReleaseRenderers();
    void ReleaseLodMeshes();

    const Ref<ModelView> wearer;
    std::vector<Ref<Renderer>> renderers_;
    std::vector<Ref<DynamicBoneBuiltin>> chains;
    std::vector<Ref<LODMeshInfo>> lodMeshes;
    LODLevel lodLevel = LODLevel::LODLevel0;  // of the latest request
    Held<DZ::Animations::PlayableController> controller_;
    PlayableGraph graph;
    Ref<AnimatorEventView> eventView;
    bool filtersCloth = false;
    bool hasColliders = false;
};

}
