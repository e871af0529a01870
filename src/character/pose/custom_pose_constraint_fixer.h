#pragma once

#include <vector>

namespace Draxen::Game
{

/// How far a bone turns, in degrees.
struct CustomPoseConstraint {
    float maxXAngle, minXAngle, maxYAngle, minYAngle, maxZAngle, minZAngle;
};

/// Keeps edited poses within what a body can do.
class CustomPoseConstraintFixer
{
public:
    static void LoadConfigFromShareMem();

    static const std::vector<CustomPoseConstraint>& constraints() { return boneConstraints; }

private:
    static inline std::vector<CustomPoseConstraint> boneConstraints;  // of the 20 bones that can be edited
};

}
