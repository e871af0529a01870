#pragma once

#include "character/model/names.h"

#include <string>
#include <string_view>

namespace Draxen::Game
{

/// For whoever keeps a bone of a character from frame to frame. Bodies change, are pooled and may come late: unless the kept
/// bone is one of the present body, it is looked for by its name.
Ref<Transform> RefreshBone(const Ref<SkeletonView>& skeleton, std::string_view name, Ref<Transform>& kept);

/// A node that somebody follows or looks at. Where it is a character's bone, it is asked for by its name, as above.
class KeptNode
{
public:
    KeptNode(Transform* node = nullptr);
    Ref<Transform> Find() const;       // null also while his body loads
    Ref<Transform> FindOwner() const;  // what carries his bodies; null where the node is no character's bone

private:
    mutable Ref<Transform> kept;
    Ref<SkeletonView> skeleton;
    std::string name;  // empty unless it is a character's bone
};

}
