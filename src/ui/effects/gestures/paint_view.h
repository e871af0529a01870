#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"

namespace Draxen
{

/// Paints the pointer's strokes into a texture. Its template binds the set-up, the drag and the release.
class PaintView : public DZ::Core::DZBehaviour
{
public:
    Ref<Shader> _paintBrushShader, _clearBrushShader;
    Ref<Texture> _defaultBrushTex;
    Color _defaultColor;
    Ref<RawImage> _paintCanvas;

    void InitPaintViewData();
    void SetBrushSize(float size);
    void SetBrushColor(Color color);
    void DragUpdate();
    void DragEnd();

    static void Describe(TypeBuilder<PaintView>& t);

protected:
    void OnDisable() override { lastPoint = {}; }
    void OnDestroy() override;

private:
    Vector2 Pointer() const;
    void Stamp(Vector2 point);

    Ref<Material> paintMaterial, clearMaterial;
    Ref<RenderTexture> painting;
    float spacing = 1;  // pixels of the painting between the stamps of a stroke
    Vector2 lastPoint;  // zero between strokes
};

}
