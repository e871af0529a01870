#pragma once

#include "host/render/textures/texture.h"

namespace host
{

/// A part of a texture as a flat shape.
class Sprite : public Named
{
public:
    Ref<Texture2D> texture;
    Rect rect;                  // in the pixels of the texture
    Vector4 border;             // left, bottom, right and top pixels that keep their size when it is stretched
    Vector2 pivot{0.5f, 0.5f};  // 0 to 1 across `rect`
    float pixelsPerUnit = 100;
    std::string atlas;  // the name of the one that brings the texture; empty for none

    Sprite() = default;
    Sprite(Texture2D* texture, const Rect& rect, Vector2 pivot = {0.5f, 0.5f}, float pixelsPerUnit = 100,
           const Vector4& border = {});

    Bounds bounds() const;
    const std::vector<Vector2>& vertices() const;  // around the pivot, in units
    const std::vector<Vector2>& uv() const;
    const std::vector<int>& triangles() const;
    Vector4 OuterUv() const;  // left, bottom, right, top
    Vector4 InnerUv() const;  // the same without the border

    static void Describe(TypeBuilder<Sprite>& t);

private:
    void MakeRectangle() const;

    mutable std::vector<Vector2> vertices_, uv_;
    mutable std::vector<int> triangles_;
    mutable int32_t rectangleOf = 0;  // the texture for which the rectangle was made; 0: the shape is its own
};

}
