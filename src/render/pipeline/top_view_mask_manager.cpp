#include "render/pipeline/top_view_mask_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

std::vector<const Type*> TopViewMaskManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void TopViewMaskManager::Describe(TypeBuilder<TopViewMaskManager>& t)
{
    t.Name("Draxen.Manager.TopViewMaskManager").Base<DZ::Core::BaseManager>();
}

static const Registered<TopViewMaskManager> registered;

}
