#pragma once

#include "app/base_manager.h"
#include "host/object/value.h"
#include "script/names.h"

#include <span>

namespace Draxen::Manager
{

/// Owns the Lua virtual machine: starts the scripts, calls their functions and collects their garbage.
class LuaManager : public DZ::Core::BaseManager
{
public:
    static constexpr float UPDATE_INTERVAL = 0.5f;

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    // The start, in this order. Errors of the scripts are thrown as `LuaException`.
    int RegisterCore(std::string_view path);  // joins the native logic; 0 when it fails
    void LoadLuaEnv();
    void LuaStartUp();

    // Numbered messages. An error of the handler is thrown.
    void OnAppPause(bool pause);
    void OnFocus(bool focus);
    void OnQuitGame();

    // Globals of the scripts; without a virtual machine nothing happens.
    void EnableUserOuterScript();
    void FreeWalkMode(bool freewalk);
    void SetLanguage(std::string_view language);

    // Scripts by text or file. Errors are thrown as `LuaException`.
    Value DoString(std::string_view chunk);
    template <class T>
    T DoString(std::string_view chunk)
    {
        return As<T>(DoString(chunk));
    }
    template <class T>
    T DoFile(std::string_view filename)
    {
        return As<T>(RunFile(filename));
    }
    Held<LuaTable> GetLuaTable(std::string_view fullPath);

    /// Calls a global function by its path, for example "dz.cmd.changeScene", once the scripts have started. A missing function
    /// and an error are logged; the answer is then the default.
    template <class... A>
    void CallFunction(std::string_view funcName, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        Call(funcName, {values, sizeof...(A)});
    }
    template <class R, class... A>
    R InvokeFunction(std::string_view funcName, const A&... args)
    {
        const Value values[sizeof...(A) + 1] = {Value::Of(args)...};
        return Call(funcName, {values, sizeof...(A)}).template OrDefault<R>();
    }
    Value Call(std::string_view funcName, std::span<const Value> args);

    int LuaGC(int what, int data);  // the options of `lua_gc`
    void DoGC();                    // all at once, unless the scripts chose steps
    void DoStepGC();

    void OpenLuaSocket();  // lets scripts require "socket.core" and "mime.core"

    // for the scripts
    void AddSearchPath(std::string_view path);
    void SetMsgBufferAccess(const Held<LuaArrAccess>& access);
    void SetGCConfig(bool useStep, int step, float interval);  // the interval in seconds of game time

    static void Describe(TypeBuilder<LuaManager>& t);

private:
    template <class T>
    static T As(const Value& value)
    {
        return value.kind == Kind::None ? T() : value.As<T>();
    }
    Value RunFile(std::string_view filename);
    void SetSymbols();
    void InitLuaPath();
    void StartMain();
    void StartLooper();

    Held<LuaState> lua;
    Ref<LuaLooper> loop;
    bool useStepGC = false;
    int stepGCNum = 0;
    float stepGCInterval = 1;
    double lastStepGCTime = 0;
};

}
