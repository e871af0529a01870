/*
 * Turns a point of the interface into a ray from the avatar's own camera and casts it against the
 * 3D model layer alone, writing the hits into the caller's buffer.
 */
#include "activities/puzzle/avatar_picking.h"

#include "app/const/layer_define.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::GUIs
{

std::span<const RayHit> PickInAvatar(UIAvatar& avatar, Vector2 screenPos, float reach, std::span<RayHit> room)
{
    const Ray ray = avatar.avatarCamera()->ScreenPointToRay(avatar.UICameraScreenPositionToAvatarCameraScreenPosition(screenPos));
    const int count = CollisionScene::CastRay(ray, room, reach, LayerDefine::MaskOf(LayerDefine::LAYER_UI_3D_MODEL));
    // Views the caller's memory, so it lasts no longer than `room`.
    return room.first(static_cast<size_t>(count));
}

}
