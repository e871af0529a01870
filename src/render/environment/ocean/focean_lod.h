#pragma once

#include "host/object/data_asset.h"
#include "render/environment/ocean/tiled_ocean.h"
#include "render/environment/template_instance.h"

namespace FastOcean
{

/// The four waves of a sea.
class FoceanWaveData : public DataAsset
{
public:
    float height1 = 0.4f, sharpness1 = 0.3f, waveLength1 = 4, waveSpeed1 = 0.4f;
    float height2 = 0.2f, sharpness2 = 0.02f, waveLength2 = 1, waveSpeed2 = 1;
    float height3 = 0.4f, sharpness3 = 0.3f, waveLength3 = 4, waveSpeed3 = 0.4f;
    float height4 = 0.2f, sharpness4 = 0.02f, waveLength4 = 1, waveSpeed4 = 1;
    Vector2 direction1{0.26f, -0.5f}, direction2{1, -0.1f}, direction3{-0.26f, -0.5f}, direction4{-1, -0.1f};

    static void Describe(TypeBuilder<FoceanWaveData>& t);
};

/// The tiled sea whose shader computes four waves. Its fallback is an ocean made from a template.
class FoceanLod : public TiledOcean
{
public:
    static constexpr TileScheme Scheme{.highCapacity = 36,
                                       .highBoxWidening = 1,
                                       .highBoxHeight = 1,
                                       .noZWriteSpansCamera = false,
                                       .overflowShowsFallback = true};

    inline static float weatherWaveDataChangeAmount = 0;  // from calm to rough
    inline static bool lodOceanOn = true;                 // follows the quality

    std::string fOceanNoInstancePath;
    Ref<FoceanWaveData> defaultData, fierceData;

    // The sea doesn't reflect while the camera is in this box.
    Vector3 oceanNoReflectBoxOffset{489.5f, 0, 490.9f}, oceanNoReflectBoxRange{20, 50.4f, 100};

    FoceanLod() : TiledOcean(Scheme) { noHighLod = true; }

    void LerpWaveData(const FoceanWaveData& a, const FoceanWaveData& b, float t) const;

    static void Describe(TypeBuilder<FoceanLod>& t);

protected:
    void Update() override;
    void Init() override;
    void End() override;

private:
    void UpdateWaveData();
    void CheckCulling();
    void CheckReflection() const;

    float weatherWaveDataChangeAmountCache = -1;  // none yet
    Draxen::TemplateInstance fOceanNoInstance;
};

}
