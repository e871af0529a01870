/*
 * Turns event parameters into the look of a stage: how many name plates and lights are on, and
 * which set is shown or faded to. No count or stage is remembered between events; each one is
 * worked out from its own parameters. What does carry over is a running cross-fade, so both ways
 * of changing the set finish it first. GuildNameplate stands apart and only passes its own start
 * and end on to the scripts.
 */
#include "world/mechanisms/guild_talent_mechanisms.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "effects/components/scene/manual_cross_fade.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "render/property_id.h"
#include "world/mechanisms/mechanism_helpers.h"

namespace Draxen::Game
{

void GuildTalentNameplateMechanism::DoEvent(int, LuaTable* param, bool)
{
    const int64_t count = EventParams(param).Int("count");
    for (size_t i = 0; i < jianying1.size(); ++i) {
        // Two places go to each trainee: a count of 3 takes places 0 to 5. The signed comparison
        // matters for a negative count, which takes none.
        const bool isTaken = std::cmp_less(i, count * 2);
        Show(jianying1[i], !isTaken);
        // The silhouette has been switched already, so a place without a slot is left bare when
        // taken, and the log tells which one it is.
        if (i < jianying2.size() && jianying2[i])
            Show(jianying2[i], isTaken);
        else
            GameLog::Error("the name plates {0} lack slot {1}", name(), static_cast<int>(i));
    }
    if (count > 0) AppFacade::instance().CallLuaFunc("dz.cmd.showTraineeNameplate", avatar);
}

void GuildTalentPlatformMechanism::DoEvent(int, LuaTable* param, bool)
{
    const EventParams params(param);
    SetLights(params.Int("count"), params.Int("combat") == 1);
}

void GuildTalentPlatformMechanism::SetLights(int count, bool combat)
{
    // A full row is white even in combat. Of 5 lights, a count of 3 in combat gives three red and
    // two black, a count of 5 gives five white.
    const bool isFull = count >= std::ssize(lights);
    const Ref<Material> lit = combat && !isFull ? red : white;
    for (size_t i = 0; i < lights.size(); ++i) {
        if (lights[i]) lights[i]->SetSharedMaterial((std::cmp_less(i, count) ? lit : black).Get());
    }

    constexpr int GlowSlot = 2;
    // The index 2 needs at least three materials. The lights are set before this check, so a wrong
    // logo costs only the glow.
    const Ref<Material> glow = logo && logo->materialCount() > GlowSlot ? logo->materials()[GlowSlot] : nullptr;
    if (!glow) return GameLog::Error("the logo of {0} has no third material", name());
    glow->SetVector("_EmissionParam"_id, isFull ? brightLogoParam : blackLogoParam);
}

void GuildTalentSceneMechanism::Init()
{
    for (const Ref<Transform>& set : {stage1Scene, stage2Scene, stage3Scene}) {
        // All sets are moved to the place of readyScene, so that a change of stage happens on the
        // spot. Without a readyScene they stay where they are.
        if (set && readyScene) set->SetPosition(readyScene->position());
    }
    SetCurScene(-1);  // none
}

void GuildTalentSceneMechanism::DoEvent(int state, LuaTable* param, bool)
{
    const EventParams params(param);
    // States other than 1 and 2 change nothing.
    if (state == 1) SetCurScene(params.Int("stage"));
    if (state == 2) SwitchScene(params.Int("origin"), params.Int("target"));
}

void GuildTalentSceneMechanism::SetCurScene(int stage)
{
    if (fade) fade->FinishCrossFade();  // its end would hide a set that may be shown again now
    Show(readyScene, stage == 0 || stage == 4);
    Show(stage1Scene, stage == 1);
    Show(stage2Scene, stage == 2);
    Show(stage3Scene, stage == 3);
}

// Any stage but 1 to 3 yields readyScene, even -1, for which SetCurScene shows no set. The result
// is null if the set isn't assigned.
Ref<GameObject> GuildTalentSceneMechanism::GetSceneByStage(int stage) const
{
    const Ref<Transform>& set = stage == 1 ? stage1Scene : stage == 2 ? stage2Scene : stage == 3 ? stage3Scene : readyScene;
    return set ? &set->gameObject() : nullptr;
}

// Touches only the two sets it is given, so origin has to be the stage on show; a third set that
// is visible would stay so. Without a fade component nothing changes at all.
void GuildTalentSceneMechanism::SwitchScene(int origin, int target)
{
    if (!fade) return;
    fade->FinishCrossFade();  // while it knows the set to hide
    fade->prefabRootFrom = GetSceneByStage(origin);
    fade->prefabRootTo = GetSceneByStage(target);
    Show(fade->prefabRootFrom, true);  // the fade passes over hidden renderers
    Show(fade->prefabRootTo, true);
    // Going from stage 4 to 0 gives readyScene on both sides. It is already shown by now, and a
    // fade would have the same object to hide and to show.
    if (fade->prefabRootFrom != fade->prefabRootTo) fade->StartCrossFade();  // before and after the show there is the same set
}

void GuildNameplate::Start()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onGuildNameplateBuild", &transform());
}

void GuildNameplate::OnDestroy()
{
    // The object may be destroyed when the Lua side is gone already, as when the program shuts
    // down; then there is nobody to tell.
    if (AppFacade::luaManager) AppFacade::instance().CallLuaFunc("dz.cmd.onGuildNameplateDestroy");
}

void GuildTalentNameplateMechanism::Describe(TypeBuilder<GuildTalentNameplateMechanism>& t)
{
    t.Name("Draxen.Game.GuildTalentNameplateMechanism").Base<DungeonMechanism>();
    t.Saved("jianying1", &GuildTalentNameplateMechanism::jianying1);
    t.Saved("jianying2", &GuildTalentNameplateMechanism::jianying2);
    t.Saved("avatar", &GuildTalentNameplateMechanism::avatar);
}

void GuildTalentPlatformMechanism::Describe(TypeBuilder<GuildTalentPlatformMechanism>& t)
{
    t.Name("Draxen.Game.GuildTalentPlatformMechanism").Base<DungeonMechanism>();
    t.Saved("black", &GuildTalentPlatformMechanism::black);
    t.Saved("red", &GuildTalentPlatformMechanism::red);
    t.Saved("white", &GuildTalentPlatformMechanism::white);
    t.Saved("lights", &GuildTalentPlatformMechanism::lights);
    t.Saved("logo", &GuildTalentPlatformMechanism::logo);
    t.Saved("blackLogoParam", &GuildTalentPlatformMechanism::blackLogoParam);
    t.Saved("brightLogoParam", &GuildTalentPlatformMechanism::brightLogoParam);
}

void GuildTalentSceneMechanism::Describe(TypeBuilder<GuildTalentSceneMechanism>& t)
{
    t.Name("Draxen.Game.GuildTalentSceneMechanism").Base<DungeonMechanism>();
    t.Saved("readyScene", &GuildTalentSceneMechanism::readyScene);
    t.Saved("stage1Scene", &GuildTalentSceneMechanism::stage1Scene);
    t.Saved("stage2Scene", &GuildTalentSceneMechanism::stage2Scene);
    t.Saved("stage3Scene", &GuildTalentSceneMechanism::stage3Scene);
    t.Saved("fade", &GuildTalentSceneMechanism::fade);
}

// Its base is Component and not DungeonMechanism, so it has no mechanism id and receives no
// events.
void GuildNameplate::Describe(TypeBuilder<GuildNameplate>& t)
{
    t.Name("Draxen.Game.GuildNameplate").Base<Component>();
}

static const Registered<GuildTalentNameplateMechanism, GuildTalentPlatformMechanism, GuildTalentSceneMechanism, GuildNameplate>
    registered;

}
