#include "character/facial/facial_animation_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void FacialAnimationManager::Describe(TypeBuilder<FacialAnimationManager>& t)
{
    t.Name("Draxen.Manager.FacialAnimationManager").Base<DZ::Core::BaseManager>();
}

static const Registered<FacialAnimationManager> registered;

}
