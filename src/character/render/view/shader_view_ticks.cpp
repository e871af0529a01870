/*
 * Advances what a model's look needs over time, in two ticks. LowUpdateTick runs highlight,
 * dissolve, model effects and the light sampled around the model; NormalUpdateTick passes the
 * player's position to the shaders, records the skin mask and keeps water and sorting up to date.
 * Most steps are guarded by their own state, so idle ones cost little. SetEntityTransform has to
 * come before SetIsMainPlayer, which creates the water components only if the transform is known.
 */
#include "character/render/shader_view.h"

#include "app/app_facade.h"
#include "character/render/drawers/sss_mask.h"
#include "character/render/effects/extra_draw_effect.h"
#include "entities/player/entity_main_player.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/utility/swim_wave.h"

#include <limits>

namespace Draxen::Game
{

static const PropertyId playerPosId = PropertyKey("_PlayerPos").id;
static const PropertyId vlmValuesId = PropertyKey("_VlmValues").id;
static const PropertyId volumetricShadowId = PropertyKey("_VolumetricShadow").id;

static constexpr float shadowFadeTime = 0.2f;  // seconds

void ShaderView::LowUpdateTick(float deltaTime)
{
    if (highlight.isOn) UpdateHighlight(deltaTime);
    if (playerTrans) UpdateVolumetricLight();
    if (dissolve.isPlaying) UpdateDissolve(deltaTime);
    UpdateModelEffects(deltaTime);
    // Comes after dissolve and model effects, because the outline's visibility depends on how far
    // those have got.
    if (IsOutlineEnabled()) UpdateOutline();
    UpdateTransparentDepth();
    if (entity) UpdateUnderWaterHair();
    if (extraDrawEffect) extraDrawEffect->UpdateTick(deltaTime);
}

void ShaderView::NormalUpdateTick(float)
{
    if (isMainPlayer && playerTrans) UpdatePlayerPos();
    if (SSSMask::isRecording) UpdateSSSMask();
    if (flowmapComponent) flowmapComponent->Update();
    if (swimWave) swimWave->Update();
    if (triangleSort.isEnabled) UpdateTriangleSort();
    if ((isMainPlayer || enableEntitySubQueueSort) && enableSubQueueSort != 0) UpdateSubQueueSort();
}

void ShaderView::SetEntityTransform(Transform* transform)
{
    playerTrans = transform;
}

void ShaderView::SetIsMainPlayer()
{
    isMainPlayer = true;
    ResetDarkWorldAffectEntity();
    if (!playerTrans) return;
    flowmapComponent = FlowmapComponent::GetInstanceOrCreate(nullptr);
    swimWave = GraphicUtility::SwimWave::SwimWave::GetInstanceOrCreate(nullptr);
}

/// The fourth value is 1 while the player moves, and falls to 0 within a second after he stops.
void ShaderView::UpdatePlayerPos()
{
    if (const auto me = AppFacade::me(); me && (me->StickMoving() || me->NaviAgentActive()))
        timeLastFixedUpdate = Time::fixedTime;
    const Vector3 position = playerTrans->position();
    // While moving, the two times are equal and the value is 1; 0.25 seconds after the last
    // movement it is 0.75, and after 2 seconds the clamp holds it at 0.
    ShaderGlobals::SetVector(playerPosId,
                             {position.x, position.y, position.z, Mathx::Clamp01(timeLastFixedUpdate - Time::fixedTime + 1)});
}

void ShaderView::UpdateVolumetricLight()
{
    auto& lightmap = VolumetricLightmap::VolumetricLightmapRuntime::instance();
    const Vector3 chest = playerTrans->position() + Vector3::Up;
    if (isMainPlayer) lightmap.UpdateStream(chest);

    VolumetricLight& light = volumetricLight;
    VolumetricLightmap::VolumetricLightmapSH sh;
    const bool isCovered = lightmap.SampleSH(chest, sh);
    // On the tick when cover is lost one more write is made; after that the materials are left
    // alone until the model is covered again.
    if (isCovered || light.wasCovered) {
        // The shader reads this array by index, so the order has to stay: A and B for red, green
        // and blue in turn, then C padded with 0.
        const Vector4 values[] = {sh.shAr, sh.shBr, sh.shAg, sh.shBg, sh.shAb, sh.shBb, {sh.shC.x, sh.shC.y, sh.shC.z, 0}};
        const auto write = [&](Material& material) { material.SetVectorArray(vlmValuesId, values); };
        ForEachDrawnMaterial(write);
        light.wasCovered = isCovered;
    }

    // Eases towards 1 or 0 over about 0.2 seconds; shadowFadeVelocity carries the speed from one
    // tick to the next and has to persist.
    light.shadowValue = Mathx::SmoothDamp(light.shadowValue, lightmap.SampleShadow(chest) ? 1 : 0, light.shadowFadeVelocity,
                                          shadowFadeTime, std::numeric_limits<float>::infinity(), Time::deltaTime);
    // Once the value rests on its target the velocity is 0, and the materials already hold it.
    if (light.shadowFadeVelocity == 0) return;
    const auto write = [&](Material& material) { WriteVolumetricShadow(material); };
    ForEachDrawnMaterial(write);
}

void ShaderView::WriteVolumetricShadow(Material& material) const
{
    material.SetFloat(volumetricShadowId, volumetricLight.shadowValue);
}

}
