#pragma once

#include "host/object/data_asset.h"
#include "weather/models/cloud_models.h"
#include "weather/models/fog_models.h"
#include "weather/models/light_models.h"
#include "weather/models/rain_model.h"
#include "weather/models/screen_models.h"
#include "weather/models/sky_models.h"
#include "weather/models/wind_model.h"
#include "weather/names.h"

#include <array>

namespace Draxen::Weather
{

/// The look of every weather layer at one hour and weather.
class WeatherProfile : public DataAsset
{
public:
    HourType hour = HourType::Morning;
    int weather = 0;  // one of the template's tags; 0 is sunny
    LightModel light;
    FogModel fog;
    FogSubseaModel fogSubsea;
    UnderWaterModel underWater;
    WindModel wind;
    SkyModel sky;
    SkyV2Model skyv2;
    PaintingSkyModel paintingSky;
    SunMoonStarryModel sunMoonStarry;
    CloudModel cloud;
    CloudV2Model cloudv2;
    RainModel rain;
    PostProcessingModel postProcessing;
    CharacterRefModel character;
    RayTracingModel rayTracing;

    std::array<ModelBase*, 15> models();

    template <class Model>
    Model* GetModel()  // null when no layer has such a model
    {
        for (ModelBase* model : models()) {
            if (Model* found = dynamic_cast<Model*>(model)) return found;
        }
        return nullptr;
    }

    void Copy(WeatherProfile& profile);              // the models, not `hour` and `weather`
    void InheritSunny(const WeatherProfile& sunny);  // takes over its sun's direction

    static void Describe(TypeBuilder<WeatherProfile>& t);
};

}
