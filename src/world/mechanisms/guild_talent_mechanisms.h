#pragma once

#include "host/maths/values.h"
#include "world/mechanisms/dungeon_mechanism.h"

// The stage of the guilds' talent show.

namespace Draxen
{
class ManualCrossFade;
}

namespace Draxen::Game
{

/// A wall of silhouettes, of which two give way to a name plate for each of "count" trainees.
class GuildTalentNameplateMechanism : public DungeonMechanism
{
public:
    std::vector<Ref<Transform>> jianying1, jianying2;  // the silhouettes, and the slots that replace them
    Ref<Component> avatar;                             // the scripts show the trainees in it

    void DoEvent(int state, LuaTable* param, bool isInit) override;

    static void Describe(TypeBuilder<GuildTalentNameplateMechanism>& t);
};

/// A row of which "count" lights are lit, red during "combat". The logo glows when all are.
class GuildTalentPlatformMechanism : public DungeonMechanism
{
public:
    Ref<Material> black, red, white;
    std::vector<Ref<MeshRenderer>> lights;
    Ref<MeshRenderer> logo;  // its third material glows
    Vector4 blackLogoParam{0.1f, 0.7f, 0.771f, 0}, brightLogoParam{1, 0.7f, 0.771f, 0};

    void DoEvent(int state, LuaTable* param, bool isInit) override;
    void SetLights(int count, bool combat);

    static void Describe(TypeBuilder<GuildTalentPlatformMechanism>& t);
};

/// Shows the set of "stage" in state 1, and fades from that of "origin" to that of "target" in state 2.
class GuildTalentSceneMechanism : public DungeonMechanism
{
public:
    Ref<Transform> readyScene, stage1Scene, stage2Scene, stage3Scene;
    Ref<ManualCrossFade> fade;

    void DoEvent(int state, LuaTable* param, bool isInit) override;
    void SetCurScene(int stage);
    void SwitchScene(int origin, int target);
    Ref<GameObject> GetSceneByStage(int stage) const;

    static void Describe(TypeBuilder<GuildTalentSceneMechanism>& t);

protected:
    void Init() override;
};

/// Tells the scripts when a guild's name plate comes and goes.
class GuildNameplate : public Component
{
public:
    static void Describe(TypeBuilder<GuildNameplate>& t);

protected:
    void Start() override;
    void OnDestroy() override;
};

}
