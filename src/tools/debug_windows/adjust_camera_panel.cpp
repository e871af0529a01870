/*
 * Supplies the tuning panel's rows for the player's camera and its touch controls. FindSources
 * looks up the scene objects and keeps them in the fields; Rows then pairs values read from them
 * with functions that write an edit back. FindSources has to succeed before Rows runs, because
 * Rows uses the target, the camera view and the touch pan without a check.
 */
#include "tools/debug_windows/adjust_camera_panel.h"

#include "camera/view/camera_view.h"
#include "character/model/skeleton_view.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/scene/scenes.h"
#include "render/quality/mobile_quality.h"
#include "ui/hud/controls/joy_stick.h"
#include "ui/hud/controls/touch_pan.h"

namespace Draxen::GUIs
{

using Quality::MobileQuality;

// Returns false, so that a lookup can warn and fail in one return statement.
static bool Missing(std::string_view warning)
{
    GameLog::Warn(warning);
    return false;
}

bool AdjustCameraPanel::FindSources()
{
    target = GameObject::Find(Game::SkeletonView::CAMERA_TARGET_NAME);
    if (!target) return Missing("AdjustCameraPanel cannot find HP_camera_target");
    cameraView = FindFirst<Game::CameraView>();
    if (!cameraView || !cameraView->targetCamera) return Missing("AdjustCameraPanel cannot find MainCamera");

    const Ref<GameObject> stick = GameObject::Find("JoyStick");
    if (!stick) return Missing("AdjustCameraPanel cannot find BoxColliderJoyStick");
    // Neither component is checked here: HotZoneRow and Rows give an empty row for one that is
    // missing.
    boxColliderJoyStick = stick->GetComponent<BoxCollider>();
    joyStick = stick->GetComponent<JoyStick>();

    const Ref<GameObject> pan = GameObject::Find("TouchPan");
    touchPan = pan ? pan->GetComponent<TouchPan>() : nullptr;
    return touchPan || Missing("cannot find touch pan");
}

/// The stick's hot zone keeps its left and its bottom edge.
TuningPanel::Row AdjustCameraPanel::HotZoneRow(int axis) const
{
    if (!boxColliderJoyStick) return {};
    return {boxColliderJoyStick->size()[axis], [zone = boxColliderJoyStick, axis](float length) {
                Vector3 size = zone->size(), center = zone->center();
                // The box extends equally to both sides of its centre, so the centre moves by half
                // the change. With size 100 and centre 50 the low edge is at 0; a length of 140
                // moves the centre to 70 and the edge stays at 0. This needs the old length, so it
                // comes before the size is overwritten.
                center[axis] += (length - size[axis]) / 2;
                size[axis] = length;
                size.z = center.z = 0;
                zone->SetSize(size);
                zone->SetCenter(center);
            }};
}

std::vector<TuningPanel::Row> AdjustCameraPanel::Rows()
{
    // The row with this value works as a trigger: writing anything else to it calls GetValues,
    // while writing -1 back does nothing.
    constexpr float NoReread = -1;
    Game::CameraView& view = *cameraView;
    Transform& lookAt = target->transform();
    const Vector3 angles = view.targetRotation.EulerAngles();
    const auto setMaxDistance = [&view](float distance) {
        view.originMaxDistance = distance;
        view.refreshDistance();
    };
    const auto reread = [this](float value) {
        if (value != NoReread) GetValues();
    };
    // Rows with nothing to show stay in the list as empty ones, so that those after them keep
    // their index. A row with just a value has no function to write it.
    return {
        Editing(view.maxRotateAngle),
        Editing(view.pitchSensitivity),
        Editing(view.yawSensitivity),
        Editing(view.minPitch),
        Editing(view.maxPitch),
        Editing(view.moveSmoothTime),
        Editing(view.defaultDistance),
        {view.minDistance, Writing(view.originMinDistance)},
        {view.maxDistance, setMaxDistance},
        Editing(view.minDistanceMoveCamera),
        Editing(view.defaultAngle.x),
        Editing(view.defaultAngle.y),
        Editing(view.defaultAngle.z),
        {lookAt.localPosition().y, [&lookAt](float y) { lookAt.SetLocalPosition({0, y, 0}); }},
        Editing(view.targetCamera->fieldOfView),
        HotZoneRow(0),
        HotZoneRow(1),
        joyStick ? Editing(joyStick->widthPercent) : Row(),
        joyStick ? Editing(joyStick->heightPrecent) : Row(),
        {view.targetDistance},
        {},  // the stick's share of an upright screen, which nothing keeps
        {angles.x},
        {angles.y},
        {angles.z},
        Editing(view.dragDelayTime),
        Editing(touchPan->gustureZoomSensitivity),
        Editing(touchPan->mouseZoomSensitivity),
        Editing(view.maxScaleSpeed),
        {NoReread, reread},
        {.value = static_cast<float>(MobileQuality::GetMobileCpuScore()), .suffix = "/" + MobileQuality::GetMobileCpuScoreStr()}};
}

void AdjustCameraPanel::Describe(TypeBuilder<AdjustCameraPanel>& t)
{
    t.Name("Draxen.GUIs.AdjustCameraPanel").Base<Component>();
}

static const Registered<AdjustCameraPanel> registered;

}
