/*
 * Fits the grass to quality settings, device and server configuration. Each run starts again from
 * the authored levels, so repeated calls don't add up. The order of the steps matters: ScaleLevels
 * copies the meshes that ChooseBaseMeshes has set, and the server's limit can only lower the mode
 * that was chosen for the device.
 */
#include "render/environment/grass/grass_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "host/render/device_caps.h"
#include "movement/freewalk/free_walk_manager.h"
#include "platform/hub_sdk_manager.h"

namespace Gazon
{

void GrassManager::ApplyRuntimeQualityParameters()
{
    CompleteJob();
    // Keeps the authored levels at the first call, before they are scaled.
    if (serializedLodParameters.empty()) serializedLodParameters = lodParameters;
    lodParameters = serializedLodParameters;
    if (!data) return;
    ChooseBaseMeshes(runtimeQualityParameters.y);
    ScaleLevels(runtimeQualityParameters.y, runtimeQualityParameters.z);
    ChooseDrawModeForDevice();
    ApplyGameConfig();
}

void GrassManager::ChooseBaseMeshes(float densityScale)
{
    for (GrassRenderInfo& type : data->grassRenderInfos) {
        auto& lods = type.lods;
        // At low density each level takes the mesh of the next one, provided there is a spare
        // beyond the last. That check also keeps `level + shift` inside the list.
        const size_t shift = densityScale < 0.9f && lods.size() > LOD_LEVELS && lods[LOD_LEVELS].mesh ? 1 : 0;
        for (size_t level = 0; level < LOD_LEVELS && level < lods.size(); ++level) {
            lods[level].renderMesh = lods[level + shift].mesh;
            lods[level].renderMaterial = lods[level + shift].material;
        }
    }
}

/// A level that would get too thin draws a coarser mesh, three times as densely.
void GrassManager::ScaleLevels(float densityScale, float distanceScale)
{
    if (lodParameters.size() < LOD_LEVELS) return;
    for (size_t level = 0; level < LOD_LEVELS; ++level) {
        const Vector2 authored = serializedLodParameters[level];
        float density = densityScale * authored.y;
        size_t shown = level;
        // With a scale of 0.3 and an authored density of 1, 0.3 is below 0.875, so the next mesh
        // is taken at 0.9. On the last level there is no coarser mesh, and the clamp below lifts
        // 0.3 to 0.75.
        for (; density < 0.875f * authored.y && shown + 1 < LOD_LEVELS; ++shown) density *= 3;
        lodParameters[level] = {distanceScale * authored.x, Mathx::Clamp(density, 0.75f, 1)};

        // `shown` is never below `level`, and levels are handled upwards, so the mesh copied here
        // hasn't been replaced yet.
        for (GrassRenderInfo& type : data->grassRenderInfos) {
            if (shown >= type.lods.size()) continue;
            type.lods[level].renderMesh = type.lods[shown].renderMesh;
            type.lods[level].renderMaterial = type.lods[shown].renderMaterial;
        }
    }
    // The first two levels share their mean density: 0.8 and 1 both become 0.9.
    lodParameters[0].y = lodParameters[1].y = (lodParameters[0].y + lodParameters[1].y) / 2;
}

void GrassManager::ChooseDrawModeForDevice()
{
    const DeviceCaps& caps = DeviceCaps::current();
    if (Draxen::FreeWalk::FreeWalkManager::FREE_WALK_MODE) {
        gfxMode = InstancedDrawMode::DrawInstanced;
    } else if (caps.computeShaders) {
        const bool isEmulator = AppFacade::hubSdkManager && AppFacade::hubSdkManager->IsEmulator();
        gfxMode = caps.maxBuffersInVertexShaders <= 1 || isEmulator ? InstancedDrawMode::DrawInstanced
                                                                    : InstancedDrawMode::DrawIndirect;
    } else if (!caps.instancing) {
        gfxMode = InstancedDrawMode::DrawSingle;
    }
}

/// By a negative density the server holds devices back to simpler ways of drawing.
void GrassManager::ApplyGameConfig()
{
    if (!AppFacade::gameManager) return;
    const float limit = AppFacade::gameManager->GetFGameConfig(GameConfig::CONFIG_GRASS_DENSITY_FRONT);
    gpuOcclusionOn = AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_GRASS_OCCLUSION);
    // The comparisons rely on the order of the enum, from single to indirect draws, so that a
    // limit never raises the mode.
    if (limit == -1 && gfxMode >= InstancedDrawMode::DrawIndirect) {
        gfxMode = InstancedDrawMode::DrawIndirect;
        gpuOcclusionOn = false;
    } else if (limit == -2 && gfxMode >= InstancedDrawMode::DrawInstanced) {
        gfxMode = InstancedDrawMode::DrawInstanced;
    } else if (limit == -3) {
        gfxMode = InstancedDrawMode::DrawSingle;
    }
}

}
