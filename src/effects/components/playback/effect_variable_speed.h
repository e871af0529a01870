#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Utility
{

/// Plays an effect's particles and clips faster or slower.
class EffectVariableSpeed : public Component
{
public:
    float speed() const { return speed_; }
    void SetSpeed(float speed);

    static void Describe(TypeBuilder<EffectVariableSpeed>& t);

private:
    float speed_ = 1;
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<Ref<ClipPlayer>> animations;
};

}
