#pragma once

#include "host/object/ref.h"

namespace host
{

class Transform;

/// Lets animators far from a centre show only some of their poses.
struct AnimatorLod {
    struct Level {
        float squaredDistance;  // from here on
        int skip;               // poses left out after each one
    };

    inline static bool enabled = false;
    inline static Ref<Transform> center;
    inline static Level levels[2] = {{100, 1}, {400, 2}};
    inline static int maxSkipFrames = 3;
    inline static float costMs = 0;  // of all graphs in the last frame

    // kept for those who ask
    inline static float budgetMs = 0;
    inline static bool initializesInSteps = false;
    inline static float maxInitializationMs = 0;
};

}
