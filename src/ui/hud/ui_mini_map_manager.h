#pragma once

#include "app/base_manager.h"

namespace Draxen::UIMiniMap
{

/// Moves the icons of the minimap.
class UIMiniMapManager : public DZ::Core::BaseManager
{
public:
    void ClearAllAssets() {}
    void OnTextureUnloaded(const Ref<Texture>& texture) {}  // lets go of the material with it

    static void Describe(TypeBuilder<UIMiniMapManager>& t);
};

}
