#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/selectable.h"

namespace Draxen
{

/// A control that shows and hides objects with its on state.
class UISelectable : public Selectable
{
public:
    std::vector<Ref<GameObject>> brightObject, darkObject;  // shown while on, while off
    std::vector<Ref<GameObject>> content;                   // shown while on

    void NotifyObject(bool value);
    void InitContent() { content.clear(); }
    void SetContent(GameObject* object) { content.emplace_back(object); }
    void SetBrightObject(GameObject* object) { brightObject.emplace_back(object); }

    static void Describe(TypeBuilder<UISelectable>& t);
};

}
