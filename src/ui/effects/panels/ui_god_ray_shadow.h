#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/render/materials/property_values.h"
#include "host/scene/component.h"
#include "ui/effects/panels/ui_godray_render.h"

namespace Draxen
{

/// Lets a picture cast a shadow, and beams of light, into the god rays of the screen above it.
/// On an image it sets itself up; on a raw image it waits for `Init`.
class UIGodRayShadow : public Component
{
public:
    Ref<Mesh> mesh;
    Vector2Int gridsSize;
    Ref<Texture> maskTex;
    Ref<Material> _shadowMaterial, _lightMaterial;  // templates; loaded where missing, unless `nolight`
    bool nolight = false;
    Ref<Transform> wheel;    // turns, and the shadow with it
    float cycleTime = 0;     // seconds a turn
    bool occlusion = false;  // the picture also hides the rays
    Vector4 ST;

    ~UIGodRayShadow() override { UIGodRayShadow::OnDestroy(); }  // one that was never shown isn't told of its end

    void Init(Vector2Int meshSize, Texture* scrTex, Transform* shadowRenderParent, bool rChannelAsAlpha);
    void InitWithoutRawImage();
    static void SetRedChannelAsAlpha(Material* mat, bool flag);

    static void Describe(TypeBuilder<UIGodRayShadow>& t);

protected:
    void Start() override;
    void Update() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void BaseSetup();
    void CopyMaterials();
    void GenerateMesh();
    void UpdateMatrix();
    void SetupVolumes(bool rChannelAsAlpha);
    void Register(int& id, Material* material, bool isLight);
    void EnableVolumes(bool enable);
    void SetOccluding(bool occludes);
    void UpdatePos();
    void UpdateRect();
    void Rotate();
    void SetOnBoth(PropertyId id, const Vector4& value);
    bool hasMask() const;

    Ref<RectTransform> rect;  // null until it is set up
    Ref<RawImage> rawImage;
    Ref<UIGodrayRender> render;
    Ref<Material> loadedShadow, loadedLight;
    Ref<Material> shadowMat, lightMat;  // own copies
    Ref<Material> renderMat;            // of the rays
    Ref<Mesh> ownMesh;
    int lightId = UIGodrayRender::NoVolume, shadowId = UIGodrayRender::NoVolume;
    Matrix4 matrix;                     // of the volumes
    std::pair<Vector3, Vector3> place;  // its position and size when they were updated
    Vector2 resolution, textureScale{1, 1};
    bool updateRect = false;
};

}
