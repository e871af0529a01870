#include "ui/framework/ui_manager.h"

#include "app/managers.h"
#include "host/object/describe.h"
#include "ui/framework/ui_sprite_atlas_manager.h"

namespace Draxen::Manager
{

std::vector<const Type*> UIManager::GetDeps()
{
    return {&typeOf<ResourcesManager>};
}

void UIManager::CommonLateUpdate()
{
    if (UISpriteAtlasManager::HasInstance()) UISpriteAtlasManager::Instance().ForceRequestAtlas();
}

void UIManager::Describe(TypeBuilder<UIManager>& t)
{
    t.Name("Draxen.Manager.UIManager").Base<DZ::Core::BaseManager>();
}

static const Registered<UIManager> registered;

}
