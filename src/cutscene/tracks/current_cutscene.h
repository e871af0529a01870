#pragma once

#include "cutscene/cutscene_links.h"

namespace Draxen::Timeline
{

// The initializer and the root object of the cutscene that the caller belongs to. A caller outside any cutscene gets those of
// the one loaded last. Null while there is none.
Ref<CutsceneInitializer> InitializerOf(const ICutsceneInitializer& caller);
Ref<Transform> CutsceneRootOf(const ICutsceneInitializer& caller);

}
