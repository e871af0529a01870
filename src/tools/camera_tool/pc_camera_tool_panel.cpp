/*
 * Connects the camera tool's window to the free camera, the timeline and the shot being edited.
 * Adding a key copies the camera's state into the shot; a change of the timeline's time samples
 * the shot, updates the text and sliders, and moves the camera. The timeline and the dialogs share
 * the panel's shot, so an edit in one place reaches the others. The free camera lives from its
 * first use until OnDisable, while OnDestroy clears what the tool has left in shared helpers.
 */
#include "tools/camera_tool/pc_camera_tool_panel.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "camera/camera_manager.h"
#include "camera/virtual/explore/super_free_camera.h"
#include "core/guarded.h"
#include "host/object/describe.h"
#include "host/ui/text/text.h"
#include "tools/camera_tool/const.h"
#include "tools/camera_tool/depth_of_field_handler.h"
#include "tools/camera_tool/dialogs/key_fram_adjust_view.h"
#include "tools/camera_tool/dialogs/save_cut_scene.h"
#include "tools/camera_tool/dialogs/select_cut_scene.h"
#include "tools/camera_tool/timeline/key_frame.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/camera_tool/utils.h"
#include "tools/child_lookup.h"
#include "ui/framework/input_manager.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::PCCameraTool
{

namespace
{

using Orbit = Game::BlendState::Orbit;
using Utility::Easing;

// The object stays active, only too small to see, unlike the dialogs, which are switched off.
void Shrink(const GameObject& panel)
{
    panel.transform().SetLocalScale(Vector3::One * 0.001f);
}

// Toggles, so ShowMainPanel and ShowSettingPanel shrink a panel that is already at full size. Any
// scale other than exactly one counts as shrunk.
void ShowOrShrink(const GameObject& panel)
{
    if (panel.transform().localScale() == Vector3::One)
        Shrink(panel);
    else
        panel.transform().SetLocalScale(Vector3::One);
}

}

// The order matters. The sliders exist before the first OnCurTimeChange, which has no shot yet and
// fills them with zeros. The camera is set up before OnKeyCurTimeClick, which takes its state for
// the new shot's first keys. The second OnCurTimeChange then shows those keys.
void PCCameraToolPanel::Start()
{
    keyFrameInfoText = RequiredChild<Text>(transform(), "Content/KeyFrameInfo");
    timelineAreaView = EquippedChild<TimelineAreaView>(transform(), "Content/TimeLineArea");
    timelineAreaView->OnCurTimeChange = Call(this, &PCCameraToolPanel::OnCurTimeChange);
    timelineAreaView->OnAddKey = Call(this, &PCCameraToolPanel::OnAddKey);
    timelineAreaView->OnKeyFrameDoubleClick = Call(this, &PCCameraToolPanel::OnKeyFrameDoubleClick);
    InitSliders();
    OnCurTimeChange(0);
    InitButtons();
    InitCamera();
    SetCutScene(Make<CutScene>());
    OnKeyCurTimeClick();
    OnCurTimeChange(0);
    InitDialogs();
    HideSettingPanel();
    InitToggle();
}

void PCCameraToolPanel::InitButtons()
{
    using Panel = PCCameraToolPanel;
    const std::pair<std::string_view, Callback<void()>> actions[] = {
        {"保存", Call(this, &Panel::OnSaveClick)},
        {"读取", Call(this, &Panel::OnLoadClick)},
        {"K当前帧", Call(this, &Panel::OnKeyCurTimeClick)},
        {"显隐UI", Call(this, &Panel::OnShowHIdeUIClick)},
        {"曲线", Call(this, &Panel::SetSampling, ESamplingType::Bezier)},
        {"直线", Call(this, &Panel::SetSampling, ESamplingType::Line)},
        {"自由相机", Call(this, &Panel::SetKeyBoardControlPlayer, CameraType::Free)},
        {"游戏相机", Call(this, &Panel::SetKeyBoardControlPlayer, CameraType::Game)}};
    std::vector<Ref<UIButton>> buttons;
    RequiredChild(transform(), "Content/Btns").Collect(buttons);
    // Captions and actions go to the buttons in the order Collect finds them: the fifth button,
    // index 4, switches to the Bezier path. Moving a button in the layout therefore changes what
    // it does. With fewer than eight buttons, at() throws.
    for (size_t i = 0; const auto& [caption, action] : actions) {
        UIButton& button = *buttons.at(i++);
        SetBtn(button, caption);
        button.actionClick = action;
    }
    RequiredChild<UIButton>(timelineAreaView->transform(), "TopArea/play")->actionClick = Call(this, &Panel::Play);
    RequiredChild<UIButton>(timelineAreaView->transform(), "TopArea/stop")->actionClick = Call(this, &Panel::Stop);
    handheldBtn = RequiredChild<UIButton>(transform(), "Content/handheld");
    handheldBtn->actionClick = Call(this, &Panel::OnHandheldClick);
}

void PCCameraToolPanel::InitCamera()
{
    freeCamera().ControlSpeed(curMoveSpeed, curRoatSpeed);
    AppFacade::cameraManager->PushVirtualCamera(&freeCamera(), 0, Orbit::Linear, Easing::Linear);
    SetKeyBoardControlPlayer(CameraType::Free);
}

// The selection dialog comes first, because the save dialog's OnSave is bound to it. That link
// puts a shot saved under a new name into the list without reading the folder again.
void PCCameraToolPanel::InitDialogs()
{
    selectCutScene = EquippedChild<SelectCutScene>(transform(), "Content/SelectCutScene");
    selectCutScene->Hide();
    selectCutScene->OnSelectCutScene = Call(this, &PCCameraToolPanel::SetCutScene);
    saveCutScene = EquippedChild<SaveCutScene>(transform(), "Content/SaveCutScene");
    saveCutScene->Hide();
    saveCutScene->OnSave = Call(selectCutScene.Get(), &SelectCutScene::AddCutScene);
}

// Brings back the game's UI if the tool has hidden it, then gives control back to the game. The
// managers are checked because they may already be gone.
void PCCameraToolPanel::OnDisable()
{
    if (!showFlag && AppFacade::luaManager) Guarded("PCCameraToolPanel ", [this] { OnShowHIdeUIClick(); });
    if (!freeCamera_) return;
    if (AppFacade::cameraManager) AppFacade::cameraManager->PopVirtualCamera(freeCamera_.Get(), 0, Orbit::Linear, Easing::Linear);
    // Must come before the camera is given up: it calls freeCamera(), which would otherwise make a
    // new one.
    SetKeyBoardControlPlayer(CameraType::Game);
    std::exchange(freeCamera_, nullptr)->Dispose();
}

void PCCameraToolPanel::OnDestroy()
{
    // The preview volume is held in a static field and would outlive this panel.
    DepthOfFieldHandler::ClearDOF();
    Utils::HidePath(true);
    Utils::ShowOrHideModel(true);
    Utils::ClearCache();
}

// ---- panels

void PCCameraToolPanel::ShowMainPanel()
{
    ShowOrShrink(RequiredChild(transform(), "Content"));
}

void PCCameraToolPanel::HideMianPanel()
{
    Shrink(RequiredChild(transform(), "Content"));
}

void PCCameraToolPanel::ShowSettingPanel()
{
    ShowOrShrink(RequiredChild(transform(), "SettingPanel"));
}

void PCCameraToolPanel::HideSettingPanel()
{
    Shrink(RequiredChild(transform(), "SettingPanel"));
}

/// 17002 is the scripts' id of this window.
void PCCameraToolPanel::OnShowHIdeUIClick()
{
    // Hiding passes a list with this window's id set, so that the tool stays visible while the
    // rest goes.
    AppFacade::luaManager->DoString(
        showFlag ? "local wl = {} wl[17002] = true dz.global.ui:hideAllUIByUid(17002,wl) dz.global.ui.toplogo:hideAllTopLogo()"
                 : "dz.global.ui:restoreAllUIByUid(17002) dz.global.ui.toplogo:restoreAllTopLogo()");
    // Flipped only after the script has run, so an exception from it leaves the flag at the old
    // state and the next click tries the same step again.
    showFlag = !showFlag;
}

// ---- the camera

Game::SuperFreeCamera& PCCameraToolPanel::freeCamera()
{
    if (!freeCamera_) freeCamera_ = Make<Game::SuperFreeCamera>();
    return *freeCamera_;
}

// The free camera stays pushed in both modes and only its weight changes, 0 for the game's view
// and 1 for the free one. The touch panel is active only in game mode and may be absent.
void PCCameraToolPanel::SetKeyBoardControlPlayer(CameraType type)
{
    curCameraType = type;
    const bool isGame = type == CameraType::Game;
    if (const Ref<Transform> touchPanel = transform().Find("touchPanel")) touchPanel->gameObject().SetActive(isGame);
    freeCamera().SetCameraWeight(isGame ? 0 : 1);
    if (AppFacade::inputManager) AppFacade::inputManager->RestHotKeys(this, !isGame);
}

// The first two turning speeds have opposite signs, so a positive diff moves both away from 0 and
// makes both faster: with diff 1, -20 and 20 become -22 and 22. The clamps keep each sign, so with
// diff -1 a speed of -6 stops at -5 and never reaches 0 or reverses.
void PCCameraToolPanel::SetCameraContrlSpeed(float diff)
{
    curMoveSpeed = {Mathx::Clamp(curMoveSpeed.x + diff, 1, 10), Mathx::Clamp(curMoveSpeed.y + diff, 1, 10)};
    curRoatSpeed = {Mathx::Clamp(curRoatSpeed.x - 2 * diff, -80, -5), Mathx::Clamp(curRoatSpeed.y + 2 * diff, 5, 80),
                    Mathx::Clamp(curRoatSpeed.z + diff, 0.1f, 15), Mathx::Clamp(curRoatSpeed.w + diff, 0.1f, 15)};
    freeCamera().ControlSpeed(curMoveSpeed, curRoatSpeed);
}

void PCCameraToolPanel::Play()
{
    // A shot is played through the free camera even in game mode. curCameraType stays unchanged,
    // so that Stop knows whether to take the weight back to 0.
    freeCamera().SetCameraWeight(1);
    timelineAreaView->Play();
    freeCamera().EnableHandheld(cutScene_ && cutScene_->enableHandheld);
    Utils::HidePath(false);
}

void PCCameraToolPanel::Stop()
{
    timelineAreaView->Stop();
    freeCamera().EnableHandheld(false);
    if (curCameraType == CameraType::Game) freeCamera().SetCameraWeight(0);
}

void PCCameraToolPanel::OnCurTimeChange(float time)
{
    if (!cutScene_) return Refrash({});
    const TimeInfo info = cutScene_->GetTimeInfo(time);
    Refrash(info);
    // Handheld noise ends with the last key: in a shot of 4 seconds it is on at 4.0 and off at
    // 4.1. While the timeline isn't playing, a change of time leaves the setting alone.
    if (timelineAreaView->isPlaying()) freeCamera().EnableHandheld(cutScene_->enableHandheld && time <= cutScene_->lenght());
    TickCamera(info);
}

/// The sliders pass the depth of field on.
void PCCameraToolPanel::Refrash(const TimeInfo& info)
{
    keyFrameInfoText->SetText(Format(Const::KEY_FRAME_INFO, Format("{0:0.00}", info.time), info.pos,
                                     info.quaternion.EulerAngles(), Format("{0:0.0}", info.fov), info.isKey ? "是" : "否"));
    fovSlider.SetValue(info.fov);
    dofDistSlider.SetValue(info.dofInfo.x);
    dofNearSlider.SetValue(info.dofInfo.y);
    dofFarSlider.SetValue(info.dofInfo.z);
    dofWidthSlider.SetValue(info.dofInfo.w);
}

// A curve without keys leaves its part of the camera alone, so the user can still steer that part.
// It reads the shot unchecked, and OnCurTimeChange calls it only when there is one.
void PCCameraToolPanel::TickCamera(const TimeInfo& info)
{
    if (cutScene_->positionCurve.HasKey()) freeCamera().SetCameraStatePos(info.pos);
    if (cutScene_->angleCurve.HasKey()) freeCamera().SetCameraStateQuat(info.quaternion);
    if (cutScene_->fovCurve.HasKey()) freeCamera().SetCameraStateFov(info.fov);
}

// ---- the shot

void PCCameraToolPanel::SetCutScene(Held<CutScene> scene)
{
    cutScene_ = std::move(scene);
    timelineAreaView->SetCutScene(cutScene_);
}

void PCCameraToolPanel::OnAddKey(float time, EKeyFramType type)
{
    if (!cutScene_) return;
    const Game::CameraState& state = freeCamera().steadyState();  // a key with noise would shake twice
    // Only a position key changes the path, so the other cases don't redraw it. Depth of field
    // comes from dofValues() instead of the camera's state.
    switch (type) {
        case EKeyFramType::Position:
            cutScene_->SetPos(time, state.position);
            Utils::RefreshPath(cutScene_.Get(), cutScene_->samplingType);
            break;
        case EKeyFramType::Quaternion: cutScene_->SetAngle(time, state.eulerAngles()); break;
        case EKeyFramType::FOV: cutScene_->SetFOV(time, state.fov); break;
        case EKeyFramType::DOF: cutScene_->SetDOF(time, dofValues()); break;
    }
}

void PCCameraToolPanel::OnKeyCurTimeClick()
{
    if (!cutScene_) return;
    // Depth of field is left out here and gets a key only when OnAddKey is called with its type.
    for (const auto type : {EKeyFramType::Position, EKeyFramType::Quaternion, EKeyFramType::FOV})
        OnAddKey(cutScene_->curTime, type);
    // OnAddKey changes the curves but not the markers on the timeline.
    timelineAreaView->RefreshKeyFrame();
}

void PCCameraToolPanel::OnKeyFrameDoubleClick(KeyFrame& marker)
{
    // The dialog edits the position curve alone, so markers of other types are ignored.
    if (marker.Info().keyFramType != EKeyFramType::Position) return;
    EquippedChild<KeyFramAdjustView>(transform(), "Content/KeyFrameAdjust")->Show(cutScene_, marker.Info().time);
}

void PCCameraToolPanel::SetSampling(ESamplingType type)
{
    if (!cutScene_) return;
    // The choice belongs to the shot and is saved with it; the path is redrawn to match.
    cutScene_->samplingType = type;
    Utils::RefreshPath(cutScene_.Get(), type);
}

void PCCameraToolPanel::OnSaveClick()
{
    if (cutScene_) saveCutScene->Show(cutScene_);
}

void PCCameraToolPanel::OnLoadClick()
{
    selectCutScene->Show();
}

void PCCameraToolPanel::Describe(TypeBuilder<PCCameraToolPanel>& t)
{
    t.Name("Draxen.PCCameraTool.PCCameraToolPanel").Base<Component>();
    // The names are given as text, so renaming a method in C++ doesn't change the name it is
    // registered under.
    t.Method("ShowMainPanel", &PCCameraToolPanel::ShowMainPanel);
    t.Method("HideSettingPanel", &PCCameraToolPanel::HideSettingPanel);
}

static const Registered<PCCameraToolPanel> registered;

}
