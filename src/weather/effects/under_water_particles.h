#pragma once

#include "host/maths/vectors.h"
#include "host/scene/component.h"
#include "weather/names.h"

#include <vector>

namespace Draxen::Weather
{

/// On the root of an underwater effect: where it floats, seen from the camera.
class UnderWaterParticleOffset : public Component
{
public:
    static constexpr float DefaultForwardOffset = 2, DefaultMoveDirOffset = 15;  // also for effects without this component

    float cameraForwardOffset = DefaultForwardOffset;
    float cameraMoveDirOffser = DefaultMoveDirOffset;  // along the camera's movement

    static void Describe(TypeBuilder<UnderWaterParticleOffset>& t);
};

/// The effects that float around a camera under water.
class UnderWaterParticleCluster
{
public:
    /// Replaces the effects; those that don't load are left out. Without a camera they stay under the weather's root.
    void Init(Camera* camera, std::vector<std::string> paths);
    void Destroy();

    const std::vector<std::string>& paths() const { return pathList; }
    void SetActive(bool active) const;
    void UpdatePosition();                       // ahead of the camera, and of its movement since the last call
    void UpdateEmission(float rateMulti) const;  // of the templates' rates

private:
    struct Effect {
        Ref<GameObject> object;
        Ref<UnderWaterParticleOffset> offset;
    };
    struct Emitter {
        Ref<ParticleSystem> system;
        float initialRate;
    };

    void Add(GameObject& effect);

    Ref<Camera> cam;
    std::vector<std::string> pathList;
    std::vector<Effect> effects;
    std::vector<Emitter> emitters;
    Vector3 cameraPosLastFrame;
};

/// Gives a camera other than the weather's its own underwater effects while it is enabled.
class UnderWaterParticleForExtraCamera : public Component
{
public:
    void UpdateUnderWaterParticlePosition() { cluster.UpdatePosition(); }  // for code that moves the camera
    void ReleaseUnderWaterParticles() { cluster.Destroy(); }

    static void SetChildrenLock(GameObject& go, bool enable);  // against selection in an editor

    static void Describe(TypeBuilder<UnderWaterParticleForExtraCamera>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { ReleaseUnderWaterParticles(); }

private:
    UnderWaterParticleCluster cluster;
};

}
