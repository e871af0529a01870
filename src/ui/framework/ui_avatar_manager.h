#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"

#include <set>

namespace Draxen::Game
{
class ModelView;
}

namespace Draxen::Manager
{

/// Gives each stage on which the interface shows a character a place of its own, and knows the models shown there.
class UIAvatarManager : public DZ::Core::BaseManager
{
public:
    static constexpr float AVATAR_GAP_X = 50;

    int AssignModelRootIndex();  // the lowest free slot
    void RemoveModelRootIndex(int modelRootIndex) { modelRootIndexSet.erase(modelRootIndex); }
    Vector3 GenModelPosition(int modelRootIndex) const { return {static_cast<float>(modelRootIndex) * AVATAR_GAP_X, 0, 0}; }

    void RegistModelView(const Ref<Game::ModelView>& modelView);
    void UnregistModelView(const Ref<Game::ModelView>& modelView);
    const std::vector<Ref<Game::ModelView>>& GetModelViewSet();  // those that still exist

    static void Describe(TypeBuilder<UIAvatarManager>& t);

private:
    std::set<int> modelRootIndexSet;
    std::vector<Ref<Game::ModelView>> uiAvatarModelViews;
};

}
