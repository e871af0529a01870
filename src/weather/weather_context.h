#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/object/quaternion.h"
#include "weather/layers/wind_component.h"

namespace Draxen::Weather
{

/// The state of the weather that all its layers share.
class WeatherContext
{
public:
    Ref<Camera> camera;  // which the weather follows
    Ref<Light> light;    // the main one
    Vector3 lightDir = Vector3::Forward;

    static inline bool isInShelter = false;      // the player is under a roof
    static inline float snowCoverAmount = 0;     // 0 to 1
    static inline float rainAmount = 0;          // 0 to 1
    static inline float snowAmount = 0;          // 0 to 1
    static inline bool weatherChanging = false;  // TODO(weather): during the ticks of a transition
    static inline bool customWind = false;       // the scripts override the wind with `customWindDir`
    static inline Vector3 customWindDir;
    static inline bool isFreeWalk = false, isGameMode = false;
    static inline bool sunShaftOn = false, cloudSunShaftOn = false;

    // TODO(weather/layers): keep these current, and tell `AnimInstancingMgr::OnWindLevelChanged` of each new level
    static inline WindComponent::WindLevel windLevel = WindComponent::WindLevel::NoWind;
    static inline float windStrength = 0;
    static inline Vector3 windDir;

    // The motion of a travelling set piece since its start.
    static inline bool movingScene = false;
    static inline Vector3 movingScenePosition, movingSceneCenter;
    static inline Quaternion movingSceneRotation, movingSceneRotationInv;

    static inline Event<bool> onCoverSnowChanged;  // TODO(weather): raise it

    static bool isRaining() { return rainAmount > 0.001f; }
    static bool isSnowing() { return snowAmount > 0.001f; }
    static bool coverSnow() { return !isInShelter && snowCoverAmount > 0.5f; }
    static bool underRain() { return !isInShelter && rainAmount > 0.5f; }
};

}
