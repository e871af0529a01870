#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "host/scene/routine.h"

#include <deque>

namespace Draxen::Game
{
class DropItemView;
}

namespace Draxen::TopLogos
{
class TopLogo;
}

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Manager
{

/// Puts dropped items into the world, dresses them by their quality, moves them, and tells the scripts of each turning point.
class DropItemManager : public DZ::Core::BaseManager
{
public:
    void Destroy() override;
    void CommonUpdate() override;

    /// Returns the item's root; null without array, main player or template.
    Ref<Transform> CreateDropItem(LuaCSMemory::LuaJitArrAccess* data);
    void AddToplogo(Transform* dropItemTrans, TopLogos::TopLogo* toplogo);  // hidden while the item isn't on the ground
    void RemoveDropItem(int id);                                            // of its root object

    static void Describe(TypeBuilder<DropItemManager>& t);

    Callback<void(int)> OnGround, OnFollow, OnAquire, OnRemove;  // in this order, with the scripts' id of the item

private:
    Routine DelayDrop(int quality, Held<Game::DropItemView> view);
    bool IsKept(const Game::DropItemView& view) const;

    void OnStayGround(Game::DropItemView* view);
    void OnStartFollowTarget(Game::DropItemView* view);
    void OnAcquireItem(Game::DropItemView* view);
    void OnDestroyCallback(Game::DropItemView* view);

    OrderedMap<int, Held<Game::DropItemView>> viewSet;  // by the id of the root object
    std::deque<int> toRemove;                           // collected in this pass
};

}
