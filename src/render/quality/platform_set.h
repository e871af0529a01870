/*
 * Groups its fields by area, each group opening with a tag that names the area and going on with
 * the levels or switches chosen for it.
 */
#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "render/quality/quality_levels.h"

namespace Draxen::Quality
{

/// The level of each area of the settings for one class of device. It is data for authors: the client reads none.
class PlatformSet : public DataAsset
{
public:
    // The tag can hold any RenderSetType; only this default marks the group as the one for
    // resolution.
    RenderSetType gameResolution = RenderSetType::Resolution;
    RenderSetLevel resolutionScreen = RenderSetLevel::Good, resolutionShadow = RenderSetLevel::Good;
    DPISetType dpiSet = DPISetType::dpi_1x;

    RenderSetType characterLevel = RenderSetType::Character;
    RenderSetLevel charCount = RenderSetLevel::Good, charMeshTex = RenderSetLevel::Good;
    RenderSetLevel charMat = RenderSetLevel::Good, charAnim = RenderSetLevel::Good;

    RenderSetType sceneLevel = RenderSetType::Scene;
    RenderSetLevel sceneCount = RenderSetLevel::Good, sceneTex = RenderSetLevel::Good, sceneMat = RenderSetLevel::Good;

    RenderSetType effectLevel = RenderSetType::Effect;
    RenderSetLevel effect = RenderSetLevel::Good;

    RenderSetType postProcessLevel = RenderSetType::PostProcess;
    // These are plain switches, not levels: a new set starts with the first two off and the last
    // two on.
    bool dofOpen = false, bloomOpen = false, rtcoreOpen = true, rayTracingOpen = true;
    AAQualityLevel antiAliasing = AAQualityLevel::FXAA_100;
    RenderSetLevel postProcess = RenderSetLevel::Good;

    RenderSetType otherLevel = RenderSetType::Other;
    RenderSetLevel other = RenderSetLevel::Good;
    // Memory has a tag and no level beside it, so a set can't express a CacheSetLevel.
    RenderSetType memory = RenderSetType::Memory;

    static void Describe(TypeBuilder<PlatformSet>& t);
};

}
