#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/physics/cloth_settings.h"

namespace Draxen::ClothPhysic
{

struct WindTurbulenceWavesConfig {
    std::string name;
    std::vector<WindTurbulenceWave> waves;

    static void Describe(TypeBuilder<WindTurbulenceWavesConfig>& t);
};

struct WindVelocityTemplateCurves {
    std::vector<AnimationCurve> curves;  // by template type

    static void Describe(TypeBuilder<WindVelocityTemplateCurves>& t);
};

/// The game's tuning of the host's cloth and wind simulation. Each value means what its setting in `ClothSettings` means.
class ClothSettingData : public DataAsset
{
public:
    bool m_GlobalEnabled = false;
    bool m_UseClothSkinning = false;
    bool m_UseSmoothDeltaTime = false;
    bool m_UseFixedDeltaTimeForForce = false;
    int m_MaxFPS = 0;
    float m_FadeTime = 1;
    uint32_t m_WindType = 1;
    float m_WindDrag = 1;
    float m_WindLift = 1;
    float m_WindForceScale = 1;
    float m_ClothVisibleDistance = 1;
    float m_ClothMaxVisibleDistance = 1;
    Vector4 m_ClothLodThresholds;
    Vector3 m_GlobalGravity;
    Vector3 m_GlobalWindVelocity;
    float m_GlobalWindScaled = 1;
    float m_RelativeWindScale = 1;
    float m_WorldWindSuppressorFactor = 1;
    float m_AirDensity = 1;
    float m_MaxRelativeWind = 1;
    float m_SimulateMaxDelta = 1;
    float m_MaxParticlesVelocityScale = 1;
    float m_MaxLinearVelocityScale = 1;
    bool m_UseAerodynamicContactsPrecondition = false;
    bool m_UseGeometryJobUpload = false;
    bool m_UseAdditionalSolver = false;
    bool m_UseHighPerformanceMode = false;
    bool m_UseNativeWindSampler = false;
    bool m_UseFixedUpdate = false;
    bool m_EnableCollisionDetectionInAdditionalPass = false;
    bool m_EnableAdaptiveConstraint = false;
    int m_MaxIterationCount = 0;
    float m_MaxSolverFrequency = 1;
    int m_SolverWorkerThreadsRemain = 0;
    int m_AdditionalSolverWorkerThreadsRemain = 0;
    float m_AdditionalSolverIterationScale = 1;
    float m_XPBDTargetFPS = 1;
    float m_SleepThreshold = 1;
    float m_AwakeTranslateThreshold = 1;
    float m_AwakeRotataionThreshold = 1;
    float m_AwakeMotionConstraintThreshold = 1;
    float m_MotionConstraintScale = 1;
    bool m_ShowWholeCapsuleInsteadOfSpherePair = false;
    uint64_t m_ForceDisabledBuiltinKernelMask = 1;
    float m_AutoStableColliderThreshold = 1;
    float m_AnimationStableColliderThreshold = 1;
    float m_TeleportStableColliderThreshold = 1;
    float m_FixedFrameCountForForce = 1;
    float m_AutoClearTransformMotionDistance = 1;
    float m_AutoClearTransformMotionAngle = 1;
    int m_MaxTriangleOverExtendedFrameCount = 0;
    float m_TriangleExtendedScaleThreshold = 1;
    int m_DefaultCheckConvexCollisionCount = 0;
    int m_DefaultCheckConvexCollisionFrameCount = 0;
    float m_TBFluctuation = 1;
    float m_TBFluctuationFreq = 1;
    float m_TBXFreq = 1;
    float m_TBYFreq = 1;
    float m_TBIntensityX = 1;
    float m_TBIntensityY = 1;
    std::vector<WindTurbulenceWavesConfig> m_TBWaveConfigs;
    float m_TBWaveLatency = 1;
    std::vector<WindVelocityTemplate> m_WindTemplates;
    WindVelocityTemplateCurves m_WindTemplateCurves;
    AnimationCurve m_WindRelativeCurve;
    AnimationCurve m_WindTBGlobalSlackCurve;
    int m_MaxColliderPerPrimitive = 0;
    bool m_CollisionDisableAllCCD = false;
    bool m_CollisionForceGlobalFastStrategy = false;
    bool m_ConvexCollisionUsePredictSolveMode = false;
    int m_CollisionDefaultFastStrategy = 0;
    int m_CollisionDefaultFastStrategyAdaptiveFrame = 0;
    float m_MaxColliderDetectionRadius = 1;
    bool m_UsePriorityColliders = false;
    bool m_EnableTerrainCollider = false;
    bool m_UseRaycastTerrainCollider = false;
    bool m_EnableTerrainContact = false;
    bool m_TurnOnTerrainColliderByDefault = false;
    bool m_EnableTerrainColliderOneShotMode = false;
    bool m_TurnOnGlobalColliderByDefault = false;
    bool m_TerrainColliderLimitedByMotionConstraint = false;
    float m_TerrainColliderOffsetHeight = 1;
    float m_TerrainColliderSizeScale = 1;
    float m_TerrainPruneHeight = 1;
    float m_TerrainLowestHeight = 1;
    uint32_t m_InterNumIteration = 1;
    uint32_t m_InterCollisionType = 1;
    float m_InterStaticCollisionRadius = 1;
    float m_InterCollisionDistance = 1;
    std::vector<std::string> m_ColliderPriorityGroupNames;
    std::vector<ColliderPriorityGroup> m_ColliderPriorityGroups;
    std::vector<ColliderPriority> m_ColliderPriorityCache;
    float m_PriorityJointAngleThreshold = 1;
    uint32_t m_MaxParticlesInstanceInScene = 1;
    float m_ParticlesInstanceCountScale = 1;
    float m_MaxActivateParticlesRatio = 1;
    ClothSettingsData m_Data;
    Ref<ComputeShader> m_DeformSetupProxyTrianglesShader;
    Ref<ComputeShader> m_DeformVertexToTriangleMappingsShader;
    bool m_AllowSyncInGeometryJob = false;
    bool m_EnableComputeDeformingCloth = false;
    bool m_EnableMultiInstancesPartialUpdateOptimize = false;
    int m_AverageDeltaTimeFilterWidth = 0;
    int m_ColliderPriorityDisplayIdx = 0;
    uint32_t m_DeformInterleaveThreadCount = 0;
    uint32_t m_DeformParticlesChunkSize = 0;
    Vector3 m_AdditionalClothColliderLocalAxisMask;

    void SaveToEngine() const;  // throws when there are fewer priority groups than names
    void LoadFromEngine();      // for authoring

    static void Describe(TypeBuilder<ClothSettingData>& t);

private:
    void SavePriorityGroups(ClothSettings& settings) const;
};

}
