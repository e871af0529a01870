#pragma once

#include "host/ui/ui_component.h"

namespace host
{

/// Changes the mesh of the graphic on its object: a class overrides `ModifyMesh`.
class MeshEffect : public UiComponent
{
public:
    Graphic* graphic() const;  // none without one
    void MarkVertices() const;

    static void Describe(TypeBuilder<MeshEffect>& t);

protected:
    void OnEnable() override { MarkVertices(); }
    void OnDisable() override { MarkVertices(); }
    void OnAnimationApplied() override { MarkVertices(); }
};

/// Draws the picture four more times behind itself.
class TextOutline : public MeshEffect
{
public:
    Color effectColor() const { return color; }
    void SetEffectColor(const Color& color);
    Vector2 effectDistance() const { return distance; }
    void SetEffectDistance(Vector2 distance);
    bool useGraphicAlpha = true;  // times that of the picture

    void ModifyMesh(VertexStream& mesh) override;
    static void Describe(TypeBuilder<TextOutline>& t);

private:
    Color color{0, 0, 0, 0.5f};
    Vector2 distance{1, -1};
};

}
