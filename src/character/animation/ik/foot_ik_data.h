#pragma once

#include "character/animation/ik/ik_solver_leg.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::IK
{

struct IKConst {
    static constexpr std::string_view FOOT_DATA_PATH = "Adapter/Prefabs/FootIK/FootIKData_";
};

/// The bone that foot data names, by name or path. Null for an empty name.
Ref<Transform> FindBone(const Transform& root, std::string_view name);

/// How the feet of one physique meet the ground. Lengths are metres, angles degrees, speeds per second.
class FootIKData : public DataAsset
{
public:
    struct LegData {
        float positionWeight = 1, rotationWeight = 1;
        bool isActivToe = false;
        Vector3 footOffset, heelOffset;
        float swivelOffset = 0;
        std::string thigh, calf, foot, toe;

        static void Describe(TypeBuilder<LegData>& t);
    };

    std::vector<LegData> legs;
    bool isEnableDebug = false, isEnable = true, isRayCastEveryFrame = false;
    std::string pelvis;
    LayerMask layers;
    float heightOffset = 0;  // of the root above the character's ground plane
    float lerpSpeed = 8;     // of the grounder's weight
    float maxStep = 0.5f;
    float footSpeed = 10, pelvisSpeed = 5;
    float footRotationWeight = 1, footRotationSpeed = 8, maxFootRotationAngle = 40;
    float raycastSmallYDiffThreaHold = 0.04f, raycastLargeYDiffThreaHold = 0.5f;  // a biped is grounded between these steps
    int rayCastUpdateRate = 5;                                                    // frames between casts; 0: never
    IKSolverLeg::BendUpdateMode bendUpdateMode = IKSolverLeg::BendUpdateMode::Animation;
    std::vector<std::string> animationFilers;  // parts of the names of the clips that are grounded

    static std::string PathOf(int physiqueId);
    bool IsCastFrame() const;

    static void Describe(TypeBuilder<FootIKData>& t);
};

/// The same for a mount. Its legs are back left, back right, fore left, fore right.
class QuadFootIKData : public FootIKData
{
public:
    bool isEnableLeg = false;
    std::string lastSpineBone, head;
    LayerMask waterLayers;              // carry the mount while snow lies
    float lowerRootRotationRange = 30;  // limits the tilt while the legs aren't solved
    float minRootRotation = -60, maxRootRotation = 60;
    float rootRotationSpeed = 5;
    float foreBackRootDistanceThresHold = 0.3f;

    static void Describe(TypeBuilder<QuadFootIKData>& t);
};

/// Lists the physiques and mounts whose feet are grounded.
class IKSettingData : public DataAsset
{
public:
    std::vector<int> footIKOpenList;

    bool IsOpen(int physiqueId) const;

    static void Describe(TypeBuilder<IKSettingData>& t);
};

}
