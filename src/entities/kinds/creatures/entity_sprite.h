#pragma once

#include "entities/kinds/creatures/creature.h"

namespace Draxen::Entites
{

/// A character that no player controls, with its model from the set-up on.
class EntitySprite : public Creature
{
public:
    using Creature::Creature;

    void CreateViewComponents() override;
    void InitializeViewComponents() override;
    void LoadDefaultResources() override;
    void OnDestroyEntity() override;
    bool IsEmptyEntity() const;
    bool CheckCanLookAt() const;

    void SetMonsterType(bool boss) { isBoss = boss; }
    void SetWalkStateType(int type) { walkStateType = type; }
    void SetWalkOrRun(bool walk) {}
    void OnNpcStatusChanged(bool npc);
    void StartMoveAnim() override;
    void OnChangeSpeed() override;
    void SetMaskMoveAnim(float moveAnimType) override;
    void UpdateEntityDeadState(bool state, float delay, float duration) override;

    void ResetSpecialIdle(bool has) { hasSpecialIdle = has; }
    void EnterState(float animLength);  // these two from the states of its controller
    void ExitState();

    void SetColliderSize(float height, float radius);  // a size that isn't above 0 stays as it is
    Vector2 GetColliderSize() const;                   // height and radius
    void SetBoxColliderSize(Vector3 size);

    // Set before the model is made.
    bool modelUsesLowShadow = true;  // `useLowShadow` to the scripts
    bool isLocalEntity = false;      // it keeps its detail at any distance
    bool useHDLod = false;

    float walkSpeedLimit = 4;
    bool clientLocalEntity = false;  // only scripts use it
    bool hasSpecialIdle = false;
    Callback<void(float)> actionEnterSpecialIdle;
    Callback<void()> actionExitSpecialIdle;

    static void Describe(TypeBuilder<EntitySprite>& t);

protected:
    void InitModel();
    bool HasUltraHair() const;
    void OnModelSkeletonLoaded() override;

private:
    enum WalkStateType : int { WALKS_IN_PEACE = 1, WALKS_IN_COMBAT = 2 };  // with any other it only runs

    bool MayWalk() const { return walkStateType == WALKS_IN_PEACE || walkStateType == WALKS_IN_COMBAT; }

    int walkStateType = 0;
    bool isBoss = false;
};

}
