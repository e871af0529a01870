/*
 * Draws a sprite as coloured, textured triangles in world space. SetSprite puts the texture into
 * the renderer's property block, so the usual material can be shared by sprites with different
 * pictures; Emit reads colour and flips anew on each call. OnEnable supplies that material if
 * there is none and runs SetSprite again before the base class goes on.
 */
#include "host/render/sprite_renderer.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/sprite.h"
#include "host/ui/vertex_stream.h"

namespace host
{

static Material* UsualMaterial()
{
    // Allocated and never deleted, so no destructor of the reference runs at exit.
    static Ref<Material>& material = *new Ref<Material>;
    if (!material) material = New<Material>(Shader::Find("Sprites/Default").Get());
    return material.Get();
}

void SpriteRenderer::OnEnable()
{
    if (materialCount() == 0) SetSharedMaterial(UsualMaterial());
    SetSprite(sprite_.Get());  // content has filled the field only
    Renderer::OnEnable();
}

void SpriteRenderer::SetSprite(Sprite* sprite)
{
    sprite_ = sprite;
    EditBlock().SetTexture(PropertyKey("_MainTex").id, sprite ? sprite->texture.Get() : nullptr);
}

Bounds SpriteRenderer::localBounds() const
{
    const Sprite* shown = sprite_.Get();
    return shown ? shown->bounds() : Bounds();
}

void SpriteRenderer::Emit(const Matrix4&, const Matrix4&, VertexStream& stream) const
{
    const Sprite* shown = sprite_.Get();
    if (!shown) return;
    // The stream may already hold vertices: with 8 in it, the sprite's corner 2 is vertex 10.
    const int first = stream.count();
    const Vector3 side{flipX ? -1.0f : 1.0f, flipY ? -1.0f : 1.0f, 1};
    for (size_t i = 0; i < shown->vertices().size(); ++i) {
        UiVertex vertex;
        vertex.position = localToWorldMatrix().TransformPoint(Vector3::Scale(shown->vertices()[i].WithZ(), side));
        vertex.color = Color32(color);
        if (i < shown->uv().size()) vertex.uv0 = {shown->uv()[i].x, shown->uv()[i].y, 0, 0};
        stream.AddVertex(vertex);
    }
    const std::vector<int>& corners = shown->triangles();
    // An incomplete last triangle is left out: 7 corners give two.
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        stream.AddTriangle(first + corners[i], first + corners[i + 1], first + corners[i + 2]);
}

void SpriteRenderer::Describe(TypeBuilder<SpriteRenderer>& t)
{
    t.Name("Host.SpriteRenderer").Base<Renderer>().RunsWhileEditing();
    // Has a setter because a new sprite must also reach the property block; the fields below are
    // read at each Emit.
    t.SavedProperty("sprite", &SpriteRenderer::sprite_, &SpriteRenderer::sprite, &SpriteRenderer::SetSprite);
    t.Saved("color", &SpriteRenderer::color);
    t.Saved("flipX", &SpriteRenderer::flipX);
    t.Saved("flipY", &SpriteRenderer::flipY);
}

static const Registered<SpriteRenderer> registered;

}
