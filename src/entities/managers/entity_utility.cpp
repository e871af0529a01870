#include "entities/managers/entity_utility.h"

#include "host/scene/game_object.h"

namespace Draxen::Utility
{

Ref<Transform> EntityUtility::CreateModelRoot(Transform* parent, int layer)
{
    const Ref<GameObject> root = GameObject::Create("ModelRoot");
    root->layer = layer;
    root->transform().SetParent(parent, false);
    return &root->transform();
}

}
