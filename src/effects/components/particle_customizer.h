#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace ParticleCustomize
{

using namespace ClientNames;

/// Shows the renderer beside it only within a band of distances from the camera.
class ParticleCustomizer : public Component
{
public:
    float minDistance = 5;  // a value above 1 counts as 1; existing assets rely on that
    float maxDistance = 60;

    static void Describe(TypeBuilder<ParticleCustomizer>& t);

protected:
    void Start() override;
    void Update() override;

private:
    inline static Ref<Transform> useCamera;
    Ref<Renderer> pRenderer;
};

}
