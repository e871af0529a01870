#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Game
{

/// Plays one of the clips of its object's clip player at random intervals.
class EyeBlink : public DZ::Core::DZBehaviour
{
public:
    float minDuration = 3, maxDuration = 5;  // seconds between blinks

    static void Describe(TypeBuilder<EyeBlink>& t);

protected:
    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Routine StartBlink();
    void StepClip();

    Ref<ClipPlayer> anim;
    std::vector<std::string> clips;
    int lastClip = -1;
};

}
