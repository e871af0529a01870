#pragma once

#include "host/render/emitter.h"
#include "host/render/renderer.h"

namespace host
{

class Sprite;

/// Shows a sprite in the scene, with the usual material unless it has one.
class SpriteRenderer : public Renderer, public Emitter
{
public:
    Color color = Color::White;
    bool flipX = false, flipY = false;

    Ref<Sprite> sprite() const { return sprite_; }
    void SetSprite(Sprite* sprite);

    Bounds localBounds() const override;
    void Emit(const Matrix4& view, const Matrix4& projection, VertexStream& stream) const override;

    static void Describe(TypeBuilder<SpriteRenderer>& t);

protected:
    void OnEnable() override;

private:
    Ref<Sprite> sprite_;
};

}
