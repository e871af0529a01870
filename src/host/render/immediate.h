#pragma once

#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/textures/render_texture.h"

namespace host
{

/// Single shapes, corner by corner: each `End` draws one mesh with the pass of `Material::SetPass`.
class Immediate
{
public:
    enum Shape : uint8_t { Lines, LineStrip, Triangles, Quads };

    static void PushMatrix(), PopMatrix();
    static void LoadIdentity() { SetModel(Matrix4::Identity); }
    static void LoadPixelMatrix(float left, float right, float bottom, float top);
    static void LoadProjection(const Matrix4& projection);
    static void SetModel(const Matrix4& model);
    static void MultModel(const Matrix4& model);

    static void Begin(Shape shape);
    static void Color(const host::Color& color);
    static void TexCoord(Vector3 uv);
    static void Vertex(Vector3 position);
    static void End();

    static host::Material* material();  // of `Material::SetPass`
    static int pass();
    static void Use(host::Material& material, int pass);
    static host::Material& plainMaterial();  // shows a picture as it is
    static Rect ToPixels(const Rect& area);  // of the target, from the units of the matrices
};

/// While it lives, immediate drawing goes into the target and counts its pixels from the top left.
class PixelSpace
{
public:
    explicit PixelSpace(RenderTexture& target);
    ~PixelSpace() { Immediate::PopMatrix(); }

private:
    const ActiveTargetScope target;
};

}
