#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Fades all renderers below it, but not its own, by one value that clips can animate.
class UIParticleModelAlpha : public Component
{
public:
    float opacity = 1;

    static void Describe(TypeBuilder<UIParticleModelAlpha>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override { Apply(1); }

private:
    void Apply(float alpha) const;

    std::vector<Ref<Renderer>> renderers;
    float lastOpacityValue = -1;  // not applied yet
};

}
