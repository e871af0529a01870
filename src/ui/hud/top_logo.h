#pragma once

#include "app/base_manager.h"

namespace Draxen::TopLogos
{

/// The name plate above an entity or a dropped item.
class TopLogo : public DZ::Core::DZBehaviour
{
public:
    void OnClickInteraction(GameObject* go) {}  // TODO(ui/hud): report the touched icon to the scripts
    void SetVisible(bool visible) {}            // TODO(ui/hud): show or hide it

    static void Describe(TypeBuilder<TopLogo>& t);
};

}
