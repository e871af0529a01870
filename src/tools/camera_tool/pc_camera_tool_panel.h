#pragma once

#include "host/scene/component.h"
#include "tools/camera_tool/controls.h"
#include "tools/camera_tool/cut_scene.h"

namespace Draxen
{
class UIToggle;
}

namespace Draxen::Game
{
class SuperFreeCamera;
}

namespace Draxen::PCCameraTool
{

class KeyFrame;
class SaveCutScene;
class SelectCutScene;
class TimelineAreaView;

/// The main window of the camera tool: a developer flies a free camera through the running game, keys it on a timeline, plays the
/// shot and saves it. The scripts open it. Once it is disabled, camera, interface and hot keys are the game's again.
class PCCameraToolPanel : public Component
{
public:
    enum class CameraType : int { Free, Game };
    enum class EDOFTemplateType : int { NONE, High, Middle, Low };

    // A hidden panel is only shrunk, so that it goes on running. Showing one that is shown hides it.
    void ShowMainPanel(), HideMianPanel();
    void ShowSettingPanel(), HideSettingPanel();

    const Held<CutScene>& cutScene() const { return cutScene_; }
    void SetCutScene(Held<CutScene> scene);
    Game::SuperFreeCamera& freeCamera();

    void Play(), Stop();
    void SetKeyBoardControlPlayer(CameraType type);
    void SetCameraContrlSpeed(float diff);
    void SetDOFTemplate(EDOFTemplateType type);

    static void Describe(TypeBuilder<PCCameraToolPanel>& t);

protected:
    void Start() override;
    void Update() override;  // the hot keys
    void OnDisable() override;
    void OnDestroy() override;

private:
    void InitButtons(), InitCamera(), InitDialogs();

    void OnCurTimeChange(float time);
    void Refrash(const TimeInfo& info);
    void TickCamera(const TimeInfo& info);
    void OnAddKey(float time, EKeyFramType type);
    void OnKeyFrameDoubleClick(KeyFrame& marker);
    void OnKeyCurTimeClick();
    void SetSampling(ESamplingType type);
    void OnSaveClick(), OnLoadClick();
    void OnShowHIdeUIClick();

    // ---- hot keys
    void ToggleMain(), ToggleSettings(), HideAll(), RestoreAll();
    void PlayFromStart(), QuickSave(), TogglePath(), ToggleCircleOfConfusion(), OpenOtherWindow();
    void SpeedUp() { SetCameraContrlSpeed(1.5f); }
    void SlowDown() { SetCameraContrlSpeed(-1.5f); }

    // ---- lens
    void InitSliders(), InitToggle();
    Vector4 dofValues() const;
    void OnFovValueChenge(float value);
    void OnDofValueChange(float);
    void OnHandheldStrengthChange(float value);
    void OnHandheldClick();
    void OnPresetChange(const Ref<UIToggle>& toggle, bool isOn);

    Held<CutScene> cutScene_;
    Held<Game::SuperFreeCamera> freeCamera_;
    CameraType curCameraType = CameraType::Free;
    Vector2 curMoveSpeed{6, 6};
    Vector4 curRoatSpeed{-35, 35, 35, 35};
    bool showFlag = true;  // the game's interface is shown
    bool depthOfFieldCoCMode = false;

    Ref<Text> keyFrameInfoText;
    Ref<TimelineAreaView> timelineAreaView;
    Ref<SelectCutScene> selectCutScene;
    Ref<SaveCutScene> saveCutScene;
    SliderInst fovSlider, dofDistSlider, dofNearSlider, dofFarSlider, dofWidthSlider, handheldSlider;
    Ref<UIButton> handheldBtn;
    std::vector<Ref<UIToggle>> toggles;  // of the presets
};

}
