/*
 * Hides bodies near the camera by changing their layer, and puts them back later. A record for
 * each entity remembers the collider and its old layer: `Hide` fills it and `Restore` empties it.
 * `CommonUpdate` decides by distance for the others but passes over the main player, whose single
 * record is shared by all instances and changes through the two static methods.
 */
#include "camera/view/camera_hit_check.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "core/engine/transform_ex.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

CameraHitCheck::CheckInfo CameraHitCheck::mainPlayerInfo;

void CameraHitCheck::CheckInfo::Hide(const Entites::Entity& entity)
{
    if (collider) return;  // a new body comes on the layer of what it hangs on
    if (entity.positionAgent) collider = entity.positionAgent->gameObject().GetComponent<Collider>();
    if (!collider) return;
    oldLayer = collider->gameObject().layer;
    TransformEx::ChangeLayersRecursivelyFromTo(collider->transform(), oldLayer, LayerDefine::LAYER_HIDE_ENTITY);
}

void CameraHitCheck::CheckInfo::Restore(const Entites::Entity& entity)
{
    // The record is emptied first, so the entity no longer counts as hidden even when the method
    // returns early below.
    const CheckInfo hidden = std::exchange(*this, {});
    if (!hidden.collider) return;
    const GameObject &body = hidden.collider->gameObject(), &shell = *entity.gameObject;
    if (&shell != &body && shell.layer == LayerDefine::LAYER_HIDE_ENTITY) return;  // the scripts have hidden him meanwhile
    // What has left the body floats beside it, and a missile's own may lie in somebody's hand.
    for (const GameObject* part : {&body, &shell})
        TransformEx::ChangeLayersRecursivelyFromTo(part->transform(), LayerDefine::LAYER_HIDE_ENTITY, hidden.oldLayer);
}

int CameraHitCheck::DrawCheckRate()
{
    return Random::Range(5, 10);
}

void CameraHitCheck::Init(Camera* cam)
{
    camera = cam ? &cam->transform() : nullptr;
}

void CameraHitCheck::CommonUpdate()
{
    // The frame number itself is tested, not the frames since the last look: after a look at frame
    // 14, a rate of 5 gives the next at 15 and a rate of 8 at 16.
    if (!camera || Time::frameCount % checkRate != 0) return;
    checkRate = DrawCheckRate();
    // Drops the records that `Restore` has emptied and those for which `Hide` found no collider.
    std::erase_if(checkDict, [](const auto& entry) { return !entry.second.collider; });

    const Vector3 eye = camera->position();
    for (const auto& [id, entity] : AppFacade::entityManager->GetEntityDict()) {
        if (!entity || !entity->positionAgent || entity->isMainPlayer()) continue;
        // Both sides are squares, so a `hideDistance` of 4 hides what is within 2 units.
        if (!entity->notHideByCamera && (entity->GetCenterPoint() - eye).SquaredLength() < hideDistance)
            checkDict[id].Hide(*entity);
        else if (const auto hidden = checkDict.find(id); hidden != checkDict.end())
            hidden->second.Restore(*entity);
    }
}

void CameraHitCheck::RestoreAllEntity()
{
    // The emptied records stay until the next look of `CommonUpdate`, which also hides again
    // whatever is still too close.
    for (auto& [id, hidden] : checkDict) {
        if (const auto entity = AppFacade::entityManager->GetEntity(id)) hidden.Restore(*entity);
    }
}

void CameraHitCheck::HideMainPlayer()
{
    if (const auto me = AppFacade::me()) mainPlayerInfo.Hide(*me);
}

void CameraHitCheck::ShowMainPlayer()
{
    if (const auto me = AppFacade::me()) mainPlayerInfo.Restore(*me);
}

}
