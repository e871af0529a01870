/*
 * Picks the size of the main light's shadow map from a quality level and fits the shadows' reach
 * to the camera's distance. The level comes from the settings: the normal one, unless the dialogue
 * or ZOVI flag puts its own in place. It reaches the light through `OnMainLightChanged`, which
 * also remembers the light for later changes of level.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/light.h"
#include "host/scene/time.h"
#include "movement/freewalk/free_walk_manager.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Quality
{

static constexpr int shadowUpdateRate = 15;  // frames between two fits of the shadows' distance

// Each level halves the size by a shift: level 0 gives 4096, level 2 gives 4096 >> 2 = 1024 and
// level 5 gives 128. A level outside that range, such as `LEVEL_6_NO`, gives -1.
int QualityManager::GetShadowResolutionByLevel(ShadowQualityLevel level)
{
    const bool hasMap = level >= ShadowQualityLevel::LEVEL_0_4096 && level <= ShadowQualityLevel::LEVEL_5_128;
    return hasMap ? 4096 >> static_cast<int>(level) : -1;
}

void QualityManager::InitShadowLevel()
{
    AppFacade::instance().CallLuaFunc("clientQualityUtils.onApplyNativeShadowsSettings");
    AppFacade::instance().CallLuaFunc("clientQualityUtils.onApplyShadowQuality");
    Manager::ShadowManager::UpdateDefaultShadow();
}

void QualityManager::OnApplyShadowQuality()
{
    const SetResolutionShadow& shadow = settings().resolutionShadow;
    curShadowQuality = shadow.shadowQuality;
    if (isInDialogShadow) curShadowQuality = shadow.dialogueShadowResolution;
    // Tested last, so ZOVI wins when both flags are set.
    if (isInZOVIShadow) curShadowQuality = shadow.zoviShadowResolution;
    OnMainLightChanged(mainLight.Get());
    // `OnMainLightChanged` returns early without a light, so this call is what announces the level
    // in that case.
    OnShadowQualityChanged();
}

void QualityManager::OnMainLightChanged(Light* light)
{
    if (!light) return;
    mainLight = light;
    // With -1 the light keeps the resolution it had.
    if (const int size = GetShadowResolutionByLevel(curShadowQuality); size > 0) light->customShadowResolution = size;
    OnShadowQualityChanged();
}

void QualityManager::SetInDialogueShadow(bool inDialog)
{
    if (inDialog) curShadowQuality = settings().resolutionShadow.dialogueShadowResolution;
    isInDialogShadow = inDialog;
    if (inDialog) OnMainLightChanged(mainLight.Get());  // the normal level returns with the next `OnApplyShadowQuality`
}

void QualityManager::SetInZOVIShadow(bool inZOVI)
{
    if (inZOVI) curShadowQuality = settings().resolutionShadow.zoviShadowResolution;
    // Cleared before `InitShadowLevel`, so that a level worked out again from there does not pick
    // ZOVI's.
    isInZOVIShadow = inZOVI;
    if (inZOVI)
        OnMainLightChanged(mainLight.Get());
    else
        InitShadowLevel();
}

void QualityManager::UpdateShadowDistanceWithCameraDistance(float distance, float min, float max)
{
    using FreeWalk::FreeWalkManager;
    if (!current || (FreeWalkManager::FREE_WALK_MODE && FreeWalkManager::fullShadow)) return;
    const SetResolutionShadow& shadow = current->resolutionShadow;
    // A call on a frame whose number is not a multiple of 15 does nothing.
    if (shadow.shadowQuality == ShadowQualityLevel::LEVEL_6_NO || Time::frameCount % shadowUpdateRate != 0) return;
    if (!Manager::CameraManager::worldCamera() || !isUpdateShadowDistanceByCamera) return;

    // Equal bounds would divide by zero, so they give the shortest reach. With bounds 2 and 10, a
    // distance of 4 gives t = 0.25; shadow distances of 20 and 60 then give a reach of 30, before
    // the multiplier.
    const float t = min == max ? 0 : (Mathx::Clamp(distance, min, max) - min) / (max - min);
    const float reach = shadow.shadowDistanceMin + t * (shadow.shadowDistanceMax - shadow.shadowDistanceMin);
    Manager::ShadowManager::UpdateShadowDistance(reach * shadowDistanceMul, true);
}

void QualityManager::DescribeShadows(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("GetShadowResolutionByLevel", &T::GetShadowResolutionByLevel);
    t.Method("InitShadowLevel", &T::InitShadowLevel);
    t.Method("OnApplyShadowQuality", &T::OnApplyShadowQuality);
    t.Method("OnMainLightChanged", &T::OnMainLightChanged);
    t.Method("SetInDialogueShadow", &T::SetInDialogueShadow);
    t.Method("SetInZOVIShadow", &T::SetInZOVIShadow);
    t.Method("UpdateShadowDistanceWithCameraDistance", &T::UpdateShadowDistanceWithCameraDistance);
    t.Method("SetShadowDistanceMul", [](T& quality, float factor) { quality.shadowDistanceMul = factor; });
    t.Method("SetNeedUpdateShadowDistanceByCamera", [](T& quality, bool on) { quality.isUpdateShadowDistanceByCamera = on; });
}

}
