/*
 * Binds the five particle factors to their stored names and registers the record with its model.
 * All five use the same switching rule instead of `Lerp`.
 */
#include "weather/models/quality_model.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

// This order is that of the slots in the scripts' flat quality array.
void WeatherQualitySettings::Fields(FieldList<WeatherQualitySettings>& list)
{
    using S = WeatherQualitySettings;
    list.Name("Draxen.Weather.QualityModel.Settings");
    list.SwitchAtEnd("rainDropReduce", &S::rainDropReduce);
    list.SwitchAtEnd("rainMistReduce", &S::rainMistReduce);
    list.SwitchAtEnd("rainSplashReduce", &S::rainSplashReduce);
    list.SwitchAtEnd("rainScreenReduce", &S::rainScreenReduce);
    list.SwitchAtEnd("snowDropReduce", &S::snowDropReduce);
}

// Instantiated here because weather_model.h only declares `LerpSettings`, without a body.
template class WeatherModel<WeatherQualitySettings>;

static const Registered<WeatherQualitySettings, QualityModel> registered;

}
