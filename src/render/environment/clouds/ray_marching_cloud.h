#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

namespace Draxen
{

/// The look of a sea of clouds.
struct RayMarchingSettings {
    float minHeight = 0, maxHeight = 5;
    float fadeDist = 2;
    float scale = 5;  // of the noise
    Ref<Texture2D> valueNoise;
    int sampleTime = 0;  // samples along a ray
    Vector3 speed;
    Color cloudColor;
    float lightStepLength = 0, alphaOffset = 0, fadeFactor = 0, brightness = 0, cloudNoiseMulti = 0;
    float stepLengthOutsideRange = 0;
    bool useBoxArea = false;  // the clouds end at a box
    Vector3 boxAreaPosition, boxAreaDirection = Vector3::Forward, boxAreaHalfLengthWidthHeight;
};

class RayMarchingCloudData : public DataAsset, public RayMarchingSettings
{
public:
    RayMarchingCloudData();

    static void Describe(TypeBuilder<RayMarchingCloudData>& t);
};

/// On the world camera: the sea of clouds, which the grab command buffer draws off screen.
class RayMarchingCloud : public Component, public RayMarchingSettings
{
public:
    static constexpr char CLOUD_SHADER_NAME[] = "Velmara Shaders/CloudSea/RayMarchingClouds", KEYWORD_BOX_AREA[] = "BOX_AREA";

    bool rayMarchingOn = false;  // takes effect at the camera's next picture

    void Apply(const RayMarchingSettings& settings);  // those without a box leave the box as it is

    // Created on first use.
    Ref<Mesh> GetCustomQuad();  // the third texture coordinate of a corner is its row of the frustum corners
    Ref<Material> cloudMaterial();

    static Matrix4 GetFrustumCorners(const Camera& camera);  // in its own space, clockwise from the top left

    static void Describe(TypeBuilder<RayMarchingCloud>& t);

protected:
    void OnPreRender() override;
    void OnDisable() override;
    void OnDestroy() override { OnDisable(); }

private:
    void FillMaterial(Material& material, const Camera& camera) const;

    bool preRayMarchingOn = false;
    Ref<Material> cloudMaterial_;
    Ref<Mesh> customQuad;
};

}
