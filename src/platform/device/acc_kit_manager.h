#pragma once

#include "app/base_manager.h"

namespace Draxen::AccKit
{

/// What the game is busy with.
struct AccKitConst {
    static constexpr int GAME_STARTUP = 1, GAME_UPDATE = 2, GAME_POWERSAVE = 21;
};

/// Collects hints for a phone's acceleration kit. No such kit is connected, so they are only kept.
class AccKitManager : public DZ::Core::BaseManager
{
public:
    int curGameScene = 0, lastGameScene = 0;  // of `AccKitConst`

    void SetGameScene(int scene);
    void RevertGameScene();
    void EnableTellGameSceneToDevice(bool enabled);
    void EnableHuaweiCGKit(bool enabled);
    void OnTempChange(int currentV);
    void OnAppPause(bool paused) {}
    void OnAppBootCompleted() {}

    static void Describe(TypeBuilder<AccKitManager>& t);

private:
    bool enableGameSceneToDevice = false;  // by the server's configuration
};

}
