/*
 * Describes SkillSlot to the object system under its full name and registers it.
 */
#include "ui/hud/skill_slot.h"

#include "host/object/describe.h"

namespace Draxen::GUIs
{

void SkillSlot::Describe(TypeBuilder<SkillSlot>& t)
{
    t.Name("Draxen.GUIs.SkillSlot").Base<DZ::Core::DZBehaviour>();
}

static const Registered<SkillSlot> registered;

}
