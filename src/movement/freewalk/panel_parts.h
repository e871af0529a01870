#pragma once

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/engine/game_object_ex.h"

// What the free walk's components share.

namespace Draxen::FreeWalk
{

inline constexpr int SHADER_SWITCH_FRAMES = 10;  // for the scripts to load the next scene's shaders

inline std::string Labelled(std::string_view label, std::string_view value)
{
    return std::string(label).append(value);
}

inline void RunChunks(std::initializer_list<std::string_view> chunks)
{
    for (const std::string_view chunk : chunks) AppFacade::luaManager->DoString(chunk);
}

}
