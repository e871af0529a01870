#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Scales an effect behind the interface so that it covers a screen of any shape.
class UIParticleScale : public Component
{
public:
    float bkgDesignWidth = 2338, bkgDesignHeight = 1080;  // pixels

    static void Describe(TypeBuilder<UIParticleScale>& t);

protected:
    void Awake() override;
    void Start() override { ApplyScale(); }
    void OnDestroy() override;

private:
    void ApplyScale();

    Vector3 beginScale;
};

}
