#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

// The pages of run-time atlases are temporary square textures. Places are pixels from the top left.

Ref<RenderTexture> NewAtlasPage(int size, std::string_view name);  // transparent
void DrawIntoPage(RenderTexture& page, const Rect& area, Texture* picture, const Rect& sourceUv, Material* material);

}
