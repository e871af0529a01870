#pragma once

#include "host/render/quality_settings.h"

#include <bitset>

namespace Draxen
{

/// The engine's fast point lights. A home and a display stage each switch them on for themselves.
struct FastPointLights {
    enum User { Home, Stage };

    static void Switch(User user, bool on)
    {
        users.set(user, on);
        host::QualitySettings::fastPointLights = users.any();
    }

private:
    inline static std::bitset<2> users;
};

}
