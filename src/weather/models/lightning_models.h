#pragma once

#include "weather/models/oriented_bounds.h"
#include "weather/models/weather_model.h"

namespace Draxen::Weather
{

struct LightningGenerationSettings {
    OrientedBounds start{{0, 300, 0}, {}, {50, 50, 50}};  // where bolts begin
    OrientedBounds end{{0, 0, 0}, {}, {500, 20, 500}};
    Vector2 interval{10, 30};   // seconds between strikes
    Vector2 numberRange{1, 3};  // bolts of a strike
    bool thunderStormOnly = false;
    float lightningCloudSize = 1;
    Color lightningCloudColor = Color::White;

    static void Fields(FieldList<LightningGenerationSettings>& list);
};

/// Where and how often lightning strikes.
struct LightningGenerationModel : WeatherModel<LightningGenerationSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.LightningGenerationModel";
};

struct LightningProceduralSettings {
    Color lightningColor = Color::White;
    Vector2 lightningStrength{40, 50};
    Vector2 fadeInTimeRange{0.05f, 0.08f};  // seconds
    Vector2 keepTimeRange{0.1f, 0.15f};
    Vector2 fadeOutTimeRange{0.3f, 0.6f};
    bool audioOn = true;
    Vector2 audioDelay{0, 0.3f};       // seconds until the thunder
    Vector2 trunkWidth{1.2f, 3};       // at its start and its end
    int forkIteration = 4;             // depth of the branching
    Vector2 forkPosition{0.4f, 0.6f};  // along a segment, 0 to 1
    float forkJitterRange = 0.2f;
    float forkLength = 0.6f;
    Vector2 forkAngle{0.5f, 1};
    float forkWidth = 0.4f;
    float forkColorReduction = 0.2f;
    int jitterIteration = 2;  // how often every segment is halved
    float jitterRange = 0.12f;

    static void Fields(FieldList<LightningProceduralSettings>& list);
};

/// How a bolt looks and sounds.
struct LightningProceduralModel : WeatherModel<LightningProceduralSettings> {
    static constexpr char TypeName[] = "Draxen.Weather.LightningProceduralModel";
};

}
