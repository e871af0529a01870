#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Lets a doll follow its owner.
class DollFollowerView : public Shared
{
public:
    // TODO(character/animation): follow the owner
    void CommonLateUpdate() {}
    void Destory() {}

    uint32_t ownerId = 0, dollFollowerId = 0;
};

}
