#pragma once

#include "core/names.h"
#include "host/render/camera.h"

namespace Draxen::StaticScene
{

class DrawColorAndDepth;

/// On the world camera while nothing moves: puts a still picture of the ground into the scene's targets before each frame,
/// so that the camera needs to draw only the other layers.
class StaticRender : public Component
{
public:
    inline static float renderRTScale = 1;         // of the still picture against the scene's targets
    inline static float STATIC_UPDATE_TIME = 120;  // seconds until it is drawn again
    static constexpr char SHADER_NAME[] = "Custom/RenderDepth";

    void StopRender();  // gives the camera back its ground layer and its clear flags
    static void ShowGround();
    void SetClearFlagIfNotSet();
    static void ChangeGroundAsLayer(int layerTo);  // the object under the main player, unless it is water

    static void Describe(TypeBuilder<StaticRender>& t);

protected:
    void Awake() override;
    void OnPreRender() override;
    void OnDestroy() override;

private:
    void CreateStaticRT();
    void RequestImage();
    void ShowImage();
    void CopyIntoSceneTargets();

    Ref<Camera> mainCamera;
    CameraClear oldFlag = CameraClear::Sky;
    Ref<DrawColorAndDepth> drawColorDepth;  // null when there can be no still picture
    Ref<RenderTexture> colorRT, depthRT;
    Ref<Material> material;
    double lastUpdateTime = std::numeric_limits<float>::max();  // real time
    bool waitingImage = false;
    bool isClearFlagReset = false;
};

}
