#pragma once

#include "activities/paint/painting.h"
#include "host/maths/matrix4.h"
#include "host/scene/component.h"

namespace Draxen::Painter
{

/// Paints with a brush on a model in the world. Meanwhile the model's shared material shows a canvas, a copy of its main
/// texture, into which each stamp draws the model's own mesh.
class ModelPainter : public Component, public BrushColor
{
public:
    static constexpr int defaultCanvasWidth = 1920, defaultCanvasHeight = 1080;  // for a model without a main texture
    static constexpr char brushShaderName[] = "Hidden/UI/ModelPainter";

    Ref<Texture2D> brush, eraser;
    bool erase = false;                // brings the model's own texture back
    float scaleMin = 1, scaleMax = 1;  // of a stamp, at random: 1 is a tenth of a unit
    float alphaMin = 1, alphaMax = 1;
    bool rotate = false;        // each stamp, at random
    float depth = 0.15f;        // how far a stamp reaches along the normal
    float normalOffset = 0.2f;  // how far a surface may face away and still be painted
    Ref<Texture2D> paintMask;
    Vector2 paintMaskScale = Vector2::One, paintMaskOffset;
    bool stopPaintingOnSamePosition = false;
    float samePostionThreshold = 0.01f;  // from the touch before, whether that painted or not

    static Ref<ModelPainter> AttachScript(GameObject* target);
    void BeginPaintModel(GameObject& obj, Camera* camera);
    void EndPaintModel();
    void EndPaintModelWithoutResotre();  // the painting stays on the model

    void TouchModel(Vector2 screenPos);
    bool TouchModel(Vector2 screenPos, Vector3& point, Vector3& normal);  // tells where it has painted, if it has
    void TouchModelWithRecord(Vector3 point, Vector3 normal) { TouchAt(point, normal); }
    void Clear();

    Ref<Texture2D> GetPaintedTexture(bool gammaToLinear);  // the caller owns it
    void SetPaintedTexture(Texture* texture);

    static void Describe(TypeBuilder<ModelPainter>& t);

protected:
    void OnDestroy() override;

private:
    bool TouchAt(Vector3 point, Vector3 normal);
    bool DrawToModel(Vector3 point, Vector3 normal);
    void PrepareBrush();
    bool PlaceBrush(Vector3 point, Vector3 normal);
    std::pair<Ref<Mesh>, Matrix4> PrepareMesh();
    void ReleaseCanvas();

    inline static std::vector<Ref<ModelPainter>> painters;  // that have a canvas

    Ref<Material> brushMat;
    Ref<Renderer> targetRenderer;
    Ref<MeshFilter> targetMeshFilter;
    Ref<Camera> targetCamera;
    Ref<Material> targetMaterial;    // shared, so it may outlive the model
    Ref<Texture> targetMainTexture;  // the model's own
    Ref<RenderTexture> canvasTexture;
    Ref<Mesh> targetBakedMesh;
    Vector3 cachedPaintPos;
};

}
