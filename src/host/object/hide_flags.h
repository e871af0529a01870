#pragma once

#include <cstdint>

namespace host
{

/// Bits of `Object::hideFlags`. Editors go by them. In a run, a top-most object that is `NotSaved` outlives its scene.
struct HideFlags {
    static constexpr uint32_t NotListed = 1, NotInspected = 2, NotSavedWithScenes = 4, NotEditable = 8, NotBuilt = 16,
                              KeptWhenUnused = 32, NotSelectable = 64;
    static constexpr uint32_t NotSaved = NotSavedWithScenes | NotBuilt | KeptWhenUnused;
    static constexpr uint32_t HiddenAndNotSaved = NotListed | NotEditable | NotSaved;
};

}
