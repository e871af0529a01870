#pragma once

#include "app/base_manager.h"

namespace Draxen::PrefabInPrefab
{

/// Stands in a template for another one.
class UIPrefabInPrefab : public DZ::Core::DZBehaviour
{
public:
    Ref<GameObject> prefab;

    static void Describe(TypeBuilder<UIPrefabInPrefab>& t);
};

}
