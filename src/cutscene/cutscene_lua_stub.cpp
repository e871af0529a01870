/*
 * Gives the scripts a handle on one loaded cutscene and carries the calls of its tracks back to
 * them. Playing goes to `player` and adjustments go to `initializer`; calls that need a missing
 * one do nothing, which covers the time before the preparation and after `Dispose`. In the other
 * direction, `CmdLua` invokes the cutscene's own command table, while `LuaMessage` sends general
 * notices such as progress and the end. Scripts can destroy the cutscene during such a call, so
 * the code empties members early and tests them again afterwards.
 */
#include "cutscene/cutscene_lua_stub.h"

#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_player.h"
#include "cutscene/environment_handle.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "host/ui/canvas.h"
#include "script/lua_message.h"
#include "script/lua_table.h"

namespace Draxen::Timeline
{

// ---- Playing

void CutsceneLuaStub::Preload()
{
    if (initializer) initializer->PrepareCutscene(this);
}

void CutsceneLuaStub::AsyncPreload(Callback<void()> callback)
{
    // Without an initializer the callback is dropped and not called.
    if (initializer) initializer->PrepareCutsceneAsync(this, std::move(callback));
}

void CutsceneLuaStub::PlayByTime(float startTime)
{
    constexpr float earliest = 0.001f;  // the time 0 means that it has ended
    // `Play` passes 0 and so starts at 0.001, while a start time of 2.5 stays as it is.
    if (player) player->PlayCut(std::max(earliest, startTime));
}

void CutsceneLuaStub::StepTo(double time)
{
    if (player) player->StepTo(time);
}

void CutsceneLuaStub::Evaluate(double time)
{
    if (player) player->Evaluate(time);
}

void CutsceneLuaStub::Pause()
{
    if (player) player->PauseCut();
}

void CutsceneLuaStub::Stop()
{
    if (player) player->StopCut();
}

void CutsceneLuaStub::SetSpeed(float speed)
{
    if (player) player->SetSpeed(speed);
}

void CutsceneLuaStub::RebuildPlayer()
{
    if (player) player->RebuildGraph();
}

bool CutsceneLuaStub::IsEnd() const
{
    // A cutscene without a player counts as ended, also when it hasn't been prepared yet.
    return !player || player->IsEnd();
}

int CutsceneLuaStub::GetTick() const
{
    // The value wraps and can be negative: 2147483648 becomes -2147483648. Use it for differences,
    // not as an absolute time.
    return static_cast<int32_t>(Clock::Now());
}

Ref<Transform> CutsceneLuaStub::cutsceneRoot() const
{
    return player ? player->transform() : nullptr;
}

// ---- Adjustments

bool CutsceneLuaStub::SetDynamicRef(std::string_view key, Object* object)
{
    // An empty key is refused here. The result tells whether some waiting entry took the object.
    return !key.empty() && initializer && initializer->SetDynamicRef(key, object);
}

void CutsceneLuaStub::DefineCutsceneLocation(Vector3 location, float yaw)
{
    if (const Ref<Transform> root = cutsceneRoot()) {
        root->SetLocalPosition(location);
        root->SetLocalEulerAngles({0, yaw, 0});
    }
    // The root was moved above, but camera clips carry an offset and rotation of their own. They
    // follow the new place when the cutscene asks for it with this flag.
    if (initializer && updateCameraPosUseRolePos) initializer->DefineCutsceneCameraLocation(location, yaw);
}

void CutsceneLuaStub::SwitchCanvasRenderMode(bool onUICamera)
{
    if (initializer) initializer->SwitchCanvasRenderMode(onUICamera);
}

void CutsceneLuaStub::CatchChangedNpc(Game::ModelView* modelView, Animator* animator)
{
    if (initializer) initializer->CatchChangedNpc(modelView, animator);
}

void CutsceneLuaStub::ShowCutsceneGroup(std::string_view groupName)
{
    if (initializer && !groupName.empty()) initializer->HighLightAssignTrack(groupName);
}

void CutsceneLuaStub::HideCutsceneGroups(const std::vector<std::string>& groupNames)
{
    for (const std::string& groupName : groupNames) {
        // An empty name is skipped and the names after it are still handled.
        if (initializer && !groupName.empty()) initializer->HideAssignTrack(groupName);
    }
}

void CutsceneLuaStub::SetCutsceneTopLogoName(const std::vector<std::string>& names, const std::vector<Color>& colors)
{
    if (!initializer) return;
    // Both lists hold pairs of name and title, in the order of the logo index. They may differ in
    // length, since each is checked against its own size.
    initializer->SetTopLogoNames(names);
    initializer->SetTopLogoNameColors(colors);
}

// ---- To the scripts

void CutsceneLuaStub::Init()
{
    // Loops over a copy, because a script that gets the message may dispose the cutscene and so
    // clear the keys.
    for (const std::string& key : std::vector(functionKeys)) LuaMessage::CallMsg(LuaMsgId::setFunctionKey, key);
}

/// The closing tracks call the scripts, which may destroy the cutscene once more.
void CutsceneLuaStub::Dispose()
{
    // The member is null before `Dispose` runs, so a nested call finds nothing left to dispose,
    // and `leaving` keeps the player alive until its own `Dispose` has returned.
    if (const auto leaving = std::exchange(player, nullptr)) leaving->Dispose();
    if (const auto leaving = std::exchange(initializer, nullptr)) leaving->Dispose();
    // Dropped after the two calls above, since the closing tracks still reach their commands
    // through `CmdLua`.
    lua = nullptr;
    functionKeys.clear();
}

void CutsceneLuaStub::UpdateDurationToUI()
{
    // Sends the progress as a fraction: 3 seconds of 12 give 0.25. A duration of 0 gives 0 in
    // place of a division by zero.
    if (player) LuaMessage::CallMsg(LuaMsgId::updateDuration, duration != 0 ? static_cast<float>(player->time() / duration) : 0);
}

void CutsceneLuaStub::UpdateAssetTime()
{
    if (initializer && player) initializer->LoadAssetByTime(player->time());
    // Tested again because loading may have called scripts that disposed the cutscene.
    if (initializer && player) initializer->UnloadAssetByTime(player->time());
}

void CutsceneLuaStub::OnTimelineEnd()
{
    LuaMessage::CallMsg(LuaMsgId::onTimelineEnd);
}

void CutsceneLuaStub::OnTimelineDestroy()
{
    // Sends a counted reference to itself, so the stub stays alive while the scripts handle the
    // message.
    LuaMessage::CallMsg(LuaMsgId::onTimelineDestroy, Held<CutsceneLuaStub>(this));
}

/// The scripts look for the canvas by its name, which those of all cutscenes have: that of the caller has to come first.
static void PutCanvasFirst(const CutsceneInitializer& caller)
{
    const Ref<Canvas> canvas = caller.env ? StoryTelling::EnvironmentHandle::GetUI(caller.env)->canvas : nullptr;
    // A canvas that is already first is left alone, so repeated commands don't reorder the
    // siblings.
    if (canvas && canvas->transform().siblingIndex() > 0) canvas->transform().SetAsFirstSibling();
}

Value CutsceneLuaStub::CmdLua(std::string_view funcName, std::span<const Value> args)
{
    constexpr size_t maxArgs = 5;
    // This reference keeps the table alive when the command itself disposes the cutscene and `lua`
    // is cleared.
    const Held<LuaTable> commands = lua;
    // With more than five arguments the command isn't called at all and the result is an empty
    // value.
    if (!commands || args.size() > maxArgs) return {};
    // The table goes first, as `self`: `cmdLua("openUIPanel", id, 3)` arrives as the table, id and
    // 3, and the span passed on has length 3.
    Value withSelf[1 + maxArgs] = {Value::Of(commands)};
    std::copy(args.begin(), args.end(), withSelf + 1);
    if (initializer) PutCanvasFirst(*initializer);
    return commands->InvokeWith(funcName, {withSelf, 1 + args.size()});
}

void CutsceneLuaStub::Describe(TypeBuilder<CutsceneLuaStub>& t)
{
    // The scripts use the names given as strings here, so these have to stay when a C++ member is
    // renamed. `cmd` is the read-only view of `lua`.
    t.Name("Draxen.Timeline.CutsceneLuaStub").Base<Shared>();
    t.Field("duration", &CutsceneLuaStub::duration);
    t.Field("controlCamera", &CutsceneLuaStub::controlCamera);
    t.Field("name", &CutsceneLuaStub::name);
    t.Field<Access::Read>("cmd", &CutsceneLuaStub::lua);
    t.Property("cutsceneRoot", &CutsceneLuaStub::cutsceneRoot, nullptr);
    t.Method("GetTick", &CutsceneLuaStub::GetTick);
    t.Method("Preload", &CutsceneLuaStub::Preload);
    t.Method("AsyncPreload", &CutsceneLuaStub::AsyncPreload);
    t.Method("Play", &CutsceneLuaStub::Play);
    t.Method("PlayByTime", &CutsceneLuaStub::PlayByTime);
    t.Method("StepTo", &CutsceneLuaStub::StepTo);
    t.Method("Evaluate", &CutsceneLuaStub::Evaluate);
    t.Method("Pause", &CutsceneLuaStub::Pause);
    t.Method("Stop", &CutsceneLuaStub::Stop);
    t.Method("SetSpeed", &CutsceneLuaStub::SetSpeed);
    t.Method("RebuildPlayer", &CutsceneLuaStub::RebuildPlayer);
    t.Method("SetDynamicRef", &CutsceneLuaStub::SetDynamicRef);
    t.Method("DefineCutsceneLocation", &CutsceneLuaStub::DefineCutsceneLocation);
    t.Method("SwitchCanvasRenderMode", &CutsceneLuaStub::SwitchCanvasRenderMode);
    t.Method("CatchChangedNpc", &CutsceneLuaStub::CatchChangedNpc);
    t.Method("ShowCutsceneGroup", &CutsceneLuaStub::ShowCutsceneGroup);
    t.Method("SetCutsceneTopLogoName", &CutsceneLuaStub::SetCutsceneTopLogoName);
    t.Method("HideCutsceneGroups", &CutsceneLuaStub::HideCutsceneGroups);
}

static const Registered<CutsceneLuaStub> registered;

}
