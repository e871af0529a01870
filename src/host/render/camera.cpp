/*
 * Keeps the list of enabled cameras and turns a camera's settings into rectangles, matrices, rays
 * and planes. Nothing geometric is cached: aspect() follows pixelRect(), which follows the
 * target's current size, and projectionMatrix() follows aspect(), unless an aspect or matrix set
 * by hand takes over. The conversions between world, viewport and screen are built on these
 * getters, so a change in one of them reaches them all. Drawing itself is handed to FrameRenderer.
 */
#include "host/render/camera.h"

#include "host/object/describe.h"
#include "host/render/command_buffer.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/drawing/frame_renderer.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

std::vector<Ref<Camera>>& EnabledCameras()
{
    // Allocated once and never deleted, so a camera that is disabled while static objects are
    // being destroyed still finds the list.
    static std::vector<Ref<Camera>>& cameras = *new std::vector<Ref<Camera>>;
    return cameras;
}

}

Camera::~Camera() = default;

void Camera::OnEnable()
{
    EnabledCameras().push_back(this);
}

void Camera::OnDisable()
{
    // Erasing keeps the order of the others, by which Main() chooses among several tagged cameras.
    std::erase(EnabledCameras(), Ref<Camera>(this));
}

const std::vector<Ref<Camera>>& Camera::All()
{
    return EnabledCameras();
}

Ref<Camera> Camera::Main()
{
    for (const Ref<Camera>& camera : EnabledCameras()) {
        if (camera && camera->gameObject().tag == "MainCamera") return camera;
    }
    return nullptr;
}

Ref<Camera> Camera::Current()
{
    return CommandExecutor::Get().state.camera;
}

// ---- geometry

Rect Camera::pixelRect() const
{
    const RenderTexture* target = colorTarget_.texture.Get();
    const RenderTexture& drawn = target ? *target : RenderTexture::display();
    // Clamps the edges and not the size, so a rect that sticks out loses only the part outside: x
    // = -0.25 with a width of 1 becomes 0 to 0.75, or 1440 pixels of a target 1920 wide.
    const Rect area =
        Rect::MinMax(Mathx::Clamp01(rect.x), Mathx::Clamp01(rect.y), Mathx::Clamp01(rect.xMax()), Mathx::Clamp01(rect.yMax()));
    const float width = static_cast<float>(drawn.width()), height = static_cast<float>(drawn.height());
    return {area.x * width, area.y * height, area.width * width, area.height * height};
}

float Camera::aspect() const
{
    // Zero means that no aspect was set by hand. A rect without height gives 1, which avoids
    // dividing by zero.
    if (ownAspect > 0) return ownAspect;
    const Rect pixels = pixelRect();
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Matrix4 Camera::projectionMatrix() const
{
    if (hasProjection) return ownProjection;
    // The limits keep the angle away from 0 and 180 degrees, where the tangent of its half is zero
    // or has no finite value.
    if (!orthographic) return Matrix4::Perspective(Mathx::Clamp(fieldOfView, 0.001f, 179), aspect(), nearClip, farClip);
    // With a size of 5 and an aspect of 2 the view spans -10 to 10 across and -5 to 5 upwards.
    const float across = orthographicSize * aspect();
    return Matrix4::Orthographic(-across, across, -orthographicSize, orthographicSize, nearClip, farClip);
}

Matrix4 Camera::worldToCamera() const
{
    if (hasView) return ownView;
    // The placement is built with a scale of one, so scaling the object does not stretch the view.
    // The flip of z is applied last and turns the object's +z into the view's -z.
    return Matrix4::Scale({1, 1, -1}) *
           Matrix4::Placement(transform().position(), transform().rotation(), Vector3::One).Inverse();
}

Vector3 Camera::WorldToViewportPoint(Vector3 point) const
{
    const Vector3 seen = worldToCamera().TransformPoint(point);
    const Vector4 clip = projectionMatrix() * Vector4{seen.x, seen.y, seen.z, 1};
    // In perspective, a point level with the camera has w = 0; dividing by 1 instead keeps the
    // result finite.
    const float w = clip.w == 0 ? 1 : clip.w;
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, -seen.z};
}

Vector3 Camera::ViewportToScreenPoint(Vector3 point) const
{
    const Rect pixels = pixelRect();
    return {pixels.x + point.x * pixels.width, pixels.y + point.y * pixels.height, point.z};
}

Vector3 Camera::ScreenToViewportPoint(Vector3 point) const
{
    const Rect pixels = pixelRect();
    return {(point.x - pixels.x) / pixels.width, (point.y - pixels.y) / pixels.height, point.z};
}

Vector3 Camera::WorldToScreenPoint(Vector3 point) const
{
    return ViewportToScreenPoint(WorldToViewportPoint(point));
}

Ray Camera::ViewportPointToRay(Vector2 point) const
{
    // Takes the point back through both matrices at clip depths -1 and 1, so perspective,
    // orthographic and hand-set projections need no cases of their own.
    const Matrix4 back = (projectionMatrix() * worldToCamera()).Inverse();
    const float x = point.x * 2 - 1, y = point.y * 2 - 1;
    const Vector3 near = back.ProjectPoint({x, y, -1}), far = back.ProjectPoint({x, y, 1});
    return {near, far - near};
}

Vector3 Camera::ViewportToWorldPoint(Vector3 point) const
{
    const Ray ray = ViewportPointToRay(point.XY());
    const Matrix4 view = worldToCamera();
    // point.z is a depth along the view, not a length along the slanted ray, so the step is found
    // from the depth the ray gains. With a start of 0.3 and an advance of 10, a z of 5.3 gives
    // 0.5.
    const float start = -view.TransformPoint(ray.origin).z, advance = -view.TransformVector(ray.direction).z;
    return ray.At(advance == 0 ? 0 : (point.z - start) / advance);
}

std::array<Plane, 6> Camera::PlanesOf(const Matrix4& m)
{
    std::array<Plane, 6> planes;
    for (int i = 0; i < 6; ++i) {
        // Inside the frustum x, y and z lie between -w and w, so each plane is the last row plus
        // or minus one of the others. i = 0 gives w + x >= 0, the left plane, and i = 3 gives w -
        // y >= 0, the top one.
        const Vector4 row = m.Row(3) + m.Row(i / 2) * (i % 2 ? -1.0f : 1.0f);
        const float length = row.XYZ().Length();
        planes[static_cast<size_t>(i)] = {row.XYZ() / length, row.w / length};
    }
    return planes;
}

bool Camera::Sees(const std::array<Plane, 6>& planes, const Bounds& bounds)
{
    for (const Plane& plane : planes) {
        const Vector3 n = plane.normal, e = bounds.extents;
        // How far the box extends from its center along the normal. Only a box wholly behind one
        // plane is refused, so one beside a corner of the frustum may pass although it is outside.
        const float reach = std::fabs(n.x) * e.x + std::fabs(n.y) * e.y + std::fabs(n.z) * e.z;
        if (plane.DistanceTo(bounds.center) < -reach) return false;
    }
    return true;
}

// A field is copied only if it is named here. Matrices set by hand go along with their flags,
// which decide whether they are used.
void Camera::CopyFrom(const Camera& other)
{
    transform().SetPositionAndRotation(other.transform().position(), other.transform().rotation());
    depth = other.depth, cullingMask = other.cullingMask;
    clearFlags = other.clearFlags, backgroundColor = other.backgroundColor;
    orthographic = other.orthographic, fieldOfView = other.fieldOfView, orthographicSize = other.orthographicSize;
    nearClip = other.nearClip, farClip = other.farClip, rect = other.rect;
    allowHdr = other.allowHdr, allowMsaa = other.allowMsaa, useOcclusionCulling = other.useOcclusionCulling;
    depthTextureMode = other.depthTextureMode, renderingPath = other.renderingPath, targetDisplay = other.targetDisplay;
    kind = other.kind, transparencySort = other.transparencySort;
    customShadowEnabled = other.customShadowEnabled, customShadowCenter = other.customShadowCenter;
    drawsThroughTexture = other.drawsThroughTexture;
    colorTarget_ = other.colorTarget_, depthTarget_ = other.depthTarget_;
    ownAspect = other.ownAspect;
    hasProjection = other.hasProjection, ownProjection = other.ownProjection;
    hasPlainProjection = other.hasPlainProjection, plainProjection = other.plainProjection;
    hasView = other.hasView, ownView = other.ownView;
}

// ---- drawing

void Camera::Render()
{
    FrameRenderer::Render(*this);
}

void Camera::SetReplacementShader(Shader* shader, std::string_view)
{
    replacement = shader;
}

void Camera::AddCommandBuffer(CameraEvent event, const Held<CommandBuffer>& buffer)
{
    // None is also the length of `buffers`, so as an index it would lie past the end.
    if (!buffer || event >= CameraEvent::None) throw std::invalid_argument("a camera needs a command buffer and an event for it");
    buffers[static_cast<size_t>(event)].push_back(buffer);
}

void Camera::RemoveCommandBuffer(CameraEvent event, const CommandBuffer* buffer)
{
    // Removes every entry of the buffer for this event, also one added twice. None is ignored
    // here, while adding with it throws.
    if (event < CameraEvent::None)
        std::erase_if(buffers[static_cast<size_t>(event)], [&](const Held<CommandBuffer>& b) { return b == buffer; });
}

void Camera::Describe(TypeBuilder<Camera>& t)
{
    t.Name("Host.Camera").Base<Component>().RunsWhileEditing();
    t.Saved("depth", &Camera::depth);
    t.Saved("cullingMask", &Camera::cullingMask);
    t.Saved("clearFlags", &Camera::clearFlags);
    t.Saved("backgroundColor", &Camera::backgroundColor);
    t.Saved("orthographic", &Camera::orthographic);
    t.Saved("fieldOfView", &Camera::fieldOfView);
    t.Saved("orthographicSize", &Camera::orthographicSize);
    t.Saved("nearClipPlane", &Camera::nearClip);
    t.Saved("farClipPlane", &Camera::farClip);
    t.Saved("rect", &Camera::rect);
    t.Saved("allowHDR", &Camera::allowHdr);
    t.Saved("allowMSAA", &Camera::allowMsaa);
    // Goes through the setter, which fills both the color and the depth target.
    t.SavedProperty("targetTexture", &Camera::targetTexture, &Camera::SetTargetTexture);
    t.Property("aspect", &Camera::aspect, &Camera::SetAspect);
    t.Property("pixelWidth", &Camera::pixelWidth, nullptr);
    t.Property("pixelHeight", &Camera::pixelHeight, nullptr);
    t.Method("WorldToScreenPoint", &Camera::WorldToScreenPoint);
    t.Method("WorldToViewportPoint", &Camera::WorldToViewportPoint);
    t.Method("ScreenToWorldPoint", &Camera::ScreenToWorldPoint);
    t.Method("ScreenToViewportPoint", &Camera::ScreenToViewportPoint);
    t.Method("ViewportToScreenPoint", &Camera::ViewportToScreenPoint);
    t.Method("ViewportToWorldPoint", &Camera::ViewportToWorldPoint);
    t.Method("ResetAspect", &Camera::ResetAspect);
    t.Method("Render", &Camera::Render);
    t.Property("main", &Camera::Main, nullptr);
}

static const Registered<Camera> registered;

}
