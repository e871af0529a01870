#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen
{

/// Plays effects that belong to the camera.
class CameraEffectManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    Ref<RenderTexture> StartTarnLiveRecord(bool isRecord)
    {
        return {};
    }                                                            // TODO(effects/manager): capture the final picture into it
    void* SetTarnLiveRecordState(int state) { return nullptr; }  // TODO(effects/manager): pass it to the post-processing layer

    void SetUnderWater(bool on) {}         // TODO(effects): switch the underwater effect
    void EnableCameraDOF(bool enabled) {}  // TODO(effects): switch the depth of field

    // TODO(effects): bind the world camera, switch the volume below the entity, and add the clip to the camera
    bool InitView = false;
    void InitializeView() { InitView = true; }
    void SetCloseShotCameraEffect(Entites::Entity* target, bool enable) {}
    void LoadCameraClip(std::string_view clipPath, std::string_view clipName) {}

    static void Describe(TypeBuilder<CameraEffectManager>& t);
};

}
