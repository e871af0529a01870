#pragma once

#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/render/camera_event.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/component.h"

#include <array>

namespace host
{

class CommandBuffer;
class Shader;

enum class CameraClear : int { Sky = 1, SolidColor, Depth, Nothing };
enum class CameraKind : int { Game = 1, SceneView = 2, Preview = 4 };  // the latter two are the editor's
enum class TransparencySort : int { AsProjection, Distance, Depth };
enum class RenderingPath : int { AsDevice = -1, Forward = 1 };
/// What a camera also draws for the shaders.
enum DepthTextures : int { DepthTexture = 1, DepthNormalsTexture = 2, MotionVectorTexture = 4 };

/// Draws the scene as seen from its object. View space looks down -z, clip depth runs from -1 to 1.
class Camera : public Component
{
public:
    float depth = 0;  // cameras draw in this order
    LayerMask cullingMask = -1;
    CameraClear clearFlags = CameraClear::Sky;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 0};
    bool orthographic = false;
    float fieldOfView = 60, orthographicSize = 5;  // vertical degrees; half the height
    float nearClip = 0.3f, farClip = 1000;
    Rect rect{0, 0, 1, 1};  // of the target
    bool allowHdr = true, allowMsaa = true, useOcclusionCulling = true;
    int depthTextureMode = 0;  // `DepthTextures`
    RenderingPath renderingPath = RenderingPath::AsDevice;
    int targetDisplay = 0;  // without a texture to draw into, only the cameras of display 0 are drawn
    CameraKind kind = CameraKind::Game;
    TransparencySort transparencySort = TransparencySort::AsProjection;

    // For the game's shaders and devices.
    bool customShadowEnabled = false;
    Vector3 customShadowCenter;
    bool frameRateConversion = false, clearStencilAfterLighting = false;
    Ref<RenderTexture> previousDepth;  // where the depth of the last frame stands
    bool jitteredTransparents = true;
    bool streamsTextures = false;      // also while it is disabled
    bool drawsThroughTexture = false;  // not straight to the screen

    ~Camera() override;

    float aspect() const;
    void SetAspect(float aspect) { ownAspect = aspect; }  // stays until it is reset
    void ResetAspect() { ownAspect = 0; }
    Rect pixelRect() const;
    int pixelWidth() const { return Mathx::RoundToInt(pixelRect().width); }
    int pixelHeight() const { return Mathx::RoundToInt(pixelRect().height); }

    Ref<RenderTexture> targetTexture() const
    {
        return colorTarget_.texture == depthTarget_.texture ? colorTarget_.texture : nullptr;
    }
    void SetTargetTexture(RenderTexture* texture) { SetTargetBuffers({texture}, {texture, true}); }
    void SetTargetBuffers(const RenderBuffer& color, const RenderBuffer& depth) { colorTarget_ = color, depthTarget_ = depth; }
    const RenderBuffer& depthTarget() const { return depthTarget_; }

    // Matrices set by hand stay until they are reset.
    Matrix4 projectionMatrix() const;
    void SetProjectionMatrix(const Matrix4& matrix) { ownProjection = matrix, hasProjection = true; }
    void ResetProjectionMatrix() { hasProjection = false; }
    Matrix4 nonJitteredProjection() const { return hasPlainProjection ? plainProjection : projectionMatrix(); }
    void SetNonJitteredProjection(const Matrix4& matrix) { plainProjection = matrix, hasPlainProjection = true; }
    void ResetNonJitteredProjection() { hasPlainProjection = false; }
    Matrix4 worldToCamera() const;
    void SetWorldToCamera(const Matrix4& matrix) { ownView = matrix, hasView = true; }
    Matrix4 cameraToWorld() const { return worldToCamera().Inverse(); }

    // x and y run over the camera's pixels or from 0 to 1, z is the distance in front of it.
    Vector3 WorldToViewportPoint(Vector3 point) const;
    Vector3 WorldToScreenPoint(Vector3 point) const;
    Vector3 ViewportToWorldPoint(Vector3 point) const;
    Vector3 ScreenToWorldPoint(Vector3 point) const { return ViewportToWorldPoint(ScreenToViewportPoint(point)); }
    Vector3 ScreenToViewportPoint(Vector3 point) const;
    Vector3 ViewportToScreenPoint(Vector3 point) const;
    Ray ViewportPointToRay(Vector2 point) const;  // begins on the near plane
    Ray ScreenPointToRay(Vector2 point) const { return ViewportPointToRay(ScreenToViewportPoint(point.WithZ()).XY()); }
    std::array<Plane, 6> FrustumPlanes() const { return PlanesOf(projectionMatrix() * worldToCamera()); }
    /// Left, right, bottom, top, near, far. They look inwards.
    static std::array<Plane, 6> PlanesOf(const Matrix4& viewProjection);
    static bool Sees(const std::array<Plane, 6>& planes, const Bounds& bounds);

    void CopyFrom(const Camera& other);  // also the place in the world, but no command buffers
    /// Draws at once, also while disabled or inside another camera's callbacks.
    void Render();
    /// Draws everything with one shader. `tag` is for the device: it tells which of the shader's variants fits an object.
    void SetReplacementShader(Shader* shader, std::string_view tag = {});

    // They run in the order of adding, each with the camera's own target and matrices. One that is added twice runs twice.
    void AddCommandBuffer(CameraEvent event, const Held<CommandBuffer>& buffer);
    void RemoveCommandBuffer(CameraEvent event, const CommandBuffer* buffer);
    const std::vector<Held<CommandBuffer>>& CommandBuffers(CameraEvent event) const
    {
        return buffers[static_cast<size_t>(event)];
    }

    static Ref<Camera> Main();                     // the first enabled one with the tag "MainCamera"
    static Ref<Camera> Current();                  // the one that draws now
    static const std::vector<Ref<Camera>>& All();  // all enabled ones, in the order of enabling
    inline static Event<Camera&> beginRendering, onPreCull, onPreRender, onPostRender, endRendering;

    static void Describe(TypeBuilder<Camera>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class FrameRenderer;

    RenderBuffer colorTarget_, depthTarget_;
    float ownAspect = 0;
    bool hasProjection = false, hasPlainProjection = false, hasView = false;
    Matrix4 ownProjection, plainProjection, ownView;
    Ref<Shader> replacement;
    std::vector<Held<CommandBuffer>> buffers[static_cast<size_t>(CameraEvent::None)];
};

}
