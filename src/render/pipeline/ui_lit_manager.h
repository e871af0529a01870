#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/scene/component.h"
#include "ui/effects/panels/borrowed_gyro.h"

namespace Draxen::Manager
{

class WindowSizeManager;

/// On the root canvas: gives lit interface shaders their light, which tilts with the device, and captures the screen for
/// panels with a blurred background. Each runs only while it has users, which `AddGyroLevel` and `AddLayers` count.
class UILitManager : public Component
{
public:
    // ---- The light. Angles are degrees.
    Vector2 center;  // offset of its target
    Vector2 lightPos{0.3f, 1.3f}, defultPos;
    float CamDis = 2;
    Vector3 lightVec{20, 15, 0}, defultAngle;
    Vector3 source;                // its direction, eased
    Vector3 cubeRot{-12, -60, 0};  // the orientation of a device at rest
    float Eass = 0.02f;            // easing for each update
    float cone = 4;                // how fast a tilt becomes the new rest
    bool Animating = false;        // an animation moves the light, not the canvas or the device
    bool recover = false;          // ends that at the next update
    Vector2 size;                  // of the canvas
    float ratio = 0;               // its height by its width
    bool checkResolution = false;  // the angles are due

    Event<Vector2> OnCanvasScaleChange;
    Event<Vector3> OnLightChange;

    void AddGyroLevel(bool levelUp);
    void OnClear();  // drops the listeners of those two events
    Vector4 FlipXY(Vector3 v) const { return {-v.x, -v.y, v.z, ratioY}; }

    // ---- The background
    Vector2Int RTSize{512, 256};
    Ref<RenderTexture> BlurRT;  // its mip levels are the degrees of blur
    Event<> OnStartBlurTexCapture, OnBlurTexCaptured;

    /// Each user that comes or goes makes a new capture.
    void AddLayers(bool add) { layers += add ? 1 : -1, layersChanged = true; }

    static void Describe(TypeBuilder<UILitManager>& t);

protected:
    void Start() override;
    void Update() override;
    void OnRectDimensionsChanged() override { checkResolution = true, captured = false; }
    void OnDestroy() override;

private:
    void RecomputeLightAngles();
    void InitGyro();
    void GyroOff();
    void UpdateGyro();

    void UpdateMipBlur();
    void MipBlurOn();
    void MipBlurOff();
    void Capture();
    void ClearCommandBuffer();

    Ref<WindowSizeManager> sizeManager;
    float ratioY = 1;

    int gyroLevel = 0;
    BorrowedGyro gyro;
    bool gyroInitialized = false;
    Quaternion stable{0, 0, 0, 0}, attitude{0, 0, 0, 0};  // the device at rest, and now
    Quaternion tilt{0, 0, 0, 0}, easedTilt{0, 0, 0, 0};   // between the two
    Vector3 publishedSource;

    Ref<Camera> cam;  // null until the quality settings switch the blur on
    int layers = 0;
    bool layersChanged = false, captured = false;
    Held<CommandBuffer> captureBuffer;  // attached for one frame
};

}
