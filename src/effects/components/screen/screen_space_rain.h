#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Draws rain that runs down the world camera's lens, from a sharp and a blurred copy of the picture. Only the first one that
/// is enabled draws.
class ScreenSpaceRain : public Component
{
public:
    void SetupCamera(Camera* camera);
    Ref<Material> screenSpaceRainMaterial();  // the authored one, else one of its own

    int Iteration = 4;  // levels of the blur, of which the quality may allow fewer
    float BlurRadius = 1.5f;

    static void Describe(TypeBuilder<ScreenSpaceRain>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void Record(CommandBuffer& buffer);

    inline static Ref<ScreenSpaceRain> drawing;
    Ref<Camera> cam;
    Game::CameraCommands commands{"Screen Space Rain", CameraEvent::AfterForwardAlpha};
    Ref<Material> authoredMaterial, ownMaterial, blurMaterial;
    Ref<Material> lowered;  // has cheaper drips while this is enabled
};

/// Lets clips animate single components of the vectors of the rain's material.
class ScreenSpaceRainAnim : public Component
{
public:
    void GetInitValues();

    float Position = 0, Range = 0, Contrast = 0;  // of the mask
    float staticColorInt = 0, dynamicColorInt = 0;
    float dripTopColorInt = 0, dripTrailColorInt = 0, fogTrailColorInt = 0, mobileDripColorInt = 0;
    float rainAlpha = 0;

    static void Describe(TypeBuilder<ScreenSpaceRainAnim>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    Ref<Material> material;
};

}
