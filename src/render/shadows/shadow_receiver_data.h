#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"

namespace Draxen::Manager
{

enum class ShadowReceiverType : int {
    shadowMap,  // the model casts; with the decal plane, a box on the ground receives
    plane,      // a blob under the model
};

/// The shadow of one character model.
struct ShadowReceiverData {
    /// A box or a blob in the scene.
    struct Receiver {
        Ref<MeshRenderer> renderer;

        explicit operator bool() const { return static_cast<bool>(renderer); }
        bool IsActive() const;
        bool HasValidAssets() const;
        void Place(Vector3 position, const Quaternion& rotation, Vector3 scale) const;
        void Destroy();
    };

    Ref<Transform> shadowParent;
    std::vector<Ref<Renderer>> rendererList;
    Callback<void(bool)> shadowCastingChangeCallBack;
    float entityRadius = 1;
    float shadowStrength = -1;  // the box's alpha; negative for the material's own
    bool isModelValid = true;
    bool isLowShadowEnable = true, enableRealTimeShadow = true, forceRealTimeShadow = false;

    Receiver box, blob;
    bool hasRealTimeShadow = true;  // with or without a box; a new model casts until it is told otherwise
    bool isRendererActive = false;  // the receivers are shown
    uint32_t updateCount = 0;       // since the last receiver was created
    Vector3 modelPreviousPosition;  // at the last placement
    bool isHitGround = false;       // at the box's last placement

    void UpdateModelValid();
    void SetShadowCasting(bool value);  // a model with a box casts only while that is shown
    void ActiveShadowReceiver();
    void DisableShadowReceiver();
    void Remove(ShadowReceiverType type);
    void UpdateShadowStrength();

    void ResetRootMove();  // makes the next `HaveRootMove` return true
    bool HaveRootMove(Vector3 rootPosition, float squaredThreshold);

private:
    void ShowReceivers(bool show);
};

}
