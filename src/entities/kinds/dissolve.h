#pragma once

#include "entities/names.h"
#include "host/scene/routine.h"

namespace Draxen::Entites
{

/// Dissolves the model over `duration` seconds, so that it is gone after `delay`. The routine ends with the entity;
/// without a shader view none begins.
RoutineRef BeginDissolve(Entity& entity, float delay, float duration);

}
