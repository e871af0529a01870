/*
 * Moves a fade's progress by a signed speed on each tick until it reaches 0 or 1. An effect that
 * fades out stays active until progress is 0.
 */
#include "character/render/effects/model_effect.h"

namespace Draxen::Game
{

void ModelEffect::StartFadeIn(float duration)
{
    active = true;
    elapsed = 0;
    isFading = !IsInstant(duration);
    progress = isFading ? 0 : 1;
    if (isFading) speed = 1 / duration;
}

void ModelEffect::StartFadeOut(float duration)
{
    if (IsInstant(duration)) {
        active = false;
        return;
    }
    progress = 1;
    speed = -1 / duration;
    isFading = true;
}

bool ModelEffect::UpdateTick(float deltaTime)
{
    if (active) elapsed += deltaTime;
    if (!isFading) return false;
    progress += speed * deltaTime;
    if (speed < 0 && progress <= 0) {
        progress = 0;
        active = isFading = false;
    } else if (speed >= 0 && progress >= 1) {
        progress = 1;
        isFading = false;
    }
    // The tick that ends a fade returns true as well, so its final value is written.
    return true;
}

}
