#pragma once

#include "core/names.h"
#include "host/object/object.h"
#include "host/particles/particle_values.h"

#include <string_view>
#include <vector>

namespace Draxen
{

/// The particles that rise from a trail. They are switched by their rates, so that those in the air live on.
class TrailEffect
{
public:
    void Create(std::string_view path, Transform& carrier);  // silent at first
    void Destroy();

    void Emit();
    void StopEmit();
    void Stop();

private:
    struct Emitter {
        Ref<ParticleSystem> system;
        ParticleValue rateOverTime, rateOverDistance;  // as authored
    };

    Ref<GameObject> prefab, instance;
    std::vector<Emitter> emitters;
};

}
