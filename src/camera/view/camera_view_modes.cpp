#include "app/app_facade.h"
#include "camera/view/camera_view.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"

namespace Draxen::Game
{

using Entites::EntityMainPlayer;

template <auto member>
static bool* OfView(CameraView& view)
{
    return &(view.*member);
}

template <auto member>
static bool* OfPlayer(CameraView&)
{
    const auto me = AppFacade::me();
    return me ? &(me.Get()->*member) : nullptr;
}

/// What takes the follow camera's place, the first one that is on. Its flag is the only state that says so.
struct CameraView::Mode {
    std::string_view name;
    bool* (*flag)(CameraView&);  // returns null without a player
    void (CameraView::*update)();

    bool IsOn(CameraView& view) const
    {
        const bool* const isOn = flag(view);
        return isOn && *isOn;
    }
};

std::span<const CameraView::Mode> CameraView::Modes()
{
    static constexpr Mode modes[] = {
        {"inFixCameraMode", OfView<&CameraView::inFixCameraMode>, &CameraView::UpdateFixCamera},
        {"timeScaleMode", OfView<&CameraView::timeScaleMode>, &CameraView::UpdateTimeScaleModeCamera},
        {"changeViewMode", OfView<&CameraView::changeViewMode>, &CameraView::UpdateCameraPositionInChangeViewMode},
        {"isInDialogue", OfPlayer<&EntityMainPlayer::isInDialogue>, &CameraView::UpdateDialogueCamera},
        {"isInNpcInteract", OfPlayer<&EntityMainPlayer::isInNpcInteract>, &CameraView::StandStill},
        {"qteTimelineCameraMode", OfView<&CameraView::qteTimelineCameraMode>, &CameraView::UpdateQteLerpCamera},
        {"qteClipCameraMode", OfView<&CameraView::qteClipCameraMode>, &CameraView::UpdateQteLerpCamera},
        {"isPlayingCameraAnim", OfView<&CameraView::isPlayingCameraAnim>, &CameraView::UpdateCameraAnim},
        {"isPlayingMinigame", OfView<&CameraView::isPlayingMinigame>, &CameraView::UpdateMinigame},
    };
    return modes;
}

void CameraView::UpdateActiveMode()
{
    isFollowing = false;
    const auto me = AppFacade::me();
    const bool wasTalking = std::exchange(isTalking, me && me->isInDialogue);
    if (wasTalking && !isTalking) isAdjustRot = questCameraMode = false;  // a dialogue's moves end with it
    for (const Mode& mode : Modes()) {
        if (mode.IsOn(*this)) return (this->*mode.update)();
    }
    if (!cameraWillMoving && fovAfterShot > 0) return;  // the shot stands for a frame more, for whoever blends from it
    if (fovAfterShot > 0 || isSlgMode) targetPosition = LookAtPosition();  // he may be far from where he was before
    TakeOwnFov();
    if (isSlgMode) return UpdateSlgCamera();
    if (isInCameraStickMove) return UpdateCameraStickMove();
    UpdateMainPlayerCamera();
}

void CameraView::ShowCameraStatus()
{
    const auto me = AppFacade::me();
    if (!me) return;
    for (const Mode& mode : Modes()) GameLog::Debug("{0}:{1}", mode.name, mode.IsOn(*this));
    const std::pair<std::string_view, bool> lines[] = {
        {"lookAtTransform == null:", !lookAtTransform},
        {"forbidChangeCamera :", forbidChangeCamera},
        {"!cameraWillMoving:", !cameraWillMoving},
        {"Rotate:  forbidManual ", forbidManual},
        {"Rotate:  followBone ", static_cast<bool>(followBone)},
        {"Rotate:  !InAutoRotate() ", !InAutoRotate()},
        {"Rotate:  movableWorldActive && !inNearMode ", TurnsWithMovableWorld()},
        {"Rotate:  p.positionAgent && !p.HasRotateStartCamera ", me->positionAgent && !me->HasRotateStartCamera()},
        {"Position:  forbidManual  ", forbidManual},
        {"Position:  followBone ", static_cast<bool>(followBone)},
        {"Position:  !InAutoRotate() ", !InAutoRotate()},
        {"Photograph:  isInPhotographMode  ", isInPhotographMode},
        {"Photograph:  isInPhotographShow  ", isInPhotographShow},
    };
    for (const auto& [label, value] : lines) GameLog::Debug("{0}{1}", label, value);
    GameLog::Debug("Photograph:  curCameraView   {0}", curCameraView);
}

// The strategy map and the stick move end by their own calls. Speed of time, pose, clipping plane, lights and quality stay as
// the modes left them.
void CameraView::ResetCameraStatus()
{
    if (const auto me = AppFacade::me(); me && timeScaleMode) me->LockMove(false);  // nobody else could free him
    for (const Mode& mode : Modes()) {
        if (bool* const isOn = mode.flag(*this)) *isOn = false;
    }
    forbidChangeCamera = forbidManual = movableWorldActive = false;
    inNearMode = isInPhotographMode = false;
    cameraWillMoving = true;
    curCameraView = CameraViewType::None;
}

}
