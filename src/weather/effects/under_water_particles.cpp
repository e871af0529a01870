/*
 * Keeps a set of looping effects around a camera and adjusts their place and density. `Init`
 * builds two lists, the instances with their optional offsets and the particle systems with their
 * original rates; `UpdatePosition` works on the first and `UpdateEmission` on the second.
 * `Destroy` gives back instances and templates. The component at the end ties one such cluster to
 * the camera on its own object, from enabling to disabling.
 */
#include "weather/effects/under_water_particles.h"

#include "app/const/res_const.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

void UnderWaterParticleCluster::Init(Camera* camera, std::vector<std::string> paths)
{
    // The old paths must be released before they are overwritten. `paths` is a copy, so even this
    // cluster's own list may be passed in.
    Destroy();
    cam = camera;
    pathList = std::move(paths);
    for (const std::string& path : pathList) {
        if (const Ref<GameObject> effect = WeatherUtils::InstantiateObject(WeatherUtils::LoadResources<GameObject>(path).Get()))
            Add(*effect);
    }
    SetActive(true);
}

void UnderWaterParticleCluster::Add(GameObject& effect)
{
    if (cam) {
        effect.transform().SetPositionAndRotation(cam->transform().position(), cam->transform().rotation());
        effect.transform().SetParent(&cam->transform());
    }
    effect.hideFlags = HideFlags::NotSaved;
    effects.push_back({&effect, effect.GetComponent<UnderWaterParticleOffset>()});

    std::vector<Ref<ParticleSystem>> systems;
    effect.Collect(systems, true);
    // The rate is noted before `UpdateEmission` can change it.
    for (const Ref<ParticleSystem>& system : systems) emitters.push_back({system, system->emission.rateOverTime.constant});
}

void UnderWaterParticleCluster::Destroy()
{
    for (Effect& effect : effects) WeatherUtils::DestroyObject(effect.object);
    // Paths whose effect didn't load are in the list too, so they are released like the others.
    for (const std::string& path : pathList) WeatherUtils::UnloadResources(path);
    effects.clear();
    emitters.clear();
    pathList.clear();
    cam = nullptr;
}

void UnderWaterParticleCluster::SetActive(bool active) const
{
    for (const Effect& effect : effects) {
        if (effect.object) effect.object->SetActive(active);
    }
}

void UnderWaterParticleCluster::UpdatePosition()
{
    if (!cam) return;
    const Vector3 position = cam->transform().position(), forward = cam->transform().forward();
    // The exchange stores the new position and yields the old one, so a second call without
    // movement in between finds no direction. Speed doesn't count: a camera that looks along z and
    // goes from (0, 0, 0) to (3, 0, 0) puts an effect with the default offsets at (3 + 15, 0, 2).
    const Vector3 moveDir = (position - std::exchange(cameraPosLastFrame, position)).Normalized();
    for (const auto& [object, offset] : effects) {
        const float ahead = offset ? offset->cameraForwardOffset : UnderWaterParticleOffset::DefaultForwardOffset;
        const float along = offset ? offset->cameraMoveDirOffser : UnderWaterParticleOffset::DefaultMoveDirOffset;
        if (object) object->transform().SetPosition(position + forward * ahead + moveDir * along);
    }
}

void UnderWaterParticleCluster::UpdateEmission(float rateMulti) const
{
    for (const auto& [system, initialRate] : emitters) {
        // Multiplies the noted rate, not the present one, so repeated calls don't add up: a rate
        // of 10 at 0.5 gives 5 however often it is set.
        if (system) system->emission.rateOverTime = initialRate * rateMulti;
    }
}

void UnderWaterParticleForExtraCamera::OnEnable()
{
    const auto& paths = ResSceneConst::SCENE_UNDERWATER_PARTICLE_PATHS;
    cluster.Init(gameObject().GetComponent<Camera>().Get(), {std::begin(paths), std::end(paths)});
}

void UnderWaterParticleForExtraCamera::SetChildrenLock(GameObject& go, bool enable)
{
    go.Visit(true, [enable](GameObject& object) {
        // Changes a single flag and keeps the others, such as the `NotSaved` that `Add` sets on an
        // effect.
        object.hideFlags = enable ? object.hideFlags | HideFlags::NotSelectable : object.hideFlags & ~HideFlags::NotSelectable;
    });
}

void UnderWaterParticleOffset::Describe(TypeBuilder<UnderWaterParticleOffset>& t)
{
    t.Name("Draxen.Weather.UnderWaterParticleOffset").Base<Component>();
    t.Saved("cameraForwardOffset", &UnderWaterParticleOffset::cameraForwardOffset);
    t.Saved("cameraMoveDirOffser", &UnderWaterParticleOffset::cameraMoveDirOffser);
}

void UnderWaterParticleForExtraCamera::Describe(TypeBuilder<UnderWaterParticleForExtraCamera>& t)
{
    t.Name("Draxen.Weather.UnderWaterParticleForExtraCamera").Base<Component>();
}

static const Registered<UnderWaterParticleOffset, UnderWaterParticleForExtraCamera> registered;

}
