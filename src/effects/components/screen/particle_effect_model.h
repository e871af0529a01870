#pragma once

#include "entities/names.h"
#include "host/scene/component.h"

namespace Draxen::ParticleEffect
{

/// What a skill effect does to the camera while it plays.
class ParticleEffectModel : public Component
{
public:
    void PlayEffect(Entites::Entity* caster, bool isMainPlayer) {}  // TODO(effects/components): start the accompaniments
};

}
