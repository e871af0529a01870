#pragma once

#include "core/names.h"

// The classes of entities, for those who only refer to one.

namespace Draxen::Entites
{
class Entity;
class EntityMainPlayer;
class MovableEntity;
}
