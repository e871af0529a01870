#pragma once

#include "cutscene/names.h"

namespace Draxen::Timeline
{

// Those of the cutscene that was loaded last, which need not be the caller's. Null while there is none.
Ref<CutsceneInitializer> CurrentInitializer();
Ref<Transform> CurrentCutsceneRoot();

}
