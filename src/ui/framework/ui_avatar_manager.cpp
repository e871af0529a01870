/*
 * Hands out slot numbers for the stages and keeps a list of model views without duplicates. A slot
 * becomes a position by way of its number, so it must be given back before it can be used again.
 */
#include "ui/framework/ui_avatar_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

int UIAvatarManager::AssignModelRootIndex()
{
    // The insertion both tests and reserves: with 0, 1 and 3 taken, 0 and 1 fail, 2 goes in and is
    // returned.
    int index = 0;
    while (!modelRootIndexSet.insert(index).second) ++index;
    return index;
}

void UIAvatarManager::RegistModelView(const Ref<Game::ModelView>& modelView)
{
    if (modelView && std::ranges::count(GetModelViewSet(), modelView) == 0) uiAvatarModelViews.push_back(modelView);
}

void UIAvatarManager::UnregistModelView(const Ref<Game::ModelView>& modelView)
{
    std::erase(uiAvatarModelViews, modelView);
}

const std::vector<Ref<Game::ModelView>>& UIAvatarManager::GetModelViewSet()
{
    // Destroyed views read as null and are dropped on each request.
    std::erase(uiAvatarModelViews, nullptr);
    return uiAvatarModelViews;
}

void UIAvatarManager::Describe(TypeBuilder<UIAvatarManager>& t)
{
    t.Name("Draxen.Manager.UIAvatarManager").Base<DZ::Core::BaseManager>();
    t.Method("AssignModelRootIndex", &UIAvatarManager::AssignModelRootIndex);
    t.Method("RemoveModelRootIndex", &UIAvatarManager::RemoveModelRootIndex);
    t.Method("GenModelPosition", &UIAvatarManager::GenModelPosition);
}

static const Registered<UIAvatarManager> registered;

}
