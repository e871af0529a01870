#pragma once

#include "host/maths/quaternion.h"
#include "host/object/event.h"
#include "weather/names.h"

#include <optional>

namespace Draxen::Weather
{

/// The state of the weather. The instance belongs to the weather system and holds the present view. The static values are
/// read by the whole game; they outlive scenes and the weather system.
class WeatherContext
{
public:
    // ---- The view
    Ref<Transform> root;                  // the weather's objects hang under it
    Ref<Camera> camera;                   // which the weather follows
    Ref<Camera> customCamera;             // set by scripts; it wins over the world camera
    std::vector<Ref<Camera>> skyCameras;  // which showed the scene's own sky before the weather's
    Vector3 cameraPos;
    Ref<Light> light;  // the main one
    Vector3 lightDir = Vector3::Forward;
    bool useCustomCharacterLight = false;  // a cutscene lights the characters
    Ref<LensFlare> flare;
    Ref<FakeGodRay> fakeGodRay;

    void PrepareContext();  // looks these up
    Ref<WindZone> windZone();

    // ---- Light and sky. Amounts run from 0 to 1.
    static inline float night = 0, nightLightmap = 0, starry = 0, caustic = 0;
    static inline bool weatherChanging = false;   // a step of a fade was applied at the last normal tick
    static inline float weatherChangeAmount = 0;  // the fade's linear progress
    static inline int paintingSkyLayer = -1;
    static inline bool disablePaintingSky = false;
    static inline float meteorShower = 0;  // seconds left
    static inline float wonderAmount = 0;
    static inline int wonderTag = -1;  // of the wonder particles that play
    static inline bool lockShadowBias = true;
    static inline bool sunShaftOn = false, cloudSunShaftOn = true;
    static inline bool closeFog = false, closeCharacterComponent = false;

    static bool isCausticEnabled() { return caustic > 0.001f; }

    // ---- Rain, snow and lightning
    static inline float rainAmount = 0, snowAmount = 0, snowCoverAmount = 0;
    static inline bool isFadingToRain = false;
    static inline bool isInShelter = false;       // the player is under a roof
    static inline bool inDynamicShelter = false;  // it is a moving one, which scripts declare
    static inline bool isLightning = false, isThunderStorm = false;
    static inline float lightningStrength = 0;  // the sum of all flashes
    static inline bool underWater = false;
    static inline std::optional<bool> underWaterLock;  // a portrait's, which replaces that of the camera
    static inline Event<bool> onUnderRainChanged, onCoverSnowChanged;

    static bool isRaining() { return rainAmount > 0.001f; }
    static bool isSnowing() { return snowAmount > 0.001f; }
    static bool underRain() { return !isInShelter && rainAmount > 0.5f; }
    static bool coverSnow() { return !isInShelter && snowCoverAmount > 0.5f; }
    static void InvokeUnderRainChanged(bool underRain) { onUnderRainChanged.Raise(underRain); }
    static void InvokeCoverSnowChanged(bool coverSnow) { onCoverSnowChanged.Raise(coverSnow); }

    // ---- Wind. The base values are those of the settings, the others follow the gusts.
    static inline WindLevel baseWindLevel = WindLevel::NoWind, windLevel = WindLevel::NoWind;
    static inline float baseWindStrength = 0, windStrength = 0;
    static inline WindCompass windCompass = WindCompass::DEFAULT;
    static inline Vector3 windDir;
    static inline bool customWind = false;  // the scripts override the wind with `customWindDir`
    static inline Vector3 customWindDir;

    // ---- The motion of a travelling set piece since its start. Test `movingScene` before converting.
    static inline bool movingScene = false;
    static inline Vector3 movingScenePosition, movingSceneCenter;
    static inline Quaternion movingSceneRotation, movingSceneRotationInv;

    static Vector3 MovingSceneToWorldSpace(Vector3 position);
    static Vector3 WorldToMovingSceneSpace(Vector3 position);
    static Quaternion WorldToMovingSceneSpace(const Quaternion& rotation) { return movingSceneRotationInv * rotation; }

    // ---- The mode of the game
    static inline bool isFreeWalk = false, isGameMode = false;

    static bool isEditMode() { return isFreeWalk || !isGameMode; }

private:
    void FindCamera();
    void FindLight();

    Ref<WindZone> windZone_;
    bool followsCustomCamera = false;
};

}
