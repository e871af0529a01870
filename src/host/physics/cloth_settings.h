/*
 * Declares the settings of the cloth simulation as one large struct of plain fields, together with
 * the small types its lists hold. Code that sets up cloth writes into the shared instance, and
 * since nearly all fields are public data, a write takes effect without any notice to others. Sets
 * of waves and wind curves are addressed by their position in a list, so their order matters. The
 * small types can describe themselves to the type system; the settings struct as a whole doesn't.
 */
#pragma once

#include "host/maths/curve.h"
#include "host/object/object.h"

#include <string>
#include <vector>

namespace host
{

// Only Refs to it are held here, so its name is enough.
class ComputeShader;

/// Which colliders come first where there are too many.
struct ColliderPriority {
    std::string boneName;
    // A float, unlike the whole-number priority that a ClothSphereCollider carries itself.
    float priority = 0;

    static void Describe(TypeBuilder<ColliderPriority>& t);
};
// Wraps the list in a type of its own, so that a list of groups can be described and saved like
// other lists.
struct ColliderPriorityGroup {
    std::vector<ColliderPriority> colliders;

    static void Describe(TypeBuilder<ColliderPriorityGroup>& t);
};

// One wave of a turbulence. By default its amplitude, frequency and speed are all 0, so each has
// to be set.
struct WindTurbulenceWave {
    Vector3 direction;
    float amplitude = 0, frequency = 0, speed = 0;

    static void Describe(TypeBuilder<WindTurbulenceWave>& t);
};

// A named wind with a velocity and a duration. The curves by type are kept apart from it, in
// windVelocityTemplateCurves.
struct WindVelocityTemplate {
    std::string name;
    Vector3 velocity;
    float duration = 0;

    static void Describe(TypeBuilder<WindVelocityTemplate>& t);
};

/// A block that only the simulation understands.
struct ClothSettingsData {
    // Plain numbers without names, so only their order tells them apart; keep it when copying or
    // saving.
    std::vector<float> values;

    static void Describe(TypeBuilder<ClothSettingsData>& t);
};

/// The settings of the cloth simulation, for all cloth at once. Here they are only kept.
struct ClothSettings {
    // Returns the shared instance itself, so what is written through the reference is seen by all
    // callers.
    static ClothSettings& current();

    // Every switch starts off, so a feature counts as enabled only after someone has written it.
    bool globalEnabled = false, useClothSkinning = false, useSmoothDeltaTime = false, useFixedDeltaTimeForForce = false,
         useAerodynamicContactsPrecondition = false, useGeometryJobUpload = false, useAdditionalSolver = false,
         useHighPerformanceMode = false, useNativeWindSampler = false, useFixedUpdate = false,
         enableCollisionDetectionInAdditionalPass = false, enableAdaptiveConstraint = false,
         showWholeCapsuleInsteadOfSpherePair = false, collisionDisableAllCCD = false, collisionForceGlobalFastStrategy = false,
         convexCollisionUsePredictSolveMode = false, usePriorityColliders = false, enableTerrainCollider = false,
         useRaycastTerrainCollider = false, enableTerrainContact = false, turnOnTerrainColliderByDefault = false,
         enableTerrainColliderOneShotMode = false, turnOnGlobalColliderByDefault = false,
         terrainColliderLimitedByMotionConstraint = false, allowSyncInGeometryJob = false, enableComputeDeformingCloth = false,
         enableMultiInstancesPartialUpdateOptimize = false;

    // All of these start at 1, the times, distances and thresholds as well as the scales. A 1 read
    // here may therefore just mean that nothing was written yet.
    float fadeTime = 1, windDrag = 1, windLift = 1, windForceScale = 1, clothVisibleDistance = 1, clothMaxVisibleDistance = 1,
          globalWindScaled = 1, relativeWindScale = 1, worldWindSuppressorFactor = 1, airDensity = 1, maxRelativeWind = 1,
          simulateMaxDelta = 1, maxParticlesVelocityScale = 1, maxLinearVelocityScale = 1, maxSolverFrequency = 1,
          additionalSolverIterationScale = 1, xPBDTargetFPS = 1, sleepThreshold = 1, awakeTranslateThreshold = 1,
          awakeRotataionThreshold = 1, awakeMotionConstraintThreshold = 1, motionConstraintScale = 1,
          autoStableColliderThreshold = 1, animationStableColliderThreshold = 1, teleportStableColliderThreshold = 1,
          fixedFrameCountForForce = 1, autoClearTransformMotionDistance = 1, autoClearTransformMotionAngle = 1,
          triangleExtendedScaleThreshold = 1, turbulenceFluctuation = 1, turbulenceFluctuationFreq = 1,
          turbulenceHorizontalFreq = 1, turbulenceVerticalFreq = 1, turbulenceHorizontalIntensity = 1,
          turbulenceVerticalIntensity = 1, turbulenceWaveLatency = 1, maxColliderDetectionRadius = 1,
          terrainColliderOffsetHeight = 1, terrainColliderSizeScale = 1, terrainPruneHeight = 1, terrainLowestHeight = 1,
          interStaticCollisionRadius = 1, interCollisionDistance = 1, priorityJointAngleThreshold = 1,
          particlesInstanceCountScale = 1, maxActivateParticlesRatio = 1;

    // These limits and counts start at 0, unlike the factors above, so a reader who divides by one
    // must expect 0.
    int maxFPS = 0, maxIterationCount = 0, solverWorkerThreadsRemain = 0, additionalSolverWorkerThreadsRemain = 0,
        maxTriangleOverExtendedFrameCount = 0, defaultCheckConvexCollisionCount = 0, defaultCheckConvexCollisionFrameCount = 0,
        maxColliderPerPrimitive = 0, collisionDefaultFastStrategy = 0, collisionDefaultFastStrategyAdaptiveFrame = 0,
        averageDeltaTimeFilterWidth = 0;
    // These start at 1, while the two unsigned fields after them start at 0.
    uint32_t windType = 1, interNumIteration = 1, interCollisionType = 1, maxParticlesInstanceInScene = 1;
    uint32_t deformInterleaveThreadCount = 0, deformParticlesChunkSize = 0;
    Vector3 globalGravity, globalWindVelocity, additionalClothColliderLocalAxisMask;
    Vector4 clothLodThresholds;
    AnimationCurve windRelativeCurve, turbulenceGlobalSlackCurve;
    Ref<ComputeShader> deformSetupProxyTrianglesShader, deformVertexToTriangleMappingsShader;
    ClothSettingsData data;

    std::vector<std::string> colliderPriorityGroupNames;
    // A list apart from the names above. Nothing in this struct ties their lengths together, so
    // whoever fills one has to fill the other to match.
    std::vector<ColliderPriorityGroup> colliderPriorityGroups;
    int colliderPriorityDisplayIdx = 0;
    void UpdateColliderPriorityCache(bool) {}  // it keeps none

    // The name is what the lookup compares, and the place in the list is the index that callers
    // get.
    struct WaveSet {
        std::string name;
        std::vector<WindTurbulenceWave> waves;
    };
    // Appending can move the sets in memory, so keep an index rather than a pointer. Removing or
    // reordering sets would shift the indices already handed out.
    std::vector<WaveSet> turbulenceWaves;
    int GetTurbulenceWavesConfigIndexByName(std::string_view name, bool create);  // -1 when missing

    std::vector<WindVelocityTemplate> windTemplates;
    // Starts with two default curves, so types 0 and 1 can be read before any curve is set. A
    // higher type exists only once it, or one above it, was set.
    std::vector<AnimationCurve> windVelocityTemplateCurves = std::vector<AnimationCurve>(2);  // by type
    void SetWindVelocityTemplateCurve(int type, const AnimationCurve& curve);                 // new types too
};

}
