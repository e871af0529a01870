#pragma once

#include "character/render/drawers/camera_commands.h"
#include "host/render/materials/property_block.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/component.h"
#include "render/environment/surroundings.h"

#include <array>

namespace Draxen
{

class CloudController;

/// Renders the active cloud volume at a reduced size into "_CloudRenderTarget", with a coarse pass before and last frame's
/// picture beside it. It stands on the main camera for as long as any volume is registered.
class CloudRenderPipeline : public Component
{
public:
    // From the quality settings.
    inline static bool disableDraw = false;
    inline static std::optional<bool> overrideSampleDetail;
    inline static float overrideViewDistance = -1;  // a limit when above 0
    inline static float overrideDownScale = -1;     // counts unless it is -1

    float downScale = 0.5f;  // of the camera's pixels
    int historicalFrames = 8;

    CloudRenderPipeline();

    static Ref<CloudRenderPipeline> instance() { return instance_; }

    // ---- The volumes. At most one is active, and only its renderer is enabled.
    static Ref<CloudController> activeController() { return activeController_; }
    static void RegisterController(CloudController& c, bool forceActivate);
    static void UnregisterController(CloudController& c);
    static void ActivateController(CloudController& c);  // while an avatar shows clouds only its volumes, else only the world's
    static void DeactiveController(CloudController& c);
    static void OnHidden();  // switches "CLOUD_SEA_ON" off, unless another volume shows
    static void Ensure();    // adds or removes the pipeline
    bool PointInCloud(Vector3 point) const;

    inline static Ref<Camera> UIAvatarTargetCamera;                               // of the avatar that shows clouds
    static void ShowUIAvatarCloud(Camera* uiavatarcam);                           // null goes back to the main camera
    static void SetPropertyOverride(const Color& ambient, const Color& scatter);  // with both black the material's own count

    Ref<Camera> targetCamera() const { return targetCamera_; }
    void SetTargetCamera(Camera* camera);  // another one begins without history
    void RefreshPipeline();
    void CleanUp();
    RenderTextureDesc GetRenderTextureDescriptor() const;

    static void Describe(TypeBuilder<CloudRenderPipeline>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnCameraPreRender(Camera& camera);

    // Targets
    void SetRenderTargets(CommandBuffer& cmd);
    Ref<RenderTexture> CreateCloudTarget(size_t index) const;

    // Passes
    void RefreshRenderingState(const CloudController& cloud);
    void DestroyPassCopies();
    void SetTemporalValues(CommandBuffer& cmd, const CloudController& cloud);
    void SetupPipeline(CommandBuffer& cmd, const CloudController& cloud);
    void ReportMissingPieces(const CloudController& cloud) const;
    void FillPropertyBlock(const CloudController& cloud);

    inline static Ref<CloudRenderPipeline> instance_;
    inline static std::vector<Ref<CloudController>> controllers;
    inline static Ref<CloudController> activeController_;
    inline static Color overrideAmbientColor = Color::Black, overrideScatterColor = Color::Black;
    inline static bool hasHDR = true;

    Ref<Camera> targetCamera_;
    Game::CameraCommands commands{"Cloud Render Pipeline", CameraEvent::BeforeForwardAlpha};
    DepthResolveRequest depthResolve;

    std::array<Ref<RenderTexture>, 2> circularRenderTexture;
    size_t currentRenderTextureIndex = 0;
    Ref<RenderTexture> coneTracingTexture;
    Matrix4 previousViewProjectionMatrix = Matrix4::Identity, previousCameraViewParams;

    Ref<Material> passMain;  // the volume's own; the others are copies of it
    Ref<Material> passDepth, passConeTracingBack, passConeTracing;
    PropertyBlock mpb;
};

}
