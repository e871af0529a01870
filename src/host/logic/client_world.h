#pragma once

#include "host/logic/actor.h"
#include "host/logic/voxel_world.h"

struct lua_State;

namespace host
{

enum class LogicLogLevel : int32_t { Debug, Info, Warning, Error, Fatal, Important };

/// What the client registers. Everything is called on the main thread, from inside a call of the client.
struct ClientHooks {
    void (*activate)(uint32_t frame) = nullptr;
    void (*logicControl)(int32_t control) = nullptr;
    void (*addresses)(const char* ipv4, const char* ipv6) = nullptr;
    int32_t (*printLine)(LogicLogLevel level, const char* line) = nullptr;
    void* (*readFile)(const char* name, int32_t* size) = nullptr;
    void (*freeFile)(void* bytes) = nullptr;
};

/// The game logic below the client: runs the logic frames on the scripts' Lua state.
class ClientWorld
{
public:
    static constexpr int FramesPerSecond = 15;
    static constexpr int MostFramesPerRun = FramesPerSecond;  // the longest frame, as in FrameLoop; more of a stall is dropped

    static ClientWorld& Get();

    bool Start(lua_State* state);
    void Stop();
    void Run();  // every rendered frame, also while it is stopped

    Actor* Find(uint32_t id);
    Actor* MainActor() { return Find(mainActorId); }
    std::map<uint32_t, Actor> actors;
    uint32_t mainActorId = 0;

    VoxelWorld voxels;
    /// The scripts enter a scene, and the logic takes the main player over from the client.
    const VoxelScene& EnterScene(std::string_view name);
    void LeaveScene();
    Vector3 ToVoxel(Vector3 world) const { return (world - origin) * 100; }
    Vector3 ToWorld(Vector3 voxel) const { return voxel / 100 + origin; }

    uint64_t ServerTime() const;  // ms since 1970
    void SetServerTime(uint64_t ms);

    bool AskAddresses();  // the answer comes with the next `Run`

    std::string patchFolder;                                             // its files go before those that the client reads
    std::optional<std::string> ReadFile(const std::string& name) const;  // none for a missing one

    void Log(LogicLogLevel level, std::string_view line);

    ClientHooks hooks;
    bool logEnabled = true;
    LogicLogLevel logLevel = LogicLogLevel::Debug;
    std::vector<std::string>* recordedLines = nullptr;  // for tests

private:
    void RunFrame();
    void TakeControl(bool take);

    lua_State* lua = nullptr;
    double frameTime = 0;  // when the last frame was due
    uint32_t frame = 0;
    Vector3 origin;                      // minimum corner of the scene entered last
    std::optional<int64_t> serverStart;  // server time when the process started
    bool addressesAsked = false;
};

}
