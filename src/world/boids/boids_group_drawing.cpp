/*
 * Holds the last two phases of a flock's frame: one schedules the culling of the boids just
 * simulated, the other waits for it and hands the renderer one stretch of the packed arrays per
 * level. `boidsCount` links them to the update: it is above 0 only if there is something to draw,
 * and drawing takes it back to 0, so nothing is drawn twice from one update.
 */
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/textures/texture.h"
#include "world/boids/boids_group.h"
#include "world/boids/boids_manager.h"

namespace Draxen::Boids
{

bool BoidsGroup::DrawSetup(const BoidsCamera& camera)
{
    // The culling reads the simulation's results and resizes its own arrays while it is being
    // scheduled, so no earlier job may still be running.
    CompleteJobs();
    if (!camera.active) boidsCount = 0;
    if (boidsCount == 0) {
        currentBounds = {};
        return false;
    }
    BoidsCulling::Options options{.count = boidsCount,
                                  .boidSize = currentBoidSize,
                                  .camera = camera,
                                  .needBounds = needBounds,
                                  .boundsRange = BoidsManager::checkBoundsRange};
    // Without levels the cull distance isn't tested either, and only the view decides.
    if (currentLodOn) options.levels = {lod1Dist, lod2Dist, cullDistance};
    if (BoidsManager::enableRaycastBounds && useRaycastBounds) options.boundsRay = BoidsManager::checkBoundsRay;
    drawJobHandle = culling.Schedule(simulation, options);
    return true;
}

void BoidsGroup::Draw(bool useOcclusion)
{
    if (std::exchange(boidsCount, 0) == 0) return;
    // Done before the wait, since it touches nothing the jobs use and they can go on meanwhile.
    SetupMaterial();
    CompleteJobs();
    currentBounds = culling.visibleBounds;
    std::tie(lod0DrawCount, lod1DrawCount, lod2DrawCount) = std::tuple_cat(culling.lodCounts);

    renderer->PreDraw(lod0DrawCount + lod1DrawCount + lod2DrawCount, useOcclusion);
    const std::array meshes{mesh, lod1Mesh, lod2Mesh};
    const std::array materials{material, lod1Material, lod2Material};
    // Kept across the loop, so a level without its own mesh or material draws with the one of the
    // level before.
    BoidsRenderer::DrawInfo info{};
    for (size_t level = 0, start = 0; level < meshes.size(); ++level) {
        if (meshes[level]) info.mesh = meshes[level].Get();
        if (materials[level]) info.material = materials[level].Get();
        const size_t size = static_cast<size_t>(culling.lodCounts[level]);
        info.matrices = std::span(culling.sortedMatrices).subspan(start, size);
        info.seeds = std::span(culling.sortedSeeds).subspan(start, size);
        renderer->Draw(info);
        start += size;
    }
    renderer->PostDraw(currentBoidSize);
}

void BoidsGroup::SetupMaterial()
{
    // Stores the new animation and compares the old one in a single step. Without a material it
    // returns before the exchange, so a change of animation is still noticed once there is one.
    if (!material || std::exchange(cachedAni, ani) == ani) return;
    if (!ani || !ani->aniTex) return material->DisableKeyword("_GPU_SKIN");
    material->EnableKeyword("_GPU_SKIN");
    material->DisableKeyword("_JELLYFISH_SWIM");
    material->SetTexture("_boneTexture", ani->aniTex.Get());
    material->SetInt("_boneAniFrameCount", ani->frames);
    material->SetInt("_boneTextureWidth", ani->aniTex->width());
    material->SetInt("_boneTextureHeight", ani->aniTex->height());
    material->SetInt("_boneTextureBlockWidth", ani->boneBlend);
    material->SetInt("_boneTextureBlockHeight", ani->boneCount);
}

}
