#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Boids
{

class BoidsGroup;

/// Moves the flocks of the scene.
class BoidsManager : public Shared
{
public:
    static BoidsManager& instance();
    static bool hasInstance() { return true; }  // TODO(world/boids): only once it has been asked for

    // TODO(world/boids): let the flocks register, and tell the main player of each
    const std::vector<Ref<BoidsGroup>>& GetBoidsGroups() const { return groups; }

    void RefreshBoidsSystemEnable() { isEnabled = !groups.empty(); }

private:
    std::vector<Ref<BoidsGroup>> groups;
    bool isEnabled = false;
};

}
