#pragma once

#include "weather/area_object.h"
#include "weather/layers/backdrop.h"
#include "weather/models/lightning_models.h"

namespace Draxen::Weather
{

enum class LightningState : int { LightningStopped, PrepareNewLightning, LightningPending, PlayNewLightning, LightningPlaying };

/// While the player stands in it and the weather has lightning, it strikes at random intervals and makes a cloud flash.
class LightningAreaData : public AreaObject
{
public:
    LightningGenerationModel generation;
    LightningProceduralModel lightning;

    LightningAreaData();

    bool thunderStormOnly() const { return generation.settings.thunderStormOnly; }
    LightningState lightningState() const { return state; }

    void UpdateLightning(float deltaTime);
    void StopLightning();    // the next strike comes after the short first wait
    void RelaseLightning();  // stops it and destroys the cloud

    static void Describe(TypeBuilder<LightningAreaData>& t);

private:
    void Wait(float atLeast);
    void Strike();
    void FollowStrike();
    void EndStrike(LightningState next);

    LightningState state = LightningState::LightningStopped;
    float lightningCountdown = 0;  // seconds
    Held<LightningPlayer> lightningPlayer;
    Backdrop lightningCloud;
    Quaternion lightningCloudRot;
};

}
