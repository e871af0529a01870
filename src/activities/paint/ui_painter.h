#pragma once

#include "activities/paint/painting.h"
#include "activities/paint/tracing.h"
#include "host/scene/component.h"

#include <optional>

namespace Draxen::Painter
{

/// Stamps a brush into the picture of the raw image on its object, and measures how well a figure has been traced.
class UIPainter : public Component, public BrushColor
{
public:
    static constexpr char brushShaderName[] = "Hidden/UI/UIPainter", canvasShaderName[] = "Hidden/UI/UIPainterCanvas";
    static constexpr char DATA_FOLDER[] = "Data/Painting/";

    Ref<Texture2D> brush;
    float brushScale = 1;      // of its picture's pixels
    bool scaleChange = false;  // a random scale instead
    float scaleChangeMin = 0, scaleChangeMax = 0;
    float drawLerpStep = 0.02f;                // between the stamps of a line, as a fraction of their smaller side
    bool erasers = false;                      // paints with the colour of the last `Clear`
    bool rotate = false, alphaChange = false;  // each stamp, at random

    void LoadCheckData(const std::string& assetName);  // the figure to trace from now on
    void Init(int width, int height);                  // only the first call counts
    void Clear(const Color& color);

    // Places on the screen. Nothing is drawn before `Init`.
    void DrawPoint(Vector2 screenPos);
    void DrawLine(Vector2 from, Vector2 to);
    void ResetDrawingState() { savedDistance = 0; }  // the next line begins a new stroke

    float CheckProgress() const { return tracing ? tracing->Progress(!erasers) : 100; }  // percent
    Ref<Texture2D> GetCopiedTexture2D(bool gammaToLinear);                               // the caller owns it

    /// Leaves the painting in the world as a glowing quad, which outlives the painter but not the scene.
    void CreateRetainedObject(Vector3 position, Vector3 angles, Vector3 scale, bool appendMode);
    static void ClearRetainedObject();

    static void Describe(TypeBuilder<UIPainter>& t);

protected:
    void OnDestroy() override;

private:
    struct RetainedQuad {
        Ref<GameObject> object;
        Ref<Material> material;
        Ref<RenderTexture> picture;
    };

    void StartTracing();
    void UpdateProperty();
    float NextScale() const;
    Vector2 brushPixels() const;
    Vector2Int rectSize() const;
    Vector2 ToPixel(Vector2 screenPos) const;  // of the canvas, from its top left
    void Stamp(Vector2 pixel, Vector2 size, float leastAlpha);
    void DrawTexture(const Rect& area);

    inline static std::vector<RetainedQuad> retained;

    Ref<Material> brushMat, canvasMat;
    float brushAlpha = 1;             // the material's own
    Ref<RenderTexture> renderTarget;  // from `Init` on
    Vector2 canvasSize;
    Ref<UIPainterCheckData> checkData;
    std::optional<Tracing> tracing;
    float savedDistance = 0;  // into the next line, where its first stamp goes
    Color bkgColor = Color::Clear;
};

}
