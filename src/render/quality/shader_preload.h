#pragma once

#include "app/app_facade.h"

namespace Draxen::Quality
{

/// Loads shaders ahead of their first use.
struct ShaderPreload {
    static void LoadSwitchShader() { AppFacade::instance().CallLuaFunc("clientQualityUtils.loadSwitchShader"); }
};

}
