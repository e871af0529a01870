#include "host/logic/client_world.h"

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
    frameTime = Time::realtimeSinceStartup();
    frame = 0;
    return true;
}

void ClientWorld::Stop()
{
    lua = nullptr;  // may be closed already
    scriptsReady = false;
}

void ClientWorld::Run()
{
    if (addressesAsked) {
        addressesAsked = false;
        hooks.addresses("", "");  // no connection, no addresses
    }
    if (!lua) return;

    constexpr double Interval = 1.0 / FramesPerSecond;
    const double now = Time::realtimeSinceStartup();
    for (int i = 0; i < MostFramesPerRun && lua && now - frameTime >= Interval; ++i) {
        frameTime += Interval;
        RunFrame();
    }
    if (now - frameTime >= Interval) frameTime = now;
}

void ClientWorld::RunFrame()
{
    ++frame;
    if (hooks.activate) hooks.activate(frame);
}

uint64_t ClientWorld::ServerTime() const
{
    if (serverStart) return *serverStart + RealMilliseconds();
    return (Clock::UtcNow() - Clock::UnixEpoch) / (Clock::TicksPerSecond / 1000);
}

void ClientWorld::SetServerTime(uint64_t ms)
{
    serverStart = static_cast<int64_t>(ms) - RealMilliseconds();
}

bool ClientWorld::AskAddresses()
{
    addressesAsked = hooks.addresses != nullptr;
    return addressesAsked;
}

void ClientWorld::Log(LogicLogLevel level, std::string_view line)
{
    if (!logEnabled || level < logLevel) return;
    const std::string text(line);
    if (recordedLines) recordedLines->push_back(text);
    if (hooks.printLine) hooks.printLine(level, text.c_str());
}

}
