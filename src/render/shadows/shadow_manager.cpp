#include "render/shadows/shadow_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"
#include "host/render/quality_settings.h"

namespace Draxen::Manager
{

std::vector<const Type*> ShadowManager::GetDeps()
{
    return {&typeOf<LightSystem::LightManager>, &typeOf<Quality::QualityManager>, &typeOf<GameManager>,
            &typeOf<JobStream::StreamManager>,  &typeOf<InstanceSortManager>,     &typeOf<ResourcesManager>};
}

void ShadowManager::UpdateShadowDistance(float shadowDistance, bool needUpdateDecalSoftness)
{
    QualitySettings::shadowDistance = shadowDistance;  // TODO(render/shadows): on request, the decals' softness too
}

void ShadowManager::Describe(TypeBuilder<ShadowManager>& t)
{
    t.Name("Draxen.Manager.ShadowManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ShadowManager> registered;

}
