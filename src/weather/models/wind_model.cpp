/*
 * Binds the wind's settings to their stored names and registers them with the model. The values
 * sit in an inner record, and the model wraps an outer one that holds just that.
 */
#include "weather/models/wind_model.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void WindSettings::Fields(FieldList<WindSettings>& list)
{
    using S = WindSettings;
    list.Name("Draxen.Weather.WindModel.WindSettings");
    list.Lerp("rotation", &S::rotation);
    list.Lerp("strength", &S::strength);
    list.Lerp("frequency", &S::frequency);
    list.Lerp("dirVariantAngle", &S::dirVariantAngle);
    list.Lerp("customDBWindOn", &S::customDBWindOn);
    list.Lerp("customDBWindStrength", &S::customDBWindStrength);
    list.Lerp("grassWindScale", &S::grassWindScale);
    list.Lerp("emissionBreath", &S::emissionBreath);
}

void WindLayerSettings::Fields(FieldList<WindLayerSettings>& list)
{
    // The plain "Settings" name belongs to the outer record; the inner one is stored as
    // "WindSettings".
    list.Name("Draxen.Weather.WindModel.Settings");
    list.Record("wind", &WindLayerSettings::wind);
}

// The outer record is the model's type argument, so only it is instantiated.
template class WeatherModel<WindLayerSettings>;

static const Registered<WindSettings, WindLayerSettings, WindModel> registered;

}
