#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Quality
{

/// Gives its scene a number of per-pixel lights. The last scene to do so leaves none behind, whatever there was before.
class SpecialSceneQuality : public Component
{
public:
    int pixelLightCount = 0;

    static int LightCountOr(int usual) { return latest ? latest->pixelLightCount : usual; }

    static void Describe(TypeBuilder<SpecialSceneQuality>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    inline static Ref<SpecialSceneQuality> latest;
};

}
