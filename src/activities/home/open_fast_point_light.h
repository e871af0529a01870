#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Home
{

/// Keeps the engine's fast point lights on while a home is shown.
class OpenFastPointLight : public Component
{
public:
    inline static bool homePointLightEnable = true;  // the quality settings allow them

    static void Describe(TypeBuilder<OpenFastPointLight>& t);

protected:
    void OnEnable() override { Switch(homePointLightEnable); }
    void Update() override { Switch(homePointLightEnable); }
    void OnDisable() override { Switch(false); }
    void OnDestroy() override { Switch(false); }

private:
    static void Switch(bool on);
};

}
