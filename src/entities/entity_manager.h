#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen::Manager
{

/// Owns all entities by id, the main player apart.
class EntityManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    Ref<Entites::EntityMainPlayer> me() const { return mainPlayer; }  // none while there is none

    static void Describe(TypeBuilder<EntityManager>& t);

private:
    Ref<Entites::EntityMainPlayer> mainPlayer;
};

}
