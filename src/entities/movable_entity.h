#pragma once

#include "entities/entity.h"

namespace Draxen::Entites
{

/// An entity that moves.
class MovableEntity : public Entity
{
public:
    using Entity::Entity;

    float moveSpeed = 0;       // world units a second
    float lastCheckMoveY = 0;  // last ground height; 0 before the first
    bool isFly = false;
};

}
