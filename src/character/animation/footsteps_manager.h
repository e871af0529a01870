#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen::Manager
{

/// Plays footsteps by ground and shoe.
class FootstepsManager : public DZ::Core::BaseManager
{
public:
    struct Footsteps {
        std::string leftFx, rightFx;
    };

    // TODO(character/animation): keep the records, and draw footprints
    const Footsteps* GetNpcFootstepInfo(int materialId) const { return nullptr; }
    int GetMaterialIDWithWeather(int materialId) const { return materialId; }
    bool EmitFootStep(Entites::EffectItemInfo* info, Game::EffectGenerator* generator) { return false; }

    void StopFootStep(bool force) {}  // TODO(character/animation): stop the steps that sound

    static void Describe(TypeBuilder<FootstepsManager>& t);
};

}
