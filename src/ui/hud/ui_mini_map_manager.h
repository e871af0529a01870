#pragma once

#include "app/base_manager.h"

namespace Draxen::UIMiniMap
{

/// Moves the icons of the minimap.
class UIMiniMapManager : public DZ::Core::BaseManager
{
public:
    void ClearAllAssets() {}                                // TODO(ui/hud): release the map's assets
    void OnTextureUnloaded(const Ref<Texture>& texture) {}  // TODO(ui/hud): release the material with this texture

    static void Describe(TypeBuilder<UIMiniMapManager>& t);
};

}
