/*
 * Draws a frame: takes the cameras in order of depth and brings each through culling, visibility
 * callbacks, sorting and drawing, with command buffers run at set stages between. One `Work`
 * carries a camera's results from `Cull` through `Announce` and `Collect` to `Draw`, so those
 * calls depend on that order. Targets and matrices live in the shared `CommandExecutor`, whose
 * state is put back after each camera. The list of seen renderers outlasts cameras and frames, so
 * that `NoticeHidden` can tell what has gone out of sight. A static object at the end hooks the
 * work into the frame loop.
 */
#include "host/render/drawing/frame_renderer.h"

#include "host/device/log.h"
#include "host/object/lent.h"
#include "host/object/prefetch.h"
#include "host/render/camera.h"
#include "host/render/camera_layer.h"
#include "host/render/command_buffer.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/drawing/depth_picture.h"
#include "host/render/drawing/mesh_queue.h"
#include "host/render/drawing/motion_picture.h"
#include "host/render/drawing/sun_shadow.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/render_settings.h"
#include "host/render/renderer.h"
#include "host/render/textures/readback.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr int LastOpaqueQueue = 2500, TransparentQueue = 3000;

// `Announce` adds a renderer when its `seen` flag turns on, and `NoticeHidden` takes it out as it
// turns the flag off. The vector is never destroyed, so no destructor of its entries runs at exit.
std::vector<Ref<Renderer>>& Seen()
{
    static std::vector<Ref<Renderer>>& seen = *new std::vector<Ref<Renderer>>;
    return seen;
}

}

/// A slot of a renderer, a queued mesh or a layer, with what decides its turn.
struct FrameRenderer::Item {
    const Renderer* renderer = nullptr;  // none: a queued mesh
    Material* material = nullptr;        // none: a layer
    const Mesh* mesh = nullptr;          // the renderer's
    int subMesh = 0;
    int slot = 0;  // or the place in the queue, or among the layers
    int queue = TransparentQueue, sortingLayer = 0, sortingOrder = 0, subQueue = 0;
    float distance = 0;
    int32_t number = 0;  // objects made earlier come first

    // Nearest first within a queue, so that near surfaces can hide far ones before those are
    // shaded. The queue outranks distance: queue 2000 at distance 9 comes before queue 2450 at
    // distance 1. Sorting layers have no say here.
    static bool InFront(const Item& a, const Item& b)
    {
        if (a.queue != b.queue) return a.queue < b.queue;
        if (a.distance != b.distance) return a.distance < b.distance;
        return Earlier(a, b);
    }
    // Farthest first within a queue, since blending needs what lies behind to be there already.
    // Sorting layer and order outrank both queue and distance: an item of order 1 at distance 50
    // is drawn over one of order 0 at distance 2.
    static bool Behind(const Item& a, const Item& b)
    {
        if (a.sortingLayer != b.sortingLayer) return a.sortingLayer < b.sortingLayer;
        if (a.sortingOrder != b.sortingOrder) return a.sortingOrder < b.sortingOrder;
        if (a.queue != b.queue) return a.queue < b.queue;
        if (a.distance != b.distance) return a.distance > b.distance;
        if (a.subQueue != b.subQueue) return a.subQueue < b.subQueue;
        return Earlier(a, b);
    }
    // Settles ties, because the sorts used here aren't stable and equal items could otherwise swap
    // places from frame to frame. Slots of one renderer share a number and keep their own order.
    static bool Earlier(const Item& a, const Item& b) { return a.number != b.number ? a.number < b.number : a.slot < b.slot; }
};

/// What one camera draws.
struct FrameRenderer::Work {
    struct Visible {
        Renderer* renderer;
        Vector3 center;
    };
    std::array<Plane, 6> planes;
    std::vector<Renderer*> candidates;  // on the camera's layers
    std::vector<Visible> visible;
    Matrix4 view;
    bool isByDepth = false;  // else by distance
    std::vector<Item> opaque, transparent;

    // Queue 2500 still counts as opaque, 2501 is transparent. Layers keep the default of 3000 and
    // so end up among the transparent items.
    void Add(const Item& item) { (item.queue <= LastOpaqueQueue ? opaque : transparent).push_back(item); }
    float DistanceTo(Vector3 center) const
    {
        // In view space the camera looks along negative z, hence the sign. The squared length
        // saves a root and sorts the same. A center seen at (3, 0, -4) gives 4 by depth and 25 by
        // distance; the two don't mix, since `isByDepth` is set once before the items are
        // collected.
        const Vector3 seen = view.TransformPoint(center);
        return isByDepth ? -seen.z : seen.SquaredLength();
    }
};

void FrameRenderer::RenderFrame()
{
    ScalableBuffers::inThisFrame = {ScalableBuffers::scaleX, ScalableBuffers::scaleY};
    static auto& cameras = *new std::vector<Ref<Camera>>;
    // The loop walks its own list, since callbacks may make or end cameras meanwhile. Being
    // static, it keeps its storage for the next frame.
    cameras = Camera::All();
    std::sort(cameras.begin(), cameras.end(), [](const Ref<Camera>& a, const Ref<Camera>& b) {
        // With equal depth the camera made earlier renders first: id -4 comes before id -10.
        return a->depth != b->depth ? a->depth < b->depth : a.Id() > b.Id();  // ids count down
    });
    for (const Ref<Camera>& camera : cameras) {
        // Asked at the camera's turn and not before the loop, since a callback of an earlier
        // camera may have ended this one or switched it off.
        if (!camera || !camera->IsActiveAndEnabled()) continue;
        if (camera->targetDisplay && !camera->colorTarget_.texture) continue;
        Log::Guard([&] { Render(*camera); });
    }
    // Waits for the last camera: a renderer that any of them saw in this frame still counts as
    // visible.
    NoticeHidden();
    // Each camera goes through the queue anew and its items hold places in it, so it can be
    // emptied only after the last one.
    MeshQueue::Get().Clear();
    RenderTexture::TrimPool();
}

void FrameRenderer::Render(Camera& camera)
{
    CommandExecutor& executor = CommandExecutor::Get();
    const CommandExecutor::Scope scope(executor);
    const Lent<Work> lent;  // a callback may render another camera
    Work& work = *lent;
    executor.state.camera = &camera;
    executor.state.stage = CameraEvent::None;
    executor.state.buffer = {};

    Log::Raise(Camera::beginRendering, camera);
    Tell(camera, Hooks::OnPreCull, &Component::OnPreCull);
    Log::Raise(Camera::onPreCull, camera);
    // Comes after the callbacks above, so a camera that they move or whose mask they change is
    // culled by its new values.
    Cull(camera, work);
    Announce(work);
    SunShadow::Draw(camera);

    Tell(camera, Hooks::OnPreRender, &Component::OnPreRender);
    Log::Raise(Camera::onPreRender, camera);
    // Target and matrices are read after `OnPreRender`, so changes it makes to the camera still
    // count. They must be set before `BindTarget`, which names its targets only as the camera's.
    executor.state.cameraColor = {camera.colorTarget_.texture.Get()};
    executor.state.cameraDepth = {camera.depthTarget_.texture.Get()};
    executor.state.view = camera.worldToCamera();
    executor.state.projection = camera.projectionMatrix();
    BindTarget(camera);
    // `Depth` keeps the color that earlier cameras left, and `Nothing` keeps everything. `Sky`
    // clears the color too, so the background color remains if there is no sky material.
    if (camera.clearFlags != CameraClear::Nothing)
        executor.Clear({camera.clearFlags != CameraClear::Depth, true, camera.backgroundColor});
    Collect(camera, work);

    RunBuffers(camera, CameraEvent::BeforeForwardOpaque);
    Draw(camera, work.opaque);
    if (MotionPicture::Begin(camera)) {
        // Queued meshes have no renderer and are left out of the motion picture. Afterwards the
        // camera's target is bound again for the buffers and the transparent items.
        for (const Item& item : work.opaque) {
            if (item.renderer) MotionPicture::Draw(*item.renderer, item.subMesh);
        }
        BindTarget(camera);
    }
    RunBuffers(camera, CameraEvent::AfterForwardOpaque);  // also how near hair is, which is drawn later
    // Taken once the opaque items and their buffers are done, so that what is drawn later can read
    // their depth. It is declared after `scope` and therefore ends first: the global texture is
    // put back before the temporaries go.
    const DepthPicture depth(camera);
    // Between opaque and transparent items, because the latter blend with the sky behind them.
    if (camera.clearFlags == CameraClear::Sky && RenderSettings::skyMaterial) {
        executor.DrawPicture(nullptr, {0, 0, 1, 1}, camera.pixelRect(), RenderSettings::skyMaterial.Get(), 0);
    }
    RunBuffers(camera, CameraEvent::AfterSkybox);
    RunBuffers(camera, CameraEvent::AfterImageEffectsOpaque);
    RunBuffers(camera, CameraEvent::BeforeForwardAlpha);
    Draw(camera, work.transparent);
    RunBuffers(camera, CameraEvent::AfterForwardAlpha);

    // What they draw is still part of the scene that the image effects take up.
    Tell(camera, Hooks::OnPostRender, &Component::OnPostRender);
    Log::Raise(Camera::onPostRender, camera);
    RunBuffers(camera, CameraEvent::BeforeImageEffects);
    RunBuffers(camera, CameraEvent::AfterImageEffects);
    Log::Raise(Camera::endRendering, camera);
}

void FrameRenderer::Tell(const Camera& camera, uint64_t hook, void (Component::*function)())
{
    camera.gameObject().VisitHooked(hook, [&](Component& component) {
        // Checked inside the visit, so a component that an earlier callback switched off is no
        // longer told.
        if (component.IsActiveAndEnabled()) Log::Guard([&] { (component.*function)(); });
    });
}

/// The camera's own target and pixels again, whatever buffers have set.
void FrameRenderer::BindTarget(const Camera& camera)
{
    CommandExecutor& executor = CommandExecutor::Get();
    TargetId depth(TargetId::CameraTarget);
    // Both ids say `CameraTarget`; this flag alone tells the depth part from the color.
    depth.isDepth = true;
    executor.SetRenderTarget(TargetId::CameraTarget, depth);
    executor.SetViewport(camera.pixelRect());
}

void FrameRenderer::Cull(const Camera& camera, Work& work)
{
    work.planes = camera.FrustumPlanes();
    work.candidates.clear();
    // The layer test goes first as it needs just one field, and spares the rest the cost of bounds
    // and planes.
    const auto choose = [&](Renderer* renderer) {
        if (camera.cullingMask.Contains(renderer->gameObject().layer)) work.candidates.push_back(renderer);
    };
    // The functions after `choose` fetch memory for entries further ahead. They go in steps
    // because the game object can be reached only through a renderer that is already in the cache.
    WalkAhead(
        Renderer::All(), choose, [](const Renderer* renderer) { Prefetch<Component>(renderer); },
        [](const Renderer* renderer) { Prefetch(&renderer->gameObject().layer); });
    work.visible.clear();
    const auto look = [&](Renderer* renderer) {
        const Bounds bounds = renderer->bounds();
        if (Camera::Sees(work.planes, bounds)) work.visible.push_back({renderer, bounds.center});
    };
    WalkAhead(
        work.candidates, look, [](const Renderer* renderer) { Prefetch(renderer); },
        [](const Renderer* renderer) { Prefetch(&renderer->transform()); },
        [](const Renderer* renderer) {
            if (const Transform* const parent = renderer->transform().parent()) Prefetch(parent);
        });
}

void FrameRenderer::Announce(Work& work)
{
    const auto announce = [](const Work::Visible& visible) {
        Renderer& renderer = *visible.renderer;
        // The stamp is renewed by each camera that sees the renderer, and `NoticeHidden` compares
        // it with the current frame.
        renderer.seenInFrame = Time::frameCount;
        if (!renderer.seen) {
            // Set before the callbacks: one of them may render another camera, which would
            // otherwise announce and list the same renderer again.
            renderer.seen = true;
            Seen().push_back(&renderer);
            renderer.gameObject().VisitHooked(Hooks::OnBecameVisible,
                                              [](Component& c) { Log::Guard([&] { c.OnBecameVisible(); }); });
        }
        renderer.gameObject().VisitHooked(Hooks::OnWillRenderObject, [](Component& c) {
            if (c.enabled()) Log::Guard([&] { c.OnWillRenderObject(); });
        });
    };
    WalkAhead(
        work.visible, announce,
        [](const Work::Visible& visible) {
            Prefetch<Component>(visible.renderer);
            Prefetch(&visible.renderer->seenInFrame);
        },
        [](const Work::Visible& visible) {
            Prefetch(reinterpret_cast<const char*>(&visible.renderer->gameObject() + 1) - 1);  // its hooks stand at its end
        });
}

void FrameRenderer::NoticeHidden()
{
    constexpr size_t Ahead = 8;  // as `WalkAhead` does, which can't walk a list that shrinks
    auto& seen = Seen();
    // The last entry fills the gap and `i` stays, so that the moved one is tested too. With A, B,
    // C and A hidden, the list becomes C, B and C is next. Order doesn't matter in this list.
    for (size_t i = 0; i < seen.size();) {
        if (i + Ahead < seen.size()) {
            if (const Renderer* const next = seen[i + Ahead].Get()) Prefetch(&next->seenInFrame);
        }
        Renderer* const renderer = seen[i].Get();
        // Entries whose renderer has ended fall through as well: they are dropped, but there is
        // nobody left to tell.
        if (renderer && renderer->seenInFrame == Time::frameCount) {
            ++i;
            continue;
        }
        seen[i] = seen.back();
        seen.pop_back();
        if (!renderer) continue;
        // Flag and list are settled before the callbacks run, so a renderer that comes into sight
        // again is announced afresh.
        renderer->seen = false;
        renderer->gameObject().VisitHooked(Hooks::OnBecameInvisible,
                                           [](Component& c) { Log::Guard([&] { c.OnBecameInvisible(); }); });
    }
}

void FrameRenderer::Collect(const Camera& camera, Work& work)
{
    work.opaque.clear();
    work.transparent.clear();
    // View and measure must be set before the three collectors, which all call `DistanceTo`.
    // `AsProjection` measures by depth for an orthographic camera and by distance for a
    // perspective one.
    work.view = camera.worldToCamera();
    work.isByDepth = camera.transparencySort == TransparencySort::AsProjection
                         ? camera.orthographic
                         : camera.transparencySort == TransparencySort::Depth;
    CollectRenderers(work);
    CollectMeshes(camera, work);
    CollectLayers(camera, work);
    std::ranges::sort(work.opaque, [](const Item& a, const Item& b) { return Item::InFront(a, b); });  // inlined, unlike pointers
    std::ranges::sort(work.transparent, [](const Item& a, const Item& b) { return Item::Behind(a, b); });
}

void FrameRenderer::CollectRenderers(Work& work)
{
    const auto add = [&work](const Work::Visible& visible) {
        const auto& [renderer, center] = visible;
        if (renderer->place < 0 || renderer->shadowCastingMode == ShadowCasting::ShadowsOnly)
            return;  // switched off by a callback
        // One item serves all slots: sorting values are worked out once, and the loop changes only
        // slot, material, queue and submesh before adding a copy. With three slots and the middle
        // one empty, slots 0 and 2 are added. Ids count down, so the negated id grows with each
        // new object.
        Item item{.renderer = renderer,
                  .mesh = renderer->mesh(),
                  .sortingLayer = renderer->sortingLayerId,
                  .sortingOrder = renderer->sortingOrder,
                  .subQueue = renderer->subQueue(),
                  .distance = work.DistanceTo(renderer->hasSortCenter ? renderer->sortCenter_ : center),
                  .number = -renderer->Id()};
        for (; item.slot < renderer->materialCount(); ++item.slot) {
            item.material = renderer->materials_[static_cast<size_t>(item.slot)].Get();
            if (!item.material || renderer->IsExcluded(item.slot)) continue;
            item.queue = item.material->renderQueue();
            item.subMesh = renderer->SubMeshOf(item.slot);
            work.Add(item);
        }
    };
    WalkAhead(
        work.visible, add, [](const Work::Visible& visible) { Prefetch(visible.renderer); },
        [](const Work::Visible& visible) { Prefetch(visible.renderer->materials_.data()); },
        [](const Work::Visible& visible) {
            if (visible.renderer->materialCount()) Prefetch(visible.renderer->materials_[0].Get());
        });
}

void FrameRenderer::CollectMeshes(const Camera& camera, Work& work)
{
    const auto& meshes = MeshQueue::Get().entries;
    for (size_t i = 0; i < meshes.size(); ++i) {
        const MeshQueue::Entry& queued = meshes[i];
        Material* material = queued.material.Get();
        if (!material || !queued.mesh || queued.shadows == ShadowCasting::ShadowsOnly) continue;
        // The id is tested apart from the pointer: an entry meant for one camera is skipped by the
        // others even when its own has ended and `Get` finds none.
        if (!camera.cullingMask.Contains(queued.layer) || (queued.camera.Id() && queued.camera.Get() != &camera)) continue;
        if (!Camera::Sees(work.planes, queued.bounds)) continue;
        // Without a renderer, `slot` holds the place in the queue, by which `Draw` finds the entry
        // again. The highest number puts queued meshes behind renderers at equal distance, and
        // among themselves in the order of queueing.
        work.Add({.material = material,
                  .slot = static_cast<int>(i),
                  .queue = material->renderQueue(),
                  .distance = work.DistanceTo(queued.bounds.center),
                  .number = INT32_MAX});
    }
}

void FrameRenderer::CollectLayers(const Camera& camera, Work& work)
{
    for (size_t i = 0; i < CameraLayer::all.size(); ++i) {
        CameraLayer::Turn turn;
        if (!CameraLayer::all[i]->IsSeenBy(camera, turn)) continue;
        // Neither renderer nor material is set, which is how `Draw` recognises a layer; `slot` is
        // its place in `CameraLayer::all`.
        work.Add({.slot = static_cast<int>(i),
                  .sortingLayer = turn.sortingLayer,
                  .sortingOrder = turn.sortingOrder,
                  .distance = work.DistanceTo(turn.center),
                  .number = turn.number});
    }
}

/// Who fades shows only his outside: how near all his parts are is drawn before the first of them.
void FrameRenderer::Draw(const Camera& camera, const std::vector<Item>& items)
{
    CommandExecutor& executor = CommandExecutor::Get();
    const MeshQueue& queue = MeshQueue::Get();
    const Shader* replacement = camera.replacement.Get();
    std::vector<const Transform*> fading;  // the parents of their parts
    for (const Item& item : items) {
        // A replacement shader turns fading off, since the passes looked up here belong to the
        // item's own material.
        if (item.queue > LastOpaqueQueue && item.renderer && !replacement && item.material->FindPass("Outside") >= 0)
            fading.push_back(item.renderer->transform().parent());
    }
    const auto drawNearest = [&](const Transform* parent) {
        // Erasing also tells whether there is still something to do. Three fading parts push their
        // parent three times; the first one drawn removes all three entries and draws the depth,
        // and the others find none and return.
        if (!std::erase(fading, parent)) return;
        // Looks through the whole list and not just the fading parts, so any part under this
        // parent whose material has a "Nearest" pass adds its depth.
        for (const Item& item : items) {
            const int pass = item.renderer ? item.material->FindPass("Nearest") : -1;
            if (pass >= 0 && item.renderer->transform().parent() == parent)
                executor.DrawRenderer(item.renderer, item.material, item.subMesh, pass);
        }
    };
    const auto draw = [&](const Item& item) {
        // Must come before the item's own draw, or its inner surfaces would show before the
        // nearest depth is known.
        if (item.renderer && !fading.empty()) drawNearest(item.renderer->transform().parent());
        if (item.renderer)
            return executor.DrawSlot(*item.renderer, item.mesh, *item.material, replacement, item.slot, item.subMesh);
        if (!item.material) return CameraLayer::all[static_cast<size_t>(item.slot)]->Draw();
        const MeshQueue::Entry& queued = queue.entries[static_cast<size_t>(item.slot)];
        executor.DrawMesh({.mesh = queued.mesh.Get(),
                           .subMesh = queued.subMesh,
                           .material = item.material,
                           .pass = CommandExecutor::ForwardPasses,
                           .models = queue.ModelsOf(queued),
                           .instances = static_cast<int>(queued.modelCount),
                           .block = queue.BlockOf(queued),
                           .arguments = queued.arguments.Get(),
                           .argumentsOffset = queued.argumentsOffset,
                           .receivesShadows = queued.receiveShadows,
                           .lightProbeUsage = queued.lightProbeUsage});
    };
    WalkAhead(items, draw, [](const Item& item) {
        if (item.renderer) Prefetch(item.renderer);
        if (item.material) Prefetch(item.material);
    });
}

/// Those attached by now: earlier callbacks of the same camera may have brought them.
void FrameRenderer::RunBuffers(const Camera& camera, CameraEvent event)
{
    const auto& buffers = camera.buffers[static_cast<size_t>(event)];
    if (buffers.empty()) return;
    CommandExecutor& executor = CommandExecutor::Get();
    // Remembered because a buffer may set matrices of its own. Each one starts from these and from
    // the camera's target, whatever the one before it left behind.
    const Matrix4 view = executor.state.view, projection = executor.state.projection;
    executor.state.stage = event;
    for (size_t i = 0; i < buffers.size(); ++i) {
        // A copy reached by index, so nothing here points into the list's storage while the buffer
        // runs.
        const Held<CommandBuffer> buffer = buffers[i];
        Log::Guard([&] { executor.Run(*buffer); });
        executor.state.view = view, executor.state.projection = projection;
        BindTarget(camera);
    }
    executor.state.stage = CameraEvent::None;
    executor.state.buffer = {};  // one may have been broken off
}

// ---- its places in the frame

static const struct Attached {
    // Runs during static initialisation, so `FrameLoop::AddHook` must work before the statics of
    // other files are sure to be ready.
    Attached()
    {
        FrameLoop::AddHook(FramePoint::FrameStart, -10, &Readback::Pump);
        FrameLoop::AddHook(FramePoint::Render, -30, &FrameRenderer::RenderFrame);
        FrameLoop::AddHook(FramePoint::FrameEnd, -10, [] { RenderDevice::current().EndFrame(); });
    }
} attached;

}
