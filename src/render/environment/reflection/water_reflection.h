#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace FastOcean
{

enum class FOceanReflectionQuality : int { SuperHigh = -2, High, Normal, Low, None };

/// Renders what level water mirrors, once a frame for each camera and height, and publishes it as "_WaterReflection".
class WaterReflection : public Component
{
public:
    inline static Ref<WaterReflection> instance;

    FOceanReflectionQuality quality = FOceanReflectionQuality::Low;
    LayerMask reflectionMask = -1;  // the water itself never shows
    float clipPlaneOffset = 0.07f;  // the mirror lies this far above the water

    // Around the draw of a water surface.
    void WaterTileBeingRendered(Camera& current, float planeHeight);
    void WaterTileClear();

    Ref<RenderTexture> RenderReflectionFor(Camera& camera, float planeHeight);  // valid until the next frame
    void ClearRenderTexs();

    static Vector4 CameraSpacePlane(const Camera& camera, Vector3 normal, float planeHeight);
    static Matrix4 CalculateObliqueMatrix(Matrix4 projection, const Vector4& clipPlane);  // which becomes its near plane

    static void Describe(TypeBuilder<WaterReflection>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { instance = nullptr; }
    void Update() override { ClearRenderTexs(); }
    void OnDestroy() override { ClearRenderTexs(); }

private:
    struct Picture {
        Ref<Camera> camera;
        float planeHeight;
        Ref<RenderTexture> texture;  // from the pool
    };

    void CreateReflectionCameraFor();
    Ref<RenderTexture> CreateTextureFor() const;
    void MirrorView(const Camera& camera, float planeHeight);

    Ref<Camera> reflectionCamera;
    std::vector<Picture> pictures;  // of this frame
};

}
