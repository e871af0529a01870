#pragma once

#include "app/base_manager.h"

namespace Draxen::GUIs
{

/// Plays an effect on its object, by itself or at a click.
class UIPlayEffect : public DZ::Core::DZBehaviour
{
public:
    Ref<GameObject> effectPrefab;

    static void Describe(TypeBuilder<UIPlayEffect>& t);
};

}
