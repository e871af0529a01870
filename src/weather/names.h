/*
 * Declares the enums and class names that the weather code shares, so that headers can refer to
 * these types without including their definitions.
 */
#pragma once

#include "core/names.h"

namespace Draxen::Weather
{

// `ProfileList` computes slots from these values, so reordering them would reassign stored
// profiles: Dusk is 2 and starts at slot 20.
enum class HourType : int { Morning, Daytime, Dusk, Night };
enum class WindLevel : int { NoWind, Wind1, Wind2 };
// From East on, the values run clockwise in steps of 45 degrees.
enum class WindCompass : int { DEFAULT, East, SouthEast, South, SouthWest, West, NorthWest, North, NorthEast };  // north is +z

class FakeGodRay;
class InteriorAreaData;
class LensFlare;
class LightningAreaData;
class LightningPlayer;
class WeatherAreaData;
class WeatherContext;
class WeatherProfile;
class WeatherSceneData;
struct CharacterModel;
struct QualityModel;

class CharacterComponent;
class CloudComponent;
class CloudV2Component;
class ComponentBase;
class FogComponent;
class FogSubseaComponent;
class LightComponent;
class PaintingSkyComponent;
class PostProcessingComponent;
class RainComponent;
class RayTracingComponent;
class SkyComponent;
class SkyV2Component;
class SunMoonStarryComponent;
class UnderWaterComponent;
class WindComponent;

}
