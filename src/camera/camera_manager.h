#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Owns the world camera and the view that drives it.
class CameraManager : public DZ::Core::BaseManager
{
public:
    static Ref<Camera> worldCamera();  // the scene's main camera unless another was set
    static void SetWorldCamera(Camera* camera);

    bool disableCameraView = false;  // the view doesn't drive the camera
    void SetCameraViewEnable(bool enable) { disableCameraView = !enable; }
    Ref<Transform> GetCameraParentTrans() const;  // what the view moves

    void OnBackToLogin() {}  // TODO(camera): reset the view

    static void Describe(TypeBuilder<CameraManager>& t);

private:
    inline static Ref<Camera> _worldCamera;
};

}
