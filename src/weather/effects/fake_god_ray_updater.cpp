/*
 * Builds the shafts of light from a prefab, as one quad or as a particle emitter, and keeps them
 * aligned with the camera and the light. InitGodRayRending finds light and camera, builds what is
 * missing and shows it; DisableGodRayRending only hides it, so showing it again needs no loading.
 * While on, OnPostRender copies the look from the FakeGodRay, moves the shafts and fades them,
 * ready for the next picture. The screen particles are a separate cluster that shares the on state
 * but has its own fading by shelter.
 */
#include "weather/effects/fake_god_ray_updater.h"

#include "app/const/res_const.h"
#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "render/utility/texture_baking.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

constexpr char QUAD_SHADER[] = "Velmara Shaders/FX/FakeGodRay";
constexpr float FADE_STEP = 10 * 0.01f, EMIT_RATE_STEP = 0.5f;  // for each picture

void FakeGodRayUpdater::InitGodRayRending()
{
    godRayIsOn = true;
    const WeatherContext& context = WeatherSystem::context();
    // Looked up only while missing, so if there was no light yet, the next call tries again.
    if (!lightTran && context.light) lightTran = &context.light->transform();
    theCamera = gameObject().GetComponent<Camera>();

    if (!godRay_) CreateGodRay();
    if (godRay_) godRay_->SetActive(true);
    cluster.SetActive(true);
}

void FakeGodRayUpdater::CreateGodRay()
{
    // Also needed when there is no object: if instantiating failed before, the prefab's path is
    // still held and gets unloaded here before the next load.
    ClearGodRay();
    godRayPrefabPath =
        usesParticles ? ResSceneConst::SCENE_UNDERWATER_PARTICLE_GODRAT_PATH : ResSceneConst::SCENE_UNDERWATER_GODRAY_PATH;
    godRay_ = WeatherUtils::InstantiateObject(WeatherUtils::LoadResources<GameObject>(godRayPrefabPath).Get());
    if (!godRay_) return;

    if (usesParticles) {
        ps = godRay_->InChildren<ParticleSystem>(true);
        particleRenderer = godRay_->InChildren<ParticleRenderer>(true);
        material = WeatherUtils::GetRuntimeSharedMaterial(particleRenderer.Get());
    } else if (const Ref<Renderer> quad = godRay_->InChildren<Renderer>(true)) {
        material = New<Material>(GraphicUtility::FindShader(QUAD_SHADER).Get());
        material->SetInt("_ZTest", 8);  // the surface of the water lies before it
        quad->SetSharedMaterial(material.Get());
    }
    UpdateMaterialProps();
}

void FakeGodRayUpdater::DisableGodRayRending()
{
    godRayIsOn = false;
    if (godRay_) godRay_->SetActive(false);
    cluster.SetActive(false);
}

void FakeGodRayUpdater::ClearGodRay()
{
    // Only the quad's material was created here. The particle renderer's is shared, so its
    // reference is merely dropped further down.
    if (!usesParticles) WeatherUtils::DestroyObject(material);
    WeatherUtils::DestroyObject(godRay_);
    // Unloaded after its instance is destroyed. The exchange empties the path, so a second call
    // doesn't unload the prefab twice.
    if (!godRayPrefabPath.empty()) WeatherUtils::UnloadResources(std::exchange(godRayPrefabPath, {}));
    material = nullptr;
    ps = nullptr;
    particleRenderer = nullptr;
}

void FakeGodRayUpdater::OnDestroy()
{
    ClearGodRay();
    ReleaseUnderWaterParticles();
}

void FakeGodRayUpdater::SetScreenParticlePaths(const std::vector<std::string>& paths)
{
    if (paths == cluster.paths()) return;
    cluster.Init(theCamera.Get(), paths);
    // Paths may be set while the shafts are off; the new cluster then stays hidden until
    // InitGodRayRending activates it.
    cluster.SetActive(godRayIsOn);
}

void FakeGodRayUpdater::OnPostRender()
{
    if (!godRayIsOn || !fakeGodRay) return;
    // Repeated for each picture, so changes to the look show without a rebuild.
    UpdateMaterialProps();
    if (lightTran && theCamera) {
        if (godRay_ && usesParticles) PlaceEmitter();
        if (godRay_ && !usesParticles) PlaceQuad();
        UpdateBrightness();
    }
    UpdateScreenParticles();
}

void FakeGodRayUpdater::PlaceQuad() const
{
    const Vector3 eye = theCamera->transform().position();
    // Ten units from the eye towards the light, against the direction in which it shines, so the
    // quad stays between the two wherever the camera goes.
    godRay_->transform().SetPosition(eye - lightTran->forward() * 10);
    godRay_->transform().LookAt(eye);
}

void FakeGodRayUpdater::PlaceEmitter() const
{
    const FakeGodRay& look = *fakeGodRay;
    const Vector3 lightDir = lightTran->forward();

    // From a point ahead of the camera up the light's ray. A level ray never gets any higher.
    const Vector3 hover = theCamera->transform().position() + theCamera->transform().forward() * look.particleEmitterHoverOffset;
    // Limited by both heights: with the defaults, a hover point at y = 6 gives min(2.8, 4) = 2.8.
    // Above 8.8 the rise is negative and the emitter moves down the ray to that height.
    const float rise = std::min(look.particleEmitterMaxHeight - hover.y, look.particleEmitterHoverHeight);
    const float steepness = Vector3::Dot(lightDir, Vector3::Down);
    // Dividing by the steepness turns a rise in height into a length along the ray. For a light
    // direction of (0.6, -0.8, 0) and a rise of 4 that is 5, which moves the emitter by (-3, 4,
    // 0).
    if (std::abs(steepness) > 1e-5f) godRay_->transform().SetPosition(hover - lightDir * (rise / steepness));

    if (particleRenderer) particleRenderer->pivot.y = look.particlePivotY;
    if (!ps) return;
    // The turn from straight down to the light's direction, in radians for the particle system. A
    // light from directly above gives no tilt.
    const Vector3 tilt = Quaternion::FromTo(Vector3::Down, lightDir).EulerAngles() * Mathx::DegreesToRadians;
    ps->main.startRotationX = tilt.x;
    ps->main.startRotationY = tilt.y;
    ps->main.startRotation = tilt.z;
    ps->main.startSize = look.godRayWidth;
    ps->main.startSizeY = look.godRayLength;
    ps->shape.radius = look.particleEmitterRadius;
}

void FakeGodRayUpdater::UpdateMaterialProps() const
{
    if (!material) return;
    const FakeGodRay& look = *fakeGodRay;
    material->SetFloat(Ids::FAKE_GOD_RAY_SUN_COLOR_AMOUNT, look.godRaySunColorAmount);
    material->SetColor(Ids::TINT_COLOR, look.godRayColor);
    material->SetTexture(Ids::FAKE_GOD_RAY_MAINTEX, look.godRayMainTexture.Get());
    material->SetTexture(Ids::FAKE_GOD_RAY_MASK, look.godRayMaskTexture.Get());
    if (usesParticles) material->SetTextureScale(Ids::FAKE_GOD_RAY_MASK, {look.godRayDensityPerQuad, 1});
    material->SetFloat(usesParticles ? Ids::FAKE_GOD_RAY_MVSPEED : Ids::FAKE_GOD_RAY_MUSPEED, look.godRayDistortionSpeed);
    material->SetFloat(Ids::FAKE_GOD_RAY_DISTORTION, look.godRayDistortion);
}

void FakeGodRayUpdater::UpdateBrightness()
{
    const FakeGodRay& look = *fakeGodRay;
    const Vector3 eye = theCamera->transform().position();
    RayHit hit;
    const bool inShade =
        CollisionScene::CastRay(Ray(eye, -lightTran->forward()), hit, 10000, static_cast<uint32_t>(look.raycastLayers.value));
    // Moves by 0.1 for each picture, so passing fully between light and shade takes about ten
    // pictures and a brief obstacle only dims the shafts.
    fadeScale = Mathx::Clamp01(fadeScale + (inShade ? -FADE_STEP : FADE_STEP));

    // The small addend prevents a division by zero when both heights are equal; brightness then
    // jumps from none to full within 0.001 above that height. With -10 and 0, an eye at -5 gets
    // about half.
    const float band = std::max(look.fadeMaxHeight, look.fadeMinHeight) - look.fadeMinHeight + 0.001f;
    const float height = Mathx::Clamp01((eye.y - look.fadeMinHeight) / band);
    if (material) material->SetFloat(Ids::BRIGHTNESS, look.godRayBrightness * fadeScale * height);
}

void FakeGodRayUpdater::UpdateScreenParticles()
{
    if (cluster.paths().empty()) return;
    cluster.UpdatePosition();
    // Two pictures are enough to go from full emission to none or back. Starting in shelter, the
    // rate still begins at 1 and falls from there.
    underWaterPaticleEmitRate =
        Mathx::Clamp01(underWaterPaticleEmitRate + (underWaterPaticleEmit ? EMIT_RATE_STEP : -EMIT_RATE_STEP));
    cluster.UpdateEmission(underWaterPaticleEmitRate);
}

void FakeGodRayUpdater::Describe(TypeBuilder<FakeGodRayUpdater>& t)
{
    t.Name("Draxen.Weather.FakeGodRayUpdater").Base<Component>();
}

static const Registered<FakeGodRayUpdater> registered;

}
