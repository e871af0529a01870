#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"

// What the artists' tool for painting meshes leaves in the scenes. None of it does anything in the game.
namespace MeshPainter
{

class FlowerPainter : public Component
{
public:
    static void Describe(TypeBuilder<FlowerPainter>& t);
};

class MeshPaint : public Component
{
public:
    /// One layer of paint.
    struct Detail {
        Ref<Texture2D> Texture, Normal;
        Vector2 Tiling;
    };

    static void Describe(TypeBuilder<MeshPaint>& t);
};

struct PaintUtils {
    static Ref<Material> guiDrawTextureMat();  // shared by all callers
};

}
