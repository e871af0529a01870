#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen
{

/// On a particle system of falling leaves: more fall as the wind rises, and they swirl away from the player.
class LeafDrop : public Component
{
public:
    enum class WindType : int { noWind, smallWind, bigWind };

    float windForceOnLeaf = 0;  // of the player
    WindType windType = WindType::noWind;
    int windForceHeight = 0, windForceBottom = 0;
    float planeOffset = 0;        // the height of the ground
    float rateOverTime = 20;      // leaves a second
    Ref<ParticleSystem> leafPar;  // the one on this object, a second after the start, unless it is set

    void SetParticleValue();  // binds the particles, fills their shared material and plays them
    void SetWindType();
    void SetPlayerPosition(Vector3 position);

    // Buttons of templates call these by name.
    void PlayButtonOn() { SetParticleValue(); }
    void StopButtonOn();
    void DoEmit();

    static void Describe(TypeBuilder<LeafDrop>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    Routine BindAfterASecond();

    Ref<Material> leafParMaterial;
    Ref<Transform> thePlayer;
    RoutineRef binding;
};

}
