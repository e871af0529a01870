/*
 * Checks that one world point keeps its place on screen and canvas when the scene is drawn at half
 * resolution, and that a ray or a conversion back from that place still meets the point.
 */
#include "camera/screen_places.h"

#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "support/sample_game.h"
#include "ui/framework/ui_util.h"
#include "ui/framework/window_size_manager.h"

using namespace Draxen;

TEST_ALONE(SampleGame, APlaceOnTheScreenIsTheSameAtEveryResolutionOfTheScene)
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    const Transform& eye = camera->transform();
    const Vector3 point = eye.position() + eye.forward() * 5 + eye.right() + eye.up() * 0.5f;
    Vector3 pixel, plate;
    for (const float resolution : {1.0f, 0.5f}) {
        AppFacade::winSizeManager->LimitSceneResolution(ScreenInfo::height, resolution);
        // Proves the limit took hold, as 1080 rows must become 540; otherwise both passes would
        // compare the same picture.
        ASSERT_EQ(camera->pixelHeight(), Mathx::ToInt(static_cast<float>(ScreenInfo::height) * resolution));
        const Vector3 shown = ScreenPlaces::FromWorld(*camera, point),
                      canvas = AppFacade::me()->WorldPos2CanvasPosWithCameraOffset(1, 0);
        // Full resolution has to come first, since it stores what the half pass is measured
        // against.
        if (resolution == 1) pixel = shown, plate = canvas;
        EXPECT_LT(Vector3::Distance(shown, pixel), 0.5f);
        EXPECT_LT(Vector3::Distance(canvas, plate), 0.5f);

        const Ray ray = ScreenPlaces::RayThrough(*camera, shown.XY());
        EXPECT_LT(Vector3::Distance(ray.At(Vector3::Distance(ray.origin, point)), point), 0.01f);
        EXPECT_LT(Vector3::Distance(Utility::UIUtil::ScreenPositionToScenePosition(shown), point), 0.01f);
    }
}
