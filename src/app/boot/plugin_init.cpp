/*
 * Prepares the process in a single pass and hands over to `ManagerInit` within the same call, so
 * this state never waits for an update. The locale and the manager holder come first, then the
 * settings of `GameStartup`, the log checks and the layer constants.
 */
#include "app/boot/plugin_init.h"

#include "app/app_facade.h"
#include "app/boot/game_startup.h"
#include "app/boot/manager_init.h"
#include "core/utils.h"
#include "effects/third_lib_const.h"
#include "host/device/host_paths.h"
#include "host/object/describe.h"
#include "platform/reporting/warden_4cs.h"

#include <filesystem>
#include <locale>

namespace Draxen::GameState
{

void PluginInit::OnEnter()
{
    std::locale::global(std::locale::classic());  // numbers and dates don't follow the device
    AppFacade::instance().CreateManagerHolder();

    GameStartup& startup = GameStartup::Instance();
    startup.InitEngineSetting();
    startup.InitGameLog();
    startup.InitLuaEnv();
    startup.InitCrashWarden();
    startup.InitGMBridge();
    startup.InitPhysx();
    startup.DealWithIPhoneX();
    startup.ToggleTLSFAllocator();
    startup.InitIphoneShaderBinary();

    KrHubSdk::Warden4CS::StartLogFilter();
    KrHubSdk::Warden4CS::StartHighFreqCheck();

    ThirdLibConst::LAYER_DEFAULT = 0;
    ThirdLibConst::LAYER_TRANSPARENT_FX = 1;

    // Stays last because the change is immediate: before it returns, this state has exited, which
    // clears `Controller`, and `ManagerInit` has run its `OnEnter`.
    Controller->ChangeState<ManagerInit>(Value::Of(true));
}

void PluginInit::TryRemoveInvalidDlls()
{
    for (const std::string& name : invalidDlls) {
        const std::string path = HostPaths::dataPath() + "/Plugins/" + name;
        if (std::filesystem::exists(path)) DZ::Utils::Utils::DeletePathEx(path, 3);
    }
}

void PluginInit::Describe(TypeBuilder<PluginInit>& t)
{
    t.Name("Draxen.GameState.PluginInit").Base<State>();
}

static const Registered<PluginInit> registered;

}
