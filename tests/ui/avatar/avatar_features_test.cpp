#include "character/animation/ik/ilookat_view.h"
#include "character/face/facial_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/render/material.h"
#include "host/render/recording_device.h"
#include "host/ui/image.h"
#include "render/environment/clouds/cloud_controller.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "ui/avatar/avatar_fixture.h"

using namespace host;
using namespace Draxen;

TEST_ALONE(Avatar, APictureStandsBehindTheCharacter)
{
    const Ref<UIAvatar> avatar = Open();
    avatar->SetBackgroundTexture("GUI/images/portrait/backdrop.png");
    avatar->CreateRenderTexture(40, 60, false);
    avatar->Show(Person().Get());
    Play(0.2);
    EXPECT_FALSE(avatar->curMaterial->IsKeywordEnabled("_SEPARATE_ALPHA"));
    EXPECT_NEAR(avatar->renderTexture()->Pixels()->Get(0, 0).b, 120 / 255.0f, 0.01f);

    RecordingDevice& device = RecordingDevice::Get();
    device.level = RecordingDevice::Level::Values;
    const Ref<RenderTexture> panel = RenderTexture::GetTemporary({.width = 80, .height = 80});
    RectTransform& window = *avatar->transform().parent()->gameObject().rectTransform();
    window.SetSizeDelta({800, 300});
    avatar->useBackGroundMerge = true;
    avatar->enableNewAlphaMerge = true;
    avatar->SetBackgroundTextureWithTransform(panel.Get(), &window, &avatar->rectTransform());
    CountRenders(avatar->avatarCamera());
    device.Forget();
    avatar->RenderOnce();
    EXPECT_EQ(renders, 1) << "the merge needs no coverage";
    const auto merges = device.Draws({.shader = "UIAvatarBackgroundMerge"});
    ASSERT_EQ(merges.size(), 1u);
    EXPECT_EQ(merges[0].values.Vector("_TargetUV"), (Vector4{2, 0.5f, 0, 0}));
    RenderTexture::ReleaseTemporary(panel.Get());
}

TEST_ALONE(Avatar, GivesItsMemoryBackWhileItIsHidden)
{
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
    EXPECT_EQ(Lent(), lent);
    EXPECT_FALSE(avatar->avatarImage()->enabled());

    avatar->RestoreRTMemory();
    Play(0.1);
    EXPECT_GT(renders, 0);
    EXPECT_EQ(Lent(), shown);
    EXPECT_EQ(avatar->avatarImage()->texture()->width(), 40);
    EXPECT_TRUE(avatar->avatarImage()->enabled());
}

TEST_ALONE(Avatar, ScriptsMoveTheCameraFreely)
{
    const Ref<UIAvatar> avatar = Showing();
    const Transform& camera = avatar->avatarCamera()->transform();
    avatar->EnableSpecialCameraData(true, 0.5f, 1.2f, 2, 0, 180, 0);
    avatar->DragCamera({0, 100});
    Play(0.1);
    EXPECT_EQ(camera.localPosition(), (Vector3{0.5f, 1.2f, 2}));
    const Vector3 hit = avatar->GetAvatarCameraCenterHitPoint(-1);
    EXPECT_LT(Vector3::Distance(hit, {camera.position().x, 1.2f, -1}), 0.001f);
    EXPECT_EQ(avatar->GetAvatarCameraCenterHitPoint(3), Vector3::Zero) << "behind the camera";

    EXPECT_TRUE(avatar->ModifyCameraSetting(10004, 0, {0, 1.4f, 1.5f}, {0, 180, 0}, 50, -100, -100));
    EXPECT_FALSE(avatar->ModifyCameraSetting(10004, 2, {}, {}, 0, 0, 0));
    avatar->DisableSpecialCameraData(true);
    EXPECT_EQ(camera.localPosition(), (Vector3{0, 1.4f, 1.5f}));
    EXPECT_EQ(avatar->avatarCamera()->fieldOfView, 50);

    avatar->SetCameraHoldPosition("Bip001 Head");
    EXPECT_EQ(camera.position(), avatar->modelView()->skeletonView->GetBone("Bip001 Head")->position());
    avatar->PlayCameraAnim("GUI/prefabs/story_panel/ui_3rd_bkg_close.anim", "ui_3rd_bkg_close");
    Play(0.5);
    EXPECT_LT(camera.localScale().y, 0.8f);
}

TEST_ALONE(Avatar, CallbacksMayCloseTheirPanel)
{
    for (const bool atOnce : {false, true}) {
        const auto close = [=](const Ref<UIAvatar>& avatar) { atOnce ? DestroyNow(&avatar->gameObject()) : Close(1); };
        for (const auto callback : {&UIAvatar::actionSkeletonLoaded, &UIAvatar::actionOnModelLoaded}) {
            const Ref<UIAvatar> avatar = Open();
            avatar->CreateRenderTexture(40, 60, false);
            (*avatar).*callback = [=] { close(avatar); };
            avatar->Show(Person().Get());
            Play(0.2);
            EXPECT_FALSE(avatar);
        }
        const Ref<UIAvatar> zooming = Showing();
        zooming->OnCameraMoving = [=](float) { close(zooming); };
        zooming->ScaleCamera(10);
        Play(0.2);
        EXPECT_FALSE(zooming);
    }
}

TEST_ALONE(Avatar, ATouchFindsItsPlaceOnTheSkin)
{
    const Ref<UIAvatar> avatar = Showing();
    Play(0.2);
    const Vector2 onScreen{960, 540};
    const Vector2 inPicture = avatar->UICameraScreenPositionToAvatarCameraScreenPosition(onScreen);
    EXPECT_LT(Vector2::Distance(inPicture, {20, 30}), 0.01f);
    EXPECT_LT(Vector2::Distance(avatar->AvatarCameraScreenPositionToUICameraScreenPosition(inPicture), onScreen), 0.5f);

    EXPECT_EQ(avatar->GetBodyUVByRayCastBody(onScreen), (Vector2{-1, -1}));
    avatar->CreateOrDestroyBodyRayCastView(true);
    avatar->EnableSpecialCameraData(true, 0, 1, 2, 0, 180, 0);
    Vector2 uv{-1, -1};
    for (int frame = 0; frame < 4; ++frame, Play(FRAME))
        avatar->BodyRayCastUpdate(), uv = avatar->GetBodyUVByRayCastBody(onScreen);
    EXPECT_GE(uv.x, 0);
    EXPECT_LT(Vector2::Distance(avatar->GetBodyLastRayCastScreenPoint(), onScreen), 1);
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
    EXPECT_FALSE(model->lookAtView) << "its face has no bones yet";

    model->InitFacialView(64, false, false);
    model->facialView->SetBoneWithBoneID(Nose, Scale, {10, 0, 0}, BothSides);
    model->facialView->ApplyBoneChange();
    ASSERT_TRUE(model->lookAtView);
    EXPECT_TRUE(model->lookAtView->lookCamera);
    avatar->SetLookAtActive(false);
    EXPECT_FALSE(model->lookAtView->lookCamera);
}

TEST_ALONE(Avatar, HairIsSortedWhereTheQualityAllowsIt)
{
    const Ref<UIAvatar> avatar = Showing();
    avatar->SetUltraModeHairActive(true);
    EXPECT_TRUE(avatar->GetUltraModeHairActive());
    avatar->SetUltraModeHairActive(false);
    EXPECT_FALSE(avatar->GetUltraModeHairActive());

    avatar->SetTriangleSortActive(true);
    EXPECT_FALSE(avatar->triangleSortEnabled);
    AppFacade::qualityManager->current->charMeshTex.uiavatarTriangleSortOn = true;
    avatar->SetTriangleSortActive(true);
    EXPECT_TRUE(avatar->triangleSortEnabled);
}

TEST_ALONE(Avatar, TheWorldsCloudsDriftBehindTheCharacter)
{
    const Ref<Camera> eye = GameObject::Create("eye")->AddComponent<Camera>();
    eye->gameObject().tag = "MainCamera";
    GameObject::CreatePrimitive(Primitive::Cube)->AddComponent<CloudController>();
    const auto clouds = CloudRenderPipeline::instance();
    const Ref<UIAvatar> avatar = Showing();
    avatar->ShowUIAvatarCloud();
    EXPECT_EQ(clouds->targetCamera(), avatar->avatarCamera());
    Close(1);
    Play(FRAME);
    EXPECT_EQ(clouds->targetCamera(), eye);
}
