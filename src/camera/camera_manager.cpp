/*
 * Keeps the player's view and the world camera joined and drives them once a frame. SetCameraView
 * stores the view and reads the mask that layer hiding starts from; InitCameraDelegate then starts
 * the view, makes its target camera the world camera and subscribes it to input; UninitCameraView
 * undoes this. CommonUpdate retires finished clip cameras, moves the shadow centre, polls the
 * distance areas and runs the view last. Scripts reach the manager through the names registered in
 * Describe.
 */
#include "camera/camera_manager.h"

#include "app/app_facade.h"
#include "camera/camera_distance_area.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Manager
{

using Game::CameraView;

Ref<Camera> CameraManager::worldCamera()
{
    // The main camera is looked up on demand and then kept. The lookup runs again only once the
    // reference is empty, for instance after UninitCameraView has reset it.
    if (!worldCamera_) worldCamera_ = Camera::Main();
    return worldCamera_;
}

void CameraManager::SetWorldCamera(Camera* camera)
{
    worldCamera_ = camera;
}

Game::VirtualCameraProcessor& CameraManager::vcProcessor() const
{
    return Game::VirtualCameraProcessor::master();
}

void CameraManager::CommonUpdate()
{
    // This stands before the early returns, so that clip cameras still end on time when there is
    // no world camera or no player.
    UpdateAutoAnimationVcam();
    const Ref<Camera> camera = worldCamera();
    if (!camera) return;

    const auto me = AppFacade::me();
    if (!me || !me->positionAgent) {
        // With no player to centre on, the centre goes back to zero instead of staying where the
        // last one stood.
        camera->customShadowCenter = Vector3::Zero;
        return;
    }
    camera->customShadowCenter = me->positionAgent->position();
    // The areas come before the view, so a distance they recommend is already set when the view
    // updates. They are polled even while the view is disabled.
    UpdateCameraArea();
    if (disableCameraView)
        Game::CameraHitCheck::ShowMainPlayer();  // the view may have hidden him
    else if (cameraView)
        cameraView->CommonUpdate();
}

void CameraManager::OnBackToLogin()
{
    ClearVirtualCamera();
    // DestroyLater is deferred, so the instance would still look alive on the next line. Emptying
    // the entry first lets ValidateRigTemplateMap treat its template as free to release.
    for (Rig& rig : rigTemplateMap) DestroyLater(std::exchange(rig.instance, nullptr).Get());  // a live one holds the camera
    if (AppFacade::resManager) ValidateRigTemplateMap();
    disableCameraView = forceUnderWaterEffect = isSlgMode = false;
    if (AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->SetUnderWater(false);  // without a player nobody looks
    ClearHideLayers();  // the next session's scripts know nothing of them
    playerMode.Clear();
}

void CameraManager::SetCameraView(CameraView* view)
{
    cameraView = view;
    if (!view) return;
    // A camera at or below the view's own object is preferred; the world camera serves only when
    // the view brings none.
    const Ref<Camera> own = view->gameObject().InChildren<Camera>(), camera = own ? own : worldCamera();
    if (!camera) return;
    // The mask must be read before the refresh writes to it, since each later mask is computed
    // from this value. With a mask of 1111 and layer 2 hidden, the camera gets 1011, and ShowLayer
    // can bring the layer back because 1111 is kept here.
    originLayer = camera->cullingMask;
    // Lent masks would take precedence over the mask just read, so they are dropped before the
    // refresh.
    lentMasks.clear();
    ForceRefreshLayerMask(camera.Get());  // what was hidden before a change of scene stays hidden
}

// A null argument leaves the transform set earlier in place, so one end can be replaced without
// the other. Without a view the call is lost and isn't made up for later, so SetCameraView has to
// come first.
void CameraManager::InitCameraLootTopAndBottom(Transform* top, Transform* bottom)
{
    if (!cameraView) return;
    if (top) cameraView->lookAtTopTransform = top;
    if (bottom) cameraView->lookAtBottomTransform = bottom;
}

void CameraManager::InitCamereLookTransform(Transform* lookAtTransform, Transform* lookAtHeadTransform)
{
    if (!cameraView) return;
    if (lookAtTransform) cameraView->SetPlayersLookAt(*lookAtTransform);
    if (lookAtHeadTransform) cameraView->lookAtHeadTransform = lookAtHeadTransform;
}

void CameraManager::SetCameraShakeCurve(Game::CameraSkillCurve* curve)
{
    if (cameraView) cameraView->SetCameraShakeCurve(curve);
}

void CameraManager::InitCameraDelegate(float height, Transform* cameraTarget, Transform* positionAgent)
{
    if (!cameraView) return;
    cameraView->Init(cameraTarget, positionAgent, height);
    worldCamera_ = cameraView->targetCamera;
    vcProcessor().OwnCameraView(cameraView.Get());  // a virtual camera may be pushed before the view's first frame
    // Disconnecting first keeps a repeated call from subscribing the same view twice, which would
    // handle each drag more than once.
    DisconnectView();
    ConnectView();
}

void CameraManager::UninitCameraView()
{
    // This happens even without a view, so that the next worldCamera() call asks for the scene's
    // main camera again.
    worldCamera_ = nullptr;
    isSlgMode = false;  // that was a mode of the view
    if (!cameraView) return;
    // The handlers must go while cameraView is still set, because DisconnectView uses it
    // unchecked; left in place, they would still name a view that is about to be destroyed.
    DisconnectView();
    DestroyLater(&cameraView->gameObject());
    cameraView = nullptr;
}

// Needs a view. Close-shot events travel from the view through the manager to the main player,
// while input goes straight to the view. A handler added here needs its counterpart in
// DisconnectView. Without an input manager only the close-shot events are connected.
void CameraManager::ConnectView()
{
    CameraView* const view = cameraView.Get();
    view->OnEnterCloseShot.Add(this, &CameraManager::OnEnterCloseShot);
    view->OnLeaveCloseShot.Add(this, &CameraManager::OnExitCloseShot);

    InputManager* const input = AppFacade::inputManager.Get();
    if (!input) return;
    input->eventInGameCameraDragStart.Add(view, &CameraView::OnDragCameraStart);
    input->eventInGameCameraDrag.Add(view, &CameraView::OnDragCamera);
    input->eventInGameCameraDragEnd.Add(view, &CameraView::OnDragCameraEnd);
    input->eventInGamePhotographYDrag.Add(view, &CameraView::OnDragCameraPhotographYAxis);
    input->eventInGamePhotographRightZDrag.Add(view, &CameraView::OnDragCameraPhotographRightZAxis);
    input->eventInGamePhotographLeftZDrag.Add(view, &CameraView::OnDragCameraPhotographLeftZAxis);
    input->eventInGameCameraZoom.Add(view, &CameraView::OnZoom);
    input->eventInGameCameraSetPosition.Add(view, Overload<void(Vector3, float)>(&CameraView::SetCameraPosition));
}

// False when nothing is lent. An entry whose camera reference is empty, or whose camera is
// switched off, doesn't count.
bool CameraManager::isStageOpen() const
{
    return std::ranges::any_of(lentMasks, [](const LentMask& lent) { return lent.camera && lent.camera->IsActiveAndEnabled(); });
}

// Needs a view. Handlers are removed by receiver, which must be the one given in ConnectView: the
// manager for the close shots, the view for input.
void CameraManager::DisconnectView()
{
    CameraView* const view = cameraView.Get();
    view->OnEnterCloseShot.Remove(this);
    view->OnLeaveCloseShot.Remove(this);

    InputManager* const input = AppFacade::inputManager.Get();
    if (!input) return;
    input->eventInGameCameraDragStart.Remove(view);
    input->eventInGameCameraDrag.Remove(view);
    input->eventInGameCameraDragEnd.Remove(view);
    input->eventInGamePhotographYDrag.Remove(view);
    input->eventInGamePhotographRightZDrag.Remove(view);
    input->eventInGamePhotographLeftZDrag.Remove(view);
    input->eventInGameCameraZoom.Remove(view);
    input->eventInGameCameraSetPosition.Remove(view);
}

void CameraManager::OnEnterCloseShot()
{
    if (const auto me = AppFacade::me()) me->OnEnterCloseShot();
}

void CameraManager::OnExitCloseShot()
{
    if (const auto me = AppFacade::me()) me->OnExitCloseShot();
}

// The old group is released first, so at most one is held. If loading fails, areaGroup stays null
// and UpdateCameraArea does nothing.
void CameraManager::LoadCameraAreaConfig(std::string_view config)
{
    UnloadCameraAreaConfig();
    areaGroup = AppFacade::resManager->LoadAsset<Game::CameraDistanceAreaGroup>(config, LoadSessionKey::InvalidKey);
    if (areaGroup) areaGroup->OnStart();
}

void CameraManager::UnloadCameraAreaConfig()
{
    if (AppFacade::resManager) AppFacade::resManager->UnloadAsset(areaGroup, LoadSessionKey::InvalidKey);
    areaGroup = nullptr;
}

void CameraManager::UpdateCameraArea()
{
    // After a poll at 10.0 s, a call at 10.4 s returns here and one at 10.5 s polls again. Loading
    // a group doesn't reset the stamp, so its first poll may come up to half a second later.
    if (!areaGroup || Time::time - areaUpdateTimeStamp < AREA_UPDATE_INTERVAL) return;
    areaUpdateTimeStamp = Time::time;
    areaGroup->OnUpdate();
}

void CameraManager::Describe(TypeBuilder<CameraManager>& t)
{
    t.Name("Draxen.Manager.CameraManager").Base<DZ::Core::BaseManager>();
    t.Property("worldCamera", &CameraManager::worldCamera, &CameraManager::SetWorldCamera);
    t.Method("InvokeCameraJumpEvent", &CameraManager::InvokeCameraJumpEvent);
    t.Method("SetCameraViewEnable", &CameraManager::SetCameraViewEnable);

    t.Method("PlayVirtualCameraAnimation", &CameraManager::PlayVirtualCameraAnimation);
    t.Method("StopVirtualCameraAnimation", &CameraManager::StopVirtualCameraAnimation);
    t.Method("PlayVirtualCameraFlyShow", &CameraManager::PlayVirtualCameraFlyShow);
    t.Method("StopVirtualCameraFlyShow", &CameraManager::StopVirtualCameraFlyShow);
    t.Method("ClearVirtualCamera", &CameraManager::ClearVirtualCamera);

    t.Method("HideLayer", &CameraManager::HideLayer);
    t.Method("ShowLayer", &CameraManager::ShowLayer);
    t.Method("ClearHideLayers", &CameraManager::ClearHideLayers);
    t.Method("IsLayerCulling", &CameraManager::IsLayerCulling);
    t.Method("GetLayerControl", &CameraManager::GetLayerControl);

    t.Method("LoadRig", &CameraManager::LoadRig);
    t.Method("UnloadRig", &CameraManager::UnloadRig);
    t.Method("RefreshRigBlendTime", &CameraManager::RefreshRigBlendTime);
    t.Method("ClearRigInput", &CameraManager::ClearRigInput);

    DescribeFollowOperations(t);
    DescribePlayerOperations(t);
    DescribeModesOperations(t);
    DescribeQueries(t);
    DescribeVirtualOperations(t);
}

static const Registered<CameraManager> registered;

}
