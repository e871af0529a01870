/*
 * Runs the life of one Lua state. Init creates it with its globals, bindings and search paths;
 * LoadLuaEnv starts it, LuaStartUp runs main.lua and attaches a LuaLooper, and Destroy calls the
 * scripts' close function before it disposes of the state. In between, other code runs chunks and
 * calls functions by path through the same state, while CommonUpdate collects garbage in steps if
 * the scripts asked for that. The lua member is null before Init and after Destroy; some methods
 * check this and others need the state to exist.
 */
#include "app/lua_manager.h"

#include "app/app_facade.h"
#include "app/const/scripts.h"
#include "app/game_manager.h"
#include "core/game_log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/binding/lua_binder.h"
#include "script/logic/core_manager.h"
#include "script/lua_exception.h"
#include "script/lua_function.h"
#include "script/lua_looper.h"
#include "script/lua_message.h"
#include "script/lua_table.h"
#include "script/lua_utils.h"

#include <lua.hpp>

extern "C" int luaopen_socket_core(lua_State* L);
extern "C" int luaopen_mime_core(lua_State* L);

namespace Draxen::Manager
{

using Core::CoreDll;

namespace
{

void LogScriptError(const std::exception& error)
{
    if (GameLog::ErrorEnabled()) GameLog::LogException(error);
}

}

void LuaManager::Init()
{
    lua = Make<LuaState>();
    SetSymbols();
    LuaBinder::Bind(*lua);
    InitLuaPath();
}

/// How this build differs from others.
void LuaManager::SetSymbols()
{
    const std::pair<const char*, bool> symbols[] = {
        {"ENGINE_ANDROID", true}, {"NETFLOW_DEBUG", false}, {"FREE_WALK", false}, {"DZ_RELEASE", true},
        {"DZ_MINI", true},        {"DZ_GDL", true},         {"DZ_HMT", true},     {"DZ_OVERSEA", true},
        {"DZ_2022_STABLE", true}, {"DZ_2022_TEMP", true},
    };
    for (const auto& [name, value] : symbols) lua->SetGlobal(name, Value::Of(value));
    // The casts keep the fraction: 2048 by 1536 gives 1.33 and true, 1920 by 1080 gives 1.78 and
    // false, where whole-number division would yield 1 for both.
    lua->SetGlobal("ENGINE_PAD",
                   Value::Of(static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height) < 1.5f));
}

void LuaManager::InitLuaPath()
{
    Core::CoreManager::InitFileSystem();
    for (const std::string_view folder : Const::LuaConst::searchPaths) {
        // The scripts and the native core keep separate search paths, so each folder is added to
        // both, as in AddSearchPath.
        lua->AddSearchPath(folder);
        CoreDll::AddSearchPath(folder);
    }
}

int LuaManager::RegisterCore(std::string_view path)
{
    GameLog::Debug("{0}", path);
    // Takes the state that is current rather than the member, and hands the core a null pointer
    // when there is none.
    const LuaState* state = LuaState::current();
    return CoreDll::CoreInit(state ? state->L() : nullptr, path, "");
}

void LuaManager::LoadLuaEnv()
{
    lua->Start();
}

void LuaManager::LuaStartUp()
{
    // If main.lua fails or has no main, the exception leaves before StartLooper, so loop stays
    // empty and Destroy can tell that the start wasn't finished.
    StartMain();
    StartLooper();
}

void LuaManager::StartMain()
{
    lua->DoFile("main.lua");
    const auto main = lua->GetFunction("main");
    if (!main) throw LuaException("main.lua has no function main");
    main->Call();
}

void LuaManager::StartLooper()
{
    GameObject& holder = AppFacade::gameManager->gameObject();
    loop = holder.GetComponent<LuaLooper>();
    if (!loop) loop = holder.AddComponent<LuaLooper>();
    loop->Attach(lua.Get());
}

void LuaManager::Destroy()
{
    if (!lua) return;
    try {
        const bool hadStarted = static_cast<bool>(loop);  // else they have no functions yet
        if (const auto close = lua->GetFunction("close", hadStarted)) close->Call();
    } catch (const std::exception& error) {  // the scripts must not keep the rest from ending
        LogScriptError(error);
    }
    // The looper sits on the game manager's object and was attached to this state, so it lets go
    // of it before Dispose.
    if (loop) loop->Attach(nullptr);
    loop = nullptr;
    lua->Dispose();
    lua = nullptr;
    // Puts back the initial garbage settings of the header, so a state made by a later Init begins
    // without step mode.
    SetGCConfig(false, 0, 1);
    LuaUtils::LuaScriptDestroyed();
}

void LuaManager::CommonUpdate()
{
    if (useStepGC && Time::time > lastStepGCTime + stepGCInterval) DoStepGC();
}

// ---- application events

void LuaManager::OnAppPause(bool pause)
{
    LuaMessage::CallMsg(pause ? LuaMsgId::onEnterBackground : LuaMsgId::onExitBackground);
}

void LuaManager::OnFocus(bool focus)
{
    LuaMessage::CallMsg(focus ? LuaMsgId::onAppGetFocus : LuaMsgId::onAppLostFocus);
}

void LuaManager::OnQuitGame()
{
    LuaMessage::CallMsg(LuaMsgId::onQuitGame);
}

// ---- globals

void LuaManager::EnableUserOuterScript()
{
    if (lua) lua->SetGlobal("USER_OUTER_SCRIPT", Value::Of(true));
}

void LuaManager::FreeWalkMode(bool freewalk)
{
    if (lua) lua->SetGlobal("FREE_WALK", Value::Of(freewalk));
}

void LuaManager::SetLanguage(std::string_view language)
{
    if (lua) lua->SetGlobal("language", Value::Of(language));
}

// ---- running scripts

Value LuaManager::DoString(std::string_view chunk)
{
    return lua->DoString(chunk);
}

Value LuaManager::RunFile(std::string_view filename)
{
    return lua->DoFile(filename);
}

Held<LuaTable> LuaManager::GetLuaTable(std::string_view fullPath)
{
    return lua->GetTable(fullPath);
}

Value LuaManager::Call(std::string_view funcName, std::span<const Value> args)
{
    // Before the scripts are ready, after Destroy and on an error the answer is an empty Value,
    // which InvokeFunction turns into the default of its type.
    if (!LuaUtils::initialized() || !lua) return {};
    try {
        return lua->Call(funcName, args);
    } catch (const std::exception& error) {
        LogScriptError(error);
    }
    return {};
}

// ---- garbage

int LuaManager::LuaGC(int what, int data)
{
    return lua ? lua_gc(lua->L(), what, data) : 0;
}

void LuaManager::DoGC()
{
    if (lua && !useStepGC) LuaGC(LUA_GCCOLLECT, 0);
}

void LuaManager::DoStepGC()
{
    // A direct call works outside step mode too, and it postpones the next automatic step, since
    // CommonUpdate counts from lastStepGCTime.
    LuaGC(LUA_GCSTEP, stepGCNum);
    lastStepGCTime = Time::time;
}

void LuaManager::OpenLuaSocket()
{
    lua->Preload("socket.core", luaopen_socket_core);
    lua->Preload("mime.core", luaopen_mime_core);
}

// ---- for the scripts

void LuaManager::AddSearchPath(std::string_view path)
{
    const std::string folder = std::string(path) + "/";
    lua->AddSearchPath(folder);
    CoreDll::AddSearchPath(folder);
}

void LuaManager::SetMsgBufferAccess(const Held<LuaArrAccess>& access)
{
    lua->messages().InitMsgBufferAccess(access);
}

void LuaManager::SetGCConfig(bool useStep, int step, float interval)
{
    stepGCNum = step;
    stepGCInterval = interval;
    // A step of 0 or less turns step mode off whatever useStep says, so DoGC goes on with full
    // collections.
    useStepGC = useStep && step > 0;
}

void LuaManager::Describe(TypeBuilder<LuaManager>& t)
{
    t.Name("Draxen.Manager.LuaManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("AddSearchPath", &LuaManager::AddSearchPath);
    t.Method("SetMsgBufferAccess", &LuaManager::SetMsgBufferAccess);
    t.Method("SetGCConfig", &LuaManager::SetGCConfig);
}

static const Registered<LuaManager> registered;

}
