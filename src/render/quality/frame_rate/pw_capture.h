#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "render/postprocess/drawing/property_sheet.h"

namespace Draxen
{

/// Captures what the converter needs to interpolate the game's picture apart from the interface: colour, motion, the last
/// depth and a mask of the main player's effects.
class PWCapture : public Shared
{
public:
    Ref<RenderTexture> colorRT, prevDepth, sfxRT;
    Ref<RenderTexture> motionRT, lastMotionRT;

    Vector2Int size() const { return size_; }
    void ResizeRT(Vector2Int size);  // creates those that are missing or of another size
    void Release();

    // All ignore null, and a second call.
    void AddCameraEvent(Camera* world);
    void AddUICameraEvent(Camera* ui);
    void RemoveCameraEvents();

    /// The blend factors that the shaders of interface and particles use outside the interface's pass.
    static void SetDefaultAlphaBlend();

private:
    void CopyInto(CommandBuffer& cmd, const Ref<RenderTexture>& target, int pass);
    void RecordCopies();
    void RecordEffectMask();
    void OnBeginRendering(Camera& camera);
    void OnEndRendering(Camera& camera);
    void Listen();

    const Held<PostProcessing::PropertySheetFactory> sheets = Make<PostProcessing::PropertySheetFactory>();
    Vector2Int size_{1600, 720};
    Ref<Camera> worldCamera, uiCamera;  // while they are bound
    Game::CameraCommands copyDepth{"Copy Depth", CameraEvent::AfterImageEffects};
    Game::CameraCommands motionBlit{"Motion Blit", CameraEvent::AfterImageEffects};
    Game::CameraCommands effectMask{"SFX Mask", CameraEvent::AfterImageEffects};
};

}
