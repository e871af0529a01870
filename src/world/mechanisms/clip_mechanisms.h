#pragma once

#include "world/mechanisms/dungeon_mechanism.h"

// The mechanisms that play clips.

namespace Draxen::Audio
{
class StudioEventEmitter;
}

namespace Draxen::Game
{

using SoundEmitters = std::vector<Ref<Audio::StudioEventEmitter>>;

struct FxConfig {
    Ref<GameObject> fxPrefab;
    bool remainFx = false;  // it stays in the finished state

    static void Describe(TypeBuilder<FxConfig>& t);
};

/// Plays one clip with its sounds and effects in state 2. Lower states show its first pose, higher ones its last.
class DungeonAniMechanism : public DungeonMechanism
{
public:
    Ref<Transform> target;
    std::vector<FxConfig> fxConfigIns;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonAniMechanism>& t);

protected:
    void Init() override;

private:
    Ref<ClipPlayer> ani;
    SoundEmitters audios;
};

/// Has an animated object, an effect and sounds for each state. A negative state hides all.
class DungeonMultiAniMechanism : public DungeonMechanism
{
public:
    Ref<Transform> target;  // its child "Audios" has a child with the sounds of each state
    std::vector<Ref<GameObject>> goList, fxList;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonMultiAniMechanism>& t);

protected:
    void Init() override;

private:
    void ClearState();
    void PlayAudio(int state);

    std::vector<Ref<ClipPlayer>> anis;
    std::vector<SoundEmitters> audios;
};

/// Idles in one of two positions and plays a transition between them: down in state 1, up in any other.
class DungeonLoopAniMechanism : public DungeonMechanism
{
public:
    enum class LoopState : int { RISING_UP = 1, RISED_LOOP, FALLING_DOWN, FALLEN_LOOP };

    struct StateInfo {
        LoopState state = LoopState::RISING_UP;
        std::string clipName;
        Ref<GameObject> effect;

        static void Describe(TypeBuilder<StateInfo>& t);
    };

    Ref<Transform> target;
    std::vector<StateInfo> stateList;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonLoopAniMechanism>& t);

protected:
    void Init() override;
    void Update() override;

private:
    LoopState RestingState() const { return isExited ? LoopState::FALLEN_LOOP : LoopState::RISED_LOOP; }
    void ChangeState(LoopState state);

    Ref<ClipPlayer> anim;
    bool isExited = true;
    std::optional<StateInfo> curState;
};

/// A door that plays its clip forwards in state 2 and backwards in state 1, and can turn round half-way.
class DungeonReentrantMechanism : public DungeonMechanism
{
public:
    Ref<Transform> target;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<DungeonReentrantMechanism>& t);

protected:
    void Init() override;

private:
    Ref<ClipPlayer> ani;
    int curState = -1;
};

/// Shows the object of its state and drives its clip to "framePercent" within "speedUpdateDuration" seconds, where it holds.
class AdjustableSpeedAniMechanism : public DungeonMechanism
{
public:
    std::vector<Ref<GameObject>> goList;

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<AdjustableSpeedAniMechanism>& t);

protected:
    void Init() override;
    void Update() override;

private:
    void DriveTo(ClipPlayer& player, float from, const LuaTable* param);
    float GetAnimCurNormalizedTime() const;
    bool CheckAnimPassTargetFrame() const;

    std::vector<Ref<ClipPlayer>> anis;
    Ref<ClipPlayer> targetAnim;  // the one that is driven
    float targetNormalizedTime = 0;
    int targetState = -1;
    float curSpeed = 1;
};

}
