#pragma once

#include "app/base_manager.h"
#include "script/names.h"

namespace Draxen::Game
{

/// An object of a scene that follows the state which the scripts set for its id. One that wakes later, as when its chunk is
/// streamed in, gets the last state at once.
class DungeonMechanism : public DZ::Core::DZBehaviour
{
public:
    int mechanismId = 0;  // several may share one
    bool inverse = false;

    /// The table may be null. With `isInit` the state shows at once, without a transition.
    virtual void DoEvent(int state, LuaTable* param, bool isInit) {}
    virtual void SetInverse(bool newInverse) { inverse = newInverse; }

    static void Describe(TypeBuilder<DungeonMechanism>& t);

protected:
    virtual void Init() {}
    virtual void Clear() {}
    virtual void AfterInit();    // registers
    virtual void BeforeClear();  // unregisters

    void Awake() override;
    void OnDestroy() override;

    void WarnOfMissingTarget() const;
};

/// Fog as a mechanism.
class DungeonFogMechanism : public DungeonMechanism
{
public:
    void SetFogSmooth(bool smooth) {}

    static void Describe(TypeBuilder<DungeonFogMechanism>& t);

protected:
    void AfterInit() override;
    void BeforeClear() override;
};

/// Shows or hides its own object by "isShow", whatever the state.
class DungeonVisibleMechanism : public DungeonMechanism
{
public:
    bool InitShow = true;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonVisibleMechanism>& t);

protected:
    void Init() override;
};

}
