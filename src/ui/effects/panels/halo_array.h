#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "host/scene/component.h"

namespace Draxen
{

namespace Manager
{
class UILitManager;
}

/// A chain of lens flares that follows the interface's light, and that a shown character hides.
class HaloArray : public Component
{
public:
    inline static bool uiHaloEnabled = false;  // by the quality settings

    Ref<RectTransform> surface;  // optional: gives the flare its scale
    Ref<Material> surfaceMat;
    Ref<Material> _flareMat;  // the template; loaded where missing
    Ref<Texture> maskTex;
    bool captureRT = false;  // it lies over a `UIAvatar`, whose turning nudges the light
    bool rChannelAsAlpha = false;
    Vector2 resolution{1920, 1080};
    Vector4 ST;  // scale and offset of the mask
    float camscale = 2;
    Vector3 pos;    // of the light
    float rot = 0;  // degrees
    float followRate = 3;
    float recession = 0.1f;             // what remains of a nudge after a frame
    Vector2 scale{1, 1}, _scale{1, 1};  // the latter by the canvas's size
    float brightness = 2;               // while the animation above plays
    Event<> onUpdateScale;

    static void Describe(TypeBuilder<HaloArray>& t);

protected:
    void Start() override;
    void Update() override;
    void OnRectDimensionsChanged() override { UpdateRect(); }
    void OnDestroy() override;

private:
    void DelayedInit();
    void TakeMask();
    void UpdateScale(Vector2 size);
    void UpdateSurface();
    void UpdateRect();
    void UpdateLight();
    void FollowModel();

    Ref<Manager::UILitManager> gyro;
    Ref<CanvasGroup> center;
    Ref<ClipPlayer> anim;
    Ref<Transform> model;
    Ref<Material> loadedFlare, flareMaterial, renderMat;
    Vector2 refres{1920, 1080}, surfaceScale{1, 1}, screenScale;
    float lastYaw = 1, lightOffset = 0;  // degrees
    bool hasSettled = false;
};

/// Keeps one flare on the line from its parent to the light of the `HaloArray` above.
class FlareOffset : public Component
{
public:
    float offset = 0;  // 0 at the parent, 1 at the light
    float rotz = 0;    // degrees
    bool rotate = false;

    static void Describe(TypeBuilder<FlareOffset>& t);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<HaloArray> source;
};

}
