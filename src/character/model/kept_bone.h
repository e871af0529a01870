#pragma once

#include "character/model/names.h"

namespace Draxen::Game
{

/// For whoever keeps a bone of a character. Bodies are pooled, so it may have become a stranger's: then it is replaced by the
/// one of the same name in the present body, or by none.
Ref<Transform> RefreshBone(const Ref<SkeletonView>& skeleton, Ref<Transform>& kept);

}
