#pragma once

#include "entities/entity.h"
#include "host/object/event.h"

namespace Draxen::Load
{
class InstanceItem;
}

namespace Draxen::TopLogos
{
class TopLogo;
}

namespace Draxen::Game
{

/// A dropped item: it is flung out, falls, lies for a while, rises and flies to its collector. Its owner steps it, and no step
/// is longer than a fixed physics step.
class DropItemView : public Entites::Entity
{
public:
    using Entity::Entity;

    void StartDrop();
    void OnUpdate();
    void FinishDrop();
    bool isOnGround() const { return dropPhase == DropPhase::StayGrond; }
    void OnDestroyEntity() override;

    int entityId = 0;  // the scripts' id; it is never registered
    Ref<Transform> target;
    float stayGroundTime = 12;  // seconds, unless the scripts' array has another
    Ref<TopLogos::TopLogo> toplogo;
    Held<Load::InstanceItem> item, modelItem, groundFxItem, followFxItem;  // taken and given back by the owner

    Event<DropItemView*> OnStayGround, OnStartFollow, OnAcquire, OnDestroyCallback;

private:
    enum class DropPhase { Init, Droping, StayGrond, Float, FollowTarget };

    void Step(float dt);
    void UpdateDropPhase(float dt);
    void Land(Vector3 position);
    void UpdateStayGround(float dt);
    void UpdateFloat(float dt);
    void UpdateFollowTarget(float dt);
    Ref<Transform> model() const;

    DropPhase dropPhase = DropPhase::Init;
    float dTime = 0;  // since the phase began; on the ground, what is left
    Vector3 moveSpeed;
    float rotateSpeed = 0, followSpeed = 0;
};

}
