/*
 * Makes the settings of an effect at once but its renderer at the first request, so an effect that
 * stays off needs none.
 */
#include "render/postprocess/post_process_bundle.h"

namespace Draxen::PostProcessing
{

PostProcessBundle::PostProcessBundle(const Type& settingsType, const PostProcessAttribute& attribute)
    : attribute(attribute), settings(settingsType.Create().As<PostProcessEffectSettings>())
{}

PostProcessEffectRenderer& PostProcessBundle::renderer()
{
    if (!renderer_) {
        renderer_ = attribute.renderer(*settings);
        renderer_->Init();
    }
    return *renderer_;
}

void PostProcessBundle::ResetHistory()
{
    if (renderer_) renderer_->ResetHistory();
}

void PostProcessBundle::Release()
{
    // Tests the pointer itself, as `renderer()` would make a renderer just to release it.
    if (renderer_) renderer_->Release();
    renderer_ = nullptr;
    DestroyLater(settings.Get());
}

}
