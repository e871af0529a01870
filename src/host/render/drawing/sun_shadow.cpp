#include "host/render/drawing/sun_shadow.h"

#include "host/render/camera.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/render/render_settings.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

namespace
{

constexpr float Height = 100;  // in metres above and below the middle: what stands there still casts a shadow

/// The world as the sun sees it: a square of `side` metres around `middle`.
struct SunView {
    Matrix4 view, projection;

    SunView(Vector3 middle, const Light& sun, float side, int texels)
    {
        const Quaternion rotation =
            sun.useCustomShadowDirection ? Quaternion::LookRotation(sun.customShadowDirection) : sun.transform().rotation();
        Vector3 inLight = rotation.Inverse() * middle;
        const float step = side / static_cast<float>(texels);  // the edges of shadows stay where they are as the camera moves
        inLight.x = std::floor(inLight.x / step) * step, inLight.y = std::floor(inLight.y / step) * step;
        view = Matrix4::Scale({1, 1, -1}) * Matrix4::Placement(rotation * inLight, rotation, Vector3::One).Inverse();
        projection = Matrix4::Orthographic(-side / 2, side / 2, -side / 2, side / 2, -Height, Height);
    }
};

constexpr int WorldLayer = 0, GroundLayer = 10, PlayerLayer = 20;

/// What stands in the world casts it also on a picture of the ground alone, as the player does, who rests then.
bool IsCaster(const Renderer& renderer, const Camera& camera)
{
    const int layer = renderer.gameObject().layer;
    const bool isResting = layer == PlayerLayer && !camera.cullingMask.Contains(WorldLayer);
    return renderer.shadowCastingMode != ShadowCasting::Off &&
           (layer == WorldLayer || isResting || camera.cullingMask.Contains(layer));
}

bool CastsShadow(const Renderer& renderer, const Camera& camera)
{
    return IsCaster(renderer, camera) && std::ranges::any_of(renderer.sharedMaterials(), [](const auto& material) {
               return material && material->FindPass("ShadowCaster") >= 0;
           });
}

/// How wide the square is while the camera is near the ground.
float SideNearGround()
{
    return std::clamp(QualitySettings::shadowDistance, 5.0f, 60.0f);
}

/// How wide the square is: whoever flies high sees more of the ground, and none of it from near. It grows in few steps, since
/// each changes the edges of all shadows. What lies deep far aside doesn't count, so that shadows stay fine on a height above a
/// lowland.
float Side(const Camera& camera)
{
    constexpr float High = 9, Slope = 0.25f;
    const Vector3 eye = camera.transform().position();
    float height = High;
    for (const Renderer* renderer : Renderer::All()) {
        const Bounds bounds = renderer->bounds();
        const float aside = std::hypot(eye.x - bounds.center.x, eye.z - bounds.center.z);
        const float above = eye.y - bounds.min().y - Slope * aside;
        if (above > height && CastsShadow(*renderer, camera)) height = above;
    }
    return SideNearGround() * std::min(std::ceil(height / High * 4) / 4, 2.0f);
}

SunView ViewFor(const Camera& camera, const Light& sun, int texels)
{
    const Vector3 eye = camera.transform().position(), forward = camera.transform().forward();
    if (!camera.orthographic) {
        const float side = Side(camera);
        return {eye + forward * (side * 0.4f), sun, side, texels};
    }
    // It may stand anywhere above the ground that it shows.
    const float slope = std::max(-forward.y, 0.2f);
    const float seen = 2 * camera.orthographicSize * std::hypot(camera.aspect(), 1 / slope);
    const float side = std::clamp(seen, 5.0f, 2 * SideNearGround());
    return {eye + forward * ((eye.y - camera.customShadowCenter.y) / slope), sun, side, texels};
}

RenderTexture& Map(const Light& sun)
{
    static Ref<RenderTexture> map;
    const int wanted = std::min(sun.customShadowResolution, 4096);
    const int texels = wanted > 0 ? wanted : 256 << std::clamp(QualitySettings::shadowResolution, 0, 3);
    if (map && map->width() != texels) DestroyNow(map.Get());
    if (!map) {
        map = New<RenderTexture>(texels, texels, 24, RenderTextureFormat::Shadowmap);
        map->name = "Sun Shadow";
    }
    return *map;
}

}

bool SunShadow::IsWanted()
{
    const Light* sun = RenderSettings::sun.Get();
    return CommandExecutor::Get().device().showsPictures() && QualitySettings::shadows != ShadowMode::Off && sun &&
           sun->IsActiveAndEnabled() && sun->shadows != LightShadows::None;
}

void SunShadow::Draw(const Camera& camera)
{
    static const PropertyId texture = PropertyKey("_SunShadowTex").id, matrix = PropertyKey("_SunShadowMatrix").id;
    static Ref<RenderTexture> ofWorld;
    if (!camera.cullingMask.Contains(WorldLayer) && !camera.cullingMask.Contains(GroundLayer))
        return ShaderGlobals::SetTexture(texture, nullptr);  // the stage of a panel
    if (!camera.customShadowEnabled && Camera::Main().Get() != &camera) return ShaderGlobals::SetTexture(texture, ofWorld.Get());
    if (!IsWanted()) return ShaderGlobals::SetTexture(texture, (ofWorld = nullptr).Get());
    const Light& sun = *RenderSettings::sun;
    RenderTexture& map = *(ofWorld = &Map(sun));
    const SunView light = ViewFor(camera, sun, map.width());
    const auto planes = Camera::PlanesOf(light.projection * light.view);

    CommandExecutor& executor = CommandExecutor::Get();
    const CommandExecutor::Scope scope(executor);
    executor.state.view = light.view, executor.state.projection = light.projection;
    executor.SetRenderTarget({}, &map);
    executor.Clear({.depth = true});
    for (const Renderer* renderer : Renderer::All()) {
        if (!IsCaster(*renderer, camera) || !Camera::Sees(planes, renderer->bounds())) continue;
        for (int slot = 0; slot < renderer->materialCount(); ++slot) {
            Material* material = renderer->sharedMaterials()[static_cast<size_t>(slot)].Get();
            const int pass = material ? material->FindPass("ShadowCaster") : -1;
            if (pass >= 0 && !renderer->IsExcluded(slot))
                executor.DrawRenderer(renderer, material, renderer->SubMeshOf(slot), pass);
        }
    }

    static const Matrix4 clipToTexture = Matrix4::Placement(Vector3::One * 0.5f, {}, Vector3::One * 0.5f);
    ShaderGlobals::SetTexture(texture, &map);
    ShaderGlobals::SetMatrix(matrix, clipToTexture * light.projection * light.view);
}

}
