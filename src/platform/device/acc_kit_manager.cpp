#include "platform/device/acc_kit_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"

namespace Draxen::AccKit
{

void AccKitManager::SetGameScene(int scene)
{
    if (enableGameSceneToDevice) lastGameScene = std::exchange(curGameScene, scene);
}

void AccKitManager::RevertGameScene()
{
    if (enableGameSceneToDevice) lastGameScene = curGameScene;
}

void AccKitManager::EnableTellGameSceneToDevice(bool enabled)
{
    GameLog::Debug("server config EnableTellGameSceneToDevice {0}", enabled);
    enableGameSceneToDevice = enabled;
}

void AccKitManager::EnableHuaweiCGKit(bool enabled)
{
    GameLog::Debug("server config EnableHuaweiCGKit {0}", enabled);
}

void AccKitManager::OnTempChange(int currentV)
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onTempChange", currentV);
}

void AccKitManager::Describe(TypeBuilder<AccKitManager>& t)
{
    t.Name("Draxen.AccKit.AccKitManager").Base<DZ::Core::BaseManager>();
    t.Method("SetGameScene", &AccKitManager::SetGameScene);
    t.Method("EnableTellGameSceneToDevice", &AccKitManager::EnableTellGameSceneToDevice);
    t.Method("EnableHuaweiCGKit", &AccKitManager::EnableHuaweiCGKit);
}

static const Registered<AccKitManager> registered;

}
