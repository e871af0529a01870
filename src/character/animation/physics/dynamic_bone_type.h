#pragma once

namespace Draxen::DynamicBone
{

/// The groups of a model's dynamic bones. `ALL` only selects.
struct DYNAMIC_BONE_TYPE {
    static constexpr int ALL = 0, UPPER_BODY = 1, LOWER_BODY = 2, HEAD = 3, ADDON = 4, HAIR = 5;
    static constexpr int TYPE_START = UPPER_BODY, TYPE_END = HAIR;
};

}
