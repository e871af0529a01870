#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "render/postprocess/post_process_animation_adapter.h"

namespace Draxen::PostProcessing
{
class PostProcessProfile;
class PostProcessVolume;
}

namespace Draxen::PCCameraTool
{

/// Previews a shot's depth of field through a volume that outranks all of the game's. It stands from the first use until
/// `ClearDOF`.
class DepthOfFieldHandler
{
public:
    static void ApplyDof(const Vector4& dof);  // focus distance, near blur, far blur, width
    static void ApplyDofDebug(bool debugCoC);  // shows the circle of confusion
    static void ClearDOF();

    static void ModifyDof(const PostProcessing::PostProcessAnimationAdapter::DepthOfFieldModel& model);
    static void ModifyBloom(const PostProcessing::PostProcessAnimationAdapter::BloomModel& model);
    static Ref<PostProcessing::PostProcessVolume> volume() { return ppv; }

private:
    static PostProcessing::PostProcessProfile& Profile();

    inline static Ref<PostProcessing::PostProcessVolume> ppv;
};

}
