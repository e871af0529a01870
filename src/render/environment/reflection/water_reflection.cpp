/*
 * Draws the scene again from below the water plane and hands the picture to the water's shaders.
 * WaterTileBeingRendered asks RenderReflectionFor for a picture; the first request for a camera
 * and height renders it, and later ones get the same texture until Update returns it to the pool.
 * One hidden child camera serves all requests, taking over the asking camera's settings each time
 * before MirrorView replaces its matrices.
 */
#include "render/environment/reflection/water_reflection.h"

#include "core/engine/game_object_ex.h"
#include "effects/third_lib_const.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/game_object.h"
#include "render/environment/reflection/reflection_matrix.h"
#include "render/environment/surroundings.h"
#include "render/property_id.h"

namespace FastOcean
{

using Draxen::operator""_id;

// Fractions of each window side, each 0.8 times the one before: a 1920 by 1080 window at Low gives
// 786 by 442. Normal and None share the default.
static float ScaleOf(FOceanReflectionQuality quality)
{
    switch (quality) {
        case FOceanReflectionQuality::SuperHigh: return 0.8f;
        case FOceanReflectionQuality::High: return 0.64f;
        case FOceanReflectionQuality::Low: return 0.4096f;
        default: return 0.512f;
    }
}

/// Without pixel lights and shadows, and with the triangles turned round as the mirror turns them.
static void RenderCheaply(Camera& mirrored)
{
    // These three settings are global, so the old values are put back after the render; otherwise
    // the cameras drawn next would lose their shadows and pixel lights and cull the wrong faces.
    const bool invertCulling = std::exchange(Graphics::invertCulling, true);
    const int pixelLights = std::exchange(QualitySettings::pixelLightCount, 0);
    const ShadowMode shadows = std::exchange(QualitySettings::shadows, ShadowMode::Off);
    mirrored.SetEnabled(true);
    mirrored.Render();
    mirrored.SetEnabled(false);
    QualitySettings::shadows = shadows;
    QualitySettings::pixelLightCount = pixelLights;
    Graphics::invertCulling = invertCulling;
}

void WaterReflection::OnEnable()
{
    if (!instance) instance = this;
    if (!reflectionCamera) CreateReflectionCameraFor();
}

void WaterReflection::CreateReflectionCameraFor()
{
    constexpr char Name[] = "_FoceanReflectionCamera";
    // An existing child of this name is taken again, so a second call adds no further holder.
    Ref<Transform> holder = transform().Find(Name);
    if (!holder) {
        holder = &GameObject::Create(Name)->transform();
        holder->SetParent(&transform());
    }
    reflectionCamera = Draxen::GameObjectEx::GetOrAddComponent<Camera>(holder->gameObject());
    reflectionCamera->SetEnabled(false);
}

void WaterReflection::WaterTileBeingRendered(Camera& current, float planeHeight)
{
    // The mirrored camera must not ask for a reflection of its own, or the render would call
    // itself.
    if (&current == reflectionCamera.Get()) return;
    if (!reflectionCamera) CreateReflectionCameraFor();
    ShaderGlobals::SetTexture("_WaterReflection"_id, RenderReflectionFor(current, planeHeight).Get());
}

void WaterReflection::WaterTileClear()
{
    ShaderGlobals::SetTexture("_WaterReflection"_id, nullptr);
    if (reflectionCamera) reflectionCamera->SetTargetTexture(nullptr);
}

void WaterReflection::ClearRenderTexs()
{
    for (const Picture& picture : pictures) RenderTexture::ReleaseTemporary(picture.texture.Get());
    pictures.clear();
}

Ref<RenderTexture> WaterReflection::CreateTextureFor() const
{
    const Vector2Int window = Draxen::WindowSize();
    // At least one pixel a side, as a very small window would otherwise round down to zero.
    const auto scaled = [&](int side) { return std::max(Mathx::ToInt(static_cast<float>(side) * ScaleOf(quality)), 1); };
    const auto texture = RenderTexture::GetTemporary(scaled(window.x), scaled(window.y), 16, RenderTextureFormat::RGB111110Float);
    texture->name = "_WaterReflection";
    return texture;
}

Ref<RenderTexture> WaterReflection::RenderReflectionFor(Camera& camera, float planeHeight)
{
    if (!reflectionCamera) return nullptr;
    for (const Picture& picture : pictures) {
        // Heights are compared exactly, so water at 2 and at 2.001 costs two renders.
        if (picture.camera.Get() == &camera && picture.planeHeight == planeHeight) return picture.texture;
    }
    const Ref<RenderTexture> texture = CreateTextureFor();
    pictures.push_back({&camera, planeHeight, texture});

    Camera& mirrored = *reflectionCamera;
    // CopyFrom overwrites the camera's settings, so its own depth is kept aside, and the changes
    // below have to come after the copy.
    const float depth = mirrored.depth;
    mirrored.CopyFrom(camera);
    mirrored.depth = depth;
    mirrored.SetTargetTexture(texture.Get());
    mirrored.renderingPath = RenderingPath::Forward;
    mirrored.useOcclusionCulling = false;
    mirrored.cullingMask = reflectionMask.value & ~(1 << Draxen::ThirdLibConst::LAYER_WATER);
    mirrored.depthTextureMode = 0;
    MirrorView(camera, planeHeight);
    RenderCheaply(mirrored);
    return texture;
}

void WaterReflection::MirrorView(const Camera& camera, float planeHeight)
{
    Camera& mirrored = *reflectionCamera;
    // With water at 2 and an offset of 0.07 the mirror lies at 2.07, so a point at height 5 goes
    // to -0.86.
    const Matrix4 mirror = Draxen::ReflectionMatrix({Vector3::Up, -(clipPlaneOffset + planeHeight)});
    mirrored.SetWorldToCamera(camera.worldToCamera() * mirror);
    // Needs the view set just above, since CameraSpacePlane reads it from the mirrored camera. The
    // clip plane lies at the water's height without the offset.
    mirrored.SetProjectionMatrix(
        CalculateObliqueMatrix(camera.projectionMatrix(), CameraSpacePlane(mirrored, Vector3::Up, planeHeight)));

    Transform& place = mirrored.transform();
    const Vector3 angles = place.eulerAngles();
    place.SetPositionAndRotation(mirror.TransformPoint(place.position()), Quaternion::Euler(-angles.x, angles.y, angles.z));
}

Vector4 WaterReflection::CameraSpacePlane(const Camera& camera, Vector3 normal, float planeHeight)
{
    const Matrix4 view = camera.worldToCamera();
    // The normal may be transformed like a direction as long as the view has no uneven scale. In
    // the example of MirrorView, with a level camera at height 5, the point gets y = -2.86, the
    // normal becomes (0, -1, 0) and w is -2.86.
    const Vector3 point = view.TransformPoint(normal * planeHeight), direction = view.TransformVector(normal).Normalized();
    return {direction.x, direction.y, direction.z, -Vector3::Dot(point, direction)};
}

Matrix4 WaterReflection::CalculateObliqueMatrix(Matrix4 projection, const Vector4& clipPlane)
{
    const Vector4 farCorner = projection.Inverse() * Vector4{Mathx::Sign(clipPlane.x), Mathx::Sign(clipPlane.y), 1, 1};
    // The scale keeps the far corner opposite the plane at the far depth. Adding (0, 0, 1, 0)
    // subtracts the last row of a perspective matrix, (0, 0, -1, 0), so the formula is for
    // perspective projections.
    projection.SetRow(2, clipPlane * (2 / Vector4::Dot(clipPlane, farCorner)) + Vector4{0, 0, 1, 0});
    return projection;
}

void WaterReflection::Describe(TypeBuilder<WaterReflection>& t)
{
    t.Name("FastOcean.WaterReflection").Base<Component>();
    t.Saved("quality", &WaterReflection::quality);
    t.Saved("reflectionMask", &WaterReflection::reflectionMask);
    t.Saved("clipPlaneOffset", &WaterReflection::clipPlaneOffset);
}

static const Registered<WaterReflection> registered;

}
