#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Tells the shaders of the particles below it its scale in the world.
class ParticleSystemScale : public Component
{
public:
    inline static std::vector<std::string> supportedShaders{"Effect/ParticleBlendHDR"};

    static void Describe(TypeBuilder<ParticleSystemScale>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    std::vector<Ref<Renderer>> rendererList;
};

}
