#include "character/model/kept_bone.h"

#include "character/model/skeleton_view.h"

namespace Draxen::Game
{

Ref<Transform> RefreshBone(const Ref<SkeletonView>& skeleton, std::string_view name, Ref<Transform>& kept)
{
    if (!kept || !skeleton || !skeleton->transform || !kept->IsChildOf(*skeleton->transform))
        kept = skeleton ? skeleton->GetBone(name) : nullptr;
    return kept;
}

}
