#pragma once

#include "app/app_facade.h"
#include "app/boot/launch.h"
#include "app/build_settings.h"
#include "app/lua_manager.h"
#include "host/assets/installation.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "programs/client/launcher_user.h"
#include "script/lua_utils.h"

#include <filesystem>

/// The sample game in its first scene. Booting can't be undone: the files that use it have names that make them the last to run.
struct BootedGame {
    static constexpr float Frame = 1 / 30.0f;

    std::string folder = (std::filesystem::temp_directory_path() / "bench-XXXXXX").string();

    BootedGame()
    {
        host::HostPaths::Use(mkdtemp(folder.data()));
        host::Installation::Install(GAME_APPLICATION);
        Draxen::Const::BuildSetting::ReadFile();  // another benchmark may have missed it
        host::Preferences::UseMemory();
        host::TimeSource::UseFrames(host::Clock::UnixEpoch);
        LauncherUser::ServeSiteBeside(GAME_APPLICATION);
        Draxen::Launch();
        for (int frame = 0; !IsPlaying(); ++frame) {
            if (frame == 3000) throw std::runtime_error("the game didn't reach its first scene");
            host::FrameLoop::Step(Frame);
            LauncherUser::AnswerBox();
        }
    }
    ~BootedGame() { std::filesystem::remove_all(folder); }

    static bool IsPlaying()
    {
        return Draxen::LuaUtils::initialized() &&
               Draxen::AppFacade::luaManager->DoString<bool>("return dz ~= nil and dz.me ~= nil");
    }
    static void Ensure() { static const BootedGame game; }
};
