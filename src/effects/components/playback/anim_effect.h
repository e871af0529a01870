#pragma once

#include "entities/names.h"
#include "host/scene/component.h"

namespace Draxen::ParticleEffect
{

/// Keeps a looping effect in step with the looping animation of a model's part: it restarts at the same moment of each loop.
class AnimEffect : public Component
{
public:
    int effectKey = 0;       // 0: no effect
    float effectOffset = 0;  // seconds into the animation
    int modelId = 0, modelSubId = 0;
    Ref<ClipPlayer> anim;

    void StopEffect();  // the part's next wearer starts it again

    static void Describe(TypeBuilder<AnimEffect>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override { StopEffect(); }

private:
    void Spawn(Game::EffectGenerator& generator);
    void Retrigger(const Game::EffectGenerator& generator);

    Ref<Game::ModelView> modelView;
    int effectId = 0;
    float animLength = 0;
    double startTime = 0;
    bool needReset = false;  // it was triggered in this loop
};

}
