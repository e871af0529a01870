/*
 * Swaps a renderer's look for an instantiated prefab while the component is enabled, and undoes it
 * on disable. OnEnable gives up early on the low platform level or without sample detail, so
 * OnDisable has to cope with a swap that never took place or got only halfway.
 */
#include "render/environment/clouds/cloud_alternate.h"

#include "app/app_facade.h"
#include "host/assets/copies_template.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/owned_resources.h"
#include "render/quality/quality_manager.h"

namespace Draxen
{

void CloudAlternate::OnEnable()
{
    constexpr int LowPlatform = 3;
    if (AppFacade::qualityManager && AppFacade::qualityManager->curPlatformLevel == LowPlatform) return;
    if (CloudRenderPipeline::overrideSampleDetail != true) return;
    if (!rendererToHide) rendererToHide = gameObject().GetComponent<Renderer>();
    if (!cloudscapePrefab) return;
    cloudscapeInstantiated = Instantiate(cloudscapePrefab.Get());
    if (!rendererToHide) return;
    savedMaterials = rendererToHide->sharedMaterials();
    // The renderer is hidden by an empty material list, and its enabled flag stays as it was. The
    // list must be saved first.
    rendererToHide->SetSharedMaterials({});
}

void CloudAlternate::OnDisable()
{
    DestroyOwned(cloudscapeInstantiated);
    // Saved materials exist only if the swap was completed.
    if (rendererToHide && savedMaterials) rendererToHide->SetSharedMaterials(*savedMaterials);
    savedMaterials.reset();
}

void CloudAlternate::Describe(TypeBuilder<CloudAlternate>& t)
{
    t.Name("CloudAlternate").Base<Component>().Attribute(CopiesTemplate{"cloudscapePrefab"});
    t.Saved("cloudscapePrefab", &CloudAlternate::cloudscapePrefab);
    t.Saved("rendererToHide", &CloudAlternate::rendererToHide);
}

static const Registered<CloudAlternate> registered;

}
