/*
 * Chooses the body ids for an entity's record and builds the views that show it.
 * CreateModelRelatedViews joins the parts: model root, model view with its dependent views, then
 * an effect generator whose owner id is stored on both the entity and the view. GetWearer leads
 * back from a view to its entity. The class keeps no state of its own.
 */
#include "entities/managers/entity_utility.h"

#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/game_object_ex.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_player.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

namespace Draxen::Utility
{

// One complete model, whose own ids take precedence over those in modelInfo.
static bool IsWholeModel(const Entites::ViewInfoEntity& viewInfo)
{
    return viewInfo.modelId != 0 && !viewInfo.hasNpcModelPart;
}

int EntityUtility::GetModelId(const Entites::ViewInfoEntity& viewInfo, bool isClone)
{
    constexpr int FirstPlayerPhysique = 10004, LastPlayerPhysique = 10006;
    if (IsWholeModel(viewInfo)) return viewInfo.modelId;
    const int physique = viewInfo.modelInfo ? viewInfo.modelInfo->physique : 0;
    // A clone with physique 10005 gets 10005 * 10 + 1 = 100051; one with 10007, or any body that
    // is not a clone, keeps its number.
    return isClone && physique >= FirstPlayerPhysique && physique <= LastPlayerPhysique ? physique * 10 + 1 : physique;
}

int EntityUtility::GetModelSubId(const Entites::ViewInfoEntity& viewInfo)
{
    if (IsWholeModel(viewInfo)) return viewInfo.modelSubId;
    return viewInfo.modelInfo ? viewInfo.modelInfo->modelSubId : 0;
}

bool EntityUtility::HasModelPart(const Entites::ViewInfoEntity& viewInfo)
{
    // Not the plain opposite of IsWholeModel: a record with modelId 0 and no modelInfo is neither.
    return (viewInfo.modelId == 0 && viewInfo.modelInfo) || viewInfo.hasNpcModelPart;
}

Ref<Transform> EntityUtility::CreateModelRoot(Transform* parent, int layer)
{
    const Ref<GameObject> root = GameObject::Create("ModelRoot");
    root->layer = layer;
    root->transform().SetParent(parent, false);
    return &root->transform();
}

void EntityUtility::CreateModelRelatedViews(Entites::Entity* entity, bool useLowShadow)
{
    if (!entity->modelRoot) entity->CreateModelRoot();
    // An existing model view on the root is used again, so a repeated call does not add a second
    // one.
    const Ref<Game::ModelView> view = GameObjectEx::GetOrAddComponent<Game::ModelView>(entity->modelRoot->gameObject());
    entity->modelView = view;
    if (auto* const player = dynamic_cast<Entites::EntityPlayer*>(entity)) player->UpdateRideAnimSpeed();
    // Low shadows need the consent of both the caller and the entity.
    view->CreateDependencyView(entity->modelRoot.Get(), entity->id, useLowShadow && entity->GetEnableLowShadow());

    const Held<Game::EffectGenerator> generator = CreateEffectGenerator(view.Get(), entity->Id());
    generator->entityId = entity->id;
    entity->effectGeneratorId = generator->ownerId;
    if (Huawei::HuaweiRTCore::EnableRTFinalState()) view->isRayTracingTarget = entity->isRayTracingTarget();
}

Ref<Entites::MovableEntity> EntityUtility::GetWearer(const Game::ModelView& modelView)
{
    if (!AppFacade::entityManager) return nullptr;
    const Ref<Entites::MovableEntity> entity = AppFacade::entityManager->GetMovableEntity(modelView.entityId);
    // An id alone is not proof, since it can pass to another entity: the one found must wear this
    // very view.
    return entity && entity->modelView.Get() == &modelView ? entity : nullptr;
}

Held<Game::EffectGenerator> EntityUtility::CreateEffectGenerator(Game::ModelView* modelView, int ownerId)
{
    const Held<Game::EffectGenerator> generator = AppFacade::effectManager->CreateGenerator(ownerId);
    generator->modelView = modelView;
    // Without a view the generator is still returned, but has no layer or skeleton from it.
    if (!modelView) return generator;
    generator->fallbackLayer = modelView->gameObject().layer;
    generator->skeletonView = modelView->skeletonView;
    modelView->effectGeneratorId = generator->ownerId;
    return generator;
}

void EntityUtility::SetWorldPostionAndRotation(Transform* transform, const Vector4& posAndRot)
{
    // Only the yaw is kept: a w of 90 gives a quarter turn, with pitch and roll at 0.
    transform->SetPositionAndRotation(posAndRot.XYZ(), Quaternion::Euler(0, posAndRot.w, 0));
}

void EntityUtility::SetMatrix(Transform* transform, const Vector4& posAndRot, Vector3 localScale)
{
    SetWorldPostionAndRotation(transform, posAndRot);
    transform->SetLocalScale(localScale);
}

}
