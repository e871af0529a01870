/*
 * Drives depth of field and bloom through one post-processing volume shared by all callers. The
 * volume is made when a setting is first applied, and each later call overrides settings in that
 * volume's profile. ClearDOF destroys it, after which the next call makes a new one.
 */
#include "tools/camera_tool/depth_of_field_handler.h"

#include "app/app_facade.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/diaphragm_dof.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PCCameraTool
{

using namespace PostProcessing;

PostProcessProfile& DepthOfFieldHandler::Profile()
{
    if (!ppv) ppv = PostProcessManager::instance().QuickVolume(PostProcessPriority::CAMERA_EDITOR_PRIOPRITY);
    return *ppv->profile();
}

void DepthOfFieldHandler::ApplyDof(const Vector4& dof)
{
    // Without the effect manager nothing is applied, and no volume is made either. The vector's
    // order is not the model's: y is the near blur, z the far blur and w the width, which
    // ModifyDof writes to the aperture.
    if (!AppFacade::cameraEffectManager) return;
    ModifyDof({.focusDistance = dof.x, .focalLength = dof.w, .nearFieldDensity = dof.y, .farFieldDensity = dof.z});
}

void DepthOfFieldHandler::ModifyDof(const PostProcessAnimationAdapter::DepthOfFieldModel& model)
{
    DiaphragmDOF& settings = *Profile().GetOrAddSettings<DiaphragmDOF>();
    settings.autoFocus.Override(true);
    settings.aperture.Override(model.focalLength);
    settings.farMaxBlur.Override(model.farFieldDensity);
    settings.nearMaxBlur.Override(model.nearFieldDensity);
    settings.focusDistance.Override(model.focusDistance);
}

void DepthOfFieldHandler::ApplyDofDebug(bool debugCoC)
{
    Profile().GetOrAddSettings<DiaphragmDOF>()->debugCoC.Override(debugCoC);
}

void DepthOfFieldHandler::ModifyBloom(const PostProcessAnimationAdapter::BloomModel& model)
{
    Profile().GetOrAddSettings<Bloom>()->OverrideWithAnimation(model);
}

void DepthOfFieldHandler::ClearDOF()
{
    // The static reference is emptied before the volume goes, so a second call does nothing and
    // Profile() can't return the profile of a destroyed volume.
    if (ppv) RuntimeUtilities::DestroyVolume(std::exchange(ppv, nullptr), true, true);
}

}
