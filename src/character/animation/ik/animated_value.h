#pragma once

namespace Draxen::Game
{

/// A bone's local position or rotation, which is changed after the animation. Where that doesn't write it, the changes would
/// otherwise add up.
template <class T>
struct AnimatedValue {
    T animated, solved;

    bool WasAnimated(const T& current) const { return current != solved; }
    const T& Unsolved(const T& current)  // which the bone gets back
    {
        if (WasAnimated(current)) animated = current;
        return solved = animated;
    }
};

}
