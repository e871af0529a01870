/*
 * Describes a part of a texture as a flat mesh around a pivot. The shape is either loaded with the
 * sprite or a rectangle worked out when it is first read: vertices, uv and triangles call
 * MakeRectangle before they return.
 */
#include "host/render/textures/sprite.h"

#include "host/object/describe.h"

namespace host
{

Sprite::Sprite(Texture2D* texture, const Rect& rect, Vector2 pivot, float pixelsPerUnit, const Vector4& border)
    : texture(texture), rect(rect), border(border), pivot(pivot), pixelsPerUnit(pixelsPerUnit)
{}

Bounds Sprite::bounds() const
{
    // Starts at a real corner, so the origin isn't included by mistake. MakeRectangle makes sure
    // that there is a first vertex.
    Bounds box{vertices().front().WithZ(), {}};
    for (const Vector2 vertex : vertices()) box.Include(vertex.WithZ());
    return box;
}

Vector4 Sprite::OuterUv() const
{
    const Texture2D* picture = texture.Get();
    // Without a texture, or with one of no width, the result is all zeros and nothing is divided
    // by zero.
    if (!picture || !picture->width()) return {};
    const float width = static_cast<float>(picture->width()), height = static_cast<float>(picture->height());
    return {rect.x / width, rect.y / height, rect.xMax() / width, rect.yMax() / height};
}

Vector4 Sprite::InnerUv() const
{
    const Texture2D* picture = texture.Get();
    if (!picture || !picture->width()) return {};
    const float width = static_cast<float>(picture->width()), height = static_cast<float>(picture->height());
    // Right and top move inwards, hence the minus. In a texture 100 wide, a rect from 0 to 50 with
    // borders of 10 gives 0.1 to 0.4.
    return OuterUv() + Vector4{border.x / width, border.y / height, -border.z / width, -border.w / height};
}

void Sprite::MakeRectangle() const
{
    // Only the texture is compared, so rect, pivot and pixelsPerUnit must be set before the first
    // reading.
    if (!vertices_.empty() && (!rectangleOf || rectangleOf == texture.Id())) return;
    // Without a texture the mark is 1, since 0 would make the rectangle pass for a loaded shape
    // and keep it when a texture comes.
    rectangleOf = texture ? texture.Id() : 1;
    // With a width of 200, a pivot of 0.5 and 100 pixels per unit, left is -1 and right is 1.
    const float left = -pivot.x * rect.width / pixelsPerUnit, right = left + rect.width / pixelsPerUnit;
    const float bottom = -pivot.y * rect.height / pixelsPerUnit, top = bottom + rect.height / pixelsPerUnit;
    const Vector4 u = OuterUv();
    vertices_ = {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
    uv_ = {{u.x, u.y}, {u.x, u.w}, {u.z, u.w}, {u.z, u.y}};
    triangles_ = {0, 1, 2, 2, 3, 0};
}

const std::vector<Vector2>& Sprite::vertices() const
{
    return MakeRectangle(), vertices_;
}

const std::vector<Vector2>& Sprite::uv() const
{
    return MakeRectangle(), uv_;
}

const std::vector<int>& Sprite::triangles() const
{
    return MakeRectangle(), triangles_;
}

void Sprite::Describe(TypeBuilder<Sprite>& t)
{
    t.Name("Host.Sprite").Base<Named>();
    t.Saved<Access::Read>("texture", &Sprite::texture);
    t.Saved<Access::Read>("rect", &Sprite::rect);
    t.Saved<Access::Read>("border", &Sprite::border);
    t.Saved<Access::Read>("pivot", &Sprite::pivot);
    t.Saved<Access::Read>("pixelsPerUnit", &Sprite::pixelsPerUnit);
    t.Saved<Access::None>("atlas", &Sprite::atlas);
    t.Saved<Access::None>("vertices", &Sprite::vertices_);
    t.Saved<Access::None>("uv", &Sprite::uv_);
    t.Saved<Access::None>("triangles", &Sprite::triangles_);
}

static const Registered<Sprite> registered;

}
