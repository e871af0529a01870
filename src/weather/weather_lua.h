#pragma once

#include "host/maths/vectors.h"
#include "host/object/object.h"
#include "weather/names.h"

namespace Draxen::Weather
{

/// The scripts' way to the weather, and the weather's way to the main player's hooks.
class WeatherLua : public Shared
{
public:
    // ---- Hour and weather. Without a fade time, the present area's counts.
    static void SetHour(int hour);
    static void SetHour(int hour, float fadeTime);
    static void SetWeather(int weather);
    static void SetWeather(int weather, float fadeTime);

    // ---- Overrides, by the name of a profile in "Scene/weather". An empty or unknown name clears the override.
    static void ApplyCustomProfile(std::string_view profileName, float fadeTime);
    static void SetTimelineWeather(std::string_view profileName, float fadeTime);
    static void CleanTimelineWeather(float fadeTime) { SetTimelineWeather({}, fadeTime); }
    static void SetUIAvatarWeather(std::string_view profileName, float fadeTime);

    // ---- Water
    static void SetUnderWater(bool underWater);           // while locked, it counts from the unlocking
    static void LockUIAvatarUnderWater(bool underwater);  // it stays so until it is unlocked
    static void UnlockUIAvatarUnderWater();

    // ---- Fog, light and view
    static void CloseFog();
    static void ResetFog();
    static void SetUICharacterModel(bool on, bool useDisplayMode);
    static void ResetCharacerComponent();
    static void SetWeatherLayer(int layer);              // of the domes, discs and the painted sky
    static void SetCustomWindDir(bool on, Vector3 dir);  // as seen from the camera; its length is the strength

    // ---- From the layers to the main player
    static void OnBaseWindLevelChanged(WindLevel windLevel);
    static void OnWindLevelChanged(WindLevel windLevel);
    static void OnWindCompassChanged(WindCompass windCompass);
    static void OnInShelterChanged(bool inShelter);

    static void Describe(TypeBuilder<WeatherLua>& t);

private:
    static void ShowUnderWater();

    static inline bool isCameraUnderWater = false;
};

}
