/*
 * Binds the rain, snow and lightning settings to their stored names and registers the record with
 * its model. Every field is entered with `Lerp`, toggles included. That blend matters only while
 * both models are enabled; otherwise `WeatherModel::Lerp` takes the settings of the enabled end
 * whole.
 */
#include "weather/models/rain_model.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void RainSettings::Fields(FieldList<RainSettings>& list)
{
    using S = RainSettings;
    list.Name("Draxen.Weather.RainModel.Settings");
    list.Lerp("rotation", &S::rotation);
    list.Lerp("rainMistRate", &S::rainMistRate);
    // A range is one vector, so both ends move together: {10, 30} and {20, 50} meet at {15, 40}
    // halfway.
    list.Lerp("rainMistSpeed", &S::rainMistSpeed);
    list.Lerp("rainMistSize", &S::rainMistSize);
    list.Lerp("rainMistColor", &S::rainMistColor);
    // `FloatToggle` is a plain float and takes fractions on the way: from 1 to 0 it is 0.75 at a
    // quarter.
    list.Lerp("rainOn", &S::rainOn);
    list.Lerp("rainDropRate", &S::rainDropRate);
    list.Lerp("rainDropLength", &S::rainDropLength);
    list.Lerp("rainDropSpeed", &S::rainDropSpeed);
    list.Lerp("rainDropColorMin", &S::rainDropColorMin);
    list.Lerp("rainDropColorMax", &S::rainDropColorMax);
    list.Lerp("rainDropDirDisturb", &S::rainDropDirDisturb);
    list.Lerp("rainSplashRate", &S::rainSplashRate);
    list.Lerp("rainSplashColor", &S::rainSplashColor);
    list.Lerp("screenDropRate", &S::screenDropRate);
    list.Lerp("screenDropRateBackReduce", &S::screenDropRateBackReduce);
    list.Lerp("rippleStrength", &S::rippleStrength);
    list.Lerp("albedoFactor", &S::albedoFactor);
    list.Lerp("snowOn", &S::snowOn);
    list.Lerp("snowDropColor", &S::snowDropColor);
    list.Lerp("snowDropBrightness", &S::snowDropBrightness);
    list.Lerp("snowDropRate", &S::snowDropRate);
    list.Lerp("snowDropSpeed", &S::snowDropSpeed);
    list.Lerp("snowDropSize", &S::snowDropSize);
    list.Lerp("snowStrength", &S::snowStrength);
    list.Lerp("lightningOn", &S::lightningOn);
    list.Lerp("thunderStormOn", &S::thunderStormOn);
}

template class WeatherModel<RainSettings>;

static const Registered<RainSettings, RainModel> registered;

}
