#pragma once

#include "render/postprocess/settings/post_process_effect_renderer.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// One effect of a layer: its blended settings and its renderer.
class PostProcessBundle
{
public:
    const PostProcessAttribute& attribute;
    const Ref<PostProcessEffectSettings> settings;
    bool observer = false;  // whether the renderer was last told that it is enabled

    PostProcessBundle(const Type& settingsType, const PostProcessAttribute& attribute);

    PostProcessEffectRenderer& renderer();  // made at the first use
    void ResetHistory();
    void Release();

private:
    std::unique_ptr<PostProcessEffectRenderer> renderer_;
};

}
