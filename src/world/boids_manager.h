#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Boids
{

/// Moves the flocks of the scene.
class BoidsManager : public Shared
{
public:
    static BoidsManager& instance();

    void RefreshBoidsSystemEnable() { isEnabled = groupCount > 0; }

private:
    int groupCount = 0;
    bool isEnabled = false;
};

}
