#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Clips an effect to the mask of the panel that it stands in.
class ParticleMask : public Component
{
public:
    void Refresh();  // after the effect or the mask has moved, or renderers have come

    Ref<RectMask> mask;  // the nearest one above, unless another is set

    static void Describe(TypeBuilder<ParticleMask>& t);

protected:
    void OnEnable() override { Refresh(); }
    void Start() override { Refresh(); }

private:
    void SetClip();

    Ref<RectMask> foundMask;
    std::vector<Ref<Renderer>> renderers;
};

}
