#pragma once

#include "cutscene/names.h"

namespace Draxen::Timeline
{

// Of the cutscene that was loaded last, which need not be the one that asks. Null while there is none.
Ref<CutsceneInitializer> CurrentInitializer();
Ref<Transform> CurrentCutsceneRoot();

}
