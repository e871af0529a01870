/*
 * Asks the Lua scripts whether particles may run on the graphics processor and stores the answer
 * in a static flag, which keeps its value until LuaUtils is initialised.
 */
#include "effects/gpu_particles/universal_particle_system_manager.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "script/lua_utils.h"

namespace Draxen
{

void UniversalParticleSystemManager::TryInit()
{
    if (LuaUtils::initialized()) {
        gpuSwitch = AppFacade::luaManager->DoString<bool>("return dz.game.gpuParticle:checkSupportGPUParticleSystem()");
    } else {
        DZ::Utils::GameLog::Debug("[UniversalParticleSystemManager] Init Before LuaUtils.initialized");
    }
}

}
