/*
 * Holds the scene objects of single bolts and plays their fading. GetTemporary takes an idle bolt
 * from the pool or makes one, BuildLightning gives it a shape, times and a place, and
 * DrawLightning is then called with the time since the strike began. ReleaseTemporary hides the
 * bolt and puts it back for later use. A bolt has its own mesh and material because shape, colour
 * and growth differ between bolts that show together.
 */
#include "weather/effects/lightning_renderer.h"

#include "host/object/hide_flags.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "resources/resources_manager.h"
#include "weather/effects/lightning_procedural.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

#include <deque>

namespace Draxen::Weather
{

constexpr char NAME[] = "_lightning";
constexpr float MESH_LENGTH = 1000;
constexpr int LAYER_TRANSPARENT_FX = 1;

// One generator can serve all bolts, since Generate has filled the mesh by the time it returns.
static LightningProcedural procedural;
static std::deque<LightningRenderer> lightningPool;

static float RandomIn(Vector2 range)
{
    return Random::Range(range.x, range.y);
}

LightningRenderer LightningRenderer::GetTemporary()
{
    if (lightningPool.empty()) return CreateLightning();
    const LightningRenderer renderer = lightningPool.front();
    lightningPool.pop_front();
    return renderer;
}

void LightningRenderer::ReleaseTemporary(const LightningRenderer& renderer)
{
    if (renderer.go) renderer.go->SetActive(false);
    lightningPool.push_back(renderer);
}

bool LightningRenderer::ReduceLightningPool()
{
    if (lightningPool.empty()) return false;
    // The pool isn't empty here, so GetTemporary can't create a new bolt.
    GetTemporary().ReleaseResources();
    return true;
}

LightningRenderer LightningRenderer::CreateLightning()
{
    LightningRenderer bolt;
    bolt.mesh = New<Mesh>();
    bolt.mesh->name = NAME;
    bolt.mesh->MarkDynamic();
    bolt.material = New<Material>(Manager::ResourcesManager::LoadShader(WeatherConst::LIGHTNING_SHADER).Get());
    bolt.material->name = NAME;

    bolt.go = GameObject::Create(NAME);
    // Stays hidden until the first DrawLightning.
    bolt.go->SetActive(false);
    bolt.go->transform().SetParent(WeatherSystem::context().root.Get());
    bolt.go->hideFlags = HideFlags::NotSaved;
    bolt.go->layer = LAYER_TRANSPARENT_FX;
    bolt.go->AddComponent<MeshFilter>()->sharedMesh = bolt.mesh;
    bolt.go->AddComponent<MeshRenderer>()->SetSharedMaterial(bolt.material.Get());
    return bolt;
}

void LightningRenderer::ReleaseResources()
{
    WeatherUtils::DestroyObject(go);
    WeatherUtils::DestroyObject(mesh);
    WeatherUtils::DestroyObject(material);
}

void LightningRenderer::BuildLightning(Vector3 start, Vector3 end, const LightningProceduralModel& shape, int seed,
                                       Vector3 cameraPos)
{
    const LightningProceduralSettings& s = shape.settings;
    // Seeds the shared generator. Shape, brightness and times are drawn from it in this order, so
    // another draw in between would change the look of a given seed.
    Random::Seed(seed);
    procedural.Generate(s, *mesh, Vector3::Zero, Vector3::Down * MESH_LENGTH);
    material->SetColor(Ids::COLOR, s.lightningColor);
    material->SetFloat(Ids::BRIGHTNESS, RandomIn(s.lightningStrength));
    inTime = RandomIn(s.fadeInTimeRange);
    keepTime = RandomIn(s.keepTimeRange);
    outTime = RandomIn(s.fadeOutTimeRange);

    startPoint = start;
    endPoint = end;
    startRot = Quaternion::FromTo(Vector3::Down, (end - start).Normalized());
    Place(start, end, startRot, cameraPos);
    // The mesh is built 1000 long, straight down from the origin; ends 250 apart give a scale of
    // 0.25.
    go->transform().SetLocalScale(Vector3::One * (Vector3::Distance(start, end) / MESH_LENGTH));
}

/// The flat mesh faces the camera.
void LightningRenderer::Place(Vector3 start, Vector3 end, const Quaternion& rotation, Vector3 cameraPos) const
{
    // Without the height, the turn is about the vertical, along which the mesh is built. It is
    // applied before `rotation` leans the bolt, so the ends stay in line.
    const Vector3 toCamera = Vector3{cameraPos.x - end.x, 0, cameraPos.z - end.z}.Normalized();
    go->transform().SetPositionAndRotation(start, rotation * Quaternion::LookRotation(toCamera));
}

bool LightningRenderer::DrawLightning(float time, float& strength) const
{
    const bool shows = time < inTime + keepTime + outTime;
    go->SetActive(shows);
    strength = 0;
    if (!shows) return false;

    // A fade-in of 0 goes straight to 1 and isn't divided by. A fade-out of 0 isn't either, as the
    // bolt has stopped showing by then.
    const float growth = time < inTime ? time / inTime : 1;
    const float faded = time < inTime + keepTime ? 0 : (time - inTime - keepTime) / outTime;
    // Falls faster than a straight line: with 0.1, 0.2 and 0.5 seconds for in, keep and out,
    // `faded` is 0.5 at 0.55 seconds and the strength 0.5 * 0.6 / 1.1, about 0.27.
    strength = growth * (1 - faded) * 0.6f / (faded + 0.6f);

    if (WeatherContext::movingScene)
        Place(WeatherContext::WorldToMovingSceneSpace(startPoint), WeatherContext::WorldToMovingSceneSpace(endPoint),
              WeatherContext::WorldToMovingSceneSpace(startRot), WeatherSystem::context().cameraPos);
    material->SetColor(Ids::COLOR, material->GetColor(Ids::COLOR).WithAlpha(strength));
    material->SetFloat(Ids::AMOUNT, growth);
    return true;
}

}
