#include "character/animation/physics/cloth_setting_data.h"

#include "host/object/describe.h"
#include "host/render/materials/compute_shader.h"

namespace Draxen::ClothPhysic
{

/// Calls `visit(name, field, setting)` for each field that is copied as it is.
template <class Visit>
static void ForEachSetting(Visit visit)
{
    visit("m_GlobalEnabled", &ClothSettingData::m_GlobalEnabled, &ClothSettings::globalEnabled);
    visit("m_UseClothSkinning", &ClothSettingData::m_UseClothSkinning, &ClothSettings::useClothSkinning);
    visit("m_UseSmoothDeltaTime", &ClothSettingData::m_UseSmoothDeltaTime, &ClothSettings::useSmoothDeltaTime);
    visit("m_UseFixedDeltaTimeForForce", &ClothSettingData::m_UseFixedDeltaTimeForForce,
          &ClothSettings::useFixedDeltaTimeForForce);
    visit("m_MaxFPS", &ClothSettingData::m_MaxFPS, &ClothSettings::maxFPS);
    visit("m_FadeTime", &ClothSettingData::m_FadeTime, &ClothSettings::fadeTime);
    visit("m_WindType", &ClothSettingData::m_WindType, &ClothSettings::windType);
    visit("m_WindDrag", &ClothSettingData::m_WindDrag, &ClothSettings::windDrag);
    visit("m_WindLift", &ClothSettingData::m_WindLift, &ClothSettings::windLift);
    visit("m_WindForceScale", &ClothSettingData::m_WindForceScale, &ClothSettings::windForceScale);
    visit("m_ClothVisibleDistance", &ClothSettingData::m_ClothVisibleDistance, &ClothSettings::clothVisibleDistance);
    visit("m_ClothMaxVisibleDistance", &ClothSettingData::m_ClothMaxVisibleDistance, &ClothSettings::clothMaxVisibleDistance);
    visit("m_ClothLodThresholds", &ClothSettingData::m_ClothLodThresholds, &ClothSettings::clothLodThresholds);
    visit("m_GlobalGravity", &ClothSettingData::m_GlobalGravity, &ClothSettings::globalGravity);
    visit("m_GlobalWindVelocity", &ClothSettingData::m_GlobalWindVelocity, &ClothSettings::globalWindVelocity);
    visit("m_GlobalWindScaled", &ClothSettingData::m_GlobalWindScaled, &ClothSettings::globalWindScaled);
    visit("m_RelativeWindScale", &ClothSettingData::m_RelativeWindScale, &ClothSettings::relativeWindScale);
    visit("m_WorldWindSuppressorFactor", &ClothSettingData::m_WorldWindSuppressorFactor,
          &ClothSettings::worldWindSuppressorFactor);
    visit("m_AirDensity", &ClothSettingData::m_AirDensity, &ClothSettings::airDensity);
    visit("m_MaxRelativeWind", &ClothSettingData::m_MaxRelativeWind, &ClothSettings::maxRelativeWind);
    visit("m_SimulateMaxDelta", &ClothSettingData::m_SimulateMaxDelta, &ClothSettings::simulateMaxDelta);
    visit("m_MaxParticlesVelocityScale", &ClothSettingData::m_MaxParticlesVelocityScale,
          &ClothSettings::maxParticlesVelocityScale);
    visit("m_MaxLinearVelocityScale", &ClothSettingData::m_MaxLinearVelocityScale, &ClothSettings::maxLinearVelocityScale);
    visit("m_UseAerodynamicContactsPrecondition", &ClothSettingData::m_UseAerodynamicContactsPrecondition,
          &ClothSettings::useAerodynamicContactsPrecondition);
    visit("m_UseGeometryJobUpload", &ClothSettingData::m_UseGeometryJobUpload, &ClothSettings::useGeometryJobUpload);
    visit("m_UseAdditionalSolver", &ClothSettingData::m_UseAdditionalSolver, &ClothSettings::useAdditionalSolver);
    visit("m_UseHighPerformanceMode", &ClothSettingData::m_UseHighPerformanceMode, &ClothSettings::useHighPerformanceMode);
    visit("m_UseNativeWindSampler", &ClothSettingData::m_UseNativeWindSampler, &ClothSettings::useNativeWindSampler);
    visit("m_UseFixedUpdate", &ClothSettingData::m_UseFixedUpdate, &ClothSettings::useFixedUpdate);
    visit("m_EnableCollisionDetectionInAdditionalPass", &ClothSettingData::m_EnableCollisionDetectionInAdditionalPass,
          &ClothSettings::enableCollisionDetectionInAdditionalPass);
    visit("m_EnableAdaptiveConstraint", &ClothSettingData::m_EnableAdaptiveConstraint, &ClothSettings::enableAdaptiveConstraint);
    visit("m_MaxIterationCount", &ClothSettingData::m_MaxIterationCount, &ClothSettings::maxIterationCount);
    visit("m_MaxSolverFrequency", &ClothSettingData::m_MaxSolverFrequency, &ClothSettings::maxSolverFrequency);
    visit("m_SolverWorkerThreadsRemain", &ClothSettingData::m_SolverWorkerThreadsRemain,
          &ClothSettings::solverWorkerThreadsRemain);
    visit("m_AdditionalSolverWorkerThreadsRemain", &ClothSettingData::m_AdditionalSolverWorkerThreadsRemain,
          &ClothSettings::additionalSolverWorkerThreadsRemain);
    visit("m_AdditionalSolverIterationScale", &ClothSettingData::m_AdditionalSolverIterationScale,
          &ClothSettings::additionalSolverIterationScale);
    visit("m_XPBDTargetFPS", &ClothSettingData::m_XPBDTargetFPS, &ClothSettings::xPBDTargetFPS);
    visit("m_SleepThreshold", &ClothSettingData::m_SleepThreshold, &ClothSettings::sleepThreshold);
    visit("m_AwakeTranslateThreshold", &ClothSettingData::m_AwakeTranslateThreshold, &ClothSettings::awakeTranslateThreshold);
    visit("m_AwakeRotataionThreshold", &ClothSettingData::m_AwakeRotataionThreshold, &ClothSettings::awakeRotataionThreshold);
    visit("m_AwakeMotionConstraintThreshold", &ClothSettingData::m_AwakeMotionConstraintThreshold,
          &ClothSettings::awakeMotionConstraintThreshold);
    visit("m_MotionConstraintScale", &ClothSettingData::m_MotionConstraintScale, &ClothSettings::motionConstraintScale);
    visit("m_ShowWholeCapsuleInsteadOfSpherePair", &ClothSettingData::m_ShowWholeCapsuleInsteadOfSpherePair,
          &ClothSettings::showWholeCapsuleInsteadOfSpherePair);
    visit("m_AutoStableColliderThreshold", &ClothSettingData::m_AutoStableColliderThreshold,
          &ClothSettings::autoStableColliderThreshold);
    visit("m_AnimationStableColliderThreshold", &ClothSettingData::m_AnimationStableColliderThreshold,
          &ClothSettings::animationStableColliderThreshold);
    visit("m_TeleportStableColliderThreshold", &ClothSettingData::m_TeleportStableColliderThreshold,
          &ClothSettings::teleportStableColliderThreshold);
    visit("m_FixedFrameCountForForce", &ClothSettingData::m_FixedFrameCountForForce, &ClothSettings::fixedFrameCountForForce);
    visit("m_AutoClearTransformMotionDistance", &ClothSettingData::m_AutoClearTransformMotionDistance,
          &ClothSettings::autoClearTransformMotionDistance);
    visit("m_AutoClearTransformMotionAngle", &ClothSettingData::m_AutoClearTransformMotionAngle,
          &ClothSettings::autoClearTransformMotionAngle);
    visit("m_MaxTriangleOverExtendedFrameCount", &ClothSettingData::m_MaxTriangleOverExtendedFrameCount,
          &ClothSettings::maxTriangleOverExtendedFrameCount);
    visit("m_TriangleExtendedScaleThreshold", &ClothSettingData::m_TriangleExtendedScaleThreshold,
          &ClothSettings::triangleExtendedScaleThreshold);
    visit("m_DefaultCheckConvexCollisionCount", &ClothSettingData::m_DefaultCheckConvexCollisionCount,
          &ClothSettings::defaultCheckConvexCollisionCount);
    visit("m_DefaultCheckConvexCollisionFrameCount", &ClothSettingData::m_DefaultCheckConvexCollisionFrameCount,
          &ClothSettings::defaultCheckConvexCollisionFrameCount);
    visit("m_TBFluctuation", &ClothSettingData::m_TBFluctuation, &ClothSettings::turbulenceFluctuation);
    visit("m_TBFluctuationFreq", &ClothSettingData::m_TBFluctuationFreq, &ClothSettings::turbulenceFluctuationFreq);
    visit("m_TBXFreq", &ClothSettingData::m_TBXFreq, &ClothSettings::turbulenceHorizontalFreq);
    visit("m_TBYFreq", &ClothSettingData::m_TBYFreq, &ClothSettings::turbulenceVerticalFreq);
    visit("m_TBIntensityX", &ClothSettingData::m_TBIntensityX, &ClothSettings::turbulenceHorizontalIntensity);
    visit("m_TBIntensityY", &ClothSettingData::m_TBIntensityY, &ClothSettings::turbulenceVerticalIntensity);
    visit("m_TBWaveLatency", &ClothSettingData::m_TBWaveLatency, &ClothSettings::turbulenceWaveLatency);
    visit("m_WindTemplates", &ClothSettingData::m_WindTemplates, &ClothSettings::windTemplates);
    visit("m_WindRelativeCurve", &ClothSettingData::m_WindRelativeCurve, &ClothSettings::windRelativeCurve);
    visit("m_WindTBGlobalSlackCurve", &ClothSettingData::m_WindTBGlobalSlackCurve, &ClothSettings::turbulenceGlobalSlackCurve);
    visit("m_MaxColliderPerPrimitive", &ClothSettingData::m_MaxColliderPerPrimitive, &ClothSettings::maxColliderPerPrimitive);
    visit("m_CollisionDisableAllCCD", &ClothSettingData::m_CollisionDisableAllCCD, &ClothSettings::collisionDisableAllCCD);
    visit("m_CollisionForceGlobalFastStrategy", &ClothSettingData::m_CollisionForceGlobalFastStrategy,
          &ClothSettings::collisionForceGlobalFastStrategy);
    visit("m_ConvexCollisionUsePredictSolveMode", &ClothSettingData::m_ConvexCollisionUsePredictSolveMode,
          &ClothSettings::convexCollisionUsePredictSolveMode);
    visit("m_CollisionDefaultFastStrategy", &ClothSettingData::m_CollisionDefaultFastStrategy,
          &ClothSettings::collisionDefaultFastStrategy);
    visit("m_CollisionDefaultFastStrategyAdaptiveFrame", &ClothSettingData::m_CollisionDefaultFastStrategyAdaptiveFrame,
          &ClothSettings::collisionDefaultFastStrategyAdaptiveFrame);
    visit("m_MaxColliderDetectionRadius", &ClothSettingData::m_MaxColliderDetectionRadius,
          &ClothSettings::maxColliderDetectionRadius);
    visit("m_UsePriorityColliders", &ClothSettingData::m_UsePriorityColliders, &ClothSettings::usePriorityColliders);
    visit("m_EnableTerrainCollider", &ClothSettingData::m_EnableTerrainCollider, &ClothSettings::enableTerrainCollider);
    visit("m_UseRaycastTerrainCollider", &ClothSettingData::m_UseRaycastTerrainCollider,
          &ClothSettings::useRaycastTerrainCollider);
    visit("m_EnableTerrainContact", &ClothSettingData::m_EnableTerrainContact, &ClothSettings::enableTerrainContact);
    visit("m_TurnOnTerrainColliderByDefault", &ClothSettingData::m_TurnOnTerrainColliderByDefault,
          &ClothSettings::turnOnTerrainColliderByDefault);
    visit("m_EnableTerrainColliderOneShotMode", &ClothSettingData::m_EnableTerrainColliderOneShotMode,
          &ClothSettings::enableTerrainColliderOneShotMode);
    visit("m_TurnOnGlobalColliderByDefault", &ClothSettingData::m_TurnOnGlobalColliderByDefault,
          &ClothSettings::turnOnGlobalColliderByDefault);
    visit("m_TerrainColliderLimitedByMotionConstraint", &ClothSettingData::m_TerrainColliderLimitedByMotionConstraint,
          &ClothSettings::terrainColliderLimitedByMotionConstraint);
    visit("m_TerrainColliderOffsetHeight", &ClothSettingData::m_TerrainColliderOffsetHeight,
          &ClothSettings::terrainColliderOffsetHeight);
    visit("m_TerrainColliderSizeScale", &ClothSettingData::m_TerrainColliderSizeScale, &ClothSettings::terrainColliderSizeScale);
    visit("m_TerrainPruneHeight", &ClothSettingData::m_TerrainPruneHeight, &ClothSettings::terrainPruneHeight);
    visit("m_TerrainLowestHeight", &ClothSettingData::m_TerrainLowestHeight, &ClothSettings::terrainLowestHeight);
    visit("m_InterNumIteration", &ClothSettingData::m_InterNumIteration, &ClothSettings::interNumIteration);
    visit("m_InterCollisionType", &ClothSettingData::m_InterCollisionType, &ClothSettings::interCollisionType);
    visit("m_InterStaticCollisionRadius", &ClothSettingData::m_InterStaticCollisionRadius,
          &ClothSettings::interStaticCollisionRadius);
    visit("m_InterCollisionDistance", &ClothSettingData::m_InterCollisionDistance, &ClothSettings::interCollisionDistance);
    visit("m_PriorityJointAngleThreshold", &ClothSettingData::m_PriorityJointAngleThreshold,
          &ClothSettings::priorityJointAngleThreshold);
    visit("m_MaxParticlesInstanceInScene", &ClothSettingData::m_MaxParticlesInstanceInScene,
          &ClothSettings::maxParticlesInstanceInScene);
    visit("m_ParticlesInstanceCountScale", &ClothSettingData::m_ParticlesInstanceCountScale,
          &ClothSettings::particlesInstanceCountScale);
    visit("m_MaxActivateParticlesRatio", &ClothSettingData::m_MaxActivateParticlesRatio,
          &ClothSettings::maxActivateParticlesRatio);
    visit("m_Data", &ClothSettingData::m_Data, &ClothSettings::data);
    visit("m_DeformSetupProxyTrianglesShader", &ClothSettingData::m_DeformSetupProxyTrianglesShader,
          &ClothSettings::deformSetupProxyTrianglesShader);
    visit("m_DeformVertexToTriangleMappingsShader", &ClothSettingData::m_DeformVertexToTriangleMappingsShader,
          &ClothSettings::deformVertexToTriangleMappingsShader);
    visit("m_AllowSyncInGeometryJob", &ClothSettingData::m_AllowSyncInGeometryJob, &ClothSettings::allowSyncInGeometryJob);
    visit("m_EnableComputeDeformingCloth", &ClothSettingData::m_EnableComputeDeformingCloth,
          &ClothSettings::enableComputeDeformingCloth);
    visit("m_EnableMultiInstancesPartialUpdateOptimize", &ClothSettingData::m_EnableMultiInstancesPartialUpdateOptimize,
          &ClothSettings::enableMultiInstancesPartialUpdateOptimize);
    visit("m_AverageDeltaTimeFilterWidth", &ClothSettingData::m_AverageDeltaTimeFilterWidth,
          &ClothSettings::averageDeltaTimeFilterWidth);
    visit("m_DeformInterleaveThreadCount", &ClothSettingData::m_DeformInterleaveThreadCount,
          &ClothSettings::deformInterleaveThreadCount);
    visit("m_DeformParticlesChunkSize", &ClothSettingData::m_DeformParticlesChunkSize, &ClothSettings::deformParticlesChunkSize);
    visit("m_AdditionalClothColliderLocalAxisMask", &ClothSettingData::m_AdditionalClothColliderLocalAxisMask,
          &ClothSettings::additionalClothColliderLocalAxisMask);
}

void ClothSettingData::SaveToEngine() const
{
    ClothSettings& settings = ClothSettings::current();
    ForEachSetting([&](const char*, auto field, auto setting) { settings.*setting = this->*field; });
    SavePriorityGroups(settings);
    for (const WindTurbulenceWavesConfig& config : m_TBWaveConfigs) {
        const int index = settings.GetTurbulenceWavesConfigIndexByName(config.name, true);
        settings.turbulenceWaves.at(static_cast<size_t>(index)).waves = config.waves;
    }
    int type = 0;
    for (const AnimationCurve& curve : m_WindTemplateCurves.curves) settings.SetWindVelocityTemplateCurve(type++, curve);
}

void ClothSettingData::SavePriorityGroups(ClothSettings& settings) const
{
    const size_t count = m_ColliderPriorityGroupNames.size();
    if (m_ColliderPriorityGroups.size() < count) throw std::invalid_argument("a named collider priority group is missing");
    settings.colliderPriorityGroups = m_ColliderPriorityGroups;
    settings.colliderPriorityGroups.resize(count);
    settings.colliderPriorityGroupNames = m_ColliderPriorityGroupNames;
    settings.UpdateColliderPriorityCache(false);
}

void ClothSettingData::LoadFromEngine()
{
    const ClothSettings& settings = ClothSettings::current();
    ForEachSetting([&](const char*, auto field, auto setting) { this->*field = settings.*setting; });
    m_ColliderPriorityDisplayIdx = settings.colliderPriorityDisplayIdx;
    m_ColliderPriorityGroupNames = settings.colliderPriorityGroupNames;
    m_ColliderPriorityGroups = settings.colliderPriorityGroups;
    m_TBWaveConfigs.clear();
    for (const ClothSettings::WaveSet& set : settings.turbulenceWaves) m_TBWaveConfigs.push_back({set.name, set.waves});
    m_WindTemplateCurves.curves = {settings.windVelocityTemplateCurves.at(0), settings.windVelocityTemplateCurves.at(1)};
}

void WindTurbulenceWavesConfig::Describe(TypeBuilder<WindTurbulenceWavesConfig>& t)
{
    t.Name("Draxen.ClothPhysic.WindTurbulenceWavesConfig");
    t.Saved<Access::None>("name", &WindTurbulenceWavesConfig::name);
    t.Saved<Access::None>("waves", &WindTurbulenceWavesConfig::waves);
}

void WindVelocityTemplateCurves::Describe(TypeBuilder<WindVelocityTemplateCurves>& t)
{
    t.Name("Draxen.ClothPhysic.WindVelocityTemplateCurves");
    t.Saved<Access::None>("curves", &WindVelocityTemplateCurves::curves);
}

void ClothSettingData::Describe(TypeBuilder<ClothSettingData>& t)
{
    t.Name("Draxen.ClothPhysic.ClothSettingData").Base<DataAsset>();
    ForEachSetting([&](const char* name, auto field, auto) { t.Saved<Access::None>(name, field); });
    t.Saved<Access::None>("m_ForceDisabledBuiltinKernelMask", &ClothSettingData::m_ForceDisabledBuiltinKernelMask);
    t.Saved<Access::None>("m_TBWaveConfigs", &ClothSettingData::m_TBWaveConfigs);
    t.Saved<Access::None>("m_WindTemplateCurves", &ClothSettingData::m_WindTemplateCurves);
    t.Saved<Access::None>("m_ColliderPriorityGroupNames", &ClothSettingData::m_ColliderPriorityGroupNames);
    t.Saved<Access::None>("m_ColliderPriorityGroups", &ClothSettingData::m_ColliderPriorityGroups);
    t.Saved<Access::None>("m_ColliderPriorityCache", &ClothSettingData::m_ColliderPriorityCache);
    t.Saved<Access::None>("m_ColliderPriorityDisplayIdx", &ClothSettingData::m_ColliderPriorityDisplayIdx);
}

static const Registered<WindTurbulenceWavesConfig, WindVelocityTemplateCurves, ClothSettingData> registered;

}
