#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen::TopLogos
{

using Manager::CameraManager;
using Utility::MathUtil;

bool TopLogoManager::View::HasPlacesOf(const View& other) const
{
    return MathUtil::Approximately(cameraPos, other.cameraPos) && MathUtil::Approximately(cameraAngle, other.cameraAngle) &&
           MathUtil::Approximately(mainPlayerPos, other.mainPlayerPos) && distances == other.distances;
}

bool TopLogoManager::UpdateWorldToUIMatrix()
{
    const auto me = AppFacade::me();
    const Ref<Camera> camera = me ? CameraManager::worldCamera() : nullptr;
    if (!camera || !camera->enabled() || !me->positionAgent) return false;
    const Ref<Camera> uiCamera = AppFacade::uiManager->uiCamera();
    if (!uiCamera) return false;

    KeepUpright();
    const View view{.projection = camera->projectionMatrix(),
                    .uiCameraSize = uiCamera->orthographicSize,
                    .cameraPos = camera->transform().position(),
                    .mainPlayerPos = me->positionAgent->position(),
                    .cameraAngle = camera->transform().rotation(),
                    .rootPlace = AppFacade::uiManager->toplogoRoot()->transform().version(),
                    .distances = distances()};  // a cutscene may end long after its last shot
    // A root that was scaled or turned has taken the plates along.
    if (view.rootPlace != lastView.rootPlace)
        toplogoSet.ForEach([](const Ref<TopLogo>& plate) { plate->SetUIPos(plate->uiPos()); });
    const bool hasNewProjection = view.projection != lastView.projection || view.uiCameraSize != lastView.uiCameraSize;
    if (hasNewProjection) cachedWorldCameraToUIMatrix = Hud::ViewToUi(*camera, *uiCamera);
    if (hasNewProjection || !view.HasPlacesOf(lastView)) lastCameraPosChangeTime = Time::unscaledTime;
    cachedWorldToUIMatrix = cachedWorldCameraToUIMatrix * camera->worldToCamera();
    lastView = view;
    return true;
}

/// Turns the root of all plates against the camera's roll.
void TopLogoManager::KeepUpright()
{
    const float roll = AppFacade::cameraManager->GetCameraRotationAngle().z;
    if (MathUtil::Approximately(roll, lastWorldCameraAngleZ)) return;
    lastWorldCameraAngleZ = roll;
    AppFacade::uiManager->toplogoRoot()->transform().SetLocalEulerAngles({0, 0, -roll});
}

void TopLogoManager::UpdateTopLogoPosition()
{
    if (!UpdateWorldToUIMatrix()) return;
    const int budget = std::min(updateLimitCount, toplogoSet.count());
    toplogoSet.Resume(updateCursor, toplogoSet.slotCount(), budget, [this](const Ref<TopLogo>& plate) {
        if (plate->missing()) return false;
        plate->UpdateToplogoPosition(cachedWorldToUIMatrix, lastCameraPosChangeTime, lastView.mainPlayerPos);
        plate->DoLateUpdate();
        return true;
    });
}

void TopLogoManager::MarkNeedUpdateInCurTick()
{
    marked.clear();
    const int budget = std::min(updateLimitCount, toplogoSet.count());
    toplogoSet.Resume(updateCursor, toplogoSet.slotCount(), budget, [this](const Ref<TopLogo>& plate) {
        if (plate->missing()) return false;
        marked.push_back(plate);  // a hidden one still has to notice that the player leaves
        if (!plate->isPresent() || plate->occlusion()) return false;
        plate->updateTick = Time::frameCount;
        return true;
    });
}

void TopLogoManager::LateUpdateMarked()
{
    if (!toplogoVisible) return;
    for (const Ref<TopLogo>& plate : marked) {
        if (plate && plate->place().isValid()) plate->DoLateUpdate();
    }
}

void TopLogoManager::TickUpdateUIPos()
{
    const int64_t present = toplogoSet.count() - missingToplogoCount;
    const int framesPerRound = updateLimitCount > 0 ? static_cast<int>((present + updateLimitCount - 1) / updateLimitCount) : 0;
    toplogoSet.ForEach([=](const Ref<TopLogo>& plate) { plate->TickUIPos(framesPerRound); });
}

void TopLogoManager::UpdateOcclusion()
{
    constexpr int checkOcclusionLoopMaxCount = 10;

    if (enableSceneDepth || toplogoSet.count() < 1) return;
    toplogoSet.Resume(occlusionCursor, checkOcclusionLoopMaxCount, 1, [](const Ref<TopLogo>& plate) {
        if (plate->isPresent()) CheckOcclusion(*plate);
        return plate->isPresent();
    });
}

void TopLogoManager::CheckOcclusion(TopLogo& topLogo)
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    if (!camera || !AppFacade::uiManager->uiCamera()) return;
    const Vector3 eye = camera->transform().position(), way = topLogo.probedPosition() - eye;
    RayHit hit;
    const bool hitsGround =
        way.Normalized() != Vector3::Zero &&
        CollisionScene::CastRay({eye, way}, hit, Mathx::Infinity, LayerDefine::MaskOf(LayerDefine::LAYER_GROUND));
    topLogo.SetOcclusion(hitsGround && way.SquaredLength() >= (hit.point - eye).SquaredLength());
}

}
