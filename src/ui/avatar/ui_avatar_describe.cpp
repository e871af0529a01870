/*
 * Gives scripts their view of the avatar component by registering names for its fields, properties
 * and methods. Describe is the entry and calls one function per area, from the picture and lights
 * to the camera, model, animation, attachments and additional models. Where a name belongs to the
 * avatar itself, its member is registered directly. Where it belongs to the model's view,
 * animator, vehicle or effects, a small function looks that object up at the time of the call and
 * gives a fallback result if it is missing.
 */
#include "app/app_facade.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/view/animator_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/avatar/ui_multi_avatar.h"

namespace Draxen::GUIs
{

using Game::ANIM_TYPE;
using Game::AnimatorView;
using Game::ModelView;
using std::string_view;

namespace
{

// A missing model and a missing animator both come out as null, so callers need only one test.
Ref<AnimatorView> AnimatorOf(const Ref<ModelView>& modelView)
{
    return modelView ? modelView->animatorView() : nullptr;
}

// The same for one of the additional models. The index goes to MultiModel as it is, with no range
// test here.
Ref<AnimatorView> AnimatorOf(const UIAvatar& avatar, int index)
{
    return AnimatorOf(avatar.MultiModel(index).modelView());
}

Held<Game::EffectGenerator> EffectsOf(const UIAvatar& avatar)
{
    return avatar.modelView() ? avatar.modelView()->GetEffectGenerator() : nullptr;
}

// Only 0 means the horse. Every other number, such as 1, 2 or -1, selects the wing.
ANIM_TYPE VehicleOf(int vehicleType)
{
    return vehicleType == 0 ? ANIM_TYPE::HORSE : ANIM_TYPE::WING;
}

// Null both when there is no model and when the view has no controller for that vehicle. The
// functions below that use it rely on this one test.
Ref<DZ::Animations::PlayableController> ControllerOf(const UIAvatar& avatar, int vehicleType)
{
    return avatar.modelView() ? avatar.modelView()->GetVehicleController(VehicleOf(vehicleType)) : nullptr;
}

// Operations that scripts call on the avatar for one of its views do nothing while that is missing.

void PlayOuter(const Ref<AnimatorView>& animator, string_view path, string_view actionName, bool quitLoop, bool forceLoop)
{
    if (animator) animator->PlayOuterAction(path, actionName, quitLoop, forceLoop, 0, false);
}

// Without an animator the frame is 1 while ClipTotalFrame gives 0, so a script that waits for the
// frame to reach the total does not wait forever.
int ClipFrame(const Ref<AnimatorView>& animator)
{
    return animator ? animator->GetOutClipFrame() : 1;
}

int ClipTotalFrame(const Ref<AnimatorView>& animator)
{
    return animator ? animator->GetOutClipTotalFrame() : 0;
}

// The animator is looked up in each call and not kept, so a script always reaches the one of the
// present model and needs no new registration when the model changes.
void DescribeAnimation(TypeBuilder<UIAvatar>& t)
{
    t.Method("PlayAction", [](UIAvatar& a, string_view name) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->PlayAction(name);
    });
    t.Method("PlayActionHash", [](UIAvatar& a, int hash, int layer) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->PlayActionHash(hash, layer);
    });
    t.Method("SetAnimBool", [](UIAvatar& a, int hash, bool value) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->SetBool(hash, value);
    });
    t.Method("PauseAnim", [](UIAvatar& a) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->PauseAnim();
    });
    t.Method("ResumeAnim", [](UIAvatar& a) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->ResumeAnim();
    });
    t.Method("JumpOuterTime", [](UIAvatar& a, float time) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->JumpOuterTime(time);
    });
    t.Method("JumpOuterFrame", [](UIAvatar& a, int frame) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->JumpOuterFrame(frame);
    });
    t.Method("ChangeAnimSpeed", [](UIAvatar& a, float speed) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->ChangeAnimSpeed(speed);
    });
    t.Method("StopOuterAction", [](UIAvatar& a) {
        if (const auto animator = AnimatorOf(a.modelView())) animator->StopOuterAction();
    });
    // Goes through PlayOuter, as PlayMultiModelAction does, so a change there affects both names.
    t.Method("PlayOuterAction", [](UIAvatar& a, string_view path, string_view actionName, bool quitLoop, bool forceLoop) {
        PlayOuter(AnimatorOf(a.modelView()), path, actionName, quitLoop, forceLoop);
    });
    t.Method("GetOutClipFrame", [](UIAvatar& a) { return ClipFrame(AnimatorOf(a.modelView())); });
    t.Method("GetOutClipTotalFrame", [](UIAvatar& a) { return ClipTotalFrame(AnimatorOf(a.modelView())); });
    // Gives false when there is no animator. With one, the view info must exist as well, because
    // the address of its clip info is taken without a test.
    t.Method("ResetReplaceClipInfo", [](UIAvatar& a) {
        const auto animator = AnimatorOf(a.modelView());
        return animator && animator->ResetReplaceClipInfo(&a.viewInfo()->animClipInfo, false, true);
    });
    // The flag is written to the model's view and not kept by the avatar. A call before there is a
    // view has no effect, and a view made later does not receive the value, so scripts call it
    // once the model is there.
    t.Method("SetReceiveAnimEvent", [](UIAvatar& a, bool receive) {
        if (a.modelView()) a.modelView()->receiveAnimEventInUI = receive;
    });
    // The callback also belongs to the view, so the same order applies. Each call replaces the
    // callback set before.
    t.Method("SetEventPlayFootsteps", [](UIAvatar& a, Callback<void(int)> action) {
        if (a.modelView()) a.modelView()->eventPlayFootstepsInUI = action;
    });
    // The work is done by the shared look-at manager, and the avatar only supplies its view. Only
    // the view is tested, so the manager must already exist.
    t.Method("LoadModelConfig", [](UIAvatar& a, string_view name) {
        if (a.modelView()) AppFacade::lookatManager->LoadConfig(a.modelView().Get(), name);
    });
    t.Method("SetModelLookAtPos", [](UIAvatar& a, Vector3 targetPos, float speed) {
        if (a.modelView()) AppFacade::lookatManager->SetModelViewLookAtPos(a.modelView().Get(), targetPos, speed);
    });
}

void DescribeAttachments(TypeBuilder<UIAvatar>& t)
{
    // Through forwards the call to whatever modelView returns. Scripts thus call these on the
    // avatar, though the methods are those of the view.
    t.Method("ChangeWeaponState", Through<&UIAvatar::modelView, &ModelView::ChangeWeaponState>());
    t.Method("SetShowOnlyRideFly", Through<&UIAvatar::modelView, &ModelView::SetShowOnlyRideFly>());
    t.Method("SetVehicleAnimTrigger", Through<&UIAvatar::modelView, &ModelView::SetVehicleAnimTrigger>());
    t.Method("SetVehicleAnimBool", Through<&UIAvatar::modelView, &ModelView::SetVehicleAnimBool>());
    // Takes a numbered state and the animation type itself. The next method takes the state's name
    // and a vehicle number, which VehicleOf translates.
    t.Method("PlayVehicleAction", [](UIAvatar& a, int state, ANIM_TYPE animType) {
        if (a.modelView()) a.modelView()->PlayVehicleAnim(state, animType);
    });
    t.Method("LuaPlayVehicleAnim", [](UIAvatar& a, string_view state, int vehicleType) {
        if (a.modelView()) a.modelView()->PlayVehicleAnim(state, VehicleOf(vehicleType));
    });
    // Lets a script ask for the controller before it plays a clip, since LuaPlayVehicleOuterAnim
    // has no effect without one.
    t.Method("CheckVehicleAnimControllerReady",
             [](UIAvatar& a, int vehicleType) { return ControllerOf(a, vehicleType) != nullptr; });
    t.Method("LuaPlayVehicleOuterAnim", [](UIAvatar& a, string_view path, string_view clip, int vehicleType, bool quitLoop,
                                           bool forceLoop, float fadeInTime) {
        const auto controller = ControllerOf(a, vehicleType);
        if (controller) controller->PlayOuterClip(path, clip, quitLoop, forceLoop, fadeInTime);
        // Tells whether there was a controller to ask, not whether the clip was found or played.
        return controller != nullptr;
    });
    t.Method("LuaStopVehicleOuterAnim", [](UIAvatar& a, int vehicleType) {
        if (const auto controller = ControllerOf(a, vehicleType)) controller->StopOuterClip(true);
    });

    // Returns what the generator gives for the effect, which scripts can hand to StopEffectById,
    // or 0 when there is no generator.
    t.Method("PlayEffect", [](UIAvatar& a, string_view effectKey, Entites::EffectItemInfo* exInfo, bool newId) {
        const auto effects = EffectsOf(a);
        return effects ? effects->PlayEffect(effectKey, exInfo, newId, false) : 0;
    });
    t.Method("StopEffectById", [](UIAvatar& a, int effectId) {
        if (const auto effects = EffectsOf(a)) effects->StopEffectById(effectId, true);
    });
    // Null when the avatar has no effect generator, so scripts have to test the result before
    // using it.
    t.Method("GetEffect", [](UIAvatar& a, int instanceId) {
        const auto effects = EffectsOf(a);
        return effects ? effects->GetEffectTransform(instanceId) : nullptr;
    });
}

// Registers the calls for the additional models. They mirror those for the avatar's own model but
// take an index first, and they do nothing while that model has no animator.
void DescribeMultiModels(TypeBuilder<UIAvatar>& t)
{
    t.Field("multiModelCount", &UIAvatar::multiModelCount);
    t.Field("multiModels", &UIAvatar::multiModels);
    t.Field("multiModelTargets", &UIAvatar::multiModelTargets);
    t.Field("multiModelsTrans", &UIAvatar::multiModelsTrans);
    t.Method("InitMultiModels", &UIAvatar::InitMultiModels);
    t.Method("SetMultiViewInfo", &UIAvatar::SetMultiViewInfo);
    t.Method("GetMultiViewInfo", [](UIAvatar& a, int index) { return a.MultiModel(index).curViewInfo; });
    // Despite its name, this returns the model's view. The view info comes from GetMultiViewInfo.
    t.Method("GetMultiModelViewInfo", [](UIAvatar& a, int index) { return a.MultiModel(index).modelView(); });
    t.Method("DestroyMultiTargetModel", [](UIAvatar& a, int index) { a.MultiModel(index).Destroy(); });
    t.Method("PlayMultiModelAction",
             [](UIAvatar& a, int index, string_view path, string_view actionName, bool quitLoop, bool forceLoop) {
                 PlayOuter(AnimatorOf(a, index), path, actionName, quitLoop, forceLoop);
             });
    t.Method("MultiModelPauseAnim", [](UIAvatar& a, int index) {
        if (const auto animator = AnimatorOf(a, index)) animator->PauseAnim();
    });
    t.Method("MultiModelResumeAnim", [](UIAvatar& a, int index) {
        if (const auto animator = AnimatorOf(a, index)) animator->ResumeAnim();
    });
    t.Method("MultiModelJumpOuterTime", [](UIAvatar& a, int index, float time) {
        if (const auto animator = AnimatorOf(a, index)) animator->JumpOuterTime(time);
    });
    t.Method("MultiModelJumpOuterFrame", [](UIAvatar& a, int index, int frame) {
        if (const auto animator = AnimatorOf(a, index)) animator->JumpOuterFrame(frame);
    });
    t.Method("MultiModelChangeAnimSpeed", [](UIAvatar& a, int index, float speed) {
        if (const auto animator = AnimatorOf(a, index)) animator->ChangeAnimSpeed(speed);
    });
    t.Method("MultiModelStopOuterAction", [](UIAvatar& a, int index) {
        if (const auto animator = AnimatorOf(a, index)) animator->StopOuterAction();
    });
    // The fallbacks are the same as for the avatar's own model, 1 for the frame and 0 for the
    // total.
    t.Method("MultiModelGetOutClipFrame", [](UIAvatar& a, int index) { return ClipFrame(AnimatorOf(a, index)); });
    t.Method("MultiModelGetOutClipTotalFrame", [](UIAvatar& a, int index) { return ClipTotalFrame(AnimatorOf(a, index)); });
}

}

// A member, unlike the helpers above, so it may take the address of members that are not public.
// The same holds for the lights, camera and model functions.
void UIAvatar::DescribePicture(TypeBuilder<UIAvatar>& t)
{
    // With no setter, scripts can read the image but not replace it. The other properties
    // registered with a null setter work the same way.
    t.Property("avatarImage", &UIAvatar::avatarImage, nullptr);
    t.Property("renderTexture", &UIAvatar::renderTexture, nullptr);
    t.Field("curMaterial", &UIAvatar::curMaterial);
    // Writing the field changes only the value, which StartCameraMove2CurIndex tests to place the
    // camera at once. SetStaticAvatarActive is registered separately and runs the avatar's own
    // method.
    t.Field("useStaticAvatar", &UIAvatar::useStaticAvatar);
    t.Field("renderAtEndOfFrame", &UIAvatar::renderAtEndOfFrame);
    t.Field("isInHideMode", &UIAvatar::isInHideMode);
    t.Field("isAvatarCameraActive", &UIAvatar::isAvatarCameraActive);
    t.Field("testMsk", &UIAvatar::testMsk);
    t.Saved("useAdaptiveResolution", &UIAvatar::useAdaptiveResolution);
    // UIAvatarAlphaBlender overwrites this value and useGrabMode on the avatars it collects: true
    // and false when it is set up, false and true when it is set back. What was saved for them is
    // not restored then.
    t.Saved("enableNewAlphaMerge", &UIAvatar::enableNewAlphaMerge);
    t.Saved("useGrabMode", &UIAvatar::useGrabMode);
    t.Saved("allowGPUSkinning", &UIAvatar::allowGPUSkinning);
    t.Saved("showSkyBox", &UIAvatar::showSkyBox);
    t.Method("CreateRenderTexture", &UIAvatar::CreateRenderTexture);
    t.Method("SetBackgroundTexture", &UIAvatar::SetBackgroundTexture);
    t.Method("SetBackgroundTextureWithTransform", &UIAvatar::SetBackgroundTextureWithTransform);
    t.Method("SetSoftEdgeActive", &UIAvatar::SetSoftEdgeActive);
    // A second name for the same method, so scripts may use either. Changing SetSoftEdgeActive
    // changes both.
    t.Method("SetHeadIconSoftEdgeActive", &UIAvatar::SetSoftEdgeActive);
    t.Method("HideUIAvatar", &UIAvatar::HideUIAvatar);
    t.Method("ShowUIAvatar", &UIAvatar::ShowUIAvatar);
    t.Method("ReleaseRTMemory", &UIAvatar::ReleaseRTMemory);
    t.Method("RestoreRTMemory", &UIAvatar::RestoreRTMemory);
    t.Method("SetStaticAvatarActive", &UIAvatar::SetStaticAvatarActive);
    t.Method("SetRenderAtEndOfFrameActive", &UIAvatar::SetRenderAtEndOfFrameActive);
    t.Method("SetCubemap", &UIAvatar::SetCubemap);
    // This flag and useBackGroundMerge have no field entry here, so these two methods are how
    // scripts set them. They only store the value, which takes effect where the avatar next reads
    // it.
    t.Method("SetAllowSeparateAlpha", [](UIAvatar& a, bool on) { a.allowSeparateAlpha = on; });
    t.Method("SetAllowUseBackGroundMerge", [](UIAvatar& a, bool on) { a.useBackGroundMerge = on; });
    // From here on the methods set flags that are also registered as fields above. Both ways store
    // the same value.
    t.Method("SetAllowGPUSkinning", [](UIAvatar& a, bool on) { a.allowGPUSkinning = on; });
    t.Method("SetAvatarCameraActive", [](UIAvatar& a, bool on) { a.isAvatarCameraActive = on; });
    t.Method("ShowSkyBox", [](UIAvatar& a, bool on) { a.showSkyBox = on; });

    t.Field("shaderReceiverLoaded", &UIAvatar::shaderReceiverLoaded);
    t.Field("isShowingReflection", &UIAvatar::isShowingReflection);
    t.Field("useUIHalo", &UIAvatar::useUIHalo);
    t.Field("useGodRayShadow", &UIAvatar::useGodRayShadow);
    // Access::None registers the value as saved without opening it to scripts, unlike the entries
    // above that can be reached by name.
    t.Saved<Access::None>("localBloom", &UIAvatar::localBloom);
    t.Saved<Access::None>("godRayShadowMeshSize", &UIAvatar::godRayShadowMeshSize);
    t.Method("SetPostProcess", &UIAvatar::SetPostProcess);
    t.Method("SetFxaa", &UIAvatar::SetFxaa);
    t.Method("RegisterOutlineEffect", &UIAvatar::RegisterOutlineEffect);
    t.Method("UnRegisterOutlineEffect", &UIAvatar::UnRegisterOutlineEffect);
    t.Method("ShowShadowReceiver", &UIAvatar::ShowShadowReceiver);
    t.Method("ShowReflection", &UIAvatar::ShowReflection);
    t.Method("HideReflection", &UIAvatar::HideReflection);
    t.Method("SetReflectionTintColor", &UIAvatar::SetReflectionTintColor);
    t.Method("SetReflectionAtten", &UIAvatar::SetReflectionAtten);
    t.Method("SetReflectionOpacity", &UIAvatar::SetReflectionOpacity);
    t.Method("SetUIHaloActive", &UIAvatar::SetUIHaloActive);
    t.Method("SetGodRayShadowActive", &UIAvatar::SetGodRayShadowActive);
}

// Covers lights and shadows. Modes and switches are open to scripts, while the prefab light, the
// curves and their bounds are saved with Access::None and are reached, if at all, through methods.
void UIAvatar::DescribeLights(TypeBuilder<UIAvatar>& t)
{
    t.Saved("isDisplayMode", &UIAvatar::isDisplayMode);
    t.Saved("isUISceneMode", &UIAvatar::isUISceneMode);
    t.Saved("useCustomLight", &UIAvatar::useCustomLight);
    t.Saved("pointLightEnable", &UIAvatar::pointLightEnable);
    t.Saved("useCustomShadow", &UIAvatar::useCustomShadow);
    t.Saved("useCustomShadowCenter", &UIAvatar::useCustomShadowCenter);
    t.Saved("useCustomShadowDir", &UIAvatar::useCustomShadowDir);
    t.Saved<Access::None>("modelID", &UIAvatar::modelID);
    t.Saved<Access::None>("usePrefabLight", &UIAvatar::usePrefabLight);
    t.Saved<Access::None>("editorPrefabLight", &UIAvatar::editorPrefabLight);
    t.Saved<Access::None>("shadowCurveMinDistance", &UIAvatar::shadowCurveMinDistance);
    // The text is the name the value is saved under and is spelled like the member. Correcting
    // only one of the two, or both, would need the saved data to change with it.
    t.Saved<Access::None>("shadowCurveMaxDiatance", &UIAvatar::shadowCurveMaxDiatance);
    t.Saved<Access::None>("shadowBiasCurve", &UIAvatar::shadowBiasCurve);
    t.Saved<Access::None>("shadowSoftnessCurve", &UIAvatar::shadowSoftnessCurve);
    t.Saved<Access::None>("defaultShadowBiasMin", &UIAvatar::defaultShadowBiasMin);
    t.Saved<Access::None>("defaultShadowBiasMax", &UIAvatar::defaultShadowBiasMax);
    t.Saved<Access::None>("defaultShadowSoftnessMin", &UIAvatar::defaultShadowSoftnessMin);
    t.Saved<Access::None>("defaultShadowSoftnessMax", &UIAvatar::defaultShadowSoftnessMax);
    t.Method("SetUISceneMode", &UIAvatar::SetUISceneMode);
    t.Method("SetCustomLight", &UIAvatar::SetCustomLight);
    t.Method("SetAvatarLightActive", &UIAvatar::SetAvatarLightActive);
    t.Method("SetMainLightEnable", &UIAvatar::SetMainLightEnable);
    t.Method("SetPrefabLightUseAndRes", &UIAvatar::SetPrefabLightUseAndRes);
    t.Method("SetCustomShadowDir", &UIAvatar::SetCustomShadowDir);
    t.Method("SetCustomShadowCenter", &UIAvatar::SetCustomShadowCenter);
    t.Method("ExtentShadowMap", &UIAvatar::ExtentShadowMap);
    // This and the next two write flags that are registered above as well, so a script can use the
    // method or the field with the same effect.
    t.Method("SetDisplayModeActive", [](UIAvatar& a, bool on) { a.isDisplayMode = on; });
    t.Method("SetPointLightActive", [](UIAvatar& a, bool on) { a.pointLightEnable = on; });
    t.Method("SetCustomShadowActive", [](UIAvatar& a, bool on) { a.useCustomShadow = on; });
    // The camera step adds this offset to the height of the shadow centre for the indexed poses.
    // SetCameraImmediate passes 0 instead, so after a jump the offset shows from the next step on.
    t.Method("SetShadowCenterYOffset", [](UIAvatar& a, float offset) { a.shadowCenterYOffset = offset; });
    // The resets only clear the flag. Nothing here wipes the values given earlier, so setting the
    // flag again brings them back into use.
    t.Method("ResetCustomLight", [](UIAvatar& a) { a.useCustomLight = false; });
    t.Method("ResetCustomShadowDir", [](UIAvatar& a) { a.useCustomShadowDir = false; });
    t.Method("ResetCustomShadowCenter", [](UIAvatar& a) { a.useCustomShadowCenter = false; });
}

// Registers the camera's poses, touch handling, special pose and point conversions. Scripts get
// the camera and its index for reading only and change them through the methods, which keep the
// index within its limits and the shadow in step.
void UIAvatar::DescribeCamera(TypeBuilder<UIAvatar>& t)
{
    t.Property("avatarCamera", &UIAvatar::avatarCamera, nullptr);
    t.Property("curCamIndex", &UIAvatar::curCamIndex, nullptr);
    // Registered with a setter and not as a plain field, because a new bone name has to move the
    // camera at once through UpdateCameraPosition.
    t.Property("cameraHoldPosition", &UIAvatar::cameraHoldPosition, &UIAvatar::SetCameraHoldPosition);
    // Read only, since CreateOrDestroyBodyRayCastView has to destroy the old view before it makes
    // another. A script that keeps a reference must fetch it again after that call.
    t.Field<Access::Read>("bodyRayCastView", &UIAvatar::bodyRayCastView);
    t.Saved("dragSensitivity", &UIAvatar::dragSensitivity);
    // The threshold that ScaleCamera compares the zoom delta with. A larger value therefore means
    // that more movement is needed for one step.
    t.Saved("scaleSensitivity", &UIAvatar::scaleSensitivity);
    t.Saved("needAddUpDelta", &UIAvatar::needAddUpDelta);
    t.Saved<Access::None>("cameraLerpCurve", &UIAvatar::cameraLerpCurve);
    // Scripts can set this callback but not read it. StepCamera calls it while the camera moves or
    // is dragged, with a progress from 0 to 1, and leaves it out during a special pose.
    t.Field<Access::Write>("OnCameraMoving", &UIAvatar::OnCameraMoving);
    // Writing the field alone neither moves the camera nor gives it a place.
    // EnableSpecialCameraData stores the place, sets this flag and then starts the move.
    t.Field("useSpecialCameraData", &UIAvatar::useSpecialCameraData);
    // SetSpecialCameraData fills the four shadow values and sets this flag in one call. Set one by
    // one, the values count only once the flag is true.
    t.Field("useSpecialCameraDataShadowParams", &UIAvatar::useSpecialCameraDataShadowParams);
    t.Field("specialCameraDataShadowDistance", &UIAvatar::specialCameraDataShadowDistance);
    t.Field("specialCameraDataShadowCenter", &UIAvatar::specialCameraDataShadowCenter);
    t.Field("specialCameraDataShadowBias", &UIAvatar::specialCameraDataShadowBias);
    t.Field("specialCameraDataShadowSoftness", &UIAvatar::specialCameraDataShadowSoftness);
    t.Method("SetCameraSettingsConfig", &UIAvatar::SetCameraSettingsConfig);
    t.Method("SetCameraDefaultIndex", &UIAvatar::SetCameraDefaultIndex);
    t.Method("UpdateCameraIndex", &UIAvatar::UpdateCameraIndex);
    t.Method("SetCameraIndexLimit", &UIAvatar::SetCameraIndexLimit);
    t.Method("ModifyCameraSetting", &UIAvatar::ModifyCameraSetting);
    t.Method("DragCamera", &UIAvatar::DragCamera);
    t.Method("ScaleCamera", &UIAvatar::ScaleCamera);
    t.Method("EnableSpecialCameraData", &UIAvatar::EnableSpecialCameraData);
    t.Method("DisableSpecialCameraData", &UIAvatar::DisableSpecialCameraData);
    t.Method("SetSpecialCameraData", &UIAvatar::SetSpecialCameraData);
    t.Method("ChangeDefaultPositionAndRotation", &UIAvatar::ChangeDefaultPositionAndRotation);
    // The method has two forms, so Overload names the one whose address is taken. Under the same
    // script name, two vectors place the camera and a single number sets its field of view.
    t.Method("SetCameraSetting", Overload<void(Vector3, Vector3)>(&UIAvatar::SetCameraSetting));
    t.Method("SetCameraSetting", Overload<void(float)>(&UIAvatar::SetCameraSetting));
    // Both names lead to the same method, and scripts may use either.
    t.Method("SetClippingPlane", &UIAvatar::SetCameraClipping);
    t.Method("SetCameraClipping", &UIAvatar::SetCameraClipping);
    t.Method("SetRenderContentScale", &UIAvatar::SetRenderContentScale);
    t.Method("PlayCameraAnim", &UIAvatar::PlayCameraAnim);
    t.Method("StopCameraAnim", &UIAvatar::StopCameraAnim);
    // This pair works with points measured from the middle of the avatar's rectangle. The next
    // pair takes and gives screen points of the interface camera, so a touch position belongs
    // there. A result equal to the ray cast view's miss value means there was no point.
    t.Method("UIPositionToAvatarCameraScreenPosition", &UIAvatar::UIPositionToAvatarCameraScreenPosition);
    t.Method("AvatarCameraScreenPositionToUIPosition", &UIAvatar::AvatarCameraScreenPositionToUIPosition);
    t.Method("UICameraScreenPositionToAvatarCameraScreenPosition", &UIAvatar::UICameraScreenPositionToAvatarCameraScreenPosition);
    t.Method("AvatarCameraScreenPositionToUICameraScreenPosition", &UIAvatar::AvatarCameraScreenPositionToUICameraScreenPosition);
    t.Method("GetAvatarCameraCenterHitPoint", &UIAvatar::GetAvatarCameraCenterHitPoint);
    t.Method("CreateOrDestroyBodyRayCastView", &UIAvatar::CreateOrDestroyBodyRayCastView);
    // Scripts that need current results call this before they ask for the last hit, because that
    // query reads what the view has stored.
    t.Method("BodyRayCastUpdate", &UIAvatar::BodyRayCastUpdate);
    t.Method("GetBodyLastRayCastScreenPoint", &UIAvatar::GetBodyLastRayCastScreenPoint);
    t.Method("GetBodyUVByRayCastBody", &UIAvatar::GetBodyUVByRayCastBody);
}

// Registers the model, its loading and display, and the static scene. The model, its view, the
// view info and the static scene are read only here and change through the methods.
void UIAvatar::DescribeModel(TypeBuilder<UIAvatar>& t)
{
    t.Property("model", &UIAvatar::model, nullptr);
    t.Property("modelView", &UIAvatar::modelView, nullptr);
    t.Property("viewInfo", &UIAvatar::viewInfo, nullptr);
    t.Field("triangleSortEnabled", &UIAvatar::triangleSortEnabled);
    t.Field("entitySubQueueSortEnabled", &UIAvatar::entitySubQueueSortEnabled);
    // The three callbacks can be written but not read back, so a script cannot chain onto a
    // callback that is already set.
    t.Field<Access::Write>("actionSkeletonLoaded", &UIAvatar::actionSkeletonLoaded);
    t.Field<Access::Write>("actionOnModelLoaded", &UIAvatar::actionOnModelLoaded);
    t.Field<Access::Write>("getRideFootBottomOffset", &UIAvatar::getRideFootBottomOffset);
    // Writes the same place as the actionOnModelLoaded field. There is a single callback, so
    // whichever is set last replaces the other.
    t.Method("SetActionOnModelLoaded", [](UIAvatar& a, Callback<void()> action) { a.actionOnModelLoaded = std::move(action); });
    t.Method("Show", &UIAvatar::Show);
    t.Method("Hide", &UIAvatar::Hide);
    t.Method("DestroyModels", &UIAvatar::DestroyModels);
    t.Method("LoadDialogueAvatarModel", &UIAvatar::LoadDialogueAvatarModel);
    t.Method("ShowDialogueAvatarHeadIcon", &UIAvatar::ShowDialogueAvatarHeadIcon);
    t.Method("ShowDialogueBakedHeadIcon", &UIAvatar::ShowDialogueBakedHeadIcon);
    t.Method("SetLookAtActive", &UIAvatar::SetLookAtActive);
    t.Method("SetTriangleSortActive", &UIAvatar::SetTriangleSortActive);
    t.Method("SetEntitySubQueueSortActive", &UIAvatar::SetEntitySubQueueSortActive);
    t.Method("GetUltraModeHairActive", &UIAvatar::GetUltraModeHairActive);
    t.Method("SetUltraModeHairActive", &UIAvatar::SetUltraModeHairActive);
    t.Method("SetModelRootPosition", &UIAvatar::SetModelRootPosition);
    // Scales all three axes alike, so 2 gives (2, 2, 2). The camera hangs under the root too, so
    // its distance from the root grows with it. The root must exist, as it is not tested.
    t.Method("SetModelRootScale", [](UIAvatar& a, float scale) { a.modelRoot()->SetLocalScale(Vector3::One * scale); });
    // Scales the model's own node and leaves the root and the camera alone. The model must be
    // there already, because this call, unlike the animation ones, does not test for it.
    t.Method("SetModelScale", [](UIAvatar& a, float scale) { a.model()->SetLocalScale(Vector3::One * scale); });

    t.Property("staticScene", &UIAvatar::staticScene, nullptr);
    t.Method("LoadStaticModel", &UIAvatar::LoadStaticModel);
    t.Method("LoadStaticModelAsync", &UIAvatar::LoadStaticModelAsync);
    t.Method("UnloadStaticModel", &UIAvatar::UnloadStaticModel);
    // The spelling is the name that scripts call, so it has to stay the same as long as they use
    // it.
    t.Method("ChangStaticModelLightMap", &UIAvatar::ChangStaticModelLightMap);
    t.Method("PlayTargetNodeParticles", &UIAvatar::PlayTargetNodeParticles);
    t.Method("StopTargetNodeParticles", &UIAvatar::StopTargetNodeParticles);
    t.Method("PlayTargetNodeAni", &UIAvatar::PlayTargetNodeAni);
    t.Method("PauseTargetPlayGraph", &UIAvatar::PauseTargetPlayGraph);
    t.Method("DestroyUsedPlayGraph", &UIAvatar::DestroyUsedPlayGraph);
    t.Method("UnloadUsedAnimationClip", &UIAvatar::UnloadUsedAnimationClip);
    t.Method("SetAvatarFace", &UIAvatar::SetAvatarFace);
    t.Method("UnLoadAvatarFace", &UIAvatar::UnLoadAvatarFace);
    t.Method("ShowUIAvatarCloud", &UIAvatar::ShowUIAvatarCloud);
    t.Method("HideUIAvatarCloud", &UIAvatar::HideUIAvatarCloud);
}

// The name and the base type come first, then the areas. An area left out of this list would
// compile, but its names would be unknown to scripts.
void UIAvatar::Describe(TypeBuilder<UIAvatar>& t)
{
    t.Name("Host.UI.UIAvatar").Base<UiComponent>();
    DescribePicture(t);
    DescribeLights(t);
    DescribeCamera(t);
    DescribeModel(t);
    DescribeAnimation(t);
    DescribeAttachments(t);
    DescribeMultiModels(t);
}

// Nothing here calls Describe directly. Constructing this object when the program starts registers
// the class, so it must stay even though no other code refers to it.
static const Registered<UIAvatar> registered;

}
