/*
 * Runs at most one custom shadow caster, for one character, and sets the global shader values for
 * soft shadows. InitCharacterCustomShadow keeps, replaces or ends the caster, and
 * UpdateCustomShadow drives it while it exists. While customShadowInstanceId is not 0,
 * SetNotCustomSoftShadowSampleByLevel does nothing, so the id has to be cleared before that call.
 * The CharacterShadowData asset supplies the entry for a physique and the softness factors.
 */
#include "app/app_facade.h"
#include "character/appearance/character_util.h"
#include "host/render/materials/shader_globals.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/character_shadow_caster.h"
#include "render/shadows/shadow_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::CharacterShadowData;
using Game::CharacterUtil;
using Quality::QualityManager;

namespace
{

// Never destroyed: at the end of the process its objects have gone before it.
std::optional<CharacterShadowCasterData>& customCasterView = *new std::optional<CharacterShadowCasterData>;
// 0 means that no model owns a caster.
int customShadowInstanceId = 0;  // of the caster's model
bool disableSoftShadow = false;

// Null without the asset or without an entry for the mapped physique. The pointer leads into the
// asset's array, so use it at once rather than keep it.
const CharacterShadowData::ShadowData* FindShadowData(int physiqueId)
{
    const Ref<CharacterShadowData> data = ShadowManager::GetShadowData();
    if (!data) return nullptr;
    const auto found = std::ranges::find(data->shadowDataArray, CharacterUtil::GetPhsyicMapID(physiqueId),
                                         &CharacterShadowData::ShadowData::physicId);
    return found == data->shadowDataArray.end() ? nullptr : &*found;
}

SOFT_SHADOW_TYPE SampleTypeOf(Quality::CharacterSoftShadowLevel level)
{
    using enum Quality::CharacterSoftShadowLevel;
    switch (level) {
        case SAMPLE_12: return SOFT_SHADOW_TYPE::SOFT_SHADOW_SAMPLE_12;
        case SAMPLE_8: return SOFT_SHADOW_TYPE::SOFT_SHADOW_SAMPLE_8;
        case SAMPLE_4: return SOFT_SHADOW_TYPE::SOFT_SHADOW_SAMPLE_4;
        // Other levels get 36 samples, as does a missing quality manager.
        default: return SOFT_SHADOW_TYPE::SOFT_SHADOW_SAMPLE_36;
    }
}

void SetGlobalType(SOFT_SHADOW_TYPE type)
{
    ShaderGlobals::SetInt("_SoftShadowType"_id, static_cast<int>(type));
}

void EndCaster()
{
    // The view is torn down before its holder is emptied. The id is left alone, so each caller has
    // to set or clear it.
    if (customCasterView) customCasterView->DestroyView();
    customCasterView.reset();
}

}

// ---- The caster

void ShadowManager::InitCharacterCustomShadow(int instanceId, const std::vector<Ref<Renderer>>& renderers, Transform* target,
                                              int physiqueId, bool npcLayer)
{
    const Ref<QualityManager> quality = AppFacade::qualityManager;
    if (!quality || !quality->GetEnableCharacterExtraShadow() || !target) {
        // This clears the id first; otherwise the next call would return without setting the
        // sample type.
        DestroyCharacterCustomShadow();
        return SetNotCustomSoftShadowSampleByLevel(false);
    }
    // The same target and layer keep the running caster. A call under another instance id then
    // changes nothing.
    if (customCasterView && customCasterView->IsSameCaster(target, npcLayer)) {
        if (instanceId == customShadowInstanceId) customCasterView->SetRenderers(renderers);  // it wears other clothes
        return;
    }
    EndCaster();

    const CharacterShadowData::ShadowData* data = FindShadowData(physiqueId);
    if (!data) {
        // A physique without an entry gets no caster: the far level's sampling applies, and the
        // defaults replace the global values.
        customShadowInstanceId = 0;
        SetNotCustomSoftShadowSampleByLevel(true);
        return UpdateDefaultShadow();
    }
    const int textureSize = QualityManager::GetShadowResolutionByLevel(quality->GetCharacterExtraShadowResolution());
    customCasterView.emplace(*data, textureSize, *target, npcLayer, renderers);
    // From here on the quality level no longer sets the sample type, until the caster ends.
    customShadowInstanceId = instanceId;
}

void ShadowManager::DestroyCharacterCustomShadow()
{
    customShadowInstanceId = 0;
    EndCaster();
}

void ShadowManager::EndCustomShadowOf(int instanceId)
{
    // A model that does not own the caster cannot end it for the one that does.
    if (instanceId == customShadowInstanceId) DestroyCharacterCustomShadow();
}

void ShadowManager::UpdateCustomShadow()
{
    if (customCasterView) customCasterView->CommonUpdate();
}

// ---- Softness

Ref<CharacterShadowData> ShadowManager::GetShadowData()
{
    static Ref<CharacterShadowData> shadowData;
    // While there is no manager or the load yields null, each call tries again; after that the
    // asset is reused.
    if (!shadowData && AppFacade::resManager)
        shadowData =
            CharacterUtil::LoadAsset<CharacterShadowData>(0, "Adapter/Prefabs/Character/CharacterShadowData.asset", false);
    return shadowData;
}

float ShadowManager::GetShadowSoftnessMul()
{
    const Ref<CharacterShadowData> data = GetShadowData();
    return data ? data->SOFTNESS_MUL : 0;
}

void ShadowManager::SetNotCustomSoftShadowSampleByLevel(bool isFarSoftness)
{
    if (customShadowInstanceId != 0) return;
    const Ref<QualityManager> quality = AppFacade::qualityManager;
    // The switch wins over the quality level.
    if (disableSoftShadow)
        SetGlobalType(SOFT_SHADOW_TYPE::NO_SHADOW);
    else if (quality)
        SetGlobalType(SampleTypeOf(isFarSoftness ? quality->GetFarSoftShadowLevel() : quality->GetCloseSoftShadowLevel()));
    else
        SetGlobalType(SOFT_SHADOW_TYPE::SOFT_SHADOW_SAMPLE_36);
}

void ShadowManager::DisableSoftShadow(bool value)
{
    disableSoftShadow = value;
    // Switching off acts at once. Switching on again only clears the flag, and the type returns
    // with the next SetNotCustomSoftShadowSampleByLevel that gets through.
    if (value) SetGlobalType(SOFT_SHADOW_TYPE::NO_SHADOW);
}

void ShadowManager::UpdateDefaultShadow()
{
    const Ref<CharacterShadowData> data = GetShadowData();
    ShaderGlobals::SetTexture("_CustomShadowTex"_id, nullptr);
    // Without the asset both softness values are 0.
    ShaderGlobals::SetFloat(CHARACTER_SOFT_SHADOW_SOFTNESS,
                            data ? data->DEFAULT_CHARACTER_SHADOW_SOFTNESS * data->SOFTNESS_MUL : 0);
    ShaderGlobals::SetFloat(SCENE_SOFT_SHADOW_SOFTNESS, data ? data->DEFAULT_SCENE_SHADOW_SOFTNESS * data->SOFTNESS_MUL : 0);
    ShaderGlobals::SetVector("_CharacterGlobalParams"_id, Vector4::Zero);
}

void ShadowManager::UpdateCharacterShadowSoftness(float value)
{
    // The key is built at the first call and reused afterwards.
    static const PropertyKey softness(CHARACTER_SOFT_SHADOW_SOFTNESS);
    ShaderGlobals::SetFloat(softness, GetShadowSoftnessMul() * value);
}

}
