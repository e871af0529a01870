#pragma once

#include "core/names.h"
#include "host/object/ref.h"

namespace Draxen::TopLogos
{

/// Draws the texts above heads.
class HeadTextMesh
{
public:
    static void OnTextureUnloaded(const Ref<Texture>& texture) {}  // TODO(ui/hud): release the materials with this texture
};

}
