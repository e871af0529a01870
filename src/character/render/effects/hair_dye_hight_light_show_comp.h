#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Blinks one dye area of a character's hair, on a copy of the hair that is drawn over it.
class HairDyeHightLightShowComp
{
public:
    HairDyeHightLightShowComp() = default;
    HairDyeHightLightShowComp(const HairDyeHightLightShowComp&) = delete;
    ~HairDyeHightLightShowComp() { DestroyView(); }

    bool Init(SkinnedMeshRenderer& hair, Transform* skeletonRoot);  // false for the same hair again, and without the material
    void DestroyView();
    void LateUpdate();

    void SetShowIndex(int index);  // starts one blink of the area 1 to 8; 0 is all of them
    void SetHairHightLightColor(const Color& color);
    void SetCurColorByAlpha(float alpha);

private:
    Ref<SkinnedMeshRenderer> hairSkinnedMesh, copy;
    Ref<Material> loadMat, instanceMat;
    float maxAlpha = 0, curAlpha = 0;
    float blinkSpeed = 0;  // alpha per second; negative while it falls
    bool isActiveShow = false;
};

}
