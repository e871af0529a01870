#pragma once

#include "host/render/renderer.h"

namespace host
{

class Sprite;

class SpriteRenderer : public Renderer
{
public:
    Ref<Sprite> sprite;
    Color color = Color::White;
    bool flipX = false, flipY = false;

    Bounds localBounds() const override;

    static void Describe(TypeBuilder<SpriteRenderer>& t);
};

}
