/*
 * Registers one renderer with the OffscreenRenderManager for the pass chosen in offScreenState,
 * and keeps its record up to date. OnEnable() creates the record, Update() refreshes its distance
 * and queue, and OnDisable() takes it out again. They all go through Join(), which reads rwo
 * unchecked, so callers first make sure that it exists.
 */
#include "render/environment/passes/offscreen_object.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen
{

void OffscreenObject::OnEnable()
{
    const Ref<Renderer> renderer = gameObject().InChildren<Renderer>();
    // Without a renderer rwo stays empty, and then Update() and OnDisable() do nothing.
    if (!renderer) return;
    rwo = Make<RendererWithOrder>();
    rwo->renderer = renderer;
    Join(offScreenState);
}

void OffscreenObject::OnDisable()
{
    // Leaving needs the record, so this comes before rwo is released.
    if (rwo) Join(OffscreenState::NO_OFFSCREEN);
    rwo = nullptr;
}

void OffscreenObject::Update()
{
    if (Time::frameCount % 2 == 0 || !rwo || !rwo->renderer) return;
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (camera) rwo->distance = Vector3::Distance(camera->transform().position(), transform().position());
    Join(offScreenState);
}

void OffscreenObject::Join(OffscreenState pass)
{
    const Ref<Material> material = rwo->renderer ? rwo->renderer->sharedMaterial() : nullptr;
    // Set before the early return, so that a changed queue arrives even while the pass stays the
    // same. Outside the off-screen pass the material's own queue counts, and offscreenRenderQueue
    // only if there is no material.
    rwo->renderQueue = pass != OffscreenState::OFFSCREEN && material ? material->renderQueue() : offscreenRenderQueue;
    if (pass == joined) return;

    OffscreenRenderManager& manager = OffscreenRenderManager::GetInstance();
    // The value in joined tells where the record is registered, as offScreenState may have changed
    // since. Leaving the old pass before entering the new one keeps the record out of two lists at
    // once.
    if (joined == OffscreenState::OFFSCREEN) manager.UnregisterOffscreenRenderer(rwo);
    if (joined == OffscreenState::PRE_OFFSCREEN) manager.UnregisterPreOffscreenRenderer(rwo);
    joined = pass;
    if (joined == OffscreenState::OFFSCREEN) manager.RegisterOffscreenRenderer(rwo);
    if (joined == OffscreenState::PRE_OFFSCREEN) manager.RegisterPreOffscreenRenderer(rwo);
}

void OffscreenObject::Describe(TypeBuilder<OffscreenObject>& t)
{
    t.Name("OffscreenObject").Base<Component>();
    t.Saved("offScreenState", &OffscreenObject::offScreenState);
    t.Saved("offscreenRenderQueue", &OffscreenObject::offscreenRenderQueue);
}

static const Registered<OffscreenObject> registered;

}
