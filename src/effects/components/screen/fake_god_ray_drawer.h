#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Draws light shafts straight onto the display, after all image effects, in place of their own renderer.
class FakeGodRayDrawer : public Component
{
public:
    static void Describe(TypeBuilder<FakeGodRayDrawer>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void LateUpdate() override;
    void OnBecameInvisible() override { commands.Detach(); }
    void OnDisable() override { commands.Release(); }

private:
    void FillCommandBuffer();

    Game::CameraCommands commands{"FakeGodRayCommandBuffer", CameraEvent::AfterImageEffects};
    Ref<Renderer> renderer;
    Ref<Material> material;
    Ref<Camera> theCamera;
    Vector2Int cachedScreenSize;
};

/// Where the authoring tools place such shafts.
class FakeGodRayPositionData : public Component
{
public:
    float waterHeight = 8.8f, hoverHeight = 4, distance = 6;

    static void Describe(TypeBuilder<FakeGodRayPositionData>& t);
};

}
