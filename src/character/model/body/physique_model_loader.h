#pragma once

#include "character/model/body/animator_loader.h"
#include "entities/lod_types.h"
#include "host/maths/values.h"
#include "host/object/event.h"

namespace Draxen::Game
{

/// Loads and owns the body of a model, on which all else hangs: a player's bare skeleton, or a whole model.
class PhysiqueModelLoader : public Shared
{
public:
    void Initialize(Ref<ModelView> owner) { modelView = owner; }

    /// Queues the body and the controller where they differ. The model view destroys another body before.
    void ChangeModel(bool forceSync, LODType lodType, const Entites::ViewInfoEntity& viewInfo);
    void ChangeAnimator(TaskQueuedScheduler& queue, const Entites::ViewInfoEntity& viewInfo);
    void OnLODChanged(bool syncLoad);
    void Destroy();

    // ---- Which body, also while it loads; 0 for none
    int GetModelID() const;
    int GetModelSubID() const;
    bool HasModelId() const { return GetModelID() != 0; }
    bool IsSameModelId(int modelId) const { return modelId == GetModelID(); }
    bool IsDifferentModel(int modelId, int modelSubId) const { return modelId != GetModelID() || modelSubId != GetModelSubID(); }

    const Ref<Animator>& animator() const { return animatorLoader->animator; }
    Ref<AnimatorView> animatorView() const;
    Ref<AnimatorEventView> animatorEventView() const { return animatorLoader->animatorEventView; }

    /// The node that mounts and vehicles carry: that of the body's own animator, or the whole body without one.
    Ref<Transform> rider() const { return rider_; }
    struct Seat {
        Ref<Transform> node, carrier;
        float scale = 1;
        Vector3 position, angles;  // of the rider below the node
    };
    void SeatRider(const Seat& seat);
    void UnseatRider(const Transform& carrier);  // back onto the one that carried him before, or to his own place
    Vector3 PlaceAtRest(Ref<Transform> node) const { return seats.empty() || node != rider_ ? Vector3{} : seats.back().position; }

    bool isVisible() const { return isRootVisible; }
    void SetModelVisible(bool visible);
    const std::vector<Ref<Renderer>>& renderers() const;  // of meshes only
    Bounds GetBounds() const;
    float GetRadius(float& xzRadius) const;

    Ref<SkinnedMeshRenderer> faceSkinMesh, bodySkinMesh, hairSkinMesh;  // body and hair only of an NPC combined from parts
    const Held<AnimatorLoader> animatorLoader = Make<AnimatorLoader>();
    Event<> eventSkeletonLoaded, eventSkeletonUnload;

private:
    class PhysiqueModelLoadTask;

    void PlaceRider(const Seat& seat);
    ModelPiece* body() const;  // null until it has arrived
    void OnPhysiqueLoaded(const Held<PhysiqueModelLoadTask>& task);
    void RegisterRenderers(ModelPiece& piece);
    void FindAnimator(const ModelPiece& piece);
    bool OnLodMeshWillLoad(const Held<GroupTask>& group);
    void OnLodMeshLoaded(Ref<Renderer> renderer);
    void RaiseSkeletonLoaded() { eventSkeletonLoaded.Raise(); }

    Ref<ModelView> modelView;
    Held<PhysiqueModelLoadTask> loadTask;
    Ref<Transform> rider_, riderParent;
    LODLevel currentLODLevel = LODLevel::LODLevel0;
    bool isRootVisible = true;
    bool forceSyncLoad = false;
    std::vector<Seat> seats;  // he sits on the last
};

/// The bones for each vertex that the quality settings allow at a level; 0, which is automatic, without them.
int SkinQualityOf(LODLevel level);

inline constexpr int NormalizePerVertex = 3;  // a blend-shape normal mode

}
