/*
 * Tests the avatar that draws a character with its own camera into a texture and shows that on an
 * image in a panel. A typical test opens or shows an avatar, changes one thing from C++ or Lua,
 * lets frames pass or calls RenderOnce, and then looks at the camera, the material, the texture or
 * the recorded draws. Loading takes frames, so model checks come after Play or Settle. Lights,
 * clouds and quality are shared beyond one avatar, and several tests check that closing one or
 * changing the quality leaves them in order.
 */
#include "camera/display/display_light_transfer.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "effects/components/scene/lightmap_loader_no_stream.h"
#include "entities/lod_types.h"
#include "host/render/device/recording_device.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_fixture.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/framework/ui_manager.h"

using namespace host;
using namespace Draxen;

TEST_ALONE(Avatar, APictureStandsBehindTheCharacter)
{
    const Ref<UIAvatar> avatar = Open();
    // Set before there is a texture or a character, so the avatar has to remember it until the
    // first picture.
    avatar->SetBackgroundTexture("GUI/images/portrait/backdrop.png");
    avatar->CreateRenderTexture(40, 60, false);
    avatar->Show(Person().Get());
    Play(0.2);
    EXPECT_FALSE(avatar->curMaterial->IsKeywordEnabled("_SEPARATE_ALPHA"));
    // The corner lies outside the character, so the blue found there is the backdrop's.
    EXPECT_NEAR(avatar->renderTexture()->Pixels()->Get(0, 0).b, 120 / 255.0f, 0.01f);

    RecordingDevice& device = RecordingDevice::Get();
    // The values of a shader are recorded at this level, and the checks of _TargetUV read them.
    device.level = RecordingDevice::Level::Values;
    const Ref<RenderTexture> panel = RenderTexture::GetTemporary({.width = 80, .height = 80});
    RectTransform& window = *avatar->transform().parent()->gameObject().rectTransform();
    window.SetSizeDelta({800, 300});
    avatar->useBackGroundMerge = true;
    avatar->enableNewAlphaMerge = true;
    avatar->SetBackgroundTextureWithTransform(panel.Get(), &window, &avatar->rectTransform());
    CountRenders(avatar->avatarCamera());
    // Drops the draws made so far, so that the search below finds those of this one render.
    device.Forget();
    avatar->RenderOnce();
    EXPECT_EQ(renders, 1) << "the merge needs no coverage";
    const auto merges = device.Draws({.shader = "UIAvatarBackgroundMerge"});
    ASSERT_EQ(merges.size(), 1u);
    // The first two numbers scale the avatar's picture to the window, the last two shift it. Both
    // share a centre, so the shift is zero.
    EXPECT_EQ(merges[0].values.Vector("_TargetUV"), (Vector4{2, 0.5f, 0, 0}));
    // Pivot and position change together and cancel out: the corner of an 800 by 300 window lies
    // 400 and 150 from its centre. The rectangle stays where it was, so the shift must stay zero.
    window.SetPivot({});
    window.SetAnchoredPosition({-400, -150});
    // First the avatar alone hangs in the canvas in space, then the window too, so the shift is
    // checked both across two canvases and within one.
    for (RectTransform* const moved : {&avatar->rectTransform(), &window}) {
        moved->SetParent(&AppFacade::uiManager->uiRootCanvas3D()->transform(), false);
        device.Forget();
        avatar->RenderOnce();
        const Vector4 place = device.Draws({.shader = "UIAvatarBackgroundMerge"})[0].values.Vector("_TargetUV");
        EXPECT_LT(Vector2::Distance({place.z, place.w}, {}), 1e-3f) << "in space: " << moved->name();
    }
    // The test borrowed this texture itself and has to hand it back.
    RenderTexture::ReleaseTemporary(panel.Get());
}

TEST_ALONE(Avatar, GivesItsMemoryBackWhileItIsHidden)
{
    // Lets the start of the game settle, so that the number of lent textures is a steady base to
    // compare with.
    Play(1);
    const int lent = Lent();
    const Ref<UIAvatar> avatar = Showing();
    avatar->SetRenderAtEndOfFrameActive(true);
    Play(0.1);
    const int shown = Lent();
    avatar->ReleaseRTMemory();
    CountRenders(avatar->avatarCamera());
    Play(0.1);
    EXPECT_EQ(renders, 0);
    // Back to the number from before the avatar was opened, so none of its textures is still held.
    EXPECT_EQ(Lent(), lent);
    EXPECT_FALSE(avatar->avatarImage()->enabled());

    avatar->RestoreRTMemory();
    Play(0.1);
    EXPECT_GT(renders, 0);
    EXPECT_EQ(Lent(), shown);
    // The texture is made anew in its former size without another call to CreateRenderTexture.
    EXPECT_EQ(avatar->avatarImage()->texture()->width(), 40);
    EXPECT_TRUE(avatar->avatarImage()->enabled());

    // Two ways to hide it: the object goes inactive, or its camera is switched off. The plus turns
    // each lambda into a plain function pointer, as the list needs a single type.
    for (const auto hide :
         {+[](UIAvatar& a) { a.gameObject().SetActive(false); }, +[](UIAvatar& a) { a.isAvatarCameraActive = false; }}) {
        renders = 0;
        hide(*avatar);
        Play(0.1);
        EXPECT_EQ(renders, 0) << "it keeps its picture until it is shown again";
        // Undoes both ways of hiding, whichever was used in this round.
        avatar->gameObject().SetActive(true);
        avatar->isAvatarCameraActive = true;
        Play(0.1);
        EXPECT_GT(renders, 0);
    }
}

TEST_ALONE(Avatar, ScriptsMoveTheCameraFreely)
{
    const Ref<UIAvatar> avatar = Showing();
    const Transform& camera = avatar->avatarCamera()->transform();
    // The first argument chooses between a jump and a glide; position and angles follow.
    avatar->EnableSpecialCameraData(true, 0.5f, 1.2f, 2, 0, 180, 0);
    // A drag must not move the camera while a script holds it, hence the exact position below.
    avatar->DragCamera({0, 100});
    Play(0.1);
    EXPECT_EQ(camera.localPosition(), (Vector3{0.5f, 1.2f, 2}));
    // The camera stands at depth 2 and is turned by 180 degrees, so it looks towards smaller z.
    // Its centre line meets the plane at -1 at its own height of 1.2, while a plane at 3 lies
    // behind it and gives zero.
    const Vector3 hit = avatar->GetAvatarCameraCenterHitPoint(-1);
    EXPECT_LT(Vector3::Distance(hit, {camera.position().x, 1.2f, -1}), 0.001f);
    EXPECT_EQ(avatar->GetAvatarCameraCenterHitPoint(3), Vector3::Zero) << "behind the camera";
    avatar->EnableSpecialCameraData(false, 0.5f, 1.2f, 3, 0, 180, 0);
    Play(0.1);
    EXPECT_LT(camera.localPosition().z, 2.9f) << "it glides";
    Play(2);
    EXPECT_LT(Vector3::Distance(camera.localPosition(), {0.5f, 1.2f, 3}), 0.01f);
    avatar->EnableSpecialCameraData(false, 0.5f, 1.2f, 2, 0, 180, 0);
    // A still has no frames in which a glide could be seen, so the running one ends at its goal at
    // once, and the next call jumps as well.
    avatar->SetStaticAvatarActive(true);
    EXPECT_EQ(camera.localPosition().z, 2) << "its picture shows no way there";
    avatar->EnableSpecialCameraData(false, 0.5f, 1.2f, 4, 0, 180, 0);
    EXPECT_EQ(camera.localPosition().z, 4);
    avatar->DisableSpecialCameraData(false);
    const float whole = camera.localPosition().z;
    // Index 1 shows another framing, and going back to 0 must restore the place exactly, without
    // drift.
    avatar->UpdateCameraIndex(1, false);
    EXPECT_NE(camera.localPosition().z, whole);
    avatar->UpdateCameraIndex(0, false);
    EXPECT_EQ(camera.localPosition().z, whole);
    avatar->SetStaticAvatarActive(false);
    avatar->EnableSpecialCameraData(true, 0.5f, 1.2f, 2, 0, 180, 0);

    // Changes the setting while a script holds the camera, so it comes into effect when the hold
    // ends below. There is no index 2, so the second call must refuse.
    EXPECT_TRUE(avatar->ModifyCameraSetting(10004, 0, {0, 1.4f, 1.5f}, {0, 180, 0}, 50, -100, -100));
    EXPECT_FALSE(avatar->ModifyCameraSetting(10004, 2, {}, {}, 0, 0, 0));
    avatar->DisableSpecialCameraData(true);
    EXPECT_EQ(camera.localPosition(), (Vector3{0, 1.4f, 1.5f}));
    EXPECT_EQ(avatar->avatarCamera()->fieldOfView, 50);

    avatar->SetCameraHoldPosition("Bip001 Head");
    // Follows the bone's place in the world, so the comparison uses world positions.
    EXPECT_EQ(camera.position(), avatar->modelView()->skeletonView->GetBone("Bip001 Head")->position());
    avatar->PlayCameraAnim("GUI/prefabs/story_panel/ui_3rd_bkg_close.anim", "ui_3rd_bkg_close");
    Play(0.5);
    EXPECT_LT(camera.localScale().y, 0.8f);
    // Started afresh and stopped after a tenth of a second, the animation must leave the scale
    // where it was and neither finish nor reset it.
    avatar->PlayCameraAnim("GUI/prefabs/story_panel/ui_3rd_bkg_close.anim", "ui_3rd_bkg_close");
    Play(0.1);
    avatar->StopCameraAnim();
    const float stopped = camera.localScale().y;
    Play(0.2);
    EXPECT_EQ(camera.localScale().y, stopped);
}

// A callback may destroy the avatar that is calling it. The code after the call must then leave
// the avatar alone, both on its way out and in the frames that follow.
TEST_ALONE(Avatar, CallbacksMayCloseTheirPanel)
{
    // Closes once by destroying the object within the callback and once by closing the panel the
    // usual way.
    for (const bool atOnce : {false, true}) {
        const auto close = [=](const Ref<UIAvatar>& avatar) { atOnce ? DestroyNow(&avatar->gameObject()) : Close(1); };
        // Pointers to members, so that the same steps run for each of the two loading callbacks.
        for (const auto callback : {&UIAvatar::actionSkeletonLoaded, &UIAvatar::actionOnModelLoaded}) {
            const Ref<UIAvatar> avatar = Open();
            avatar->CreateRenderTexture(40, 60, false);
            (*avatar).*callback = [=] { close(avatar); };
            avatar->Show(Person().Get());
            Play(0.2);
            // A Ref turns false when its object is gone, which proves that the callback did run.
            EXPECT_FALSE(avatar);
        }
        const Ref<UIAvatar> zooming = Showing();
        zooming->OnCameraMoving = [=](float) { close(zooming); };
        // Zooming moves the camera, and that calls the callback in the middle of the movement.
        zooming->ScaleCamera(10);
        Play(0.2);
        EXPECT_FALSE(zooming);
    }
}

TEST_ALONE(Avatar, ATouchFindsItsPlaceOnTheSkin)
{
    const Ref<UIAvatar> avatar = Showing();
    Play(0.2);
    // With the pivot on its left edge the picture reaches to the right of the middle. Its centre,
    // measured from the pivot, is added to the screen's middle at 960, 540 to get the touched
    // point.
    avatar->rectTransform().SetPivot({0, 0.5f});  // it stands on the right of the screen's middle
    const Vector2 onScreen = Vector2{960, 540} + avatar->rectTransform().rect().center();
    const Vector2 inPicture = avatar->UICameraScreenPositionToAvatarCameraScreenPosition(onScreen);
    // The middle of a picture of 40 by 60 pixels.
    EXPECT_LT(Vector2::Distance(inPicture, {20, 30}), 0.01f);
    EXPECT_LT(Vector2::Distance(avatar->AvatarCameraScreenPositionToUICameraScreenPosition(inPicture), onScreen), 0.5f);

    // Without the ray cast view there is nothing to hit, and -1, -1 is the answer for that.
    EXPECT_EQ(avatar->GetBodyUVByRayCastBody(onScreen), (Vector2{-1, -1}));
    avatar->CreateOrDestroyBodyRayCastView(true);
    // Places the camera straight in front of the body, so that the ray through the centre meets
    // skin.
    avatar->EnableSpecialCameraData(true, 0, 1, 2, 0, 180, 0);
    Vector2 uv{-1, -1};
    // The ray's answer may come some frames after the question, so update and reading are repeated
    // and the last result counts.
    for (int frame = 0; frame < 4; ++frame, Play(FRAME))
        avatar->BodyRayCastUpdate(), uv = avatar->GetBodyUVByRayCastBody(onScreen);
    EXPECT_GE(uv.x, 0);
    EXPECT_LT(Vector2::Distance(avatar->GetBodyLastRayCastScreenPoint(), onScreen), 1);

    // On a turned avatar in space a plain offset between screen and picture no longer works. The
    // way there and back must still end at the same point.
    avatar->transform().parent()->SetParent(&AppFacade::uiManager->uiRootCanvas3D()->transform(), false);
    avatar->transform().SetLocalEulerAngles({0, 20, 0});
    const Vector2 inSpace = avatar->UICameraScreenPositionToAvatarCameraScreenPosition({900, 500});
    EXPECT_LT(Vector2::Distance(avatar->AvatarCameraScreenPositionToUICameraScreenPosition(inSpace), {900, 500}), 0.5f);
}

TEST_ALONE(Avatar, TheCharacterLooksAtTheViewer)
{
    constexpr int Nose = 10001, Scale = 3, BothSides = 0;
    const Ref<UIAvatar> avatar = Showing();
    const Record expressive = Person();
    expressive->modelInfo->face = 10000;
    avatar->Show(expressive.Get());
    const Ref<Game::ModelView> model = avatar->modelView();
    Settle(model);
    avatar->SetLookAtActive(true);
    // The wish comes too early to be met, but it must be remembered: the view appears with it once
    // the face gets its bones below.
    EXPECT_FALSE(model->lookAtView) << "its face has no bones yet";

    // The facial view has to exist before a bone can be changed, and the change takes effect with
    // ApplyBoneChange.
    model->InitFacialView(64, false, false);
    model->facialView->SetBoneWithBoneID(Nose, Scale, {10, 0, 0}, BothSides);
    model->facialView->ApplyBoneChange();
    ASSERT_TRUE(model->lookAtView);
    EXPECT_TRUE(model->lookAtView->lookCamera);
    avatar->SetLookAtActive(false);
    EXPECT_FALSE(model->lookAtView->lookCamera);
    // This time the view exists already, so the switch works at once.
    avatar->SetLookAtActive(true);
    EXPECT_TRUE(model->lookAtView->lookCamera) << "its face has been shaped before";
}

TEST_ALONE(Avatar, HairIsSortedWhereTheQualityAllowsIt)
{
    const Ref<UIAvatar> avatar = Showing();
    avatar->SetUltraModeHairActive(true);
    EXPECT_TRUE(avatar->GetUltraModeHairActive());
    avatar->SetUltraModeHairActive(false);
    EXPECT_FALSE(avatar->GetUltraModeHairActive());

    // The quality forbids the sorting, so the request is dropped. It is made again below once the
    // quality allows it.
    avatar->SetTriangleSortActive(true);
    EXPECT_FALSE(avatar->triangleSortEnabled);
    AppFacade::qualityManager->current->charMeshTex.uiavatarTriangleSortOn = true;
    avatar->SetTriangleSortActive(true);
    EXPECT_TRUE(avatar->triangleSortEnabled);
}

TEST_ALONE(Avatar, TheWorldsCloudsDriftBehindTheCharacter)
{
    // The world's own camera, to which the clouds must return when no avatar shows them.
    const Ref<Camera> eye = GameObject::Create("eye")->AddComponent<Camera>();
    eye->gameObject().tag = "MainCamera";
    GameObject::CreatePrimitive(Primitive::Cube)->AddComponent<CloudController>();
    const auto clouds = CloudRenderPipeline::instance();
    const Ref<UIAvatar> avatar = Showing();
    avatar->ShowUIAvatarCloud();
    EXPECT_EQ(clouds->targetCamera(), avatar->avatarCamera());
    // The first avatar closes and the second takes the clouds over before a frame has passed. The
    // late clearing up of the first must not take them away from the second.
    Close(1);
    const Ref<UIAvatar> next = Showing(2);
    next->ShowUIAvatarCloud();
    Play(FRAME);
    EXPECT_EQ(clouds->targetCamera(), next->avatarCamera());
    Close(2);
    Play(FRAME);
    EXPECT_EQ(clouds->targetCamera(), eye);
}

TEST_ALONE(Avatar, ScriptsLeadAFriendsMovementsLikeItsOwn)
{
    const Ref<UIAvatar> avatar = Showing();
    // Makes one slot for a friend and fills it, so slot 0 is valid in the calls below.
    avatar->InitMultiModels(1);
    avatar->SetMultiViewInfo(0, Person().Get());
    // A friend's methods have the same names behind MultiModel and take the slot first:
    // GetOutClipFrame becomes MultiModelGetOutClipFrame with slot 0. The call that starts an
    // action doesn't follow this pattern, so it has a function of its own.
    Run(R"(function lead(avatar, isFriend, action, ...)
               if isFriend then return avatar["MultiModel" .. action](avatar, 0, ...) end
               return avatar[action](avatar, ...)
           end
           function wave(avatar, isFriend)
               if isFriend then return avatar:PlayMultiModelAction(0, "", "10004_wave", false, true) end
               avatar:PlayOuterAction("", "10004_wave", false, true)
           end)");
    for (const bool isFriend : {false, true}) {
        const auto lead = [&](const char* action, auto... values) {
            AppFacade::luaManager->CallFunction("lead", avatar, isFriend, action, values...);
        };
        const auto frame = [&] {
            return AppFacade::luaManager->InvokeFunction<int>("lead", avatar, isFriend, "GetOutClipFrame");
        };
        AppFacade::luaManager->CallFunction("wave", avatar, isFriend);
        Play(0.3);
        const int frames = AppFacade::luaManager->InvokeFunction<int>("lead", avatar, isFriend, "GetOutClipTotalFrame");
        EXPECT_GT(frames, 20);
        // Speed 0 holds the clip still, so the frames counted after a jump come from the jump
        // alone.
        lead("ChangeAnimSpeed", 0);
        const int before = frame();
        lead("JumpOuterFrame", 5);  // so many onwards
        EXPECT_NEAR(frame(), before + 5, 1);
        // The time is a share of the clip and not seconds: 0.5 leads to the middle frame.
        lead("JumpOuterTime", 0.5);
        Play(0.1);
        EXPECT_NEAR(frame(), frames / 2, 1);
        // The speed has to be normal again, or the check of the pause would pass because of speed
        // 0.
        lead("ChangeAnimSpeed", 1);
        lead("PauseAnim");
        const int paused = frame();
        Play(0.1);
        EXPECT_EQ(frame(), paused);
        lead("ResumeAnim");
        Play(0.1);
        EXPECT_GT(frame(), paused);
        lead("StopOuterAction");
    }
}

TEST_ALONE(Avatar, ScriptsReachItsModel)
{
    const Ref<UIAvatar> avatar = Showing();
    const Ref<Game::ModelView> model = avatar->modelView();
    // The two scales go to different objects, the root and the model below it, so 3 and 2 can be
    // told apart. The footstep function notes its argument in a global that is read back later.
    Run(R"(function change(avatar)
               avatar:SetModelRootScale(3)
               avatar:SetModelScale(2)
               avatar:SetReceiveAnimEvent(true)
               avatar:SetEventPlayFootsteps(function(foot) stepped = foot end)
               avatar:SetEntitySubQueueSortActive(true)
               avatar:LoadModelConfig("dialogue/Lookat_10004")
               avatar:SetModelLookAtPos(Vector3(1, 1.6, 1), 1)
               avatar:PlayAction("bow")
           end)");
    AppFacade::luaManager->CallFunction("change", avatar);
    Play(1);  // its clip loads
    // The action is called bow, and the clip carries the character's number before it.
    EXPECT_EQ(model->animatorView()->GetCurStateClipName(1), "10004_bow");
    EXPECT_EQ(avatar->modelRoot()->localScale(), Vector3::One * 3);
    EXPECT_EQ(avatar->model()->localScale(), Vector3::One * 2);
    EXPECT_TRUE(model->receiveAnimEventInUI && avatar->entitySubQueueSortEnabled);
    // Calls the model's event by hand, as no clip with footsteps is playing.
    model->eventPlayFootstepsInUI(1);
    EXPECT_EQ(Lua<int>("stepped"), 1);
    EXPECT_TRUE(model->lookAtView->enabled());
    // The character goes, but the model view itself remains and can still be asked.
    avatar->DestroyModels();
    EXPECT_FALSE(model->skeletonView->skeletonRoot);
}

TEST_ALONE(Avatar, ScriptsPlaceItsLightAndShadow)
{
    const Ref<UIAvatar> avatar = Open();
    avatar->CreateRenderTexture(40, 60, false);
    avatar->Show(Person().Get());
    const Camera& camera = *avatar->avatarCamera();
    // Wraps the calls in a Lua function that gets the avatar, and renders afterwards, so that the
    // camera has taken the new values over when the checks read it.
    const auto light = [&](std::string_view calls) {
        Run(Format("function light(avatar) {0} end", calls));
        AppFacade::luaManager->CallFunction("light", avatar);
        avatar->RenderOnce();
    };
    const float eye = camera.transform().position().y;
    light("avatar:SetShadowCenterYOffset(0.5)");
    EXPECT_FLOAT_EQ(camera.customShadowCenter.y, eye + 0.5f);
    // A centre set by the script replaces the one derived from the camera and the offset.
    light("avatar:SetCustomShadowCenter(Vector3(1, 2, 3)) avatar:SetCustomShadowActive(false)");
    EXPECT_EQ(camera.customShadowCenter, (Vector3{1, 2, 3}));
    EXPECT_FALSE(camera.customShadowEnabled);
    // After the reset the centre comes from the camera again, and the offset of 0.5 from the first
    // call still applies.
    light("avatar:ResetCustomShadowCenter() avatar:SetPointLightActive(false)");
    EXPECT_FLOAT_EQ(camera.customShadowCenter.y, eye + 0.5f);
    EXPECT_FALSE(GUIs::AvatarStage::lightTransfer().liveLights()[1]->enabled());
    light("avatar:SetDisplayModeActive(false)");
    EXPECT_TRUE(GUIs::AvatarStage::ui3DModelLight()->enabled());
    // As a scene it gets its light and sky from its surroundings, so the model's light goes out.
    // The main light is switched off by its own call.
    light("avatar:SetUISceneMode(true) avatar:SetMainLightEnable(false)");
    EXPECT_FALSE(GUIs::AvatarStage::ui3DModelLight()->enabled());
    EXPECT_FALSE(GUIs::AvatarStage::mainLightRoot()->gameObject().activeSelf());
    EXPECT_EQ(camera.clearFlags, CameraClear::Sky);
    // The light can still be asked for while the scene mode is on.
    avatar->SetAvatarLightActive(true);
    EXPECT_TRUE(GUIs::AvatarStage::ui3DModelLight()->enabled());
}

TEST_ALONE(Avatar, ScriptsFrameThePicture)
{
    const Ref<UIAvatar> avatar = Showing();
    const Camera& camera = *avatar->avatarCamera();
    const Transform& place = camera.transform();
    avatar->SetCameraDefaultIndex(1);
    EXPECT_EQ(place.localPosition(), (Vector3{0, 1, 3}));
    EXPECT_EQ(camera.fieldOfView, 40);
    // There is no such index, so the avatar falls back to the first.
    avatar->SetCameraDefaultIndex(9);
    EXPECT_EQ(avatar->curCamIndex(), 0);

    avatar->SetCameraSetting({0, 2, 1}, {10, 180, 0});
    // Another overload, which changes the angle of view and leaves position and rotation as they
    // were set above.
    avatar->SetCameraSetting(33);
    avatar->SetCameraClipping(0.2f, 50);
    EXPECT_EQ(place.localPosition(), (Vector3{0, 2, 1}));
    // Packs three unrelated numbers into a vector to compare them at once.
    EXPECT_EQ((Vector3{camera.fieldOfView, camera.nearClip, camera.farClip}), (Vector3{33, 0.2f, 50}));
    avatar->ChangeDefaultPositionAndRotation(0, 2, 2, 0, 180, 0);
    // An unknown bone leaves the camera at its default place.
    avatar->SetCameraHoldPosition("no such bone");
    EXPECT_EQ(place.localPosition(), (Vector3{0, 2, 2}));
}

TEST_ALONE(Avatar, ItsGlowLiesOverThePicture)
{
    const Ref<UIAvatar> avatar = Open();
    // The profile comes before the texture and the character, so the glow has to wait for both.
    avatar->SetPostProcess("GUI/scenes/Glow.asset", true);
    avatar->CreateRenderTexture(40, 60, false);
    avatar->Show(Person().Get());
    avatar->rectTransform().SetSizeDelta({200, 300});
    RecordingDevice::Get().level = RecordingDevice::Level::Draws;
    RecordingDevice::Get().Forget();
    avatar->RenderOnce();

    // Looked up anew each time, since the object disappears and is made again when the quality
    // changes.
    const auto glow = [&] { return avatar->transform().parent()->Find("Additional Bloom"); };
    ASSERT_TRUE(glow());
    // The glow lies beside the avatar and not below it, so it has to copy the avatar's size and,
    // further down, its active state.
    EXPECT_EQ(glow()->gameObject().rectTransform()->rect().size(), (Vector2{200, 300}));
    const Material& material = *glow()->gameObject().GetComponent<RawImage>()->material();
    const Ref<Texture> target = material.GetTexture("_BloomTexLocal");
    EXPECT_FLOAT_EQ(material.GetVector("_Bloom_Settings").y, 0.8f);
    EXPECT_FALSE(RecordingDevice::Get().Draws({.target = target->name}).empty());
    // The glow covers the avatar and would otherwise swallow its touches.
    EXPECT_FALSE(glow()->gameObject().GetComponent<RawImage>()->raycastTarget);
    using PostProcessing::PostProcessVolume;
    EXPECT_FALSE(avatar->avatarCamera()->gameObject().GetComponent<PostProcessVolume>()->enabled());  // the world doesn't glow
    // The next sibling is drawn straight after the avatar, so nothing can slip in between.
    EXPECT_EQ(glow()->siblingIndex(), avatar->transform().siblingIndex() + 1);
    avatar->gameObject().SetActive(false);
    EXPECT_FALSE(glow()->gameObject().activeSelf());
    avatar->gameObject().SetActive(true);
    EXPECT_TRUE(glow()->gameObject().activeSelf());
    const auto glows = [&] { return glow()->gameObject().GetComponent<RawImage>()->enabled(); };
    // The icon is a finished picture, so the glow of the avatar's own character must go, even when
    // the avatar is shown again.
    avatar->ShowDialogueBakedHeadIcon("villager");
    avatar->ShowUIAvatar();
    EXPECT_FALSE(glows()) << "over the icon of somebody else";
    // This icon is taken of the avatar's own character, so its glow returns once the picture is
    // there.
    avatar->ShowDialogueAvatarHeadIcon({0, 1, 2}, {0, 180, 0}, "");
    Play(0.3);
    EXPECT_TRUE(glows());
    avatar->Hide();
    EXPECT_FALSE(glows()) << "over nobody";
    avatar->Show(Person().Get());
    avatar->RenderOnce();
    EXPECT_TRUE(glows());

    const auto volume = avatar->avatarCamera()->gameObject().GetComponent<PostProcessVolume>();
    // Writes into the profile in use. Naming the same profile again must carry the new strength to
    // the material, which had 0.8 before.
    volume->profileRef()->GetSettings<PostProcessing::Bloom>()->intensity.Override(0.3f);
    avatar->SetPostProcess("GUI/scenes/Glow.asset", true);
    avatar->RenderOnce();
    EXPECT_FLOAT_EQ(material.GetVector("_Bloom_Settings").y, 0.3f);

    // Read before the release. The picture grows from 40 to 80 pixels in width, and the glow's
    // texture has to double with it.
    const int width = target->width();
    avatar->ReleaseRTMemory();
    avatar->CreateRenderTexture(80, 120, false);
    avatar->ShowUIAvatar();
    avatar->RenderOnce();
    EXPECT_EQ(material.GetTexture("_BloomTexLocal")->width(), 2 * width);

    // Setting the quality isn't enough by itself: avatars hear of it through the event.
    AppFacade::qualityManager->OnApplyBloomQuality({}, false);
    AppFacade::qualityManager->onQualityChanged.Raise();
    Play(FRAME);
    EXPECT_FALSE(glow());

    // Soft edges and the still are set while there is no glow, so the one made later has to take
    // on both.
    avatar->SetSoftEdgeActive(true, "border");
    avatar->SetStaticAvatarActive(true);
    Play(1);
    AppFacade::qualityManager->OnApplyBloomQuality({}, true);
    AppFacade::qualityManager->onQualityChanged.Raise();
    ASSERT_TRUE(glow());
    EXPECT_EQ(glow()->gameObject().rectTransform()->rect().size(), (Vector2{200, 300}));
    // A still is drawn in few of the frames that pass in a second, so the device must remember
    // them all for the draw to be found.
    RecordingDevice::Get().keptFrames = 100;
    Play(1);
    // Taken from the new glow object, as the material used above belonged to the one that is gone.
    const Ref<Material> shining = glow()->gameObject().GetComponent<RawImage>()->material();
    const auto lit = shining->GetTexture("_BloomTexLocal");
    EXPECT_EQ(shining->GetTexture("_SoftMask"), avatar->curMaterial->GetTexture("_SoftMask"));
    EXPECT_FALSE(RecordingDevice::Get().Draws({.target = lit->name}).empty()) << "a still is taken anew";
    // Naming a profile, or taking it away, must redraw the still. Taking away a profile that is
    // already gone must cost no render.
    const std::pair<const char*, bool> changes[] = {{"GUI/scenes/Glow.asset", true}, {"", true}, {"", false}};
    for (const auto& [profile, isOther] : changes) {
        RecordingDevice::Get().Forget();
        avatar->SetPostProcess(profile, true);
        Play(1);
        EXPECT_EQ(RecordingDevice::Get().Draws({.target = avatar->renderTexture()->name}).empty(), !isOther) << profile;
    }
}

TEST_ALONE(Avatar, EffectsReachItsMaterialsAndPicture)
{
    const Ref<UIAvatar> avatar = Open();
    // At this level the smoothing is done after rendering, so the texture needs just one sample
    // per pixel. The level must be set before the texture is made.
    AppFacade::qualityManager->current->resolutionScreen.uiAvatarMSAALevel = Quality::UIAvatarMSAALevel::FXAA;
    avatar->SetFxaa(true);
    avatar->SetPostProcess("GUI/scenes/Glow.asset", false);
    avatar->CreateRenderTexture(40, 60, false);
    const auto layer = avatar->avatarCamera()->gameObject().GetComponent<PostProcessing::PostProcessLayer>();
    EXPECT_EQ(layer->antialiasingMode, PostProcessing::Antialiasing::FastApproximateAntialiasing);
    EXPECT_EQ(avatar->renderTexture()->samples(), 1);

    avatar->Show(Person().Get());
    std::vector<Ref<SkinnedMeshRenderer>> parts;
    avatar->model()->gameObject().Collect(parts);
    ASSERT_GE(parts.size(), 2u);
    avatar->PlayUFX("frost", 1, 0);
    EXPECT_TRUE(parts[0]->sharedMaterial()->IsKeywordEnabled("_UNIVERSAL_FX_ON"));

    RecordingDevice& device = RecordingDevice::Get();
    device.level = RecordingDevice::Level::Values;
    for (const size_t part : {0, 1}) {
        // Gives each part a texture of its own, so that the draws of the outline can be matched to
        // their parts.
        parts[part]->sharedMaterial()->SetMainTexture(New<Texture2D>(2, 2).Get());
        avatar->RegisterOutlineEffect(parts[part].Get());
    }
    device.Forget();
    avatar->RenderOnce();
    const auto outlined = device.Draws({.shader = "AvatarOutlineMesh"});
    ASSERT_GE(outlined.size(), 2u);
    // Draws are expected in the order in which the parts were registered, each with the texture of
    // its own part and not that of the first.
    for (const size_t part : {0, 1})
        EXPECT_EQ(outlined[part].values.Texture("_MainTex"), parts[part]->sharedMaterial()->mainTexture()) << part;
    for (const size_t part : {0, 1}) avatar->UnRegisterOutlineEffect(parts[part].Get());
    device.Forget();
    avatar->RenderOnce();
    EXPECT_TRUE(device.Draws({.shader = "AvatarOutlineMesh"}).empty());
}

TEST_ALONE(Avatar, DialoguesLoadItInFullDetail)
{
    const Ref<UIAvatar> avatar = Showing();
    Settle(avatar->modelView());
    // The usual level of detail, to show that the dialogue's call really changes it.
    EXPECT_EQ(avatar->modelView()->lodView->lodType, LODType::HDLod);
    avatar->LoadDialogueAvatarModel();
    Settle(avatar->modelView());
    EXPECT_EQ(avatar->modelView()->lodView->lodType, LODType::NoLod);
    // The model was loaded again, and its skeleton has to be there afterwards as well.
    EXPECT_TRUE(avatar->modelView()->skeletonView->GetBone("Bip001 Head"));
    avatar->SetSoftEdgeActive(true, "border");
    avatar->RenderOnce();
    avatar->SetSoftEdgeActive(false, "");
    avatar->ShowDialogueAvatarHeadIcon({0, 1, 2}, {0, 180, 0}, "");
    avatar->ShowDialogueBakedHeadIcon("villager");  // the next one speaks before this one's picture is taken
    // Gives the overtaken picture the frames it needs to arrive, which must not disturb the icon.
    avatar->SetRenderAtEndOfFrameActive(true);
    Play(0.3);
    EXPECT_FALSE(avatar->curMaterial->IsKeywordEnabled("_LINERA_TO_GAMMA")) << "the colours of the icon are final";
    avatar->SetSoftEdgeActive(true, "border");
    EXPECT_FALSE(avatar->curMaterial->IsKeywordEnabled("_LINERA_TO_GAMMA")) << "with soft edges too";
    avatar->Hide();
    EXPECT_FALSE(avatar->modelRoot()->gameObject().activeSelf() || avatar->avatarImage()->enabled());
    // An icon needs no character, so it may show although the avatar is hidden.
    avatar->ShowDialogueBakedHeadIcon("villager");
    EXPECT_TRUE(avatar->avatarImage()->enabled());
    // Neither a new profile nor a change of the edges may bring the character's picture or its
    // alpha back over the icon.
    avatar->SetPostProcess("GUI/scenes/Glow.asset", false);
    avatar->SetSoftEdgeActive(false, "");
    EXPECT_EQ(avatar->avatarImage()->texture()->name, "villager");
    EXPECT_FALSE(avatar->curMaterial->IsKeywordEnabled("_SEPARATE_ALPHA")) << "the character's outline would cut the icon";
}

TEST_ALONE(Avatar, AMultiAvatarHasSlotsOfItsOwn)
{
    const auto avatar = Lua<Ref<GameObject>>("dz.global.ui:open(1, 'Puzzle')")->InChildren<GUIs::UIMultiAvatar>();
    // Makes slots 0 and 1, so the request for slot 2 at the end must throw.
    avatar->InitSubModels(2);
    const Record record = Person();
    avatar->SetSubViewInfo(1, record.Get());
    const Ref<Game::ModelView> model = avatar->targets[1]->modelView();
    Settle(model);
    EXPECT_EQ(avatar->GetSubViewInfo(1), record);
    avatar->PlaySubModelAction(1, "", "10004_wave", false, true);
    Play(0.2);
    EXPECT_TRUE(model->animatorView()->InOuterAction());
    avatar->DestroyTargetModel(1);
    // Destroying the model clears the animation but keeps the generator of effects, because the
    // slot will be filled again.
    EXPECT_FALSE(model->animatorView());
    EXPECT_TRUE(model->GetEffectGenerator()) << "the next one's clothes may glow";
    EXPECT_THROW(avatar->GetSubViewInfo(2), std::out_of_range);
}

TEST_ALONE(Avatar, TheLoginUnloadsWhatAvatarsShare)
{
    Showing();
    Close(1);
    Play(FRAME);
    // The shared stage outlives the last avatar, so that the next one needn't load it.
    EXPECT_TRUE(GameObject::Find("UI3DModel(Clone)"));
    AppFacade::resManager->OnBackToLogin();
    Play(FRAME);
    EXPECT_FALSE(GameObject::Find("UI3DModel(Clone)"));
    // After the unloading the next avatar has to make the stage again, and its renders show that
    // it did.
    const Ref<UIAvatar> next = Showing();
    CountRenders(next->avatarCamera());
    Play(0.1);
    EXPECT_GT(renders, 0);
}

TEST_ALONE(Avatar, NightFallsOnItsStaticScene)
{
    const Ref<UIAvatar> avatar = Showing();
    avatar->LoadStaticModel("GUI/scenes/Workshop.prefab");
    // Adds the component by hand and gives it a second lightmap, which the switch to night needs.
    const auto lightmaps = avatar->staticScene()->gameObject().AddComponent<Utility::LightmapLoaderNoStream>();
    lightmaps->lightmapsSecondary = {"Level/valley/valley/Nighttime/Lightmap-0_comp_light.png"};
    avatar->ChangStaticModelLightMap(true);
    EXPECT_TRUE(lightmaps->isUsingSecondary() && lightmaps->enabled());
    // The way back to day must leave the second set again.
    avatar->ChangStaticModelLightMap(false);
    EXPECT_FALSE(lightmaps->isUsingSecondary());
}
