#include "effects/manager/camera_effect_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen
{

std::vector<const Type*> CameraEffectManager::GetDeps()
{
    return {&typeOf<Quality::QualityManager>, &typeOf<Manager::CameraManager>, &typeOf<Manager::CoroutineManager>,
            &typeOf<Manager::ResourcesManager>, &typeOf<VoxelManager>};
}

void CameraEffectManager::Describe(TypeBuilder<CameraEffectManager>& t)
{
    t.Name("CameraEffectManager").Base<DZ::Core::BaseManager>();
}

static const Registered<CameraEffectManager> registered;

}
