/*
 * Keeps a profile that shows the blended settings of a layer. `Awake` finds the layer and fills
 * the profile with one mirror per registered settings type; after a picture, `OnPostRender` has
 * the manager update the layer's settings and copies the values of its bundles into the mirrors. A
 * profile that is already set is kept as it is.
 */
#include "render/postprocess/post_process_debug.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PostProcessing
{

void PostProcessDebug::Awake()
{
    if (!postProcessLayer) postProcessLayer = gameObject().GetComponent<PostProcessLayer>();
    if (debugProfile) return;
    debugProfile = New<PostProcessProfile>();
    for (const auto& type : PostProcessManager::instance().settingsTypes()) {
        const Ref<PostProcessEffectSettings> mirror = type.type->Create().As<PostProcessEffectSettings>();
        mirror->SetAllOverridesTo(true, false);
        mirror->active = false;
        debugProfile->AddSettings(mirror);
    }
}

void PostProcessDebug::OnPostRender()
{
    if (!postProcessLayer || !postProcessLayer->haveBundlesBeenInited()) return;
    PostProcessManager::instance().UpdateSettings(*postProcessLayer);
    for (const Ref<PostProcessEffectSettings>& mirror : debugProfile->settings) {
        mirror->active = mirror->enabled;
        const auto own = mirror->parameters();
        // The bundle is found by effect index, and both objects are of one type, so their
        // parameters pair up by position.
        const auto blended = postProcessLayer->BundleOf(*mirror).settings->parameters();
        for (size_t i = 0; i < own.size(); ++i) {
            own[i]->overrideState = false;
            // A factor of 1 takes the blended value whole, which copies it without knowing the
            // parameter's type.
            own[i]->Interp(*own[i], *blended[i], 1);
        }
    }
}

void PostProcessDebug::OnDestroy()
{
    RuntimeUtilities::DestroyProfile(debugProfile, true);
}

void PostProcessDebug::Describe(TypeBuilder<PostProcessDebug>& t)
{
    t.Name("Host.PostProcessing.PostProcessDebug").Base<Component>();
    t.Saved("postProcessLayer", &PostProcessDebug::postProcessLayer);
    t.Saved("debugProfile", &PostProcessDebug::debugProfile);
}

static const Registered<PostProcessDebug> registered;

}
