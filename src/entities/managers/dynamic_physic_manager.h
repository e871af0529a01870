#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Gives hair and cloth physics to the nearest characters.
class DynamicPhysicManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    // TODO(entities/managers): hand out the budgets
    void RegistDynamicBone(int instanceId, Shared* view) {}
    void UnregistDynamicBone(int instanceId) {}
    void UnRegistAll(int instanceId) {}
    bool IsEnableDynamicBoneHighCollision() { return false; }
    bool CanCreateMoreDynamicBoneHighCollision() const { return false; }

    static void Describe(TypeBuilder<DynamicPhysicManager>& t);
};

}
