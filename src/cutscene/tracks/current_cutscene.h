#pragma once

#include "cutscene/cutscene_links.h"

namespace Draxen::Timeline
{

// Those of the cutscene that the caller plays in, even when another has been loaded since. For a caller outside any cutscene
// those of the one loaded last. Null while there is none.
Ref<CutsceneInitializer> InitializerOf(const ICutsceneInitializer& caller);
Ref<Transform> CutsceneRootOf(const ICutsceneInitializer& caller);

}
