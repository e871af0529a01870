#include "weather/models/quality_model.h"

#include "host/object/describe.h"

namespace Draxen::Weather
{

// This order is that of the slots in the scripts' flat quality array.
void QualityModel::Settings::Describe(TypeBuilder<Settings>& t)
{
    t.Name("Draxen.Weather.QualityModel.Settings");
    t.Saved("rainDropReduce", &Settings::rainDropReduce);
    t.Saved("rainMistReduce", &Settings::rainMistReduce);
    t.Saved("rainSplashReduce", &Settings::rainSplashReduce);
    t.Saved("rainScreenReduce", &Settings::rainScreenReduce);
    t.Saved("snowDropReduce", &Settings::snowDropReduce);
}

void QualityModel::Describe(TypeBuilder<QualityModel>& t)
{
    t.Name("Draxen.Weather.QualityModel");
    t.Saved("_settings", &QualityModel::settings);
}

static const Registered<QualityModel, QualityModel::Settings> registered;

}
