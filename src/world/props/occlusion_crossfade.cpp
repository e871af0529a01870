/*
 * Casts a ray from the camera towards the player and fades the trees it hits. Each update first
 * lets all tracked trees recover a little, then casts if it is time, and then thins those among
 * the hits. objToHide holds the trees that are fading or recovering; a tree leaves it when it is
 * solid again. Hits outlast the frame, so fading goes on smoothly between rays.
 */
#include "world/props/occlusion_crossfade.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "app/const/shader_config_data.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "world/render_ex.h"
#include "world/streaming/material_group.h"

#include <algorithm>

namespace Draxen
{

// Higher values are more solid. At FadeSpeed the 10 steps between the two take about 0.22 seconds.
static constexpr float Solid = 15, Thinnest = 5;
static constexpr float FadeSpeed = 45;    // steps per second
static constexpr float Clearance = 0.5f;  // metres in front of the player

static bool CanFade(const Ref<Renderer>& renderer)
{
    // One material without support is enough to reject the renderer, and through Track the whole
    // tree.
    return std::ranges::all_of(renderer->sharedMaterials(), [](const Ref<Material>& material) {
        return Stream::MaterialUtils::CrossFadeSupportCheck(material.Get());
    });
}

static void StopFading(const std::vector<Ref<Renderer>>& renderers)
{
    for (const Ref<Renderer>& renderer : renderers) {
        if (renderer) renderer->DisableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
    }
}

Ref<Camera> OcclusionCrossfade::targetCamera()
{
    if (!targetCamera_) targetCamera_ = Manager::CameraManager::worldCamera();
    return targetCamera_;
}

void OcclusionCrossfade::Update()
{
    const Ref<Camera> camera = targetCamera();
    if (!camera) return;
    // A new ray needs both the elapsed pause and a moved camera. The pause is counted from the
    // last ray, so a camera that has stood still for longer casts as soon as it moves.
    const bool castsAnew = Time::time > nextUpdateTime && camera->transform().position() != lastCamPosition;
    if (castsAnew) {
        lastCamPosition = camera->transform().position();
        nextUpdateTime = Time::time + raycastTime;
    }
    TreeOcclusionUpdate(castsAnew);
}

void OcclusionCrossfade::TreeOcclusionUpdate(bool updateRaycast)
{
    const Ref<Camera> camera = targetCamera();
    if (!camera) return;
    // Recovery comes first and includes the trees that are still hit; the thinning below has to
    // make up for it.
    RecoverTrees();
    if (updateRaycast) CastRay(*camera);

    // Only the first hitCount entries come from the last ray; those behind them may be older.
    for (const RayHit& hit : std::span(hitPoints).first(hitCount)) {
        const Renderers* renderers = Track(hit);
        if (!renderers) continue;
        for (const Ref<Renderer>& renderer : *renderers) {
            if (!renderer) continue;
            const float fade = IRenderEx::GetFade(*renderer) == 0 ? Solid : IRenderEx::GetFade(*renderer);  // 0: it never faded
            renderer->EnableKeyword(ShaderConfigData::ALPHATEST_FADE_ON_KEYWORD);
            // In a frame of 0.02 seconds recovery adds 0.9 and this takes 1.8, so a tree that
            // stays hit loses 0.9 net, down to Thinnest.
            const float thinner = std::max(fade - 2 * Time::deltaTime * FadeSpeed, Thinnest);  // outweighs the recovery
            IRenderEx::SetCustomProps(*renderer, RenderCustomProps::CROSSFADE | RenderCustomProps::GIVES_WAY, {thinner, 0});
        }
    }
}

void OcclusionCrossfade::RecoverTrees()
{
    for (const auto& [tree, renderers] : objToHide) {
        // One renderer that is solid or gone ends the tracking of its tree. If the tree is still
        // hit, Track takes it up again in the same frame.
        bool isDone = !tree;
        for (const Ref<Renderer>& renderer : renderers) {
            if (renderer)
                IRenderEx::SetFade(*renderer, std::min(IRenderEx::GetFade(*renderer) + Time::deltaTime * FadeSpeed, Solid));
            isDone = isDone || !renderer || IRenderEx::GetFade(*renderer) >= Solid;
        }
        if (!isDone) continue;
        StopFading(renderers);  // also those that have not recovered, when the tree has lost a part
        objToHide.Remove(tree);
    }
}

void OcclusionCrossfade::CastRay(const Camera& camera)
{
    const auto me = AppFacade::me();
    if (!me || !me->positionAgent) return;
    const Vector3 player = me->positionAgent->position(), way = player - camera.transform().position();
    const Vector2 point = camera.WorldToScreenPoint(player).XY();
    const Vector2 screen{static_cast<float>(camera.pixelWidth()), static_cast<float>(camera.pixelHeight())};
    const bool isOnScreen = point.x > 0 && point.x < screen.x && point.y > 0 && point.y < screen.y;
    // A point behind the camera can also project into the screen's bounds, so its direction is
    // tested as well.
    if (Vector3::Dot(way, camera.transform().forward()) <= 0 || !isOnScreen) return;

    constexpr auto Layers = ~static_cast<uint32_t>(LayerDefine::MaskOf(LayerDefine::LAYER_GROUND));
    // The ray stops short of the player, at 5.5 metres for a distance of 6, so that things right
    // beside them don't count. Ground is masked out.
    hitCount =
        static_cast<size_t>(CollisionScene::CastRay(camera.ScreenPointToRay(point), hitPoints, way.Length() - Clearance, Layers));
}

const OcclusionCrossfade::Renderers* OcclusionCrossfade::Track(const RayHit& hit)
{
    Transform* parent = hit.collider ? hit.collider->transform().parent() : nullptr;
    if (!parent || !parent->NameContains("tree")) return nullptr;
    // Under a parent named exactly "tree" the collider's own node is the tree. Under one named
    // "tree_03", say, the parent is the tree and its parts fade together.
    Transform* tree = parent->NameEquals("tree") ? &hit.collider->transform() : parent;  // the former holds many trees
    if (const Renderers* known = objToHide.Find(tree)) return known;

    tree->gameObject().Collect(found);
    // A tree that can't fade isn't stored, so it is examined again on each update while it is hit.
    return std::ranges::all_of(found, CanFade) ? &objToHide.Add(tree, found) : nullptr;
}

void OcclusionCrossfade::OnDisable()
{
    // No update runs while this is disabled, so trees left half faded would keep the keyword.
    for (const auto& [tree, renderers] : objToHide) StopFading(renderers);
    objToHide.Clear();
}

void OcclusionCrossfade::Describe(TypeBuilder<OcclusionCrossfade>& t)
{
    t.Name("OcclusionCrossfade").Base<Component>();
    t.Saved("_targetCamera", &OcclusionCrossfade::targetCamera_);
    t.Saved("raycastTime", &OcclusionCrossfade::raycastTime);
}

static const Registered<OcclusionCrossfade> registered;

}
