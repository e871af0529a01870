#pragma once

#include "host/object/event.h"
#include "host/scene/game_object.h"
#include "weather/names.h"

#include <string>

namespace Draxen::EffectLevel
{
class EffectLevelSetting;
}

namespace Draxen::Weather
{

/// Owns one instance of a particle effect: creates it at first need, and from then on only switches it on and off.
class ParticleRendererBase
{
public:
    Ref<Transform> root;          // the instance's parent
    Ref<GameObject> particleObj;  // the instance, once there is one
    Event<GameObject*> onResourcesLoaded, onResourcesWillUnload;

    virtual ~ParticleRendererBase() = default;

    const std::string& particlePath() const { return particlePath_; }
    void SetParticlePath(std::string_view path);  // another one releases the instance
    bool isPlaying() const { return isPlaying_; }

    virtual bool Apply(float amount);         // returns whether it is wanted on
    virtual bool PrepareParticleResources();  // true when the instance was just created
    virtual void ReleaseParticleResources();  // its template stays in the weather's cache
    void Update(float deltaTime)
    {
        if (isPlaying_) UpdateTransform(deltaTime);
    }

protected:
    virtual void UpdateTransform(float deltaTime) {}

private:
    std::string particlePath_;
    bool resMissing = false;  // no further load is tried until a release
    bool isPlaying_ = false;
};

/// One that also fades its effect by the amount, and shows it at the scripts' effect level.
class WeatherParticleRenderer : public ParticleRendererBase
{
public:
    static inline int currentLevel = 0;

    bool Apply(float amount) override;
    bool PrepareParticleResources() override;
    void ReleaseParticleResources() override;

    void RefreshEffectLevel() const;
    void SetPosition(Vector3 position) const;
    Vector3 GetPosition() const;  // zero without an instance

private:
    std::vector<Ref<Renderer>> renderers;
    Ref<EffectLevel::EffectLevelSetting> effectLevelSetting;
};

/// The component of the object at `path` below an effect's instance, or null.
template <class T>
Ref<T> FindPart(const GameObject& effect, std::string_view path)
{
    const Ref<Transform> part = effect.transform().Find(path);
    return part ? part->gameObject().template GetComponent<T>() : nullptr;
}

}
