#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Updates the components of characters.
class CharacterComponentManager : public DZ::Core::BaseManager
{
public:
    // TODO(character/render): keep the components of each model
    void RegistSkeletonScale(int instanceId, int physiqueId, Transform* rootBone, Transform* skeletonRoot) {}
    void UnregistSkeletonScale(int instanceId) {}
    void SetSkeletonScaleOffsetEnable(int instanceId, bool enable) {}
    void RegistSSSModel(int instanceId) {}
    void UnregistSSSModel(int instanceId) {}

    static void Describe(TypeBuilder<CharacterComponentManager>& t);
};

}
