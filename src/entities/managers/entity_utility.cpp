#include "entities/managers/entity_utility.h"

#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"

namespace Draxen::Utility
{

static bool IsWholeModel(const Entites::ViewInfoEntity& viewInfo)
{
    return viewInfo.modelId != 0 && !viewInfo.hasNpcModelPart;
}

int EntityUtility::GetModelId(const Entites::ViewInfoEntity& viewInfo, bool isClone)
{
    constexpr int FirstPlayerPhysique = 10004, LastPlayerPhysique = 10006;
    if (IsWholeModel(viewInfo)) return viewInfo.modelId;
    const int physique = viewInfo.modelInfo ? viewInfo.modelInfo->physique : 0;
    return isClone && physique >= FirstPlayerPhysique && physique <= LastPlayerPhysique ? physique * 10 + 1 : physique;
}

int EntityUtility::GetModelSubId(const Entites::ViewInfoEntity& viewInfo)
{
    if (IsWholeModel(viewInfo)) return viewInfo.modelSubId;
    return viewInfo.modelInfo ? viewInfo.modelInfo->modelSubId : 0;
}

bool EntityUtility::HasModelPart(const Entites::ViewInfoEntity& viewInfo)
{
    return (viewInfo.modelId == 0 && viewInfo.modelInfo) || viewInfo.hasNpcModelPart;
}

Ref<Transform> EntityUtility::CreateModelRoot(Transform* parent, int layer)
{
    const Ref<GameObject> root = GameObject::Create("ModelRoot");
    root->layer = layer;
    root->transform().SetParent(parent, false);
    return &root->transform();
}

}
