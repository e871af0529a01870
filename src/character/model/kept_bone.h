#pragma once

#include "character/model/names.h"

#include <string_view>

namespace Draxen::Game
{

/// For whoever keeps a bone of a character from frame to frame. Bodies change, are pooled and may come late: unless the kept
/// bone is one of the present body, it is looked for by its name.
Ref<Transform> RefreshBone(const Ref<SkeletonView>& skeleton, std::string_view name, Ref<Transform>& kept);

}
