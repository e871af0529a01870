#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Game
{

/// Plays the same random clip on the parent of each renderer below its object, at random intervals.
class EyeballMove : public DZ::Core::DZBehaviour
{
public:
    std::vector<Ref<AnimationClip>> clips;
    float minDuration = 3, maxDuration = 4;  // seconds between clips

    static void Describe(TypeBuilder<EyeballMove>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void AddPlayers();
    Routine StartMove();

    std::vector<Ref<ClipPlayer>> anims;
};

}
