#include "render/quality/quality_manager.h"

#include "app/app_facade.h"
#include "app/managers.h"
#include "host/object/describe.h"
#include "platform/hub_sdk_manager.h"

namespace Draxen::Quality
{

std::vector<const Type*> QualityManager::GetDeps()
{
    return {&typeOf<Manager::ResourcesManager>,   &typeOf<Manager::PlayableManager>,
            &typeOf<JobStream::StreamManager>,    &typeOf<Manager::LuaManager>,
            &typeOf<Manager::EntityManager>,      &typeOf<Manager::UIAvatarManager>,
            &typeOf<Manager::UIManager>,          &typeOf<Manager::GameManager>,
            &typeOf<Manager::EntityCacheManager>, &typeOf<HubSdkManager>};
}

bool QualityManager::IsEmulator() const
{
    return AppFacade::hubSdkManager->IsEmulator();
}

void QualityManager::Describe(TypeBuilder<QualityManager>& t)
{
    t.Name("Draxen.Quality.QualityManager").Base<DZ::Core::BaseManager>();
}

static const Registered<QualityManager> registered;

}
