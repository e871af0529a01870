#pragma once

#include "host/object/data_asset.h"
#include "host/scene/routine.h"
#include "weather/effects/lightning_renderer.h"

namespace Draxen::Weather
{

/// How the bolts of scripts and cutscenes look.
class LightningAsset : public DataAsset
{
public:
    LightningProceduralModel model;

    static void Describe(TypeBuilder<LightningAsset>& t);
};

/// One strike of some bolts. It plays by itself; keep it only to stop it or to read its strength.
class LightningPlayer : public Shared
{
public:
    static constexpr int MaxBolts = 100;

    float lightningTime = 0;      // seconds since it began
    float lightningStrength = 0;  // the sum of its bolts
    bool isScraped = false;       // it is over

    // Between two points, in silence. Without a model the default asset's serves.
    static Held<LightningPlayer> PlayLightning(Vector3 start, Vector3 end, int count);
    static Held<LightningPlayer> PlayLightning(Vector3 start, Vector3 end, const LightningProceduralModel& model, int count);
    // Between random points of two boxes, with thunder.
    static Held<LightningPlayer> PlayLightning(const OrientedBounds& start, const OrientedBounds& end, int count);
    static Held<LightningPlayer> PlayLightning(const OrientedBounds& start, const OrientedBounds& end,
                                               const LightningProceduralModel& model, int count);
    void StopLightning();  // its thunder too, if that is still to come

    static float Update(float deltaTime);  // advances all strikes and returns the sum of their strengths
    static void DestroyAll();              // all strikes and idle bolts: they hang under the weather system

private:
    template <class Place>
    static Held<LightningPlayer> Strike(const Place& start, const Place& end, const LightningProceduralModel& model, int count);
    static Routine PlayAudio(Vector3 pos, float delay);
    float UpdateLightning(float deltaTime);
    void ReleaseBolts();

    std::vector<LightningRenderer> lightnings;
    RoutineRef audioDelay;
};

}
