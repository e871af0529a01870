/*
 * Changes the camera's recommended distance when the player moves between interior areas and the
 * outside. OnUpdate finds the player's area and compares it with the last one, so the view is told
 * only of changes.
 */
#include "camera/camera_distance_area.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

void CameraDistanceAreaGroup::OnUpdate()
{
    const auto me = AppFacade::me();
    if (!me) return;
    const Vector3 point = me->positionAgent->position();
    Ref<CameraDistanceArea> area;
    for (const auto& candidate : interiorAreas) {
        // Where areas overlap, the last match in the list wins.
        if (candidate && candidate->InArea(point)) area = candidate;
    }
    // The first update that finds a player only records the area, leaving the camera's distance
    // alone. Later, an area gets the group's interior distance to answer with or replace, and no
    // area means the exterior one.
    if (area != currentArea && !firstUpdate)
        SetDistance(area ? area->GetDistance(interiorCameraDistance) : exteriorCameraDistance);
    currentArea = area;
    firstUpdate = false;
}

void CameraDistanceAreaGroup::SetDistance(float distance)
{
    if (const auto view = AppFacade::cameraManager->GetCameraView()) view->SetAreaRecommandDistance(distance);
}

void CameraDistanceArea::Describe(TypeBuilder<CameraDistanceArea>& t)
{
    t.Name("Draxen.Game.CameraDistanceArea").Base<Weather::AreaObject>();
    t.Saved("_override", &CameraDistanceArea::hasOwnDistance);
    t.Saved("_distance", &CameraDistanceArea::distance);
}

void CameraDistanceAreaGroup::Describe(TypeBuilder<CameraDistanceAreaGroup>& t)
{
    t.Name("Draxen.Game.CameraDistanceAreaGroup").Base<DataAsset>();
    t.Saved("interiorAreas", &CameraDistanceAreaGroup::interiorAreas);
    t.Saved("exteriorCameraDistance", &CameraDistanceAreaGroup::exteriorCameraDistance);
    t.Saved("interiorCameraDistance", &CameraDistanceAreaGroup::interiorCameraDistance);
}

static const Registered<CameraDistanceArea, CameraDistanceAreaGroup> registered;

}
