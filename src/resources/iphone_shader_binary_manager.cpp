/*
 * Keeps a flag sent by the server in the preferences and reads it back from there, with no state
 * of its own. The setter is described under its name next to the class.
 */
#include "resources/iphone_shader_binary_manager.h"

#include "core/game_log.h"
#include "core/prefs_util.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

using Utility::PrefsUtil;

bool IphoneShaderBinaryManager::isEnable()
{
    // Until a value has been stored, the answer is true.
    return PrefsUtil::GetBool(ENABLE_IPHONE_SHADER_BINARY_KEY, true);
}

void IphoneShaderBinaryManager::EnableIphoneShaderBinary(bool enabled)
{
    GameLog::Debug("server config EnableIphoneShaderBinary {0}", enabled);
    PrefsUtil::SetBool(ENABLE_IPHONE_SHADER_BINARY_KEY, enabled);
}

void IphoneShaderBinaryManager::Describe(TypeBuilder<IphoneShaderBinaryManager>& t)
{
    t.Name("Draxen.Manager.IphoneShaderBinaryManager").Base<DZ::Core::BaseManager>();
    t.Method("EnableIphoneShaderBinary", &IphoneShaderBinaryManager::EnableIphoneShaderBinary);
}

static const Registered<IphoneShaderBinaryManager> registered;

}
