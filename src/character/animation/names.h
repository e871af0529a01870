#pragma once

#include "core/names.h"
#include "host/animation/name_hash.h"

#include <memory>
#include <string>
#include <vector>

// The classes of character animation, for those who only refer to one.

namespace DZ::Animations
{
struct ControllerConstant;
class PlayableController;

/// A baked controller, shared by all that play it.
using ControllerData = std::shared_ptr<const ControllerConstant>;
/// Triples of state name, path and clip name.
using ReplaceClipInfo = std::vector<std::string>;

enum class ParameterType : int { Float = 1, Int = 3, Bool = 4, Trigger = 9 };

/// What a state plays at the moment.
struct AnimatorStateInfo {
    int nameHash = 0;
    bool loop = false;
    float normalizedTime = 0;  // never wrapped
    float length = 0;          // seconds at the current speed

    bool IsName(std::string_view name) const { return NameHash(name) == nameHash; }
};
}

namespace Draxen::Game
{
class AnimatorEventView;
class AnimatorView;

/// The animators of one model. `ALL` only selects.
enum class ANIMATOR_TYPE : int { CHARACTER, WEAPON0, WEAPON1, WEAPON2, RIDE, WING, ALL };
}
