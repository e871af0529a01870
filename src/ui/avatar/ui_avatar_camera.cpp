/*
 * Places and moves an avatar's own camera, works out the shadow that goes with each place, and
 * converts points between the interface and the avatar's picture. SearchCameraSetting reads sets
 * of poses from a named group of nodes, ResetCameraData then picks the set for the model's
 * physique, and an index picks the pose. A request either puts the camera there at once or marks a
 * move as running, which StepCamera carries on frame by frame. A special free pose takes
 * precedence over the indexed ones while its flag is set.
 */
#include "app/app_facade.h"
#include "character/face/picking/skinned_mesh_ray_cast_view.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/model_nodes.h"
#include "character/model/skeleton_view.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/render/camera.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"
#include "render/shared_assets.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/avatar/ui_avatar_camera_setting.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

// The same value the ray cast view uses for a miss, so its results can be compared and passed on
// directly.
static constexpr Vector2 NoPoint = Game::SkinnedMeshRayCastView::NoHit;

// ---- Groups and indices

void UIAvatar::SetCameraSettingsConfig(std::string_view name)
{
    // The sets are named after physiques, so without a model they are only read and none is chosen
    // yet.
    if (SearchCameraSetting(name) && modelView_) ResetCameraData(modelView_->physiqueId, poses.defaultIndex);
}

bool UIAvatar::SearchCameraSetting(std::string_view name)
{
    if (!cameraSetting) return false;
    // Cleared before the search, so an unknown name leaves no sets from the former group.
    poses.sets.clear();
    const auto groups = cameraSetting->children();
    const auto group = std::ranges::find_if(groups, [&](const Transform* child) { return child->NameEquals(name); });
    if (group == groups.end()) return false;

    poses.shadows = (*group)->gameObject().GetComponent<UIAvatarCameraShadowParams>();
    // The group still works without the script. AuthoredShadow then gives nothing and the shadow
    // values stay as they are.
    if (!poses.shadows) DZ::Utils::GameLog::Error("UIAvatar相机组 {0} 没有挂UIAvatarCameraShadowParams脚本", name);
    for (Transform* const node : (*group)->children()) {
        node->SetLocalPosition({});
        node->gameObject().SetActive(false);
        CameraData& set = *poses.sets.emplace_back(std::make_shared<CameraData>());
        set.name = node->name();
        // A name that is not a number gives 0. ModifyCameraSetting looks for this number, while
        // ResetCameraData compares the name.
        set.physicID = ParseInt(set.name).value_or(0);
        // Children without a setting are skipped and take no index. If the second of three
        // children has none, the third becomes pose 1.
        for (const Transform* const pose : node->children()) {
            if (const auto setting = pose->gameObject().GetComponent<UIAvatarCameraSetting>()) {
                set.allCameraParams.push_back(
                    {pose->localPosition(), pose->localRotation(), setting->fov, setting->camMaxHeight, setting->camMinHeight});
            }
        }
    }
    return poses.hasGroup = true;
}

// Chooses the set by comparing text, so physique 2 finds a node called "2" but not "02". When no
// set fits, there is no current set and all the indices stay at 0. A default index outside the set
// leaves the camera where it is, with index 0.
void UIAvatar::ResetCameraData(int physiqueId, int defaultIndex)
{
    poses.index = poses.minIndex = poses.maxIndex = 0;
    poses.current = nullptr;
    const std::string name = std::to_string(physiqueId);
    for (const auto& set : poses.sets) {
        if (set->name != name) continue;
        poses.current = set;
        poses.maxIndex = poseCount() - 1;
        if (defaultIndex >= 0 && defaultIndex <= poses.maxIndex) return SetCameraImmediate(defaultIndex);
    }
}

const UIAvatar::CameraParams& UIAvatar::Pose(int index) const
{
    return EntryAt(poses.current->allCameraParams, index, "camera pose");
}

void UIAvatar::SetCameraDefaultIndex(int defaultIndex)
{
    const bool isOutside = defaultIndex < poses.minIndex || defaultIndex > poses.maxIndex;
    // Before a set is chosen the range is unknown, so the index is kept unchecked.
    // SetCameraSettingsConfig hands it to ResetCameraData later, which tests it then.
    poses.defaultIndex = hasPoses() && isOutside ? poses.minIndex : defaultIndex;
    if (hasPoses()) SetCameraImmediate(poses.defaultIndex);
}

void UIAvatar::UpdateCameraIndex(int index, bool immediate)
{
    // With limits 1 and 3, an index of 5 becomes 3 and 0 becomes 1. Unlike std::clamp, this is
    // also defined when the upper limit lies below the lower one.
    const int clamped = index < poses.minIndex ? poses.minIndex : std::min(index, poses.maxIndex);
    const bool changed = std::exchange(poses.index, clamped) != clamped;
    // The index is stored even while the special pose is in force, so DisableSpecialCameraData can
    // go to it afterwards.
    if (useSpecialCameraData) return;
    if (immediate)
        SetCameraImmediate(clamped);
    else if (changed)
        StartCameraMove2CurIndex();
}

void UIAvatar::SetCameraIndexLimit(int minIndex, int maxIndex, bool immediate)
{
    // Crossed limits are ignored and the old ones stay.
    if (minIndex > maxIndex) return;
    poses.minIndex = minIndex;
    poses.maxIndex = maxIndex;
    // The camera only moves if its current index has fallen outside the new limits.
    if (!isIndexWithinLimits()) UpdateCameraIndex(poses.index, immediate);
}

void UIAvatar::SetCameraImmediate(int index)
{
    if (!avatarCamera_) return;
    if (!useSpecialCameraData && hasPoses() && index < poseCount()) {
        const CameraParams& pose = Pose(index);
        poses.index = index;
        avatarCamera_->transform().SetLocalPosition(pose.position);
        avatarCamera_->transform().SetLocalRotation(pose.rotation);
        SetAvatarCameraFov(pose.fov);
        // Replacing the whole struct also sets the fields not named here back to their initial
        // values, among them a waiting drag. Only the collected zoom delta is carried over.
        motion = {.minHeight = pose.minHeight, .maxHeight = pose.maxHeight, .addUpDelta = motion.addUpDelta};
    }
    // Comes after the placing, because AuthoredShadow reads the camera's forward direction.
    if (const auto shadow = AuthoredShadow(index, 0)) SetCameraSettingShadowParams(*shadow);
}

/// Or to its special place. A still picture shows no way there.
void UIAvatar::StartCameraMove2CurIndex()
{
    if (useStaticAvatar) return useSpecialCameraData ? UpdateCameraPosition() : SetCameraImmediate(poses.index);
    if (hasPoses() && isIndexWithinLimits()) {
        const CameraParams& pose = Pose(poses.index);
        // The drag limits of the new pose hold at once, though the camera takes some frames to
        // arrive.
        motion.minHeight = pose.minHeight;
        motion.maxHeight = pose.maxHeight;
    }
    motion.isMoving = true;
    // Starts the curve from its beginning again, also when another move was still running.
    motion.seconds = 0;
}

// Rewrites one pose of a physique and returns false if there is no such set or the index is too
// high. The current set shares this data, but a camera at rest keeps its place until it is next
// placed or moved.
bool UIAvatar::ModifyCameraSetting(int physique, int index, Vector3 pos, Vector3 rot, float fov, float maxHeight, float minHeight)
{
    // Passing -100 for a height leaves that height as it was. For the field of view, 0 does the
    // same.
    constexpr float Unchanged = -100;
    for (const auto& set : poses.sets) {
        if (set->physicID != physique || index >= std::ssize(set->allCameraParams)) continue;
        CameraParams& pose = EntryAt(set->allCameraParams, index, "camera pose");
        pose.position = pos;
        pose.rotation = Quaternion::Euler(rot);
        if (fov != 0) pose.fov = fov;
        if (maxHeight != Unchanged) pose.maxHeight = maxHeight;
        if (minHeight != Unchanged) pose.minHeight = minHeight;
        return true;
    }
    return false;
}

// Gives the shadow for an index, or nothing if the group has no shadow script or its shortest list
// ends before the index. The camera must exist, because its direction is read.
std::optional<UIAvatar::Shadow> UIAvatar::AuthoredShadow(int index, float above) const
{
    if (!poses.shadows || index < 0 || index >= poses.shadows->length()) return std::nullopt;
    const UIAvatarCameraShadowParams& authored = *poses.shadows;
    const auto i = static_cast<size_t>(index);
    const float ahead = EntryAt(authored.shadowCenterForwardOffset, poses.index, "camera shadow");
    // The centre lies ahead of the camera: an offset of 2 moves it two units along the camera's
    // forward direction.
    return Shadow{authored.shadowDis[i], StageAxisAtCameraHeight(above) + avatarCamera_->transform().forward() * ahead,
                  authored.shadowBias[i], authored.shadowSoftness8[i]};
}

void UIAvatar::SetCameraSettingShadowParams(const Shadow& values)
{
    customShadow = values;
    useCameraSettingShadowParams = true;
}

// ---- Touch

void UIAvatar::DragCamera(Vector2 delta)
{
    if (useSpecialCameraData || !avatarCamera_) return;
    Vector3 target = avatarCamera_->transform().position();
    // Dragging up lowers the camera. At height 1.5 with a sensitivity of 0.01, a delta of 20 gives
    // 1.3, which is then held within the pose's limits.
    target.y = Mathx::Clamp(target.y - delta.y * dragSensitivity, motion.minHeight, motion.maxHeight);
    // Only stored here, and StepCamera applies it. A second drag before that step replaces the
    // first, as both start from the camera's present position.
    motion.dragTarget = target;
}

void UIAvatar::ScaleCamera(float delta)
{
    if (useSpecialCameraData) return;
    // With needAddUpDelta, small deltas add up. At a sensitivity of 0.5, two deltas of 0.3 make
    // 0.6 and give one step, while without it neither is enough.
    motion.addUpDelta = needAddUpDelta ? motion.addUpDelta + delta : delta;
    const int step = motion.addUpDelta < -scaleSensitivity ? -1 : motion.addUpDelta > scaleSensitivity ? 1 : 0;
    if (step != 0) motion.addUpDelta = 0;
    // A step of 0 falls into the upper test too, but then both outcomes below give the same index.
    const bool isAtLimit = step < 0 ? poses.index <= poses.minIndex : poses.index >= poses.maxIndex;
    UpdateCameraIndex(isAtLimit ? poses.index : poses.index + step, false);
}

// ---- Free poses

void UIAvatar::EnableSpecialCameraData(bool immediately, float x, float y, float z, float pitch, float yaw, float roll)
{
    cameraPosition = {x, y, z};
    cameraRotation = Quaternion::Euler({pitch, yaw, roll});
    // Set before the next call, because both ways of going there test this flag.
    useSpecialCameraData = true;
    immediately ? UpdateCameraPosition() : StartCameraMove2CurIndex();
}

void UIAvatar::DisableSpecialCameraData(bool immediately)
{
    useSpecialCameraData = false;
    // Without poses there is nowhere to go back to, so the camera stays at the special place.
    if (hasPoses()) immediately ? SetCameraImmediate(poses.index) : StartCameraMove2CurIndex();
}

void UIAvatar::SetSpecialCameraData(float shadowDistance, Vector3 shadowCenter, float shadowBias, float shadowSoftness)
{
    specialCameraDataShadowDistance = shadowDistance;
    specialCameraDataShadowCenter = shadowCenter;
    specialCameraDataShadowBias = shadowBias;
    specialCameraDataShadowSoftness = shadowSoftness;
    useSpecialCameraDataShadowParams = true;
}

// Only stores the place. UpdateCameraPosition uses it when there is neither a special pose nor a
// bone to stand at.
void UIAvatar::ChangeDefaultPositionAndRotation(float x, float y, float z, float pitch, float yaw, float roll)
{
    curDefaultPosition = {x, y, z};
    curDefaultRotation = Quaternion::Euler({pitch, yaw, roll});
}

void UIAvatar::SetCameraHoldPosition(std::string_view boneName)
{
    cameraHoldPosition_ = boneName;
    UpdateCameraPosition();
}

// Tries the special pose first, then the named bone, then the default place.
void UIAvatar::UpdateCameraPosition()
{
    if (!avatarCamera_) return;
    if (useSpecialCameraData) return PlaceCamera(cameraPosition, cameraRotation);

    Transform& camera = avatarCamera_->transform();
    const bool mayHaveBone = !cameraHoldPosition_.empty() && modelView_ && modelView_->skeletonView;
    if (const Ref<Transform> bone = mayHaveBone ? modelView_->skeletonView->GetBone(cameraHoldPosition_) : nullptr) {
        Game::PlaceUnder(camera, bone.Get());
        // Back under the model root, so the camera has taken the bone's place but does not follow
        // its later movement.
        return camera.SetParent(modelRoot_.Get(), true);
    }
    camera.SetParent(modelRoot_.Get(), false);
    camera.SetLocalPosition(curDefaultPosition);
    camera.SetLocalRotation(curDefaultRotation);
}

// The camera must exist; the callers test that first.
void UIAvatar::PlaceCamera(Vector3 position, const Quaternion& rotation)
{
    Transform& camera = avatarCamera_->transform();
    Game::PlaceUnder(camera, modelRoot_.Get());
    camera.SetLocalPosition(position);
    camera.SetLocalRotation(rotation);
    // Otherwise a running move would pull the camera away again at the next step.
    motion.isMoving = false;
}

void UIAvatar::SetCameraSetting(Vector3 position, Vector3 euler)
{
    if (avatarCamera_) PlaceCamera(position, Quaternion::Euler(euler));
}

void UIAvatar::SetCameraSetting(float fov)
{
    if (avatarCamera_) avatarCamera_->fieldOfView = fov;
}

void UIAvatar::SetCameraClipping(float nearPlane, float farPlane)
{
    if (!avatarCamera_) return;
    avatarCamera_->nearClip = nearPlane;
    avatarCamera_->farClip = farPlane;
}

// Scales the tangent of the half angle, not the angle. For 60 degrees and a scale of 2, tan 30 =
// 0.577 becomes 1.155, whose angle is 49.1, so the result is about 98.2 degrees.
float UIAvatar::ComputRealFov(float targetFov) const
{
    return 2 * std::atan(std::tan(targetFov / 2 * Mathx::DegreesToRadians) * renderContentScale) * Mathx::RadiansToDegrees;
}

void UIAvatar::SetAvatarCameraFov(float fov)
{
    SetCameraSetting(renderContentScale > 1 ? ComputRealFov(fov) : fov);
}

void UIAvatar::SetRenderContentScale(float scale)
{
    renderContentScale = scale;
    // Starts from the pose's own field of view, since scaling the camera's present one would apply
    // the scale twice.
    if (hasPoses() && poses.index < poseCount()) SetAvatarCameraFov(Pose(poses.index).fov);
}

void UIAvatar::PlayCameraAnim(std::string_view animPath, std::string_view clipName)
{
    if (!avatarCamera_) return;
    ClipPlayer& player = *ComponentEx::GetOrAddComponent<ClipPlayer>(*avatarCamera_);
    player.playAutomatically = false;
    player.Stop();
    // A clip is loaded only the first time its name is used. A later call with the same name plays
    // that clip, even if the path differs.
    if (!player.State(clipName)) {
        const Ref<AnimationClip> clip = SharedAssets::Load<AnimationClip>(animPath);
        if (!clip) return;
        heldAssets.push_back(clip);
        player.AddClip(clip.Get(), clipName);
    }
    player.Play(clipName);
}

void UIAvatar::StopCameraAnim()
{
    if (const auto player = avatarCamera_ ? avatarCamera_->gameObject().GetComponent<ClipPlayer>() : nullptr) player->Stop();
}

// ---- Each frame

void UIAvatar::StepCamera()
{
    // The script hears of the progress before this frame's step is taken.
    if (!useSpecialCameraData && (motion.isMoving || motion.dragTarget) && OnCameraMoving) {
        Guarded("UIAvatar.OnCameraMoving: ", [&] { OnCameraMoving(ZoomProgress()); });
        if (!modelRoot_ || !avatarCamera_) return;  // the script has closed the panel
    }
    if (motion.isMoving) {
        StepCameraMove();
    } else if (!useSpecialCameraData) {
        // At rest the shadow is worked out anew each frame, as it depends on where the camera
        // looks. During a move StepCameraMove blends it instead.
        if (const auto shadow = AuthoredShadow(poses.index, shadowCenterYOffset)) SetCameraSettingShadowParams(*shadow);
    }
    // Taken out even when the special pose ignores it, so an old drag cannot take effect later.
    // Applied after the move, it decides this frame's position.
    const std::optional<Vector3> dragTarget = std::exchange(motion.dragTarget, std::nullopt);
    if (dragTarget && !useSpecialCameraData) avatarCamera_->transform().SetPosition(*dragTarget);
}

// Tells how far the camera has gone from the lowest pose to the highest, by its distance in depth
// from the model. With distances of 2 and 6, a camera at 3 gives 0.25.
float UIAvatar::ZoomProgress() const
{
    if (!hasPoses()) return 0;
    const auto away = [&](Vector3 position) { return std::abs(position.z - model_->localPosition().z); };
    const float nearest = away(Pose(poses.minIndex).position), farthest = away(Pose(poses.maxIndex).position);
    // The small minimum avoids a division by zero when both limits are the same pose or equally
    // far away.
    return Mathx::Clamp01((away(avatarCamera_->transform().localPosition()) - nearest) / std::max(farthest - nearest, 0.0001f));
}

/// Covers a share of the remaining way, which the curve gives.
void UIAvatar::StepCameraMove()
{
    motion.seconds += Time::deltaTime;
    // A share of 0.5 with one unit to go leaves 0.5, and the same share in the next frame leaves
    // 0.25.
    const float share = Mathx::Clamp01(cameraLerpCurve.Evaluate(motion.seconds));

    Transform& node = avatarCamera_->transform();
    float& fov = avatarCamera_->fieldOfView;
    // Starts as the camera's own state, so when no pose applies there is nothing left to cover and
    // the move ends with this step.
    CameraParams target{node.localPosition(), node.localRotation(), fov};
    Shadow shadow = customShadow;
    if (useSpecialCameraData) {
        target.position = cameraPosition;
        target.rotation = cameraRotation;
        if (useSpecialCameraDataShadowParams) {
            shadow = {specialCameraDataShadowDistance, specialCameraDataShadowCenter, specialCameraDataShadowBias,
                      specialCameraDataShadowSoftness};
        }
    } else if (isIndexWithinLimits() && poses.index >= 0 && poses.index < poseCount()) {
        target = Pose(poses.index);
        target.fov = ComputRealFov(target.fov);
        shadow = AuthoredShadow(poses.index, shadowCenterYOffset).value_or(shadow);
    }

    node.SetLocalPosition(Vector3::Lerp(node.localPosition(), target.position, share));
    node.SetLocalRotation(Quaternion::Lerp(node.localRotation(), target.rotation, share));
    fov = Mathx::Lerp(fov, target.fov, share);
    SetCameraSettingShadowParams(
        {Mathx::Lerp(customShadow.distance, shadow.distance, share), Vector3::Lerp(customShadow.center, shadow.center, share),
         Mathx::Lerp(customShadow.bias, shadow.bias, share), Mathx::Lerp(customShadow.softness, shadow.softness, share)});

    const Vector3 left = node.localPosition() - target.position;
    const float gap = std::max({std::abs(left.x), std::abs(left.y), std::abs(left.z), std::abs(fov - target.fov)});
    // The move ends once each axis and the field of view are within 0.001 and the rotations nearly
    // agree. The absolute value matters, because a quaternion and its negative are the same
    // rotation.
    motion.isMoving = gap >= 0.001f || std::abs(Quaternion::Dot(node.localRotation(), target.rotation)) <= 0.9999989867f;
}

// ---- Points

Vector2 UIAvatar::UIPositionToAvatarCameraScreenPosition(Vector2 rectLocalPosition) const
{
    const Ref<Texture> texture = avatarImage_ ? avatarImage_->texture() : nullptr;
    const Rect area = rectTransform().rect();
    if (!texture || area.width == 0 || area.height == 0) return NoPoint;
    const Rect uv = avatarImage_->uvRect();
    return {((rectLocalPosition.x / area.width + 0.5f) * uv.width + uv.x) * static_cast<float>(texture->width()),
            ((rectLocalPosition.y / area.height + 0.5f) * uv.height + uv.y) * static_cast<float>(texture->height())};
}

// The way back: pixel 768 of 1024 is 0.75, less 0.5 is 0.25, and times a width of 200 gives 50.
Vector2 UIAvatar::AvatarCameraScreenPositionToUIPosition(Vector2 screenPosAvatar) const
{
    const Ref<Texture> texture = avatarImage_ ? avatarImage_->texture() : nullptr;
    if (!texture) return NoPoint;
    const Rect area = rectTransform().rect(), uv = avatarImage_->uvRect();
    return {((screenPosAvatar.x / static_cast<float>(texture->width()) - uv.x) / uv.width - 0.5f) * area.width,
            ((screenPosAvatar.y / static_cast<float>(texture->height()) - uv.y) / uv.height - 0.5f) * area.height};
}

Vector2 UIAvatar::UICameraScreenPositionToAvatarCameraScreenPosition(Vector2 screenPosUI) const
{
    const Vector2 local = AppFacade::uiManager->ScreenPointToLocalPoint(rectTransform(), screenPosUI);
    // The local point counts from the pivot, but the conversion counts from the middle, so the
    // centre is taken off here and added again on the way back.
    return UIPositionToAvatarCameraScreenPosition(local - rectTransform().rect().center());
}

Vector2 UIAvatar::AvatarCameraScreenPositionToUICameraScreenPosition(Vector2 screenPosAvatar) const
{
    const Canvas* const canvas = avatarImage_ ? avatarImage_->canvas() : nullptr;
    // Tested here because the inner conversion would return NoPoint, which would then be
    // transformed like a real position.
    if (!canvas || !avatarImage_->texture()) return NoPoint;
    const Vector2 local = rectTransform().rect().center() + AvatarCameraScreenPositionToUIPosition(screenPosAvatar);
    return RectMath::WorldToScreen(transform().TransformPoint(local.WithZ()), canvas->eventCamera());
}

// Follows the camera's view to the plane at this depth. With the eye at z = -5 and a forward z of
// 0.5, the plane z = 0 is 10 units away. A plane that is parallel or behind gives the zero vector.
Vector3 UIAvatar::GetAvatarCameraCenterHitPoint(float z) const
{
    if (!avatarCamera_) return {};
    const Vector3 eye = avatarCamera_->transform().position(), forward = avatarCamera_->transform().forward();
    if (std::abs(forward.z) < 1e-6f) return {};
    const float distance = (z - eye.z) / forward.z;
    return distance > 0 ? eye + forward * distance : Vector3{};
}

// ---- Touches on the body

void UIAvatar::CreateOrDestroyBodyRayCastView(bool isCreate)
{
    constexpr int UpdateRate = 30;
    // The old view goes first in either case, so calling with true again rebuilds it for the
    // present body.
    if (const auto old = std::exchange(bodyRayCastView, nullptr)) old->DestroyView();
    if (!isCreate || !modelView_ || !modelView_->bodyPartModel) return;
    const Game::AvatarPartModelLoader& body = *modelView_->bodyPartModel;
    bodyRayCastView = Make<Game::SkinnedMeshRayCastView>();
    bodyRayCastView->Init(model_.Get(), body.skinnedMeshRenderer.Get(), body.assetName, UpdateRate, {});
}

void UIAvatar::BodyRayCastUpdate()
{
    if (bodyRayCastView) bodyRayCastView->CommonUpdate();
}

Vector2 UIAvatar::GetBodyLastRayCastScreenPoint() const
{
    if (!bodyRayCastView || !avatarCamera_) return NoPoint;
    const Vector2 point = bodyRayCastView->GetLastRayCastPointScreenPos(avatarCamera_.Get(), false);
    // A miss has to pass through unchanged, or it would be converted like a point.
    return point == NoPoint ? NoPoint : AvatarCameraScreenPositionToUICameraScreenPosition(point);
}

Vector2 UIAvatar::GetBodyUVByRayCastBody(Vector2 screenPos)
{
    if (!bodyRayCastView || !avatarCamera_) return NoPoint;
    const Vector2 point = UICameraScreenPositionToAvatarCameraScreenPosition(screenPos);
    return bodyRayCastView->GetRaycastUV(point, false, avatarCamera_.Get(), false);
}

}
