/*
 * Drives the world's logic in frames of fixed length, however irregularly Run() is called. A frame
 * calls the scripts, moves all actors, publishes them to the client, lets the client act and then
 * reports ended walks. Start() must have supplied a Lua state, and Stop() drops it along with the
 * actors. Server time, files and the log are served as well, mostly through hooks that may be
 * unset.
 */
#include "host/logic/client_world.h"

#include "host/device/whole_file.h"
#include "host/logic/world_module.h"
#include "host/scene/time.h"

namespace host
{

namespace
{

int64_t RealMilliseconds()
{
    return static_cast<int64_t>(Time::realtimeSinceStartup() * 1000);
}

}

ClientWorld& ClientWorld::Get()
{
    static ClientWorld world;
    return world;
}

bool ClientWorld::Start(lua_State* state)
{
    if (!state) return false;
    lua = state;
    AddWorldModule(lua);
    frameTime = Time::realtimeSinceStartup();
    frame = 0;
    return true;
}

void ClientWorld::Stop()
{
    lua = nullptr;  // may be closed already
    actors.clear();
    mainActorId = 0;
}

void ClientWorld::Run()
{
    // The request is cleared before the hook is called, so one made inside the hook is kept for
    // the next Run().
    if (std::exchange(addressesAsked, false) && hooks.addresses) hooks.addresses("", "");  // no connection, no addresses
    if (!lua) return;
    voxels.Search();

    constexpr double Interval = 1.0 / FramesPerSecond;
    const double now = Time::realtimeSinceStartup();
    // Time spent in a pause is thus not made up for afterwards.
    if (Time::timeScale == 0) frameTime = now;  // the game is paused
    for (int i = 0; i < MostFramesPerRun && lua && now - frameTime >= Interval; ++i) {
        // It advances by whole intervals: if 2.5 are due, two frames run and the half counts
        // towards the next call.
        frameTime += Interval;
        RunFrame();
    }
    // Whatever the limit on frames left over is given up, or a long stall would keep every later
    // call at the limit.
    if (now - frameTime >= Interval) frameTime = now;
}

void ClientWorld::RunFrame()
{
    ++frame;
    CallWorldHook(lua, "onFrame", frame);

    const VoxelScene* const scene = voxels.entered();
    // This starts a fall that lifts him to the surface in the Step() below.
    if (Actor* const player = MainActor(); player && scene && player->IsBuried(*scene)) player->Fall();
    std::vector<std::pair<uint32_t, const char*>> ended;
    for (auto& [id, actor] : actors) {
        const Actor::Arrival arrival = actor.Step(scene);
        if (arrival != Actor::Arrival::None) ended.push_back({id, arrival == Actor::Arrival::Reached ? "onArrive" : "onBlocked"});
    }
    for (auto& [id, actor] : actors) actor.PublishFrame();
    if (hooks.activate) hooks.activate(frame);
    for (const auto& [id, hook] : ended) CallWorldHook(lua, hook, id);  // the client knows by then that they stand
}

Actor* ClientWorld::Find(uint32_t id)
{
    const auto it = actors.find(id);
    return it == actors.end() ? nullptr : &it->second;
}

const VoxelScene& ClientWorld::EnterScene(std::string_view name)
{
    const VoxelScene& scene = voxels.Enter(name);
    // Positions count from the scene's lowest corner, 100 to a unit. If that corner moves from x =
    // 10 to x = 4, 600 is added to each x.
    for (auto& [id, actor] : actors) actor.position += (origin - scene.minimum) * 100;  // they stay where they are
    origin = scene.minimum;
    TakeControl(true);
    return scene;
}

void ClientWorld::LeaveScene()
{
    voxels.Leave();
    TakeControl(false);
}

void ClientWorld::TakeControl(bool take)
{
    if (hooks.logicControl) hooks.logicControl(take);
}

uint64_t ClientWorld::ServerTime() const
{
    if (serverStart) return *serverStart + RealMilliseconds();
    return (Clock::UtcNow() - Clock::UnixEpoch) / (Clock::TicksPerSecond / 1000);
}

void ClientWorld::SetServerTime(uint64_t ms)
{
    // Keeps the server's time at our zero: told 50000 after 2 seconds it stores 48000, and after 5
    // seconds ServerTime() gives 53000.
    serverStart = static_cast<int64_t>(ms) - RealMilliseconds();
}

bool ClientWorld::AskAddresses()
{
    // The answer comes with the next Run(), not from within this call.
    addressesAsked = hooks.addresses != nullptr;
    return addressesAsked;
}

std::optional<std::string> ClientWorld::ReadFile(const std::string& name) const
{
    // A patched file wins over the client's. The name is appended as it is, so the folder has to
    // end with a separator.
    if (auto patched = patchFolder.empty() ? std::nullopt : ReadWholeFile(patchFolder + name)) return patched;
    int32_t size = 0;
    void* const bytes = hooks.readFile ? hooks.readFile(name.c_str(), &size) : nullptr;
    if (!bytes) return {};
    // Copied before the buffer is given back. A size of 0 or less gives an empty file, which
    // differs from none.
    std::string content(static_cast<const char*>(bytes), std::max(size, 0));
    if (hooks.freeFile) hooks.freeFile(bytes);
    return content;
}

void ClientWorld::Log(LogicLogLevel level, std::string_view line)
{
    if (!logEnabled || level < logLevel) return;
    // The hook needs a terminated string, which a view does not promise.
    const std::string text(line);
    if (recordedLines) recordedLines->push_back(text);
    if (hooks.printLine) hooks.printLine(level, text.c_str());
}

}
