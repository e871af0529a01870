#include "character/instancing/anim_instancing_mgr.h"

#include "host/object/describe.h"

namespace Draxen::AnimationInstancing
{

void AnimInstancingMgr::Describe(TypeBuilder<AnimInstancingMgr>& t)
{
    t.Name("Draxen.AnimationInstancing.AnimInstancingMgr").Base<DZ::Core::BaseManager>();
}

static const Registered<AnimInstancingMgr> registered;

}
