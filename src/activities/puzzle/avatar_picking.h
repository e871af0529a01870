#pragma once

#include "core/names.h"
#include "host/physics/ray_hit.h"

#include <span>

namespace Draxen::GUIs
{

class UIAvatar;

/// What lies under a point of the screen among the models that an avatar shows. Returns the part of `room` that was filled.
std::span<const RayHit> PickInAvatar(UIAvatar& avatar, Vector2 screenPos, float reach, std::span<RayHit> room);

}
