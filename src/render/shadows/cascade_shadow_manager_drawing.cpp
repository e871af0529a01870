/*
 * Draws registered renderers into the tiles of the shadow atlas over several frames and hands the
 * result to the shaders. A trigger fixes a cascade's sphere and matrix and rewinds its queue; late
 * updates then take it from Triggered through PartlyDrawn to Idle, batch by batch, and add the
 * ground once it is finished. One camera serves all cascades, so SetupCamera has to run for a
 * cascade before anything is culled or drawn for it. The functions that draw at once use the same
 * camera but leave states and queues alone.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "host/scene/layers.h"
#include "render/property_id.h"
#include "render/shadows/cascade_shadow_manager.h"

#include <algorithm>

namespace Draxen::Manager
{

namespace
{

std::optional<Vector3> MainPlayerPosition()
{
    const auto me = AppFacade::me();
    return me && me->positionAgent ? std::optional(me->positionAgent->position()) : std::nullopt;
}

/// The shaders read only x, y and z of its results.
Matrix4 ClipToTile(const Rect& tile)
{
    // Maps clip space from -1..1 onto the tile. For a tile with x 0.5 and width 0.5, x becomes
    // 0.25 * clip + 0.75, which runs from 0.5 to 1. Depth goes to 0..1.
    Matrix4 matrix;
    matrix.SetRow(0, {tile.width / 2, 0, 0, tile.center().x});
    matrix.SetRow(1, {0, tile.height / 2, 0, tile.center().y});
    matrix.SetRow(2, {0, 0, 0.5f, 0.5f});
    matrix.SetRow(3, {0.5f, 0.5f, 0.5f, 1});
    return matrix;
}

}

void CascadeShadowManager::CommonLateUpdate()
{
    if (!isCascadeOpen) return;
    // Triggers come first so that their drawing can begin in the same frame, and the ground comes
    // last because it waits for finished cascades.
    if (isTriggerMainPlayerCascade) UpdateTriggerMainPlayerCascade();
    RenderObjectCascade();
    RenderGroundCascade();
}

// ---- Triggers

float CascadeShadowManager::RadiusOf(const Cascade& cascade) const
{
    float share = 0;
    // Sums the shares up to and including this cascade: 0.1 and 0.3 at a distance of 200 give the
    // second a radius of 80. The argument must be an element of cascades, not a copy, as its
    // address ends the span.
    for (const Cascade& inner : std::span(cascades.data(), &cascade + 1)) share += inner.percent;
    return shadowDistance * share;
}

void CascadeShadowManager::TriggerRenderCascadeShadow(Vector3 focusPoint, int cascadeLevel)
{
    Cascade* const cascade = FindCascade(cascadeLevel);
    if (!isCascadeOpen || !cascade) return;
    const float radius = RadiusOf(*cascade);
    // Set before SetupCamera, which reads the centre from it.
    cascade->latest.sphere = {focusPoint.x, focusPoint.y, focusPoint.z, radius * radius};
    if (!SetupCamera(*cascade)) return;
    cascade->latest.worldToAtlas =
        ClipToTile(cascade->tile) * staticShadowCamera->projectionMatrix() * staticShadowCamera->worldToCamera();
    // A trigger in the middle of a drawing starts over: the queue is rewound and the next batch
    // clears the tile.
    cascade->state = Cascade::Triggered;
    cascade->queueIndex = 0;
    // The limit is checked here because RenderGroundCascade compares it only after a pass, so a
    // pending request would get one pass even at 0.
    if (maxGroundPassesPerFrame > 0 && !SHADOW_CASCADE_GROUND_LAYER_NAME.empty()) cascade->needsGround = true;
}

void CascadeShadowManager::TriggerMainPlayerCascadeRender()
{
    const std::optional<Vector3> player = MainPlayerPosition();
    for (int level = 0; player && level < curCascadeCount - 1; ++level) TriggerRenderCascadeShadow(*player, level);
}

void CascadeShadowManager::UpdateTriggerMainPlayerCascade()
{
    const std::optional<Vector3> player = MainPlayerPosition();
    for (int level = 0; player && level < curCascadeCount - 1; ++level) {
        const Vector4 sphere = FindCascade(level)->latest.sphere;
        // Triggers again once the squared move times the tolerance reaches the squared radius. A
        // tolerance of 1 allows a move of one radius, 4 only half of one, so larger values redraw
        // sooner.
        if (sphere.w <= moveTolerance * (*player - sphere.XYZ()).SquaredLength()) TriggerRenderCascadeShadow(*player, level);
    }
}

// ---- Drawing over several frames

bool CascadeShadowManager::SetupCamera(const Cascade& cascade)
{
    if (!staticShadowCamera) {
        GameLog::DevError("staticShadowCamera is null");
        return false;
    }
    Camera& camera = *staticShadowCamera;
    // Steps back from the focus against the light. With a unit direction and the default offset of
    // 100, near 0.1 and far 300, the view reaches from 99.9 before the focus to 200 behind it.
    camera.transform().SetPositionAndRotation(cascade.latest.sphere.XYZ() - lightDir * lightOffset, cameraRotation);
    camera.rect = cascade.tile;
    camera.orthographicSize = RadiusOf(cascade);
    camera.nearClip = nearPlaneDistance;
    camera.farClip = farPlaneDistance;
    return true;
}

void CascadeShadowManager::RenderObjectCascade()
{
    const auto isIdle = [](const Cascade& cascade) { return cascade.state == Cascade::Idle; };
    if (std::ranges::all_of(cascades, isIdle)) return;

    int passes = 0;
    for (Cascade& cascade : cascades) {
        // Smaller cascades go first, so with one cascade a frame the next waits until this one is
        // done. At 30 objects a pass, 70 visible renderers take three frames.
        if (!isIdle(cascade) && passes++ < maxCascadesPerFrame && SetupCamera(cascade)) {
            GatherBatch(cascade);
            // The first batch clears even when it is empty, so old shadows go although nothing
            // replaces them.
            DrawBatch(cascade.state == Cascade::Triggered);
            cascade.state = Cascade::PartlyDrawn;
            cascade.isRendered = false;
        }
        // Stands outside the drawing branch so that a cascade also finishes when removals have
        // shortened the list to its queue index.
        if (cascade.state == Cascade::PartlyDrawn && cascade.queueIndex >= renderDataList.size()) {
            cascade.state = Cascade::Idle;
            cascade.isRendered = true;
        }
    }
    Publish();
}

void CascadeShadowManager::GatherBatch(Cascade& cascade)
{
    const auto frustum = staticShadowCamera->FrustumPlanes();
    // The last cascade takes its renderers untested, so only the object limit applies to it.
    const bool culls = enableSphereAABBTest && !IsLast(cascade);
    batch.clear();
    for (int tests = 0;
         cascade.queueIndex < renderDataList.size() && std::ssize(batch) < maxObjectsPerPass && tests < maxTestsPerPass;) {
        RenderData* const data = renderDataList[cascade.queueIndex++];
        // Entries passed over here count towards neither limit, but the queue has moved past them,
        // so they wait for the next trigger.
        if (!data->render || !data->render->gameObject().activeInHierarchy() || !data->isEnableRenderCascade) continue;
        tests += culls;
        if (!culls || Camera::Sees(frustum, data->bounds)) batch.push_back(data);
    }
}

void CascadeShadowManager::DrawBatch(bool clear)
{
    for (RenderData* data : batch) data->Enable();
    if (isUseCommandBuffer) {
        Shadows::BeginDepthPass(*shadowCommandBuffer, *staticShadowCamera);
        if (clear) shadowCommandBuffer->ClearRenderTarget(true, true, Color::Black);
        for (const RenderData* data : batch) AddRenderToCommandBuffer(*data);
        Graphics::Execute(*shadowCommandBuffer);
    } else {
        const int layer = Layers::Index(SHADOW_CASCADE_LAYER_NAME);
        // Layers are all noted before any is changed: two renderers on one object would otherwise
        // make the second note the temporary layer.
        for (RenderData* data : batch) data->preLayer = data->render->gameObject().layer;
        // An unknown layer name gives -1, which an object can't have; RenderLayer still gets the
        // -1 and draws nothing.
        for (RenderData* data : batch) data->render->gameObject().layer = std::max(layer, 0);
        RenderLayer(layer, clear);
        for (const RenderData* data : batch) {
            if (data->render) data->render->gameObject().layer = data->preLayer;
        }
    }
    for (const RenderData* data : batch) data->Restore();
}

void CascadeShadowManager::AddRenderToCommandBuffer(const RenderData& data)
{
    data.Record(*shadowCommandBuffer, shadowDepthMaterial.Get(), [&](const Material& material) {
        // With the switch off this is false for every material, whatever its queue.
        return isUseShadowDepthShaderRender && RenderData::HasHoles(material, shadowTransparentRenderQueue);
    });
}

/// A layer of -1 draws nothing.
void CascadeShadowManager::RenderLayer(int layer, bool clear)
{
    staticShadowCamera->cullingMask = layer < 0 ? 0 : LayerDefine::MaskOf(layer);
    staticShadowCamera->clearFlags = clear ? CameraClear::Depth : CameraClear::Nothing;
    // Runs even with an empty mask, because the clear happens as part of rendering.
    staticShadowCamera->Render();
}

/// The shaders keep a cascade's old view until its tile is cleared, and skip a half-drawn one while a larger is complete.
void CascadeShadowManager::Publish()
{
    std::array<Vector4, MAX_CASCADE_COUNT> spheres;
    std::array<Matrix4, MAX_CASCADE_COUNT> matrices;
    bool isLargerRendered = false;
    // Goes from the largest down, so that each cascade knows whether a larger one is complete.
    for (size_t level = cascades.size(); level-- > 0;) {
        Cascade& cascade = cascades[level];
        if (cascade.state == Cascade::Idle) cascade.complete = cascade.latest;
        // A triggered cascade's tile still holds the old drawing, which fits only the old matrix.
        cascade.shown = cascade.state == Cascade::Triggered ? cascade.complete : cascade.latest;
        if (cascade.state == Cascade::PartlyDrawn && isLargerRendered) cascade.shown.sphere.w = 0;
        isLargerRendered |= cascade.isRendered;
        spheres[level] = cascade.shown.sphere;
        matrices[level] = cascade.shown.worldToAtlas;
    }
    ShaderGlobals::SetTexture("_StaticShadowTex"_id, staticShadowMap.Get());
    ShaderGlobals::SetMatrixArray("_WorldToStaticShadow"_id, matrices);
    ShaderGlobals::SetVectorArray("_StaticShadowSplitSpheres"_id, spheres);
    // Goes through the setters because closing the atlas zeroes the bias in the shaders but not in
    // the member.
    SetShadowBias(shadowBias);
    SetShadowSoftness(shadowSoftness);
}

void CascadeShadowManager::RenderGroundCascade()
{
    int passes = 0;
    for (Cascade& cascade : cascades) {
        // The exchange stands last so that a request is used up only when the cascade is finished;
        // otherwise it stays pending.
        if (cascade.state != Cascade::Idle || !cascade.isRendered || !std::exchange(cascade.needsGround, false)) continue;
        if (SetupCamera(cascade)) RenderLayer(Layers::Index(SHADOW_CASCADE_GROUND_LAYER_NAME), false);
        if (++passes >= maxGroundPassesPerFrame) return;
    }
}

// ---- Drawing at once

void CascadeShadowManager::ClearShadow()
{
    if (!isCascadeOpen || !staticShadowCamera) return;
    // Covers the whole atlas instead of the tile last set up. The cascades' states don't change,
    // so they are not redrawn until triggered.
    staticShadowCamera->rect = {0, 0, 1, 1};
    if (!isUseCommandBuffer) return RenderLayer(-1, true);
    batch.clear();
    DrawBatch(true);
}

void CascadeShadowManager::RenderSpecificRender(Renderer* renderer, const std::vector<int>& cascadeLevels)
{
    const RenderData* const data = Find(renderer);
    if (!data || !renderer->gameObject().activeInHierarchy()) return;
    for (const int level : cascadeLevels) {
        const Cascade* const cascade = FindCascade(level);
        // Draws onto the tile without clearing it, using the view of the latest trigger. Unlike
        // GatherBatch, this ignores isEnableRenderCascade.
        if (!cascade || !SetupCamera(*cascade) || !Camera::Sees(staticShadowCamera->FrustumPlanes(), data->bounds)) continue;
        if (isUseCommandBuffer) {
            Shadows::BeginDepthPass(*shadowCommandBuffer, *staticShadowCamera);
            AddRenderToCommandBuffer(*data);
            Graphics::Execute(*shadowCommandBuffer);
        } else {
            RenderLayer(Layers::Index(SHADOW_CASCADE_LAYER_NAME), false);
        }
    }
}

void CascadeShadowManager::RendererSpecificGO(GameObject* object, const std::vector<int>& cascadeLevels)
{
    if (!isCascadeOpen) return;
    for (const Ref<Renderer>& renderer : Shadows::RenderersOf(object)) RenderSpecificRender(renderer.Get(), cascadeLevels);
}

bool CascadeShadowManager::AddRendererAndRender(Renderer* renderer, const std::vector<int>& cascadeLevels)
{
    // A renderer that is already registered is not drawn again; RenderSpecificRender does that.
    if (!AddRenderer(renderer)) return false;
    RenderSpecificRender(renderer, cascadeLevels);
    return true;
}

bool CascadeShadowManager::AddRenderersAndRender(GameObject* object, const std::vector<int>& cascadeLevels)
{
    if (!isCascadeOpen) return false;
    bool any = false;
    for (const Ref<Renderer>& renderer : Shadows::RenderersOf(object)) any |= AddRendererAndRender(renderer.Get(), cascadeLevels);
    return any;
}

}
