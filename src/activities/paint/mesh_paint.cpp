/*
 * Registers two components by name with no saved fields or methods, and provides one material for
 * drawing a texture with a hidden shader.
 */
#include "activities/paint/mesh_paint.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"

namespace MeshPainter
{

Ref<Material> PaintUtils::guiDrawTextureMat()
{
    static Ref<Material> material;
    // Made on the first call and kept in the static for later ones.
    if (!material) material = New<Material>(Shader::Find("Hidden/MeshPaint/GUIDrawTexture").Get());
    return material;
}

void FlowerPainter::Describe(TypeBuilder<FlowerPainter>& t)
{
    t.Name("MeshPainter.FlowerPainter").Base<Component>();
}

void MeshPaint::Describe(TypeBuilder<MeshPaint>& t)
{
    t.Name("MeshPainter.MeshPaint").Base<Component>();
}

static const Registered<FlowerPainter, MeshPaint> registered;

}
