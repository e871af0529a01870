/*
 * Moves a display camera between authored framings and places the character to suit. Init reads
 * the framings of each body type and ReIntCameraData picks one body; the setters then choose a
 * framing and work out targets through RefreshTarget. Repeated calls of UpdateCameraPosition ease
 * camera, character and drag towards those targets and tell whether anything still moves, while
 * JumpToFraming gets there at once. Index 0 is the close-up, higher ones are far framings.
 * Framings are authored about the origin and carried to the root pose that SetRoot stores.
 */
#include "camera/display/display_camera_transfer.h"

#include "camera/camera_math.h"
#include "camera/display/display_easing.h"
#include "core/text.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen
{

using DisplayEasing::Reached;

void DisplayCameraTransfer::Init(Camera* displayCamera, Transform* avatarTransform, const Transform* cameraSetting)
{
    this->displayCamera = displayCamera;
    this->avatarTransform = avatarTransform;
    curCamIndex_ = maxCamIndex = 0;
    cameraYOffset = 0;
    // Points into cameraDataArray, so it must not outlive the clearing below. No framing is
    // available again until ReIntCameraData is called.
    curCameraData = nullptr;
    cameraDataArray.clear();
    if (!cameraSetting) return;
    for (Transform* body : cameraSetting->children()) cameraDataArray.push_back(ReadCameraData(*body));
}

// The body's object name is its id: "3" gives 3, and a name that is not a number gives 0. The
// object is switched off, as it serves only as a source of poses.
DisplayCameraTransfer::CameraData DisplayCameraTransfer::ReadCameraData(Transform& body)
{
    GameObject& object = body.gameObject();
    object.SetActive(false);
    CameraData data{.physicID = ParseInt(object.name).value_or(0),
                    .tran = &body,
                    .avatarTranSetting = object.GetComponent<DisplayAvatarSetting>()};
    object.Collect(data.allCloseCameraSetting, true);
    // Slot 0 is for the close-up. The first one found holds the place until AimClose puts the
    // chosen one there.
    if (!data.allCloseCameraSetting.empty()) data.allCamera.push_back(data.allCloseCameraSetting.front());
    for (const Transform* child : body.children()) {
        if (const auto framing = child->gameObject().GetComponent<DisplayCameraSettingBase>()) data.allCamera.push_back(framing);
    }
    // Framings that were authored inactive have not woken.
    for (const auto& framing : data.allCamera) framing->RecordOrigin();
    // All close-ups are recorded, not just the one in slot 0, because any of them may be put there
    // later.
    for (const auto& closeUp : data.allCloseCameraSetting) closeUp->RecordOrigin();
    return data;
}

// An unknown id changes nothing, and the previous body stays in use.
void DisplayCameraTransfer::ReIntCameraData(int physiqueID)
{
    const auto found = std::ranges::find(cameraDataArray, physiqueID, &CameraData::physicID);
    if (found == cameraDataArray.end()) return;
    curCameraData = &*found;
    maxCamIndex = static_cast<int>(found->allCamera.size()) - 1;
    curCamIndex_ = std::min(curCamIndex_, maxCamIndex);  // it may have been chosen while the character was loading
}

// Null when no body is chosen or the index is out of range, so callers test the result.
DisplayCameraSettingBase* DisplayCameraTransfer::Framing(int index) const
{
    if (!curCameraData || index < 0 || index >= std::ssize(curCameraData->allCamera)) return nullptr;
    return curCameraData->allCamera[static_cast<size_t>(index)].Get();
}

// Returns whether the name changed. The targets are renewed without asking for the close-up's own
// turn.
bool DisplayCameraTransfer::SetClosestCameraName(std::string_view name)
{
    if (curClosestCameraName == name) return false;
    curClosestCameraName = name;
    RefreshTarget(false);
    return true;
}

bool DisplayCameraTransfer::SetFarCameraType(int id)
{
    const auto type = static_cast<FAR_CAMERA_TYPE>(id);
    if (std::exchange(curFarCameraType, type) == type) return false;
    RefreshTarget(false);
    return true;
}

// The close-up needs a chosen name, a quality setting that allows it, and one of three kinds of
// editing. ClampCamIndex relies on this to open index 0.
bool DisplayCameraTransfer::IsEnableClosestCamera() const
{
    using enum FAR_CAMERA_TYPE;
    return !curClosestCameraName.empty() && isEnableCloseCamerainQuality &&
           (curFarCameraType == FACIAL_ADJUST || curFarCameraType == DECO_SHAPE || curFarCameraType == EDITOR);
}

void DisplayCameraTransfer::ClampCamIndex(int index)
{
    const int minCamIndex = IsEnableClosestCamera() ? 0 : 1;
    // The upper limit applies only once a body is known; until then a high index is kept for
    // ReIntCameraData to trim. With a limit of 3, index 5 becomes 3, and 0 becomes 1 when the
    // close-up is not allowed.
    curCamIndex_ = std::max(minCamIndex, curCameraData ? std::min(index, maxCamIndex) : index);
}

// The index is clamped before the refresh, which uses it to choose between close and far aiming.
// The jump comes last because it copies the targets that the refresh sets.
void DisplayCameraTransfer::SetCameraIndex(int index, bool changeImmediate, bool isTriggerRotation)
{
    ClampCamIndex(index);
    RefreshTarget(isTriggerRotation);
    // The refresh has just set targetBeginRotation to 0, so this turn ends at the root's own
    // heading.
    if (!isTriggerRotation) isBeginRotate = true;  // to face the camera
    if (changeImmediate) JumpToFraming();
}

// The current values take over the targets first, since PlaceAvatar works from the current ones.
void DisplayCameraTransfer::JumpToFraming()
{
    ResetCameraViewResult();  // what moves is its own pose
    if (isResetDragCameraY) dragCameraY = 0;
    curRotateCenter = targetRotateCenter;
    curRotateOffset = targetRotateOffset;
    if (const DisplayCameraSettingBase* const framing = Framing(curCamIndex_); framing && displayCamera) {
        // The framing has to be carried to the root before its world pose is read on the next
        // line.
        PlaceFraming(*framing);
        displayCamera->transform().SetPositionAndRotation(framing->transform().position(), framing->transform().rotation());
        displayCamera->fieldOfView = framing->fov;
    }
    if (!avatarTransform) return;
    // The heading is set before PlaceAvatar, which steps back along the character's forward axis.
    avatarTransform->SetLocalEulerAngles({0, rootRotation.EulerAngles().y + targetBeginRotation, 0});
    PlaceAvatar();
}

// Moves at most one framing per call. With needAddUpDelta, small deltas are saved up: at a
// sensitivityScale of 0.5, two deltas of 0.3 make 0.6 and give one step, and the sum starts again
// from 0 without the spare 0.1. Otherwise any delta but zero steps at once.
void DisplayCameraTransfer::ScaleCamera(float delta)
{
    addUpDelta += delta;
    const float threshold = needAddUpDelta ? sensitivityScale : 0;
    const int step = addUpDelta < -threshold ? -1 : addUpDelta > threshold ? 1 : 0;
    if (step) addUpDelta = 0;
    ClampCamIndex(Mathx::ToInt(double(curCamIndex_) + step));
    RefreshTarget(false);
}

void DisplayCameraTransfer::RefreshTarget(bool isTriggerRotation)
{
    // Reset first, because the aiming methods may find no matching entry and then leave the
    // targets untouched.
    targetRotateCenter = Vector3::Zero;
    targetRotateOffset = targetBeginRotation = 0;
    if (curCameraData) curCamIndex_ != 0 ? AimFar(isTriggerRotation) : AimClose(isTriggerRotation);
}

void DisplayCameraTransfer::AimFar(bool isTriggerRotation)
{
    // The last framing is the limit unless an entry for the current type brings its own below.
    maxCamIndex = static_cast<int>(curCameraData->allCamera.size()) - 1;
    if (!curCameraData->avatarTranSetting) return;
    for (const AvatarTranOffsetPhysicque& entry : curCameraData->avatarTranSetting->avatarTranOffsetsPhysicque) {
        if (entry.curType != curFarCameraType) continue;
        // The first centre belongs to framing 1. With two centres, framing 1 takes element 0, and
        // framings 2 and 5 both take element 1.
        if (const auto count = static_cast<int>(entry.rotateCenters.size()))
            targetRotateCenter = entry.rotateCenters[static_cast<size_t>(std::clamp(curCamIndex_, 1, count) - 1)];
        if (isTriggerRotation) StartTurn(entry.beginRotation);
        maxCamIndex = entry.maxCamIndex;
    }
}

// Puts the named close-up into slot 0, where Framing(0) finds it. If no name matches, the slot
// keeps its earlier close-up and the targets stay at zero.
void DisplayCameraTransfer::AimClose(bool isTriggerRotation)
{
    for (const Ref<DisplayCameraSetting>& closeUp : curCameraData->allCloseCameraSetting) {
        if (!closeUp || !closeUp->NameEquals(curClosestCameraName)) continue;
        // The front element exists here, since ReadCameraData fills it whenever the list of
        // close-ups is not empty.
        curCameraData->allCamera.front() = closeUp;
        targetRotateCenter = closeUp->rotateCenter;
        targetRotateOffset = closeUp->rotateCenterOffset;
        if (isTriggerRotation) StartTurn(closeUp->beginRotation);
        return;
    }
}

// False only when pushing outward at a limit. With a limit of 10, a drag of 5 from 8 stops at 10
// and returns true; a further 1 returns false, while -1 goes to 9.
bool DisplayCameraTransfer::DragCameraY(float value)
{
    if ((value > 0 && dragCameraY >= maxDragCameraY) || (value < 0 && dragCameraY <= -maxDragCameraY)) return false;
    dragCameraY = Mathx::Clamp(dragCameraY + value, -maxDragCameraY, maxDragCameraY);
    return true;
}

bool DisplayCameraTransfer::UpdateCameraPosition(float speedInCurve)
{
    const DisplayCameraSettingBase* const framing = Framing(curCamIndex_);
    if (!framing || !displayCamera || !avatarTransform) return false;
    const float share = Mathx::Clamp01(speedInCurve);

    // The framing is put back to its authored pose on each call, because the tilt below turns
    // whatever pose it finds and would otherwise add up.
    PlaceFraming(*framing);
    bool moving = EaseDragBack(share);
    if (dragCameraY != 0) TiltFraming(framing->transform());
    // Joined with |= and not ||, which would skip the later steps as soon as one of them was
    // moving.
    moving |= EaseCentre(share);
    moving |= EaseTurn(share);
    moving |= EaseCamera(*framing, share);
    // Comes after the centre and the turn, because the position depends on both.
    PlaceAvatar();
    return moving;
}

// Stands curRotateOffset behind the centre along its own forward: with the centre at z 1, facing
// +z and an offset of 0.2, it stands at z 0.8.
void DisplayCameraTransfer::PlaceAvatar() const
{
    avatarTransform->SetPosition(GetCurRotateCenter() - avatarTransform->forward() * curRotateOffset);
}

void DisplayCameraTransfer::PlaceFraming(const DisplayCameraSettingBase& framing) const
{
    Transform& node = framing.transform();
    // Starting from the recorded pose lets this run any number of times without the root's move
    // and turn piling up.
    node.SetLocalRotation(framing.originRotation);
    node.SetLocalPosition(framing.originPosition + cameraPositionOffset);
    node.SetPositionAndRotation(rootRotation * node.position() + rootPosition,
                                Quaternion::Euler(node.eulerAngles() + rootRotation.EulerAngles()));
}

// Swings the framing up or down about a point on the character's vertical axis, level with the
// framing plus cameraYOffset. The axis lies across both the framing's up and the line from the
// camera to that point.
void DisplayCameraTransfer::TiltFraming(Transform& framing) const
{
    const Vector3 character = avatarTransform->position();
    const Vector3 pivot{character.x, framing.position().y + cameraYOffset, character.z};
    framing.RotateAround(pivot, Vector3::Cross(framing.up(), pivot - displayCamera->transform().position()), dragCameraY);
}

// Without isResetDragCameraY the drag stays where the user left it. With it, a drag of 8 at a
// share of 0.25 goes to 6.
bool DisplayCameraTransfer::EaseDragBack(float share)
{
    if (!isResetDragCameraY || DisplayEasing::Equals(dragCameraY, 0, share)) return false;
    dragCameraY = Mathx::Lerp(dragCameraY, 0, share);
    return true;
}

bool DisplayCameraTransfer::EaseCentre(float share)
{
    // Centre and offset are tested apart, so one that has arrived rests while the other goes on.
    const bool centreMoves = !Reached(curRotateCenter, targetRotateCenter, share);
    const bool offsetMoves = !Reached(curRotateOffset, targetRotateOffset, share);
    if (centreMoves) curRotateCenter = Vector3::Lerp(curRotateCenter, targetRotateCenter, share);
    if (offsetMoves) curRotateOffset = Mathx::Lerp(curRotateOffset, targetRotateOffset, share);
    return centreMoves || offsetMoves;
}

bool DisplayCameraTransfer::EaseTurn(float share)
{
    if (!isBeginRotate) return false;
    const auto yaw = [&] { return avatarTransform->localEulerAngles().y; };
    // The difference is taken the short way round: from 350 to a goal of 10 it is 20, not -340.
    const float before = yaw(), left = Mathx::DeltaAngle(before, rootRotation.EulerAngles().y + targetBeginRotation);
    isBeginRotate = std::abs(left) > 0.01f;
    if (isBeginRotate) {
        avatarTransform->SetLocalEulerAngles({0, before + left * share, 0});
        // Ends the turn when a step is too small to change the stored angle, since it would never
        // finish. A share of 0 also changes nothing, but there the turn is merely waiting.
        isBeginRotate = share == 0 || yaw() != before;
    }
    // Also true on the call that ends the turn, so the caller updates once more.
    return true;
}

bool DisplayCameraTransfer::EaseCamera(const DisplayCameraSettingBase& framing, float share)
{
    Transform& camera = displayCamera->transform();
    const Transform& target = framing.transform();
    // Judged before the step below, so the step that arrives still counts as moving.
    const bool arrived = Reached(camera.position(), target.position(), share) &&
                         Game::SameRotation(camera.rotation(), target.rotation()) &&
                         Reached(displayCamera->fieldOfView, framing.fov, share);
    camera.SetPositionAndRotation(Vector3::Lerp(camera.position(), target.position(), share),
                                  Quaternion::Lerp(camera.rotation(), target.rotation(), share));
    displayCamera->fieldOfView = Mathx::Lerp(displayCamera->fieldOfView, framing.fov, share);
    return !arrived;
}

// Carries character and camera along from the old root to the new one, so that they do not have to
// ease across. A root that goes from (0, 0, 0) to (10, 0, 0) without turning shifts both by 10 on
// x.
void DisplayCameraTransfer::SetRoot(Vector3 position, const Quaternion& rotation)
{
    ResetCameraViewResult();
    const Vector3 turn = rotation.EulerAngles() - rootRotation.EulerAngles();
    if (avatarTransform) {
        avatarTransform->SetPositionAndRotation(position + Quaternion::Euler(turn) * (avatarTransform->position() - rootPosition),
                                                Quaternion::Euler(avatarTransform->eulerAngles() + turn));
    }
    if (displayCamera) {
        displayCamera->transform().Translate(position - rootPosition, Space::World);
        // The camera follows only the turn about the vertical axis, whereas the character takes
        // the whole turn.
        displayCamera->transform().RotateAround(position, Vector3::Up, turn.y);
    }
    // Stored last, because the steps above measure from the old root.
    rootPosition = position;
    rootRotation = rotation;
}

// Slides the camera along the line from framing 2 to framing 0: 0 is the far end, 1 the close one,
// and 1.2 goes beyond it. Its rotation is left alone. Nothing happens unless both framings exist.
void DisplayCameraTransfer::SetTargetPosAndFOV(float distanceX, float fov)
{
    const DisplayCameraSettingBase *const close = Framing(0), *const far = Framing(2);
    if (!close || !far || !displayCamera) return;
    // Both framings are carried to the root first, as their world positions are read below.
    for (const auto* framing : {close, far}) PlaceFraming(*framing);
    ResetCameraViewResult();
    displayCamera->transform().SetPosition(
        Vector3::LerpUnclamped(far->transform().position(), close->transform().position(), distanceX));
    displayCamera->fieldOfView = fov;
}

// Only the body nodes go back to zero; the framings under them keep their own local poses.
void DisplayCameraTransfer::ResetCameraSettingTranLocalPosition()
{
    for (const CameraData& data : cameraDataArray) {
        if (data.tran) data.tran->SetLocalPosition(Vector3::Zero);
    }
}

// Null while there is no display camera, so whoever uses the pose has to test for it.
Transform* DisplayCameraTransfer::PoseNode() const
{
    return displayCamera ? &displayCamera->transform() : nullptr;
}

Camera* DisplayCameraTransfer::PoseCamera() const
{
    return displayCamera.Get();
}

}
