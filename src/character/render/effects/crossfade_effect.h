#pragma once

#include "character/render/effects/model_effect.h"
#include "host/object/callback.h"

#include <unordered_map>

namespace Draxen::Game
{

/// The course of a cross-fade between invisible (0) and visible (1).
struct Crossfade {
    bool active = false;
    float speed = 0;  // progress per second
    float progress = 1;

    // Both go on from the present progress.
    void StartFadeIn(float duration);
    void StartFadeOut(float duration);
    bool CommonUpdate(float deltaTime);  // true while it runs

    void InitState(bool fadeIn) { progress = fadeIn ? 0 : 1; }
};

/// Dithers the materials of one renderer in or out, in sixteen steps.
class CrossfadeEffect : public Crossfade
{
public:
    void ApplyToMaterial(const Materials& materials);

private:
    void ApplyProperty(const Materials& materials) const;
    void EnableKeywords(const Materials& materials);
    void RestoreKeywords(const Materials& materials);

    /// The materials whose keywords the fade has switched on, and whether they had an alpha test of their own.
    std::unordered_map<Ref<Material>, bool> alphaTestOn;
};

/// Times one request for a cross-fade.
struct CrossfadeEventTimer : Crossfade {
    ModelPart part = ModelPart::None;
    Callback<void()> onFinished;
};

}
