#pragma once

#include "host/maths/values.h"
#include "world/mechanisms/dungeon_mechanism.h"

namespace Draxen::Game
{

/// A turnstile. In state 1 the "target" of some "radius" pushes it round as it walks past; in state 2 it turns by itself.
class AutoSpinMechanism : public DungeonMechanism
{
public:
    float spinRadius = 1;     // metres
    float autoSpinSpeed = 0;  // degrees per second
    float acclUpRate = 1, acclDownRate = 1;

    void DoEvent(int newState, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<AutoSpinMechanism>& t);

protected:
    void Init() override;
    void Clear() override { targetTransform = nullptr; }
    void Update() override;

private:
    void ListenToTarget();
    void Turn(float degrees);

    int state = 0;
    Ref<Transform> targetTransform;
    float targetRadius = 0;
    Vector3 lastTarget;
    float velocity = 0;  // degrees per frame
    float angle = 0;
};

}
