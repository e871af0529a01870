#pragma once

#include "core/names.h"

namespace Draxen::Weather
{

/// Directs the weather from an object of its own.
class WeatherSystem
{
public:
    static void DestroyInstance();  // at once
};

}
