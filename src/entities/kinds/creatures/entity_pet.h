#pragma once

#include "entities/kinds/creatures/creature.h"

namespace Draxen::Entites
{

/// A companion. Scripts load and unload its model; it boosts when it is fast, and never animates flight.
class EntityPet : public Creature
{
public:
    using Creature::Creature;

    static constexpr float BOOST_RUN_SPEED = 7;

    void PreInitialize() override;
    void CreateViewComponents() override { CreateDefaultMovableComponents(); }
    void InitializeViewComponents() override { InitDefaultMovableComponents(); }
    void CustomizedLoadResources();

    void UpdateEntityDeadState(bool state, float delay, float duration) override;  // a revival lets the dissolve go on
    void SetMoveSpeed(float speed) override;
    void OnAnimatorLoaded() override;
    bool NeedKeepAnimSpeed() const override { return inBoost; }
    void SetFly(bool fly) { Mark(Mode::Fly, fly); }
    bool ShowsFlight() const override { return false; }
    void StartFlyMove(Vector3) override {}
    void StopFlyMove() override {}

    static void Describe(TypeBuilder<EntityPet>& t);

private:
    void CustomizedInitializeComponents();

    bool inBoost = false;
};

}
