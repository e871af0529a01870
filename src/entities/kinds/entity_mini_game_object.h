#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A piece of a mini-game: scripts give it a trigger and colliders, and send it along the navigation mesh.
class EntityMiniGameObject : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    static constexpr float BOOST_RUN_SPEED = 7;

    void InitializeViewComponents() override;
    void OnDestroyEntity() override;
    void UpdateModelScale(Vector3 scale) override;

    void CreateTriggerCollider(Vector3 size);
    void ModifyTriggerSize(Vector3 size);
    void CreateSphereCollider(float radius);
    void CreateBoxCollider(Vector3 size);

    void NaviToPosition(Vector3 pos, float speed);
    void StopNavi();
    void OnNaviStateChanged(bool inNaving) override;
    void SetMoveSpeed(float speed) override;

    void PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop, float fadeInTime);
    void StopOuterAction();

    Callback<void()> actionNaviFailed;   // it didn't start, or a stop came while none ran
    Callback<void()> actionNaviStopped;  // a running one has ended

    static void Describe(TypeBuilder<EntityMiniGameObject>& t);

private:
    void OnModelSkeletonLoaded() override { OnSkeletonLoaded(); }
};

}
