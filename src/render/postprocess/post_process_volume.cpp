/*
 * Ties a volume's life to the manager's list and gives it a private profile on demand. Enabling
 * registers it, disabling unregisters it, and Update reports a changed priority so that the list
 * is sorted again.
 */
#include "render/postprocess/post_process_volume.h"

#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/runtime_utilities.h"

namespace Draxen::PostProcessing
{

Ref<PostProcessProfile> PostProcessVolume::profile()
{
    if (internalProfile) return internalProfile;
    // madeProfile remembers which profile was made here, so OnDestroy leaves one given to
    // SetProfile alone. The effects are copied because callers change them, and the shared asset
    // must stay as it is.
    internalProfile = madeProfile = New<PostProcessProfile>();
    if (sharedProfile) {
        for (const Ref<PostProcessEffectSettings>& effect : sharedProfile->settings) {
            if (effect) internalProfile->settings.push_back(Instantiate(effect.Get()));
        }
    }
    return internalProfile;
}

void PostProcessVolume::OnEnable()
{
    PostProcessManager::instance().Register(this);
}

void PostProcessVolume::OnDisable()
{
    PostProcessManager::instance().Unregister(this);
}

void PostProcessVolume::OnDestroy()
{
    RuntimeUtilities::DestroyProfile(madeProfile, true);
}

void PostProcessVolume::Update()
{
    // The priority is a public field without a setter, so changes are found by comparing. A volume
    // set to 10 differs from the initial 0 at its first update, marks the order as dirty once and
    // is then quiet.
    if (priority == previousPriority) return;
    PostProcessManager::instance().SetLayerDirty();
    previousPriority = priority;
}

void PostProcessVolume::Describe(TypeBuilder<PostProcessVolume>& t)
{
    t.Name("Host.PostProcessing.PostProcessVolume").Base<Component>();
    t.Saved("priority", &PostProcessVolume::priority);
    t.Saved("sharedProfile", &PostProcessVolume::sharedProfile);
}

static const Registered<PostProcessVolume> registered;

}
