/*
 * Says how the settings for lightning strikes and for the look of a bolt are stored and blended.
 * Nothing here is mixed: each field keeps the start's value while t is below 0.99 and then takes
 * the target's. As the lists cover their whole records, a result equals one record or the other,
 * never a mixture; a field added with Lerp would end that. A blend that stops short of 0.99 leaves
 * the start's lightning in place.
 */
#include "weather/models/lightning_models.h"

#include "weather/models/field_list.h"

namespace Draxen::Weather
{

void LightningGenerationSettings::Fields(FieldList<LightningGenerationSettings>& list)
{
    using S = LightningGenerationSettings;
    list.Name("Draxen.Weather.LightningGenerationModel.Settings");
    list.SwitchAtEnd("start", &S::start);
    list.SwitchAtEnd("end", &S::end);
    // Going from {10, 30} to {2, 5}, the interval is still {10, 30} at t = 0.98 and {2, 5} at
    // 0.99.
    list.SwitchAtEnd("interval", &S::interval);
    list.SwitchAtEnd("numberRange", &S::numberRange);
    list.SwitchAtEnd("thunderStormOnly", &S::thunderStormOnly);
    list.SwitchAtEnd("lightningCloudSize", &S::lightningCloudSize);
    list.SwitchAtEnd("lightningCloudColor", &S::lightningCloudColor);
}

void LightningProceduralSettings::Fields(FieldList<LightningProceduralSettings>& list)
{
    using S = LightningProceduralSettings;
    list.Name("Draxen.Weather.LightningProceduralModel.Settings");
    list.SwitchAtEnd("lightningColor", &S::lightningColor);
    list.SwitchAtEnd("lightningStrength", &S::lightningStrength);
    list.SwitchAtEnd("fadeInTimeRange", &S::fadeInTimeRange);
    list.SwitchAtEnd("keepTimeRange", &S::keepTimeRange);
    list.SwitchAtEnd("fadeOutTimeRange", &S::fadeOutTimeRange);
    list.SwitchAtEnd("audioOn", &S::audioOn);
    list.SwitchAtEnd("audioDelay", &S::audioDelay);
    list.SwitchAtEnd("trunkWidth", &S::trunkWidth);
    // Going from 4 to 6, the depth jumps without passing 5, in the same step as the other fork
    // fields.
    list.SwitchAtEnd("forkIteration", &S::forkIteration);
    list.SwitchAtEnd("forkPosition", &S::forkPosition);
    list.SwitchAtEnd("forkJitterRange", &S::forkJitterRange);
    list.SwitchAtEnd("forkLength", &S::forkLength);
    list.SwitchAtEnd("forkAngle", &S::forkAngle);
    list.SwitchAtEnd("forkWidth", &S::forkWidth);
    list.SwitchAtEnd("forkColorReduction", &S::forkColorReduction);
    list.SwitchAtEnd("jitterIteration", &S::jitterIteration);
    list.SwitchAtEnd("jitterRange", &S::jitterRange);
}

template class WeatherModel<LightningGenerationSettings>;
template class WeatherModel<LightningProceduralSettings>;

static const Registered<LightningGenerationSettings, LightningGenerationModel, LightningProceduralSettings,
                        LightningProceduralModel>
    registered;

}
