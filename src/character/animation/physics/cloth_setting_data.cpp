/*
 * Copies a saved set of cloth and wind values into the host's current `ClothSettings`, and back
 * again for authoring. The data class derives from `ClothSettings`, so one table of member
 * pointers serves both to copy a field between two objects and to describe it as a saved field.
 * What needs more than an assignment is handled apart: wave sets are matched by name, template
 * curves by position, and priority groups are checked against their names. Saving writes the plain
 * settings first, then the groups, the waves and the curves.
 */
#include "character/animation/physics/cloth_setting_data.h"

#include "host/object/describe.h"

namespace Draxen::ClothPhysic
{

/// Calls `visit(name, field)` for each setting that is copied as it is.
template <class Visit>
static void ForEachSetting(Visit visit)
{
    // Each row pairs a saved name with a pointer to a member of the base class. `SaveToEngine`
    // ignores the name and `Describe` uses both, so a row added here is stored in the asset and
    // also pushed to the host, and a row taken out is lost to both.
    visit("m_GlobalEnabled", &ClothSettings::globalEnabled);
    visit("m_UseClothSkinning", &ClothSettings::useClothSkinning);
    visit("m_UseSmoothDeltaTime", &ClothSettings::useSmoothDeltaTime);
    visit("m_UseFixedDeltaTimeForForce", &ClothSettings::useFixedDeltaTimeForForce);
    visit("m_MaxFPS", &ClothSettings::maxFPS);
    visit("m_FadeTime", &ClothSettings::fadeTime);
    visit("m_WindType", &ClothSettings::windType);
    visit("m_WindDrag", &ClothSettings::windDrag);
    visit("m_WindLift", &ClothSettings::windLift);
    visit("m_WindForceScale", &ClothSettings::windForceScale);
    visit("m_ClothVisibleDistance", &ClothSettings::clothVisibleDistance);
    visit("m_ClothMaxVisibleDistance", &ClothSettings::clothMaxVisibleDistance);
    visit("m_ClothLodThresholds", &ClothSettings::clothLodThresholds);
    visit("m_GlobalGravity", &ClothSettings::globalGravity);
    visit("m_GlobalWindVelocity", &ClothSettings::globalWindVelocity);
    visit("m_GlobalWindScaled", &ClothSettings::globalWindScaled);
    visit("m_RelativeWindScale", &ClothSettings::relativeWindScale);
    visit("m_WorldWindSuppressorFactor", &ClothSettings::worldWindSuppressorFactor);
    visit("m_AirDensity", &ClothSettings::airDensity);
    visit("m_MaxRelativeWind", &ClothSettings::maxRelativeWind);
    visit("m_SimulateMaxDelta", &ClothSettings::simulateMaxDelta);
    visit("m_MaxParticlesVelocityScale", &ClothSettings::maxParticlesVelocityScale);
    visit("m_MaxLinearVelocityScale", &ClothSettings::maxLinearVelocityScale);
    visit("m_UseAerodynamicContactsPrecondition", &ClothSettings::useAerodynamicContactsPrecondition);
    visit("m_UseGeometryJobUpload", &ClothSettings::useGeometryJobUpload);
    visit("m_UseAdditionalSolver", &ClothSettings::useAdditionalSolver);
    visit("m_UseHighPerformanceMode", &ClothSettings::useHighPerformanceMode);
    visit("m_UseNativeWindSampler", &ClothSettings::useNativeWindSampler);
    visit("m_UseFixedUpdate", &ClothSettings::useFixedUpdate);
    visit("m_EnableCollisionDetectionInAdditionalPass", &ClothSettings::enableCollisionDetectionInAdditionalPass);
    visit("m_EnableAdaptiveConstraint", &ClothSettings::enableAdaptiveConstraint);
    visit("m_MaxIterationCount", &ClothSettings::maxIterationCount);
    visit("m_MaxSolverFrequency", &ClothSettings::maxSolverFrequency);
    visit("m_SolverWorkerThreadsRemain", &ClothSettings::solverWorkerThreadsRemain);
    visit("m_AdditionalSolverWorkerThreadsRemain", &ClothSettings::additionalSolverWorkerThreadsRemain);
    visit("m_AdditionalSolverIterationScale", &ClothSettings::additionalSolverIterationScale);
    visit("m_XPBDTargetFPS", &ClothSettings::xPBDTargetFPS);
    visit("m_SleepThreshold", &ClothSettings::sleepThreshold);
    visit("m_AwakeTranslateThreshold", &ClothSettings::awakeTranslateThreshold);
    visit("m_AwakeRotataionThreshold", &ClothSettings::awakeRotataionThreshold);
    visit("m_AwakeMotionConstraintThreshold", &ClothSettings::awakeMotionConstraintThreshold);
    visit("m_MotionConstraintScale", &ClothSettings::motionConstraintScale);
    visit("m_ShowWholeCapsuleInsteadOfSpherePair", &ClothSettings::showWholeCapsuleInsteadOfSpherePair);
    visit("m_AutoStableColliderThreshold", &ClothSettings::autoStableColliderThreshold);
    visit("m_AnimationStableColliderThreshold", &ClothSettings::animationStableColliderThreshold);
    visit("m_TeleportStableColliderThreshold", &ClothSettings::teleportStableColliderThreshold);
    visit("m_FixedFrameCountForForce", &ClothSettings::fixedFrameCountForForce);
    visit("m_AutoClearTransformMotionDistance", &ClothSettings::autoClearTransformMotionDistance);
    visit("m_AutoClearTransformMotionAngle", &ClothSettings::autoClearTransformMotionAngle);
    visit("m_MaxTriangleOverExtendedFrameCount", &ClothSettings::maxTriangleOverExtendedFrameCount);
    visit("m_TriangleExtendedScaleThreshold", &ClothSettings::triangleExtendedScaleThreshold);
    visit("m_DefaultCheckConvexCollisionCount", &ClothSettings::defaultCheckConvexCollisionCount);
    visit("m_DefaultCheckConvexCollisionFrameCount", &ClothSettings::defaultCheckConvexCollisionFrameCount);
    // Some strings from here on differ from the member beside them, such as `m_TBXFreq` for
    // `turbulenceHorizontalFreq`. The row is the only link between the two, so a renamed member
    // must keep its string, or the field is described under another name.
    visit("m_TBFluctuation", &ClothSettings::turbulenceFluctuation);
    visit("m_TBFluctuationFreq", &ClothSettings::turbulenceFluctuationFreq);
    visit("m_TBXFreq", &ClothSettings::turbulenceHorizontalFreq);
    visit("m_TBYFreq", &ClothSettings::turbulenceVerticalFreq);
    visit("m_TBIntensityX", &ClothSettings::turbulenceHorizontalIntensity);
    visit("m_TBIntensityY", &ClothSettings::turbulenceVerticalIntensity);
    visit("m_TBWaveLatency", &ClothSettings::turbulenceWaveLatency);
    // The velocity curves of the templates are not in this table; `SaveToEngine` hands them over
    // one by one through a setter.
    visit("m_WindTemplates", &ClothSettings::windTemplates);
    visit("m_WindRelativeCurve", &ClothSettings::windRelativeCurve);
    visit("m_WindTBGlobalSlackCurve", &ClothSettings::turbulenceGlobalSlackCurve);
    visit("m_MaxColliderPerPrimitive", &ClothSettings::maxColliderPerPrimitive);
    visit("m_CollisionDisableAllCCD", &ClothSettings::collisionDisableAllCCD);
    visit("m_CollisionForceGlobalFastStrategy", &ClothSettings::collisionForceGlobalFastStrategy);
    visit("m_ConvexCollisionUsePredictSolveMode", &ClothSettings::convexCollisionUsePredictSolveMode);
    visit("m_CollisionDefaultFastStrategy", &ClothSettings::collisionDefaultFastStrategy);
    visit("m_CollisionDefaultFastStrategyAdaptiveFrame", &ClothSettings::collisionDefaultFastStrategyAdaptiveFrame);
    visit("m_MaxColliderDetectionRadius", &ClothSettings::maxColliderDetectionRadius);
    visit("m_UsePriorityColliders", &ClothSettings::usePriorityColliders);
    visit("m_EnableTerrainCollider", &ClothSettings::enableTerrainCollider);
    visit("m_UseRaycastTerrainCollider", &ClothSettings::useRaycastTerrainCollider);
    visit("m_EnableTerrainContact", &ClothSettings::enableTerrainContact);
    visit("m_TurnOnTerrainColliderByDefault", &ClothSettings::turnOnTerrainColliderByDefault);
    visit("m_EnableTerrainColliderOneShotMode", &ClothSettings::enableTerrainColliderOneShotMode);
    visit("m_TurnOnGlobalColliderByDefault", &ClothSettings::turnOnGlobalColliderByDefault);
    visit("m_TerrainColliderLimitedByMotionConstraint", &ClothSettings::terrainColliderLimitedByMotionConstraint);
    visit("m_TerrainColliderOffsetHeight", &ClothSettings::terrainColliderOffsetHeight);
    visit("m_TerrainColliderSizeScale", &ClothSettings::terrainColliderSizeScale);
    visit("m_TerrainPruneHeight", &ClothSettings::terrainPruneHeight);
    visit("m_TerrainLowestHeight", &ClothSettings::terrainLowestHeight);
    visit("m_InterNumIteration", &ClothSettings::interNumIteration);
    visit("m_InterCollisionType", &ClothSettings::interCollisionType);
    visit("m_InterStaticCollisionRadius", &ClothSettings::interStaticCollisionRadius);
    visit("m_InterCollisionDistance", &ClothSettings::interCollisionDistance);
    visit("m_PriorityJointAngleThreshold", &ClothSettings::priorityJointAngleThreshold);
    visit("m_MaxParticlesInstanceInScene", &ClothSettings::maxParticlesInstanceInScene);
    visit("m_ParticlesInstanceCountScale", &ClothSettings::particlesInstanceCountScale);
    visit("m_MaxActivateParticlesRatio", &ClothSettings::maxActivateParticlesRatio);
    visit("m_Data", &ClothSettings::data);
    visit("m_DeformSetupProxyTrianglesShader", &ClothSettings::deformSetupProxyTrianglesShader);
    visit("m_DeformVertexToTriangleMappingsShader", &ClothSettings::deformVertexToTriangleMappingsShader);
    visit("m_AllowSyncInGeometryJob", &ClothSettings::allowSyncInGeometryJob);
    visit("m_EnableComputeDeformingCloth", &ClothSettings::enableComputeDeformingCloth);
    visit("m_EnableMultiInstancesPartialUpdateOptimize", &ClothSettings::enableMultiInstancesPartialUpdateOptimize);
    visit("m_AverageDeltaTimeFilterWidth", &ClothSettings::averageDeltaTimeFilterWidth);
    visit("m_DeformInterleaveThreadCount", &ClothSettings::deformInterleaveThreadCount);
    visit("m_DeformParticlesChunkSize", &ClothSettings::deformParticlesChunkSize);
    visit("m_AdditionalClothColliderLocalAxisMask", &ClothSettings::additionalClothColliderLocalAxisMask);
}

// Nothing is rolled back on failure: when the priority groups are rejected, the plain settings
// have already been written, while the waves and curves have not.
void ClothSettingData::SaveToEngine() const
{
    ClothSettings& settings = ClothSettings::current();
    // The lambda is generic because the member pointers have different types. The same pointer
    // reads from this asset and writes to the host's object, so a value cannot land in another
    // field.
    ForEachSetting([&](const char*, auto field) { settings.*field = this->*field; });
    SavePriorityGroups(settings);
    for (const WindTurbulenceWavesConfig& config : waveConfigs) {
        // The set is looked up by name, so the order of `waveConfigs` need not match the host's
        // list.
        const int index = settings.GetTurbulenceWavesConfigIndexByName(config.name, true);
        // `index` is signed. A negative one turns into a huge `size_t`, so `at` throws instead of
        // writing outside the list. Only the waves of the set are replaced.
        settings.turbulenceWaves.at(static_cast<size_t>(index)).waves = config.waves;
    }
    // The position in the list is the template type: the first curve goes to type 0, the second to
    // type 1. An empty list sets nothing.
    int type = 0;
    for (const AnimationCurve& curve : windTemplateCurves.curves) settings.SetWindVelocityTemplateCurve(type++, curve);
}

// The names decide how many groups count. With 3 names and 5 groups the first 3 groups are pushed;
// with 3 names and 2 groups it throws and the host's groups stay as they were. Without names both
// lists of the host end up empty.
void ClothSettingData::SavePriorityGroups(ClothSettings& settings) const
{
    const size_t count = colliderPriorityGroupNames.size();
    // Checked before the first assignment. Without it the `resize` below would pad a short list
    // with default groups, and a name would stand for a group that nobody had set up.
    if (colliderPriorityGroups.size() < count) throw std::invalid_argument("a named collider priority group is missing");
    settings.colliderPriorityGroups = colliderPriorityGroups;
    // This can only shorten the list, as the check has ruled out a shorter one.
    settings.colliderPriorityGroups.resize(count);
    settings.colliderPriorityGroupNames = colliderPriorityGroupNames;
    // Comes after both lists are in place, so that the host updates its cache with the new groups
    // and not the old ones.
    settings.UpdateColliderPriorityCache(false);
}

// Overwrites what the asset held. Of the members that this class declares itself, only the waves
// and the template curves are refilled.
void ClothSettingData::LoadFromEngine()
{
    // The cast selects the assignment of the base class, which copies the whole of `ClothSettings`
    // and not just the fields in the table. The two steps below rely on it, since they read the
    // wave sets and velocity curves from this object.
    static_cast<ClothSettings&>(*this) = current();
    // Cleared first, so that loading twice does not list each wave set twice.
    waveConfigs.clear();
    for (const WaveSet& set : turbulenceWaves) waveConfigs.push_back({set.name, set.waves});
    // Takes types 0 and 1, in the order in which `SaveToEngine` counts them. `at` throws if there
    // are fewer.
    windTemplateCurves.curves = {windVelocityTemplateCurves.at(0), windVelocityTemplateCurves.at(1)};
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
    // Only `DataAsset` is declared as a base, so the fields inherited from `ClothSettings` are
    // described below as this type's own.
    t.Name("Draxen.ClothPhysic.ClothSettingData").Base<DataAsset>();
    // A pointer to a member of `ClothSettings` converts to one of the derived class, which lets
    // the shared table serve here.
    ForEachSetting([&](const char* name, auto field) { t.Saved<Access::None>(name, field); });
    // The fields from here on are saved with the asset but stay out of the table, and so out of
    // the plain copy. The priority groups, for one, must pass the count check first.
    t.Saved<Access::None>("m_ForceDisabledBuiltinKernelMask", &ClothSettingData::forceDisabledBuiltinKernelMask);
    t.Saved<Access::None>("m_TBWaveConfigs", &ClothSettingData::waveConfigs);
    t.Saved<Access::None>("m_WindTemplateCurves", &ClothSettingData::windTemplateCurves);
    t.Saved<Access::None>("m_ColliderPriorityGroupNames", &ClothSettingData::colliderPriorityGroupNames);
    t.Saved<Access::None>("m_ColliderPriorityGroups", &ClothSettingData::colliderPriorityGroups);
    t.Saved<Access::None>("m_ColliderPriorityCache", &ClothSettingData::colliderPriorityCache);
    t.Saved<Access::None>("m_ColliderPriorityDisplayIdx", &ClothSettingData::colliderPriorityDisplayIdx);
}

// Constructed during static initialisation, with no call from elsewhere in this code. A new type
// with a `Describe` here has to be added to the list.
static const Registered<WindTurbulenceWavesConfig, WindVelocityTemplateCurves, ClothSettingData> registered;

}
