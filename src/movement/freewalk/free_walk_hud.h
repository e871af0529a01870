#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Quality
{
class ShowQualityInfo;
}

namespace Draxen::FreeWalk
{

/// The developer's switches during a free walk. Its template binds the buttons to the actions by name; those that only
/// pass a call on stand in `Describe`.
class FreeWalkHUD : public DZ::Core::DZBehaviour
{
public:
    void OnClickMainUI();
    void OnClickTime();
    void OnClickWeather();
    void OnClickDush();
    void OnClickDiving();
    void OnClickUnserWaterEffect();
    void OnClickFullShadow();
    void OnClickPanelShowSwitch();
    void OnClickTranfarButton();  // jumps most of the way to what the camera looks at
    void OnClickOpenVideoPlayerPanel();
    void OnClickProfiler();
    void OnClickHighFps();
    void OnClickBackLogin() { StartRoutine(BackToLogin()); }

    static void Describe(TypeBuilder<FreeWalkHUD>& t);

    Ref<Text> hourText, weatherText, underWaterText, divingText;

protected:
    void Start() override;
    void Update() override;

private:
    Quality::ShowQualityInfo& qualityInfo();  // added on first need
    void RefreshWaterLabels();
    host::Routine BackToLogin();
    host::Routine TestVideoPlayerDelayPlay();

    Ref<Transform> functionArea;
    Ref<Text> cameraText;
    size_t hourIndex = 1, weatherIndex = 0;  // what the next click sets
    bool showButton = true, showMainUI = false, panelStatus = true;
    bool isDush = false, profilerOpen = false, highFpsOpen = false;
};

}
