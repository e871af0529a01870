#pragma once

#include "app/base_manager.h"
#include "script/logic/core_dll.h"

namespace Draxen::Core
{

/// Runs the native game logic: starts it on the scripts' virtual machine, drives it every frame and answers its callbacks.
class CoreManager : public DZ::Core::BaseManager
{
public:
    static constexpr int LOGIC_FPS = 15;
    static constexpr float SECONDS_PER_FRAME = 0.06666667f;

    static inline int64_t logicTickTime = 0;    // real time of this frame's run, in ms
    static inline int64_t worldLogicFrame = 0;  // number of the latest logic frame
    static inline int64_t logicFrame = 0;       // logic frames since the start

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    void InitStart();  // once until `Destroy`
    void CoreReady() { CoreDll::CoreReady(); }
    void ExitCore() { CoreDll::CoreExit(); }

    // Also before this manager is initialised: every call sets the same.
    static void InitFileSystem();
    static void InitLuaFileSystem();
    static void InitAssetsFileSystem();
    static void EnalbeExternalLuaScript(bool enalbe) { CoreDll::EnalbeExternalLuaScript(enalbe); }
    void SetRSAKey(std::string_view publicKey) { CoreDll::SetRSAKey(publicKey); }
    bool GetIp() { return CoreDll::GetIp(); }

    // Milliseconds, of real time and of the game time of this frame.
    static int64_t GetTickCount();
    static int64_t GetRenderTickCount();
    static int64_t GetWorldLogicFrame() { return worldLogicFrame; }

    /// Reads through the client's file layer. The bytes live until the packed file system's release function gets them; start-up
    /// registers the packed file system's own reader.
    static void* ReadFileContentForC(const char* fileName, int32_t* size);

    static void Describe(TypeBuilder<CoreManager>& t);

private:
    // What the library calls.
    static void LogicActivate(uint32_t worldFrame);
    static void LogicControl(int32_t control);
    static void ShowWarnArea(int32_t, int32_t, int32_t, int32_t, float, float, float, float, float, float, float, float, float) {}
    static int32_t GetPlayerLogicY();
    static void OnGetIp(const char* ipv4, const char* ipv6);
    static int32_t ClientWorldLogHandler(CLogType level, const char* content);

    bool hasInit = false;
    std::string userPath;  // stays empty
};

}
