#include "host/render/sprite_renderer.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/sprite.h"

namespace host
{

Bounds SpriteRenderer::localBounds() const
{
    const Sprite* shown = sprite.Get();
    return shown ? shown->bounds() : Bounds();
}

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& t)
{
    t.Name("Host.SpriteRenderer").Base<Renderer>().RunsWhileEditing();
    t.Saved("sprite", &SpriteRenderer::sprite);
    t.Saved("color", &SpriteRenderer::color);
    t.Saved("flipX", &SpriteRenderer::flipX);
    t.Saved("flipY", &SpriteRenderer::flipY);
}

static const Registered<SpriteRenderer> registered;

}
