#pragma once

#include "app/base_manager.h"

namespace Draxen::GUIs
{

/// One skill button of the combat display.
class SkillSlot : public DZ::Core::DZBehaviour
{
public:
    static void ForceReleaseSlot() {}  // TODO(ui/hud): let go of the slot that is held down

    static void Describe(TypeBuilder<SkillSlot>& t);
};

}
