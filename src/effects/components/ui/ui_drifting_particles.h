#pragma once

#include "core/names.h"
#include "host/particles/particle_system.h"

namespace Draxen
{

class UIWindField;

/// Lets the particles beside it fall like flat flakes through the wind field below its parent. All its values count by the frame.
class UIDriftingParticles : public Component
{
public:
    Vector3 friction;  // what a flake keeps of its speed along and across itself, and of its tumbling
    Vector2 spin;      // how those two speeds make it tumble
    float gravity = 0, wind = 0;

    static void Describe(TypeBuilder<UIDriftingParticles>& t);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void Drift(Particle& flake, float push) const;

    Ref<UIWindField> field;
    std::vector<Particle> flakes;  // reused by every frame
};

}
