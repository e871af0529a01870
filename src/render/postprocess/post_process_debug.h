#pragma once

#include "host/scene/component.h"
#include "render/postprocess/post_process_profile.h"

namespace Draxen::PostProcessing
{

class PostProcessLayer;

/// Mirrors the blended settings of the layer beside it in a profile, for inspectors.
class PostProcessDebug : public Component
{
public:
    Ref<PostProcessLayer> postProcessLayer;
    Ref<PostProcessProfile> debugProfile;

    static void Describe(TypeBuilder<PostProcessDebug>& t);

protected:
    void Awake() override;
    void OnPostRender() override;
    void OnDestroy() override;
};

}
