/*
 * Records a command buffer that draws a child renderer's shared material to the display, and keeps
 * it attached to the main camera. OnEnable finds the renderer and records; Update attaches the
 * buffer and records again when the window size changes. LateUpdate does so when the remembered
 * camera is gone. The target size is fixed at recording, hence the cached copy to compare with.
 */
#include "effects/components/screen/fake_god_ray_drawer.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

static Vector2Int ScreenSize()
{
    const auto window = AppFacade::winSizeManager;
    // Without a window manager the size is 0 by 0. Update records again once there is a manager
    // with another size.
    return window ? Vector2Int{window->screenWidth, window->screenHeight} : Vector2Int{};
}

void FakeGodRayDrawer::OnEnable()
{
    renderer = gameObject().InChildren<Renderer>();
    material = renderer ? renderer->sharedMaterial() : nullptr;
    if (!material) return;
    // Otherwise the shafts would be drawn twice, by the scene and by the buffer.
    renderer->SetEnabled(false);
    theCamera = Camera::Main();
    FillCommandBuffer();
}

void FakeGodRayDrawer::FillCommandBuffer()
{
    cachedScreenSize = ScreenSize();
    CommandBuffer& buffer = commands.buffer();
    buffer.Clear();
    buffer.SetRenderTarget(TargetId::DisplayColor);
    buffer.SetViewport({0, 0, static_cast<float>(cachedScreenSize.x), static_cast<float>(cachedScreenSize.y)});
    buffer.DrawRenderer(renderer.Get(), material.Get());
}

void FakeGodRayDrawer::Update()
{
    const Ref<Camera> camera = Camera::Main();
    if (!commands.hasBuffer() || !camera) return;
    // The buffer draws this renderer, so it leaves the camera as soon as the renderer or its
    // material is gone.
    if (!renderer || !renderer->sharedMaterial()) return commands.Detach();
    // The check for the manager keeps the 0 by 0 of a missing one from passing for a resize.
    if (AppFacade::winSizeManager && ScreenSize() != cachedScreenSize) FillCommandBuffer();
    // Passes the current main camera each frame, as another one may have taken over.
    commands.AttachTo(camera.Get());
}

void FakeGodRayDrawer::LateUpdate()
{
    // A destroyed camera tests as null, so this goes on only once the remembered one is lost or
    // was never found.
    if (theCamera) return;
    theCamera = Camera::Main();
    if (theCamera && commands.hasBuffer()) FillCommandBuffer();
}

void FakeGodRayDrawer::Describe(TypeBuilder<FakeGodRayDrawer>& t)
{
    t.Name("FakeGodRayDrawer").Base<Component>();
}

void FakeGodRayPositionData::Describe(TypeBuilder<FakeGodRayPositionData>& t)
{
    t.Name("FakeGodRayPositionData").Base<Component>();
    t.Saved("waterHeight", &FakeGodRayPositionData::waterHeight);
    t.Saved("hoverHeight", &FakeGodRayPositionData::hoverHeight);
    t.Saved("distance", &FakeGodRayPositionData::distance);
}

static const Registered<FakeGodRayDrawer, FakeGodRayPositionData> registered;

}
