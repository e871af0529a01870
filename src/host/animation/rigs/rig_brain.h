#pragma once

#include "host/animation/rigs/rig_camera.h"
#include "host/object/callback.h"

namespace host
{

class Camera;

/// Takes the state of the best rig camera, blends from the one before, and hands it on.
class RigBrain : public Component
{
public:
    bool updatesItself = true;  // late in each frame; otherwise its owner calls `ManualUpdate`
    float defaultBlendTime = 2;
    Ref<Camera> outputCamera;  // gets the state unless `onPush` is set

    // each update calls one or the other
    Callback<void(const RigCameraState&)> onPush;
    Callback<void()> onPop;  // there is no rig camera

    void ManualUpdate();
    static const RigCamera* live() { return live_.Get(); }  // whose state was taken last

    static void Describe(TypeBuilder<RigBrain>& t);

protected:
    void LateUpdate() override;

private:
    RigCameraState shown, blendFrom;
    bool isShowing = false;  // also the shot of a camera that has ended since
    float blendTime = 0;     // that is left
    inline static Ref<RigCamera> live_;
};

}
