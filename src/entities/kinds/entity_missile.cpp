/*
 * Hangs a thrown object on a bone of its holder and takes it back, draws the line of its throw,
 * and tests a straight path for a hit. SetHangData stores holder, bone and offset, listens to the
 * holder's body and calls Hang, which runs again whenever that skeleton is loaded; its unloading
 * calls ReturnToRoot. Hang parents the position agent, and MeetGrip then corrects its place by the
 * missile's own grip node. PreInitialize has to come first, since it finds the root to return to
 * and the line to draw.
 */
#include "entities/kinds/entity_missile.h"

#include "app/const/layer_define.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/physics/collision_scene.h"
#include "host/physics/ray_hit.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityMissile::PreInitialize()
{
    // The parent is taken anew on each call, while the line is looked up and given its width only
    // once.
    rootTransform = transform->parent();
    if (throwLine) return;
    throwLineGo = &transform->Find("Line")->gameObject();
    throwLine = throwLineGo->GetComponent<LineRenderer>();
    throwLine->SetStartWidth(1);
    throwLine->SetEndWidth(1);
}

void EntityMissile::InitializeViewComponents()
{
    InitModelRelatedViews();
    InitDefaultMovableComponents();
    modelView->eventFinishTask.Add(this, &EntityMissile::MeetGrip);
}

void EntityMissile::LoadDefaultResources()
{
    if (viewInfo->modelId != 0) ChangeModel(viewInfo.Get());
}

void EntityMissile::DrawThrowLine(const std::vector<Vector3>& points)
{
    // The count goes first, so that the line has a slot for each point before they are written.
    throwLine->SetPositionCount(static_cast<int>(points.size()));
    throwLine->SetPositions(points);
}

Held<RayHitRecord> EntityMissile::CheckCollision(Vector3 start, Vector3 end) const
{
    RayHit hit;
    // The ray takes only its direction from the difference, so the distance is passed as well to
    // end it at the end point. A miss gives a fresh RayHit, not what the cast may have left in
    // hit.
    return Make<RayHitRecord>(CollisionScene::CastRay(Ray(start, end - start), hit, Vector3::Distance(start, end)) ? hit
                                                                                                                   : RayHit());
}

void EntityMissile::SetHangData(Game::ModelView* holder, std::string_view holdPosition, Vector3 offset)
{
    // The former holder's events would otherwise go on moving this missile, and the same holder
    // passed twice would be listened to twice.
    if (heldBy) {
        heldBy->physiqueModel->eventSkeletonUnload.Remove(this);
        heldBy->eventSkeletonLoaded.Remove(this);
    }
    heldBy = holder;
    holdBone = holdPosition;
    holdOffset = offset;
    if (holder) {  // a body is lent to others: between two the missile is back at its root
        holder->physiqueModel->eventSkeletonUnload.Add(this, &EntityMissile::ReturnToRoot);
        holder->eventSkeletonLoaded.Add(this, &EntityMissile::Hang);
    }
    Hang();
}

void EntityMissile::Hang()
{
    if (!IsLive()) return;  // the scripts still hold it
    // Undoes only a hiding that Hang did itself; an object that was inactive before stays so.
    if (std::exchange(isHiddenForBone, false)) gameObject->SetActive(true);
    ReturnToRoot();  // whoever held it before may go
    if (!heldBy) return;

    const Ref<Transform> bone = heldBy->skeletonView->GetBone(holdBone);
    if (!bone) {
        isHiddenForBone = gameObject->activeSelf();
        gameObject->SetActive(false);
        if (GameLog::EnableLog(GameLog::LV_WARN)) GameLog::LogWarning("EntityMissile", Format("Bone {0} not found!", holdBone));
        return;
    }
    Game::PlaceUnder(*positionAgent, bone.Get());
    positionAgent->SetLocalPosition(holdOffset);
    MeetGrip();
}

/// Its grip may come with its model.
void EntityMissile::MeetGrip()
{
    const Ref<Transform> bone = positionAgent->parent(), grip = Utility::PUtil::FindByName(*transform, holdBone);
    // Puts the grip at holdOffset in the bone's space. With an offset of (0, 1, 0) and the grip
    // found at (0, 1.5, 0), the agent goes from y 1 to 1 + 1 - 1.5 = 0.5, which brings the grip
    // down to 1. A second call then corrects by zero. The name check keeps a missile at its root
    // from being shifted.
    if (grip && bone && bone->name() == holdBone)
        positionAgent->SetLocalPosition(positionAgent->localPosition() + holdOffset -
                                        bone->InverseTransformPoint(grip->position()));
}

void EntityMissile::ReturnToRoot()
{
    if (!positionAgent) return;
    positionAgent->SetParent(rootTransform.Get());
    // The camera may have hidden it with its thrower.
    TransformEx::ChangeLayersRecursivelyFromTo(*positionAgent, LayerDefine::LAYER_HIDE_ENTITY, LayerDefine::LAYER_DEFAULT);
}

void EntityMissile::Describe(TypeBuilder<EntityMissile>& t)
{
    // The base is given as MovableEntity because ModelledEntity, the class between, declares no
    // description of its own.
    t.Name("Draxen.Entites.EntityMissile").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("CheckCollision", &EntityMissile::CheckCollision);
    t.Method("DrawThrowLine", &EntityMissile::DrawThrowLine);
    t.Method("LoadDefaultResources", &EntityMissile::LoadDefaultResources);
    t.Method("PreInitialize", &EntityMissile::PreInitialize);
    t.Method("SetHangData", &EntityMissile::SetHangData);
    t.Field("throwLineGo", &EntityMissile::throwLineGo);
}

static const Registered<EntityMissile> registered;

}
