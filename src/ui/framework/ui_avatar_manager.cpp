#include "ui/framework/ui_avatar_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void UIAvatarManager::Describe(TypeBuilder<UIAvatarManager>& t)
{
    t.Name("Draxen.Manager.UIAvatarManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIAvatarManager> registered;

}
