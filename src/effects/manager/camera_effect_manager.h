#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// Plays effects that belong to the camera.
class CameraEffectManager : public DZ::Core::BaseManager
{
public:
    std::vector<const Type*> GetDeps() override;

    static void Describe(TypeBuilder<CameraEffectManager>& t);
};

}
