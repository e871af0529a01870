/*
 * Holds the settings of a ray marched sea of clouds and hands them to its material. The settings
 * come from the component itself or are copied from a data asset by Apply. Before its camera
 * renders, the component tells the offscreen render manager when it was switched on or off, and
 * while on it refills the material. The material and the quad are created on first request, kept
 * for later frames and destroyed on disabling.
 */
#include "render/environment/clouds/ray_marching_cloud.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "render/environment/helpers.h"
#include "render/environment/passes/offscreen_render_manager.h"
#include "render/pipeline/scene_render_target.h"
#include "render/property_id.h"
#include "resources/resources_manager.h"
#include "weather/weather_system.h"

namespace Draxen
{

static Vector3 TowardsTheSun()
{
    const Ref<Light> light = Weather::WeatherSystem::ready() ? Weather::WeatherSystem::context().light : nullptr;
    // A light's forward axis is the way its rays travel, hence the minus. Without weather or a
    // light the sun stands straight overhead.
    return light ? -light->transform().forward() : Vector3::Up;
}

// Fields not named here keep the defaults of the struct, such as a `minHeight` of 0. The component
// doesn't share these values: it begins with a `scale` of 5, an asset with 1.
RayMarchingCloudData::RayMarchingCloudData()
    : RayMarchingSettings{.maxHeight = 20,
                          .fadeDist = 1.8f,
                          .scale = 1,
                          .sampleTime = 13,
                          .cloudColor = {0.78f, 0.78f, 0.78f},
                          .lightStepLength = 2,
                          .alphaOffset = 0.15f,
                          .fadeFactor = 0.00014f,
                          .brightness = 0.1f,
                          .cloudNoiseMulti = 8,
                          .stepLengthOutsideRange = 0.3f,
                          .boxAreaHalfLengthWidthHeight = {0.5f, 0.5f, 0.5f}}
{}

void RayMarchingCloud::Apply(const RayMarchingSettings& settings)
{
    RayMarchingSettings next = settings;
    // `useBoxArea` itself is still taken over, so the box stops counting but keeps its place for
    // later settings.
    if (!next.useBoxArea) {
        next.boxAreaPosition = boxAreaPosition;
        next.boxAreaDirection = boxAreaDirection;
        next.boxAreaHalfLengthWidthHeight = boxAreaHalfLengthWidthHeight;
    }
    // Assigns only the settings part; the switch, the material and the quad of the component stay
    // as they are.
    RayMarchingSettings::operator=(next);
}

Ref<Material> RayMarchingCloud::cloudMaterial()
{
    if (cloudMaterial_) return cloudMaterial_;
    // If the shader can't be loaded the result is null, and the next call tries again.
    if (const Ref<Shader> shader = Manager::ResourcesManager::LoadShader(CLOUD_SHADER_NAME))
        cloudMaterial_ = New<Material>(shader.Get());
    return cloudMaterial_;
}

Ref<Mesh> RayMarchingCloud::GetCustomQuad()
{
    if (customQuad) return customQuad;
    constexpr Vector3 corners[] = {{-0.5f, -0.5f, 0}, {0.5f, -0.5f, 0}, {0.5f, 0.5f, 0}, {-0.5f, 0.5f, 0}};
    // The vertices run anticlockwise from the bottom left, the rows of GetFrustumCorners clockwise
    // from the top left. So the first vertex, bottom left, names row 3 and the last, top left, row
    // 0. Changing one order requires changing the other.
    constexpr Vector4 uvs[] = {{0, 0, 3, 0}, {1, 0, 2, 0}, {1, 1, 1, 0}, {0, 1, 0, 0}};
    constexpr int triangles[] = {0, 1, 2, 0, 2, 3};
    customQuad = New<Mesh>();
    customQuad->SetVertices(corners);
    customQuad->SetUvs(0, uvs);
    customQuad->SetTriangles(triangles);
    return customQuad;
}

Matrix4 RayMarchingCloud::GetFrustumCorners(const Camera& camera)
{
    const float top = TanOfHalfView(camera), right = top * camera.aspect();
    // The corners lie one unit in front of the camera, which looks along negative z. With a `top`
    // of 0.5 and an aspect of 2, row 0 is (-1, 0.5, -1).
    return MatrixOfRows({{{-right, top, -1}, {right, top, -1}, {right, -top, -1}, {-right, -top, -1}}});
}

void RayMarchingCloud::OnPreRender()
{
    // Stores the new state and compares it with the old one in one step, so the manager hears of a
    // change once and not every frame.
    if (std::exchange(preRayMarchingOn, rayMarchingOn) != rayMarchingOn)
        OffscreenRenderManager::GetInstance().SetRayMarchingCloudEnable(rayMarchingOn);
    // The call to cloudMaterial() creates the material if need be, and its check guards the use of
    // `cloudMaterial_` after it.
    if (rayMarchingOn && cloudMaterial()) FillMaterial(*cloudMaterial_, *gameObject().GetComponent<Camera>());
}

void RayMarchingCloud::FillMaterial(Material& material, const Camera& camera) const
{
    if (const auto srt = gameObject().GetComponent<RenderPipeline::SceneRenderTarget>())
        material.SetTexture("_CameraDepthTexture"_id, srt->GetDepthTargetForShaders().Get());
    material.SetTexture("_ValueNoise"_id, valueNoise.Get());
    material.SetVector("_SunDir"_id, AsVector4(TowardsTheSun()));
    material.SetFloat("_MinHeight"_id, minHeight);
    material.SetFloat("_MaxHeight"_id, maxHeight);
    material.SetFloat("_FadeDist"_id, fadeDist);
    material.SetFloat("_Scale"_id, scale);
    material.SetMatrix("_FrustumCornersWS"_id, GetFrustumCorners(camera));
    material.SetMatrix("_CameraInvViewMatrix"_id, camera.cameraToWorld());
    material.SetVector("_CameraWS"_id, AsVector4(camera.transform().position()));
    // At least one sample: the component's default of 0 reaches the shader as 1.
    material.SetInt("_SampleTime"_id, std::max(sampleTime, 1));
    material.SetVector("_Speed"_id, AsVector4(speed));
    material.SetColor("_CloudColor"_id, cloudColor);
    material.SetFloat("_LightStepLength"_id, lightStepLength);
    material.SetFloat("_AlphaOffset"_id, alphaOffset);
    material.SetFloat("_FadeFactor"_id, fadeFactor);
    // Stored as an addition to full brightness: 0 leaves 1, and the asset's default of 0.1 gives
    // 1.1.
    material.SetFloat("_Brightness"_id, brightness + 1);
    material.SetFloat("_CloudNoiseMulti"_id, cloudNoiseMulti);

    // The material lasts from frame to frame, so the keyword of an earlier box has to be switched
    // off explicitly. The box values needn't be sent then.
    if (!useBoxArea) return material.DisableKeyword(KEYWORD_BOX_AREA);
    material.EnableKeyword(KEYWORD_BOX_AREA);
    material.SetVector("_BoxPos"_id, AsVector4(boxAreaPosition));
    material.SetVector("_BoxDir"_id, AsVector4(boxAreaDirection));
    material.SetVector("_BoxHalfLengthWidthHeight"_id, AsVector4(boxAreaHalfLengthWidthHeight));
    material.SetFloat("_StepLengthOutsideRange"_id, stepLengthOutsideRange);
}

void RayMarchingCloud::OnDisable()
{
    DestroyNow(cloudMaterial_.Get());
    DestroyNow(customQuad.Get());
    OffscreenRenderManager& passes = OffscreenRenderManager::GetInstance();
    // OnDestroy runs this method again, and the reset keeps the manager from being told twice. It
    // also lets the next OnPreRender report the clouds as on if the component is enabled again
    // with `rayMarchingOn` still set.
    if (std::exchange(preRayMarchingOn, false)) passes.SetRayMarchingCloudEnable(false);
    passes.setAllGrabCommandBufferDirty();  // they draw with both
}

// Shared by the asset and the component, which both derive from the settings, so that they save
// the same fields under the same names. A new setting has to be added here to be saved, whereas
// Apply copies it without further work.
template <class T>
static void DescribeSettings(TypeBuilder<T>& t)
{
    t.Saved("minHeight", &RayMarchingSettings::minHeight);
    t.Saved("maxHeight", &RayMarchingSettings::maxHeight);
    t.Saved("fadeDist", &RayMarchingSettings::fadeDist);
    t.Saved("scale", &RayMarchingSettings::scale);
    t.Saved("valueNoise", &RayMarchingSettings::valueNoise);
    t.Saved("sampleTime", &RayMarchingSettings::sampleTime);
    t.Saved("speed", &RayMarchingSettings::speed);
    t.Saved("cloudColor", &RayMarchingSettings::cloudColor);
    t.Saved("lightStepLength", &RayMarchingSettings::lightStepLength);
    t.Saved("alphaOffset", &RayMarchingSettings::alphaOffset);
    t.Saved("fadeFactor", &RayMarchingSettings::fadeFactor);
    t.Saved("brightness", &RayMarchingSettings::brightness);
    t.Saved("cloudNoiseMulti", &RayMarchingSettings::cloudNoiseMulti);
    t.Saved("stepLengthOutsideRange", &RayMarchingSettings::stepLengthOutsideRange);
    t.Saved("useBoxArea", &RayMarchingSettings::useBoxArea);
    t.Saved("boxAreaPosition", &RayMarchingSettings::boxAreaPosition);
    t.Saved("boxAreaDirection", &RayMarchingSettings::boxAreaDirection);
    t.Saved("boxAreaHalfLengthWidthHeight", &RayMarchingSettings::boxAreaHalfLengthWidthHeight);
}

void RayMarchingCloudData::Describe(TypeBuilder<RayMarchingCloudData>& t)
{
    t.Name("RayMarchingCloudData").Base<DataAsset>();
    DescribeSettings(t);
}

void RayMarchingCloud::Describe(TypeBuilder<RayMarchingCloud>& t)
{
    t.Name("RayMarchingCloud").Base<Component>();
    t.Saved("rayMarchingOn", &RayMarchingCloud::rayMarchingOn);
    DescribeSettings(t);
}

static const Registered<RayMarchingCloudData, RayMarchingCloud> registered;

}
