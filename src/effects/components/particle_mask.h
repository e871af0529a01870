#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Clips an effect to the mask of the panel that it stands in.
class ParticleMask : public Component
{
public:
    void Refresh() {}  // TODO(effects/components): pass the mask's rectangle to the renderers

    static void Describe(TypeBuilder<ParticleMask>& t);
};

}
