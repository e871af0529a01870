#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/object/values.h"

namespace Draxen::Weather
{

// TODO(weather/models): give the profile all its layers, and the models all their settings

enum class HourType : int { Morning, Daytime, Dusk, Night };

struct ModelBase {
    bool enabled = false;
    bool isOverride = true;  // else the template's model of the same hour and weather counts
};

struct LightModel : ModelBase {
    struct SceneLightSettings {
        Color color = Color::White, ambient = Color::White;
    };
    struct Settings {
        SceneLightSettings scene;
    } settings;
};

struct CharacterModel : ModelBase {
    struct Settings {
        Color light = Color::White;
        float intensity = 1.5f;
        Quaternion customLightRotation;
        Color ambient{0.75f, 0.75f, 0.75f};
    } settings;
};

/// Names a character light preset of the template.
struct CharacterRefModel : ModelBase {
    CharacterModel preset;

    const CharacterModel* Get() const { return &preset; }  // TODO(weather): look the preset up by its key
};

/// The look of every weather layer at one hour and weather.
class WeatherProfile : public DataAsset
{
public:
    HourType hour = HourType::Morning;
    int weather = 0;
    LightModel light;
    CharacterRefModel character;
};

}
