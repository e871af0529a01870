#pragma once

#include "core/names.h"
#include "host/render/textures/render_texture.h"

namespace Draxen
{

/// Two pooled textures that take turns: one is drawn while the other holds the previous picture.
class TexturePair
{
public:
    Ref<RenderTexture> first, second;  // `second` is drawn first

    static Ref<RenderTexture> Borrow(Vector2Int size, RenderTextureFormat format, std::string name);

    Ref<RenderTexture> next() const { return swapped ? first : second; }
    Ref<RenderTexture> previous() const { return swapped ? second : first; }
    void Swap() { swapped = !swapped; }

    /// Draws the previous texture into the next through the material, swaps them, and returns the one written.
    Ref<RenderTexture> Step(Material& material);
    void Discard();
    void Release();

private:
    bool swapped = false;
};

}
