#pragma once

#include "host/maths/values.h"
#include "world/mechanisms/dungeon_mechanism.h"

#include <unordered_map>

// The mechanisms that change materials and lights.

namespace Draxen::Game
{

/// Dissolves its target over "duration" seconds in state 2. In lower states it is solid, in higher ones gone.
class DungeonDissolveMechanism : public DungeonMechanism
{
public:
    static constexpr float DISSOLVE_START_VALUE = 1, DISSOLVE_END_VALUE = 0;

    Ref<Transform> target;

    void DoEvent(int state, LuaTable* param, bool isInit) override;
    void SetInverse(bool newInverse) override;

    static void Describe(TypeBuilder<DungeonDissolveMechanism>& t);

protected:
    void Init() override;
    void Clear() override;
    void Update() override;

private:
    void Apply(float value);

    std::unordered_map<Ref<Material>, Ref<Material>> materialCache;  // its own copy of each source
    double startTime = 0;
    float duration = 0;
    bool playingDissolve = false;
    std::optional<float> curDissolveValue;  // before the inversion; none until a state comes
};

/// A lamp that the shader lets pulse in state 1, by "brightness", "frequency" and "threshold". State 0 restores the brightness.
class DungeonBreathingLampMechanism : public DungeonMechanism
{
public:
    float defaultBrightness = 0;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonBreathingLampMechanism>& t);

protected:
    void Init() override;

private:
    Ref<Material> lampMaterial;
    Vector4 emission;
    int curState = 0;
    std::array<float, 3> curValues{};
};

/// A row of lights: each state from 2 on lights two more, and brightens the scene's main light.
class DungeonLxLightMechanism : public DungeonMechanism
{
public:
    Color minLightColor{0, 0, 0, 1}, maxLightColor{1, 1, 1, 1};
    std::vector<Ref<GameObject>> effList, pointList;

    Ref<Light> mainLight();
    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonLxLightMechanism>& t);

private:
    Ref<Light> mainLight_;
};

/// Sets those parts of the vector "propName" of its material that are given as "propX" to "propW".
class MaterialChangeMechanism : public DungeonMechanism
{
public:
    float defalutPropValue = -10000;  // stands for a part that stays

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<MaterialChangeMechanism>& t);

protected:
    void Init() override;

private:
    Ref<Material> material;
};

}
