#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Tools
{

/// Holds an effect back for a while each time it is shown. What the effect's level hides stays hidden afterwards,
/// and an effect that is stopped meanwhile doesn't show any more.
class DelayPlay : public DZ::Core::DZBehaviour
{
public:
    float delayTime = 0;  // seconds

    static void Describe(TypeBuilder<DelayPlay>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    Routine DelayRoutine();
    void SetRunning(bool running);

    bool initialized = false, isWaiting = false;
    std::vector<Ref<Animator>> animators;
    std::vector<Ref<ClipPlayer>> animations;
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<Ref<Renderer>> renders;
};

}
