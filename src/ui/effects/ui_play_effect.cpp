#include "ui/effects/ui_play_effect.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::GUIs
{

void UIPlayEffect::Describe(TypeBuilder<UIPlayEffect>& t)
{
    t.Name("Draxen.GUIs.UIPlayEffect").Base<DZ::Core::DZBehaviour>();
    t.Saved("effectPrefab", &UIPlayEffect::effectPrefab);
}

static const Registered<UIPlayEffect> registered;

}
