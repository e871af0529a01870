#pragma once

#include "core/names.h"

#include <string_view>

namespace Draxen
{

/// Steps on the object that a ray has hit, for hits of nothing too.
class RaycastHitEx
{
public:
    static int GetLayer(const RayHit& hit);  // 0 without an object
    static void SetLayer(const RayHit& hit, int layer);
    static bool CompareTag(const RayHit& hit, std::string_view tag);
    static std::string_view GetTargetName(const RayHit& hit);  // empty without an object
};

}
