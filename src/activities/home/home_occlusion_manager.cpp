/*
 * Hides furniture that is covered by other things, by testing its bounds on the GPU against a
 * depth pyramid. The registry of objects is shared by all managers, but only the one in `instance`
 * works on it. `LateUpdate` drives the states: `Evaluate` decides whether testing pays, and
 * `StartOcclusion` opens the pyramid and, once that is active, fills a command buffer that the
 * world camera runs. The answers come back later through `OnQueryRequestDone`, which matches them
 * to the objects by the result buffer's number. Whenever testing stops, the current manager shows
 * every object again.
 */
#include "activities/home/home_occlusion_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/textures/readback.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"

#include <cstring>

namespace Draxen::Home
{

using enum OcclusionState;
using Manager::CameraManager;

namespace
{

// `AttachTo` adds and removes the buffer under this same event; the two must agree, or the buffer
// would stay on the old camera.
constexpr CameraEvent QUERY_EVENT = CameraEvent::BeforeForwardAlpha;
static_assert(sizeof(Bounds) == 24, "the kernel reads centre and extents as six floats");

void Release(Held<ComputeBuffer>& buffer)
{
    if (buffer) buffer->Release();
    buffer = nullptr;
}

template <class Element>
void Grow(Held<ComputeBuffer>& buffer, int count)
{
    // A buffer that is large enough is kept; a larger one starts without the old contents.
    if (buffer && buffer->count >= count) return;
    Release(buffer);
    buffer = Make<ComputeBuffer>(count, static_cast<int>(sizeof(Element)));
}

TargetId SceneDepthOf(const Camera& camera)
{
    const auto targets = camera.gameObject().GetComponent<RenderPipeline::SceneRenderTarget>();
    if (targets && targets->GetDepthTarget()) return targets->GetDepthTarget();
    return TargetId::DisplayDepth;
}

}

// ---- The registry

void HomeOcclusionManager::AddObject(int id, GameObject* object)
{
    UpdateObject(homeObjects[id], object, false);
}

bool HomeOcclusionManager::UpdateObject(int id, bool onlyBounds)
{
    HomeObject* const record = homeObjects.Find(id);
    if (record) UpdateObject(*record, record->obj, onlyBounds);
    return record != nullptr;
}

void HomeOcclusionManager::UpdateObject(HomeObject& record, Ref<GameObject> object, bool onlyBounds)
{
    // `validObjectCount` must equal the number of valid records. As the update can change validity
    // either way, the record is counted out before it and in after it: of 5 valid ones, one that
    // loses its renderers leaves 4.
    if (record.isValid()) --validObjectCount;
    record.Update(object, onlyBounds);
    if (record.isValid()) ++validObjectCount;
    objectsChanged = true;
}

bool HomeOcclusionManager::RemoveObject(int id)
{
    HomeObject* const record = homeObjects.Find(id);
    if (!record) return false;
    if (record->isValid()) --validObjectCount;
    // Must come before the removal; afterwards no record would be left to uncover the renderers.
    record->SetVisible(true);
    homeObjects.Remove(id);
    objectsChanged = true;
    return true;
}

void HomeOcclusionManager::ResetAllObjects()
{
    for (auto& [id, record] : homeObjects) record.SetVisible(true);
}

// ---- On and off

void HomeOcclusionManager::SetOcclusionQueryActive(bool active)
{
    // Kept even without an instance, for `OnEnable` to apply. Switching on moves just a disabled
    // manager, so one that is running isn't restarted.
    occlusionQueryActive = active;
    if (!instance) return;
    if (!active)
        instance->DisableHizDepthOcclusion(OcclusionDisabled);
    else if (instance->state == OcclusionDisabled)
        instance->state = PrepareOcclusion;
}

bool HomeOcclusionManager::IsHizDepthOcclusionActive()
{
    return hizDepthOcclusionActive && HizDepthDrawer::supportHizDepth() && HizDepthDrawer::main;
}

void HomeOcclusionManager::OnEnable()
{
    // The manager enabled last takes over. This has to precede `SetOcclusionQueryActive`, which
    // acts on `instance`.
    instance = this;
    for (const auto& [id, record] : homeObjects) {
        if (!record.obj) RemoveObject(id);  // of a home that the scripts left by a restart
    }
    SetOcclusionQueryActive(occlusionQueryActive);
    objectsChanged = true;
    if (const auto& game = AppFacade::gameManager) {
        occlusionQueryActive = game->GetGameConfig(GameConfig::CONFIG_ENABLE_HOME_OCCLUSION);  // read by the next `OnEnable`
        hizDepthOcclusionActive = game->GetGameConfig(GameConfig::CONFIG_ENABLE_HOME_HIZ_DEPTH_OCCLUSION);
    }
}

void HomeOcclusionManager::OnDisable()
{
    queryData = {};
    // Needs `instance` to be still set, or it would neither close the pyramid nor show the
    // objects. `AttachTo` in turn needs the command buffer to take it off the camera, so that is
    // dropped afterwards.
    DisableHizDepthOcclusion(OcclusionDisabled);
    AttachTo(nullptr);
    checkCommandBuffer = nullptr;
    if (instance == this) instance = nullptr;
}

void HomeOcclusionManager::LateUpdate()
{
    if (!instance) OnEnable();  // the home that came after this one has gone
    // A manager that was replaced gives up its buffers but stays ready to prepare anew.
    if (instance != this) return DisableHizDepthOcclusion(PrepareOcclusion);
    if (state == OcclusionDisabled) return;
    if (checkCommandBuffer) AttachTo(CameraManager::worldCamera());

    if (state == DispatchHizDepthOcclusion) return StartOcclusion();
    // While asleep, only a change in the registry leads to a new evaluation.
    if (state == OcclusionSleeping && !objectsChanged) return;
    // With unchanged objects it dispatches anew each frame. Changed objects, or a pyramid that was
    // switched off, lead on to `Evaluate`, which checks the count again.
    if (state == HizDepthOcclusionRunning && IsHizDepthOcclusionActive()) {
        Readback::Pump();
        if (!objectsChanged) return StartOcclusion();  // the world camera may have changed, and the pyramid with it
    }
    Evaluate();
}

void HomeOcclusionManager::AttachTo(Ref<Camera> camera)
{
    if (camera.Get() == targetCamera.Get()) return;
    if (targetCamera) targetCamera->RemoveCommandBuffer(QUERY_EVENT, checkCommandBuffer.Get());
    targetCamera = camera;
    if (targetCamera) targetCamera->AddCommandBuffer(QUERY_EVENT, checkCommandBuffer);
}

void HomeOcclusionManager::Evaluate()
{
    // Cleared before the decision, which takes in all changes up to now.
    objectsChanged = false;
    if (validObjectCount >= requireObjectCount && IsHizDepthOcclusionActive())
        StartOcclusion();
    else
        DisableHizDepthOcclusion(OcclusionSleeping);  // the home before this one may have hidden some
}

void HomeOcclusionManager::StartOcclusion()
{
    const Ref<HizDepthDrawer> pyramid = HizDepthDrawer::main;
    if (!pyramid) return;
    pyramid->OpenHizDepth(HizDepthDrawer::HizDepthHome);
    // Opening the pyramid needn't make it active at once. From `PrepareOcclusion` this is tried
    // again each frame; a running manager that loses the pyramid falls back to that state and
    // shows everything.
    if (pyramid->hizDepthActive()) {
        DispatchWithHizDepthOcclusion();
        state = HizDepthOcclusionRunning;
    } else if (state == HizDepthOcclusionRunning) {
        DisableHizDepthOcclusion(PrepareOcclusion);
    }
}

void HomeOcclusionManager::DisableHizDepthOcclusion(OcclusionState next)
{
    // The commands name the buffers released below, so they are cleared first. Answers that arrive
    // while testing is off are dropped by the state check in `OnQueryRequestDone`.
    if (checkCommandBuffer) checkCommandBuffer->Clear();
    Release(queryDataBuffer);
    for (Held<ComputeBuffer>& buffer : visibilityResultBuffer) Release(buffer);
    state = next;
    if (instance != this) return;  // the next home's has the pyramid and the objects
    if (HizDepthDrawer::main) HizDepthDrawer::main->CloseHizDepth(HizDepthDrawer::HizDepthHome);
    ResetAllObjects();
}

// ---- Queries

/// Fills `queryData`, and tells each record its place there or why it has none.
void HomeOcclusionManager::PrepareQueryIds()
{
    const Vector3 eye = targetCamera->transform().position();
    // The box is widened so that a camera whose near plane may cut into it counts as inside. With
    // a near plane at 0.3, extents of 1 become 1.31, and an eye 1.2 from the centre along an axis
    // is still within.
    const float margin = targetCamera->nearClip + 0.01f;
    const std::array<Plane, 6> frustum = targetCamera->FrustumPlanes();
    const auto ask = [&](HomeObject& record) {
        if (!record.isValid()) return HomeObject::QUERY_INVALID;
        if (std::ssize(queryData) >= MAX_QUERY_COUNT) return HomeObject::QUERY_OUT_OF_LIMIT;
        record.inFrustumView = Camera::Sees(frustum, record.bounds);
        // Such an object asks nothing and keeps the visibility it had.
        if (!record.inFrustumView) return HomeObject::QUERY_OUT_OF_FRUSTUM;
        if (Bounds{record.bounds.center, record.bounds.extents + Vector3::One * margin}.Contains(eye)) {
            // Shown at once, as without a query no answer would do it.
            record.SetVisible(true);
            return HomeObject::QUERY_CONTAINS_CAMERA;
        }
        queryData.push_back(record.bounds);
        return static_cast<int>(queryData.size()) - 1;
    };
    queryData.clear();
    // An object's place changes from one dispatch to the next, so it is stored for each result
    // buffer. An answer that comes frames later is then read with the places of its own dispatch.
    for (auto& [id, record] : homeObjects) record.queryIds[static_cast<size_t>(resultBufferId)] = ask(record);
}

void HomeOcclusionManager::DispatchWithHizDepthOcclusion()
{
    if (!checkCommandBuffer) {
        checkCommandBuffer = Make<CommandBuffer>("HomeOcclusionCulling");
        AttachTo(CameraManager::worldCamera());
    }
    CommandBuffer& commands = *checkCommandBuffer;
    // Cleared before the early returns, so that a frame without queries doesn't run the last one's
    // commands again.
    commands.Clear();
    const Ref<ComputeShader> shader = HizDepthDrawer::gpuCullingCS();
    if (!targetCamera || !shader) return;

    // Goes round, with 0 after 7, so a result buffer isn't used again until eight dispatches
    // later. `PrepareQueryIds` writes to this slot, so the step comes first.
    resultBufferId = (resultBufferId + 1) % HomeObject::QueryBufferCount;
    PrepareQueryIds();
    const int queryCount = static_cast<int>(queryData.size());
    if (queryCount < 1) return;

    Held<ComputeBuffer>& results = visibilityResultBuffer[static_cast<size_t>(resultBufferId)];
    // Rounding up saves new buffers when the count wavers: 5 queries make room for 8, which then
    // serves up to 8.
    Grow<Bounds>(queryDataBuffer, Mathx::NextPowerOfTwo(queryCount));
    Grow<float>(results, Mathx::NextPowerOfTwo(queryCount));
    queryDataBuffer->SetData(queryData);

    static const Readback::Done onDone = &OnQueryRequestDone;
    const int kernel = shader->FindKernel(CS_CULLING_KERNEL);
    commands.SetComputeBuffer(shader.Get(), kernel, "_AABBQueryDataBuffer"_id, queryDataBuffer.Get());
    commands.SetComputeBuffer(shader.Get(), kernel, "_VisibilityBuffer"_id, results.Get());
    commands.SetComputeInt(shader.Get(), "_InstanceCount"_id, queryCount);
    HizDepthDrawer::main->FillHizDepthParams(commands, *shader, kernel);
    commands.Dispatch(shader.Get(), kernel, queryCount, 1, 1);
    // The slot's number travels as the tag, by which the answer finds its `queryIds`.
    commands.RequestReadback(results.Get(), resultBufferId, onDone);
    commands.SetRenderTarget(TargetId::Current, SceneDepthOf(*targetCamera));
    Record("RequestAsyncReadback", resultBufferId);
}

void HomeOcclusionManager::OnQueryRequestDone(const Readback& request)
{
    if (!instance || instance->state != HizDepthOcclusionRunning || request.hasError) return;
    Record("OnQueryRequestDone", request.tag);
    const int length = static_cast<int>(request.data.size() / sizeof(float));
    for (auto& [id, record] : homeObjects) {
        if (!record.isValid()) continue;
        const int query = record.queryIds.at(static_cast<size_t>(request.tag));
        // It may have been hidden by an earlier answer, and without a query nothing else here
        // would show it.
        if (query == HomeObject::QUERY_OUT_OF_LIMIT) record.SetVisible(true);
        // Negative values are the reasons for having no query; apart from the limit above, they
        // leave the visibility as it is. The upper bound guards the read below.
        if (query < 0 || query >= length) continue;
        float answer;
        // The data is raw bytes, so the float is copied out instead of read through a cast
        // pointer.
        std::memcpy(&answer, &request.data[static_cast<size_t>(query) * sizeof answer], sizeof answer);
        record.SetVisible(answer != 0);
    }
}

void HomeOcclusionManager::Record(std::string_view what, int bufferId)
{
    if (!recordActive) return;
    const int renderedFrames = Time::frameCount;  // every frame is drawn
    // The text gathers in memory and reaches the disk in `EndRecord`.
    debugText +=
        Format("{0} {1}, {2}, {3}, {4}\n", what, bufferId, Time::frameCount, renderedFrames, Time::realtimeSinceStartup());
}

void HomeOcclusionManager::EndRecord()
{
    // Without a running record nothing is written, so a second call doesn't replace the log with
    // an empty one.
    if (!std::exchange(recordActive, false)) return;
    Utility::FileUtil::WriteText(Utility::PUtil::persistentDataPath() + "/_hiz_occlusion_debug.log",
                                 std::exchange(debugText, {}));
}

void HomeOcclusionManager::Describe(TypeBuilder<HomeOcclusionManager>& t)
{
    t.Name("Draxen.Home.HomeOcclusionManager").Base<Component>();
    t.Method("SetOcclusionQueryActive", &SetOcclusionQueryActive);
    t.Method("SetGpuQueryOcclusionActive", &SetGpuQueryOcclusionActive);
    t.Method("StartRecord", &StartRecord);
    t.Method("EndRecord", &EndRecord);
    t.Method("AddObject", &AddObject);
    // The cast picks the overload by id, as the name alone would be ambiguous.
    t.Method("UpdateObject", static_cast<bool (*)(int, bool)>(&UpdateObject));
    t.Method("RemoveObject", &RemoveObject);
}

static const Registered<HomeOcclusionManager> registered;

}
