#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"
#include "host/particles/particle_modules.h"

#include <string>
#include <vector>

namespace Draxen::Load
{
class EffectItem;
}

namespace Draxen::Manager
{

/// One instance of an effect, whose particles are all the footprints or markers of its asset.
class StepEmitterItem : public Shared
{
public:
    StepEmitterItem(std::string path, Held<Load::EffectItem> effect);
    ~StepEmitterItem() override;

    const std::string assetPath;
    bool routeEff = false;

    void SetActive(bool active);  // while active, an expired footprint stays until its particle is needed
    void SetLayer(int layer);
    void SetVisible(bool visible);
    void Emit(Vector3 position, float yaw);
    void Clear(bool stop);  // stops emitting, or else removes the particles
    int GetParticleCount() const;
    void Unload();

private:
    struct EmitterUnit {
        Ref<ParticleSystem> ps;
        Vector3 posOffset;
        RingBufferMode ringBufferMode;  // this and the next as authored, restored by `Unload`
        float shapeRotation;
    };

    Held<Load::EffectItem> effectItem;
    std::vector<EmitterUnit> emitterUnits;
};

}
