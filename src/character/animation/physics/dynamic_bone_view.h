#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::DynamicBone
{

/// Decides which of a model's dynamic bones run.
class DynamicBoneView : public Shared
{
public:
    // TODO(character/animation/physics): switch the chains and their collision
    void LateUpdate() {}
    bool SetDynamicBoneEnableByQuality(bool isActive)
    {
        enabledByQuality = isActive;
        return true;
    }
    void SetHighCollision(bool enable) { highCollision = enable; }

    bool enabledByQuality = true;
    bool highCollision = false;
};

}
