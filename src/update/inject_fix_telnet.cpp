/*
 * Passes received patch bytes to `CodePatches::Load` and turns an exception into a log line.
 */
#include "update/inject_fix_telnet.h"

#include "core/game_log.h"

namespace Draxen::Update
{

void InjectFixTelnet::LoadPatch(std::string_view patch)
{
    try {
        CodePatches::Load(patch);
    } catch (const std::exception& error) {
        GameLog::Error("Inject补丁加载失败: {0}", error.what());
    }
}

}
