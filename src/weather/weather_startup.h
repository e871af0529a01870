#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Weather
{

/// Gives the shader values that the weather drives a neutral start, so that scenes without weather look right.
class WeatherStartup
{
public:
    static void SetDefault();  // only the first call in a process writes

private:
    static inline bool initDefault = false;
};

/// Has the defaults written when its scene starts.
class WeatherDefault : public Component
{
public:
    static void Describe(TypeBuilder<WeatherDefault>& t);

protected:
    void Start() override { WeatherStartup::SetDefault(); }
};

}
