/*
 * Drives the ray-tracing plug-in from scene load to the finished picture. A scene load starts a
 * count of frames, after which the objects are registered afresh and passes may run. Each pass,
 * made after the camera has rendered, sends changed objects first, then the camera and the lists
 * of ids, and the signals to update and render last. State is static and shared by both
 * components, so `IsHost` decides which of them does a step. Flags set from outside wait until an
 * update or a pass consumes them.
 */
#include "render/quality/ray_tracing/huawei_rt_core.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/transform.h"
#include "render/quality/ray_tracing/huawei_rt_core_plugin.h"
#include "render/quality/ray_tracing/rt_core_config.h"
#include "ui/framework/window_size_manager.h"

namespace Huawei
{

using namespace Draxen;
using namespace Const::LayerDefine;
using Native = HuaweiRTCorePlugin;

// Gives null when there is no world camera or when its name lacks "MainCamera", so callers must
// test the result.
static Ref<GameObject> MainCameraObject()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    return camera && camera->NameContains("MainCamera") ? &camera->gameObject() : nullptr;
}

void HuaweiRTCore::RefreshEnableRTForServer()
{
    enableRTForServer = AppFacade::gameManager->GetGameConfig(Const::GameConfig::CONFIG_ENABLE_RAY_TRACING);
    if (!enableRTForServer) return;
    Instance();
    RTCoreConfig::InitRTCoreConfig();
}

// Repeating the current choice does nothing, so the objects are not built twice. Buffers come
// before objects, because creating an object fills them.
void HuaweiRTCore::SetEnableRTForLua(bool enableRT)
{
    if (!enableRTForServer || !IsInRTScene() || enableRT == enableRTForLua) return;
    enableRTForLua = enableRT;
    if (enableRT) {
        InitBuffers();
        InitAllObjects(true);
        SendLightParamsToNative();
    } else {
        ClearAllObjects();
        ClearAllBuffers();
    }
}

bool HuaweiRTCore::IsSupportRT()
{
    return enableRTForServer && Native::Valid();
}

bool HuaweiRTCore::IsInRTScene()
{
    return RTCoreConfig::EnableRTSceneName.contains(GetCurrentScene());
}

const std::string& HuaweiRTCore::GetCurrentScene()
{
    return Scenes::active().name;
}

// `started` is shared, so once one component has succeeded, the other's start does nothing. If the
// plug-in is not valid, the flag stays false and a later start tries again.
void HuaweiRTCore::Start()
{
    if (!enableRTForServer || started) return;
    Native::Init();
    started = Native::Valid();
    if (started) InitBuffers();
}

// Also reached from `OnDestroy`. Clearing `started` lets the next `Start` initialise the plug-in
// again.
void HuaweiRTCore::OnResetInstance()
{
    if (!IsSupportRT()) return;
    ClearAllObjects();
    started = false;
}

void HuaweiRTCore::Update()
{
    if (!IsSupportRT()) return;
    // Comes before the test of the player's choice, so a scene load is taken note of even while
    // ray tracing is switched off.
    CheckSceneChanged();
    if (!enableRTForLua) return;
    // The host only looks after the camera's component. Screen size and waiting frames are left to
    // that component, so the wait does not advance until it exists.
    if (IsHost()) return CheckRTScript();
    SendScreenSizeToNative();
    CountWaitFrame();
}

void HuaweiRTCore::CheckSceneChanged()
{
    // The exchange consumes the flag, so one load is handled once, by whichever component updates
    // first.
    if (!std::exchange(sceneLoadFinish, false)) return;
    curScene = GetCurrentScene();
    if (const Ref<GameObject> camera = MainCameraObject()) rtComponent = camera->GetComponent<HuaweiRTCore>();
    timer = 0;
    shouldInit = IsInRTScene();
    if (shouldInit) {
        // Holds back the passes until `CountWaitFrame` has registered the new scene's objects.
        waitReady = false;
        Native::SendSceneIndex(Manager::GameManager::currentSceneId);
    } else {
        ClearAllObjects();
        ClearAllBuffers();
    }
}

void HuaweiRTCore::CheckRTScript()
{
    // Runs on each of the host's updates, so a camera that appears late still gets its component.
    // `curScene` is the name stored at the last handled load, not the one active now.
    if (rtComponent || !RTCoreConfig::EnableRTSceneName.contains(curScene)) return;
    if (const Ref<GameObject> camera = MainCameraObject()) rtComponent = camera->AddComponent<HuaweiRTCore>();
}

void HuaweiRTCore::CountWaitFrame()
{
    // The count must exceed the setting: with 10 configured, ten calls return here and the
    // eleventh builds the objects.
    if (!shouldInit || ++timer <= RTCoreConfig::defaults.DEFAULT_WAIT_FRAMES) return;
    ReInitAllObjects(true);
    waitReady = true;
    shouldInit = false;
    timer = 0;
}

// The order matters: old objects go first, and the buffers must have their sizes before the new
// objects are sent through them.
void HuaweiRTCore::ReInitAllObjects(bool containMainplayer)
{
    ClearAllObjects();
    InitBuffers();
    InitAllObjects(containMainplayer);
    SendLightParamsToNative();
}

void HuaweiRTCore::SendScreenSizeToNative()
{
    if (!IsInRTScene()) return;
    const auto window = AppFacade::winSizeManager;
    const auto width = static_cast<float>(window ? window->width : ScreenInfo::width);
    const auto height = static_cast<float>(window ? window->height : ScreenInfo::height);
    // The size is that of the scaled picture: a window of 2400 by 1080 with both scales at 0.5
    // gives 1200 by 540.
    const Vector2Int size{Mathx::ToInt(width * ScalableBuffers::scaleX), Mathx::ToInt(height * ScalableBuffers::scaleY)};
    // The exchange stores the new size and compares the old one, so an unchanged size is not sent
    // again.
    if (std::exchange(lastScreenSize, size) != size) Native::SendScreenSizeToNative(size.x, size.y);
}

// Sends the first directional light that lights layer 0, whose bit is the lowest of the culling
// mask, and stops there. If none fits, nothing is sent and the plug-in gets no new values.
void HuaweiRTCore::SendLightParamsToNative()
{
    const Native::ScopedTrace trace("SendLightParamsToNative");
    for (const Ref<Light>& light : Light::All()) {
        const bool lightsDefaultLayer = static_cast<int>(light->cullingMask) & 1;
        if (light->type != LightType::Directional || !lightsDefaultLayer) continue;
        const Vector3 angles = light->transform().eulerAngles();
        const float params[] = {angles.x, angles.y, light->color.r, light->color.g, light->color.b};
        return Native::SendLightParamsToNative(params);
    }
}

void HuaweiRTCore::OnPostRender()
{
    if (!EnableRTFinalState() || !waitReady || IsHost() || !IsInRTScene()) return;
    const Native::ScopedTrace trace("OnPostRender");
    // Leaving here keeps the weather and skin flags set, so the change is sent by a later pass
    // that does run.
    if (!CheckNeedRT()) return;
    ReCheckOldObjects();
    SendAllObjectsInfosToNative();
    // Cleared only after the whole walk, since the objects in it read the same flags.
    weatherChanged = skinColorChanged = false;
    // With no moving object the pass ends without a render signal. `objectsChanged` stays set, so
    // the lists go out with a later pass.
    if (changedObjCnt < 1) return;

    UpdateCameraInfo();
    SendBVHAndReflObjsListToNative();
    // Going from 5 moving objects to 6 asks for a new build; staying at 5 leaves it at the update
    // signal below.
    if (changedObjCnt != lastChangedObjCnt) Native::SendBuildBVHSignalToNative();
    Native::SendUpdateSignalToNative();
    Native::SendRenderSignalToNative();
}

// One visible reflecting object with a mesh renderer is enough. Skinned ones do not count here,
// and an empty table means no pass.
bool HuaweiRTCore::CheckNeedRT()
{
    for (const auto& [id, object] : reflObjects) {
        if (object->meshRenderer && object->meshRenderer->isVisible()) return true;
    }
    return false;
}

void HuaweiRTCore::SendAllObjectsInfosToNative()
{
    const Native::ScopedTrace trace("SendAllObjectsInfosToNative");
    // Keeps the last pass's count for the comparison in `OnPostRender`, then counts from zero;
    // `SendMovingObject` does the counting.
    lastChangedObjCnt = std::exchange(changedObjCnt, 0);
    // Ids are gathered and removed after the loop, so that the table is not changed while it is
    // being walked.
    std::vector<int> broken;
    for (const auto& [id, object] : allObjects) {
        if (!object->obj) continue;
        const int layer = object->obj->layer;
        if (!object->isMainPlayer && layer != LAYER_MAIN_PLAYER && !object->objectChanged && !weatherChanged) continue;
        if (object->Validate() != ObjectState::RIGHT) {
            broken.push_back(id);
            objectsChanged = true;
            continue;
        }
        // The mark stays when the object later moves to another layer. That is how a player moved
        // to `LAYER_HIDE_ENTITY` still passes the filter above and gets hidden in the plug-in.
        if (layer == LAYER_MAIN_PLAYER) object->isMainPlayer = true;
        if (layer == LAYER_MAIN_PLAYER || layer == LAYER_HIDE_ENTITY) SendMovingObject(object, id);
        SendChangedMaterials(*object, id);
    }
    ResendInvalidTextures();
    for (const int id : broken) {
        // Must come before `Unregister`, while the object can still be found by its id.
        needCheckObjects.Set(id, allObjects.Get(id));
        Unregister(id);
    }
}

void HuaweiRTCore::SendMovingObject(const std::shared_ptr<RTObject>& object, int id)
{
    const bool isActive = object->obj->activeInHierarchy();
    const Ref<SkinnedMeshRenderer> skin = object->skinnedMeshRenderer;
    if (!isActive || object->obj->layer == LAYER_HIDE_ENTITY || (skin && !skin->enabled()))
        Native::SetObjectHideToNative(id, true);
    if (object->isFace) SendFace(object, id);

    if (object->meshRenderer) {
        // Counted even when inactive, so that the pass goes on and the hiding reaches the picture.
        ++changedObjCnt;
        Native::SendObjectMatrixToNative(isActive ? object->obj->transform().localToWorld() : Matrix4{}, id);
    } else if (skin) {
        ++changedObjCnt;
        SendObjectBonesToNative(*object, id);
    }
}

/// Blend shapes count only in close-ups. On entering one, the next pass creates the face again before its weights flow.
void HuaweiRTCore::SendFace(const std::shared_ptr<RTObject>& face, int id)
{
    // Outside close-ups the count of zero turns the shapes off, and the reset flag makes the next
    // close-up create the face again.
    if (!enterCloseShot && !enterPhotographMode) {
        Native::SendBlendShapeCount(0, id);
        faceReFreshed = false;
    } else if (!std::exchange(faceReFreshed, true)) {
        needCheckObjects.Set(id, face);
    } else {
        const int count = static_cast<int>(face->mesh->blendShapes.size());
        const Ref<SkinnedMeshRenderer> skin = face->skinnedMeshRenderer;
        buffers.targetWeights.clear();
        for (int shape = 0; shape < count; ++shape) buffers.targetWeights.push_back(skin ? skin->GetBlendShapeWeight(shape) : 0);
        Native::SendBlendShapeCount(count, id);
        Native::SendBlendShapeTargetWeight(buffers.targetWeights.data(), count, id);
    }
}

void HuaweiRTCore::SendChangedMaterials(RTObject& object, int id)
{
    // The first object with "face" in its name takes the flag, so later ones are not marked by it.
    if (needRefreshFace && object.obj->NameContains("face")) {
        object.objectChanged = true;
        needRefreshFace = false;
    }
    if (skinColorChanged && (object.obj->NameContains("body") || object.obj->NameContains("face"))) object.objectChanged = true;
    // The exchange stands first so that the object's own flag is cleared even when the weather
    // alone would cause the sending.
    if (std::exchange(object.objectChanged, false) || weatherChanged) SendObjectMaterialsToNative(object, id);
}

void HuaweiRTCore::ResendInvalidTextures()
{
    const int capacity = static_cast<int>(buffers.invalidIds.size());
    // The plug-in fills the buffer with ids and returns their number. The clamp keeps the span
    // inside the buffer: with room for 64, an answer of 70 becomes 64 and -1 becomes 0.
    const int count = std::clamp(Native::CheckObjTextureValidFromNative(buffers.invalidIds.data(), capacity), 0, capacity);
    for (const int id : std::span(buffers.invalidIds).first(static_cast<size_t>(count))) {
        const std::shared_ptr<RTObject> object = allObjects.Get(id);
        if (!object) continue;
        // These materials are sent right here, so a pending change need not send them again in the
        // next pass.
        object->objectChanged = false;
        SendObjectMaterialsToNative(*object, id);
    }
}

void HuaweiRTCore::UpdateCameraInfo()
{
    const Native::ScopedTrace trace("UpdateCameraInfo");
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera) return;
    CameraInfo info;
    const Transform& eye = camera->transform();
    info.UpdateInfo(eye.position(), eye.eulerAngles(), camera->worldToCamera(), camera->projectionMatrix());
    Native::SendCameraInfosToNative(&info);
}

void HuaweiRTCore::SendBVHAndReflObjsListToNative()
{
    const Native::ScopedTrace trace("SendBVHAndReflObjsListToNative");
    // The lists are sent whole rather than as differences, and only after objects came or went.
    if (!objectsChanged) return;
    // Each list needs a buffer of its own, because both pointers are in use in the same call.
    const auto idsOf = [](const Table& table, std::vector<int>& ids) {
        ids.clear();
        for (const auto& [id, object] : table) ids.push_back(id);
        return ids.data();
    };
    Native::SendBVHAndReflObjsToNative(idsOf(bvhObjects, buffers.bvhIds), bvhObjects.Count(), idsOf(reflObjects, buffers.reflIds),
                                       reflObjects.Count());
    Native::SendBuildBVHSignalToNative();
    objectsChanged = false;
}

void HuaweiRTCore::Describe(TypeBuilder<HuaweiRTCore>& t)
{
    using T = HuaweiRTCore;
    t.Name("Huawei.HuaweiRTCore").Base<Component>();
    t.Property("Instance", &T::Instance, nullptr);
    t.Method("RefreshEnableRTForServer", &T::RefreshEnableRTForServer);
    t.Method("SetEnableRTForLua", &T::SetEnableRTForLua);
    t.Method("IsSupportRT", &T::IsSupportRT);
    t.Method("EnableRTFinalState", &T::EnableRTFinalState);
    t.Method("IsInRTScene", &T::IsInRTScene);
    t.Method("GetCurrentScene", &T::GetCurrentScene);
    t.Method("OnResetInstance", &T::OnResetInstance);
    // These wrappers ignore the instance they are given and call the static methods.
    t.Method("OnGameObjectCreate", [](T&, GameObject* object) { OnGameObjectCreate(object); });
    t.Method("OnGameObjectCreateNoClear", [](T&, GameObject* object) { OnGameObjectCreateNoClear(object); });
    t.Method("OnGameObjectDelete", [](T&, GameObject* object) { OnGameObjectDelete(object); });
    t.Method("ReInitAllObjects", [](T&, bool containMainplayer) { ReInitAllObjects(containMainplayer); });
    t.Method("InitRTObjectsInScene", [](T&) { InitRTObjectsInScene(); });
    t.Method("ClearAllObjects", [](T&) { ClearAllObjects(); });
    // Scripts write these shared flags directly; the effect comes with the next update or pass
    // that reads them.
    t.Field("enterCloseShot", &T::enterCloseShot);
    t.Field("enterPhotographMode", &T::enterPhotographMode);
    t.Field("sceneLoadFinish", &T::sceneLoadFinish);
    t.Field("needRefreshFace", &T::needRefreshFace);
    t.Field("skinColorChanged", &T::skinColorChanged);
    t.Field("weatherChanged", &T::weatherChanged);
}

static const Registered<HuaweiRTCore> registered;

}
