#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <bitset>

namespace Draxen::GUIs
{

/// Paints a small mask for the material of the mesh on its object, with a square brush. How much is painted is judged by five
/// points, so nothing is read back.
class ModelPuzzlePainter : public Component
{
public:
    static constexpr char brushMaterialPath[] = "Shader/Materials/ModelPuzzleBrush.mat";
    static constexpr float MIN_BRUSH_INTERVAL = 5;

    // All in pixels of the mask.
    int maskSize = 64, brushSize = 30;
    float brushInterval = 10;  // between the stamps of a stroke

    void Init();
    void ResetPainter();
    void SetMaskAlpha(float alpha);  // 1 shows the mask's effect, 0 hides it
    float fillPrecent() const;       // 0 to 1

    // A stroke, in the mesh's texture coordinates.
    void BeginPaint(Vector2 texcoord);
    void UpdatePaint(Vector2 texcoord);
    void EndPaint() { isPainting = false; }
    bool isPainting = false;

    void Paint(const Rect& drawRect);  // from the mask's top left
    void CheckFillPrecent(const Rect& drawRect);
    Vector2 TexcoordRemapping(Vector2 texcoord) const;
    Ref<Material> GetOrLoadBrushMaterial();
    void UnloadMaterial();

    static void Describe(TypeBuilder<ModelPuzzlePainter>& t);

protected:
    void OnDestroy() override;

private:
    static constexpr Vector2 fillCheckPoint[] = {{0.2f, 0.2f}, {0.2f, 0.8f}, {0.8f, 0.2f}, {0.8f, 0.8f}, {0.5f, 0.5f}};

    Vector2 ToPixel(Vector2 texcoord) const { return TexcoordRemapping(texcoord) * static_cast<float>(maskSize); }
    void StampAt(Vector2 centre);

    Ref<RenderTexture> renderTexture;  // from the pool
    Ref<Material> brushMaterial, modelMaterial;
    Vector4 maskTilingOffset;
    std::bitset<std::size(fillCheckPoint)> fillCheckResult;
    Vector2 lastPoint;        // how far the stroke has come
    float paintInterval = 0;  // from there to the next stamp
};

}
