/*
 * Finds the bone of an avatar's model that lies under a tapped point. Init must come first, as the
 * lookups go through the stored avatar, and SetLevelNodesLayer puts the bones on the layer that
 * PickNode's ray tests. Destroy drops the avatar, after which Init is needed again.
 */
#include "activities/puzzle/climb_tower_avatar_handler.h"

#include "activities/puzzle/avatar_picking.h"
#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/object/describe.h"
#include "host/physics/collider.h"
#include "host/scene/game_object.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::GUIs
{

void ClimbTowerAvatarHandler::Init(UIAvatar* avatar)
{
    uiAvatar = avatar;
}

// Null while the model has no skeleton view, which SetLevelNodesLayer takes as nothing to do.
Ref<Transform> ClimbTowerAvatarHandler::GetLevelNode(std::string_view nodeName) const
{
    const auto& skeleton = uiAvatar->modelView()->skeletonView;
    return skeleton ? skeleton->GetBone(nodeName) : nullptr;
}

void ClimbTowerAvatarHandler::SetLevelNodesLayer(std::string_view levelRootName) const
{
    const Ref<Transform> levelRoot = GetLevelNode(levelRootName);
    if (!levelRoot) return;
    levelRoot->gameObject().layer = LayerDefine::LAYER_UI_3D_MODEL;
    for (const Transform* level : levelRoot->children()) level->gameObject().layer = LayerDefine::LAYER_UI_3D_MODEL;
}

std::optional<std::string> ClimbTowerAvatarHandler::PickNode(float posX, float posY) const
{
    constexpr float reach = 30;
    // At most five hits are looked at. The array must outlive the loop, because `nearest` points
    // into it.
    RayHit room[5];
    const RayHit* nearest = nullptr;
    for (const RayHit& hit : PickInAvatar(*uiAvatar, {posX, posY}, reach, room)) {
        // The hits are searched without relying on their order. On a tie the later one wins:
        // distances 4, 2, 2 give the third.
        if (!nearest || hit.distance <= nearest->distance) nearest = &hit;
    }
    return nearest ? std::optional(nearest->collider->name()) : std::nullopt;
}

void ClimbTowerAvatarHandler::Describe(TypeBuilder<ClimbTowerAvatarHandler>& t)
{
    t.Name("Draxen.GUIs.ClimbTowerAvatarHandler").Base<Shared>();
    t.Constructor<>();
    t.Method("Init", &ClimbTowerAvatarHandler::Init);
    t.Method("PickNode", &ClimbTowerAvatarHandler::PickNode);
    t.Method("SetLevelNodesLayer", &ClimbTowerAvatarHandler::SetLevelNodesLayer);
    t.Method("GetLevelNode", &ClimbTowerAvatarHandler::GetLevelNode);
    t.Method("Destroy", &ClimbTowerAvatarHandler::Destroy);
}

void MouthAniHandler::Describe(TypeBuilder<MouthAniHandler>& t)
{
    t.Name("Draxen.GUIs.MouthAniHandler").Base<DZ::Core::DZBehaviour>();
}

static const Registered<ClimbTowerAvatarHandler, MouthAniHandler> registered;

}
