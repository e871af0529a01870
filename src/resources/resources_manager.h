#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Loads every asset of the client.
class ResourcesManager : public DZ::Core::BaseMonoManager
{
public:
    std::vector<const Type*> GetDeps() override;

    // cancel what is still to be instantiated for one that ends
    void OnObjectDestroy(Component* owner);
    void OnDestroyEntity(uint32_t entityId);

    std::string sceneName;  // of the level requested last

    static void Describe(TypeBuilder<ResourcesManager>& t);
};

}
