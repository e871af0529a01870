/*
 * Runs a sea made either of tiles or of one instance created from a path. Init and End set up and
 * take down whichever is in use, and Update passes the quality's choice to SwitchMode before it
 * does any tile work. For tiles it then brings wave values, culling and reflection up to date and
 * draws last, so the draw sees this tick's values. The waves are a blend of two data sets, written
 * when the weather's amount changes.
 */
#include "render/environment/ocean/focean_lod.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"
#include "render/environment/helpers.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/environment/water/under_water_set.h"
#include "render/quality/scene_settings.h"

namespace FastOcean
{

// The order of the six vectors must match the keys in LerpWaveData, which pairs them by index.
// Vectors 0 and 3 hold the height and sharpness of two waves, the others the direction, length and
// speed of one.
static std::array<Vector4, 6> ShaderValuesOf(const FoceanWaveData& w)
{
    return {{{w.height1, w.sharpness1, w.height2, w.sharpness2},
             {w.direction1.x, w.direction1.y, w.waveLength1, w.waveSpeed1},
             {w.direction2.x, w.direction2.y, w.waveLength2, w.waveSpeed2},
             {w.height3, w.sharpness3, w.height4, w.sharpness4},
             {w.direction3.x, w.direction3.y, w.waveLength3, w.waveSpeed3},
             {w.direction4.x, w.direction4.y, w.waveLength4, w.waveSpeed4}}};
}

void FoceanLod::Init()
{
    lodOceanOnCache = lodOceanOn;
    if (isTiled()) {
        StartTiles();
    } else if (!fOceanNoInstancePath.empty()) {
        fOceanNoInstance.Create(fOceanNoInstancePath, &transform());
    }
}

void FoceanLod::End()
{
    // As -1 differs from amounts between 0 and 1, the next UpdateWaveData writes the values again.
    weatherWaveDataChangeAmountCache = -1;  // another sea may change the material meanwhile
    if (!isTiled()) return fOceanNoInstance.Destroy();
    if (frontMaterial) SetReflection(*frontMaterial, true);
    EndTiles();
}

void FoceanLod::Update()
{
    if (const auto* quality = Draxen::SceneQuality()) lodOceanOn = quality->lodOceanOn;
    SwitchMode(lodOceanOn);
    if (!isTiled()) return;
    if (UpdateCacheAndCamera()) UpdateWaveData();
    UpdateCulling();
    if (frontMaterial && frontMaterialZWriteOff) {
        CheckCulling();
        CheckReflection();
    }
    DrawOcean();
}

void FoceanLod::UpdateWaveData()
{
    // The cache is set after these tests, so a change that comes while data or the material is
    // missing is still written later. The exact comparison works because the cache is a plain
    // copy.
    if (!defaultData || !fierceData || !frontMaterial || weatherWaveDataChangeAmount == weatherWaveDataChangeAmountCache) return;
    weatherWaveDataChangeAmountCache = weatherWaveDataChangeAmount;
    LerpWaveData(*defaultData, *fierceData, weatherWaveDataChangeAmount);
}

void FoceanLod::LerpWaveData(const FoceanWaveData& a, const FoceanWaveData& b, float t) const
{
    static const PropertyKey keys[] = {"_WaveHeightStepness",  "_WaveParam1", "_WaveParam2",
                                       "_WaveHeightStepness2", "_WaveParam3", "_WaveParam4"};
    const auto from = ShaderValuesOf(a), to = ShaderValuesOf(b);
    ForBothMaterials([&](Material& material) {
        // Directions are blended by component and not normalised: halfway from (1, 0) to (0, 1) is
        // (0.5, 0.5).
        for (size_t i = 0; i < from.size(); ++i) material.SetVector(keys[i], Vector4::Lerp(from[i], to[i], t));
    });
}

void FoceanLod::CheckCulling()
{
    // Update repeats this while frontMaterialZWriteOff holds, so it needs no notice when
    // isUnderWater changes, unlike FoceanCulling::ChangeOceanRend.
    ForBothMaterials([](Material& material) { SetOceanPasses(material, Draxen::UnderWaterSpace::UnderWaterSet::isUnderWater); });
}

void FoceanLod::CheckReflection() const
{
    if (!camera) return;
    // The box moves with this object. While the camera is inside it, reflection is off in both
    // materials; without a camera the last setting stays. End turns it on again for frontMaterial.
    const Bounds box = Bounds::Of(transform().position() + oceanNoReflectBoxOffset, oceanNoReflectBoxRange);
    const bool reflects = !Draxen::IsStrictlyInside(camera->transform().position(), box);
    ForBothMaterials([&](Material& material) { SetReflection(material, reflects); });
}

void FoceanWaveData::Describe(TypeBuilder<FoceanWaveData>& t)
{
    t.Name("FastOcean.FoceanWaveData").Base<DataAsset>();
    t.Saved("height1", &FoceanWaveData::height1);
    t.Saved("sharpness1", &FoceanWaveData::sharpness1);
    t.Saved("direction1", &FoceanWaveData::direction1);
    t.Saved("waveLength1", &FoceanWaveData::waveLength1);
    t.Saved("waveSpeed1", &FoceanWaveData::waveSpeed1);
    t.Saved("height2", &FoceanWaveData::height2);
    t.Saved("sharpness2", &FoceanWaveData::sharpness2);
    t.Saved("direction2", &FoceanWaveData::direction2);
    t.Saved("waveLength2", &FoceanWaveData::waveLength2);
    t.Saved("waveSpeed2", &FoceanWaveData::waveSpeed2);
    t.Saved("height3", &FoceanWaveData::height3);
    t.Saved("sharpness3", &FoceanWaveData::sharpness3);
    t.Saved("direction3", &FoceanWaveData::direction3);
    t.Saved("waveLength3", &FoceanWaveData::waveLength3);
    t.Saved("waveSpeed3", &FoceanWaveData::waveSpeed3);
    t.Saved("height4", &FoceanWaveData::height4);
    t.Saved("sharpness4", &FoceanWaveData::sharpness4);
    t.Saved("direction4", &FoceanWaveData::direction4);
    t.Saved("waveLength4", &FoceanWaveData::waveLength4);
    t.Saved("waveSpeed4", &FoceanWaveData::waveSpeed4);
}

void FoceanLod::Describe(TypeBuilder<FoceanLod>& t)
{
    t.Name("FastOcean.FoceanLod").Base<TiledOcean>();
    t.Saved("fOceanNoInstancePath", &FoceanLod::fOceanNoInstancePath);
    t.Saved("defaultData", &FoceanLod::defaultData);
    t.Saved("fierceData", &FoceanLod::fierceData);
    t.Saved("oceanNoReflectBoxOffset", &FoceanLod::oceanNoReflectBoxOffset);
    t.Saved("oceanNoReflectBoxRange", &FoceanLod::oceanNoReflectBoxRange);
    t.Field("weatherWaveDataChangeAmount", &FoceanLod::weatherWaveDataChangeAmount);
}

static const Registered<FoceanWaveData, FoceanLod> registered;

}
