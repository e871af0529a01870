#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Game
{

/// The settings of the camera that draws a character's own shadow.
class CharacterShadowData : public DataAsset
{
public:
    /// Of one physique. The "closet" values hold for a near camera and the "far" ones for a distant one.
    struct ShadowData {
        int physicId = 0;
        float shadowSoftness = 0, farClipPlane = 0;
        float closetShadowBias = 0.003f, farShadowBias = 0.008f;
        float closetCameraDis = 0, farCameraDis = 0;
        float closetSize = 0, farSize = 0;  // orthographic
        Vector3 closetOffset, farOffset;

        static void Describe(TypeBuilder<ShadowData>& t);
    };

    float SCENE_SHADOWMAP_FCUT = 0.5f;  // the share of the shadow distance within which characters use the shadow map
    float SOFTNESS_MUL = 0.015f;        // applied to every softness on its way to the shaders
    float DEFAULT_CHARACTER_SHADOW_SOFTNESS = 0.15f, DEFAULT_SCENE_SHADOW_SOFTNESS = 0.15f;
    std::vector<ShadowData> shadowDataArray;

    static void Describe(TypeBuilder<CharacterShadowData>& t);
};

}
