#include "render/environment/reflection/screen_space_reflection_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"

namespace Draxen::ScreenSpaceReflection
{

std::vector<const Type*> ScreenSpaceReflectionManager::GetDeps()
{
    return {&typeOf<Quality::QualityManager>};
}

void ScreenSpaceReflectionManager::Describe(TypeBuilder<ScreenSpaceReflectionManager>& t)
{
    t.Name("Draxen.ScreenSpaceReflection.ScreenSpaceReflectionManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenSpaceReflectionManager> registered;

}
