#pragma once

#include "app/build_settings.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <chrono>
#include <thread>

/// Adds to the settings of the installed application.
inline void AddSettings(const std::vector<host::Json::Member>& settings)
{
    const std::string path = host::HostPaths::streamingAssetsPath() + "/build_settings.json";
    host::Json all = host::Json::Parse(host::ReadWholeFile(path).value_or("{}"));
    for (const auto& [name, value] : settings) all.Set(name, value);
    host::ReplaceFile(path, all.Write());
    Draxen::Const::BuildSetting::ReadFile();
}

/// Runs frames while other threads and real sockets take their time. False after two minutes, as a busy machine restarts slowly.
template <class Condition>
[[nodiscard]] bool StepUntil(Condition holds)
{
    const auto latest = std::chrono::steady_clock::now() + std::chrono::minutes(2);
    while (!holds()) {
        if (std::chrono::steady_clock::now() > latest) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        host::FrameLoop::Step(0.02f);
    }
    return true;
}

inline bool Has(std::string_view text, std::string_view part)
{
    return text.find(part) != text.npos;
}
